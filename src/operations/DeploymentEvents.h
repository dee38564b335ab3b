#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class SingleUpdateSession;

// In this header: functions that tell other components of the client what was installed, updated or
// removed. They read that from the rows, so resolve those first.
namespace QZMGlobalCommonUtils {

// Returns the language in which the row's version is installed. That can be another than the row's
// install language. If the version isn't installed, returns the row's install language.
std::string languageThere(const ProductSessionData* row);
// Remembers which version is installed before the session's installer begins. `reportDeployment`
// compares it with what is installed later. If the session tries several times, only the first call
// counts.
void watchDeployment(SingleProductSession& session);
// Remembers that the session's installer will first remove those versions with these installer
// codes that are installed, besides those of earlier calls. `settleVersionsInTheWay` finds out
// later whether it has.
void watchVersionsInTheWay(SingleProductSession& session, const std::vector<std::string>& codes);
// Finds out which versions the session's installer has removed by now to make way for the install.
// Updates their rows, and tells other components. Called as soon as the installer has removed
// something, before the install itself, and again at the session's end.
void settleVersionsInTheWay(SingleProductSession& session);
// Tells other components what the session's installer has done, and returns "Install", "Update" or
// "Uninstall". Empty when it has done nothing, or when `watchDeployment` wasn't called since the
// last report. Looks at what is installed, since a cancelled install may be complete all the same.
std::string reportDeployment(SingleProductSession& session);
// Tells other components if the session has installed an update. Does nothing for updates that
// follow an install, since they are a part of that.
void reportDeployment(SingleUpdateSession& session);

// Tells other components about an install, an update or a removal: `eventType` is "Install",
// "Update" or "Uninstall". Also has the container upload the list of installed products, and waits
// for its reply. Version and language are passed because the row may be about others by now.
void sendExternalDeploymentEvents(const ProductSessionData* row, const std::string& eventType,
                                  const std::string& version, const std::string& language);
// Tells a plug-in of the client's file-sync component that the row's version was installed in this
// language.
void sendAppInstalledNotificationToExchangePlugin(const ProductSessionData* row,
                                                  const std::string& language);
// Has the container upload the list of installed products, and waits for its reply. Does nothing
// when the service that collects the list, called KPS, is switched off.
void sendAppStateChangedNotificationDataToKPS();

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
