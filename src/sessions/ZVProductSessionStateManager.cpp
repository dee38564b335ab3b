/*
 * Runs a session of the product type "zvPackage" through its states, from the first checks to the
 * close. Notifications reach the handlers in `kEvents`, and the main one starts a loop that looks
 * up the session's state in the table of stateOf(), enters the state named there as next, and
 * calls the action. An action returns GO_ON to have the loop look again, or WAIT to leave the
 * session resting until another notification runs the machine. Progress is kept in the session
 * itself, chiefly in `zvState`, so the actions are static. A usual install passes the checks and
 * prompts, the start of "Setup", the conflict check, the queue, the manifest download and the
 * operation, and then closes "Setup" and the session.
 */
#include "sessions/ZVProductSessionStateManager.h"

#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "core/host/ProcessMessageManager.h"
#include "operations/DeploymentEvents.h"
#include "platform/Clock.h"
#include "sessions/DownloadAssets.h"
#include "sessions/ReferencedProducts.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVBuilds.h"
#include "ui/PanelView.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ZVProductSessionStateManager";
// A pause in which the list can show that the row waits, before the work begins.
constexpr double kListPauseMs = 500;

// Not the opposite of isInstall(). A session can be neither, and then it is handled as an update:
// it shares the download with installs, but skips their checks and prompts.
bool isUninstall(const SingleProductSession* session) {
  return session->zvWorkflow == ZV_UNINSTALL_WORKFLOW;
}

bool isInstall(const SingleProductSession* session) {
  return session->zvWorkflow == ZV_INSTALL_WORKFLOW;
}

// Hands over `areAllEnding` as a function, not its result, so that the answer can change during
// the call. The call can last long, as the user may be asked for a password.
ZVSetupExecInterface::Result launchSetup(SingleProductSession* session) {
  return session->setupExecInterface.initialize(
      GetMessageManager()->appletDIR + "/../../../../ZVCore/Setup", session->number, areAllEnding);
}

// Ends "Setup" and forgets its session, so that late messages no longer count.
void disconnectSetup(SingleProductSession* session) {
  // A session that goes through closeSetup() and then close() comes here twice, and one cancelled
  // before "Setup" was started comes here as well. So finalize() has to bear both cases.
  session->setupExecInterface.finalize();
  session->pimSessionId.clear();
}

// enqueue() calls this after it has dealt with the removals that an install asked for, and with
// sessions that still have their turn. Neither of them is reported here.
void sendUninstallStart(SingleProductSession* session) {
  sendAnalyticsEvent("VORQ_APPS_UNINSTALL_START", session,
                     {{"VORQ_APPS_UNINSTALL_PREFERNCES_PVALUE",
                       session->keepUserPreferences ? "Retain" : "Remove"},
                      {"VORQ_APPS_UNINSTALL_PREFERNCES_SOURCE_PVALUE", "Dialog"}});
}

}  // namespace

struct ZVProductSessionStateManager::Event {
  Signal<SingleProductSession> signal;
  const char* logName;
  // A plain function pointer, so a lambda in the table can't capture anything. What a handler
  // needs must come from the session.
  void (*handle)(SingleProductSession* session);
};

const ZVProductSessionStateManager::Event ZVProductSessionStateManager::kEvents[] = {
    {notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
     "EXECUTE_ZV_PRODUCT_STATE_MACHINE", executeStateMachine},
    {notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
     "CANCEL_ZV_PRODUCT_OPERATION", cancel},
    {notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND,
     "CANCEL_ZV_PRODUCT_CONFLICTING_ERROR", cancelConflictDialog},
    {notifications::ZVProductSessionStateManager::RETRY_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND,
     "RETRY_ZV_PRODUCT_CONFLICTING_ERROR", retryConflictDialog},
    {notifications::ZVProductSessionStateManager::ZV_NATIVE_SESSION_CLOSED_COMMAND,
     "ZV_NATIVE_SESSION_CLOSED",
     [](SingleProductSession* session) {
       // The closing state is the one in which this message is the expected answer. Running the
       // machine in another state would be taken as the answer to that state's own question. In
       // ZV_WAITING_IN_INSTALLATION_QUEUE_STATE, for example, the session would start its work
       // without having its turn.
       if (session->zvState == ZV_CLOSING_PRODUCT_SESSION_STATE) {
         session->run();
       } else {
         PANEL_LOG(Warning, kComponent,
                   "Ignoring ZV_NATIVE_SESSION_CLOSED notification as we our in state %d!",
                   session->zvState);
       }
     }},
    {notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, "HANDLE_ERROR_RETRY",
     handleErrorRetry},
};

