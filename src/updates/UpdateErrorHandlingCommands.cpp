#include "updates/UpdateErrorHandlingCommands.h"

#include <algorithm>
#include <initializer_list>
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

namespace Answers = notifications::UpdateErrorHandlingCommands;
using State = SingleUpdateSession::UpdateSessionState;

constexpr char kComponent[] = "UpdateErrorHandlingCommands";

// Whether the session is in one of the states in which the answer counts. If it came late or twice,
// the session has gone on, and mustn't be changed.
bool isAwaited(const SingleUpdateSession* session, Signal<SingleUpdateSession> answer,
               std::initializer_list<State> states) {
  if (!isOpen(session, kComponent)) return false;
  if (std::ranges::find(states, session->state) != states.end()) return true;
  PANEL_LOG(Info, kComponent, "Ignoring %s for session = %s", answer.name,
            session->sessionKey.c_str());
  return false;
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

UpdateErrorHandlingCommands::UpdateErrorHandlingCommands() {
  using namespace notifications::UpdateErrorHandlingCommands;
  on(HANDLE_UPDATE_ERROR_NOTIFICATION, &UpdateErrorHandlingCommands::handleUpdateError);
  on(HANDLE_UPDATE_ERROR_CANCEL_NOTIFICATION,
     &UpdateErrorHandlingCommands::handleUpdateErrorCancel);
  on(HANDLE_UPDATE_ERROR_RETRY_NOTIFICATION, &UpdateErrorHandlingCommands::handleUpdateErrorRetry);
  on(UPDATE_RETRY_BUTTON_SIMULATED_CLICK, &UpdateErrorHandlingCommands::handleUpdateErrorAutoRetry);
  on(PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED,
     &UpdateErrorHandlingCommands::handleConfictingProcessRetry);
  on(PRODUCT_CONFLICTING_CANCEL_BUTTON_CLICKED,
     &UpdateErrorHandlingCommands::handleConflictingProcessCancel);
}

void UpdateErrorHandlingCommands::handleUpdateError(const char* text) {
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

void UpdateErrorHandlingCommands::handleUpdateErrorCancel(SingleUpdateSession* session) {
  if (!isOpen(session, kComponent)) return;
  session->errorState = SingleUpdateSession::UPDATE_ERROR_NONE;
  session->userAction = SessionUserAction::CANCEL;
  runSession(session);
}

void UpdateErrorHandlingCommands::handleUpdateErrorRetry(SingleUpdateSession* session) {
  if (!isAwaited(session, Answers::HANDLE_UPDATE_ERROR_RETRY_NOTIFICATION,
                 {State::ACQUIRE_ELEVATION, State::START_DOWNLOAD})) {
    return;
  }
  ContainerClientWrapper* container = managerServices().getContainerBL();
  container->disableSignOut();
  container->resetPINNavigationAndNotitificationError(false);
  session->enqueueInHeaderBar();
  clearError(session);
  runSession(session);
}

void UpdateErrorHandlingCommands::handleUpdateErrorAutoRetry(SingleUpdateSession* session) {
  if (!isAwaited(session, Answers::UPDATE_RETRY_BUTTON_SIMULATED_CLICK, {State::START_DOWNLOAD})) {
    return;
  }
  managerServices().getContainerBL()->disableSignOut();
  runSession(session);
}

void UpdateErrorHandlingCommands::handleConfictingProcessRetry(SingleUpdateSession* session) {
  if (!isAwaited(session, Answers::PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED, {State::INSTALLING})) {
    return;
  }
  managerServices().getContainerBL()->disableSignOut();
  sendConflictAnswer(session, "Retry");
  clearError(session);
  notify(notifications::UpdateInstallCommands::CONTINUE_UPDATES_INSTALL, session);
}

void UpdateErrorHandlingCommands::handleConflictingProcessCancel(SingleUpdateSession* session) {
  if (!isAwaited(session, Answers::PRODUCT_CONFLICTING_CANCEL_BUTTON_CLICKED,
                 {State::INSTALLING})) {
    return;
  }
  sendConflictAnswer(session, "Cancel");
  session->isRetryableErrorShown = false;
  notify(notifications::UpdateInstallCommands::CANCEL_CURRENT_UPDATE_INSTALL, session);
  session->SetUpdateSessionState(State::CANCELLING_INSTALL, SingleUpdateSession::UPDATE_ERROR_NONE);
  session->productSessionData->updateUpdatesCancellingStatus();
}

}  // namespace velto::ProductsPanel
