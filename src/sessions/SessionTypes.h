#pragma once

#include <cstdint>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;

// The types that product sessions and their state machines are made of. The log has states and
// workflows by the names that they have here.

// The states of the state machine that drives "Setup". In their names, PII is the privacy notice,
// and a PIM session is one of "Setup". Nothing starts a repair of an install, so the states for it
// are never entered.
enum ZVProductSessionState {
  ZV_DEFAULT_STATE = 0,
  ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE = 1,
  ZV_SHOW_UNINSTALL_PREFERENCES_STATE = 2,
  ZV_SHOWING_UNINSTALL_PREFERENCES_STATE = 3,
  ZV_SHOW_PII_STATE = 4,
  ZV_SHOWING_PII_STATE = 5,
  ZV_SHOW_APP_UPDATE_PROMPT_STATE = 6,
  ZV_SHOWING_APP_UPDATE_PROMPT_STATE = 7,
  ZV_SHOW_PREV_VERSION_PROMPT_STATE = 8,
  ZV_SHOWING_PREV_VERSION_PROMPT_STATE = 9,
  ZV_SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE = 10,
  ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG = 11,
  ZV_INITIALIZE_SETUP = 12,
  ZV_INITIALIZING_SETUP = 13,
  ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE = 14,
  ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE = 15,
  ZV_ENQUEUE_FOR_INSTALLATION_STATE = 16,
  ZV_WAITING_IN_INSTALLATION_QUEUE_STATE = 17,
  ZV_START_APP_MANIFEST_DOWNLOAD_STATE = 18,
  ZV_DOWNLOADING_APP_MANIFEST_STATE = 19,
  ZV_APP_MANIFEST_DOWNLOAD_COMPLETE_STATE = 20,
  ZV_CREATE_PIM_SESSION_STATE = 21,
  ZV_CREATING_PIM_SESSION_STATE = 22,
  ZV_START_PRODUCT_OPERATIONS_STATE = 23,
  ZV_PERFORMING_PRODUCT_OPERATIONS_STATE = 24,
  ZV_RETRY_PRODUCT_OPERATIONS_STATE = 25,
  ZV_PRODUCT_OPERATIONS_CANCELING_STATE = 26,
  ZV_PRODUCT_OPERATIONS_COMPLETE_STATE = 27,
  ZV_UNINSTALL_OLD_VERSIONS_STATE = 30,
  ZV_UNINSTALLING_OLD_VERSIONS_STATE = 31,
  ZV_TERMINATE_PIM_SESSION_STATE = 32,
  ZV_TERMINATING_PIM_SESSION_STATE = 33,
  ZV_INITIALIZE_SETUP_FOR_REPAIR = 34,
  ZV_INITIALIZING_SETUP_FOR_REPAIR = 35,
  ZV_CREATE_PIM_SESSION_STATE_FOR_REPAIR = 36,
  // Waits until "Setup" has opened a session to repair an install. Never entered, since nothing
  // starts a repair. The log has no name for this state.
  ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR = 37,
  ZV_PRODUCT_INSTALL_REPAIR_STATE = 38,
  ZV_REPAIRING_PRODUCT_INSTALL_STATE = 39,
  ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR = 40,
  ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR = 41,
  ZV_CLOSE_PRODUCT_SESSION_STATE = 42,
  ZV_CLOSING_PRODUCT_SESSION_STATE = 43,
};

// The state machine that drives a session.
enum class SessionMachine {
  ZV,                // has "Setup" install, update or remove a "zvPackage"
  DOWNLOAD_MANAGER,  // has the interface layer install a product
  REMOVAL,           // has the interface layer remove a product
};

// What a session does with its product, whichever state machine drives it.
enum ZVProductWorkflow {
  ZV_INSTALL_WORKFLOW = 1,
  ZV_UPDATE_WORKFLOW = 2,
  ZV_UNINSTALL_WORKFLOW = 3,
};

// The states of the download manager, the state machine that has the interface layer install a
// product. In their names, PII is the privacy notice.
enum ProductSessionState {
  STATE_DEFAULT = 0,
  SHOW_PII_STATE = 1,
  SHOWING_PII_STATE = 2,
  CHECK_FOR_APP_UPDATE_PROMPT = 3,
  SHOWING_APP_UPDATE_PROMPT = 4,
  CHECK_FOR_PREV_VERSION_PROMPT = 5,
  SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE = 6,
  SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG = 7,
  ACQUIRE_ADMIN_ELEVATION_STATE = 8,
  CHECK_FOR_CONFLICTING_PROCESSES = 9,
  CHECKING_FOR_CONFLICTING_PROCESSES = 10,
  PRE_DOWNLOAD_STATE = 11,
  WAIT_DOWNLOAD_STATE = 12,
  INIT_DOWNLOAD_STATE = 13,
  PARSE_DOWNLOAD_PREPARED_RESULT_STATE = 14,
  START_DOWNLOAD_STATE = 15,
  FILE_DOWNLOADING_STATE = 16,
  DOWNLOAD_COMPLETE_STATE = 17,
  PRE_EXTRACT_STATE = 18,
  WAIT_EXTRACT_STATE = 19,
  DOWNLOAD_EXTRACT_STATE = 20,
  POST_DOWNLOAD_ACTION_STATE = 21,
  WAIT_INSTALL_STATE = 22,
  INIT_INSTALL_STATE = 23,
  START_UNINSTALL_STATE = 24,
  PRODUCT_UNINSTALLING_STATE = 25,
  START_INSTALL_STATE = 26,
  PRODUCT_INSTALLING_STATE = 27,
  PRODUCT_INSTALL_COMPLETE_STATE = 28,
  PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE = 31,
  PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE = 32,
  UNINSTALL_OLD_VERSIONS_STATE = 33,
  WAIT_INSTALL_REPAIR_STATE = 34,
  PRODUCT_INSTALL_REPAIR_STATE = 35,
  CLOSE_QZM_SESSION_STATE = 36,
  CLOSING_QZM_SESSION_STATE = 37,
  PROCESSING_STATE = 38,
};

