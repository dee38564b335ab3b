/*
 * Connects the notifications about a session's side work with their handlers, and lets a session
 * go on once a question is answered. The constructor makes all the connections; pairs of answers
 * such as yes and no share one handler and differ only in a fixed flag. `resume` puts the session
 * into its next state and runs it.
 */
#include "operations/ProductUtilitiesCommand.h"

#include "core/base/StringToEnumContainer.h"
#include "sessions/SingleProductSession.h"

namespace velto::ProductsPanel {

// A handler's parameter tells what the sender has to pass along. Many take the session, but the
// validation file and the extracted folder go with a `DownloadAssetContainer`, launching and the
// install actions with a row, and the blocking dialog with its `BlockingInstallVO`.
ProductUtilitiesCommand::ProductUtilitiesCommand() {
  using namespace notifications::ProductUtilitiesCommand;
  on(HANDLE_PRE_INSTALL_WARNING_COMMAND, handlePreInstallWarning);
  on(ACQUIRE_ADMIN_ELEVATION_COMMAND, acquireAdminPriviledge);
  on(PARSE_MANIFEST_NOTIFICATION_COMMAND, parseProductManifest);
  on(PARSE_PROXY_FILE_NOTIFICATION_COMMAND, parseProductProxyFile);
  on(PARSE_VALIDATION_FILE_WORKFLOW_COMMAND, parseProductValidationFile);
  on(ACQUIRE_DEPLOYMENT_LOCK_COMMAND, acquireDeploymentLock);
  on(RELEASE_DEPLOYEMENT_LOCK_COMMAND, releaseDeploymentLock);
  on(CLOSE_DLM_SESSION_NOTIFICATION_COMMAND, closeDLMSession);
  on(CLEAN_EXTRACTED_MEDIA_FOLDER_COMMAND, cleanExtractedFolder);
  on(SHOW_PII_COMMAND, showPII);
  // The privacy notice was answered elsewhere. Each session that waits for an answer has a dialog
  // of its own.
  on(SHOW_PII_COMMAND_RESPOSE, [] {});
  on(CHECK_FOR_APP_UPDATE_PROMPT_COMMAND, checkForAppUpdatePrompt);
  on(APP_UPDATE_CONFIRMED_COMMAND, AppUpdateConfirmed);
  on(APP_UPDATE_CANCELLED_COMMAND, AppUpdateCancelled);
  on(CHECK_FOR_PREV_VERSION_PROMPT_COMMAND, showPrevVersionPrompt);
  // The flag means that the old version is kept, so removing passes `false`. These two carry no
  // session, since the answer is a general preference.
  on(APP_UPDATE_REMOVE_OLD_COMMAND, [] { updateAppUpdatePreference(false); });
  on(APP_UPDATE_KEEP_OLD_COMMAND, [] { updateAppUpdatePreference(true); });
  on(PREV_VERSION_CONFIRM_YES_COMMAND,
     [](SingleProductSession* session) { handlePrevVersionConfirmation(session, true); });
  on(PREV_VERSION_CONFIRM_NO_COMMAND,
     [](SingleProductSession* session) { handlePrevVersionConfirmation(session, false); });
  on(UNINSTALL_SHOW_APP_PREF_DIALOG_COMMAND, showAppPreferencesDialog);
  // Here too the flag means keeping, so mixing up the two lines would reverse the user's answer
  // about the preferences.
  on(UNINSTALL_KEEP_PREFS_COMMAND,
     [](SingleProductSession* session) { keepPreferences(session, true); });
  on(UNINSTALL_REMOVE_PREFS_COMMAND,
     [](SingleProductSession* session) { keepPreferences(session, false); });
  on(UNINSTALL_CANCEL_COMMAND, cancelUninstall);
  on(PII_SCREEN_CONTINUED_COMMAND,
     [](SingleProductSession* session) { piiResponse(session, true); });
  on(PII_SCREEN_CANCEL_COMMAND, [](SingleProductSession* session) { piiResponse(session, false); });
  on(LAUNCH_APP_COMMAND, launchApp);
  // One handler serves both moments: `false` stands for before the install and `true` for after
  // it.
  on(PERFORM_PRE_INSTALL_ACTIONS_COMMAND,
     [](ProductSessionData* row) { performInsallActions(row, false); });
  on(PERFORM_POST_INSTALL_ACTIONS_COMMAND,
     [](ProductSessionData* row) { performInsallActions(row, true); });
  on(SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_COMMAND,
     showCurrVersionUpdateConfirmationDialog);
  on(CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED_COMMAND, currVersionUpdateDialogConfirmed);
  on(CURRENT_VERSION_UPDATE_DIALOG_CANCELED_COMMAND, currVersionUpdateDialogCanceled);
  on(CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND, currVersionUpdateDialogAdvOptionsClicked);
  on(SHOW_BLOCK_INSTALL_DIALOG_COMMAND, showBlockingPopup);
  on(BLOCK_DIALOG_OK_CLICKED_COMMAND, blockingDialogOKClicked);
  on(BLOCK_DIALOG_BACK_CLICKED_COMMAND, blockingDialogBackClicked);
}

// The caller passes a state for both machines, and the one that doesn't fit `session->machine` is
// ignored. `session` must not be null.
void ProductUtilitiesCommand::resume(SingleProductSession* session, ProductSessionState state,
                                     ZVProductSessionState zvState) {
  if (session->machine == SessionMachine::ZV) {
    session->setZVProductState(zvState);
  } else {
    session->setDLMState(state);
  }
  // Has to come after the state was set, since the session goes on from there.
  session->run();
}

}  // namespace velto::ProductsPanel
