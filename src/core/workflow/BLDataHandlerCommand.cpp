#include "core/workflow/BLDataHandlerCommand.h"

#include <algorithm>
#include <iterator>

#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/PanelRefresh.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "BLDataHandlerCommand";

struct Forward {
  const char* name;
  Signal<const NotificationDataVO> signal;
};

// Messages that are passed on as a notification, with the record as its body.
constexpr Forward kForwards[] = {
    {"UserAction",
     notifications::ProductSessionUIEventsHandler::HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND},
    {"ProcessCommandLine",
     notifications::RelaunchWorkflowHandler::HANDLE_RELAUNCH_WORKFLOW_COMMAND},
    {"PeriodicRefresh",
     notifications::HandleAutoRefreshSignalCommand::PERIODIC_REFRESH_COMMAND_NAME_COMMAND},
    {"proxyCredentialsUpdated",
     notifications::NetworkProxyRelatedCommand::PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND},
    {"proxyInputCancelled",
     notifications::NetworkProxyRelatedCommand::PROXY_POP_UP_CANCEL_SIGNAL_COMMAND},
};

}  // namespace

const BLDataHandlerCommand::Route BLDataHandlerCommand::kRoutes[] = {
    {"ViewCompleteNotification", &BLDataHandlerCommand::ignore},
    {"TabSwitchNotification", &BLDataHandlerCommand::handlePanelVisibility},
    {"SignInComplete", &BLDataHandlerCommand::handleSignIn},
    {"SignedOut", &BLDataHandlerCommand::handleSignedOut},
    {"SelfUpdate", &BLDataHandlerCommand::shouldUpdateVORQ},
    {"UserContextData", &BLDataHandlerCommand::handleFeatures},
    {"freezePanel", &BLDataHandlerCommand::freezePanel},
    {"unFreezePanel", &BLDataHandlerCommand::unfreezePanel},
    {"piiContinueClicked", &BLDataHandlerCommand::continuePII},
    {"ZVSetupMessage", &BLDataHandlerCommand::handleSetupMessage},
    {"OnUIQuit", &BLDataHandlerCommand::cancelAllSessions},
    {"OnRenderProcessTerminated", &BLDataHandlerCommand::cancelAllSessions},
    {"vorq.apps.BL.handleAppsNotification", &BLDataHandlerCommand::fetchNotificationData},
    {"vorq.apps.BL.checkAndTriggerAppsNotification",
     &BLDataHandlerCommand::handleTriggerNotification},
    {"vorq.localapps.panel.refresh.deployment", &BLDataHandlerCommand::refreshAfterDeployment},
    {"vorq.localapps.panel.refresh.updates", &BLDataHandlerCommand::refreshUpdates},
    {"DoFullRefresh", &BLDataHandlerCommand::triggerAppsFullRefresh},
    {"HandlePrefMessagesFromUI", &BLDataHandlerCommand::HandlePrefMessagesFromUI},
    {"PreferencesTabShown", &BLDataHandlerCommand::correctPreferencesTab},
    {"ContainerMenuItemClicked", &BLDataHandlerCommand::handleContainerMenuItemClicked},
};

BLDataHandlerCommand::BLDataHandlerCommand() {
  on(notifications::BLDataHandlerCommand::BL_DATAHANDLER, &BLDataHandlerCommand::run);
}

void BLDataHandlerCommand::run(NotificationDataVO* record) {
  YELMUtils::XMLParser document;
  document.initWithXMLString(record->messageData);
  const HostMessage message{*record, document, *findProxy<GlobalDataProxy>(),
                            *findProxy<GlobalSessionProxy>()};
  const std::string name = record->messageName;
  PANEL_LOG(Trace, kComponent, "Message received - %s", name.c_str());

  if (const auto* forward = std::ranges::find(kForwards, name, &Forward::name);
      forward != std::end(kForwards)) {
    notify(forward->signal, record);
  } else if (const auto* route = std::ranges::find(kRoutes, name, &Route::name);
             route != std::end(kRoutes)) {
    (this->*route->handle)(message);
  } else {
    handleNativeResult(message);
  }
}

