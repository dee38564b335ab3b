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
    YELMUtils::XMLParser& document;  // the message's data; isInitialized() is false if it isn't XML
    GlobalDataProxy& data;
    GlobalSessionProxy& session;
  };
  // The name of a message, and its handler.
  struct Route {
    const char* name;
    void (BLDataHandlerCommand::*handle)(const HostMessage& message);
  };
  static const Route kRoutes[];

  // Does nothing, for messages that the panel has no use for.
  void ignore(const HostMessage&) {}

  // Called when the user opens or leaves the panel's tab. When he opens it, sends the list to the
  // panel's window again, without looking for changes, if isLocalRefreshPossible().
  void handlePanelVisibility(const HostMessage& message);
  void handleSignIn(const HostMessage& message);
  void handleSignedOut(const HostMessage& message);
  // Called when the host says whether the desktop client has to update itself, which may be at any
  // time. Starts that update if it has to.
  void shouldUpdateVORQ(const HostMessage& message);
  // Stores which features the server has switched on for the user. No run waits for this message.
  void handleFeatures(const HostMessage& message);
  // Freezes the panel: news from the server, and requests for products, wait until unfreezePanel()
  // is called.
  void freezePanel(const HostMessage& message);
  // Starts what had to wait while the panel was frozen.
  void unfreezePanel(const HostMessage& message);
  // Called when the user has accepted the privacy notice. Has no effect: each session gets the
  // answer from its own dialog.
  void continuePII(const HostMessage& message);
  // Passes a message of "Setup" on to the session that has started it.
  void handleSetupMessage(const HostMessage& message);
  void cancelAllSessions(const HostMessage& message);

  // Passes a result of the interface layer on to the session that it belongs to.
  void handleNativeResult(const HostMessage& message);

  // --- Results of the global sessions (BLDataHandlerResults.cpp) ---

  // The failures that the interface layer can report for a global session, with their handlers. A
  // failure that is missing here is dropped, and the run goes on waiting for a result.
  static const Route kGlobalFailures[];
  // Handles the interface layer's result for a global session. Drops it unless the run waits for
  // it: results may come twice, or late.
  void handlerGlobalSessionNotification(const HostMessage& message, const std::string& sessionKey);
  void handleGlobalDownloadError(const HostMessage& message);
  void handleGlobalFatalError(const HostMessage& message);
  // Returns whether this failure has ended the download of the products' icons. If so, notes that
  // they have to be fetched again. Despite the name, stops nothing: the caller handles the failure.
  static bool stopFetchingIcons(const HostMessage& message);

  // --- What makes the panel load its products again (BLDataHandlerRefresh.cpp) ---

  // Called when notifications of the server have arrived, such as about a new version. Asks the
  // notification engine for their data, which handleTriggerNotification() gets later.
  void fetchNotificationData(const HostMessage& message);
  // Loads the panel's data again if the server's notifications tell of something new.
  void handleTriggerNotification(const HostMessage& message);
  // Called when another program has installed or removed something. Does a local refresh at once.
  // If sessions are open, another one follows when the last of them has closed. During a run it
  // does none, since the run's own list shows the change.
  void refreshAfterDeployment(const HostMessage& message);
  // Called when another program has changed something about the updates on this machine. Asks the
  // updater again what is on offer. It answers with what it has found last, without asking its
  // server.
  void refreshUpdates(const HostMessage& message);
  // Loads everything again, for a reason that the message names, such as "Manual".
  void triggerAppsFullRefresh(const HostMessage& message);
  // Whether the list may be refreshed now for a change on this machine: the list was loaded, no run
  // is under way, and the server hasn't switched off the feature APPS_LOCAL_REFRESH. `message` only
  // gives access to the panel's data.
  static bool isLocalRefreshPossible(const HostMessage& message);
  // Brings the panel to the front, and loads everything again. With `refreshFeatureData`, also asks
  // which features the server has switched on for the user. While a run is under way, only brings
  // the panel to the front: the request to load everything is dropped.
  static void refreshAll(const HostMessage& message, RefreshSource source, bool refreshFeatureData);

  // --- What the user has chosen outside the list (BLDataHandlerPreferences.cpp) ---

  // Takes a change that the user has made in the preferences tab, and saves it. When he wants
  // another install folder, opens the dialog in which he chooses it.
  void HandlePrefMessagesFromUI(const HostMessage& message);
  // Sends the user's settings to the preferences tab, unless it was sent the same ones last. Called
  // soon after the tab was shown, since the settings may have changed meanwhile.
  void correctPreferencesTab(const HostMessage& message);
  // Loads everything again when the user has clicked "Refresh", the panel's entry in the
  // container's menu.
  void handleContainerMenuItemClicked(const HostMessage& message);
};

}  // namespace velto::ProductsPanel