ZVProductSessionStateManager::ZVProductSessionStateManager() {
  for (const Event& event : kEvents) {
    // The loop variable is a reference to an element of the static table, so the captured
    // reference stays valid after the constructor has returned. With a copy as loop variable it
    // would dangle.
    on(event.signal, [&event](SingleProductSession* session) {
      PANEL_LOG(Trace, kComponent, "%s command.", event.logName);
      // A notification may name a session that has ended in the meantime. The handlers use the
      // pointer without a check of their own, so the check has to come before the call.
      if (findOpenSession(session) != nullptr) {
        event.handle(session);
      } else {
        PANEL_LOG(Warning, kComponent, "Couldnt get SingleProductSession from notification body!");
      }
    });
  }
  // Not in `kEvents`, because this signal carries text instead of a session. handleSetupMessage()
  // has to find the session from the text.
  on(notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND,
     [](const char* message) {
       PANEL_LOG(Trace, kComponent, "ZV_SETUP_MSG_HANDLER command.");
       // Building a std::string from a null pointer is undefined behaviour, so null becomes an
       // empty text.
       handleSetupMessage(message ? message : "");
     });
}

// `work` is a template argument, not a parameter, so that each use gives a plain function that
// fits `State::act`. The session isn't touched after the call, since `work` may be
// finalizeSession(), which deletes it.
template <void (*work)(SingleProductSession*)>
ZVProductSessionStateManager::Next ZVProductSessionStateManager::waitAfter(
    SingleProductSession* session) {
  work(session);
  return Next::WAIT;
}

template <const Signal<SingleProductSession>& question>
ZVProductSessionStateManager::Next ZVProductSessionStateManager::ask(
    SingleProductSession* session) {
  // By now the loop has entered the "SHOWING" state from the table. An answer given while notify()
  // is still running therefore finds the session in the right state.
  notify(question, session);
  return Next::WAIT;
}

