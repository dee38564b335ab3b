#pragma once

// Every notification name, under the command that answers it. The body, where there is one, is
// what the comment says, and lives until the notification returns.
namespace velto::ProductsPanel::notifications {

// core/workflow/
namespace ApplicationStartupCommand {
inline constexpr char APPLICATION_STARTUP[] = "APPLICATION_STARTUP";
}
namespace BLDataHandlerCommand {
inline constexpr char BL_DATAHANDLER[] = "BL_DATAHANDLER";  // NotificationDataVO
}
namespace InitializeComponentCommand {
inline constexpr char INIT_BUSINESS_LAYER[] = "INIT_BUSINESS_LAYER";
}
namespace PopulateSystemInfoCommand {
inline constexpr char POPULATE_SYSTEM_INFO[] = "POPULATE_SYSTEM_INFO";
}
namespace ExecuteAppsPanelWorkflowCommand {
inline constexpr char START_APPS_PANEL_WORKFLOW_COMMAND[] = "START_APPS_PANEL_WORKFLOW_COMMAND";
}
namespace PreProcessAppletCommand {
inline constexpr char PREPROCESS_APPLET[] = "PREPROCESS_APPLET";
}
namespace StateManager {
inline constexpr char EXECUTE_WORKFLOW[] = "EXECUTE_WORKFLOW";  // GlobalStateMachineVo, or none
inline constexpr char AVAILABLE_PRODUCTS_FETCHED[] = "AVAILABLE_PRODUCTS_FETCHED";
inline constexpr char PRODUCTS_INFO_PARSED[] = "PRODUCTS_INFO_PARSED";
inline constexpr char ICONS_PREFETCHED[] = "ICONS_PREFETCHED";
inline constexpr char RUV_UPDATE_CHECK_RESULT_COMMAND[] =
    "RUV_UPDATE_CHECK_RESULT_COMMAND";  // bool: it must update itself
inline constexpr char UPDATES_PREFERENCES_READ_COMPLETE[] = "UPDATES_PREFERENCES_READ_COMPLETE";
inline constexpr char AVAILABLE_UPDATES_FETCHED[] = "AVAILABLE_UPDATES_FETCHED";
}  // namespace StateManager
namespace WorkflowManager {
inline constexpr char EXECUTE_WORKFLOW_MANAGER[] = "EXECUTE_WORKFLOW_MANAGER";
}
namespace SessionNativeDataHandler {
inline constexpr char SESSION_NATIVE_DATA_HANDLER[] =
    "commonNativeDataHandleSignal";  // NotificationDataVO
}
namespace SessionJobQueueCmds {  // QueueNotificationVo
inline constexpr char ADD_JOB_IN_SESSION_QUEUE[] = "addJobInSessionQueueSignal";
inline constexpr char REMOVE_JOB_FROM_SESSION_QUEUE[] = "removeJobFromSessionQueueSignal";
inline constexpr char SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION[] = "sessionQueueJobCompleteSignal";
}  // namespace SessionJobQueueCmds
namespace SessionRelatedEventCommand {
inline constexpr char SESSION_START_NOTIFICATION_CMD[] = "sessionStartSignal";
inline constexpr char SESSION_CLOSE_NOTIFICATION_CMD[] = "sessionStopSignal";
inline constexpr char SESSIONS_QUIT_INITIATE_CMD[] = "sessionsQuitInitiateSignal";
inline constexpr char SESSIONS_CANCEL_INITIATE_CMD[] = "sessionsCancelInitiateSignal";
inline constexpr char CLOSE_ERROR_STATE_SESSIONS_CMD[] = "CLOSE_ERROR_STATE_SESSIONS_CMD";
inline constexpr char SIGN_OUT_COMPLETE_NOTIFICATION[] = "SIGN_OUT_COMPLETE_NOTIFICATION";
}  // namespace SessionRelatedEventCommand
namespace RelaunchWorkflowHandler {
inline constexpr char HANDLE_RELAUNCH_WORKFLOW_COMMAND[] =
    "HANDLE_RELAUNCH_WORKFLOW_COMMAND";  // NotificationDataVO
}
namespace ParseInputDownloadRequestCommand {
inline constexpr char PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND[] =
    "PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND";  // const char: the file's path
}
namespace ProcessInputDownloadRequestsCommand {
inline constexpr char PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND[] =
    "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND";
}

// clients/

// global/

// catalog/

// sessions/

// ui/

// updates/

// operations/

}  // namespace velto::ProductsPanel::notifications
