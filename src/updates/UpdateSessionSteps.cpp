/*
 * Runs, cancels, fails and retires update sessions. A notification carries only a raw pointer to
 * its session, so findOpenUpdateSession looks the address up in the registry before a caller uses
 * it. The functions keep no state of their own: they change the session's fields and pass the rest
 * on through notifications and proxies. Order matters, because closeUnusedUpdater judges by what
 * the sessions are doing at that moment, and leaving the queues may start other sessions at once.
 */
#include "updates/UpdateSessionSteps.h"

#include <utility>

#include "catalog/ProductSessionData.h"
#include "catalog/UpdatesContainer.h"
#include "clients/Analytics.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/PopupManager.h"
#include "ui/ProxyDialogueVo.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdaterUse.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

bool isInUpdateExperience(const SingleUpdateSession& session) {
  const SingleProductSession* product = session.startRequest.productSession;
  return product != nullptr && product->isUpdateExperienceMode();
}

}  // namespace

SingleUpdateSession* findOpenUpdateSession(const void* address) {
  const auto* sessions = findProxy<AllUpdateSessionsProxy>();
  // The pointer may dangle, so nothing here reads through it; the cast comes after the address is
  // known to be registered.
  if (sessions == nullptr || !sessions->isRegistered(address)) return nullptr;
  return static_cast<SingleUpdateSession*>(const_cast<void*>(address));
}

bool isOpen(const SingleUpdateSession* session, const char* component) {
  if (findOpenUpdateSession(session) != nullptr) return true;
  PANEL_LOG(Warning, component, "Notification Data is NULL!");
  return false;
}

bool isOpen(const UpdateSessionDataVo* data, const char* component) {
  return isOpen(data != nullptr ? data->session : nullptr, component);
}

void runSession(SingleUpdateSession* session) {
  notify(notifications::UpdateSessionStateManager::EXECUTE_PRODUCT_UPDATE_STATE_MACHINE,
         session->addNotificationBody());
}

void leaveQueues(SingleUpdateSession* session) {
  for (const QueueNotificationVo* job : {&session->downloadJob, &session->sessionJob}) {
    notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, job);
  }
}

void retireUpdateSession(SingleUpdateSession* session) {
  // Set first, since the steps below send notifications while the session is still registered.
  session->isBeingRetired = true;
  session->rowClaim.giveBack();
  endWorkOn(session->productSessionData);
  leaveQueues(session);
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &session->headerBarJob);
  dropPopups(session->number);
  dropProxyRequests(session->number);
  // Must stay last: this deletes the session, and the steps above still need its jobs and number.
  findProxy<AllUpdateSessionsProxy>()->removeSessionWithSessionId(session->sessionKey);
}

void tellProductSession(const SingleUpdateSession* session, bool isDone, bool isIncomplete) {
  const UpdateStateMachineVo& request = session->startRequest;
  if (request.productSession == nullptr) return;
  // Lives only until this function returns, so a receiver mustn't keep the pointer.
  const UpdateAfterInstallCompleteVo end{request.productSession, isDone, isIncomplete};
  notify(request.completionNotification, &end);
}

void withdrawIncompleteUpdate(const SingleUpdateSession& session) {
  if (session.incompleteUpdate.empty()) return;
  findProxy<GlobalSessionProxy>()->updatesContainer->removeUpdate(session.incompleteUpdate);
}

void sendUpdateEvent(SingleUpdateSession* session, const std::string& eventName) {
  ETSInfoVO event;
  event.eventName = eventName;
  event.updateSession = session;
  sendAnalyticsEvent(event);
}

void clearError(SingleUpdateSession* session) {
  session->errorState = SingleUpdateSession::UPDATE_ERROR_NONE;
  // Reads and clears the flag in one step, so a second call doesn't revert the view again.
  if (std::exchange(session->isRetryableErrorShown, false)) {
    session->productSessionData->revertBackToPrevView();
  }
}

void closeCancelledSession(SingleUpdateSession* session) {
  // Comes before closeUnusedUpdater, which asks the sessions whether they use the updater, and
  // before runSession, which goes on from this state.
  session->SetUpdateSessionState(SingleUpdateSession::CLOSE_SESSION,
                                 SingleUpdateSession::UPDATE_ERROR_NONE);
  closeUnusedUpdater();
  leaveQueues(session);
  runSession(session);
}

void failUpdateSession(SingleUpdateSession* session, BaseErrorVo& error, ETSInfoVO& event,
                       bool isAlwaysReported) {
  const bool isAfterInstall = session->isAfterInstall();
  const bool isPartOfInstall = isAfterInstall && isInUpdateExperience(*session);
  // After an install in update experience mode both flags are true: the session is retired, and
  // the event needs `isAlwaysReported`. If only isProductInstallMode() holds, the session is
  // retired too, but the event is sent. Otherwise the row shows the error.
  const bool isHidden = isPartOfInstall || (isAfterInstall && isProductInstallMode());

  dropPopups(session->number);
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &session->headerBarJob);
  if (session->holdsDeploymentLock()) {
    notify(notifications::UpdateInstallCommands::RELEASE_DEPLOYMENT_LOCK, session);
  }
  session->errorState = SingleUpdateSession::UPDATE_ERROR_FAILED;
  // Before the session leaves the queues, since the next one may open the updater again.
  closeUnusedUpdater();
  if (isHidden) withdrawIncompleteUpdate(*session);
  if (isAfterInstall) {
    session->isProductUpdated = false;  // the install is reported anyway
    // A hidden failure counts as done; one that the row shows passes false.
    tellProductSession(session, isHidden, false);
    SingleUpdateSession::overrideErrVoAsPerInconspicuousWorkflow(error);
  }
  if (!isPartOfInstall || isAlwaysReported) {
    event.eventName = "VORQ_APPS_UPDATE_FAIL";
    event.updateSession = session;
    sendAnalyticsEvent(event);
  }
  if (isHidden) {
    notify(notifications::UpdateSessionMiscCommands::CLOSE_UPDATE_SESSION, session);
    retireUpdateSession(session);
    return;
  }
  session->productSessionData->updateData.nameOnlyOffered();
  session->productSessionData->updateErrorFromBaseVO(error, true);
  session->ResetUpdateSession();
  // Set again, so that the session is left as failed whatever the reset does to this field.
  session->errorState = SingleUpdateSession::UPDATE_ERROR_FAILED;
  // Drops the pointer to the install's session, so a later tellProductSession does nothing.
  session->startRequest = {};
  leaveQueues(session);
  // A removal may have waited for the end of the update.
  notify(
      notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
}

}  // namespace velto::ProductsPanel
