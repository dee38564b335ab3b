/*
 * Checks which command answers to which notification name as the panel comes up, and what happens
 * when the machine's statistics cannot be read. Two tables pair command types with their names:
 * one for what the start-up registers, one for what the initialisation of the business layer adds.
 * The first test sends the two notifications in that order and looks up both tables after each, so
 * a name that is missing, held by the wrong type or registered too early shows. The second test
 * gives the statistics command three unusable replies and watches the error that it raises.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "catalog/FFCRelatedCommand.h"
#include "catalog/HandleAutoRefreshSignalCommand.h"
#include "catalog/IconsRelatedCommand.h"
#include "catalog/ResolveCommands.h"
#include "catalog/SelfUpdateCommands.h"
#include "catalog/UpdaterPreferenceCommands.h"
#include "core/workflow/ApplicationStartupCommand.h"
#include "core/workflow/BLDataHandlerCommand.h"
#include "core/workflow/ExecuteAppsPanelWorkflowCommand.h"
#include "core/workflow/InitializeComponentCommand.h"
#include "core/workflow/InputDownloadRequests.h"
#include "core/workflow/PreProcessAppletCommand.h"
#include "core/workflow/RelaunchWorkflowHandler.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "core/workflow/SessionNativeDataHandler.h"
#include "core/workflow/SessionRelatedEventCommand.h"
#include "core/workflow/StateManager.h"
#include "core/workflow/UpdatesRelatedCommand.h"
#include "core/workflow/WorkflowManager.h"
#include "global/HeaderBarManager.h"
#include "global/InstallationCompleteNotificationCommand.h"
#include "global/LoadPreferencesCommands.h"
#include "global/NotificationResultCommands.h"
#include "global/PrefSaveNotificationCommand.h"
#include "global/SendAnalyticsCommand.h"
#include "global/SendAvailableUpdatesNotificationCommand.h"
#include "global/ShowPreferencesCommand.h"
#include "global/UserSigninEventCommand.h"
#include "global/UserSignoutEventCommand.h"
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
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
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

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

// Tells whether the name leads to a command of the given type. As the type is a template argument,
// each instance is an ordinary function with the same signature, and a table can keep pointers to
// them side by side. The identity of the command is not compared: another object of the type, or
// of a class derived from it, counts as well.
template <typename Command>
bool answers(const char* name) {
  const FacadeWrapper* facade = FacadeWrapper::getInstance();
  // The order matters: a name that nobody registered ends here with false, before retrieveCommand
  // is asked for it. For a registered name the cast gives null when the command is of an unrelated
  // type, so a wrong owner yields false too, and the caller cannot tell the two cases apart.
  return facade->hasCommand(name) &&
         dynamic_cast<const Command*>(facade->retrieveCommand(name)) != nullptr;
}

// One row of a table: the check for one command type and the names that have to pass it. A command
// that serves several notifications needs a single row; StateManager, for example, has seven
// names.
struct Names {
  bool (*isAnswered)(const char* name);
  std::vector<const char*> names;
};

// What must be answered once the start-up has run, and still be answered after the business layer
// is initialised. INIT_BUSINESS_LAYER has to stand here and not in the second table, because the
// test sends that very notification to get the second table registered.
const Names kGlobalNames[] = {
    {answers<WorkflowManager>, {"EXECUTE_WORKFLOW_MANAGER"}},
    {answers<StateManager>,
     {"EXECUTE_WORKFLOW", "AVAILABLE_PRODUCTS_FETCHED", "PRODUCTS_INFO_PARSED", "ICONS_PREFETCHED",
      "RUV_UPDATE_CHECK_RESULT_COMMAND", "UPDATES_PREFERENCES_READ_COMPLETE",
      "AVAILABLE_UPDATES_FETCHED"}},
    {answers<BLDataHandlerCommand>, {"BL_DATAHANDLER"}},
    {answers<UserSigninEventCommand>, {"USER_SIGNIN_COMMAND", "FETCH_ACCESS_TOKEN"}},
    {answers<ExecuteAppsPanelWorkflowCommand>, {"START_APPS_PANEL_WORKFLOW_COMMAND"}},
    {answers<ResetAllDataCommand>, {"RESET_ALL_DATA_COMMAND"}},
    {answers<InitializeComponentCommand>, {"INIT_BUSINESS_LAYER"}},
    {answers<RelaunchWorkflowHandler>, {"HANDLE_RELAUNCH_WORKFLOW_COMMAND"}},
    {answers<UserSignoutEventCommand>, {"USER_SIGNOUT_COMMAND"}},
};

// What the initialisation of the business layer registers, and nothing before it. Each string goes
// to the facade exactly as written, so a change to the spelling or spacing of an entry makes the
// test ask for another name. A name that the start-up already gives to the same command belongs in
// the first table; here it would fail the check made before the initialisation.
const Names kBusinessNames[] = {
    {answers<ResolveAllProductsInTheListCommand>, {"RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"}},
    {answers<ResolveAllStandAlonePatchesCommand>, {"RESOLVE_ALL_STANDALONE_PATCHES_COMMAND"}},
    {answers<ResolveAndRefreshAllProductsCommand>, {"RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND"}},
    {answers<ResolveInstallLanguageForProductSession>,
     {"RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND",
      "RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND"}},
    {answers<RefreshProductsArrayListCommand>, {"REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"}},
    {answers<ProductsRelatedCommand>, {"RESOLVE_INSTALL_LANGUAGE"}},
    {answers<ViewRelatedCommand>, {"INITIAL_VIEW_SHOW"}},
    {answers<PopulateSystemInfoCommand>, {"POPULATE_SYSTEM_INFO"}},
    {answers<ParseInputDownloadRequestCommand>, {"PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND"}},
    {answers<LoadPreferencesForCurrentUserCommand>, {"LOAD_PREFERENCES_FOR_CURRENT"}},
    {answers<ShowPreferencesCommand>, {"SHOW_PREFERENCES"}},
    {answers<PrefSaveNotificationCommand>, {"PREF_SAVE_NOTIFICATION"}},
    {answers<PrefBrowseNotificationCommand>, {"PREFS_BROWSE_NOTIFICATION"}},
    {answers<PrefCancelNotificationCommand>, {"PREF_CANCEL_NOTIFICATION"}},
    {answers<SendAvailableUpdatesNotificationCommand>,
     {"SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND",
      "SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND", "SEND_UPDATE_COMPLETE_NOTIFICATION",
      "SEND_APP_UPATE_COMPLATE_NOTIFICATION"}},
    {answers<handleUpdateIgnoreEvent>, {"UPDATE_IGNORE_COMMAND", "NEWAPP_UPDATE_IGNORE_COMMAND"}},
    {answers<InstallationCompleteNotificationCommand>, {"INSTALLATION_COMPLETE_COMMAND"}},
    {answers<NetworkProxyRelatedCommand>,
     {"PROXY_POP_UP_CANCEL_SIGNAL", "PROXY_CREDENTIAL_CONTINUE_CLICKED"}},
    {answers<SendAnalyticsCommand>, {"SEND_ANALYTICS_COMMAND"}},
    {answers<FFCRelatedCommand>, {"FETCH_AVAILABLE_PRODUCTS", "PARSE_AVAILABLE_PRODUCTS"}},
    {answers<IconsRelatedCommand>,
     {"PREFETCH_PRODUCTS_ICONS", "ICONS_PREFETCH_RESULT", "INVALIDATE_ICONS_ETAG_COMMAND"}},
    {answers<SessionJobQueueCmds>,
     {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
      "sessionQueueJobCompleteSignal"}},
    {answers<SessionRelatedEventCommand>,
     {"sessionStartSignal", "sessionStopSignal", "sessionsQuitInitiateSignal",
      "sessionsCancelInitiateSignal", "CLOSE_ERROR_STATE_SESSIONS_CMD",
      "SIGN_OUT_COMPLETE_NOTIFICATION"}},
    {answers<PreProcessAppletCommand>, {"PREPROCESS_APPLET"}},
    {answers<SessionNativeDataHandler>, {"commonNativeDataHandleSignal"}},
    {answers<ProductSessionUIEventsHandler>, {"HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND"}},
    {answers<ProcessInputDownloadRequestsCommand>, {"PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"}},
    {answers<HandleAutoRefreshSignalCommand>,
     {"PeriodicRefresh", "vorq.apps.BL.checkAndTriggerAppsNotification",
      "TRIGGER_APPS_REFRESH_COMMAND"}},
    {answers<CheckForRUVUpdateCommand>, {"CHECK_FOR_RUV_UPDATE_COMMAND "}},
    {answers<PopulateUpdaterPrefs>, {"populateUpdaterPrefsSignal"}},
    {answers<TriggerRUVUpdateCommand>, {"TRIGGER_RUV_UPDATE_COMMAND"}},
    {answers<PopupManager>,
     {"showPopupDialogSignal", "hidePopupDialogSignal", "sendPopupToUISignal",
      "receivePopupEventFromUISignal", "flushPopupQueueSignal"}},
    {answers<HeaderBarManager>, {"selectedForHeaderBarSignal", "removeFromHeaderBarQueueSignal"}},
    {answers<InitializeProductSessionCommand>,
     {"INIT_DOWNLOAD_WORKFLOW", "INIT_UNINSTALL_WORKFLOW"}},
    {answers<ProductDownloadRelatedCommand>,
     {"VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW", "PREPARE_DOWNLOAD_WORKFLOW", "START_DOWNLOAD_WORKFLOW",
      "DLM_PROGRESS_NOTIFICATION", "CLEAN_ASSET_FILE", "RESUME_BUTTON_NOTIFICATION"}},
    {answers<ProductExtractionRelatedCommand>,
     {"ASSET_FILE_EXTRACT_START_NOTIFICATION", "EXTRACTION_PROGRESS_NOTIFICATION"}},
    {answers<ConflictingProcessRelatedCommand>, {"CHECK_FOR_CONFLICTING_PROCESS"}},
    {answers<ProductUtilitiesCommand>,
     {"HANDLE_PRE_INSTALL_WARNING",
      "ACQUIRE_ADMIN_ELEVATION",
      "PARSE_MANIFEST_NOTIFICATION",
      "PARSE_PROXY_FILE_NOTIFICATION",
      "PARSE_VALIDATION_FILE_WORKFLOW",
      "ACQUIRE_DEPLOYMENT_LOCK",
      "RELEASE_DEPLOYEMENT_LOCK",
      "CLOSE_DLM_SESSION_NOTIFICATION",
      "CLEAN_EXTRACTED_MEDIA_FOLDER",
      "CHECK_FOR_APP_UPDATE",
      "APP_UPDATE_CONFIRMED",
      "APP_UPDATE_CANCELLED",
      "CHECK_FOR_PREVIOUS_VERSION",
      "SHOW_PII_COMMAND",
      "SHOW_PII_COMMAND_RESPOSE",
      "APP_UPDATE_KEEP_OLD",
      "APP_UPDATE_REMOVE_OLD",
      "PREV_VERSION_CONFIRM_YES",
      "PREV_VERSION_CONFIRM_NO",
      "UNINSTALL_SHOW_APP_PREF_DIALOG",
      "UNINSTALL_KEEP_PREFS",
      "UNINSTALL_REMOVE_PREFS",
      "UNINSTALL_CANCEL",
      "PII_SCREEN_CONTINUED",
      "PII_SCREEN_CANCEL_COMMAND",
      "LAUNCH_APP_COMMAND",
      "PERFORM_PRE_INSTALL_ACTIONS",
      "PERFORM_POST_INSTALL_ACTIONS",
      "SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG",
      "CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED",
      "CURRENT_VERSION_UPDATE_DIALOG_CANCELED",
      "CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND",
      "SHOW_BLOCK_INSTALL_DIALOG_COMMAND",
      "BLOCK_DIALOG_OK_CLICKED_COMMAND",
      "BLOCK_DIALOG_BACK_CLICKED_COMMAND"}},
    {answers<ProductInstallationRelatedCommand>,
     {"FETCH_MEDIA_INFORMATION", "PARSE_MEDIA_INFORMATION", "START_INSTALL_NOTIFICATION",
      "INSTALL_PROGRESS_NOTIFICATION", "CANCEL_CURRENT_INSTALL_FILE",
      "GENERATE_DEPLOYMENT_FILE_NON_ZORB", "RESUME_INSTALL_NOTIFICATION",
      "UPDATE_AFTER_INSTALL_DL_PROGRESS_NOTIFICATION",
      "UPDATE_AFTER_INSTALL_IL_PROGRESS_NOTIFICATION"}},
    {answers<ProductSessionUninstallManager>,
     {"EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW", "END_UNINSTALL_WORKFLOW", "HANDLE_UNINSTALL_PROGRESS",
      "HANDLE_RETRY_CLICKED", "USM_CONFLICTING_PROCESS_CHECK_SUCCESS",
      "USM_CONFLICTING_PROCESS_CHECK_CANCEL", "USM_CONFLICTING_PROCESS_LINK_CLICK",
      "UNINSTALL_DLM_SESSION_CLOSED_COMMAND"}},
    {answers<ProductSessionStateManager>,
     {"EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW", "DLM_DOWNLOAD_PREPARED_NOTIFICATION",
      "productDownloadCompleteSignal", "ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION",
      "MEDIA_INFORMATION_PARSED_NOTIFICATION", "INSTALL_COMPLETE_NOTIFICATION",
      "DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION", "closeSessionCompleteSignal",
      "PRODUCT_CANCEL_CLICKED", "QUIT_BUTTON_YES_NOTIFICATION", "UNINSTALL_COMPLETE_NOTIFICATION",
      "CHECK_UPDATES_COMPLETE_NOTIFICATION", "APPLY_UPDATES_COMPLETE_NOTIFICATION",
      "OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION", "INSTALL_REPAIR_COMPLETE_NOTIFICATION",
      "CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND"}},
    {answers<ZVProductSessionStateManager>,
     {"EXECUTE_ZV_PRODUCT_STATE_MACHINE", "CANCEL_ZV_PRODUCT_OPERATION",
      "CANCEL_ZV_PRODUCT_CONFLICTING_ERROR", "RETRY_ZV_PRODUCT_CONFLICTING_ERROR",
      "ZV_SETUP_MSG_HANDLER", "ZV_NATIVE_SESSION_CLOSED", "HANDLE_ZV_ERROR_RETRY"}},
    {answers<HandleProductErrorCommand>,
     {"HANDLE_ERROR_NOTIFICATION", "PRODUCT_DOWNLOAD_ERROR", "PRODUCT_ERROR_CANCEL_CLICKED",
      "PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED", "PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED",
      "PRODUCT_CONFLICTING_CANCEL_CLICKED", "PRODUCT_RETRY_BUTTON_CLICKED",
      "EXTRACTION_ERROR_NOTIFICATION", "PRODUCT_INSTALL_ERROR_HANDLE",
      "PRODUCT_PROXY_RETRY_BUTTON_CLICKED", "PRODUCT_PROXY_ERROR_CANCEL_CLICKED",
      "PRE_INSTALL_WARNING_CANCEL_NOTIFICATION", "PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION"}},
    {answers<ProductSessionWorkflowManager>, {"EXECUTE_PRODUCT_SESSION_WORKFLOW"}},
    {answers<ProductSessionNativeDataHandler>, {"HANDLE_PRODUCT_SESSION_NATIVE_DATA"}},
    {answers<UpdatesRelatedCommand>,
     {"FETCH_AVAILABLE_UPDATES", "UPDATES_FETCH_RESULT", "PARSE_AVAILABLE_UPDATES"}},
    {answers<ReadUpdatesPreferenceCommand>,
     {"READ_UPDATES_PREFERENCE", "onGetPreferencesComplete"}},
    {answers<ReadGlobalPrefCommand>, {"READ_GLOBAL_PREF_COMMAND"}},
    {answers<GlobalErrorRetryHandler>, {"GLOBAL_ERROR_RETRY_HANDLER"}},
    {answers<GlobalErrorHandler>, {"GLOBAL_ERROR_HANDLER"}},
    {answers<DownloadErrorHandler>, {"DOWNLOAD_ERROR_HANDLER"}},
    {answers<UpdateSessionStateManager>,
     {"executeQZMUpdateWorkflowSignal", "updateConflictingProcessCheckSuccessfulSignal",
      "updateSessionCancelSignal", "updateDownloadCompleteSignal", "updateSessionClosedSignal",
      "updateDeployLockAcquiredSignal", "updateInstallCompleteSignal",
      "updateDownloadCancelledSignal", "updateConflictingProcessLinkClickSignal"}},
    {answers<UpdateSessionStateWorker>, {"executeUpdateSessionStateWorker"}},
    {answers<HandleUpdateSessionNativeData>, {"handleNativeDataForQZMUpdatesWorkflowSignal"}},
    {answers<InitUpdateSessionCommand>, {"initQZMUpdateSessionSignal"}},
    {answers<UpdateInstallCommands>,
     {"startUpdatesInstallSignal", "handleUpdateInstallProgressSignal",
      "cancelCurrentUpdateInstallSignal", "handleUpdateInstallErrorSignal",
      "acquireUpdateDeployLockSignal", "releaseUpdateDeployLockSignal",
      "continueUpdatesInstallSignal"}},
    {answers<UpdateDownloadCommands>,
     {"startUpdatesDownloadSignal", "handleUpdateDownloadProgressSignal",
      "cancelCurrentUpdateDownloadSignal", "handleUpdateDownloadErrorSignal"}},
    {answers<UpdateSessionMiscCommands>,
     {"acquireElevationToUpdateSignal", "closeUpdateSessionSignal", "updateQuitButtonYesSignal",
      "updateAllSignal", "cancelUpdateAllSignal"}},
    {answers<UpdateErrorHandlingCommands>,
     {"handleUpdateErrorSignal", "handleUpdateErrorCancelSignal", "handleUpdateErrorRetrySignal",
      "handleUpdateErrorAutoRetrySignal", "handleUpdateConflictingProcessRetrySignal",
      "handleUpdateConflictingProcessCancelSignal"}},
    {answers<UpdateAllCommand>,
     {"HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND", "HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND",
      "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND",
      "HANDLE_CONFLICTING_PROCESSES_VERIFIED_COMMAND",
      "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CANCELED_COMMAND",
      "HANDLE_CONFLICTING_PROCESSES_CANCELED_COMMAND", "HANDLE_UPDATE_ALL_ADV_OPTIONS_COMMAND",
      "UPDATE_ALL_CONFLICTING_PROCESS_LINK_NOTIFICATION"}},
};

// Holds a whole table against one expected answer. Taking the array by reference keeps its length
// in the type, so a longer table needs no change here. The two directions are not equally strict:
// true demands the right type under each name, while false is also met by a name that a command of
// some other type holds.
template <std::size_t count>
void expectAnswered(const Names (&table)[count], bool isExpected) {
  for (const auto& [isAnswered, names] : table) {
    // An EXPECT and not an ASSERT, so that one run lists all the names that are off. The type is
    // not printed; it has to be found in the table by the name.
    for (const char* name : names) EXPECT_EQ(isAnswered(name), isExpected) << name;
  }
}

// The second step builds on the first: INIT_BUSINESS_LAYER has a command to go to only once the
// start-up has registered InitializeComponentCommand. That is why one test runs both.
TEST(InitializeComponentCommandTest, EachNameReachesItsCommand) {
  test::Surroundings surroundings;
  ApplicationStartupCommand startup;
  // This command is registered by hand, while the names in the tables are left to the code under
  // test. The facade gets the address of a local object, so the notification has to go out while
  // that object lives.
  FacadeWrapper::getInstance()->registerCommand("APPLICATION_STARTUP", &startup);
  notify(notifications::ApplicationStartupCommand::APPLICATION_STARTUP);
  expectAnswered(kGlobalNames, true);
  // Without this check a start-up that registered everything at once would pass. It also shows
  // that the later success comes from the second notification.
  expectAnswered(kBusinessNames, false);

  // The reply has to be in place before the next notification, as that one leads to the request
  // for the statistics. The 8 comes out again in the last check.
  surroundings.host.answer("getSystemStatistics", "<result><system_ram>8</system_ram></result>");
  notify(notifications::InitializeComponentCommand::INIT_BUSINESS_LAYER);
  // Checked a second time, because the new registrations must join the old ones and not take over
  // their names.
  expectAnswered(kGlobalNames, true);
  expectAnswered(kBusinessNames, true);
  // The record reaches back to the start-up, so the list covers both steps. ElementsAre wants
  // exactly these three in this order; a second request for the statistics would fail here.
  EXPECT_THAT(surroundings.host.messageNames(),
              ElementsAre("LoadApplet", "startApplet", "getSystemStatistics"));
  // The proxy is looked up by type, as the test holds no reference to one. The value is the text
  // between the system_ram tags of the reply, compared as a string and not as a number.
  EXPECT_EQ(findProxy<GlobalDataProxy>()->systemInfo.systemRam, "8");
}

// Without the statistics nobody knows which products fit the machine.
TEST(PopulateSystemInfoCommandTest, AFailureIsAnErrorOfThePanel) {
  test::Panel panel;
  PopulateSystemInfoCommand command;
  std::string error;
  // Assigning to a std::string copies the text, so it can still be compared after the notification
  // and its body are gone.
  test::Command errorHandler(
      [&](const auto& notification) { error = test::bodyAs<const char>(notification); });
  // Just these two names are needed here, so the test does without the start-up and puts its own
  // recorder where GlobalErrorHandler would answer.
  FacadeWrapper::getInstance()->registerCommand("POPULATE_SYSTEM_INFO", &command);
  FacadeWrapper::getInstance()->registerCommand("GLOBAL_ERROR_HANDLER", &errorHandler);
  // Three kinds of unusable reply: one that reports a failure although it carries a value, one
  // that is not XML, and an empty one. The first shows that a reported failure outweighs the data
  // beside it.
  for (const std::string reply :
       {"<output><result>failed</result><system_ram>8</system_ram></output>", "no markup", ""}) {
    // A marker that none of the replies equals. An empty start value would not do: the last round
    // expects an empty error and would then pass even if the handler had never been called.
    error = "none";
    panel.host.answer("getSystemStatistics", reply);
    notify(notifications::PopulateSystemInfoCommand::POPULATE_SYSTEM_INFO);
    EXPECT_EQ(error, reply);
    // Nothing of a bad reply is kept, not even of the first one, whose system_ram could be read.
    EXPECT_EQ(panel.data.systemInfo.statisticsXml, "");
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
