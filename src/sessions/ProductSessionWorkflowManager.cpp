#include "sessions/ProductSessionWorkflowManager.h"

#include <string>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductUpdateSessionData.h"
#include "clients/Analytics.h"
#include "clients/JobDocument.h"
#include "global/GlobalSessionProxy.h"
#include "operations/DeploymentEvents.h"
#include "platform/Clock.h"
#include "sessions/ConflictRequest.h"
#include "sessions/DownloadAssets.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "updates/UpdateStateMachineVo.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductSessionWorkflowManager";
// A pause, so that the installer is told to stop before its native session is closed.
constexpr double kAbortPauseMs = 10;

ConflictAnswers conflictAnswers(SingleProductSession* session) {
  return {notifications::ProductSessionStateManager::EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
          notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND,
          notifications::ProductSessionStateManager::CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND,
          session, session->number};
}

// Reports that the product's files can't be used.
void reportCorruptMedia(SingleProductSession* session) {
  notify(notifications::HandleProductErrorCommand::HANDLE_ERROR_NOTIFICATION_COMMAND,
         errorDocument(session->sessionId(), "mediaCorrupt").c_str());
}

// The file of the current workflow, or null.
DownloadableFile* currentFile(const SingleProductSession& session) {
  if (session.dlmWorkflow == MANIFEST_HANDLING_WORKFLOW) return session.getManifest();
  const DownloadAssetContainer* asset = session.getCurrentAsset();
  if (asset == nullptr) return nullptr;
  switch (session.dlmWorkflow) {
    case PROXY_HANDLING_WORKFLOW:
      return asset->getProxyFile();
    case VALIDATION_HANDLING_WORKFLOW:
      return asset->getValidationFile();
    case ASSET_HANDLING_WORKFLOW:
      return asset->getAssetFile();
    default:
      return nullptr;
  }
}

// --- Up to the download ---

