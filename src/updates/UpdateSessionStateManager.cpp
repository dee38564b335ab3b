#include "updates/UpdateSessionStateManager.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductUpdateSessionData.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationBodies.h"
#include "global/GlobalDataProxy.h"
#include "operations/DeploymentEvents.h"
#include "operations/PanelRefresh.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SessionRegistries.h"
#include "ui/PanelView.h"
#include "ui/WebLinks.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateSessionSteps.h"
#include "updates/UpdaterUse.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

using State = SingleUpdateSession::UpdateSessionState;

constexpr char kComponent[] = "UpdateSessionStateManager";

void enter(SingleUpdateSession* session, State state) {
  session->SetUpdateSessionState(state, SingleUpdateSession::UPDATE_ERROR_NONE);
}

void runAgain(UpdateSessionDataVo* data) {
  notify(notifications::UpdateSessionStateManager::EXECUTE_PRODUCT_UPDATE_STATE_MACHINE, data);
}

void work(UpdateSessionDataVo* data) {
  notify(notifications::UpdateSessionStateWorker::EXECUTE_UPDATE_SESSION_STATE_WORKER, data);
}

// Does the state's work, and enters the next state unless the work has failed at once.
void workAndEnter(UpdateSessionDataVo* data, State next) {
  SingleUpdateSession* session = data->session;
  work(data);
  if (session->errorState == SingleUpdateSession::UPDATE_ERROR_NONE) enter(session, next);
}

// --- The queues ---

void queueJob(QueueNotificationVo& job, UpdateSessionDataVo* data) {
  job.notification = {
      notifications::UpdateSessionStateManager::EXECUTE_PRODUCT_UPDATE_STATE_MACHINE, data};
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &job);
}

void waitForUpdate(UpdateSessionDataVo* data) {
  ProductSessionData* row = data->session->productSessionData;
  if (!data->session->startRequest.installRequest.isShownWaiting) {
    row->updateWaitingForUpdateVo(false);
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }
  row->updateWaitingForUpdateVo(true);
  PANEL_LOG(Trace, kComponent, "Queuing %s Update session for update.",
            row->baseProduct->displayName.c_str());
  const std::string viewContext = row->viewContext;
  queueJob(data->session->sessionJob, data);
  QZMGlobalCommonUtils::autoScrollProduct(viewContext);
}

void waitForDownload(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  enter(session, State::WAIT_DOWNLOAD_QUEUE);
  ProductSessionData* row = session->productSessionData;
  if (!session->isAfterInstall()) row->updateWaitingDownloadVo();
  PANEL_LOG(Trace, kComponent, "Queuing %s Update session for download.",
            row->baseProduct->displayName.c_str());
  queueJob(session->downloadJob, data);
}

// --- The end of an install ---

// Tells the installer which processes are in its way.
void setConflictingProcessDataInUC(const SingleUpdateSession* session) {
  const std::string path = session->getConflicingProcessInstallParamValue();
  if (path.empty()) return;
  interfaceLayer().performSessionJobSync(
      JobDocument(session->sessionKey, "setConflictingProcessData")
          .add("conflictingProcessData", path)
          .text());
}

void finishInstall(SingleUpdateSession* session) {
  ProductSessionData* row = session->productSessionData;
  PANEL_LOG(Trace, kComponent, "All updates installed for this session = %s",
            session->sessionKey.c_str());
  if (!session->isAfterInstall()) {
    // The row has to be in update mode still, by which the receiver tells an update from an
    // install.
    const InstallCompleteNotificationBody body{.productSessionData = row, .freshInstall = false};
    notify(notifications::InstallationCompleteNotificationCommand::INSTALLATION_COMPLETE_COMMAND,
           &body);
  }
  row->setProdModeInstalled();
  row->isUpdateCompleted = true;
  enter(session, State::RELEASE_DEPLOY_LOCK);
  closeUnusedUpdater();
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &session->sessionJob);
}

// Ends a session for which nothing is left to do. While it waited, another product's session has
// installed the updates that both products share.
void endWithoutUpdates(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  session->productSessionData->isUpdateCompleted = true;
  enter(session, State::CLOSE_SESSION);
  leaveQueues(session);
  runAgain(data);
}

}  // namespace

