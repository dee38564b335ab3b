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
namespace UpdatesRelatedCommand {
inline constexpr char FETCH_AVAILABLE_UPDATES[] = "FETCH_AVAILABLE_UPDATES";
inline constexpr char UPDATES_FETCH_RESULT[] = "UPDATES_FETCH_RESULT";  // NotificationDataVO
inline constexpr char PARSE_AVAILABLE_UPDATES[] = "PARSE_AVAILABLE_UPDATES";
}  // namespace UpdatesRelatedCommand
namespace ProductsRelatedCommand {
inline constexpr char RESOLVE_INSTALL_LANGUAGE[] = "RESOLVE_INSTALL_LANGUAGE";
}

// global/
namespace UserSigninEventCommand {
inline constexpr char USER_SIGNIN_COMMAND[] = "USER_SIGNIN_COMMAND";  // NotificationDataVO, or none
inline constexpr char FETCH_ACCESS_TOKEN[] = "FETCH_ACCESS_TOKEN";    // any thread may send it
}  // namespace UserSigninEventCommand
namespace UserSignoutEventCommand {
inline constexpr char USER_SIGNOUT_COMMAND[] = "USER_SIGNOUT_COMMAND";
}
namespace HeaderBarManager {
inline constexpr char SELECTED_FOR_HEADER_BAR[] =
    "selectedForHeaderBarSignal";  // ProductSessionData
inline constexpr char REMOVE_FROM_HEADER_BAR_QUEUE[] =
    "removeFromHeaderBarQueueSignal";  // QueueNotificationVo
}  // namespace HeaderBarManager
namespace ReadGlobalPrefCommand {
inline constexpr char READ_GLOBAL_PREF_COMMAND[] = "READ_GLOBAL_PREF_COMMAND";
}
namespace LoadPreferencesForCurrentUserCommand {
inline constexpr char LOAD_PREFERENCES_FOR_CURRENT[] = "LOAD_PREFERENCES_FOR_CURRENT";
}
namespace ShowPreferencesCommand {
inline constexpr char SHOW_PREFERENCES[] = "SHOW_PREFERENCES";
}
namespace PrefSaveNotificationCommand {
inline constexpr char PREF_SAVE_NOTIFICATION[] = "PREF_SAVE_NOTIFICATION";  // NotificationDataVO
}
namespace PrefBrowseNotificationCommand {
inline constexpr char PREFS_BROWSE_NOTIFICATION[] =
    "PREFS_BROWSE_NOTIFICATION";  // NotificationDataVO
}
namespace PrefCancelNotificationCommand {
inline constexpr char PREF_CANCEL_NOTIFICATION[] = "PREF_CANCEL_NOTIFICATION";
}
namespace SendAvailableUpdatesNotificationCommand {
inline constexpr char SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND[] =
    "SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND";
inline constexpr char SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND[] =
    "SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND";
// ProductSessionData.
inline constexpr char SEND_UPDATE_COMPLETE_NOTIFICATION[] = "SEND_UPDATE_COMPLETE_NOTIFICATION";
inline constexpr char SEND_APP_UPATE_COMPLATE_NOTIFICATION[] =
    "SEND_APP_UPATE_COMPLATE_NOTIFICATION";
}  // namespace SendAvailableUpdatesNotificationCommand
namespace InstallationCompleteNotificationCommand {
inline constexpr char INSTALLATION_COMPLETE_COMMAND[] =
    "INSTALLATION_COMPLETE_COMMAND";  // InstallCompleteNotificationBody
}
namespace handleUpdateIgnoreEvent {  // NotificationDataVO
inline constexpr char UPDATE_IGNORE_COMMAND[] = "UPDATE_IGNORE_COMMAND";
inline constexpr char NEWAPP_UPDATE_IGNORE_COMMAND[] = "NEWAPP_UPDATE_IGNORE_COMMAND";
}  // namespace handleUpdateIgnoreEvent
namespace handleNotificationEngineResult {
inline constexpr char NOTIFICATION_DATA_RESULT_COMMAND[] =
    "NOTIFICATION_DATA_RESULT_COMMAND";  // NotificationDataVO: the message's type, its data
}
namespace GetStoredNotificationsCommand {
inline constexpr char GET_NOTIFICATION_DATA_COMMAND[] = "GET_NOTIFICATION_DATA_COMMAND";
}
namespace SendAnalyticsCommand {
// ETSInfoVO: send it with sendAnalyticsEvent() of clients/Analytics.h.
inline constexpr char SEND_ANALYTICS_COMMAND[] = "SEND_ANALYTICS_COMMAND";
}  // namespace SendAnalyticsCommand
namespace HandleAppEvents {
inline constexpr char APP_SHUTTING_DOWN_SIGNAL[] = "appShuttingDownSignal";
inline constexpr char APP_SIGN_IN_SIGNAL[] = "appSignInSignal";
inline constexpr char APP_SIGN_OUT_SIGNAL[] = "appSignOutSignal";
}  // namespace HandleAppEvents

