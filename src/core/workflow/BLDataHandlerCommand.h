#pragma once

#include <string>

#include "core/base/BaseCommand.h"
#include "core/base/NotificationDataVO.h"
#include "global/RefreshRequests.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

class GlobalDataProxy;
class GlobalSessionProxy;

// Gets every queued message of the host. A table says what each message leads to, by its name. A
// message that isn't in the table is a result of the interface layer, and goes to the session that
// it names.
class BLDataHandlerCommand : public BaseCommand {
 public:
  BLDataHandlerCommand();

 private:
  void run(NotificationDataVO* record);
  // A host message while it is handled, with what its handler needs.
  struct HostMessage {
    NotificationDataVO& record;
    YELMUtils::XMLParser& document;  // not initialized when the message's data isn't XML
    GlobalDataProxy& data;
    GlobalSessionProxy& session;
  };
  // The name of a message, and its handler.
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

  // Passes a result of the interface layer on to the session that it belongs to.
  void handleNativeResult(const HostMessage& message);

  // --- Results of the global sessions (BLDataHandlerResults.cpp) ---

  // The failures that the interface layer reports for a global session.
  static const Route kGlobalFailures[];
  // Handles a result for a global session. It counts only while the run waits for it: results may
  // come twice, or late.
  void handlerGlobalSessionNotification(const HostMessage& message, const std::string& sessionKey);
  void handleGlobalDownloadError(const HostMessage& message);
  void handleGlobalFatalError(const HostMessage& message);
  // Notes that the icons are missing, so that they are fetched again. False when the run isn't at
  // the step that fetches them.
  static bool stopFetchingIcons(const HostMessage& message);

  // --- What makes the panel load its products again (BLDataHandlerRefresh.cpp) ---

  void fetchNotificationData(const HostMessage& message);
  void handleTriggerNotification(const HostMessage& message);
  void refreshAfterDeployment(const HostMessage& message);
  void refreshUpdates(const HostMessage& message);
  void triggerAppsFullRefresh(const HostMessage& message);
  // Whether the list may be refreshed now for a change on this machine: the feature is on, and no
  // run goes on.
  static bool isLocalRefreshPossible(const HostMessage& message);
  // Brings the panel to the front, and loads everything again unless a run goes on.
  // `refreshFeatureData` also asks for the user's features.
  static void refreshAll(const HostMessage& message, RefreshSource source, bool refreshFeatureData);

  // --- What the user has chosen outside the list (BLDataHandlerPreferences.cpp) ---

  void HandlePrefMessagesFromUI(const HostMessage& message);
  void handleContainerMenuItemClicked(const HostMessage& message);
};

}  // namespace velto::ProductsPanel
