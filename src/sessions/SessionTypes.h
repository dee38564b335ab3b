#pragma once

#include <cstdint>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;

// What a product session and its two machines are made of. The names of states and workflows are
// logged as they stand here.

// The machine that drives "Setup".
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
  ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR = 37,  // logged as an empty text
  ZV_PRODUCT_INSTALL_REPAIR_STATE = 38,
  ZV_REPAIRING_PRODUCT_INSTALL_STATE = 39,
  ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR = 40,
  ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR = 41,
  ZV_CLOSE_PRODUCT_SESSION_STATE = 42,
  ZV_CLOSING_PRODUCT_SESSION_STATE = 43,
};

// Who moves a session on.
enum class SessionMachine {
  ZV,                // has "Setup" install, update or remove a "zvPackage"
  DOWNLOAD_MANAGER,  // has the interface layer install
  REMOVAL,           // has it remove
};

// What the session does with its product, whoever drives it.
enum ZVProductWorkflow {
  ZV_INSTALL_WORKFLOW = 1,
  ZV_UPDATE_WORKFLOW = 2,
  ZV_UNINSTALL_WORKFLOW = 3,
};

// The download-manager machine.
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

// What a cancel stops in a state of that machine, and how a retry goes on from there.
struct Interruption {
  // A retry waits for a turn again, unless the session has kept its own.
  bool isQueued = true;
  // The row says that the work is being cancelled.
  bool isShown = false;
  // Tells of the cancel; null for none.
  const char* event = nullptr;
  // The installer has to be stopped.
  bool isInstalling = false;
};

Interruption interruptionOf(ProductSessionState state);

// Which files the download-manager machine handles, or that it removes the product.
enum ProductSessionWorkflow {
  WORKFLOW_DEFAULT = 0,
  MANIFEST_HANDLING_WORKFLOW = 1,
  PROXY_HANDLING_WORKFLOW = 2,
  VALIDATION_HANDLING_WORKFLOW = 3,
  ASSET_HANDLING_WORKFLOW = 4,
  WORKFLOW_UNINSTALL = 5,
};

// Empty for a value without a name.
const char* nameOf(ZVProductSessionState state);
const char* nameOf(ZVProductWorkflow workflow);
const char* nameOf(ProductSessionState state);
const char* nameOf(ProductSessionWorkflow workflow);

enum class ProductSessionErrorState {
  NONE = 5,
  FATAL = 6,
  RETRYABLE = 7,
  WAITING = 8,  // for the network, or for the answer to a conflict dialog
};

// What the user wants of a product or update session.
enum class SessionUserAction {
  WAIT = 0,  // nothing yet: the machine stands still until the answer
  RUN = 1,
  CANCEL = 4,
};

// What "Setup" reports of its work, as it counts.
enum class ZVProgressType {
  NONE = 0,
  RUNNING = 1,
  COMPLETE = 2,
  CANCELLED = 4,
  FAILED = 8,
  FAILED_RETRYABLE = 16,
};

// Where an error of the machine that drives "Setup" comes from.
enum class ZVErrortype {
  OS_COMPONENT_MISSING = 0,
  PACKAGE_OPERATION = 1,  // reported by "Setup"
  SETUP_FAILED = 2,       // it didn't start, or its channel ended
};

struct ProgressDataVo {
  int percent = 0;
  int secondsLeft = 0;  // -1 when it can't be told
  int elapsedSeconds = 0;
  std::int64_t bytesDone = 0;
  int bytesPerSecond = 0;
  std::int64_t totalBytes = 0;
};

// Bodies of notifications. The sender keeps them.

// "EXECUTE_PRODUCT_SESSION_WORKFLOW"
struct SessionWorkflowRequest {
  SingleProductSession* session = nullptr;
  // The interface layer's `<output/>` document, where the step needs one.
  std::string nativeText;
};

// "APPLY_UPDATES_COMPLETE_NOTIFICATION"
struct UpdateAfterInstallCompleteVo {
  SingleProductSession* session = nullptr;
  bool isDone = false;
  // Not all updates were installed.
  bool isIncomplete = false;
};

// "UPDATE_AFTER_INSTALL_DL_PROGRESS_NOTIFICATION", "UPDATE_AFTER_INSTALL_IL_PROGRESS_NOTIFICATION"
struct UpdateAfterInstallProgressVo {
  ProductSessionData* productSessionData = nullptr;
  int percent = 0;
};

}  // namespace velto::ProductsPanel