struct UpdateSessionStateManager::Event {
  Signal<UpdateSessionDataVo> signal;
  void (*handle)(UpdateSessionDataVo* data);
  // The states in which the event counts.
  State states[2] = {};
  // Logged when the event comes in another state. If this is null, the event counts in every state.
  const char* ignored = nullptr;
};

const UpdateSessionStateManager::Event UpdateSessionStateManager::kEvents[] = {
    {notifications::UpdateSessionStateManager::EXECUTE_PRODUCT_UPDATE_STATE_MACHINE, run},
    {notifications::UpdateSessionStateManager::CONFLICTING_PROCESS_CHECK_SUCCESS_NOTIFICATION,
     passConflictCheck,
     {State::CHECK_CONFLICTING_PROCESSES, State::CHECK_CONFLICTING_PROCESSES},
     "Ignoring the answer of the conflicting process check"},
    {notifications::UpdateSessionStateManager::UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION, cancel},
    {notifications::UpdateSessionStateManager::DOWNLOAD_COMPLETE_NOTIFICATION,
     completeDownload,
     {State::DOWNLOADING, State::DOWNLOADING},
     "Ignoring the Update download complete notification from IL as we are not in DOWNLOADING "
     "state"},
    {notifications::UpdateSessionStateManager::UPDATE_SESSION_CLOSED_NOTIFICATION,
     handleSessionClosed,
     {State::WAIT_SESSION_CLOSED, State::WAIT_SESSION_CLOSED},
     "Ignoring the close notification"},
    {notifications::UpdateSessionStateManager::DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION,
     takeDeploymentLock,
     {State::ACQUIRE_DEPLOY_LOCK, State::WAIT_INSTALL},
     "Ignoring the deployment lock acquired notification from native as we are not in WAIT_INSTALL "
     "state"},
    {notifications::UpdateSessionStateManager::INSTALL_COMPLETE_NOTIFICATION,
     completeInstall,
     {State::INSTALLING, State::INSTALLING},
     "Ignoring the Update install complete notification from IL as we are not in INSTALLING state"},
    {notifications::UpdateSessionStateManager::DOWNLOAD_CANCELLED_NOTIFICATION, completeCancel},
    {notifications::UpdateSessionStateManager::UPDATE_SESSION_CONFLICTING_LINK_CLICK_NOTIFICATION,
     openConflictHelp},
};

UpdateSessionStateManager::UpdateSessionStateManager() {
  for (const Event& event : kEvents) {
    on(event.signal, [&event](UpdateSessionDataVo* data) { handle(event, data); });
  }
}

void UpdateSessionStateManager::handle(const Event& event, UpdateSessionDataVo* data) {
  if (!isOpen(data, kComponent)) return;
  const SingleUpdateSession& session = *data->session;
  if (event.ignored != nullptr &&
      std::ranges::find(event.states, session.state) == std::end(event.states)) {
    PANEL_LOG(Info, kComponent, "%s for session = %s", event.ignored, session.sessionKey.c_str());
    return;
  }
  event.handle(data);
}

void UpdateSessionStateManager::run(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  if (session->userAction != SessionUserAction::RUN) {
    work(data);
    return;
  }
  switch (session->state) {
    case State::QUEUE_UPDATE:
      enter(session, State::WAIT_UPDATE_QUEUE);
      if (!session->isAfterInstall()) {
        waitForUpdate(data);
        return;
      }
      [[fallthrough]];
    case State::WAIT_UPDATE_QUEUE:
      enter(session, State::RESOLVE_UPDATES);
      [[fallthrough]];
    case State::RESOLVE_UPDATES:
      QZMGlobalCommonUtils::resolveUpdatesForActiveSession(session->productSessionData);
      session->initUpdatesInfo();
      if (session->updates.empty()) {
        endWithoutUpdates(data);
        return;
      }
      [[fallthrough]];
    case State::QUEUE_DOWNLOAD:
      waitForDownload(data);
      return;
    case State::WAIT_DOWNLOAD_QUEUE:
      enter(session, State::START_DOWNLOAD);
      session->enqueueInHeaderBar();
      [[fallthrough]];
    case State::START_DOWNLOAD:
      workAndEnter(data, State::DOWNLOADING);
      return;
    case State::ACQUIRE_DEPLOY_LOCK:
      workAndEnter(data, State::WAIT_INSTALL);
      return;
    case State::START_INSTALL:
      workAndEnter(data, State::INSTALLING);
      return;
    case State::ACQUIRE_ELEVATION:
    case State::CHECK_CONFLICTING_PROCESSES:
    case State::RELEASE_DEPLOY_LOCK:
    case State::CLOSE_SESSION:
      work(data);
      return;
    case State::DOWNLOADING:
    case State::CANCELLING_DOWNLOAD:
    case State::WAIT_INSTALL:
    case State::INSTALLING:
    case State::CANCELLING_INSTALL:
    case State::WAIT_SESSION_CLOSED:
      return;  // the session waits for the interface layer or the user
  }
}

