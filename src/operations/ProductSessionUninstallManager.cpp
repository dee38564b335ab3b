#include "operations/ProductSessionUninstallManager.h"

#include <map>
#include <string>

#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "core/base/ManagerServices.h"
#include "operations/DeploymentEvents.h"
#include "operations/ProductSessionUninstallManagerDocuments.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "ui/WebLinks.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

ConflictAnswers conflictAnswers(SingleProductSession* session) {
  return {notifications::ProductSessionUninstallManager::CONFLICTING_PROCESS_CHECK_SUCCESS_COMMAND,
          notifications::ProductSessionUninstallManager::CONFLICTING_PROCESS_CHECK_CANCEL_COMMAND,
          notifications::ProductSessionUninstallManager::CONFLICTING_PROCESS_LINK_CLICK_COMMAND,
          session, session->number};
}

void acquireRights(SingleProductSession* session) {
  notify(notifications::ProductUtilitiesCommand::ACQUIRE_ADMIN_ELEVATION_COMMAND, session);
}

void checkForConflictingProcess(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  row->updateWaitingVo({.isCancelEnabled = false});
  ConflictingProcessVO& check = session->conflictingProcessData;
  check.appsToCheck.clear();
  row->populateConflictingDataForProductSession(ZV_UNINSTALL_WORKFLOW, check.appsToCheck);
  fillConflictRequest(check, row, ZV_UNINSTALL_WORKFLOW, conflictAnswers(session));
  check.dialogAnalyticsEvent->productSession = session;
  session->setDLMState(CHECKING_FOR_CONFLICTING_PROCESSES);
  notify(notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
         &check);
}

void acquireDeploymentLock(SingleProductSession* session) {
  session->uninstallStep = UninstallStep::WAIT_DEPLOYMENT_LOCK;
  if (!session->isOlderVersionUninstall) {
    std::map<std::string, std::string> attributes;
    if (session->getInstallerType() == DeploymentType::ZORB) {
      attributes = {{"VORQ_APPS_UNINSTALL_PREFERNCES_PVALUE",
                     session->keepUserPreferences ? "Retain" : "Remove"},
                    {"VORQ_APPS_UNINSTALL_PREFERNCES_SOURCE_PVALUE", "Dialog"}};
    }
    sendAnalyticsEvent("VORQ_APPS_UNINSTALL_START", session, attributes);
    session->enqueueInHeaderBar();
  }
  notify(notifications::ProductUtilitiesCommand::ACQUIRE_DEPLOYMENT_LOCK_COMMAND, session);
}

void fillDocuments(SingleProductSession* session) {
  QZMGlobalCommonUtils::watchDeployment(*session);
  if (session->isOtherPackage()) {
    addNonZorbUninstallInfo(*session);
  } else {
    addUninstallInfo(*session);
  }
}

void startNextDocument(SingleProductSession* session) {
  if (session->uninstallData.getUninstallXML(false).empty()) {
    session->uninstallStep = UninstallStep::FINISHED;
    notify(notifications::ProductSessionUninstallManager::END_UNINSTALL_WORKFLOW_COMMAND, session);
    return;
  }
  session->uninstallData.isRunning = true;
  notify(notifications::ProductInstallationRelatedCommand::START_INSTALL_NOTIFICATION_COMMAND,
         session);
  // The step changes only now: by the old one, the receiver of the notification has seen that this
  // is a removal.
  session->uninstallStep = UninstallStep::DOCUMENT_RUNNING;
}

// Has the installer go on. It has stopped because it found processes in its way.
void resumeDocument(SingleProductSession* session) {
  session->setErrorState(ProductSessionErrorState::NONE);
  if (!session->isOlderVersionUninstall) session->row()->updateWaitingDownloadVo();
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  session->uninstallData.isRunning = true;
  notify(notifications::ProductInstallationRelatedCommand::RESUME_INSTALL_NOTIFICATION_COMMAND,
         session);
}