// catalog/
namespace FFCRelatedCommand {
inline constexpr char PARSE_AVAILABLE_PRODUCTS_COMMAND[] = "PARSE_AVAILABLE_PRODUCTS";
inline constexpr char FETCH_AVAILABLE_PRODUCTS_COMMAND[] = "FETCH_AVAILABLE_PRODUCTS";
}  // namespace FFCRelatedCommand
namespace IconsRelatedCommand {
inline constexpr char PREFETCH_PRODUCTS_ICONS[] = "PREFETCH_PRODUCTS_ICONS";
inline constexpr char ICONS_PREFETCH_RESULT[] = "ICONS_PREFETCH_RESULT";  // NotificationDataVO
inline constexpr char INVALIDATE_ICONS_ETAG_COMMAND[] = "INVALIDATE_ICONS_ETAG_COMMAND";
}  // namespace IconsRelatedCommand
namespace HandleAutoRefreshSignalCommand {
inline constexpr char PERIODIC_REFRESH_COMMAND_NAME_COMMAND[] = "PeriodicRefresh";
inline constexpr char TRIGGER_APPS_REFRESH_COMMAND[] = "TRIGGER_APPS_REFRESH_COMMAND";
// Answered by doing nothing: the host's message of that name is handled where it arrives.
inline constexpr char CHECK_AND_TRIGGER_APPS_NOTIFICATION[] =
    "vorq.apps.BL.checkAndTriggerAppsNotification";
}  // namespace HandleAutoRefreshSignalCommand
namespace CheckForRUVUpdateCommand {
// The blank belongs to the name.
inline constexpr char CHECK_FOR_RUV_UPDATE_COMMAND[] = "CHECK_FOR_RUV_UPDATE_COMMAND ";
}  // namespace CheckForRUVUpdateCommand
namespace TriggerRUVUpdateCommand {
inline constexpr char TRIGGER_RUV_UPDATE_COMMAND[] = "TRIGGER_RUV_UPDATE_COMMAND";
}
namespace ReadUpdatesPreferenceCommand {
inline constexpr char READ_UPDATES_PREFERENCE[] = "READ_UPDATES_PREFERENCE";
inline constexpr char ON_GET_PREFERENCES_COMPLETE[] =
    "onGetPreferencesComplete";  // NotificationDataVO
}  // namespace ReadUpdatesPreferenceCommand
namespace PopulateUpdaterPrefs {
inline constexpr char POPULATE_UPDATER_PREFS[] = "populateUpdaterPrefsSignal";
}
namespace ResolveAllProductsInTheListCommand {
inline constexpr char RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND[] =
    "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND";  // ResolveAllProductsOptions, or none
}
namespace ResolveAllStandAlonePatchesCommand {
inline constexpr char RESOLVE_ALL_STANDALONE_PATCHES_COMMAND[] =
    "RESOLVE_ALL_STANDALONE_PATCHES_COMMAND";
}
namespace ResolveAndRefreshAllProductsCommand {
inline constexpr char RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND[] =
    "RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND";
}
namespace ResolveInstallLanguageForProductSession {
inline constexpr char RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND[] =
    "RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND";  // ResolveLanguageRequest
inline constexpr char RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND[] =
    "RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND";  // ProductSessionData
}  // namespace ResolveInstallLanguageForProductSession

