#include "sessions/ProductSessionStateManager.h"

#include <optional>
#include <type_traits>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "clients/JobDocument.h"
#include "core/base/ManagerServices.h"
#include "global/FeatureSwitches.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserPreferences.h"
#include "operations/DeploymentEvents.h"
#include "platform/Clock.h"
#include "sessions/ConflictRequest.h"
#include "sessions/DownloadAssets.h"
#include "sessions/ReferencedProducts.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/PanelView.h"
#include "ui/WebLinks.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductSessionStateManager";
// A pause in which the list can show that the row waits, before the download begins.
constexpr double kListPauseMs = 500;

// --- The session that an event is about ---

// Returns null for a session that has ended. Dialogs may be answered late, and updates may go on
// after their session has ended.
SingleProductSession* openSession(SingleProductSession* session) {
  if (findOpenSession(session) != nullptr) return session;
  PANEL_LOG(Error, kComponent, "invalid sess Proxy from the notification body");
  return nullptr;
}

SingleProductSession* sessionToResume(SingleProductSession* session) {
  if (findOpenSession(session) != nullptr) return session;
  PANEL_LOG(Info, kComponent, "invalid sess Proxy from the notification body");
  return nullptr;
}

SingleProductSession* sessionOfStep(SingleProductSession* session) {
  return findOpenSession(session);
}

SingleProductSession* sessionOfResult(const char* text) {
  if (text == nullptr || *text == '\0') {
    PANEL_LOG(Error, kComponent, "invalid data xml from the notification body");
    return nullptr;
  }
  const std::string key = QZMGlobalCommonUtils::getSessionKeyFromNativeAsyncXml(text);
  // For an asset that needs no extraction, the text is only the session's key.
  SingleProductSession* session =
      findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForSessId(key.empty() ? text
                                                                                         : key);
  if (session == nullptr && key.empty()) {
    PANEL_LOG(Error, kComponent, "Failed to get Session Id");
  } else if (session == nullptr) {
    PANEL_LOG(Error, kComponent, "invalid sess Proxy for the session id - %s", key.c_str());
  }
  return session;
}

SingleProductSession* sessionOfUpdates(const UpdateAfterInstallCompleteVo* updates) {
  return openSession(updates ? updates->session : nullptr);
}

// Whether the session hasn't begun to close. Results and answers may come too late.
bool isStillOpen(const SingleProductSession* session) {
  if (session == nullptr) return false;
  if (session->dlmState != CLOSING_QZM_SESSION_STATE) return true;
  PANEL_LOG(Info, kComponent,
            "Session is getting closed or has been closed. So, ignoring the installer return code");
  return false;
}

// Makes the handler of a notification. It finds the session that the notification is about, and
// calls `handle` if the session is still open. A result counts only in the state `awaiting`, since
// it may come twice.
template <typename Body, typename Handler>
auto handled(SingleProductSession* (*sessionOf)(Body*), Handler handle,
             std::optional<ProductSessionState> awaiting = {}) {
  return [sessionOf, handle, awaiting](Body* body) {
    SingleProductSession* session = sessionOf(body);
    if (!isStillOpen(session) || (awaiting && session->dlmState != *awaiting)) return;
    if constexpr (std::is_invocable_v<Handler, SingleProductSession*>) {
      handle(session);
    } else {
      handle(session, body);
    }
  };
}

// --- The way to the download ---

void waitForDownload(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  session->hidePreviousVersionProducts();
  session->showWaitingInList();
  platform::sleepMs(kListPauseMs);
  session->setDLMState(WAIT_DOWNLOAD_STATE);
  HandleReferenceAppsIfAny(session, row, InstallSequence::BEFORE);
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &session->downloadJob);
  HandleReferenceAppsIfAny(session, row, InstallSequence::AFTER);
  if (!session->request.isShownWaiting) {
    QZMGlobalCommonUtils::autoScrollProduct(row->viewContext);
  }
}

// Hides the offer to update everything, for good. A user who installs a current version has seen
// it.
void hideUpdateAllOffer() {
  YELMUtils::SharedText& isHidden =
      findProxy<GlobalSessionProxy>()->globalPreference.wasUpdateAllHidden;
  if (isHidden.get() == "1") return;
  isHidden.set("1");
  savePreferences();
}

void beginDownload(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  session->enqueueInHeaderBar();
  row->updateDownloadingVo(0, {.isCancelEnabled = false});
  sendAnalyticsEvent("VORQ_DL_START", session,
                     {{"VORQ_ZV_ZVFAILOVER", session->request.isFallback ? "Yes" : "No"}});
  if (row->shouldShowInCurrentSection() &&
      QZMGlobalCommonUtils::isCurrVersionUpdateWorkflowEnabled()) {
    hideUpdateAllOffer();
  }
  session->setDLMState(INIT_DOWNLOAD_STATE, ProductSessionErrorState::NONE);
}