void UpdateSessionStateManager::passConflictCheck(UpdateSessionDataVo* data) {
  enter(data->session, State::QUEUE_UPDATE);
  runAgain(data);
}

void UpdateSessionStateManager::cancel(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  session->userAction = SessionUserAction::CANCEL;
  if (session->state == State::CHECK_CONFLICTING_PROCESSES) {
    sendConflictCheckEvent(session->conflictingProcessVo, "Cancel");
  }
  work(data);
}

void UpdateSessionStateManager::completeDownload(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  sendUpdateEvent(session, "VORQ_APPS_UPDATE_DL_END");
  session->MovetoNextSingleUpdateForDownload();
  if (!session->AreAllUpdatesDownloaded()) {
    enter(session, State::START_DOWNLOAD);
    runAgain(data);
    return;
  }
  PANEL_LOG(Trace, kComponent, "All updates downloaded for this session = %s",
            session->sessionKey.c_str());
  if (!session->isAfterInstall()) session->productSessionData->updateDownloadProgress(50);
  enter(session, State::ACQUIRE_DEPLOY_LOCK);
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &session->downloadJob);
  runAgain(data);
}

void UpdateSessionStateManager::takeDeploymentLock(UpdateSessionDataVo* data) {
  setConflictingProcessDataInUC(data->session);
  enter(data->session, State::START_INSTALL);
  runAgain(data);
}

void UpdateSessionStateManager::completeInstall(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  sendUpdateEvent(session, "VORQ_APPS_UPDATE_SUCCESS");
  session->MovetoNextSingleUpdateForInstall();
  if (!session->AreAllUpdatesInstalled()) {
    enter(session, State::START_INSTALL);
    runAgain(data);
    return;
  }
  finishInstall(session);
  runAgain(data);
  enter(session, State::CLOSE_SESSION);
  if (!session->isAfterInstall()) session->productSessionData->updateCompletedStatus();
  runAgain(data);
}

void UpdateSessionStateManager::completeCancel(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  if (session->state != State::CANCELLING_DOWNLOAD && session->state != State::CANCELLING_INSTALL) {
    PANEL_LOG(Info, kComponent,
              "Ignoring the download cancelled notification from IL as we are in %d state",
              session->state);
    return;
  }
  closeCancelledSession(session);
}

void UpdateSessionStateManager::handleSessionClosed(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  ProductSessionData* row = session->productSessionData;
  // The session of an install shows the result itself, unless it has closed already. Nobody has to
  // when all sessions end.
  const bool showsResult = !session->isAfterInstall() ||
                           (session->startRequest.productSession == nullptr && !areAllEnding());
  const bool isIncomplete = !row->isUpdateCompleted;
  PANEL_LOG(Trace, kComponent, "close notification has come for product %s",
            row->baseProduct->displayName.c_str());
  session->rowClaim.giveBack();
  withdrawIncompleteUpdate(*session);
  if (isIncomplete) {
    PANEL_LOG(Trace, kComponent, "update session is removed for product %s",
              row->baseProduct->displayName.c_str());
    session->ResetUpdateSession();
  }
  if (showsResult) {
    QZMGlobalCommonUtils::resolveProducts();
    QZMGlobalCommonUtils::reportDeployment(*session);
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }
  tellProductSession(session, true, isIncomplete);
  const bool isInUpdateMode = row->isProdInUpdateMode();
  retireUpdateSession(session);
  notify(notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD);
  if (!showsResult && isInUpdateMode && !findProxy<GlobalDataProxy>()->isAppClosing) {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }
}

void UpdateSessionStateManager::openConflictHelp(UpdateSessionDataVo* data) {
  sendConflictCheckEvent(data->session->conflictingProcessVo, "LearnMore");
  openURL(managerServices().getLocalizedString("$$$/VORQ/AppsPanel/ConflictProcURL"));
}

}  // namespace velto::ProductsPanel