// sessions/
namespace InitializeProductSessionCommand {
inline constexpr char INIT_DOWNLOAD_WORKFLOW_COMMAND[] =
    "INIT_DOWNLOAD_WORKFLOW";  // ProductSessionData
// ProductSessionData; with the type "AppUpdate" an OlderVersionUninstallRequest.
inline constexpr char INIT_UNINSTALL_WORKFLOW_COMMAND[] = "INIT_UNINSTALL_WORKFLOW";
}  // namespace InitializeProductSessionCommand
namespace ProductSessionNativeDataHandler {
inline constexpr char HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND[] =
    "HANDLE_PRODUCT_SESSION_NATIVE_DATA";  // NotificationDataVO
}
namespace ProductSessionWorkflowManager {
inline constexpr char EXECUTE_PRODUCT_SESSION_WORKFLOW_COMMAND[] =
    "EXECUTE_PRODUCT_SESSION_WORKFLOW";  // SessionWorkflowRequest
}
namespace ProductSessionStateManager {
inline constexpr char APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND[] =
    "APPLY_UPDATES_COMPLETE_NOTIFICATION";  // UpdateAfterInstallCompleteVo
inline constexpr char QUIT_BUTTON_YES_NOTIFICATION_COMMAND[] =
    "QUIT_BUTTON_YES_NOTIFICATION";  // closes GlobalDataProxy::pendingQuitSession
// SingleProductSession.
inline constexpr char EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND[] =
    "EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW";
inline constexpr char DOWNLOAD_COMPLETE_NOTIFICATION_COMMAND[] = "productDownloadCompleteSignal";
inline constexpr char MEDIA_INFORMATION_PARSED_NOTIFICATION_COMMAND[] =
    "MEDIA_INFORMATION_PARSED_NOTIFICATION";
inline constexpr char PRODUCT_CANCEL_CLICKED_COMMAND[] = "PRODUCT_CANCEL_CLICKED";
inline constexpr char CHECK_UPDATES_COMPLETE_NOTIFICATION_COMMAND[] =
    "CHECK_UPDATES_COMPLETE_NOTIFICATION";
inline constexpr char OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION_COMMAND[] =
    "OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION";
inline constexpr char INSTALL_REPAIR_COMPLETE_NOTIFICATION_COMMAND[] =
    "INSTALL_REPAIR_COMPLETE_NOTIFICATION";
inline constexpr char CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND[] =
    "CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND";
// const char: the interface layer's result.
inline constexpr char DLM_DOWNLOAD_PREPARED_NOTIFICATION_COMMAND[] =
    "DLM_DOWNLOAD_PREPARED_NOTIFICATION";
inline constexpr char ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION_COMMAND[] =
    "ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION";  // or the session's key
inline constexpr char DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION_COMMAND[] =
    "DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION";
inline constexpr char INSTALL_COMPLETE_NOTIFICATION_COMMAND[] = "INSTALL_COMPLETE_NOTIFICATION";
inline constexpr char UNINSTALL_COMPLETE_NOTIFICATION_COMMAND[] = "UNINSTALL_COMPLETE_NOTIFICATION";
inline constexpr char SESSION_CLOSE_NOTIFICATION_COMMAND[] = "closeSessionCompleteSignal";
}  // namespace ProductSessionStateManager
namespace ProductDownloadRelatedCommand {
inline constexpr char VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND[] =
    "VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW";  // SingleProductSession
inline constexpr char DLM_PROGRESS_NOTIFICATION_COMMAND[] =
    "DLM_PROGRESS_NOTIFICATION";  // const char: the interface layer's result
inline constexpr char CLEAN_ASSET_FILE_COMMAND[] = "CLEAN_ASSET_FILE";  // DownloadAssetContainer
// DownloadableFile.
inline constexpr char PREPARE_DOWNLOAD_WORKFLOW_COMMAND[] = "PREPARE_DOWNLOAD_WORKFLOW";
inline constexpr char START_DOWNLOAD_WORKFLOW_COMMAND[] = "START_DOWNLOAD_WORKFLOW";
inline constexpr char RESUME_BUTTON_NOTIFICATION_COMMAND[] = "RESUME_BUTTON_NOTIFICATION";
}  // namespace ProductDownloadRelatedCommand
namespace ProductExtractionRelatedCommand {
inline constexpr char ASSET_FILE_EXTRACT_START_NOTIFICATION_COMMAND[] =
    "ASSET_FILE_EXTRACT_START_NOTIFICATION";  // BaseDownloadAssetFile
inline constexpr char EXTRACTION_PROGRESS_NOTIFICATION_COMMAND[] =
    "EXTRACTION_PROGRESS_NOTIFICATION";  // const char: the interface layer's result
}  // namespace ProductExtractionRelatedCommand
namespace ProductInstallationRelatedCommand {
inline constexpr char INSTALL_PROGRESS_NOTIFICATION_COMMAND[] =
    "INSTALL_PROGRESS_NOTIFICATION";  // const char: the interface layer's result
inline constexpr char CANCEL_CURRENT_INSTALL_FILE_COMMAND[] =
    "CANCEL_CURRENT_INSTALL_FILE";  // DownloadAssetContainer
// SingleProductSession.
inline constexpr char FETCH_MEDIA_INFORMATION_COMMAND[] = "FETCH_MEDIA_INFORMATION";
inline constexpr char PARSE_MEDIA_INFORMATION_COMMAND[] = "PARSE_MEDIA_INFORMATION";
inline constexpr char GENERATE_DEPLOYMENT_FILE_NON_ZORB_COMMAND[] =
    "GENERATE_DEPLOYMENT_FILE_NON_ZORB";
inline constexpr char START_INSTALL_NOTIFICATION_COMMAND[] = "START_INSTALL_NOTIFICATION";
inline constexpr char RESUME_INSTALL_NOTIFICATION_COMMAND[] = "RESUME_INSTALL_NOTIFICATION";
// UpdateAfterInstallProgressVo.
inline constexpr char UPDATE_AFTER_INSTALL_DL_PROGRESS_COMMAND[] =
    "UPDATE_AFTER_INSTALL_DL_PROGRESS_NOTIFICATION";
inline constexpr char UPDATE_AFTER_INSTALL_IL_PROGRESS_COMMAND[] =
    "UPDATE_AFTER_INSTALL_IL_PROGRESS_NOTIFICATION";
}  // namespace ProductInstallationRelatedCommand
namespace ZVProductSessionStateManager {
inline constexpr char ZV_SETUP_MSG_HANDLER_COMMAND[] =
    "ZV_SETUP_MSG_HANDLER";  // const char: the message of "Setup"
// SingleProductSession.
inline constexpr char EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND[] =
    "EXECUTE_ZV_PRODUCT_STATE_MACHINE";
inline constexpr char CANCEL_ZV_PRODUCT_OPERATION_COMMAND[] = "CANCEL_ZV_PRODUCT_OPERATION";
inline constexpr char CANCEL_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND[] =
    "CANCEL_ZV_PRODUCT_CONFLICTING_ERROR";
inline constexpr char RETRY_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND[] =
    "RETRY_ZV_PRODUCT_CONFLICTING_ERROR";
inline constexpr char ZV_NATIVE_SESSION_CLOSED_COMMAND[] = "ZV_NATIVE_SESSION_CLOSED";
inline constexpr char HANDLE_ERROR_RETRY_COMMAND[] = "HANDLE_ZV_ERROR_RETRY";
}  // namespace ZVProductSessionStateManager

