#pragma once

#include <memory>

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

class BaseDownloadAssetFile;
class ConflictingProcessVO;
class DownloadableFile;
class DownloadAssetContainer;
class PopupVo;
class ProductSessionData;
class SingleProductSession;
class SingleUpdateSession;
class UpdateAllSessionData;
struct BlockingInstallVO;
struct ETSInfoVO;
struct GlobalStateMachineVo;
struct InstallCompleteNotificationBody;
struct NotificationDataVO;
struct OlderVersionUninstallRequest;
struct ProductListRefreshBody;
struct QueueNotificationVo;
struct RefreshRequest;
struct ResolveAllProductsOptions;
struct ResolveLanguageRequest;
struct SessionWorkflowRequest;
struct UpdateAfterInstallCompleteVo;
struct UpdateAfterInstallProgressVo;
struct UpdateSessionDataVo;
struct UpdateStateMachineVo;
struct WaitingProductsAnswer;

}  // namespace velto::ProductsPanel

// All notifications. Each stands in a namespace that is called like the command that answers it. A
// body has to exist until the notification has returned.
namespace velto::ProductsPanel::notifications {

// --- The commands in core/workflow/ ---

namespace ApplicationStartupCommand {
inline constexpr Signal<void> APPLICATION_STARTUP{"APPLICATION_STARTUP"};
}
namespace BLDataHandlerCommand {
// Handles a message of the host. The worker sends this for each message in its queue.
inline constexpr Signal<NotificationDataVO> BL_DATAHANDLER{"BL_DATAHANDLER"};
}  // namespace BLDataHandlerCommand
namespace InitializeComponentCommand {
// Starts the interface layer, and makes all commands that the start-up didn't need.
inline constexpr Signal<void> INIT_BUSINESS_LAYER{"INIT_BUSINESS_LAYER"};
}  // namespace InitializeComponentCommand
namespace PopulateSystemInfoCommand {
inline constexpr Signal<void> POPULATE_SYSTEM_INFO{"POPULATE_SYSTEM_INFO"};
}
namespace ExecuteAppsPanelWorkflowCommand {
// Starts the panel's first run, or continues one that has stopped at an error or waits for a user
// to sign in. If a full refresh is waiting, starts that at once, which ends all open sessions.
//
// To load everything again, call `doFullRefresh` instead.
inline constexpr Signal<void> START_APPS_PANEL_WORKFLOW_COMMAND{
    "START_APPS_PANEL_WORKFLOW_COMMAND"};
}  // namespace ExecuteAppsPanelWorkflowCommand
namespace PreProcessAppletCommand {
// Sent in each run before anything is loaded: opens new global sessions, such as the one for the
// catalogue, and reads the configuration.
inline constexpr Signal<void> PREPROCESS_APPLET{"PREPROCESS_APPLET"};
}  // namespace PreProcessAppletCommand
namespace StateManager {
// Has the run go on from its current state. To begin an updates run, call `startUpdatesRun`, which
// sends this with a body.
inline constexpr OptionalSignal<const GlobalStateMachineVo> EXECUTE_WORKFLOW{"EXECUTE_WORKFLOW"};
inline constexpr Signal<void> AVAILABLE_PRODUCTS_FETCHED{"AVAILABLE_PRODUCTS_FETCHED"};
inline constexpr Signal<void> PRODUCTS_INFO_PARSED{"PRODUCTS_INFO_PARSED"};
inline constexpr Signal<void> ICONS_PREFETCHED{"ICONS_PREFETCHED"};
// The host has said whether the desktop client has to update itself. If the body is true, that
// update starts.
inline constexpr Signal<const bool> RUV_UPDATE_CHECK_RESULT_COMMAND{
    "RUV_UPDATE_CHECK_RESULT_COMMAND"};
inline constexpr Signal<void> UPDATES_PREFERENCES_READ_COMPLETE{
    "UPDATES_PREFERENCES_READ_COMPLETE"};
inline constexpr Signal<void> AVAILABLE_UPDATES_FETCHED{"AVAILABLE_UPDATES_FETCHED"};
}  // namespace StateManager
namespace WorkflowManager {
// Does the work of the run's current state. Only `StateManager` sends this.
inline constexpr Signal<void> EXECUTE_WORKFLOW_MANAGER{"EXECUTE_WORKFLOW_MANAGER"};
}  // namespace WorkflowManager
namespace SessionNativeDataHandler {
// Brings a result of the interface layer for a product session or an update session.
inline constexpr Signal<const NotificationDataVO> SESSION_NATIVE_DATA_HANDLER{
    "commonNativeDataHandleSignal"};
}  // namespace SessionNativeDataHandler
namespace SessionJobQueueCmds {
inline constexpr Signal<QueueNotificationVo> ADD_JOB_IN_SESSION_QUEUE{"addJobInSessionQueueSignal"};
inline constexpr Signal<const QueueNotificationVo> REMOVE_JOB_FROM_SESSION_QUEUE{
    "removeJobFromSessionQueueSignal"};
inline constexpr Signal<const QueueNotificationVo> SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION{
    "sessionQueueJobCompleteSignal"};
}  // namespace SessionJobQueueCmds
namespace SessionRelatedEventCommand {
// A session was opened. Keeps the user from signing out.
inline constexpr Signal<void> SESSION_START_NOTIFICATION_CMD{"sessionStartSignal"};
// An install, an update, a removal or an "update all" has ended. Starts what had to wait for that,
// such as a refresh. When the interface layer has closed a native session,
// SESSION_CLOSE_NOTIFICATION_COMMAND says so.
inline constexpr Signal<void> SESSION_CLOSE_NOTIFICATION_CMD{"sessionStopSignal"};
// Cancels all sessions and allows no new ones, since the user quits or signs out.
inline constexpr Signal<void> SESSIONS_QUIT_INITIATE_CMD{"sessionsQuitInitiateSignal"};
// Cancels all sessions, since the panel's window was closed or has crashed.
inline constexpr Signal<void> SESSIONS_CANCEL_INITIATE_CMD{"sessionsCancelInitiateSignal"};
// Cancels the sessions that have stopped with an error, so that they don't delay a refresh. The
// body is that refresh.
//
// If the refresh has the scope PRODUCTS, a session that has failed because of its install folder
// stays open: the user may have just chosen another folder, with which he can try again.
inline constexpr Signal<const RefreshRequest> CLOSE_ERROR_STATE_SESSIONS_CMD{
    "CLOSE_ERROR_STATE_SESSIONS_CMD"};
// Has no effect. This notification is never sent.
inline constexpr Signal<void> SIGN_OUT_COMPLETE_NOTIFICATION{"SIGN_OUT_COMPLETE_NOTIFICATION"};
}  // namespace SessionRelatedEventCommand
namespace RelaunchWorkflowHandler {
// Brings the client's launch arguments. They start the panel at first, and come again whenever the
// client is launched while it is running.
inline constexpr Signal<const NotificationDataVO> HANDLE_RELAUNCH_WORKFLOW_COMMAND{
    "HANDLE_RELAUNCH_WORKFLOW_COMMAND"};
}  // namespace RelaunchWorkflowHandler
namespace ParseInputDownloadRequestCommand {
// Reads a request to install a product from an XML file, and adds it to those that wait. To start
// it, send PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND. The body is the file's path.
inline constexpr Signal<const char> PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND{
    "PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND"};
}  // namespace ParseInputDownloadRequestCommand
namespace ProcessInputDownloadRequestsCommand {
// Starts the waiting requests to install, update or remove a product, as far as the panel can start
// them now.
inline constexpr Signal<void> PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND{
    "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"};
}  // namespace ProcessInputDownloadRequestsCommand
namespace UpdatesRelatedCommand {
inline constexpr Signal<void> FETCH_AVAILABLE_UPDATES{"FETCH_AVAILABLE_UPDATES"};
inline constexpr Signal<const NotificationDataVO> UPDATES_FETCH_RESULT{"UPDATES_FETCH_RESULT"};
inline constexpr Signal<void> PARSE_AVAILABLE_UPDATES{"PARSE_AVAILABLE_UPDATES"};
}  // namespace UpdatesRelatedCommand
namespace ProductsRelatedCommand {
// Has no effect: the language is chosen for each row on its own. This notification is never sent.
inline constexpr Signal<void> RESOLVE_INSTALL_LANGUAGE{"RESOLVE_INSTALL_LANGUAGE"};
}  // namespace ProductsRelatedCommand

// --- The commands in global/ ---

namespace UserSigninEventCommand {
// Asks the container for the signed-in user's profile, and waits for the answer. The container may
// not have the profile yet. In that case, whoever needs it has to ask again.
//
// If there is a body, it is the host's message about the sign-in. That message also has the name
// and password for the network proxy, which the panel keeps.
inline constexpr OptionalSignal<const NotificationDataVO> USER_SIGNIN_COMMAND{
    "USER_SIGNIN_COMMAND"};
// Gets the user's profile, with a new access token, from the container. Any thread may send this.
//
// If the container has none, forgets the old profile and token, and goes on asking for about 25
// seconds. The sender waits meanwhile.
inline constexpr Signal<void> FETCH_ACCESS_TOKEN{"FETCH_ACCESS_TOKEN"};
}  // namespace UserSigninEventCommand
namespace UserSignoutEventCommand {
inline constexpr Signal<void> USER_SIGNOUT_COMMAND{"USER_SIGNOUT_COMMAND"};
}
namespace HeaderBarManager {
// Has the header bar, at the top of the container's window, show this row's progress. Sent when the
// row's turn in the queue for the header bar has come.
inline constexpr Signal<ProductSessionData> SELECTED_FOR_HEADER_BAR{"selectedForHeaderBarSignal"};
// Ends the turn of a session's row in the header bar, so that the next row gets it. A row that
// still waits for its turn leaves the queue. The body is the row's job in that queue.
inline constexpr Signal<const QueueNotificationVo> REMOVE_FROM_HEADER_BAR_QUEUE{
    "removeFromHeaderBarQueueSignal"};
}  // namespace HeaderBarManager
namespace ReadGlobalPrefCommand {
// Despite its name, reads only the user name and password for the network proxy, which the
// interface layer has stored. Keeps them in `GlobalSessionProxy::globalPreference`.
inline constexpr Signal<void> READ_GLOBAL_PREF_COMMAND{"READ_GLOBAL_PREF_COMMAND"};
}  // namespace ReadGlobalPrefCommand
namespace LoadPreferencesForCurrentUserCommand {
// Loads the preferences of the signed-in user into `GlobalSessionProxy`.
inline constexpr Signal<void> LOAD_PREFERENCES_FOR_CURRENT{"LOAD_PREFERENCES_FOR_CURRENT"};
}  // namespace LoadPreferencesForCurrentUserCommand
namespace ShowPreferencesCommand {
// Gives the business-logic manager a copy of the user's settings, for the preferences tab. Despite
// the name, nothing is shown. This notification is never sent.
inline constexpr Signal<void> SHOW_PREFERENCES{"SHOW_PREFERENCES"};
}  // namespace ShowPreferencesCommand
namespace PrefSaveNotificationCommand {
inline constexpr Signal<const NotificationDataVO> PREF_SAVE_NOTIFICATION{"PREF_SAVE_NOTIFICATION"};
}
namespace PrefBrowseNotificationCommand {
// The user has chosen a folder to install into: checks whether products can be installed there.
// This notification is never sent.
inline constexpr Signal<const NotificationDataVO> PREFS_BROWSE_NOTIFICATION{
    "PREFS_BROWSE_NOTIFICATION"};
}  // namespace PrefBrowseNotificationCommand
namespace PrefCancelNotificationCommand {
// Has no effect. This notification is never sent.
inline constexpr Signal<void> PREF_CANCEL_NOTIFICATION{"PREF_CANCEL_NOTIFICATION"};
}  // namespace PrefCancelNotificationCommand
namespace SendAvailableUpdatesNotificationCommand {
inline constexpr Signal<void> SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND{
    "SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND"};
inline constexpr Signal<void> SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND{
    "SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND"};
// The row's update was installed. Tells that to the notification engine, which may still offer the
// update on the desktop.
inline constexpr Signal<const ProductSessionData> SEND_UPDATE_COMPLETE_NOTIFICATION{
    "SEND_UPDATE_COMPLETE_NOTIFICATION"};
// The row's new version was installed. Has the notification engine mark its desktop notification
// about that version as complete. Despite the name, this isn't for app updates: for those, send
// SEND_UPDATE_COMPLETE_NOTIFICATION.
inline constexpr Signal<const ProductSessionData> SEND_APP_UPATE_COMPLATE_NOTIFICATION{
    "SEND_APP_UPATE_COMPLATE_NOTIFICATION"};
}  // namespace SendAvailableUpdatesNotificationCommand
namespace InstallationCompleteNotificationCommand {
inline constexpr Signal<const InstallCompleteNotificationBody> INSTALLATION_COMPLETE_COMMAND{
    "INSTALLATION_COMPLETE_COMMAND"};
}
namespace handleUpdateIgnoreEvent {
// The user ignores an update that the panel offers. Takes back the desktop notification about this
// update. The panel still offers the update, and announces it again after the next full run.
inline constexpr Signal<const NotificationDataVO> UPDATE_IGNORE_COMMAND{"UPDATE_IGNORE_COMMAND"};
// The user ignores a new version that the panel offers. Takes back the desktop notification about
// this version. The panel still offers the version, and announces it again after the next full run.
inline constexpr Signal<const NotificationDataVO> NEWAPP_UPDATE_IGNORE_COMMAND{
    "NEWAPP_UPDATE_IGNORE_COMMAND"};
}  // namespace handleUpdateIgnoreEvent
namespace handleNotificationEngineResult {
// Brings an answer of the notification engine. The body's name is the type of the answer. This
// notification is never sent.
inline constexpr Signal<const NotificationDataVO> NOTIFICATION_DATA_RESULT_COMMAND{
    "NOTIFICATION_DATA_RESULT_COMMAND"};
}  // namespace handleNotificationEngineResult
namespace GetStoredNotificationsCommand {
// Asks the command centre to pass on to the panel what the notification engine answers from now on.
// This notification is never sent.
inline constexpr Signal<void> GET_NOTIFICATION_DATA_COMMAND{"GET_NOTIFICATION_DATA_COMMAND"};
}  // namespace GetStoredNotificationsCommand
namespace SendAnalyticsCommand {
// Passes a usage event to the host's analytics component. Send this with sendAnalyticsEvent() of
// clients/Analytics.h.
inline constexpr Signal<ETSInfoVO> SEND_ANALYTICS_COMMAND{"SEND_ANALYTICS_COMMAND"};
}  // namespace SendAnalyticsCommand
namespace HandleAppEvents {
// Has no effect. This notification is never sent.
inline constexpr Signal<void> APP_SHUTTING_DOWN_SIGNAL{"appShuttingDownSignal"};
// Has no effect. This notification is never sent.
inline constexpr Signal<void> APP_SIGN_IN_SIGNAL{"appSignInSignal"};
// Has no effect. This notification is never sent.
inline constexpr Signal<void> APP_SIGN_OUT_SIGNAL{"appSignOutSignal"};
}  // namespace HandleAppEvents

// --- The commands in catalog/ ---

namespace FFCRelatedCommand {
inline constexpr Signal<void> PARSE_AVAILABLE_PRODUCTS_COMMAND{"PARSE_AVAILABLE_PRODUCTS"};
inline constexpr Signal<void> FETCH_AVAILABLE_PRODUCTS_COMMAND{"FETCH_AVAILABLE_PRODUCTS"};
}  // namespace FFCRelatedCommand
namespace IconsRelatedCommand {
inline constexpr Signal<void> PREFETCH_PRODUCTS_ICONS{"PREFETCH_PRODUCTS_ICONS"};
inline constexpr Signal<const NotificationDataVO> ICONS_PREFETCH_RESULT{"ICONS_PREFETCH_RESULT"};
// Deletes the ETag that was stored with the products' icons, so that the next full run downloads
// them again. This notification is never sent.
inline constexpr Signal<void> INVALIDATE_ICONS_ETAG_COMMAND{"INVALIDATE_ICONS_ETAG_COMMAND"};
}  // namespace IconsRelatedCommand
namespace HandleAutoRefreshSignalCommand {
// Loads the panel's data again if the last time was long enough ago. The host sends this regularly.
inline constexpr Signal<const NotificationDataVO> PERIODIC_REFRESH_COMMAND_NAME_COMMAND{
    "PeriodicRefresh"};
// Starts a full run, or continues one that waits for a user, since somebody has signed in.
inline constexpr Signal<const NotificationDataVO> TRIGGER_APPS_REFRESH_COMMAND{
    "TRIGGER_APPS_REFRESH_COMMAND"};
// Has no effect. This notification is never sent. `BLDataHandlerCommand` itself handles the host's
// message of the same name, which brings the server's notifications about new versions and updates.
inline constexpr Signal<void> CHECK_AND_TRIGGER_APPS_NOTIFICATION{
    "vorq.apps.BL.checkAndTriggerAppsNotification"};
}  // namespace HandleAutoRefreshSignalCommand
namespace CheckForRUVUpdateCommand {
// Asks the interface layer whether there is a newer version of the desktop client. The space at the
// end belongs to the name. This notification is never sent.
inline constexpr Signal<void> CHECK_FOR_RUV_UPDATE_COMMAND{"CHECK_FOR_RUV_UPDATE_COMMAND "};
}  // namespace CheckForRUVUpdateCommand
namespace TriggerRUVUpdateCommand {
// Has the desktop client update itself.
inline constexpr Signal<void> TRIGGER_RUV_UPDATE_COMMAND{"TRIGGER_RUV_UPDATE_COMMAND"};
}  // namespace TriggerRUVUpdateCommand
namespace ReadUpdatesPreferenceCommand {
// Asks the updater which channels the user has switched off. The answer comes later, with
// ON_GET_PREFERENCES_COMPLETE.
inline constexpr Signal<void> READ_UPDATES_PREFERENCE{"READ_UPDATES_PREFERENCE"};
// Brings the updater's answer about the channels that the user has switched off. The run then goes
// on, or stops if the updater has failed.
inline constexpr Signal<const NotificationDataVO> ON_GET_PREFERENCES_COMPLETE{
    "onGetPreferencesComplete"};
}  // namespace ReadUpdatesPreferenceCommand
namespace PopulateUpdaterPrefs {
// Adds the channels of the installed products to the updater's preferences, where the user can
// switch them off. Sent in a run, after the list was shown.
inline constexpr Signal<void> POPULATE_UPDATER_PREFS{"populateUpdaterPrefsSignal"};
}  // namespace PopulateUpdaterPrefs
namespace ResolveAllProductsInTheListCommand {
inline constexpr OptionalSignal<const ResolveAllProductsOptions>
    RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND{"RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"};
}
namespace ResolveAllStandAlonePatchesCommand {
inline constexpr Signal<void> RESOLVE_ALL_STANDALONE_PATCHES_COMMAND{
    "RESOLVE_ALL_STANDALONE_PATCHES_COMMAND"};
}
namespace ResolveAndRefreshAllProductsCommand {
// Resolves all rows, and sends the list to the panel's window. This notification is never sent.
inline constexpr Signal<void> RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND{
    "RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND"};
}  // namespace ResolveAndRefreshAllProductsCommand
namespace ResolveInstallLanguageForProductSession {
inline constexpr Signal<const ResolveLanguageRequest>
    RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND{
        "RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND"};
// Finds out which versions of other products this row's version needs, such as shared components,
// and notes them in the row.
inline constexpr Signal<ProductSessionData> RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND{
    "RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND"};
}  // namespace ResolveInstallLanguageForProductSession

// --- The commands in sessions/ ---

namespace InitializeProductSessionCommand {
// Starts the install of the row's product. Don't send this yourself: call requestInstall(), which
// also stores who has asked for the install.
inline constexpr Signal<ProductSessionData> INIT_DOWNLOAD_WORKFLOW_COMMAND{
    "INIT_DOWNLOAD_WORKFLOW"};
// Starts the removal of the row's product. If the product is being updated, the removal begins when
// that has ended. For an older version that an install replaces, send
// INIT_OLDER_VERSION_UNINSTALL_WORKFLOW.
inline constexpr Signal<ProductSessionData> INIT_UNINSTALL_WORKFLOW_COMMAND{
    "INIT_UNINSTALL_WORKFLOW"};
// Removes an older version on behalf of the install that replaces it.
inline constexpr Signal<const OlderVersionUninstallRequest> INIT_OLDER_VERSION_UNINSTALL_WORKFLOW{
    "INIT_UNINSTALL_WORKFLOW", "AppUpdate"};
}  // namespace InitializeProductSessionCommand
namespace ProductSessionNativeDataHandler {
inline constexpr Signal<const NotificationDataVO> HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND{
    "HANDLE_PRODUCT_SESSION_NATIVE_DATA"};
}
namespace ProductSessionWorkflowManager {
// Does the work of the session's current state. Only `ProductSessionStateManager` sends this.
inline constexpr Signal<const SessionWorkflowRequest> EXECUTE_PRODUCT_SESSION_WORKFLOW_COMMAND{
    "EXECUTE_PRODUCT_SESSION_WORKFLOW"};
}  // namespace ProductSessionWorkflowManager
namespace ProductSessionStateManager {
inline constexpr Signal<const UpdateAfterInstallCompleteVo>
    APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND{"APPLY_UPDATES_COMPLETE_NOTIFICATION"};
// Closes the session that `GlobalDataProxy::pendingQuitSession` names. This notification is never
// sent.
inline constexpr Signal<void> QUIT_BUTTON_YES_NOTIFICATION_COMMAND{"QUIT_BUTTON_YES_NOTIFICATION"};
// Has the session's install go on from its current state.
inline constexpr Signal<SingleProductSession> EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND{
    "EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW"};
inline constexpr Signal<SingleProductSession> DOWNLOAD_COMPLETE_NOTIFICATION_COMMAND{
    "productDownloadCompleteSignal"};
// The instructions for the session's installer are ready. The session has the deployment lock
// already, and starts the installer at once.
inline constexpr Signal<SingleProductSession> MEDIA_INFORMATION_PARSED_NOTIFICATION_COMMAND{
    "MEDIA_INFORMATION_PARSED_NOTIFICATION"};
inline constexpr Signal<SingleProductSession> PRODUCT_CANCEL_CLICKED_COMMAND{
    "PRODUCT_CANCEL_CLICKED"};
// The session's product is installed, and the search for its updates has ended, even if it has
// failed. The session then installs the updates that were found.
inline constexpr Signal<SingleProductSession> CHECK_UPDATES_COMPLETE_NOTIFICATION_COMMAND{
    "CHECK_UPDATES_COMPLETE_NOTIFICATION"};
// The session's product is installed, and one older version that it replaces was removed, or
// couldn't be. The session then removes the next one. Also sent when there is no older version to
// remove.
inline constexpr Signal<SingleProductSession> OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION_COMMAND{
    "OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION"};
// The session's product is installed, and the older versions that it replaces were removed, or
// couldn't be. The session then looks for updates. Despite the notification's name, nothing is
// repaired.
inline constexpr Signal<SingleProductSession> INSTALL_REPAIR_COMPLETE_NOTIFICATION_COMMAND{
    "INSTALL_REPAIR_COMPLETE_NOTIFICATION"};
// Opens the web page about processes that are in the way of an install, since the user has clicked
// the link to it.
inline constexpr Signal<SingleProductSession> CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND{
    "CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND"};
// The preparation of a session's download has succeeded, and the download starts. The body is the
// interface layer's result.
inline constexpr Signal<const char> DLM_DOWNLOAD_PREPARED_NOTIFICATION_COMMAND{
    "DLM_DOWNLOAD_PREPARED_NOTIFICATION"};
// A session's download is extracted, or needs no extraction, and the install comes next. The body
// is the interface layer's result or, without an extraction, only the session's key.
inline constexpr Signal<const char> ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION_COMMAND{
    "ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION"};
// A session has got the deployment lock, which lets only one installer work at a time. The body is
// the interface layer's message about that, as XML.
inline constexpr Signal<const char> DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION_COMMAND{
    "DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION"};
// A session's install has succeeded. The body is the interface layer's result.
inline constexpr Signal<const char> INSTALL_COMPLETE_NOTIFICATION_COMMAND{
    "INSTALL_COMPLETE_NOTIFICATION"};
// The installer has removed something that was in the way of a session's install, such as a beta
// version. The install then goes on. Despite the name, a removal that the user has asked for
// doesn't end with this notification. The body is the interface layer's result.
inline constexpr Signal<const char> UNINSTALL_COMPLETE_NOTIFICATION_COMMAND{
    "UNINSTALL_COMPLETE_NOTIFICATION"};
// The interface layer has closed the native session of an install, of a removal, or of an update by
// "Setup". For any other update, UPDATE_SESSION_CLOSED_NOTIFICATION is sent instead. The body is
// the interface layer's result, as XML.
inline constexpr Signal<const char> SESSION_CLOSE_NOTIFICATION_COMMAND{
    "closeSessionCompleteSignal"};
}  // namespace ProductSessionStateManager
namespace ProductDownloadRelatedCommand {
// Has a newly opened session begin its install by the interface layer. Despite the name, nothing is
// validated.
inline constexpr Signal<SingleProductSession> VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND{
    "VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW"};
// A session's download makes progress, or is complete. The body is the interface layer's result,
// which gives the progress in bytes.
inline constexpr Signal<const char> DLM_PROGRESS_NOTIFICATION_COMMAND{"DLM_PROGRESS_NOTIFICATION"};
// Deletes a downloaded archive or disk image. This notification is never sent.
inline constexpr Signal<const DownloadAssetContainer> CLEAN_ASSET_FILE_COMMAND{"CLEAN_ASSET_FILE"};
inline constexpr Signal<const DownloadableFile> PREPARE_DOWNLOAD_WORKFLOW_COMMAND{
    "PREPARE_DOWNLOAD_WORKFLOW"};
inline constexpr Signal<const DownloadableFile> START_DOWNLOAD_WORKFLOW_COMMAND{
    "START_DOWNLOAD_WORKFLOW"};
// Continues the download of a file when its session tries again after an error. Despite the name,
// there is no Resume button.
inline constexpr Signal<const DownloadableFile> RESUME_BUTTON_NOTIFICATION_COMMAND{
    "RESUME_BUTTON_NOTIFICATION"};
}  // namespace ProductDownloadRelatedCommand
namespace ProductExtractionRelatedCommand {
inline constexpr Signal<const BaseDownloadAssetFile> ASSET_FILE_EXTRACT_START_NOTIFICATION_COMMAND{
    "ASSET_FILE_EXTRACT_START_NOTIFICATION"};
// Brings a report of the interface layer about the extraction of a session's download. Has an
// effect only when the extraction has succeeded. A failure comes with
// EXTRACTION_ERROR_NOTIFICATION_COMMAND.
inline constexpr Signal<const char> EXTRACTION_PROGRESS_NOTIFICATION_COMMAND{
    "EXTRACTION_PROGRESS_NOTIFICATION"};
}  // namespace ProductExtractionRelatedCommand
namespace ProductInstallationRelatedCommand {
// A session's installer makes progress, or has ended, with or without success. The body is the
// interface layer's result.
inline constexpr Signal<const char> INSTALL_PROGRESS_NOTIFICATION_COMMAND{
    "INSTALL_PROGRESS_NOTIFICATION"};
// Tells the installer that is working on this download to stop, and doesn't wait for that.
inline constexpr Signal<const DownloadAssetContainer> CANCEL_CURRENT_INSTALL_FILE_COMMAND{
    "CANCEL_CURRENT_INSTALL_FILE"};
// Reads from the session's unpacked medium what has to be installed, and then starts the installer.
inline constexpr Signal<SingleProductSession> FETCH_MEDIA_INFORMATION_COMMAND{
    "FETCH_MEDIA_INFORMATION"};
inline constexpr Signal<SingleProductSession> PARSE_MEDIA_INFORMATION_COMMAND{
    "PARSE_MEDIA_INFORMATION"};
inline constexpr Signal<SingleProductSession> GENERATE_DEPLOYMENT_FILE_NON_ZORB_COMMAND{
    "GENERATE_DEPLOYMENT_FILE_NON_ZORB"};
inline constexpr Signal<SingleProductSession> START_INSTALL_NOTIFICATION_COMMAND{
    "START_INSTALL_NOTIFICATION"};
inline constexpr Signal<SingleProductSession> RESUME_INSTALL_NOTIFICATION_COMMAND{
    "RESUME_INSTALL_NOTIFICATION"};
// The updates that follow an install are being downloaded. The body says how far that is.
inline constexpr Signal<const UpdateAfterInstallProgressVo>
    UPDATE_AFTER_INSTALL_DL_PROGRESS_COMMAND{"UPDATE_AFTER_INSTALL_DL_PROGRESS_NOTIFICATION"};
// The updates that follow an install are being installed. The body says how far that is.
inline constexpr Signal<const UpdateAfterInstallProgressVo>
    UPDATE_AFTER_INSTALL_IL_PROGRESS_COMMAND{"UPDATE_AFTER_INSTALL_IL_PROGRESS_NOTIFICATION"};
}  // namespace ProductInstallationRelatedCommand
namespace ZVProductSessionStateManager {
// Handles a message from "Setup". The body is its text.
inline constexpr Signal<const char> ZV_SETUP_MSG_HANDLER_COMMAND{"ZV_SETUP_MSG_HANDLER"};
inline constexpr Signal<SingleProductSession> EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND{
    "EXECUTE_ZV_PRODUCT_STATE_MACHINE"};
inline constexpr Signal<SingleProductSession> CANCEL_ZV_PRODUCT_OPERATION_COMMAND{
    "CANCEL_ZV_PRODUCT_OPERATION"};
inline constexpr Signal<SingleProductSession> CANCEL_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND{
    "CANCEL_ZV_PRODUCT_CONFLICTING_ERROR"};
inline constexpr Signal<SingleProductSession> RETRY_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND{
    "RETRY_ZV_PRODUCT_CONFLICTING_ERROR"};
inline constexpr Signal<SingleProductSession> ZV_NATIVE_SESSION_CLOSED_COMMAND{
    "ZV_NATIVE_SESSION_CLOSED"};
inline constexpr Signal<SingleProductSession> HANDLE_ERROR_RETRY_COMMAND{"HANDLE_ZV_ERROR_RETRY"};
}  // namespace ZVProductSessionStateManager

// --- The commands in ui/ ---

namespace RefreshProductsArrayListCommand {
inline constexpr OptionalSignal<const ProductListRefreshBody> REFRESH_PRODUCTS_ARRAY_LIST_COMMAND{
    "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"};
}
namespace ResetAllDataCommand {
inline constexpr Signal<void> RESET_ALL_DATA_COMMAND{"RESET_ALL_DATA_COMMAND"};
}
namespace ViewRelatedCommand {
// Sent when a full run begins, but has no effect.
inline constexpr Signal<void> INITIAL_VIEW_SHOW{"INITIAL_VIEW_SHOW"};
}  // namespace ViewRelatedCommand
namespace ProductSessionUIEventsHandler {
// Handles a click of the user in the panel's window, such as in the list or in a dialog.
inline constexpr Signal<const NotificationDataVO> HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND{
    "HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND"};
}  // namespace ProductSessionUIEventsHandler
namespace PopupManager {
// Shows a dialog, or queues it. The receiver takes the dialog over. Send this with showPopup() of
// ui/PopupBuilder.h.
inline constexpr Signal<std::unique_ptr<PopupVo>> SHOW_POPUP_DIALOG{"showPopupDialogSignal"};
// Has no effect. This notification is never sent.
inline constexpr Signal<void> HIDE_POPUP_DIALOG{"hidePopupDialogSignal"};
// Shows a dialog whose turn in the queue of dialogs has come.
inline constexpr Signal<PopupVo> SEND_POPUP_TO_UI{"sendPopupToUISignal"};
// Brings the user's answer to a dialog.
inline constexpr Signal<const NotificationDataVO> RECEIVE_POPUP_EVENT_FROM_UI{
    "receivePopupEventFromUISignal"};
// Ends all dialogs as if the user had refused them, since nobody can answer them any more.
inline constexpr Signal<void> FLUSH_POPUP_QUEUE{"flushPopupQueueSignal"};
}  // namespace PopupManager
namespace NetworkProxyRelatedCommand {
// The user has entered his name and password for the network proxy. The body is the host's message
// with them. The value of this constant is misleading: "PROXY_POP_UP_CANCEL_SIGNAL".
inline constexpr Signal<const NotificationDataVO> PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND{
    "PROXY_POP_UP_CANCEL_SIGNAL"};
// The user has refused to enter his name and password for the network proxy, so the sessions that
// wait for them are cancelled. The value of this constant is misleading:
// "PROXY_CREDENTIAL_CONTINUE_CLICKED".
inline constexpr Signal<const NotificationDataVO> PROXY_POP_UP_CANCEL_SIGNAL_COMMAND{
    "PROXY_CREDENTIAL_CONTINUE_CLICKED"};
}  // namespace NetworkProxyRelatedCommand
namespace DownloadErrorHandler {
// Stops the run since a download or the search for updates has failed. Shows the error, unless it
// is an updates run. The body is the interface layer's result, as XML. Without a body, the error
// has no details.
inline constexpr OptionalSignal<const char> DOWNLOAD_ERROR_HANDLER_CMD{"DOWNLOAD_ERROR_HANDLER"};
}  // namespace DownloadErrorHandler
namespace GlobalErrorHandler {
// Stops the run since something has failed. Shows the error, unless it is an updates run. The body
// is the interface layer's result, as XML. Without a body, the error has no details.
inline constexpr OptionalSignal<const char> HANDLE_GLOBAL_ERROR_NOTIFICATION{
    "GLOBAL_ERROR_HANDLER"};
}  // namespace GlobalErrorHandler
namespace GlobalErrorRetryHandler {
// The user wants to try again after an error of the whole panel. Continues the run that has stopped
// with the error. If no run has, shows the list in place of the error.
inline constexpr Signal<void> GLOBAL_ERROR_RETRY_HANDLER_CMD{"GLOBAL_ERROR_RETRY_HANDLER"};
}  // namespace GlobalErrorRetryHandler
namespace HandleProductErrorCommand {
// The panel itself has found an error in a product session, such as a damaged medium. The body is
// the error as XML, with the native session's key.
inline constexpr Signal<const char> HANDLE_ERROR_NOTIFICATION_COMMAND{"HANDLE_ERROR_NOTIFICATION"};
// A product session's download has failed. The body is the error as XML, with the native session's
// key.
inline constexpr Signal<const char> PRODUCT_DOWNLOAD_ERROR_COMMAND{"PRODUCT_DOWNLOAD_ERROR"};
// A product session's download couldn't be extracted. The body is the error as XML, with the native
// session's key.
inline constexpr Signal<const char> EXTRACTION_ERROR_NOTIFICATION_COMMAND{
    "EXTRACTION_ERROR_NOTIFICATION"};
// A product session's installer has failed, or waits because it has found processes in its way. The
// body is the error as XML, with the native session's key.
inline constexpr Signal<const char> PRODUCT_INSTALL_ERROR_HANDLE_COMMAND{
    "PRODUCT_INSTALL_ERROR_HANDLE"};
// The user has clicked "Retry" after an install by the interface layer has failed. The session goes
// on where it has stopped or, after a severe error, begins again. The body is the context of the
// install's row, such as "BBBB_1.0".
inline constexpr Signal<const char> PRODUCT_RETRY_BUTTON_CLICKED_COMMAND{
    "PRODUCT_RETRY_BUTTON_CLICKED"};
// Has no effect. This notification is never sent.
inline constexpr Signal<SingleProductSession> PRODUCT_ERROR_CANCEL_CLICKED_COMMAND{
    "PRODUCT_ERROR_CANCEL_CLICKED"};
// Meant to continue a session without a click of the user, after its download has failed because of
// the network. This notification is never sent, since no error has `errAutoRecoverableCategory`.
inline constexpr Signal<SingleProductSession> PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED_COMMAND{
    "PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED"};
// The installer has found running processes in the session's way, and has waited. The user was
// asked to close them, and has clicked "Continue", so the same installer goes on.
inline constexpr Signal<SingleProductSession> PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED_COMMAND{
    "PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED"};
// The installer has found running processes in the session's way. The user was asked to close them,
// and has clicked "Cancel", so the session is cancelled.
inline constexpr Signal<SingleProductSession> PRODUCT_CONFLICTING_CANCEL_CLICKED_COMMAND{
    "PRODUCT_CONFLICTING_CANCEL_CLICKED"};
// The user has entered his name and password for the network proxy, so the session's download can
// go on.
inline constexpr Signal<SingleProductSession> PRODUCT_PROXY_RETRY_BUTTON_CLICKED_COMMAND{
    "PRODUCT_PROXY_RETRY_BUTTON_CLICKED"};
// The user hasn't entered his name and password for the network proxy, so the session is cancelled.
inline constexpr Signal<SingleProductSession> PRODUCT_PROXY_ERROR_CANCEL_CLICKED_COMMAND{
    "PRODUCT_PROXY_ERROR_CANCEL_CLICKED"};
// The user has cancelled the install when he was warned before it. This notification is never sent.
inline constexpr Signal<SingleProductSession> PRE_INSTALL_WARNING_CANCEL_NOTIFICATION_COMMAND{
    "PRE_INSTALL_WARNING_CANCEL_NOTIFICATION"};
// The user goes on with the install though he was warned before it. This notification is never
// sent.
inline constexpr Signal<SingleProductSession> PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION_COMMAND{
    "PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION"};
}  // namespace HandleProductErrorCommand

// --- The commands in updates/ ---

namespace InitUpdateSessionCommand {
inline constexpr Signal<const UpdateStateMachineVo> INIT_UPDATE_SESSION{
    "initQZMUpdateSessionSignal"};
}
namespace UpdateSessionStateManager {
// Moves the update session on from its current state, until it has to wait for something.
inline constexpr Signal<UpdateSessionDataVo> EXECUTE_PRODUCT_UPDATE_STATE_MACHINE{
    "executeQZMUpdateWorkflowSignal"};
inline constexpr Signal<UpdateSessionDataVo> CONFLICTING_PROCESS_CHECK_SUCCESS_NOTIFICATION{
    "updateConflictingProcessCheckSuccessfulSignal"};
inline constexpr Signal<UpdateSessionDataVo> UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION{
    "updateSessionCancelSignal"};
inline constexpr Signal<UpdateSessionDataVo> DOWNLOAD_COMPLETE_NOTIFICATION{
    "updateDownloadCompleteSignal"};
inline constexpr Signal<UpdateSessionDataVo> UPDATE_SESSION_CLOSED_NOTIFICATION{
    "updateSessionClosedSignal"};
inline constexpr Signal<UpdateSessionDataVo> DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION{
    "updateDeployLockAcquiredSignal"};
inline constexpr Signal<UpdateSessionDataVo> INSTALL_COMPLETE_NOTIFICATION{
    "updateInstallCompleteSignal"};
inline constexpr Signal<UpdateSessionDataVo> DOWNLOAD_CANCELLED_NOTIFICATION{
    "updateDownloadCancelledSignal"};
// Opens the web page about processes that are in the way of an update, since the user has clicked
// the link to it.
inline constexpr Signal<UpdateSessionDataVo> UPDATE_SESSION_CONFLICTING_LINK_CLICK_NOTIFICATION{
    "updateConflictingProcessLinkClickSignal"};
}  // namespace UpdateSessionStateManager
namespace UpdateSessionStateWorker {
// Does the work of the update session's current state. Only `UpdateSessionStateManager` sends this.
inline constexpr Signal<UpdateSessionDataVo> EXECUTE_UPDATE_SESSION_STATE_WORKER{
    "executeUpdateSessionStateWorker"};
}  // namespace UpdateSessionStateWorker
namespace HandleUpdateSessionNativeData {
inline constexpr Signal<const NotificationDataVO> HANDLE_UPDATE_SESSION_NATIVE_DATA{
    "handleNativeDataForQZMUpdatesWorkflowSignal"};
}
namespace UpdateInstallCommands {
inline constexpr Signal<SingleUpdateSession> START_UPDATES_INSTALL{"startUpdatesInstallSignal"};
inline constexpr Signal<SingleUpdateSession> CANCEL_CURRENT_UPDATE_INSTALL{
    "cancelCurrentUpdateInstallSignal"};
inline constexpr Signal<SingleUpdateSession> ACQUIRE_DEPLOYMENT_LOCK{
    "acquireUpdateDeployLockSignal"};
inline constexpr Signal<SingleUpdateSession> RELEASE_DEPLOYMENT_LOCK{
    "releaseUpdateDeployLockSignal"};
inline constexpr Signal<SingleUpdateSession> CONTINUE_UPDATES_INSTALL{
    "continueUpdatesInstallSignal"};
inline constexpr Signal<UpdateSessionDataVo> HANDLE_UPDATE_INSTALL_PROGRESS{
    "handleUpdateInstallProgressSignal"};
inline constexpr Signal<UpdateSessionDataVo> HANDLE_UPDATE_INSTALL_ERROR{
    "handleUpdateInstallErrorSignal"};
}  // namespace UpdateInstallCommands
namespace UpdateDownloadCommands {
inline constexpr Signal<SingleUpdateSession> START_UPDATES_DOWNLOAD{"startUpdatesDownloadSignal"};
inline constexpr Signal<SingleUpdateSession> CANCEL_CURRENT_UPDATE_DOWNLOAD{
    "cancelCurrentUpdateDownloadSignal"};
inline constexpr Signal<UpdateSessionDataVo> HANDLE_UPDATE_DOWNLOAD_PROGRESS{
    "handleUpdateDownloadProgressSignal"};
inline constexpr Signal<UpdateSessionDataVo> HANDLE_UPDATE_DOWNLOAD_ERROR{
    "handleUpdateDownloadErrorSignal"};
}  // namespace UpdateDownloadCommands
namespace UpdateSessionMiscCommands {
inline constexpr Signal<SingleUpdateSession> ACQUIRE_ELEVATION_TO_UPDATE_SIGNAL{
    "acquireElevationToUpdateSignal"};
inline constexpr Signal<SingleUpdateSession> CLOSE_UPDATE_SESSION{"closeUpdateSessionSignal"};
// Has no effect. This notification is never sent.
inline constexpr Signal<void> UPDATE_QUIT_BUTTON_YES_NOTIFICATION{"updateQuitButtonYesSignal"};
// Starts all pending updates, of current and previous versions, since the user has clicked
// "updateAll" in the list. Gets administrator rights first. No dialog asks about all products
// together: each session asks its own questions.
inline constexpr Signal<void> UPDATE_ALL_NOTIFICATION{"updateAllSignal"};
// Cancels all updates that the interface layer installs, however they were started. Despite the
// name, updates by "Setup" and installs of newer versions go on.
inline constexpr Signal<void> CANCEL_UPDATE_ALL_NOTIFICATION{"cancelUpdateAllSignal"};
}  // namespace UpdateSessionMiscCommands
namespace UpdateErrorHandlingCommands {
// Something has failed in an update session. Its row shows the error, and the session waits until
// the user tries again or cancels it. The body is the error as XML, with the native session's key.
inline constexpr Signal<const char> HANDLE_UPDATE_ERROR_NOTIFICATION{"handleUpdateErrorSignal"};
inline constexpr Signal<SingleUpdateSession> HANDLE_UPDATE_ERROR_CANCEL_NOTIFICATION{
    "handleUpdateErrorCancelSignal"};
inline constexpr Signal<SingleUpdateSession> HANDLE_UPDATE_ERROR_RETRY_NOTIFICATION{
    "handleUpdateErrorRetrySignal"};
// Meant to continue an update session without a click of the user, after a download has failed
// because of the network. This notification is never sent, since no error has
// `errAutoRecoverableCategory`.
inline constexpr Signal<SingleUpdateSession> UPDATE_RETRY_BUTTON_SIMULATED_CLICK{
    "handleUpdateErrorAutoRetrySignal"};
inline constexpr Signal<SingleUpdateSession> PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED{
    "handleUpdateConflictingProcessRetrySignal"};
inline constexpr Signal<SingleUpdateSession> PRODUCT_CONFLICTING_CANCEL_BUTTON_CLICKED{
    "handleUpdateConflictingProcessCancelSignal"};
}  // namespace UpdateErrorHandlingCommands
namespace UpdateAllCommand {
// Without a body: begins an "update all" of the current versions.
//
// With a body: the user has clicked "Back" in the dialog about a product that can't be updated.
// Asks him again to confirm the "update all". If he wasn't asked before, the "update all" ends.
inline constexpr OptionalSignal<const BlockingInstallVO> HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND{
    "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND"};
inline constexpr Signal<void> HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND{
    "HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND"};
inline constexpr Signal<UpdateAllSessionData> HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND{
    "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND"};
inline constexpr Signal<UpdateAllSessionData> HANDLE_CONFLICTING_PROCESSES_VERIFIED_COMMAND{
    "HANDLE_CONFLICTING_PROCESSES_VERIFIED_COMMAND"};
inline constexpr Signal<UpdateAllSessionData> HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND{
    "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND"};
inline constexpr Signal<UpdateAllSessionData> HANDLE_CONFLICTING_PROCESSES_CANCELED_COMMAND{
    "HANDLE_CONFLICTING_PROCESSES_CANCELED_COMMAND"};
inline constexpr Signal<UpdateAllSessionData> HANDLE_UPDATE_ALL_ADV_OPTIONS_COMMAND{
    "HANDLE_UPDATE_ALL_ADV_OPTIONS_COMMAND"};
inline constexpr Signal<UpdateAllSessionData>
    UPDATE_ALL_CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND{
        "UPDATE_ALL_CONFLICTING_PROCESS_LINK_NOTIFICATION"};
}  // namespace UpdateAllCommand

// --- The commands in operations/ ---

namespace ProductUtilitiesCommand {
// Has the session go on. A warning before the install would come here, but there is none yet.
inline constexpr Signal<SingleProductSession> HANDLE_PRE_INSTALL_WARNING_COMMAND{
    "HANDLE_PRE_INSTALL_WARNING"};
// Gets administrator rights for the session, and waits for them: the user may be asked for his
// password. If he refuses, the session is cancelled.
inline constexpr Signal<SingleProductSession> ACQUIRE_ADMIN_ELEVATION_COMMAND{
    "ACQUIRE_ADMIN_ELEVATION"};
// Reads the product's manifest, which lists the files that the session has to download, and adds
// these to the session.
inline constexpr Signal<SingleProductSession> PARSE_MANIFEST_NOTIFICATION_COMMAND{
    "PARSE_MANIFEST_NOTIFICATION"};
// Reads the downloaded file that describes the session's package. If that fails, the session goes
// on all the same.
inline constexpr Signal<SingleProductSession> PARSE_PROXY_FILE_NOTIFICATION_COMMAND{
    "PARSE_PROXY_FILE_NOTIFICATION"};
inline constexpr Signal<SingleProductSession> ACQUIRE_DEPLOYMENT_LOCK_COMMAND{
    "ACQUIRE_DEPLOYMENT_LOCK"};
inline constexpr Signal<SingleProductSession> RELEASE_DEPLOYEMENT_LOCK_COMMAND{
    "RELEASE_DEPLOYEMENT_LOCK"};
// Has the interface layer close the session's native session, and doesn't wait.
// SESSION_CLOSE_NOTIFICATION_COMMAND comes when it is closed.
inline constexpr Signal<SingleProductSession> CLOSE_DLM_SESSION_NOTIFICATION_COMMAND{
    "CLOSE_DLM_SESSION_NOTIFICATION"};
// Shows the user the privacy notice, if he has to see it before the session's install. His answer
// comes with PII_SCREEN_CONTINUED_COMMAND or PII_SCREEN_CANCEL_COMMAND. Without a notice, the
// session goes on at once.
inline constexpr Signal<SingleProductSession> SHOW_PII_COMMAND{"SHOW_PII_COMMAND"};
// The user has accepted the privacy notice.
inline constexpr Signal<SingleProductSession> PII_SCREEN_CONTINUED_COMMAND{"PII_SCREEN_CONTINUED"};
// The user hasn't accepted the privacy notice, so the session is cancelled.
inline constexpr Signal<SingleProductSession> PII_SCREEN_CANCEL_COMMAND{
    "PII_SCREEN_CANCEL_COMMAND"};
// Asks the user, if necessary, whether the session's install may replace the installed version. His
// answer comes with a notification of its own, such as APP_UPDATE_CONFIRMED_COMMAND. Without a
// question, the session goes on at once.
inline constexpr Signal<SingleProductSession> CHECK_FOR_APP_UPDATE_PROMPT_COMMAND{
    "CHECK_FOR_APP_UPDATE"};
inline constexpr Signal<SingleProductSession> APP_UPDATE_CONFIRMED_COMMAND{"APP_UPDATE_CONFIRMED"};
inline constexpr Signal<SingleProductSession> APP_UPDATE_CANCELLED_COMMAND{"APP_UPDATE_CANCELLED"};
// Asks the user whether the session may install an older version although that undoes an installed
// patch. His answer comes with PREV_VERSION_CONFIRM_YES_COMMAND or PREV_VERSION_CONFIRM_NO_COMMAND.
// Without such a patch, the session goes on at once.
inline constexpr Signal<SingleProductSession> CHECK_FOR_PREV_VERSION_PROMPT_COMMAND{
    "CHECK_FOR_PREVIOUS_VERSION"};
// The user has agreed that the session installs an older version and so undoes an installed patch.
inline constexpr Signal<SingleProductSession> PREV_VERSION_CONFIRM_YES_COMMAND{
    "PREV_VERSION_CONFIRM_YES"};
// The user was asked whether the session may install an older version and so undo an installed
// patch. He has refused, so the session is cancelled.
inline constexpr Signal<SingleProductSession> PREV_VERSION_CONFIRM_NO_COMMAND{
    "PREV_VERSION_CONFIRM_NO"};
// Asks the user, if necessary, to confirm that the session installs a newer version. The dialog may
// also let him choose whether the install takes over the preferences of older versions, and whether
// it removes these versions. His answer comes with a notification of its own, such as
// CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED_COMMAND.
inline constexpr Signal<SingleProductSession>
    SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_COMMAND{
        "SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG"};
inline constexpr Signal<SingleProductSession> CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED_COMMAND{
    "CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED"};
inline constexpr Signal<SingleProductSession> CURRENT_VERSION_UPDATE_DIALOG_CANCELED_COMMAND{
    "CURRENT_VERSION_UPDATE_DIALOG_CANCELED"};
inline constexpr Signal<SingleProductSession> CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND{
    "CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND"};
// Asks the user whether the removal keeps his preferences of the product. His answer comes with
// UNINSTALL_KEEP_PREFS_COMMAND, UNINSTALL_REMOVE_PREFS_COMMAND or UNINSTALL_CANCEL_COMMAND.
inline constexpr Signal<SingleProductSession> UNINSTALL_SHOW_APP_PREF_DIALOG_COMMAND{
    "UNINSTALL_SHOW_APP_PREF_DIALOG"};
inline constexpr Signal<SingleProductSession> UNINSTALL_KEEP_PREFS_COMMAND{"UNINSTALL_KEEP_PREFS"};
inline constexpr Signal<SingleProductSession> UNINSTALL_REMOVE_PREFS_COMMAND{
    "UNINSTALL_REMOVE_PREFS"};
inline constexpr Signal<SingleProductSession> UNINSTALL_CANCEL_COMMAND{"UNINSTALL_CANCEL"};
// An asset's validation file was downloaded, and the asset itself comes next. Notes the file's
// path, so that the interface layer can check the asset's download with it. Despite the
// notification's name, nothing is parsed.
inline constexpr Signal<const DownloadAssetContainer> PARSE_VALIDATION_FILE_WORKFLOW_COMMAND{
    "PARSE_VALIDATION_FILE_WORKFLOW"};
inline constexpr Signal<const DownloadAssetContainer> CLEAN_EXTRACTED_MEDIA_FOLDER_COMMAND{
    "CLEAN_EXTRACTED_MEDIA_FOLDER"};
inline constexpr Signal<ProductSessionData> LAUNCH_APP_COMMAND{"LAUNCH_APP_COMMAND"};
inline constexpr Signal<ProductSessionData> PERFORM_PRE_INSTALL_ACTIONS_COMMAND{
    "PERFORM_PRE_INSTALL_ACTIONS"};
inline constexpr Signal<ProductSessionData> PERFORM_POST_INSTALL_ACTIONS_COMMAND{
    "PERFORM_POST_INSTALL_ACTIONS"};
// Tells the user in a dialog that a product can't be updated, since the installed version is too
// old for it. The sender doesn't wait, but has to keep the body until the user has clicked.
//
// The user can only give up this update, or go back to the earlier questions. If he gives it up, an
// "update all" goes on with its other products.
inline constexpr Signal<const BlockingInstallVO> SHOW_BLOCK_INSTALL_DIALOG_COMMAND{
    "SHOW_BLOCK_INSTALL_DIALOG_COMMAND"};
// The user has read that a product can't be updated, and has clicked "OK" or "Skip". Its session is
// cancelled. An "update all" goes on without the product.
inline constexpr Signal<const BlockingInstallVO> BLOCK_DIALOG_OK_CLICKED_COMMAND{
    "BLOCK_DIALOG_OK_CLICKED_COMMAND"};
// The user has read that a product can't be updated, and has clicked "Back". He is asked the
// earlier questions again. If an "update all" hadn't asked him anything before, it ends without
// updating any product.
inline constexpr Signal<const BlockingInstallVO> BLOCK_DIALOG_BACK_CLICKED_COMMAND{
    "BLOCK_DIALOG_BACK_CLICKED_COMMAND"};
// Brings the user's answer to the privacy notice, for the products that wait for it. This
// notification is never sent.
inline constexpr Signal<const WaitingProductsAnswer> SHOW_PII_COMMAND_RESPOSE{
    "SHOW_PII_COMMAND_RESPOSE"};
// The user wants installs to remove the versions that they replace. This notification is never
// sent.
inline constexpr Signal<void> APP_UPDATE_REMOVE_OLD_COMMAND{"APP_UPDATE_REMOVE_OLD"};
// The user wants installs to keep the versions that they replace. This notification is never sent.
inline constexpr Signal<void> APP_UPDATE_KEEP_OLD_COMMAND{"APP_UPDATE_KEEP_OLD"};
}  // namespace ProductUtilitiesCommand
namespace ProductSessionUninstallManager {
// A removal makes progress, or has ended. The body is the interface layer's result.
inline constexpr Signal<const char> HANDLE_UNINSTALL_PROGRESS_COMMAND{"HANDLE_UNINSTALL_PROGRESS"};
// Has the session's removal go on from its current step.
inline constexpr Signal<SingleProductSession> EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND{
    "EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW"};
inline constexpr Signal<SingleProductSession> HANDLE_RETRY_CLICKED_COMMAND{"HANDLE_RETRY_CLICKED"};
inline constexpr Signal<SingleProductSession> CONFLICTING_PROCESS_CHECK_SUCCESS_COMMAND{
    "USM_CONFLICTING_PROCESS_CHECK_SUCCESS"};
inline constexpr Signal<SingleProductSession> CONFLICTING_PROCESS_CHECK_CANCEL_COMMAND{
    "USM_CONFLICTING_PROCESS_CHECK_CANCEL"};
inline constexpr Signal<SingleProductSession> CONFLICTING_PROCESS_LINK_CLICK_COMMAND{
    "USM_CONFLICTING_PROCESS_LINK_CLICK"};
// Begins to close the session of a removal. Cancels the removal if it isn't finished.
//
// Before the installer starts, a dialog may ask the user to close processes. While that dialog is
// open, this notification is ignored, unless the user quits the client or signs out.
inline constexpr Signal<SingleProductSession> END_UNINSTALL_WORKFLOW_COMMAND{
    "END_UNINSTALL_WORKFLOW"};
inline constexpr Signal<SingleProductSession> UNINSTALL_DLM_SESSION_CLOSED_COMMAND{
    "UNINSTALL_DLM_SESSION_CLOSED_COMMAND"};
}  // namespace ProductSessionUninstallManager
namespace ConflictingProcessRelatedCommand {
// Looks for running processes in the way of an install, an update or a removal. Ends some of the
// maker's background processes without asking, and asks the user to close the others. The functions
// in sessions/ConflictRequest.h prepare the body, which names the notifications that bring the
// result.
inline constexpr Signal<ConflictingProcessVO> CHECK_FOR_CONFLICTING_PROCESS_COMMAND{
    "CHECK_FOR_CONFLICTING_PROCESS"};
}  // namespace ConflictingProcessRelatedCommand

}  // namespace velto::ProductsPanel::notifications
