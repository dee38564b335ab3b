#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class SingleUpdateSession;

// What other components of the client are told about installed products. All of it is read from the
// rows, so they must be resolved first.
namespace QZMGlobalCommonUtils {

// In which language the version is installed. The row knows it only of its own.
std::string languageThere(const ProductSessionData* row);
// Comes before the session's installer begins. Of several tries the first one counts.
void watchDeployment(SingleProductSession& session);
// The installer is to remove what has these codes first.
void watchVersionsInTheWay(SingleProductSession& session, const std::vector<std::string>& codes);
// Has the rows of those that are gone by now show it, and tells others.
void settleVersionsInTheWay(SingleProductSession& session);
// Tells what the installer has done since, if anything, and answers the event's type. The machine
// counts: an install may be complete in spite of a cancel.
std::string reportDeployment(SingleProductSession& session);
// The same for updates. Those that follow an install are part of it.
void reportDeployment(SingleUpdateSession& session);

// `eventType` is "Install", "Update" or "Uninstall". By now the row may stand for another version
// and language.
void sendExternalDeploymentEvents(const ProductSessionData* row, const std::string& eventType,
                                  const std::string& version, const std::string& language);
void sendAppInstalledNotificationToExchangePlugin(const ProductSessionData* row,
                                                  const std::string& language);
// What is installed, when the service that wants to know it is on.
void sendAppStateChangedNotificationDataToKPS();

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
