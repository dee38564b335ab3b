#include "updates/UpdateSessionStateWorker.h"

#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "sessions/ConflictRequest.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateSessionSteps.h"
#include "updates/UpdaterUse.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

using State = SingleUpdateSession::UpdateSessionState;

constexpr char kComponent[] = "UpdateSessionStateWorker";

ConflictAnswers conflictAnswers(UpdateSessionDataVo* data) {
  return {
      notifications::UpdateSessionStateManager::CONFLICTING_PROCESS_CHECK_SUCCESS_NOTIFICATION,
      notifications::UpdateSessionStateManager::UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION,
      notifications::UpdateSessionStateManager::UPDATE_SESSION_CONFLICTING_LINK_CLICK_NOTIFICATION,
      data, data->session->number};
}

void enter(SingleUpdateSession* session, State state) {
  session->SetUpdateSessionState(state, SingleUpdateSession::UPDATE_ERROR_NONE);
}

// --- Cancelling ---

// Asks the interface layer to stop the download. It reports when that has happened.
void cancelDownload(SingleUpdateSession* session) {
  session->productSessionData->updateUpdatesCancellingStatus();
  enter(session, State::CANCELLING_DOWNLOAD);
  notify(notifications::UpdateDownloadCommands::CANCEL_CURRENT_UPDATE_DOWNLOAD, session);
}

// The update that is being installed isn't interrupted, unless its installer waits until the user
// has closed some applications.
void cancelInstall(SingleUpdateSession* session) {
  sendUpdateEvent(session, "VORQ_APPS_UPDATE_INSTALL_CANCEL");
  session->productSessionData->updateUpdatesFinishingStatus();
  if (std::exchange(session->isRetryableErrorShown, false)) {
    notify(notifications::UpdateInstallCommands::CANCEL_CURRENT_UPDATE_INSTALL, session);
  }
  enter(session, State::CANCELLING_INSTALL);
}

// Closes a session that has no work under way, and gives up its places in the queues.
void leave(SingleUpdateSession* session) {
  const bool isInQueue =
      session->state == State::WAIT_DOWNLOAD_QUEUE || session->state == State::WAIT_INSTALL;
  // If the updates follow an install, the row shows the progress of that.
  if (session->state != State::RELEASE_DEPLOY_LOCK && !(isInQueue && session->isAfterInstall())) {
    session->productSessionData->updateUpdatesCancellingStatus();
  }
  enter(session, State::CLOSE_SESSION);
  if (isInQueue) closeUnusedUpdater();
  leaveQueues(session);
}

// --- The states ---

struct Step {
  // Does what the user's cancel means in this state. Null when the session is ending anyway.
  void (*cancel)(SingleUpdateSession* session);
  // The notification that does the state's work. Empty when the session only waits, or when run()
  // does the work.
  Signal<SingleUpdateSession> work = {};
};

// The table of all states. The switch has no default, so that the compiler asks for the entry of a
// new state.
Step stepOf(State state) {
  switch (state) {
    case State::ACQUIRE_ELEVATION:
      return {leave, notifications::UpdateSessionMiscCommands::ACQUIRE_ELEVATION_TO_UPDATE_SIGNAL};
    case State::CHECK_CONFLICTING_PROCESSES:
    case State::QUEUE_UPDATE:
    case State::WAIT_UPDATE_QUEUE:
    case State::RESOLVE_UPDATES:
    case State::QUEUE_DOWNLOAD:
    case State::WAIT_DOWNLOAD_QUEUE:
    case State::WAIT_INSTALL:
      return {leave};
    case State::START_DOWNLOAD:
      return {cancelDownload, notifications::UpdateDownloadCommands::START_UPDATES_DOWNLOAD};
    case State::DOWNLOADING:
      return {cancelDownload};
    case State::ACQUIRE_DEPLOY_LOCK:
      return {leave, notifications::UpdateInstallCommands::ACQUIRE_DEPLOYMENT_LOCK};
    case State::START_INSTALL:
      return {leave, notifications::UpdateInstallCommands::START_UPDATES_INSTALL};
    case State::INSTALLING:
    case State::CANCELLING_INSTALL:
      return {cancelInstall};
    case State::RELEASE_DEPLOY_LOCK:
      return {leave, notifications::UpdateInstallCommands::RELEASE_DEPLOYMENT_LOCK};
    case State::CLOSE_SESSION:
      return {nullptr, notifications::UpdateSessionMiscCommands::CLOSE_UPDATE_SESSION};
    case State::CANCELLING_DOWNLOAD:
    case State::WAIT_SESSION_CLOSED:
      return {nullptr};
  }
  return {leave};  // no state has this number
}

}  // namespace

UpdateSessionStateWorker::UpdateSessionStateWorker() {
  on(notifications::UpdateSessionStateWorker::EXECUTE_UPDATE_SESSION_STATE_WORKER,
     &UpdateSessionStateWorker::run);
}

void UpdateSessionStateWorker::run(UpdateSessionDataVo* data) {
  if (!isOpen(data, kComponent)) return;
  SingleUpdateSession* session = data->session;
  if (!session->rowClaim.isHeld()) {
    PANEL_LOG(Warning, kComponent, "Session with id (%s) is not active. So, nothing to execute",
              session->sessionKey.c_str());
    return;
  }
  if (std::exchange(session->userAction, SessionUserAction::RUN) == SessionUserAction::CANCEL) {
    if (const auto cancel = stepOf(session->state).cancel) cancel(session);
  }
  if (session->state == State::CHECK_CONFLICTING_PROCESSES) {
    session->productSessionData->updateWaitingVo({.isCancelEnabled = false});
    checkForConflictingProcess(data);
    return;
  }
  if (session->state == State::ACQUIRE_DEPLOY_LOCK && !session->isAfterInstall()) {
    session->productSessionData->updateWaitingInstallingVo();
  }
  const Signal<SingleUpdateSession> work = stepOf(session->state).work;
  if (session->state == State::CLOSE_SESSION) enter(session, State::WAIT_SESSION_CLOSED);
  if (work.name != nullptr) notify(work, session);
}

void UpdateSessionStateWorker::checkForConflictingProcess(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  ProductSessionData* row = session->productSessionData;
  // Who has started the session has looked for such processes before.
  if (session->startRequest.installRequest.takeProcessCheck() || session->isAfterInstall()) {
    notify(conflictAnswers(data).success);
    return;
  }
  ConflictingProcessVO& check = session->conflictingProcessVo;
  check.appsToCheck.clear();
  row->populateConflictingDataForProductSession(ZV_UPDATE_WORKFLOW, check.appsToCheck);
  fillConflictRequest(check, row, ZV_UPDATE_WORKFLOW, conflictAnswers(data));
  check.dialogAnalyticsEvent->updateSession = session;
  notify(notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
         &check);
}

}  // namespace velto::ProductsPanel