// The table of all states. The switch has no default, so that the compiler tells when a new state
// is missing.
ZVProductSessionStateManager::State ZVProductSessionStateManager::stateOf(
    const SingleProductSession* session) {
  using namespace notifications::ProductUtilitiesCommand;
  using enum Stage;
  // For states before the start of "Setup": there is nothing to stop, so the session can close
  // directly.
  constexpr Cancellation kClose{ZV_CLOSE_PRODUCT_SESSION_STATE};
  constexpr Cancellation kCloseDialog{ZV_CLOSE_PRODUCT_SESSION_STATE, "PrefDialog"};
  // Leads to closeSetup(), which ends "Setup" without first asking it to end its PIM session.
  constexpr Cancellation kEndSetup{ZV_TERMINATING_PIM_SESSION_STATE};
  constexpr Cancellation kEndStart{ZV_TERMINATING_PIM_SESSION_STATE, "ElevationPrompt"};
  constexpr Cancellation kEndCheck{ZV_TERMINATING_PIM_SESSION_STATE, "ConflictingProcess"};
  constexpr Cancellation kLeaveQueue{ZV_TERMINATING_PIM_SESSION_STATE, "Queue", true};
  // Goes one state further back than kEndSetup: "Setup" is first asked to end the PIM session, and
  // the session then waits for the reply before closeSetup() ends "Setup".
  constexpr Cancellation kEndSession{ZV_TERMINATE_PIM_SESSION_STATE, nullptr, true};
  // The state it leads to has no action. The session rests there until something else sets its
  // state, which gives "Setup" time to stop.
  constexpr Cancellation kStopWork{ZV_PRODUCT_OPERATIONS_CANCELING_STATE, "ConflictingProcess",
                                   true};

  const ZVProductSessionState here = session->zvState;
  switch (here) {
    case ZV_DEFAULT_STATE:
      return {BEFORE_TURN, kClose, here, begin};
    case ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE:
      return {BEFORE_TURN, kClose, here, checkForOSComponents};
    case ZV_SHOW_UNINSTALL_PREFERENCES_STATE:
      return {BEFORE_TURN, kCloseDialog, here, ask<UNINSTALL_SHOW_APP_PREF_DIALOG_COMMAND>,
              ZV_SHOWING_UNINSTALL_PREFERENCES_STATE};
    case ZV_SHOWING_UNINSTALL_PREFERENCES_STATE:
      // The answer to the dialog just runs the machine, and goOn() takes the session to the start
      // of "Setup". A retry begins at ZV_DEFAULT_STATE instead, so the user is asked again.
      return {BEFORE_TURN, kCloseDialog, ZV_DEFAULT_STATE, goOn, ZV_INITIALIZE_SETUP};
    case ZV_SHOW_PII_STATE:
      return {BEFORE_TURN, kClose, here, ask<SHOW_PII_COMMAND>, ZV_SHOWING_PII_STATE};
    case ZV_SHOW_APP_UPDATE_PROMPT_STATE:
      return {BEFORE_TURN, kClose, here, ask<CHECK_FOR_APP_UPDATE_PROMPT_COMMAND>,
              ZV_SHOWING_APP_UPDATE_PROMPT_STATE};
    case ZV_SHOW_PREV_VERSION_PROMPT_STATE:
      return {BEFORE_TURN, kClose, here, ask<CHECK_FOR_PREV_VERSION_PROMPT_COMMAND>,
              ZV_SHOWING_PREV_VERSION_PROMPT_STATE};
    case ZV_SHOWING_PII_STATE:
    case ZV_SHOWING_APP_UPDATE_PROMPT_STATE:
    case ZV_SHOWING_PREV_VERSION_PROMPT_STATE:
      // There is no action here, so running the machine changes nothing. Whoever handles the
      // answer must set the next state before running it.
      return {BEFORE_TURN, kClose, ZV_DEFAULT_STATE};
    case ZV_SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE:
      return {BEFORE_TURN, kClose, here,
              ask<SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_COMMAND>,
              ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG};
    case ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG:
      return {BEFORE_TURN, kClose, here};
    case ZV_INITIALIZE_SETUP:
      return {BEFORE_TURN, kEndStart, here, initializeSetup, ZV_INITIALIZING_SETUP};
    case ZV_INITIALIZING_SETUP:
      // The session is in this state while initializeSetup() runs, and stays in it if the start
      // fails. As the state has no action, a retry must go one state back to launch "Setup" again.
      return {BEFORE_TURN, kEndStart, ZV_INITIALIZE_SETUP};
    case ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE:
      return {BEFORE_TURN, kEndSetup, here, checkConflicts,
              ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE};
    case ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE:
      // Reached in two ways: at once, if checkConflicts() returned GO_ON, or when the machine is
      // run after the check. Both lead into the queue.
      return {BEFORE_TURN, kEndCheck, here, goOn, ZV_ENQUEUE_FOR_INSTALLATION_STATE};
    case ZV_ENQUEUE_FOR_INSTALLATION_STATE:
      return {BEFORE_TURN, kLeaveQueue, here, enqueue, ZV_WAITING_IN_INSTALLATION_QUEUE_STATE};
    case ZV_WAITING_IN_INSTALLATION_QUEUE_STATE:
      // Running the machine in this state means that the turn has come. takeTurn() doesn't check
      // it.
      return {IN_TURN, kLeaveQueue, here, takeTurn};
    case ZV_START_APP_MANIFEST_DOWNLOAD_STATE:
      return {IN_TURN, kEndSession, here, startDownload, ZV_DOWNLOADING_APP_MANIFEST_STATE};
    case ZV_DOWNLOADING_APP_MANIFEST_STATE:
      // The action expects a finished download, so a retry goes back to the state that starts one.
      return {IN_TURN, kEndSession, ZV_START_APP_MANIFEST_DOWNLOAD_STATE, takeAppManifest};
    case ZV_APP_MANIFEST_DOWNLOAD_COMPLETE_STATE:
      return {IN_TURN, kEndSetup, here};
    case ZV_CREATE_PIM_SESSION_STATE:
      return {IN_TURN, kEndSession, here, waitAfter<createZVPIMSession>,
              ZV_CREATING_PIM_SESSION_STATE};
    case ZV_CREATING_PIM_SESSION_STATE:
      return {IN_TURN, kEndSetup, here, goOn, ZV_START_PRODUCT_OPERATIONS_STATE};
    case ZV_START_PRODUCT_OPERATIONS_STATE:
      return {IN_TURN, kEndSession, here, startOperation};
    case ZV_PERFORMING_PRODUCT_OPERATIONS_STATE:
      // The session rests here while "Setup" works. A retry can't stay here, because it has to
      // send a request, which is done in ZV_RETRY_PRODUCT_OPERATIONS_STATE.
      return {AT_WORK, kStopWork, ZV_RETRY_PRODUCT_OPERATIONS_STATE};
    case ZV_RETRY_PRODUCT_OPERATIONS_STATE:
      return {AT_WORK, kEndSetup, here, retryOperation};
    case ZV_PRODUCT_OPERATIONS_CANCELING_STATE:
      return {STOPPING, kEndSetup, ZV_CLOSE_PRODUCT_SESSION_STATE};
    case ZV_PRODUCT_OPERATIONS_COMPLETE_STATE:
      return {AT_WORK, kEndSession, here, completeOperation};
    case ZV_UNINSTALL_OLD_VERSIONS_STATE:
      return {DONE, kEndSetup, here, uninstallOlderVersions};
    case ZV_UNINSTALLING_OLD_VERSIONS_STATE:
      return {DONE, kEndSetup, here, uninstallNextOlderVersion};
    case ZV_TERMINATE_PIM_SESSION_STATE:
      return {AT_WORK, kEndSetup, here, waitAfter<terminateZVPIMSession>,
              ZV_TERMINATING_PIM_SESSION_STATE};
    case ZV_TERMINATING_PIM_SESSION_STATE:
      // "Setup" has been ended by this action, so a retry can't go on in the same session. It
      // closes, and a new one begins.
      return {STOPPING, kEndSetup, ZV_CLOSE_PRODUCT_SESSION_STATE, closeSetup};
    // Nothing starts a repair yet, so these states are never entered.
    case ZV_INITIALIZE_SETUP_FOR_REPAIR:
      return {AT_WORK, kEndSetup, here, initializeSetupForRepair, ZV_INITIALIZING_SETUP_FOR_REPAIR};
    case ZV_INITIALIZING_SETUP_FOR_REPAIR:
    case ZV_REPAIRING_PRODUCT_INSTALL_STATE:
      return {REPAIRING, kEndSetup, here};
    case ZV_CREATE_PIM_SESSION_STATE_FOR_REPAIR:
      return {REPAIRING, kEndSetup, here, waitAfter<createZVPIMSession>,
              ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR};
    case ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR:
      return {REPAIRING, kEndSetup, here, goOn, ZV_PRODUCT_INSTALL_REPAIR_STATE};
    case ZV_PRODUCT_INSTALL_REPAIR_STATE:
      return {REPAIRING, kEndSetup, here, waitAfter<startZVProductRepairOperation>};
    case ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR:
      return {REPAIRING, kEndSetup, here, waitAfter<terminateZVPIMSession>,
              ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR};
    case ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR:
      return {REPAIRING, kEndSetup, here, closeSetupAfterRepair};
    case ZV_CLOSE_PRODUCT_SESSION_STATE:
      return {DONE, kEndSetup, here, close, ZV_CLOSING_PRODUCT_SESSION_STATE};
    case ZV_CLOSING_PRODUCT_SESSION_STATE:
      // Run by ZV_NATIVE_SESSION_CLOSED. The session is deleted in this action, which is why it
      // must end in WAIT.
      return {DONE, kEndSetup, ZV_CLOSE_PRODUCT_SESSION_STATE, waitAfter<finalizeSession>};
  }
  return {AT_WORK, kEndSetup, here};  // no state has this number
}

