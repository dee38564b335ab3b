#include "operations/ProductUtilitiesCommand.h"

#include "core/base/StringToEnumContainer.h"
#include "sessions/SingleProductSession.h"

namespace velto::ProductsPanel {

struct ProductUtilitiesCommand::Operation {
  const char* name;
  void (*run)(const INotification& notification);
};

const ProductUtilitiesCommand::Operation ProductUtilitiesCommand::kOperations[] = {
    {notifications::ProductUtilitiesCommand::HANDLE_PRE_INSTALL_WARNING_COMMAND,
     handlePreInstallWarning},
    {notifications::ProductUtilitiesCommand::ACQUIRE_ADMIN_ELEVATION_COMMAND,
     acquireAdminPriviledge},
    {notifications::ProductUtilitiesCommand::PARSE_MANIFEST_NOTIFICATION_COMMAND,
     parseProductManifest},
    {notifications::ProductUtilitiesCommand::PARSE_PROXY_FILE_NOTIFICATION_COMMAND,
     parseProductProxyFile},
    {notifications::ProductUtilitiesCommand::PARSE_VALIDATION_FILE_WORKFLOW_COMMAND,
     parseProductValidationFile},
    {notifications::ProductUtilitiesCommand::ACQUIRE_DEPLOYMENT_LOCK_COMMAND,
     acquireDeploymentLock},
    {notifications::ProductUtilitiesCommand::RELEASE_DEPLOYEMENT_LOCK_COMMAND,
     releaseDeploymentLock},
    {notifications::ProductUtilitiesCommand::CLOSE_DLM_SESSION_NOTIFICATION_COMMAND,
     closeDLMSession},
    {notifications::ProductUtilitiesCommand::CLEAN_EXTRACTED_MEDIA_FOLDER_COMMAND,
     cleanExtractedFolder},
    {notifications::ProductUtilitiesCommand::SHOW_PII_COMMAND, showPII},
    // The notice was answered elsewhere. The sessions that wait for it have their own dialogs.
    {notifications::ProductUtilitiesCommand::SHOW_PII_COMMAND_RESPOSE, [](const auto&) {}},
    {notifications::ProductUtilitiesCommand::CHECK_FOR_APP_UPDATE_PROMPT_COMMAND,
     checkForAppUpdatePrompt},
    {notifications::ProductUtilitiesCommand::APP_UPDATE_CONFIRMED_COMMAND, AppUpdateConfirmed},
    {notifications::ProductUtilitiesCommand::APP_UPDATE_CANCELLED_COMMAND, AppUpdateCancelled},
    {notifications::ProductUtilitiesCommand::CHECK_FOR_PREV_VERSION_PROMPT_COMMAND,
     showPrevVersionPrompt},
    {notifications::ProductUtilitiesCommand::APP_UPDATE_REMOVE_OLD_COMMAND,
     [](const auto&) { updateAppUpdatePreference(false); }},
    {notifications::ProductUtilitiesCommand::APP_UPDATE_KEEP_OLD_COMMAND,
     [](const auto&) { updateAppUpdatePreference(true); }},
    {notifications::ProductUtilitiesCommand::PREV_VERSION_CONFIRM_YES_COMMAND,
     [](const auto& notification) { handlePrevVersionConfirmation(notification, true); }},
    {notifications::ProductUtilitiesCommand::PREV_VERSION_CONFIRM_NO_COMMAND,
     [](const auto& notification) { handlePrevVersionConfirmation(notification, false); }},
    {notifications::ProductUtilitiesCommand::UNINSTALL_SHOW_APP_PREF_DIALOG_COMMAND,
     showAppPreferencesDialog},
    {notifications::ProductUtilitiesCommand::UNINSTALL_KEEP_PREFS_COMMAND,
     [](const auto& notification) { keepPreferences(notification, true); }},
    {notifications::ProductUtilitiesCommand::UNINSTALL_REMOVE_PREFS_COMMAND,
     [](const auto& notification) { keepPreferences(notification, false); }},
    {notifications::ProductUtilitiesCommand::UNINSTALL_CANCEL_COMMAND, cancelUninstall},
    {notifications::ProductUtilitiesCommand::PII_SCREEN_CONTINUED_COMMAND,
     [](const auto& notification) { piiResponse(notification, true); }},
    {notifications::ProductUtilitiesCommand::PII_SCREEN_CANCEL_COMMAND,
     [](const auto& notification) { piiResponse(notification, false); }},
    {notifications::ProductUtilitiesCommand::LAUNCH_APP_COMMAND, launchApp},
    {notifications::ProductUtilitiesCommand::PERFORM_PRE_INSTALL_ACTIONS_COMMAND,
     [](const auto& notification) { performInsallActions(notification, false); }},
    {notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND,
     [](const auto& notification) { performInsallActions(notification, true); }},
    {notifications::ProductUtilitiesCommand::
         SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_COMMAND,
     showCurrVersionUpdateConfirmationDialog},
    {notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED_COMMAND,
     currVersionUpdateDialogConfirmed},
    {notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_CANCELED_COMMAND,
     currVersionUpdateDialogCanceled},
    {notifications::ProductUtilitiesCommand::CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND,
     currVersionUpdateDialogAdvOptionsClicked},
    {notifications::ProductUtilitiesCommand::SHOW_BLOCK_INSTALL_DIALOG_COMMAND, showBlockingPopup},
    {notifications::ProductUtilitiesCommand::BLOCK_DIALOG_OK_CLICKED_COMMAND,
     blockingDialogOKClicked},
    {notifications::ProductUtilitiesCommand::BLOCK_DIALOG_BACK_CLICKED_COMMAND,
     blockingDialogBackClicked},
};

ProductUtilitiesCommand::ProductUtilitiesCommand() {
  addHandlers(kOperations);
}

void ProductUtilitiesCommand::execute(const INotification& notification) {
  if (const Operation* operation = findHandler(kOperations, notification)) {
    operation->run(notification);
  }
}

void ProductUtilitiesCommand::resume(SingleProductSession* session, ProductSessionState state,
                                     ZVProductSessionState zvState) {
  if (session->getInstallerType() == DeploymentType::ZV_PACKAGE) {
    session->setZVProductState(zvState);
    notify(notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
           session);
  } else {
    session->setDLMState(state);
    notify(notifications::ProductSessionStateManager::EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
           session);
  }
}

void ProductUtilitiesCommand::cancel(SingleProductSession* session) {
  notify(session->getInstallerType() == DeploymentType::ZV_PACKAGE
             ? notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND
             : notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND,
         session);
}

}  // namespace velto::ProductsPanel