template <void (*handle)(SingleProductSession*)>
void whileOpen(SingleProductSession* session) {
  if (findOpenSession(session) != nullptr) {
    handle(session);
  } else {
    PANEL_LOG(Warning, "ProductSessionUninstallManager",
              "NULL recieved in ProductSessionUninstallManager");
  }
}

}  // namespace

ProductSessionUninstallManager::ProductSessionUninstallManager() {
  using namespace notifications::ProductSessionUninstallManager;
  on(EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND, whileOpen<runStep>);
  on(HANDLE_RETRY_CLICKED_COMMAND, whileOpen<handleRetryClick>);
  on(CONFLICTING_PROCESS_CHECK_SUCCESS_COMMAND, whileOpen<handleConflictingProcessSuccess>);
  on(CONFLICTING_PROCESS_CHECK_CANCEL_COMMAND, whileOpen<handleUninstallCancel>);
  on(CONFLICTING_PROCESS_LINK_CLICK_COMMAND, whileOpen<handleConflictingLinkClick>);
  on(END_UNINSTALL_WORKFLOW_COMMAND, whileOpen<handleEndRequest>);
  on(UNINSTALL_DLM_SESSION_CLOSED_COMMAND, whileOpen<handleSessionClosed>);
  on(HANDLE_UNINSTALL_PROGRESS_COMMAND,
     [](const char* result) { handleProductUninstallProgress(result ? result : ""); });
}

void ProductSessionUninstallManager::runFrom(SingleProductSession* session, UninstallStep step) {
  session->uninstallStep = step;
  session->run();
}

void ProductSessionUninstallManager::runStep(SingleProductSession* session) {
  switch (session->uninstallStep) {
    case UninstallStep::ASK_FOR_ELEVATION:
      acquireRights(session);
      break;
    case UninstallStep::ELEVATION_GRANTED:
      if (session->getInstallerType() == DeploymentType::ZORB &&
          !session->row()->installedCodes.empty()) {
        notify(notifications::ProductUtilitiesCommand::UNINSTALL_SHOW_APP_PREF_DIALOG_COMMAND,
               session);
      } else {
        runFrom(session, UninstallStep::CHECK_CONFLICTING_PROCESSES);
      }
      break;
    case UninstallStep::CHECK_CONFLICTING_PROCESSES:
      checkForConflictingProcess(session);
      break;
    case UninstallStep::BEGIN:
      session->row()->updateWaitingDownloadVo({.isUninstall = true});
      acquireRights(session);
      break;
    case UninstallStep::WAIT_IN_QUEUE:
      acquireDeploymentLock(session);
      break;
    case UninstallStep::DEPLOYMENT_LOCK_ACQUIRED:
      session->forbidQuit();
      session->lastUninstallPercent = 0;
      if (!session->isOlderVersionUninstall) session->row()->updateUninstallingVo(0);
      fillDocuments(session);
      runFrom(session, UninstallStep::START_NEXT_DOCUMENT);
      break;
    case UninstallStep::START_NEXT_DOCUMENT:
      startNextDocument(session);
      break;
    case UninstallStep::DOCUMENT_RUNNING:
      resumeDocument(session);
      break;
    case UninstallStep::WAIT_DEPLOYMENT_LOCK:
    case UninstallStep::FINISHED:
    case UninstallStep::CANCELLED:
      break;
  }
}

void ProductSessionUninstallManager::waitInQueue(SingleProductSession* session) {
  session->uninstallStep = UninstallStep::WAIT_IN_QUEUE;
  session->row()->updateWaitingDownloadVo();
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &session->downloadJob);
}

void ProductSessionUninstallManager::handleConflictingProcessSuccess(
    SingleProductSession* session) {
  waitInQueue(session);
}

void ProductSessionUninstallManager::handleConflictingLinkClick(SingleProductSession* session) {
  sendConflictCheckEvent(session->conflictingProcessData, "LearnMore");
  openURL(managerServices().getLocalizedString("$$$/VORQ/AppsPanel/ConflictProcURL"));
}

}  // namespace velto::ProductsPanel