// ui/
namespace RefreshProductsArrayListCommand {
inline constexpr char REFRESH_PRODUCTS_ARRAY_LIST_COMMAND[] =
    "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND";  // ProductListRefreshBody, or none for a full refresh
}
namespace ResetAllDataCommand {
inline constexpr char RESET_ALL_DATA_COMMAND[] = "RESET_ALL_DATA_COMMAND";
}
namespace ViewRelatedCommand {
inline constexpr char INITIAL_VIEW_SHOW[] = "INITIAL_VIEW_SHOW";
}
namespace ProductSessionUIEventsHandler {
inline constexpr char HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND[] =
    "HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND";  // NotificationDataVO
}
namespace PopupManager {
// std::unique_ptr<PopupVo>, which is taken over: send it with showPopup() of ui/PopupBuilder.h.
inline constexpr char SHOW_POPUP_DIALOG[] = "showPopupDialogSignal";
inline constexpr char HIDE_POPUP_DIALOG[] = "hidePopupDialogSignal";
inline constexpr char SEND_POPUP_TO_UI[] = "sendPopupToUISignal";  // PopupVo
inline constexpr char RECEIVE_POPUP_EVENT_FROM_UI[] =
    "receivePopupEventFromUISignal";  // NotificationDataVO
inline constexpr char FLUSH_POPUP_QUEUE[] = "flushPopupQueueSignal";
}  // namespace PopupManager
namespace NetworkProxyRelatedCommand {  // NotificationDataVO
// Each has the text that one expects of the other.
inline constexpr char PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND[] = "PROXY_POP_UP_CANCEL_SIGNAL";
inline constexpr char PROXY_POP_UP_CANCEL_SIGNAL_COMMAND[] = "PROXY_CREDENTIAL_CONTINUE_CLICKED";
}  // namespace NetworkProxyRelatedCommand
namespace DownloadErrorHandler {
inline constexpr char DOWNLOAD_ERROR_HANDLER_CMD[] =
    "DOWNLOAD_ERROR_HANDLER";  // const char: the error document, or none
}
namespace GlobalErrorHandler {
inline constexpr char HANDLE_GLOBAL_ERROR_NOTIFICATION[] =
    "GLOBAL_ERROR_HANDLER";  // const char: the error document, or none
}
namespace GlobalErrorRetryHandler {
inline constexpr char GLOBAL_ERROR_RETRY_HANDLER_CMD[] = "GLOBAL_ERROR_RETRY_HANDLER";
}
namespace HandleProductErrorCommand {
// const char: an error document with the session's key.
inline constexpr char HANDLE_ERROR_NOTIFICATION_COMMAND[] = "HANDLE_ERROR_NOTIFICATION";
inline constexpr char PRODUCT_DOWNLOAD_ERROR_COMMAND[] = "PRODUCT_DOWNLOAD_ERROR";
inline constexpr char EXTRACTION_ERROR_NOTIFICATION_COMMAND[] = "EXTRACTION_ERROR_NOTIFICATION";
inline constexpr char PRODUCT_INSTALL_ERROR_HANDLE_COMMAND[] = "PRODUCT_INSTALL_ERROR_HANDLE";
// const char: the row's context.
inline constexpr char PRODUCT_RETRY_BUTTON_CLICKED_COMMAND[] = "PRODUCT_RETRY_BUTTON_CLICKED";
// SingleProductSession.
inline constexpr char PRODUCT_ERROR_CANCEL_CLICKED_COMMAND[] = "PRODUCT_ERROR_CANCEL_CLICKED";
inline constexpr char PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED_COMMAND[] =
    "PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED";
inline constexpr char PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED_COMMAND[] =
    "PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED";
inline constexpr char PRODUCT_CONFLICTING_CANCEL_CLICKED_COMMAND[] =
    "PRODUCT_CONFLICTING_CANCEL_CLICKED";
inline constexpr char PRODUCT_PROXY_RETRY_BUTTON_CLICKED_COMMAND[] =
    "PRODUCT_PROXY_RETRY_BUTTON_CLICKED";
inline constexpr char PRODUCT_PROXY_ERROR_CANCEL_CLICKED_COMMAND[] =
    "PRODUCT_PROXY_ERROR_CANCEL_CLICKED";
inline constexpr char PRE_INSTALL_WARNING_CANCEL_NOTIFICATION_COMMAND[] =
    "PRE_INSTALL_WARNING_CANCEL_NOTIFICATION";
inline constexpr char PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION_COMMAND[] =
    "PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION";
}  // namespace HandleProductErrorCommand