void BLDataHandlerCommand::handlePanelVisibility(const HostMessage& message) {
  std::string isVisible;
  message.document.stringValueForXQuery("//isvisible", isVisible);
  if (!isVisible.empty() && StringUtils::NativeStringToInt(isVisible) == 0) return;
  managerServices().getContainerBL()->resetPINNavigationAndNotitificationError(true);

  if (isLocalRefreshPossible(message) && !message.data.isAppClosing) {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }
}

void BLDataHandlerCommand::handleSignIn(const HostMessage& message) {
  if (!message.data.isSignedIn) {
    // What was chosen while nobody was signed in isn't this user's. The name and password for the
    // network proxy stay.
    message.session.globalPreference.setDefaults();
    message.session.productSessionPreferences = {};
  }
  message.data.isSignedIn = true;
  // The container may react by signing the user out, so `isSignedIn` is set before.
  notify(notifications::UserSigninEventCommand::USER_SIGNIN_COMMAND, &message.record);
  message.data.isShowFilterVersionSent = false;
  // The record takes over the notification's name.
  constexpr auto& kRefresh =
      notifications::HandleAutoRefreshSignalCommand::TRIGGER_APPS_REFRESH_COMMAND;
  message.record.messageName = kRefresh.name;
  notify(kRefresh, &message.record);
}

void BLDataHandlerCommand::handleSignedOut(const HostMessage& message) {
  // The client may have renewed the user's sign-in after "SigningOut".
  message.data.isSignedIn = false;
  notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
  // Messages that the worker has handled since the sign-out may have brought more of the user's
  // data.
  message.data.resetCurrentUserProfile();
  message.session.forgetUser();
}

// The message says whether the desktop client has to update itself.
void BLDataHandlerCommand::shouldUpdateVORQ(const HostMessage& message) {
  std::string answer;
  message.document.stringValueForXQuery("/output/selfUpdate", answer);
  const bool isAllowed = message.document.isInitialized() && (answer.empty() || answer == "yes");
  notify(notifications::StateManager::RUV_UPDATE_CHECK_RESULT_COMMAND, &isAllowed);
}

void BLDataHandlerCommand::handleFeatures(const HostMessage& message) {
  message.data.parseFeatureXml(message.record.messageData);
  PANEL_LOG(Info, kComponent, "setting banner flags after parsing FES data");
}

void BLDataHandlerCommand::freezePanel(const HostMessage& message) {
  message.data.FreezeState();
}

void BLDataHandlerCommand::unfreezePanel(const HostMessage& message) {
  message.data.UnfreezePanel();
  message.data.refreshes.release();
  QZMGlobalCommonUtils::startPostponedRefresh();
  notify(
      notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
}

void BLDataHandlerCommand::continuePII(const HostMessage& message) {
  message.session.sendNotificationOnWaitingProducts(message.record.messageName,
                                                    message.record.messageData);
}

void BLDataHandlerCommand::handleSetupMessage(const HostMessage& message) {
  notify(notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND,
         message.record.messageData.c_str());
}

void BLDataHandlerCommand::cancelAllSessions(const HostMessage& message) {
  notify(notifications::SessionRelatedEventCommand::SESSIONS_CANCEL_INITIATE_CMD);
  notify(notifications::PopupManager::FLUSH_POPUP_QUEUE);
  // A window that was closed before the proxies were registered isn't counted.
  if (message.data.closingViews > 0) --message.data.closingViews;
}

// A result that can't be read counts as one for a global session, since the run may wait for it. So
// does a result without a key while one of the global sessions is closed.
void BLDataHandlerCommand::handleNativeResult(const HostMessage& message) {
  std::string sessionKey;
  message.document.stringValueForXQuery("/output/SessionKey", sessionKey);
  if (!message.document.isInitialized() ||
      message.session.globalSessionData.IsGlobalSessionKey(sessionKey)) {
    handlerGlobalSessionNotification(message, sessionKey);
  } else {
    notify(notifications::SessionNativeDataHandler::SESSION_NATIVE_DATA_HANDLER, &message.record);
  }
}

}  // namespace velto::ProductsPanel
