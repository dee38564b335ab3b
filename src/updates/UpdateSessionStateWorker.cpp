#include "updates/UpdateSessionStateWorker.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "sessions/ConflictRequest.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateSessionSteps.h"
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

// The states that aren't here wait, or do their work themselves.
struct Action {
  State state;
  Signal<SingleUpdateSession> signal;
};
constexpr Action kActions[] = {
    {State::ACQUIRE_ELEVATION,
     notifications::UpdateSessionMiscCommands::ACQUIRE_ELEVATION_TO_UPDATE_SIGNAL},
    {State::START_DOWNLOAD, notifications::UpdateDownloadCommands::START_UPDATES_DOWNLOAD},
    {State::ACQUIRE_DEPLOY_LOCK, notifications::UpdateInstallCommands::ACQUIRE_DEPLOYMENT_LOCK},
    {State::START_INSTALL, notifications::UpdateInstallCommands::START_UPDATES_INSTALL},
    {State::RELEASE_DEPLOY_LOCK, notifications::UpdateInstallCommands::RELEASE_DEPLOYMENT_LOCK},
    {State::CLOSE_SESSION, notifications::UpdateSessionMiscCommands::CLOSE_UPDATE_SESSION},
};

void enter(SingleUpdateSession* session, State state) {
  session->SetUpdateSessionState(state, SingleUpdateSession::UPDATE_ERROR_NONE);
}

// --- Cancelling ---

// The interface layer tells when it has stopped.
void cancelDownload(SingleUpdateSession* session) {
  session->productSessionData->updateUpdatesCancellingStatus();
  enter(session, State::CANCELLING_DOWNLOAD);
  notify(notifications::UpdateDownloadCommands::CANCEL_CURRENT_UPDATE_DOWNLOAD, session);
}

// The update that is being installed isn't interrupted, unless it waits for the conflict dialog.
void cancelInstall(SingleUpdateSession* session) {
  sendUpdateEvent(session, "VORQ_APPS_UPDATE_INSTALL_CANCEL");
  session->productSessionData->updateUpdatesFinishingStatus();
  if (std::exchange(session->isRetryableErrorShown, false)) {
    notify(notifications::UpdateInstallCommands::CANCEL_CURRENT_UPDATE_INSTALL, session);
  }
  enter(session, State::CANCELLING_INSTALL);
}

// Gives up the places of a session that has nothing under way.
void leave(SingleUpdateSession* session) {
  const bool isInQueue =
      session->state == State::WAIT_DOWNLOAD_QUEUE || session->state == State::WAIT_INSTALL;
  // The install whose updates these are shows its own progress.
  if (session->state != State::RELEASE_DEPLOY_LOCK && !(isInQueue && session->isAfterInstall())) {
    session->productSessionData->updateUpdatesCancellingStatus();
  }
  if (isInQueue) closeUpdaterCore();
  enter(session, State::CLOSE_SESSION);
  leaveQueues(session);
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
    handleCancelAction(session);
  }
  if (session->state == State::CHECK_CONFLICTING_PROCESSES) {
    session->productSessionData->updateWaitingVo({.isCancelEnabled = false});
    checkForConflictingProcess(data);
    return;
  }
  if (session->state == State::ACQUIRE_DEPLOY_LOCK && !session->isAfterInstall()) {
    session->productSessionData->updateWaitingInstallingVo();
  }
  const auto* action = std::ranges::find(kActions, session->state, &Action::state);
  if (session->state == State::CLOSE_SESSION) enter(session, State::WAIT_SESSION_CLOSED);
  if (action != std::end(kActions)) notify(action->signal, session);
}

void UpdateSessionStateWorker::handleCancelAction(SingleUpdateSession* session) {
  switch (session->state) {
    case State::START_DOWNLOAD:
    case State::DOWNLOADING:
      cancelDownload(session);
      break;
    case State::INSTALLING:
    case State::CANCELLING_INSTALL:
      cancelInstall(session);
      break;
    case State::CANCELLING_DOWNLOAD:
    case State::CLOSE_SESSION:
    case State::WAIT_SESSION_CLOSED:
      break;  // it is on its way out
    default:
      leave(session);
  }
}

void UpdateSessionStateWorker::checkForConflictingProcess(UpdateSessionDataVo* data) {
  SingleUpdateSession* session = data->session;
  ProductSessionData* row = session->productSessionData;
  // Whoever started the session has checked.
  if (session->startRequest.installRequest.isPartOfUpdateAll || session->isAfterInstall()) {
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
