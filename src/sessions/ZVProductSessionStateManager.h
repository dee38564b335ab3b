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
// session has one action, and the machine goes from state to state until it has to wait: for an
// answer of the user, a turn in the queue, or "Setup".
class ZVProductSessionStateManager : public BaseCommand {
 public:
  ZVProductSessionStateManager();

 private:
  struct Event;
  static const Event kEvents[];
  // What the machine does after a state's action. A session may have ended when it waits.
  enum class Next { GO_ON, WAIT };

  // How far a session is, in this order. What the end of "Setup" means follows from it.
  enum class Stage { BEFORE_TURN, IN_TURN, AT_WORK, STOPPING, REPAIRING, DONE };
  // How a cancel winds an operation down.
  struct Cancellation {
    ZVProductSessionState next;
    const char* uninstallSource = nullptr;  // for analytics; null for no event
    bool isShown = false;
  };
  // What a state does, and what else can happen in it.
  struct State {
    Stage stage;
    Cancellation cancellation;
    // Where a session goes on that stopped with an error. If it has to close, a new one begins.
    ZVProductSessionState retry;
    // Null when it only waits.
    Next (*act)(SingleProductSession* session) = nullptr;
    // Entered before the action. ZV_DEFAULT_STATE: the action chooses.
    ZVProductSessionState next = ZV_DEFAULT_STATE;
  };

  // --- The machine (ZVProductSessionStateManager.cpp) ---

  static State stateOf(const SingleProductSession* session);

  static void executeStateMachine(SingleProductSession* session);
  // Runs the machine from that state on.
  static void runFrom(SingleProductSession* session, ZVProductSessionState state);

  static Next goOn(SingleProductSession*) { return Next::GO_ON; }
  // An action that leads no further by itself.
  template <void (*work)(SingleProductSession*)>
  static Next waitAfter(SingleProductSession* session);
  // Asks somebody whose answer runs the machine again.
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
  static void controlProductOperation(SingleProductSession* session, const std::string& action);
  static void terminateZVPIMSession(SingleProductSession* session);

  // --- Its replies (…Replies.cpp) ---

  struct Reply;
  static const Reply kReplies[];

  // A number that isn't known is kept.
  static ZVProgressType progressTypeIn(YELMUtils::XmlNode data);
  static void handleSetupMessage(const std::string& text);
  static void handleReply(const Reply& reply, SingleProductSession* session,
                          const std::string& text, YELMUtils::XmlNode data);
  static void handleZVPIMProgress(SingleProductSession* session, const std::string& text,
                                  YELMUtils::XmlNode data);
  static void handleCompletion(SingleProductSession* session, const std::string& text);
  static void handleSetupTerminated(SingleProductSession* session);

  // --- Cancelling, errors, and trying again (…Errors.cpp) ---

  // The codes of errors that aren't those of "Setup".
  enum PanelError { WEB_ERROR = 402, DEPENDENCY_MISSING = 403, COMPONENT_MISSING = 404 };

  static void cancel(SingleProductSession* session);
  static void cancelOperation(SingleProductSession* session);
  // Winds it down from wherever it is, and shows nothing of that.
  static void stopOperation(SingleProductSession* session);
  // What "Setup" said, empty when it isn't its error.
  static void handleRetryableError(SingleProductSession* session, const std::string& message,
                                   ZVErrortype type, int code);
  // Also winds the operation down.
  static void handleFatalError(SingleProductSession* session, const std::string& message,
                               ZVErrortype type, int code);
  static void showError(SingleProductSession* session, const std::string& message, ZVErrortype type,
                        int code);
  // The row keeps the error until the user decides. Others go on.
  static void restInError(SingleProductSession* session);
  static void handleErrorRetry(SingleProductSession* session);
  static void startOperationAnew(SingleProductSession* session);
  static void restartStateMachine(SingleProductSession* session);
  // Whether the service wants the product's older build to be tried after this error.
  static bool checkForFallbackToNextBuild(SingleProductSession* session, int code);

  // --- What the errors say (…ErrorDetails.cpp) ---

  // A dialog may ask the user instead.
  static void populateErrorDetails(SingleProductSession* session, BaseErrorVo& error,
                                   const std::string& message, ZVErrortype type, int code);
  static void populateErrorDetailsForZVPIMError(SingleProductSession* session, BaseErrorVo& error,
                                                YELMUtils::XmlNode data, ETSInfoVO& event);
  static void populateErrorDetailsForSetupError(SingleProductSession* session, BaseErrorVo& error,
                                                int code, ETSInfoVO& event);

  // --- Completion, and the end of the session (…Completion.cpp) ---

  static void executeInstallCompleteWork(SingleProductSession* session);
  static void executeUninstallCompleteWork(SingleProductSession* session);
  // Deletes the session.
  static void finalizeSession(SingleProductSession* session);
};

}  // namespace velto::ProductsPanel