void ZVProductSessionStateManager::executeStateMachine(SingleProductSession* session) {
  while (true) {
    // Looked up anew in each round, since the last action may have changed the state. The copy
    // also keeps `act` fixed when the next line changes `zvState`.
    const State state = stateOf(session);
    // The session is about to be cancelled.
    if (state.stage == Stage::BEFORE_TURN && areAllEnding()) return;
    // ZV_DEFAULT_STATE stands for "no next state" here, so the table can't send a session there.
    // An action runs after this line, so a state that it sets wins. From ZV_INITIALIZE_SETUP, for
    // example, the session enters ZV_INITIALIZING_SETUP, and a successful launch then sets
    // ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE.
    if (state.next != ZV_DEFAULT_STATE) session->setZVProductState(state.next);
    if (state.act == nullptr || state.act(session) == Next::WAIT) return;
  }
}

void ZVProductSessionStateManager::runFrom(SingleProductSession* session,
                                           ZVProductSessionState state) {
  // Must come before run(), which picks the action by this state.
  session->setZVProductState(state);
  session->run();
}

// --- The actions, in the order of the states ---

ZVProductSessionStateManager::Next ZVProductSessionStateManager::begin(
    SingleProductSession* session) {
  // An install is checked first, and a removal chosen by the user first asks about the
  // preferences. Updates, and removals that an install has asked for, go straight to "Setup"
  // without a question.
  if (isInstall(session)) {
    session->setZVProductState(ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE);
  } else if (isUninstall(session) && !session->isOlderVersionUninstall) {
    session->setZVProductState(ZV_SHOW_UNINSTALL_PREFERENCES_STATE);
  } else {
    session->setZVProductState(ZV_INITIALIZE_SETUP);
  }
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::checkForOSComponents(
    SingleProductSession* session) {
  if (!QZMGlobalCommonUtils::checkForOSComponents(session->row())) {
    // The state stays as it is, and its entry in the table names itself for a retry. So a retry
    // looks for the libraries again.
    handleRetryableError(session, "", ZVErrortype::OS_COMPONENT_MISSING, COMPONENT_MISSING);
    return Next::WAIT;
  }
  session->setZVProductState(ZV_SHOW_PII_STATE);
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::initializeSetup(
    SingleProductSession* session) {
  // The session may come back here when a dialog about an error was answered. That ends the error.
  session->setErrorState(ProductSessionErrorState::NONE);
  session->lastProgressType = ZVProgressType::NONE;
  const ZVSetupExecInterface::Result result = launchSetup(session);
  if (result == ZVSetupExecInterface::SUCCESS) {
    session->setZVProductState(ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE);
    return Next::GO_ON;
  }
  if (result == ZVSetupExecInterface::ADMIN_RIGHTS_REFUSED) {
    // Refusing the rights counts as a cancel by the user, not as an error. The session may be gone
    // after this call, so nothing below uses it.
    session->cancel();
  } else if (!areAllEnding()) {  // else the session is about to be cancelled
    handleRetryableError(session, "", ZVErrortype::SETUP_FAILED, result);
  }
  return Next::WAIT;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::checkConflicts(
    SingleProductSession* session) {
  populateAffectingConfictData(session);
  // If the request already covers the check, the session moves on without one. The loop has
  // entered ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE by then, whose goOn() leads to the queue.
  if (session->request.takeProcessCheck()) return Next::GO_ON;
  session->row()->updateWaitingVo({.isCancelEnabled = false});
  checkForConflictingProcesses(session);
  return Next::WAIT;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::enqueue(
    SingleProductSession* session) {
  if (isUninstall(session) && session->isOlderVersionUninstall) {
    // The install that has asked for this removal has its turn already.
    session->forbidQuit();
    // Replaces the waiting state that the loop has entered. A removal that waited for a turn would
    // wait for the install that is itself waiting for this removal.
    session->setZVProductState(ZV_CREATE_PIM_SESSION_STATE);
    return Next::GO_ON;
  }
  // A session that is tried again after an error may still have its turn.
  if (session->hasTurn()) return Next::GO_ON;

  ProductSessionData* row = session->row();
  if (isUninstall(session)) sendUninstallStart(session);
  // uninstallNextOlderVersion() shows these products again when the removals are through.
  if (isInstall(session)) session->hidePreviousVersionProducts();
  session->showWaitingInList();
  if (isInstall(session)) HandleReferenceAppsIfAny(session, row, InstallSequence::BEFORE);
  // Blocks the thread, so the waiting row must be shown before it.
  platform::sleepMs(kListPauseMs);
  if (!session->request.isShownWaiting) {
    QZMGlobalCommonUtils::autoScrollProduct(row->viewContext);
  }
  // The session's turn may come at once. Then the state machine goes on before this returns.
  session->enqueueInDownloadQueue();
  if (isInstall(session)) HandleReferenceAppsIfAny(session, row, InstallSequence::AFTER);
  return Next::WAIT;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::takeTurn(
    SingleProductSession* session) {
  if (isUninstall(session)) {
    session->row()->updateUninstallingVo(0);
  } else {
    session->row()->updateInstallingVo(0, {.isCancelEnabled = false});
  }
  session->enqueueInHeaderBar();
  if (isUninstall(session)) session->forbidQuit();
  // A removal needs no manifest, so it skips the download. Installs and updates both fetch one.
  session->setZVProductState(isUninstall(session) ? ZV_CREATE_PIM_SESSION_STATE
                                                  : ZV_START_APP_MANIFEST_DOWNLOAD_STATE);
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::startDownload(
    SingleProductSession* session) {
  if (isInstall(session)) {
    sendAnalyticsEvent("VORQ_DL_START", session, {{"VORQ_ZV_ZVFAILOVER", "No"}});
  } else {
    // Reached by updates alone, since removals have been sent past this state. The start of the
    // install is reported together with that of the download.
    sendAnalyticsEvent("VORQ_APPS_UPDATE_DL_START", session);
    sendAnalyticsEvent("VORQ_APPS_UPDATE_INSTALL_START", session);
  }
  startAppManifestDownload(session);
  return Next::WAIT;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::takeAppManifest(
    SingleProductSession* session) {
  const std::string path = session->getManifest()->localPath();
  // The machine being run doesn't prove that the download has worked, so the file itself is looked
  // for. If it is missing, the session goes back one state and downloads it again.
  if (YELMUtils::FileUtils::PathExists(path)) {
    session->appManifestPath = path;
    session->setZVProductState(ZV_CREATE_PIM_SESSION_STATE);
  } else {
    PANEL_LOG(Info, kComponent, "Error in downloading Application JSON!");
    session->setZVProductState(ZV_START_APP_MANIFEST_DOWNLOAD_STATE);
  }
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::startOperation(
    SingleProductSession* session) {
  if (!session->setupExecInterface.isOperating()) {
    // "Setup" may have ended while the session waited or downloaded. The first time, the flag
    // changes from false to true and "Setup" is quietly started again. The session then repeats
    // the steps from ZV_INITIALIZE_SETUP, and enqueue() lets it pass if it still has its turn. If
    // "Setup" is gone a second time, the flag is already true and the user sees an error.
    if (std::exchange(session->isSetupRestarted, true)) {
      handleRetryableError(session, "", ZVErrortype::SETUP_FAILED,
                           ZVSetupExecInterface::CHANNEL_TERMINATED);
      return Next::WAIT;
    }
    session->setZVProductState(ZV_INITIALIZE_SETUP);
    return Next::GO_ON;
  }
  QZMGlobalCommonUtils::watchDeployment(*session);
  startZVProductOperation(session);
  return Next::WAIT;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::retryOperation(
    SingleProductSession* session) {
  // "Setup" may have ended while the error was waiting for the user. Then there is nothing to
  // continue, and the session needs a new "Setup" and has to prepare the work again.
  if (!session->setupExecInterface.isOperating()) {
    session->setZVProductState(ZV_INITIALIZE_SETUP);
    return Next::GO_ON;
  }
  if (isUninstall(session)) session->forbidQuit();  // the error has allowed the user to quit
  // Set before the request, so that a reply which comes during the call finds the session at work.
  // If the request fails, a retry from this state leads back here.
  session->setZVProductState(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  controlProductOperation(session, "ZVPIM_DO_RETRY");
  return Next::WAIT;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::completeOperation(
    SingleProductSession* session) {
  if (isUninstall(session)) {
    executeUninstallCompleteWork(session);
  } else {
    executeInstallCompleteWork(session);
    sendAnalyticsEvent("VORQ_APPS_INSTALL_COMPLETE", session);
  }
  // Undoes the forbidQuit() of a removal. Installs come here too, although takeTurn() doesn't call
  // forbidQuit() for them.
  session->allowQuit();
  session->setZVProductState(ZV_TERMINATE_PIM_SESSION_STATE);
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::uninstallOlderVersions(
    SingleProductSession* session) {
  // closeSetup() has found the list filled, but it is worked out again now that the new version is
  // installed, and may turn out empty.
  session->calculateOlderVersionsToUninstall();
  if (session->olderVersions.empty()) {
    session->setZVProductState(ZV_CLOSE_PRODUCT_SESSION_STATE);
    return Next::GO_ON;
  }
  // Set before the first removal starts, because running the machine in this state is what leads
  // to the following one.
  session->setZVProductState(ZV_UNINSTALLING_OLD_VERSIONS_STATE);
  session->showOlderVersionsRemoval(85);
  session->uninstallNextOlderVersion();
  return Next::WAIT;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::uninstallNextOlderVersion(
    SingleProductSession* session) {
  const int next = session->olderVersionIndex + 1;
  // The first removal was started by uninstallOlderVersions(), so this one starts at the second
  // entry. With three versions and an index of 1, `next` is 2 and another removal starts. With an
  // index of 2, `next` is 3 and the list is done. The cast avoids comparing a signed with an
  // unsigned number.
  if (next > 0 && next < static_cast<int>(session->olderVersions.size())) {
    session->uninstallNextOlderVersion();
    return Next::WAIT;
  }
  session->setZVProductState(ZV_CLOSE_PRODUCT_SESSION_STATE);
  session->showHiddenPreviousVersionProducts();
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::closeSetup(
    SingleProductSession* session) {
  disconnectSetup(session);
  const bool isCancelled = session->userAction == SessionUserAction::CANCEL;
  // The exchange comes first in the condition, so the flag is cleared even after a cancel. Without
  // a cancel, the session rests in its present state with the error shown. When the machine is run
  // here again, the flag is false and the session goes on to close.
  if (std::exchange(session->hasFatalError, false) && !isCancelled) {
    session->lastProgressType = ZVProgressType::NONE;
    restInError(session);
    return Next::WAIT;
  }
  // Older versions are removed after an install that has really put the new version in place.
  // After a cancel or a failed install they stay, so that the user keeps a working product.
  const bool replacesOthers = isInstall(session) && !session->olderVersions.empty() &&
                              !isCancelled && session->row()->isInstalledInSession;
  session->setZVProductState(replacesOthers ? ZV_UNINSTALL_OLD_VERSIONS_STATE
                                            : ZV_CLOSE_PRODUCT_SESSION_STATE);
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::initializeSetupForRepair(
    SingleProductSession* session) {
  const bool isLaunched = launchSetup(session) == ZVSetupExecInterface::SUCCESS;
  // A failed launch shows no error here. The session just closes.
  session->setZVProductState(isLaunched ? ZV_CREATE_PIM_SESSION_STATE_FOR_REPAIR
                                        : ZV_CLOSE_PRODUCT_SESSION_STATE);
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::closeSetupAfterRepair(
    SingleProductSession* session) {
  disconnectSetup(session);
  session->setZVProductState(ZV_CLOSE_PRODUCT_SESSION_STATE);
  return Next::GO_ON;
}

ZVProductSessionStateManager::Next ZVProductSessionStateManager::close(
    SingleProductSession* session) {
  disconnectSetup(session);
  // Also called for sessions that were cancelled before they joined the queue.
  session->dequeueFromDownloadQueue();
  // Must come last. The session is in ZV_CLOSING_PRODUCT_SESSION_STATE already, so a
  // ZV_NATIVE_SESSION_CLOSED that comes during this call is accepted. It leads to
  // finalizeSession(), after which the session no longer exists.
  notify(notifications::ProductUtilitiesCommand::CLOSE_DLM_SESSION_NOTIFICATION_COMMAND, session);
  return Next::WAIT;
}

}  // namespace velto::ProductsPanel