void showWaitingForRights(SingleProductSession* session, const std::string&) {
  if (session->request.isShownWaiting) return;
  session->row()->updateWaitingVo({.isCancelEnabled = false});
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void checkForConflictingProcesses(SingleProductSession* session, const std::string&) {
  ConflictingProcessVO& check = session->conflictingProcessData;
  check.appsToCheck.clear();
  session->row()->populateConflictingDataForProductSession(ZV_INSTALL_WORKFLOW, check.appsToCheck);
  session->calculateOlderVersionsToUninstall();
  for (const ProductSessionData* older : session->olderVersions) {
    older->populateConflictingDataForProductSession(ZV_UNINSTALL_WORKFLOW, check.appsToCheck);
  }
  fillConflictRequest(check, session->row(), ZV_INSTALL_WORKFLOW, conflictAnswers(session));
  check.dialogAnalyticsEvent->productSession = session;
  session->setDLMState(CHECKING_FOR_CONFLICTING_PROCESSES);
  notify(notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
         &check);
}

// --- Download ---

void sendFile(SingleProductSession* session, Signal<const DownloadableFile> signal) {
  if (const DownloadableFile* file = currentFile(*session)) {
    notify(signal, file);
  } else {
    reportCorruptMedia(session);
  }
}

void prepareDownload(SingleProductSession* session, const std::string&) {
  if (session->dlmWorkflow == MANIFEST_HANDLING_WORKFLOW) session->initializeManifestData();
  if (const DownloadableFile* file = currentFile(*session)) {
    session->currentServerFilePath = file->getServerFilePath();
  }
  sendFile(session,
           notifications::ProductDownloadRelatedCommand::PREPARE_DOWNLOAD_WORKFLOW_COMMAND);
}

void takePreparedDownload(SingleProductSession* session, const std::string& result) {
  if (DownloadableFile* file = currentFile(*session)) file->processPrepareDownloadResult(result);
}

void startDownload(SingleProductSession* session, const std::string&) {
  if (const DownloadableFile* file = currentFile(*session)) {
    notify(notifications::ProductDownloadRelatedCommand::START_DOWNLOAD_WORKFLOW_COMMAND, file);
  }
}

void resumeDownload(SingleProductSession* session, const std::string&) {
  sendFile(session,
           notifications::ProductDownloadRelatedCommand::RESUME_BUTTON_NOTIFICATION_COMMAND);
}

void extract(SingleProductSession* session, const std::string&) {
  const DownloadAssetContainer* asset = session->getCurrentAsset();
  if (asset == nullptr) return;
  notify(
      notifications::ProductExtractionRelatedCommand::ASSET_FILE_EXTRACT_START_NOTIFICATION_COMMAND,
      asset->getAssetFile());
}

void readDownloadedFile(SingleProductSession* session, const std::string&) {
  switch (session->dlmWorkflow) {
    case MANIFEST_HANDLING_WORKFLOW:
      notify(notifications::ProductUtilitiesCommand::PARSE_MANIFEST_NOTIFICATION_COMMAND, session);
      break;
    case PROXY_HANDLING_WORKFLOW:
      notify(notifications::ProductUtilitiesCommand::PARSE_PROXY_FILE_NOTIFICATION_COMMAND,
             session);
      break;
    case VALIDATION_HANDLING_WORKFLOW:
      notify(notifications::ProductUtilitiesCommand::PARSE_VALIDATION_FILE_WORKFLOW_COMMAND,
             session->getCurrentAsset());
      break;
    default:
      break;
  }
}

// --- Install ---

void showWaitingForLock(SingleProductSession* session, const std::string&) {
  session->row()->updateWaitingInstallingVo();
}

void prepareInstall(SingleProductSession* session, const std::string&) {
  QZMGlobalCommonUtils::watchDeployment(*session);
  session->installPercent = 0;  // an earlier try may have got further
  session->row()->updateInstallingVo(session->isUpdateExperienceMode() ? 35 : 42,
                                     {.isCancelEnabled = false});
  switch (session->getInstallerType()) {
    case DeploymentType::ZORB:
      notify(notifications::ProductInstallationRelatedCommand::FETCH_MEDIA_INFORMATION_COMMAND,
             session);
      break;
    case DeploymentType::MSI_PACKAGE:
    case DeploymentType::APPLE_PACKAGE:
    case DeploymentType::APPLICATION:
      notify(notifications::ProductInstallationRelatedCommand::
                 GENERATE_DEPLOYMENT_FILE_NON_ZORB_COMMAND,
             session);
      break;
    case DeploymentType::UNKNOWN:
    case DeploymentType::ZV_PACKAGE:
      notify(notifications::ProductUtilitiesCommand::RELEASE_DEPLOYEMENT_LOCK_COMMAND, session);
      reportCorruptMedia(session);
  }
}

void forbidQuit(SingleProductSession* session, const std::string&) {
  session->forbidQuit();
}

void allowQuit(SingleProductSession* session, const std::string&) {
  session->allowQuit();
}

void readInstallResult(SingleProductSession* session, const std::string& result) {
  const int exitCode = StringUtils::NativeStringToInt(JobReply(result).value("//exitCode"));
  session->setErrorState(exitCode == 0 ? ProductSessionErrorState::NONE
                                       : ProductSessionErrorState::FATAL);
  session->cleanExtractedFolders();
}

// --- After the install ---

void uninstallOlderVersions(SingleProductSession* session, const std::string&) {
  session->calculateOlderVersionsToUninstall();
  if (session->olderVersions.empty()) {
    notify(notifications::ProductSessionStateManager::
               OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION_COMMAND,
           session);
    return;
  }
  session->showOlderVersionsRemoval(70);
  session->uninstallNextOlderVersion();
}

void checkForUpdates(SingleProductSession* session, const std::string&) {
  findProxy<GlobalSessionProxy>()->startUpdatesRun({
      .completion =
          {notifications::ProductSessionStateManager::CHECK_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
           session},
      .skipStandAlonePatches = true,
      .workflowType = GlobalStateMachineVo::UPDATES_RUN,
  });
}

void applyUpdates(SingleProductSession* session, const std::string&) {
  constexpr auto& kCompleted =
      notifications::ProductSessionStateManager::APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND;
  ProductSessionData* row = session->row();
  QZMGlobalCommonUtils::resolveUpdatesForActiveSession(row);
  row->populateUninstallInfo();
  if (row->updateData.applicableUpdateCount > 0 && !session->isPreviousVersionInstall) {
    const UpdateStateMachineVo request{
        .productSessionData = row,
        .completionNotification = kCompleted,
        .productSession = session,
        .isAfterInstallUpdate = true,
        .installRequest = {.actionLists = session->request.actionLists,
                           .conflictingProcesses = session->conflictingProcessData}};
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
    return;
  }
  const UpdateAfterInstallCompleteVo nothingToDo{.session = session, .isDone = true};
  notify(kCompleted, &nothingToDo);
}

// What is done in a state: first `work`, then `signal` is sent with the session. Either may be
// missing. Without both, the state waits for an event.
struct Step {
  void (*work)(SingleProductSession* session, const std::string& result);
  Signal<SingleProductSession> signal{};
};

// The table of all states. The switch has no default, so that the compiler tells when a new state
// is missing.
Step stepOf(ProductSessionState state) {
  using namespace notifications::ProductInstallationRelatedCommand;
  using namespace notifications::ProductUtilitiesCommand;
  switch (state) {
    case SHOW_PII_STATE:
      return {nullptr, SHOW_PII_COMMAND};
    case CHECK_FOR_APP_UPDATE_PROMPT:
      return {nullptr, CHECK_FOR_APP_UPDATE_PROMPT_COMMAND};
    case CHECK_FOR_PREV_VERSION_PROMPT:
      return {nullptr, CHECK_FOR_PREV_VERSION_PROMPT_COMMAND};
    case SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE:
      return {nullptr, SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_COMMAND};
    case ACQUIRE_ADMIN_ELEVATION_STATE:
      return {showWaitingForRights, ACQUIRE_ADMIN_ELEVATION_COMMAND};
    case CHECK_FOR_CONFLICTING_PROCESSES:
      return {checkForConflictingProcesses};
    case INIT_DOWNLOAD_STATE:
      return {prepareDownload};
    case PARSE_DOWNLOAD_PREPARED_RESULT_STATE:
      return {takePreparedDownload};
    case START_DOWNLOAD_STATE:
      return {startDownload};
    case FILE_DOWNLOADING_STATE:
      return {resumeDownload};
    case DOWNLOAD_EXTRACT_STATE:
      return {extract};
    case POST_DOWNLOAD_ACTION_STATE:
      return {readDownloadedFile};
    case WAIT_INSTALL_STATE:
      return {showWaitingForLock, ACQUIRE_DEPLOYMENT_LOCK_COMMAND};
    case INIT_INSTALL_STATE:
      return {prepareInstall};
    case START_UNINSTALL_STATE:
      return {forbidQuit, START_INSTALL_NOTIFICATION_COMMAND};
    case START_INSTALL_STATE:
      return {allowQuit, START_INSTALL_NOTIFICATION_COMMAND};
    case PRODUCT_UNINSTALLING_STATE:
    case PRODUCT_INSTALLING_STATE:
      return {nullptr, RESUME_INSTALL_NOTIFICATION_COMMAND};
    case PRODUCT_INSTALL_COMPLETE_STATE:
      return {readInstallResult, RELEASE_DEPLOYEMENT_LOCK_COMMAND};
    case PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE:
      return {checkForUpdates};
    case PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE:
      return {applyUpdates};
    case UNINSTALL_OLD_VERSIONS_STATE:
      return {uninstallOlderVersions};
    case CLOSING_QZM_SESSION_STATE:
      return {nullptr, CLOSE_DLM_SESSION_NOTIFICATION_COMMAND};
    case STATE_DEFAULT:
    case SHOWING_PII_STATE:
    case SHOWING_APP_UPDATE_PROMPT:
    case SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG:
    case CHECKING_FOR_CONFLICTING_PROCESSES:
    case PRE_DOWNLOAD_STATE:
    case WAIT_DOWNLOAD_STATE:
    case DOWNLOAD_COMPLETE_STATE:
    case PRE_EXTRACT_STATE:
    case WAIT_EXTRACT_STATE:
    case WAIT_INSTALL_REPAIR_STATE:
    case PRODUCT_INSTALL_REPAIR_STATE:
    case CLOSE_QZM_SESSION_STATE:
    case PROCESSING_STATE:
      return {};
  }
  return {};  // no state has this number
}

// --- Cancelling ---

void abortInstallation(SingleProductSession* session) {
  notify(notifications::ProductInstallationRelatedCommand::CANCEL_CURRENT_INSTALL_FILE_COMMAND,
         session->getCurrentAsset());
  session->cleanExtractedFolders();
  platform::sleepMs(kAbortPauseMs);
}

// Ends the session's work. Every session ends this way, also after a success.
void handleCancelAction(SingleProductSession* session) {
  const Interruption stopped = interruptionOf(session->dlmState);
  if (stopped.event != nullptr && session->errorState == ProductSessionErrorState::NONE) {
    sendAnalyticsEvent(stopped.event, session);
  }
  if (stopped.isInstalling) abortInstallation(session);
  if (stopped.isShown) session->row()->updateDownloadCancellingStatus();
  session->setDLMState(CLOSING_QZM_SESSION_STATE);
  // The session's job may have its turn, or still wait for it. This notification removes it in both
  // cases.
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &session->downloadJob);
}

}  // namespace

ProductSessionWorkflowManager::ProductSessionWorkflowManager() {
  on(notifications::ProductSessionWorkflowManager::EXECUTE_PRODUCT_SESSION_WORKFLOW_COMMAND,
     &ProductSessionWorkflowManager::run);
}

void ProductSessionWorkflowManager::run(const SessionWorkflowRequest* request) {
  SingleProductSession* session = request ? findOpenSession(request->session) : nullptr;
  if (session == nullptr) {
    PANEL_LOG(Warning, kComponent, "invalid sess Proxy from the notification body");
    return;
  }
  if (session->userAction == SessionUserAction::CANCEL) {
    if (session->dlmState == CLOSING_QZM_SESSION_STATE) return;
    handleCancelAction(session);
  }
  if (session->userAction == SessionUserAction::WAIT) {
    PANEL_LOG(Detail, kComponent, "product session is in wait state for some user actions.");
    return;
  }
  const Step step = stepOf(session->dlmState);
  if (step.work != nullptr) step.work(session, request->nativeText);
  if (step.signal.name != nullptr) notify(step.signal, session);
}

}  // namespace velto::ProductsPanel
