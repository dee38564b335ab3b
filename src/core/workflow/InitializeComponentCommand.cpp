#include "core/workflow/InitializeComponentCommand.h"

#include <initializer_list>
#include <string>

#include "catalog/FFCRelatedCommand.h"
#include "catalog/HandleAutoRefreshSignalCommand.h"
#include "catalog/IconsRelatedCommand.h"
#include "catalog/ResolveCommands.h"
#include "catalog/SelfUpdateCommands.h"
#include "catalog/UpdaterPreferenceCommands.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/workflow/InputDownloadRequests.h"
#include "core/workflow/PreProcessAppletCommand.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "core/workflow/SessionNativeDataHandler.h"
#include "core/workflow/SessionRelatedEventCommand.h"
#include "core/workflow/StateManager.h"
#include "core/workflow/UpdatesRelatedCommand.h"
#include "global/GlobalDataProxy.h"
#include "global/HeaderBarManager.h"
#include "global/InstallationCompleteNotificationCommand.h"
#include "global/LoadPreferencesCommands.h"
#include "global/NotificationResultCommands.h"
#include "global/PrefSaveNotificationCommand.h"
#include "global/SendAnalyticsCommand.h"
#include "global/SendAvailableUpdatesNotificationCommand.h"
#include "global/ShowPreferencesCommand.h"
#include "operations/ConflictingProcessRelatedCommand.h"
#include "operations/ProductSessionUninstallManager.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/InitializeProductSessionCommand.h"
#include "sessions/ProductDownloadRelatedCommand.h"
#include "sessions/ProductExtractionRelatedCommand.h"
#include "sessions/ProductInstallationRelatedCommand.h"
#include "sessions/ProductSessionNativeDataHandler.h"
#include "sessions/ProductSessionStateManager.h"
#include "sessions/ProductSessionWorkflowManager.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "ui/GlobalErrorCommands.h"
#include "ui/HandleProductErrorCommand.h"
#include "ui/NetworkProxyRelatedCommand.h"
#include "ui/PopupManager.h"
#include "ui/ProductSessionUIEventsHandler.h"
#include "ui/RefreshProductsArrayListCommand.h"
#include "ui/ResetAllDataCommand.h"
#include "updates/HandleUpdateSessionNativeData.h"
#include "updates/InitUpdateSessionCommand.h"
#include "updates/UpdateAllCommand.h"
#include "updates/UpdateDownloadCommands.h"
#include "updates/UpdateErrorHandlingCommands.h"
#include "updates/UpdateInstallCommands.h"
#include "updates/UpdateSessionMiscCommands.h"
#include "updates/UpdateSessionStateManager.h"
#include "updates/UpdateSessionStateWorker.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

template <typename Command>
std::unique_ptr<BaseCommand> make() {
  return std::make_unique<Command>();
}

struct Registration {
  std::unique_ptr<BaseCommand> (*make)();
  std::initializer_list<const char*> names;
};

