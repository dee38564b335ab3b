#pragma once

#include <string>
#include <vector>

#include "core/base/BaseCommand.h"
#include "core/base/Signal.h"
#include "sessions/SessionTypes.h"

namespace YELMUtils {
class XmlNode;
}

namespace velto::ProductsPanel {

class BaseErrorVo;
class SingleProductSession;
struct ETSInfoVO;

// Drives "Setup", which installs and removes the products of the type "zvPackage". Each state of a
// session has one action. The state machine goes from state to state until it has to wait for the
// user, for the session's turn in the queue, or for "Setup".
class ZVProductSessionStateManager : public BaseCommand {
 public:
  ZVProductSessionStateManager();

 private:
  struct Event;
  static const Event kEvents[];
  // What the state machine does after a state's action. After WAIT the session may have ended:
  // don't use it any more.
  enum class Next { GO_ON, WAIT };

  // How far a session has got:
  //
  // - BEFORE_TURN: it hasn't joined the queue of installs yet.
  // - IN_TURN: it waits in that queue, or prepares the work because its turn has come.
  // - AT_WORK: "Setup" installs or removes the product.
  // - STOPPING: the work has ended or is being cancelled. It is no error any more if "Setup" ends.
  // - REPAIRING: never entered.
  // - DONE: older versions are being removed, or the session closes.
  enum class Stage { BEFORE_TURN, IN_TURN, AT_WORK, STOPPING, REPAIRING, DONE };
  // What happens in one state when the session is cancelled, or when an error ends its work.
  struct Cancellation {
    // In the `Cancellation` of each state: the state to which a session goes from there when it is
    // cancelled, or when an error ends its work.
    ZVProductSessionState next;
    // The place where a removal is cancelled in this state, by its name in the usage event: a
    // dialog ("PrefDialog"), the password prompt ("ElevationPrompt") or the queue ("Queue"). Null
    // when no event is sent.
    const char* uninstallSource = nullptr;
    // Whether the row shows "Cancelling" when a session is cancelled in this state.
    bool isShown = false;
  };
  // What the state machine does in one state, and how it goes on after a cancel or an error.
  struct State {
    Stage stage;
    Cancellation cancellation;
    // The state in which a session goes on when it is tried again after an error.
    // ZV_CLOSE_PRODUCT_SESSION_STATE means that the session closes, and a new one begins.
    ZVProductSessionState retry;
    // The function that does the work of this state. If the session waits in this state, for
    // example for an answer, the function is called after the wait. Null if the session stays in
    // this state until somebody sets another one.
    Next (*act)(SingleProductSession* session) = nullptr;
    // The next state. The session enters it before `act` does the work of the old state, since an
    // answer to that work may come while `act` is still running. With ZV_DEFAULT_STATE, the session
    // keeps its state, unless `act` sets another.
    ZVProductSessionState next = ZV_DEFAULT_STATE;
  };

  // --- The state machine (ZVProductSessionStateManager.cpp) ---

  // Returns the entry for the session's current state in the table of all states. It says what the
  // state machine does in that state, and how it goes on after a cancel or an error.
  static State stateOf(const SingleProductSession* session);

  // Does the actions of one state after the other, until the session has to wait for a message or
  // an answer. The action that starts "Setup" blocks while the user is asked for his password.
  static void executeStateMachine(SingleProductSession* session);
  // Puts the session into this state, and runs the state machine from there.
  static void runFrom(SingleProductSession* session, ZVProductSessionState state);

  // The action of a state that only leads to the next one.
  static Next goOn(SingleProductSession*) { return Next::GO_ON; }

  // An action that calls `work`, and has the session stay in its state until a message or an answer
  // comes. The thread doesn't wait.
  template <void (*work)(SingleProductSession*)>
  static Next waitAfter(SingleProductSession* session);
  // An action that sends the notification `question` and then waits. The answer runs the state
  // machine again.
  template <const Signal<SingleProductSession>& question>
  static Next ask(SingleProductSession* session);
  static Next begin(SingleProductSession* session);
  static Next checkForOSComponents(SingleProductSession* session);
  static Next initializeSetup(SingleProductSession* session);
  static Next checkConflicts(SingleProductSession* session);
  static Next enqueue(SingleProductSession* session);
  static Next takeTurn(SingleProductSession* session);
  static Next startDownload(SingleProductSession* session);
  static Next takeAppManifest(SingleProductSession* session);
  static Next startOperation(SingleProductSession* session);
  static Next retryOperation(SingleProductSession* session);
  static Next completeOperation(SingleProductSession* session);
  static Next uninstallOlderVersions(SingleProductSession* session);
  static Next uninstallNextOlderVersion(SingleProductSession* session);
  static Next closeSetup(SingleProductSession* session);
  static Next initializeSetupForRepair(SingleProductSession* session);
  static Next closeSetupAfterRepair(SingleProductSession* session);
  static Next close(SingleProductSession* session);

  // --- Conflicting processes (…Conflicts.cpp) ---

  static void populateAffectingConfictData(SingleProductSession* session);
  static void checkForConflictingProcesses(SingleProductSession* session);
  static void showConflictingProcessDialog(SingleProductSession* session, const BaseErrorVo& error,
                                           const std::vector<std::string>& processNames);
  static void cancelConflictDialog(SingleProductSession* session);
  static void retryConflictDialog(SingleProductSession* session);

  // --- Requests to "Setup" (…Requests.cpp) ---

