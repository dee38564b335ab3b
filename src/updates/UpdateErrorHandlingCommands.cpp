#include "updates/UpdateErrorHandlingCommands.h"

#include <string>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "sessions/SessionRegistries.h"
#include "ui/ErrorKinds.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateSessionSteps.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

using State = SingleUpdateSession::UpdateSessionState;

constexpr char kComponent[] = "UpdateErrorHandlingCommands";

// The session of the notification, if it is in one of the two states in which the answer means
// something. A late or repeated one must not move a session that goes on.
SingleUpdateSession* sessionInState(const BaseCommand::INotification& notification, State state,
                                    State otherState) {
  SingleUpdateSession* session = updateSessionOf(notification, kComponent);
  if (session == nullptr || session->state == state || session->state == otherState) return session;
  PANEL_LOG(Info, kComponent, "Ignoring %s for session = %s", notification.getName().c_str(),
            session->sessionKey.c_str());
  return nullptr;
}

void sendConflictAnswer(SingleUpdateSession* session, const std::string& answer) {
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG";
  event.eventSubCode = "Update";
  event.conflictDialogAction = answer;
  event.updateSession = session;
  event.extraAttributes["VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_PROCESSNAME_PVALUE"] =
      session->conflictingProcessNames;
  sendAnalyticsEvent(event);
}

}  // namespace

const BaseCommand::Handler<UpdateErrorHandlingCommands> UpdateErrorHandlingCommands::kHandlers[] = {
    {notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_NOTIFICATION,
     &UpdateErrorHandlingCommands::handleUpdateError},
    {notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_CANCEL_NOTIFICATION,
     &UpdateErrorHandlingCommands::handleUpdateErrorCancel},
    {notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_RETRY_NOTIFICATION,
     &UpdateErrorHandlingCommands::handleUpdateErrorRetry},
    {notifications::UpdateErrorHandlingCommands::UPDATE_RETRY_BUTTON_SIMULATED_CLICK,
     &UpdateErrorHandlingCommands::handleUpdateErrorAutoRetry},
    {notifications::UpdateErrorHandlingCommands::PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED,
     &UpdateErrorHandlingCommands::handleConfictingProcessRetry},
    {notifications::UpdateErrorHandlingCommands::PRODUCT_CONFLICTING_CANCEL_BUTTON_CLICKED,
     &UpdateErrorHandlingCommands::handleConflictingProcessCancel},
};

UpdateErrorHandlingCommands::UpdateErrorHandlingCommands() {
  addHandlers(kHandlers);
}

void UpdateErrorHandlingCommands::execute(const INotification& notification) {
  runHandler(*this, kHandlers, notification);
}

void UpdateErrorHandlingCommands::handleUpdateError(const INotification& notification) {
  const auto* text = bodyAs<const char>(notification);
  const std::string document = text ? text : "";
  const std::string key = QZMGlobalCommonUtils::getSessionKeyFromNativeAsyncXml(document);
  SingleUpdateSession* session =
      findProxy<AllUpdateSessionsProxy>()->getAppropriateSessionProxyForSessId(key);
  if (session == nullptr) {
    PANEL_LOG(Warning, kComponent, "Invalid SingleUpdateSession* for the session id - %s",
              key.c_str());
    return;
  }
  GenericFatalErrorVo error;
  error.initGenericFatalError(document, "UpdateInstallErrorType");
  error.setTitleZstrID("ErrorUpdateFailed");
  ETSInfoVO event;
  event.errorType = "GenericError";
  failUpdateSession(session, error, event, true);
  managerServices().getContainerBL()->enableSignOut();
}

void UpdateErrorHandlingCommands::handleUpdateErrorCancel(const INotification& notification) {
  SingleUpdateSession* session = updateSessionOf(notification, kComponent);
  if (session == nullptr) return;
  session->errorState = SingleUpdateSession::UPDATE_ERROR_NONE;
  session->userAction = SessionUserAction::CANCEL;
  runSession(session);
}

void UpdateErrorHandlingCommands::handleUpdateErrorRetry(const INotification& notification) {
  ContainerClientWrapper* container = managerServices().getContainerBL();
  container->disableSignOut();
  container->resetPINNavigationAndNotitificationError(false);
  SingleUpdateSession* session =
      sessionInState(notification, State::ACQUIRE_ELEVATION, State::START_DOWNLOAD);
  if (session == nullptr) return;
  session->productSessionData->isWorkflowActive = true;
  session->enqueueInHeaderBar();
  clearError(session);
  runSession(session);
}

void UpdateErrorHandlingCommands::handleUpdateErrorAutoRetry(const INotification& notification) {
  managerServices().getContainerBL()->disableSignOut();
  SingleUpdateSession* session =
      sessionInState(notification, State::START_DOWNLOAD, State::START_DOWNLOAD);
  if (session == nullptr) return;
  session->productSessionData->isWorkflowActive = true;
  runSession(session);
}

void UpdateErrorHandlingCommands::handleConfictingProcessRetry(const INotification& notification) {
  managerServices().getContainerBL()->disableSignOut();
  SingleUpdateSession* session = sessionInState(notification, State::INSTALLING, State::INSTALLING);
  if (session == nullptr) return;
  sendConflictAnswer(session, "Retry");
  clearError(session);
  notify(notifications::UpdateInstallCommands::CONTINUE_UPDATES_INSTALL, session);
}

void UpdateErrorHandlingCommands::handleConflictingProcessCancel(
    const INotification& notification) {
  SingleUpdateSession* session = sessionInState(notification, State::INSTALLING, State::INSTALLING);
  if (session == nullptr) return;
  sendConflictAnswer(session, "Cancel");
  session->isRetryableErrorShown = false;
  notify(notifications::UpdateInstallCommands::CANCEL_CURRENT_UPDATE_INSTALL, session);
  session->SetUpdateSessionState(State::CANCELLING_INSTALL, SingleUpdateSession::UPDATE_ERROR_NONE);
  session->productSessionData->updateUpdatesCancellingStatus();
}

}  // namespace velto::ProductsPanel