// What a cancel does to a session in a certain state of the download manager. `isQueued` is about
// errors instead: whether a retry needs the session's turn in the queue of installs.
struct Interruption {
  // After an error: whether the session needs its turn in the queue of installs to go on in this
  // state. If so, a retry may have to wait for that turn.
  bool isQueued = true;
  // Whether the row shows "Cancelling" when a session in this state is cancelled.
  bool isShown = false;
  // The name of the usage event that reports a cancel in this state. Null for none.
  const char* event = nullptr;
  // Whether the interface layer's installer is at work. A cancel then also tells it to stop, and
  // closes the session without waiting for that.
  bool isInstalling = false;
};

// Returns what a cancel does to a session in this state, and whether a retry after an error needs
// the session's turn in the queue of installs.
Interruption interruptionOf(ProductSessionState state);

// What the interface layer works on for a session. For a removal that is always WORKFLOW_UNINSTALL.
// For an install it is one of the product's files: the manifest, the file that describes an asset's
// package ("PROXY"), the file that the asset's download is checked with ("VALIDATION"), or the
// asset itself. WORKFLOW_DEFAULT only tells setDLMState() to leave the workflow as it is.
enum ProductSessionWorkflow {
  WORKFLOW_DEFAULT = 0,
  MANIFEST_HANDLING_WORKFLOW = 1,
  PROXY_HANDLING_WORKFLOW = 2,
  VALIDATION_HANDLING_WORKFLOW = 3,
  ASSET_HANDLING_WORKFLOW = 4,
  WORKFLOW_UNINSTALL = 5,
};

// Returns the state's name in the log, such as "ZV_INITIALIZE_SETUP". Empty for a state without
// one.
const char* nameOf(ZVProductSessionState state);
// Returns the name that an install, an update or a removal has in the log, such as
// "ZV_INSTALL_WORKFLOW". It is the same with and without "Setup".
const char* nameOf(ZVProductWorkflow workflow);
// Returns the state's name in the log, such as "START_DOWNLOAD_STATE".
const char* nameOf(ProductSessionState state);
// Returns the workflow's name in the log, such as "ASSET_HANDLING_WORKFLOW".
const char* nameOf(ProductSessionWorkflow workflow);

// Whether a session has stopped with an error, and how severe that is. A session with a RETRYABLE
// one can go on. After a FATAL one at least a part of the work has to be repeated, if the user can
// retry at all.
enum class ProductSessionErrorState {
  NONE = 5,
  FATAL = 6,
  RETRYABLE = 7,
  WAITING = 8,  // the network is missing, or a dialog asks the user to close applications
};

// Returns the error state's name in the log, such as "RETRYABLE".
const char* nameOf(ProductSessionErrorState state);

// Whether a session goes on with its work or ends it. CANCEL doesn't mean that the user has
// cancelled: where the interface layer does the work, a session also ends that way after a success.
enum class SessionUserAction {
  WAIT = 0,  // the session does nothing; the panel never sets this
  RUN = 1,
  CANCEL = 4,
};

// What has become of the work of "Setup": it goes on, is complete, was cancelled or has failed. The
// numbers are those that "Setup" reports.
enum class ZVProgressType {
  NONE = 0,
  RUNNING = 1,
  COMPLETE = 2,
  CANCELLED = 4,
  FAILED = 8,
  FAILED_RETRYABLE = 16,
};

// The source of an error in a session that "Setup" works for.
enum class ZVErrortype {
  OS_COMPONENT_MISSING = 0,  // a system library is missing, or the catalogue lacks a needed product
  PACKAGE_OPERATION = 1,     // "Setup" has reported the error
  SETUP_FAILED = 2,          // "Setup" didn't start, or the connection to it has ended
};

// How far a download is.
struct ProgressDataVo {
  // How far the download is. It isn't above 50, since the rest of the row's bar is for the install.
  int percent = 0;
  int secondsLeft = 0;  // until the download is complete; -1 when that isn't known
  int elapsedSeconds = 0;
  std::int64_t bytesDone = 0;
  int bytesPerSecond = 0;
  std::int64_t totalBytes = 0;
};

// Bodies of notifications. They belong to the sender.

// Asks for the work that belongs to the session's current state. The body of the notification
// "EXECUTE_PRODUCT_SESSION_WORKFLOW".
struct SessionWorkflowRequest {
  SingleProductSession* session = nullptr;
  // The interface layer's reply to the step before, as an `<output/>` document. Empty if the next
  // step doesn't need it.
  std::string nativeText;
};

// Tells that the updates which follow an install have ended. The body of the notification
// "APPLY_UPDATES_COMPLETE_NOTIFICATION".
struct UpdateAfterInstallCompleteVo {
  SingleProductSession* session = nullptr;
  // False when the row shows that the updates have failed. Otherwise true, even if they were
  // cancelled, or have failed without an error in the row.
  bool isDone = false;
  // Whether updates are missing because they were cancelled or couldn't begin. False when an error
  // has stopped them.
  bool isIncomplete = false;
};

// The progress of the updates that follow an install. The body of the notification
// "UPDATE_AFTER_INSTALL_DL_PROGRESS_NOTIFICATION" for their download, and of
// "UPDATE_AFTER_INSTALL_IL_PROGRESS_NOTIFICATION" for their install.
struct UpdateAfterInstallProgressVo {
  ProductSessionData* productSessionData = nullptr;
  int percent = 0;
};

}  // namespace velto::ProductsPanel