  static void startAppManifestDownload(SingleProductSession* session);
  static void createZVPIMSession(SingleProductSession* session);
  static void startZVProductOperation(SingleProductSession* session);
  static void startZVProductRepairOperation(SingleProductSession* session);
  // Tells "Setup" to go on with its work or to stop it: `action` is "ZVPIM_DO_RETRY" or
  // "ZVPIM_DO_CANCEL". If "Setup" can't be reached, a retry shows an error, and a cancel ends the
  // session's work without "Setup".
  static void controlProductOperation(SingleProductSession* session, const std::string& action);
  static void terminateZVPIMSession(SingleProductSession* session);

  // --- The replies of "Setup" (…Replies.cpp) ---

  struct Reply;
  static const Reply kReplies[];

  // Reads from the data of a message how the work of "Setup" stands. NONE when the data doesn't say
  // it. A number that `ZVProgressType` doesn't have is returned as it is.
  static ZVProgressType progressTypeIn(YELMUtils::XmlNode data);
  static void handleSetupMessage(const std::string& text);
  static void handleReply(const Reply& reply, SingleProductSession* session,
                          const std::string& text, YELMUtils::XmlNode data);
  static void handleZVPIMProgress(SingleProductSession* session, const std::string& text,
                                  YELMUtils::XmlNode data);
  static void handleCompletion(SingleProductSession* session, const std::string& text);
  static void handleSetupTerminated(SingleProductSession* session);

  // --- Cancelling, errors, and trying again (…Errors.cpp) ---

  // The codes of errors that the panel itself finds, and not "Setup":
  //
  // - WEB_ERROR: never reported so far.
  // - DEPENDENCY_MISSING: the product needs another one, which the catalogue lacks.
  // - COMPONENT_MISSING: the product needs a library that the operating system lacks.
  enum PanelError { WEB_ERROR = 402, DEPENDENCY_MISSING = 403, COMPONENT_MISSING = 404 };

  // Handles the notification that cancels the session, such as after a click or at a sign-out.
  // Marks the session as cancelled, reports that in usage events, and ends the work with
  // cancelOperation().
  static void cancel(SingleProductSession* session);
  // Ends the session's work, whatever state it is in. Called for a cancel, and after an error that
  // ends the session. Shows and reports that the work is cancelled, if the state's `Cancellation`
  // says so.
  static void cancelOperation(SingleProductSession* session);
  // Has "Setup" stop its work for the session, and the session close after that. A session with a
  // fatal error stays open until the user decides. Unlike cancelOperation(), doesn't show
  // "Cancelling" in the row.
  static void stopOperation(SingleProductSession* session);
  // Shows an error after which the session can go on, in the row or in a dialog. A removal that an
  // install has asked for is cancelled instead. `message` is the XML message of "Setup" about the
  // error. For an error of another source it is empty, and `code` is the error's number.
  static void handleRetryableError(SingleProductSession* session, const std::string& message,
                                   ZVErrortype type, int code);
  // Shows an error after which the session can't go on, and ends the session's work. For a removal
  // that an install has asked for, shows nothing. `message` is the XML message of "Setup" about the
  // error. For an error of another source it is empty, and `code` is the error's number.
  static void handleFatalError(SingleProductSession* session, const std::string& message,
                               ZVErrortype type, int code);
  // Has the row show the error, or asks the user about it in a dialog. `message` is the XML message
  // of "Setup"; for an error of another source it is empty, and `code` is the error's number.
  static void showError(SingleProductSession* session, const std::string& message, ZVErrortype type,
                        int code);
  // Takes the session out of the queue, so that others can go on. The error stays, in the row or in
  // a dialog, until the user decides.
  static void restInError(SingleProductSession* session);
  static void handleErrorRetry(SingleProductSession* session);
  // Stops the session's work, and has a new session start it again. Needed when the user has chosen
  // another folder or language since the work began.
  static void startOperationAnew(SingleProductSession* session);
  // Has the same session try again, after an error that hasn't ended its work. It goes on in the
  // state that `State::retry` names.
  static void restartStateMachine(SingleProductSession* session);
  // Whether a retry after the error with this code is to install the product's older build, which
  // isn't a "zvPackage". Doesn't look whether there is one. The maker's server has a list of such
  // errors. False while this version, or another one with the same base version, is installed.
  static bool checkForFallbackToNextBuild(SingleProductSession* session, int code);

  // --- What the errors say (…ErrorDetails.cpp) ---

  // Fills in what the row shows about the error, and reports it in usage events. For some errors a
  // dialog asks the user instead. `message` is the XML message of "Setup"; for an error of another
  // source it is empty, and `code` is the error's number.
  static void populateErrorDetails(SingleProductSession* session, BaseErrorVo& error,
                                   const std::string& message, ZVErrortype type, int code);
  static void populateErrorDetailsForZVPIMError(SingleProductSession* session, BaseErrorVo& error,
                                                YELMUtils::XmlNode data, ETSInfoVO& event);
  static void populateErrorDetailsForSetupError(SingleProductSession* session, BaseErrorVo& error,
                                                int code, ETSInfoVO& event);

  // --- Completion, and the end of the session (…Completion.cpp) ---

  static void executeInstallCompleteWork(SingleProductSession* session);
  static void executeUninstallCompleteWork(SingleProductSession* session);
  // Shows and reports what the session has done, and then deletes it. Starts a new session if the
  // user has asked for another try.
  static void finalizeSession(SingleProductSession* session);
};

}  // namespace velto::ProductsPanel