// Returns the kind of files that is downloaded next. An asset may lack the other files.
ProductSessionWorkflow workflowAfter(const SingleProductSession& session) {
  const DownloadAssetContainer* asset = session.getCurrentAsset();
  if (asset == nullptr) return ASSET_HANDLING_WORKFLOW;
  switch (session.dlmWorkflow) {
    case MANIFEST_HANDLING_WORKFLOW:
      if (asset->getProxyFile() != nullptr) return PROXY_HANDLING_WORKFLOW;
      [[fallthrough]];
    case PROXY_HANDLING_WORKFLOW:
      if (!asset->getValidationFile()->getServerFilePath().empty()) {
        return VALIDATION_HANDLING_WORKFLOW;
      }
      [[fallthrough]];
    default:
      return ASSET_HANDLING_WORKFLOW;
  }
}

}  // namespace

ProductSessionStateManager::ProductSessionStateManager() {
  using namespace notifications::ProductSessionStateManager;
  on(EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND, handled(sessionToResume, resume));
  on(DLM_DOWNLOAD_PREPARED_NOTIFICATION_COMMAND,
     handled(sessionOfResult, handleDownloadPrepared, INIT_DOWNLOAD_STATE));
  on(DOWNLOAD_COMPLETE_NOTIFICATION_COMMAND,
     handled(openSession, handleDownloadComplete, FILE_DOWNLOADING_STATE));
  on(ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION_COMMAND,
     handled(sessionOfResult, handleExtractionComplete, DOWNLOAD_EXTRACT_STATE));
  on(DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION_COMMAND, handled(sessionOfResult, handleDeploymentLock));
  on(MEDIA_INFORMATION_PARSED_NOTIFICATION_COMMAND, handled(openSession, startNextRun));
  on(INSTALL_COMPLETE_NOTIFICATION_COMMAND,
     handled(sessionOfResult, executeInstallCompleteWork, PRODUCT_INSTALLING_STATE));
  on(PRODUCT_CANCEL_CLICKED_COMMAND, handled(openSession, cancel));
  on(UNINSTALL_COMPLETE_NOTIFICATION_COMMAND, handled(sessionOfResult, startNextRun));
  on(CHECK_UPDATES_COMPLETE_NOTIFICATION_COMMAND, handled(openSession, handleUpdatesChecked));
  on(APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND, handled(sessionOfUpdates, handleUpdatesApplied));
  on(OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION_COMMAND,
     handled(sessionOfStep, handleOlderVersionUninstalled));
  on(INSTALL_REPAIR_COMPLETE_NOTIFICATION_COMMAND, handled(sessionOfStep, handleRepairComplete));
  on(CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND, handled(openSession, openConflictHelp));
  on(QUIT_BUTTON_YES_NOTIFICATION_COMMAND, [] {
    SingleProductSession* session =
        SingleProductSession::find(findProxy<GlobalDataProxy>()->pendingQuitSession);
    if (isStillOpen(session)) closeCurrentSession(session);
  });
  // A closing session waits for this result, so it counts in any state.
  on(SESSION_CLOSE_NOTIFICATION_COMMAND, [](const char* result) {
    if (SingleProductSession* session = sessionOfResult(result)) {
      doWorkForSessionCloseNotification(session);
    }
  });
}

void ProductSessionStateManager::runDriver(SingleProductSession* session,
                                           const std::string& result) {
  const SessionWorkflowRequest request{session, result};
  notify(notifications::ProductSessionWorkflowManager::EXECUTE_PRODUCT_SESSION_WORKFLOW_COMMAND,
         &request);
}

// Has the session go on from its state: a question was answered, the user retries after an error,
// or the session's turn in the queue has come.
void ProductSessionStateManager::resume(SingleProductSession* session) {
  if (findProxy<ProductsSessionProxy>()->isQuittingAll) {
    PANEL_LOG(Info, kComponent, "workflow is getting close so, no need to execute workflow.");
    return;
  }
  switch (session->dlmState) {
    case CHECK_FOR_CONFLICTING_PROCESSES:
      if (!session->request.takeProcessCheck()) break;
      session->setDLMState(CHECKING_FOR_CONFLICTING_PROCESSES, ProductSessionErrorState::NONE);
      [[fallthrough]];
    case CHECKING_FOR_CONFLICTING_PROCESSES:
      session->setDLMState(PRE_DOWNLOAD_STATE, ProductSessionErrorState::NONE);
      [[fallthrough]];
    case PRE_DOWNLOAD_STATE:
      waitForDownload(session);
      return;
    case WAIT_DOWNLOAD_STATE:
      beginDownload(session);
      break;
    case PRE_EXTRACT_STATE:
      session->setDLMState(WAIT_EXTRACT_STATE);
      [[fallthrough]];
    case WAIT_EXTRACT_STATE:
      session->row()->updateExtractingVo(false);
      session->setDLMState(DOWNLOAD_EXTRACT_STATE, ProductSessionErrorState::NONE);
      break;
    default:
      break;
  }
  runDriver(session);
}