constexpr Registration kCommands[] = {
    // The model and the view, preferences, notifications.
    {make<ResolveAllProductsInTheListCommand>,
     {notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND}},
    {make<ResolveAllStandAlonePatchesCommand>,
     {notifications::ResolveAllStandAlonePatchesCommand::RESOLVE_ALL_STANDALONE_PATCHES_COMMAND}},
    {make<ResolveAndRefreshAllProductsCommand>,
     {notifications::ResolveAndRefreshAllProductsCommand::
          RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND}},
    {make<ResolveInstallLanguageForProductSession>,
     {notifications::ResolveInstallLanguageForProductSession::
          RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
      notifications::ResolveInstallLanguageForProductSession::
          RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND}},
    {make<RefreshProductsArrayListCommand>,
     {notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND}},
    {make<ProductsRelatedCommand>,
     {notifications::ProductsRelatedCommand::RESOLVE_INSTALL_LANGUAGE}},
    {make<ViewRelatedCommand>, {notifications::ViewRelatedCommand::INITIAL_VIEW_SHOW}},
    {make<PopulateSystemInfoCommand>,
     {notifications::PopulateSystemInfoCommand::POPULATE_SYSTEM_INFO}},
    {make<ParseInputDownloadRequestCommand>,
     {notifications::ParseInputDownloadRequestCommand::PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND}},
    {make<LoadPreferencesForCurrentUserCommand>,
     {notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT}},
    {make<ShowPreferencesCommand>, {notifications::ShowPreferencesCommand::SHOW_PREFERENCES}},
    {make<PrefSaveNotificationCommand>,
     {notifications::PrefSaveNotificationCommand::PREF_SAVE_NOTIFICATION}},
    {make<PrefBrowseNotificationCommand>,
     {notifications::PrefBrowseNotificationCommand::PREFS_BROWSE_NOTIFICATION}},
    {make<PrefCancelNotificationCommand>,
     {notifications::PrefCancelNotificationCommand::PREF_CANCEL_NOTIFICATION}},
    {make<SendAvailableUpdatesNotificationCommand>,
     {notifications::SendAvailableUpdatesNotificationCommand::
          SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND,
      notifications::SendAvailableUpdatesNotificationCommand::
          SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND,
      notifications::SendAvailableUpdatesNotificationCommand::SEND_UPDATE_COMPLETE_NOTIFICATION,
      notifications::SendAvailableUpdatesNotificationCommand::
          SEND_APP_UPATE_COMPLATE_NOTIFICATION}},
    {make<handleUpdateIgnoreEvent>,
     {notifications::handleUpdateIgnoreEvent::UPDATE_IGNORE_COMMAND,
      notifications::handleUpdateIgnoreEvent::NEWAPP_UPDATE_IGNORE_COMMAND}},
    {make<InstallationCompleteNotificationCommand>,
     {notifications::InstallationCompleteNotificationCommand::INSTALLATION_COMPLETE_COMMAND}},
    {make<NetworkProxyRelatedCommand>,
     {notifications::NetworkProxyRelatedCommand::PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND,
      notifications::NetworkProxyRelatedCommand::PROXY_POP_UP_CANCEL_SIGNAL_COMMAND}},
    {make<SendAnalyticsCommand>, {notifications::SendAnalyticsCommand::SEND_ANALYTICS_COMMAND}},

    // The run, the sessions that are common to all, popups.
    {make<FFCRelatedCommand>,
     {notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND,
      notifications::FFCRelatedCommand::PARSE_AVAILABLE_PRODUCTS_COMMAND}},
    {make<IconsRelatedCommand>,
     {notifications::IconsRelatedCommand::PREFETCH_PRODUCTS_ICONS,
      notifications::IconsRelatedCommand::ICONS_PREFETCH_RESULT,
      notifications::IconsRelatedCommand::INVALIDATE_ICONS_ETAG_COMMAND}},
    {make<StateManager>,
     {notifications::StateManager::AVAILABLE_PRODUCTS_FETCHED,
      notifications::StateManager::PRODUCTS_INFO_PARSED,
      notifications::StateManager::ICONS_PREFETCHED,
      notifications::StateManager::RUV_UPDATE_CHECK_RESULT_COMMAND,
      notifications::StateManager::UPDATES_PREFERENCES_READ_COMPLETE,
      notifications::StateManager::AVAILABLE_UPDATES_FETCHED}},
    {make<SessionJobQueueCmds>,
     {notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE,
      notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE,
      notifications::SessionJobQueueCmds::SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION}},
    {make<SessionRelatedEventCommand>,
     {notifications::SessionRelatedEventCommand::SESSION_START_NOTIFICATION_CMD,
      notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD,
      notifications::SessionRelatedEventCommand::SESSIONS_QUIT_INITIATE_CMD,
      notifications::SessionRelatedEventCommand::SESSIONS_CANCEL_INITIATE_CMD,
      notifications::SessionRelatedEventCommand::CLOSE_ERROR_STATE_SESSIONS_CMD,
      notifications::SessionRelatedEventCommand::SIGN_OUT_COMPLETE_NOTIFICATION}},
    {make<PreProcessAppletCommand>, {notifications::PreProcessAppletCommand::PREPROCESS_APPLET}},
    {make<SessionNativeDataHandler>,
     {notifications::SessionNativeDataHandler::SESSION_NATIVE_DATA_HANDLER}},
    {make<ProductSessionUIEventsHandler>,
     {notifications::ProductSessionUIEventsHandler::HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND}},
    {make<ProcessInputDownloadRequestsCommand>,
     {notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND}},
    {make<HandleAutoRefreshSignalCommand>,
     {notifications::HandleAutoRefreshSignalCommand::PERIODIC_REFRESH_COMMAND_NAME_COMMAND,
      notifications::HandleAutoRefreshSignalCommand::CHECK_AND_TRIGGER_APPS_NOTIFICATION,
      notifications::HandleAutoRefreshSignalCommand::TRIGGER_APPS_REFRESH_COMMAND}},
    {make<CheckForRUVUpdateCommand>,
     {notifications::CheckForRUVUpdateCommand::CHECK_FOR_RUV_UPDATE_COMMAND}},
    {make<PopulateUpdaterPrefs>, {notifications::PopulateUpdaterPrefs::POPULATE_UPDATER_PREFS}},
    {make<TriggerRUVUpdateCommand>,
     {notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND}},
    {make<PopupManager>,
     {notifications::PopupManager::SHOW_POPUP_DIALOG,
      notifications::PopupManager::HIDE_POPUP_DIALOG, notifications::PopupManager::SEND_POPUP_TO_UI,
      notifications::PopupManager::RECEIVE_POPUP_EVENT_FROM_UI,
      notifications::PopupManager::FLUSH_POPUP_QUEUE}},
    {make<HeaderBarManager>,
     {notifications::HeaderBarManager::SELECTED_FOR_HEADER_BAR,
      notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE}},

    // Product sessions.
    {make<InitializeProductSessionCommand>,
     {notifications::InitializeProductSessionCommand::INIT_DOWNLOAD_WORKFLOW_COMMAND,
      notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND}},
    {make<ProductDownloadRelatedCommand>,
     {notifications::ProductDownloadRelatedCommand::VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
      notifications::ProductDownloadRelatedCommand::PREPARE_DOWNLOAD_WORKFLOW_COMMAND,
      notifications::ProductDownloadRelatedCommand::START_DOWNLOAD_WORKFLOW_COMMAND,
      notifications::ProductDownloadRelatedCommand::DLM_PROGRESS_NOTIFICATION_COMMAND,
      notifications::ProductDownloadRelatedCommand::CLEAN_ASSET_FILE_COMMAND,
      notifications::ProductDownloadRelatedCommand::RESUME_BUTTON_NOTIFICATION_COMMAND}},
    {make<ProductExtractionRelatedCommand>,
     {notifications::ProductExtractionRelatedCommand::ASSET_FILE_EXTRACT_START_NOTIFICATION_COMMAND,
      notifications::ProductExtractionRelatedCommand::EXTRACTION_PROGRESS_NOTIFICATION_COMMAND}},
    {make<ConflictingProcessRelatedCommand>,
     {notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND}},
    {make<ProductUtilitiesCommand>,
     {notifications::ProductUtilitiesCommand::HANDLE_PRE_INSTALL_WARNING_COMMAND,
      notifications::ProductUtilitiesCommand::ACQUIRE_ADMIN_ELEVATION_COMMAND,
      notifications::ProductUtilitiesCommand::PARSE_MANIFEST_NOTIFICATION_COMMAND,
      notifications::ProductUtilitiesCommand::PARSE_PROXY_FILE_NOTIFICATION_COMMAND,
      notifications::ProductUtilitiesCommand::PARSE_VALIDATION_FILE_WORKFLOW_COMMAND,
      notifications::ProductUtilitiesCommand::ACQUIRE_DEPLOYMENT_LOCK_COMMAND,
      notifications::ProductUtilitiesCommand::RELEASE_DEPLOYEMENT_LOCK_COMMAND,
      notifications::ProductUtilitiesCommand::CLOSE_DLM_SESSION_NOTIFICATION_COMMAND,
      notifications::ProductUtilitiesCommand::CLEAN_EXTRACTED_MEDIA_FOLDER_COMMAND,
      notifications::ProductUtilitiesCommand::CHECK_FOR_APP_UPDATE_PROMPT_COMMAND,
      notifications::ProductUtilitiesCommand::APP_UPDATE_CONFIRMED_COMMAND,
      notifications::ProductUtilitiesCommand::APP_UPDATE_CANCELLED_COMMAND,
      notifications::ProductUtilitiesCommand::CHECK_FOR_PREV_VERSION_PROMPT_COMMAND,
      notifications::ProductUtilitiesCommand::SHOW_PII_COMMAND,
      notifications::ProductUtilitiesCommand::SHOW_PII_COMMAND_RESPOSE,
      notifications::ProductUtilitiesCommand::APP_UPDATE_KEEP_OLD_COMMAND,
      notifications::ProductUtilitiesCommand::APP_UPDATE_REMOVE_OLD_COMMAND,
      notifications::ProductUtilitiesCommand::PREV_VERSION_CONFIRM_YES_COMMAND,
      notifications::ProductUtilitiesCommand::PREV_VERSION_CONFIRM_NO_COMMAND,
      notifications::ProductUtilitiesCommand::UNINSTALL_SHOW_APP_PREF_DIALOG_COMMAND,
      notifications::ProductUtilitiesCommand::UNINSTALL_KEEP_PREFS_COMMAND,
      notifications::ProductUtilitiesCommand::UNINSTALL_REMOVE_PREFS_COMMAND,
      notifications::ProductUtilitiesCommand::UNINSTALL_CANCEL_COMMAND,
      notifications::ProductUtilitiesCommand::PII_SCREEN_CONTINUED_COMMAND,
      notifications::ProductUtilitiesCommand::PII_SCREEN_CANCEL_COMMAND,
      notifications::ProductUtilitiesCommand::LAUNCH_APP_COMMAND,
      notifications::ProductUtilitiesCommand::PERFORM_PRE_INSTALL_ACTIONS_COMMAND,
      notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND,
      notifications::ProductUtilitiesCommand::
          SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_COMMAND,
      notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED_COMMAND,
      notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_CANCELED_COMMAND,
      notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND,
      notifications::ProductUtilitiesCommand::SHOW_BLOCK_INSTALL_DIALOG_COMMAND,
      notifications::ProductUtilitiesCommand::BLOCK_DIALOG_OK_CLICKED_COMMAND,
      notifications::ProductUtilitiesCommand::BLOCK_DIALOG_BACK_CLICKED_COMMAND}},
    {make<ProductInstallationRelatedCommand>,
     {notifications::ProductInstallationRelatedCommand::FETCH_MEDIA_INFORMATION_COMMAND,
      notifications::ProductInstallationRelatedCommand::PARSE_MEDIA_INFORMATION_COMMAND,
      notifications::ProductInstallationRelatedCommand::START_INSTALL_NOTIFICATION_COMMAND,
      notifications::ProductInstallationRelatedCommand::INSTALL_PROGRESS_NOTIFICATION_COMMAND,
      notifications::ProductInstallationRelatedCommand::CANCEL_CURRENT_INSTALL_FILE_COMMAND,
      notifications::ProductInstallationRelatedCommand::GENERATE_DEPLOYMENT_FILE_NON_ZORB_COMMAND,
      notifications::ProductInstallationRelatedCommand::RESUME_INSTALL_NOTIFICATION_COMMAND,
      notifications::ProductInstallationRelatedCommand::UPDATE_AFTER_INSTALL_DL_PROGRESS_COMMAND,
      notifications::ProductInstallationRelatedCommand::UPDATE_AFTER_INSTALL_IL_PROGRESS_COMMAND}},
    {make<ProductSessionUninstallManager>,
     {notifications::ProductSessionUninstallManager::EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND,
      notifications::ProductSessionUninstallManager::END_UNINSTALL_WORKFLOW_COMMAND,
      notifications::ProductSessionUninstallManager::HANDLE_UNINSTALL_PROGRESS_COMMAND,
      notifications::ProductSessionUninstallManager::HANDLE_RETRY_CLICKED_COMMAND,
      notifications::ProductSessionUninstallManager::CONFLICTING_PROCESS_CHECK_SUCCESS_COMMAND,
      notifications::ProductSessionUninstallManager::CONFLICTING_PROCESS_CHECK_CANCEL_COMMAND,
      notifications::ProductSessionUninstallManager::CONFLICTING_PROCESS_LINK_CLICK_COMMAND,
      notifications::ProductSessionUninstallManager::UNINSTALL_DLM_SESSION_CLOSED_COMMAND}},
    {make<ProductSessionStateManager>,
     {notifications::ProductSessionStateManager::EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
      notifications::ProductSessionStateManager::DLM_DOWNLOAD_PREPARED_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::DOWNLOAD_COMPLETE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::MEDIA_INFORMATION_PARSED_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::INSTALL_COMPLETE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::SESSION_CLOSE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND,
      notifications::ProductSessionStateManager::QUIT_BUTTON_YES_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::UNINSTALL_COMPLETE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::CHECK_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::
          OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::INSTALL_REPAIR_COMPLETE_NOTIFICATION_COMMAND,
      notifications::ProductSessionStateManager::CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND}},
    {make<ZVProductSessionStateManager>,
     {notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
      notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
      notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND,
      notifications::ZVProductSessionStateManager::RETRY_ZV_PRODUCT_CONFLICTING_ERROR_COMMAND,
      notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND,
      notifications::ZVProductSessionStateManager::ZV_NATIVE_SESSION_CLOSED_COMMAND,
      notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND}},
    {make<HandleProductErrorCommand>,
     {notifications::HandleProductErrorCommand::HANDLE_ERROR_NOTIFICATION_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_DOWNLOAD_ERROR_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_ERROR_CANCEL_CLICKED_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_CONFLICTING_CANCEL_CLICKED_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_CLICKED_COMMAND,
      notifications::HandleProductErrorCommand::EXTRACTION_ERROR_NOTIFICATION_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_INSTALL_ERROR_HANDLE_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_PROXY_RETRY_BUTTON_CLICKED_COMMAND,
      notifications::HandleProductErrorCommand::PRODUCT_PROXY_ERROR_CANCEL_CLICKED_COMMAND,
      notifications::HandleProductErrorCommand::PRE_INSTALL_WARNING_CANCEL_NOTIFICATION_COMMAND,
      notifications::HandleProductErrorCommand::
          PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION_COMMAND}},
    {make<ProductSessionWorkflowManager>,
     {notifications::ProductSessionWorkflowManager::EXECUTE_PRODUCT_SESSION_WORKFLOW_COMMAND}},
    {make<ProductSessionNativeDataHandler>,
     {notifications::ProductSessionNativeDataHandler::HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND}},

    // Update sessions.
    {make<UpdateSessionStateManager>,
     {notifications::UpdateSessionStateManager::EXECUTE_PRODUCT_UPDATE_STATE_MACHINE,
      notifications::UpdateSessionStateManager::CONFLICTING_PROCESS_CHECK_SUCCESS_NOTIFICATION,
      notifications::UpdateSessionStateManager::UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION,
      notifications::UpdateSessionStateManager::DOWNLOAD_COMPLETE_NOTIFICATION,
      notifications::UpdateSessionStateManager::UPDATE_SESSION_CLOSED_NOTIFICATION,
      notifications::UpdateSessionStateManager::DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION,
      notifications::UpdateSessionStateManager::INSTALL_COMPLETE_NOTIFICATION,
      notifications::UpdateSessionStateManager::DOWNLOAD_CANCELLED_NOTIFICATION,
      notifications::UpdateSessionStateManager::
          UPDATE_SESSION_CONFLICTING_LINK_CLICK_NOTIFICATION}},
    {make<UpdateSessionStateWorker>,
     {notifications::UpdateSessionStateWorker::EXECUTE_UPDATE_SESSION_STATE_WORKER}},
    {make<HandleUpdateSessionNativeData>,
     {notifications::HandleUpdateSessionNativeData::HANDLE_UPDATE_SESSION_NATIVE_DATA}},
    {make<InitUpdateSessionCommand>,
     {notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION}},
    {make<UpdateInstallCommands>,
     {notifications::UpdateInstallCommands::START_UPDATES_INSTALL,
      notifications::UpdateInstallCommands::HANDLE_UPDATE_INSTALL_PROGRESS,
      notifications::UpdateInstallCommands::CANCEL_CURRENT_UPDATE_INSTALL,
      notifications::UpdateInstallCommands::HANDLE_UPDATE_INSTALL_ERROR,
      notifications::UpdateInstallCommands::ACQUIRE_DEPLOYMENT_LOCK,
      notifications::UpdateInstallCommands::RELEASE_DEPLOYMENT_LOCK,
      notifications::UpdateInstallCommands::CONTINUE_UPDATES_INSTALL}},
    {make<UpdateDownloadCommands>,
     {notifications::UpdateDownloadCommands::START_UPDATES_DOWNLOAD,
      notifications::UpdateDownloadCommands::HANDLE_UPDATE_DOWNLOAD_PROGRESS,
      notifications::UpdateDownloadCommands::CANCEL_CURRENT_UPDATE_DOWNLOAD,
      notifications::UpdateDownloadCommands::HANDLE_UPDATE_DOWNLOAD_ERROR}},
    {make<UpdateSessionMiscCommands>,
     {notifications::UpdateSessionMiscCommands::ACQUIRE_ELEVATION_TO_UPDATE_SIGNAL,
      notifications::UpdateSessionMiscCommands::CLOSE_UPDATE_SESSION,
      notifications::UpdateSessionMiscCommands::UPDATE_QUIT_BUTTON_YES_NOTIFICATION,
      notifications::UpdateSessionMiscCommands::UPDATE_ALL_NOTIFICATION,
      notifications::UpdateSessionMiscCommands::CANCEL_UPDATE_ALL_NOTIFICATION}},
    {make<UpdateErrorHandlingCommands>,
     {notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_NOTIFICATION,
      notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_CANCEL_NOTIFICATION,
      notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_RETRY_NOTIFICATION,
      notifications::UpdateErrorHandlingCommands::UPDATE_RETRY_BUTTON_SIMULATED_CLICK,
      notifications::UpdateErrorHandlingCommands::PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED,
      notifications::UpdateErrorHandlingCommands::PRODUCT_CONFLICTING_CANCEL_BUTTON_CLICKED}},
    {make<UpdateAllCommand>,
     {notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND,
      notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND,
      notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND,
      notifications::UpdateAllCommand::HANDLE_CONFLICTING_PROCESSES_VERIFIED_COMMAND,
      notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND,
      notifications::UpdateAllCommand::HANDLE_CONFLICTING_PROCESSES_CANCELED_COMMAND,
      notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_ADV_OPTIONS_COMMAND,
      notifications::UpdateAllCommand::UPDATE_ALL_CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND}},

    // The updates and the preferences of all users.
    {make<UpdatesRelatedCommand>,
     {notifications::UpdatesRelatedCommand::FETCH_AVAILABLE_UPDATES,
      notifications::UpdatesRelatedCommand::UPDATES_FETCH_RESULT,
      notifications::UpdatesRelatedCommand::PARSE_AVAILABLE_UPDATES}},
    {make<ReadUpdatesPreferenceCommand>,
     {notifications::ReadUpdatesPreferenceCommand::READ_UPDATES_PREFERENCE,
      notifications::ReadUpdatesPreferenceCommand::ON_GET_PREFERENCES_COMPLETE}},
    {make<ReadGlobalPrefCommand>, {notifications::ReadGlobalPrefCommand::READ_GLOBAL_PREF_COMMAND}},

    // Errors of the panel.
    {make<GlobalErrorRetryHandler>,
     {notifications::GlobalErrorRetryHandler::GLOBAL_ERROR_RETRY_HANDLER_CMD}},
    {make<GlobalErrorHandler>,
     {notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION}},
    {make<DownloadErrorHandler>, {notifications::DownloadErrorHandler::DOWNLOAD_ERROR_HANDLER_CMD}},
};

}  // namespace

void InitializeComponentCommand::execute(const INotification&) {
  // An interface layer that fails to start shows in the first request.
  static_cast<void>(interfaceLayer().loadLayer());
  static_cast<void>(interfaceLayer().startApplet());
  FacadeWrapper* facade = FacadeWrapper::getInstance();
  for (const auto& [make, names] : kCommands) {
    ownedCommands.push_back(make());
    for (const char* name : names) facade->registerCommand(name, ownedCommands.back().get());
  }
  notify(notifications::PopulateSystemInfoCommand::POPULATE_SYSTEM_INFO);
}

void PopulateSystemInfoCommand::execute(const INotification&) {
  const std::string reply =
      interfaceLayer().sendMessageSync("getSystemStatistics", JobDocument().text());
  JobReply statistics(reply);
  if (statistics.isXml() && !statistics.isError()) {
    findProxy<GlobalDataProxy>()->systemInfo.populateSystemInfo(statistics.document());
    return;
  }
  PANEL_LOG(Error, "PopulateSystemInfoCommand",
            "Failed to get the system info on the current platform");
  notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION, reply.c_str());
}

}  // namespace velto::ProductsPanel
