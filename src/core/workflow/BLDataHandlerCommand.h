#pragma once

#include <string>

#include "core/base/BaseCommand.h"
#include "core/base/NotificationDataVO.h"
#include "global/RefreshRequests.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

class GlobalDataProxy;
class GlobalSessionProxy;

// Where every queued host message arrives. A table says what each name leads to; a name that isn't
// there is a result of the interface layer and goes to the session that it names.
class BLDataHandlerCommand : public BaseCommand {
 public:
  BLDataHandlerCommand();

 private:
  void run(NotificationDataVO* record);
  // One message while it is handled.
  struct HostMessage {
    NotificationDataVO& record;
    YELMUtils::XMLParser& document;  // without a document when the payload isn't XML
    GlobalDataProxy& data;
    GlobalSessionProxy& session;
  };
  struct Route {
    const char* name;
    void (BLDataHandlerCommand::*handle)(const HostMessage& message);
  };
  static const Route kRoutes[];

  void ignore(const HostMessage&) {}
  void handlePanelVisibility(const HostMessage& message);
  void handleSignIn(const HostMessage& message);
  void handleSignedOut(const HostMessage& message);
  void shouldUpdateVORQ(const HostMessage& message);
  void handleFeatures(const HostMessage& message);
  void freezePanel(const HostMessage& message);
  void unfreezePanel(const HostMessage& message);
  void continuePII(const HostMessage& message);
  void handleSetupMessage(const HostMessage& message);
  void cancelAllSessions(const HostMessage& message);

  void handleNativeResult(const HostMessage& message);

  // Results of the global sessions (BLDataHandlerResults.cpp)
  static const Route kGlobalFailures[];
  // Counts only while the run waits for it: it may be told twice, or late.
  void handlerGlobalSessionNotification(const HostMessage& message, const std::string& sessionKey);
  void handleGlobalDownloadError(const HostMessage& message);
  void handleGlobalFatalError(const HostMessage& message);
  // False when no icons are being fetched.
  static bool stopFetchingIcons(const HostMessage& message);

  // What makes the panel load its products anew (BLDataHandlerRefresh.cpp)
  void fetchNotificationData(const HostMessage& message);
  void handleTriggerNotification(const HostMessage& message);
  void refreshAfterDeployment(const HostMessage& message);
  void refreshUpdates(const HostMessage& message);
  void triggerAppsFullRefresh(const HostMessage& message);
  // Whether changes on this machine count now.
  static bool isLocalRefreshPossible(const HostMessage& message);
  // Also brings the panel to the front.
  static void refreshAll(const HostMessage& message, RefreshSource source, bool refreshFeatureData);

  // Single choices of the user's (BLDataHandlerPreferences.cpp)
  void HandlePrefMessagesFromUI(const HostMessage& message);
  void handleContainerMenuItemClicked(const HostMessage& message);
};

}  // namespace velto::ProductsPanel