void ProductSessionStateManager::handleDownloadPrepared(SingleProductSession* session,
                                                        const char* text) {
  const std::string result = text;
  session->setDLMState(PARSE_DOWNLOAD_PREPARED_RESULT_STATE, ProductSessionErrorState::NONE);
  runDriver(session, result);
  session->setDLMState(START_DOWNLOAD_STATE, ProductSessionErrorState::NONE);
  runDriver(session, result);
  if (session->errorState != ProductSessionErrorState::NONE) return;
  session->startDownloadIntercept();
  session->setDLMState(FILE_DOWNLOADING_STATE);
}

void ProductSessionStateManager::handleDownloadComplete(SingleProductSession* session) {
  switch (session->dlmWorkflow) {
    case MANIFEST_HANDLING_WORKFLOW:
    case PROXY_HANDLING_WORKFLOW:
    case VALIDATION_HANDLING_WORKFLOW:
      session->setDLMState(POST_DOWNLOAD_ACTION_STATE);
      runDriver(session);
      if (session->dlmWorkflow == MANIFEST_HANDLING_WORKFLOW) session->moveToNextAssetContainer();
      session->setDLMState(workflowAfter(*session), INIT_DOWNLOAD_STATE,
                           ProductSessionErrorState::NONE);
      runDriver(session);
      break;
    case ASSET_HANDLING_WORKFLOW:
      sendAnalyticsEvent("VORQ_DL_END", session);
      session->setDLMState(PRE_EXTRACT_STATE);
      session->run();
      break;
    default:
      break;
  }
}

void ProductSessionStateManager::handleExtractionComplete(SingleProductSession* session,
                                                          const char* result) {
  sendAnalyticsEvent("VORQ_EXTRACT_END", session);
  if (const DownloadAssetContainer* asset = session->getCurrentAsset()) {
    asset->getAssetFile()->processExtractionCompleteNotificationData(result);
  }
  session->setDLMState(WAIT_INSTALL_STATE);
  runDriver(session);
}

void ProductSessionStateManager::handleDeploymentLock(SingleProductSession* session) {
  if (session->machine != SessionMachine::REMOVAL) {
    // The result may come twice, and mustn't wake a session that has failed since.
    if (session->dlmState != WAIT_INSTALL_STATE) return;
    sendAnalyticsEvent("VORQ_APPS_COUNT_QZM_INSTALLS", session);
    session->setDLMState(INIT_INSTALL_STATE);
    runDriver(session);
    return;
  }
  PANEL_LOG(Info, kComponent, "notifyForDeployementLockAcquire for Uninstall Workflow");
  if (session->uninstallStep != UninstallStep::WAIT_DEPLOYMENT_LOCK) return;
  session->uninstallStep = UninstallStep::DEPLOYMENT_LOCK_ACQUIRED;
  session->run();
}

void ProductSessionStateManager::startNextRun(SingleProductSession* session) {
  const bool isRemoval = !session->uninstallData.getUninstallXML(false).empty();
  if (session->dlmState == PRODUCT_UNINSTALLING_STATE) {
    QZMGlobalCommonUtils::settleVersionsInTheWay(*session);
  }
  session->setDLMState(isRemoval ? START_UNINSTALL_STATE : START_INSTALL_STATE);
  runDriver(session);
  if (session->errorState != ProductSessionErrorState::NONE) return;
  session->startDownloadIntercept();
  session->setDLMState(isRemoval ? PRODUCT_UNINSTALLING_STATE : PRODUCT_INSTALLING_STATE);
}

void ProductSessionStateManager::cancel(SingleProductSession* session) {
  if (session->dlmState == CHECKING_FOR_CONFLICTING_PROCESSES) {
    sendConflictCheckEvent(session->conflictingProcessData, "Cancel");
  }
  findProxy<GlobalDataProxy>()->pendingQuitSession = session->number;
  closeCurrentSession(session);
}

void ProductSessionStateManager::openConflictHelp(SingleProductSession* session) {
  const ConflictingProcessVO& check = session->conflictingProcessData;
  if (check.dialogAnalyticsEvent != nullptr) {
    check.dialogAnalyticsEvent->productSession = session;
    check.dialogAnalyticsEvent->conflictDialogAction = "LearnMore";
  }
  sendConflictCheckEvent(check, "LearnMore");
  openURL(managerServices().getLocalizedString("$$$/VORQ/AppsPanel/ConflictProcURL"));
}

}  // namespace velto::ProductsPanel