// updates/
namespace InitUpdateSessionCommand {
inline constexpr char INIT_UPDATE_SESSION[] = "initQZMUpdateSessionSignal";  // UpdateStateMachineVo
}
namespace UpdateSessionStateManager {  // UpdateSessionDataVo
inline constexpr char EXECUTE_PRODUCT_UPDATE_STATE_MACHINE[] = "executeQZMUpdateWorkflowSignal";
inline constexpr char CONFLICTING_PROCESS_CHECK_SUCCESS_NOTIFICATION[] =
    "updateConflictingProcessCheckSuccessfulSignal";
inline constexpr char UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION[] = "updateSessionCancelSignal";
inline constexpr char DOWNLOAD_COMPLETE_NOTIFICATION[] = "updateDownloadCompleteSignal";
inline constexpr char UPDATE_SESSION_CLOSED_NOTIFICATION[] = "updateSessionClosedSignal";
inline constexpr char DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION[] = "updateDeployLockAcquiredSignal";
inline constexpr char INSTALL_COMPLETE_NOTIFICATION[] = "updateInstallCompleteSignal";
inline constexpr char DOWNLOAD_CANCELLED_NOTIFICATION[] = "updateDownloadCancelledSignal";
inline constexpr char UPDATE_SESSION_CONFLICTING_LINK_CLICK_NOTIFICATION[] =
    "updateConflictingProcessLinkClickSignal";
}  // namespace UpdateSessionStateManager
namespace UpdateSessionStateWorker {
inline constexpr char EXECUTE_UPDATE_SESSION_STATE_WORKER[] =
    "executeUpdateSessionStateWorker";  // UpdateSessionDataVo
}
namespace HandleUpdateSessionNativeData {
inline constexpr char HANDLE_UPDATE_SESSION_NATIVE_DATA[] =
    "handleNativeDataForQZMUpdatesWorkflowSignal";  // NotificationDataVO
}
namespace UpdateInstallCommands {
// SingleUpdateSession.
inline constexpr char START_UPDATES_INSTALL[] = "startUpdatesInstallSignal";
inline constexpr char CANCEL_CURRENT_UPDATE_INSTALL[] = "cancelCurrentUpdateInstallSignal";
inline constexpr char ACQUIRE_DEPLOYMENT_LOCK[] = "acquireUpdateDeployLockSignal";
inline constexpr char RELEASE_DEPLOYMENT_LOCK[] = "releaseUpdateDeployLockSignal";
inline constexpr char CONTINUE_UPDATES_INSTALL[] = "continueUpdatesInstallSignal";
// UpdateSessionDataVo.
inline constexpr char HANDLE_UPDATE_INSTALL_PROGRESS[] = "handleUpdateInstallProgressSignal";
inline constexpr char HANDLE_UPDATE_INSTALL_ERROR[] = "handleUpdateInstallErrorSignal";
}  // namespace UpdateInstallCommands
namespace UpdateDownloadCommands {
// SingleUpdateSession.
inline constexpr char START_UPDATES_DOWNLOAD[] = "startUpdatesDownloadSignal";
inline constexpr char CANCEL_CURRENT_UPDATE_DOWNLOAD[] = "cancelCurrentUpdateDownloadSignal";
// UpdateSessionDataVo.
inline constexpr char HANDLE_UPDATE_DOWNLOAD_PROGRESS[] = "handleUpdateDownloadProgressSignal";
inline constexpr char HANDLE_UPDATE_DOWNLOAD_ERROR[] = "handleUpdateDownloadErrorSignal";
}  // namespace UpdateDownloadCommands
namespace UpdateSessionMiscCommands {
// SingleUpdateSession.
inline constexpr char ACQUIRE_ELEVATION_TO_UPDATE_SIGNAL[] = "acquireElevationToUpdateSignal";
inline constexpr char CLOSE_UPDATE_SESSION[] = "closeUpdateSessionSignal";
// None.
inline constexpr char UPDATE_QUIT_BUTTON_YES_NOTIFICATION[] = "updateQuitButtonYesSignal";
inline constexpr char UPDATE_ALL_NOTIFICATION[] = "updateAllSignal";
inline constexpr char CANCEL_UPDATE_ALL_NOTIFICATION[] = "cancelUpdateAllSignal";
}  // namespace UpdateSessionMiscCommands
namespace UpdateErrorHandlingCommands {
inline constexpr char HANDLE_UPDATE_ERROR_NOTIFICATION[] =
    "handleUpdateErrorSignal";  // const char: an error document with the session's key
// SingleUpdateSession.
inline constexpr char HANDLE_UPDATE_ERROR_CANCEL_NOTIFICATION[] = "handleUpdateErrorCancelSignal";
inline constexpr char HANDLE_UPDATE_ERROR_RETRY_NOTIFICATION[] = "handleUpdateErrorRetrySignal";
inline constexpr char UPDATE_RETRY_BUTTON_SIMULATED_CLICK[] = "handleUpdateErrorAutoRetrySignal";
inline constexpr char PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED[] =
    "handleUpdateConflictingProcessRetrySignal";
inline constexpr char PRODUCT_CONFLICTING_CANCEL_BUTTON_CLICKED[] =
    "handleUpdateConflictingProcessCancelSignal";
}  // namespace UpdateErrorHandlingCommands
namespace UpdateAllCommand {
inline constexpr char HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND[] =
    "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND";  // BlockingInstallVO after its Back, else none
inline constexpr char HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND[] =
    "HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND";
// UpdateAllSessionData.
inline constexpr char HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND[] =
    "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND";
inline constexpr char HANDLE_CONFLICTING_PROCESSES_VERIFIED_COMMAND[] =
    "HANDLE_CONFLICTING_PROCESSES_VERIFIED_COMMAND";
inline constexpr char HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND[] =
    "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND";
inline constexpr char HANDLE_CONFLICTING_PROCESSES_CANCELED_COMMAND[] =
    "HANDLE_CONFLICTING_PROCESSES_CANCELED_COMMAND";
inline constexpr char HANDLE_UPDATE_ALL_ADV_OPTIONS_COMMAND[] =
    "HANDLE_UPDATE_ALL_ADV_OPTIONS_COMMAND";
inline constexpr char UPDATE_ALL_CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND[] =
    "UPDATE_ALL_CONFLICTING_PROCESS_LINK_NOTIFICATION";
}  // namespace UpdateAllCommand

// operations/
namespace ProductUtilitiesCommand {
// SingleProductSession.
inline constexpr char HANDLE_PRE_INSTALL_WARNING_COMMAND[] = "HANDLE_PRE_INSTALL_WARNING";
inline constexpr char ACQUIRE_ADMIN_ELEVATION_COMMAND[] = "ACQUIRE_ADMIN_ELEVATION";
inline constexpr char PARSE_MANIFEST_NOTIFICATION_COMMAND[] = "PARSE_MANIFEST_NOTIFICATION";
inline constexpr char PARSE_PROXY_FILE_NOTIFICATION_COMMAND[] = "PARSE_PROXY_FILE_NOTIFICATION";
inline constexpr char ACQUIRE_DEPLOYMENT_LOCK_COMMAND[] = "ACQUIRE_DEPLOYMENT_LOCK";
inline constexpr char RELEASE_DEPLOYEMENT_LOCK_COMMAND[] = "RELEASE_DEPLOYEMENT_LOCK";
inline constexpr char CLOSE_DLM_SESSION_NOTIFICATION_COMMAND[] = "CLOSE_DLM_SESSION_NOTIFICATION";
inline constexpr char SHOW_PII_COMMAND[] = "SHOW_PII_COMMAND";
inline constexpr char PII_SCREEN_CONTINUED_COMMAND[] = "PII_SCREEN_CONTINUED";
inline constexpr char PII_SCREEN_CANCEL_COMMAND[] = "PII_SCREEN_CANCEL_COMMAND";
inline constexpr char CHECK_FOR_APP_UPDATE_PROMPT_COMMAND[] = "CHECK_FOR_APP_UPDATE";
inline constexpr char APP_UPDATE_CONFIRMED_COMMAND[] = "APP_UPDATE_CONFIRMED";
inline constexpr char APP_UPDATE_CANCELLED_COMMAND[] = "APP_UPDATE_CANCELLED";
inline constexpr char CHECK_FOR_PREV_VERSION_PROMPT_COMMAND[] = "CHECK_FOR_PREVIOUS_VERSION";
inline constexpr char PREV_VERSION_CONFIRM_YES_COMMAND[] = "PREV_VERSION_CONFIRM_YES";
inline constexpr char PREV_VERSION_CONFIRM_NO_COMMAND[] = "PREV_VERSION_CONFIRM_NO";
inline constexpr char SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_COMMAND[] =
    "SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG";
inline constexpr char CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED_COMMAND[] =
    "CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED";
inline constexpr char CURRENT_VERSION_UPDATE_DIALOG_CANCELED_COMMAND[] =
    "CURRENT_VERSION_UPDATE_DIALOG_CANCELED";
inline constexpr char CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND[] =
    "CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND";
inline constexpr char UNINSTALL_SHOW_APP_PREF_DIALOG_COMMAND[] = "UNINSTALL_SHOW_APP_PREF_DIALOG";
inline constexpr char UNINSTALL_KEEP_PREFS_COMMAND[] = "UNINSTALL_KEEP_PREFS";
inline constexpr char UNINSTALL_REMOVE_PREFS_COMMAND[] = "UNINSTALL_REMOVE_PREFS";
inline constexpr char UNINSTALL_CANCEL_COMMAND[] = "UNINSTALL_CANCEL";
// DownloadAssetContainer.
inline constexpr char PARSE_VALIDATION_FILE_WORKFLOW_COMMAND[] = "PARSE_VALIDATION_FILE_WORKFLOW";
inline constexpr char CLEAN_EXTRACTED_MEDIA_FOLDER_COMMAND[] = "CLEAN_EXTRACTED_MEDIA_FOLDER";
// ProductSessionData.
inline constexpr char LAUNCH_APP_COMMAND[] = "LAUNCH_APP_COMMAND";
inline constexpr char PERFORM_PRE_INSTALL_ACTIONS_COMMAND[] = "PERFORM_PRE_INSTALL_ACTIONS";
inline constexpr char PERFORM_POST_INSTALL_ACTIONS_COMMAND[] = "PERFORM_POST_INSTALL_ACTIONS";
// BlockingInstallVO.
inline constexpr char SHOW_BLOCK_INSTALL_DIALOG_COMMAND[] = "SHOW_BLOCK_INSTALL_DIALOG_COMMAND";
inline constexpr char BLOCK_DIALOG_OK_CLICKED_COMMAND[] = "BLOCK_DIALOG_OK_CLICKED_COMMAND";
inline constexpr char BLOCK_DIALOG_BACK_CLICKED_COMMAND[] = "BLOCK_DIALOG_BACK_CLICKED_COMMAND";
// The body is not read. The first does nothing.
inline constexpr char SHOW_PII_COMMAND_RESPOSE[] = "SHOW_PII_COMMAND_RESPOSE";
inline constexpr char APP_UPDATE_REMOVE_OLD_COMMAND[] = "APP_UPDATE_REMOVE_OLD";
inline constexpr char APP_UPDATE_KEEP_OLD_COMMAND[] = "APP_UPDATE_KEEP_OLD";
}  // namespace ProductUtilitiesCommand
namespace ProductSessionUninstallManager {
inline constexpr char HANDLE_UNINSTALL_PROGRESS_COMMAND[] =
    "HANDLE_UNINSTALL_PROGRESS";  // const char: the interface layer's result
// SingleProductSession.
inline constexpr char EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND[] =
    "EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW";
inline constexpr char HANDLE_RETRY_CLICKED_COMMAND[] = "HANDLE_RETRY_CLICKED";
inline constexpr char CONFLICTING_PROCESS_CHECK_SUCCESS_COMMAND[] =
    "USM_CONFLICTING_PROCESS_CHECK_SUCCESS";
inline constexpr char CONFLICTING_PROCESS_CHECK_CANCEL_COMMAND[] =
    "USM_CONFLICTING_PROCESS_CHECK_CANCEL";
inline constexpr char CONFLICTING_PROCESS_LINK_CLICK_COMMAND[] =
    "USM_CONFLICTING_PROCESS_LINK_CLICK";
inline constexpr char END_UNINSTALL_WORKFLOW_COMMAND[] = "END_UNINSTALL_WORKFLOW";
inline constexpr char UNINSTALL_DLM_SESSION_CLOSED_COMMAND[] =
    "UNINSTALL_DLM_SESSION_CLOSED_COMMAND";
}  // namespace ProductSessionUninstallManager
namespace ConflictingProcessRelatedCommand {
inline constexpr char CHECK_FOR_CONFLICTING_PROCESS_COMMAND[] =
    "CHECK_FOR_CONFLICTING_PROCESS";  // ConflictingProcessVO
}

}  // namespace velto::ProductsPanel::notifications
