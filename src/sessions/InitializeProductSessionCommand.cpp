#include "sessions/InitializeProductSessionCommand.h"

#include <string>
#include <utility>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "clients/JobDocument.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "pimdb/PIMDBInterface.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVBuilds.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/RowActions.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "InitializeProductSessionCommand";

bool isClosing() {
  const bool isClosing = findProxy<ProductsSessionProxy>()->isQuittingAll ||
                         findProxy<GlobalDataProxy>()->isAppClosing;
  if (isClosing) {
    PANEL_LOG(Info, kComponent, "Workflow is getting closed. So, no need to init the workflow");
  }
  return isClosing;
}

// --- Installs ---

// The request may have come for the sake of what follows the install.
void refuseInstall(ProductSessionData* row) {
  const bool isInstalled = row->isInstalled || row->isInstalledInSession;
  PANEL_LOG(Warning, kComponent,
            "Product is either already installed or product workflow is already going on %s ",
            row->baseProduct->displayName.c_str());
  if (!isInstalled) return;
  if (isProductInstallMode()) row->updateInstallationCompleteVo(!row->launchPath.empty(), true);
  if (row->requestSource.empty()) return;
  PANEL_LOG(Info, kComponent,
            "Product is already installed. Executing Post Install actionList id = %s",
            row->requestSource.c_str());
  notify(notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND, row);
}

void reportNoBuild(ProductSessionData* row) {
  constexpr char kNoBuild[] = "209";
  ErrorUtilsClass::showGlobalError(kNoBuild);
  ETSInfoVO event;
  event.eventName = "VORQ_ERROR";
  event.errorType = "InstallationError";
  event.errorCode = kNoBuild;
  event.productSessionData = row;
  sendAnalyticsEvent(event);
}

std::unique_ptr<SingleProductSession> makeInstall(ProductSessionData* row) {
  row->isWorkflowActive = true;
  row->productMode = ProductMode::INSTALL;
  row->isInstalledInSession = false;
  auto session = std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW);
  session->resetDLMSession();
  if (!row->isEOLProduct()) session->isPreviousVersionInstall = row->isOfferedAsPreviousVersion;
  session->isOlderVersionUninstall = row->isProdanAppUpdate();
  // An "update all" has looked for them already.
  if (row->isPartOfUpdateAll && !row->conflictingProcesses.conflictsByApp.empty()) {
    session->conflictingProcessData = row->conflictingProcesses;
  }
  row->conflictingProcesses.reset();
  return session;
}

// A beta version that is in the way of one product.
bool handleBetaInstalledVersions(SingleProductSession* session) {
  const BaseProduct& product = *session->row()->baseProduct;
  if (product.sapCode != "TRVN" || product.removeConflicts) return false;
  const std::vector<std::string> codes = ProductsAppConfiguration::betaVersionVeltoCodes;
  for (const std::string& code : codes) {
    if (!QZMGlobalCommonUtils::isProdInstalled(code)) continue;
    PANEL_LOG(Warning, kComponent, "Beta version is installed on the machine for morvish - %s",
              code.c_str());
    notify(notifications::HandleProductErrorCommand::HANDLE_ERROR_NOTIFICATION_COMMAND,
           errorDocument(session->sessionId(), "betaVersionInstalled").c_str());
    return true;
  }
  return false;
}

// --- Removals ---

// An install may wait for the end of the removal, which will not begin.
void refuseUninstall(ProductSessionData* row, const OlderVersionUninstallRequest* request) {
  row->isOlderVersionUninstall = false;
  if (request != nullptr) tellParentSession(request->parentSessionId);
}

// A failed workflow of the product gives way; another one is left alone.
void handleBusyProduct(ProductSessionData* row, SingleProductSession* running) {
  PANEL_LOG(Warning, kComponent, "Productworkflow is already going on or cannot be uninstalled %s ",
            row->baseProduct->displayName.c_str());
  if (running == nullptr || running->errorState == ProductSessionErrorState::NONE) return;
  if (row->isUninstallStarted) {
    notify(row->isZVProduct()
               ? notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND
               : notifications::ProductSessionUninstallManager::HANDLE_RETRY_CLICKED_COMMAND,
           running);
    return;
  }
  if (!row->isZVProduct()) return;
  // The removal begins when the failed session has closed.
  const BaseProduct& product = *row->baseProduct;
  QZMInputParams request;
  request.sapCode = product.sapCode;
  request.productVersion = product.version;
  request.action = "Uninstall";
  findProxy<GlobalSessionProxy>()->globalSessionData.inputDownloadRequests.push_back(request);
  if (PIMDBInterface(DB_READ_ONLY)
          .isProductInstalledInLanguage(product.sapCode, product.version, product.platformId, "")) {
    notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
           running);
  }
}

// False while another patch of the product is being installed.
bool endFailedPatchUpdate(const ProductSessionData* row) {
  SingleProductSession* patch =
      row->isZVProduct() ? productsContainer().getZVProductPatchUpdateSession(row) : nullptr;
  if (patch == nullptr) return true;
  if (patch->errorState == ProductSessionErrorState::NONE) {
    PANEL_LOG(Info, kComponent, "Ignoring uninstall command as product is getting updated!");
    return false;
  }
  PANEL_LOG(Info, kComponent,
            "Canceling the patch version in error state before starting uninstall!");
  notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND, patch);
  return true;
}

std::unique_ptr<SingleProductSession> makeUninstall(ProductSessionData* row,
                                                    const OlderVersionUninstallRequest* request) {
  if (request == nullptr) row->isWorkflowActive = true;
  row->isUninstallStarted = true;
  auto session = std::make_unique<SingleProductSession>(row, ZV_UNINSTALL_WORKFLOW);
  if (request != nullptr) {
    session->notifyParentSession = request->notifyParentSession;
    session->parentSessionId = request->parentSessionId;
    session->keepUserPreferences = true;
  }
  session->resetDLMSession();
  session->dlmWorkflow = WORKFLOW_UNINSTALL;
  session->downloadJob.notification = {
      notifications::ProductSessionUninstallManager::EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND,
      session.get()};
  if ((row->isPartOfUpdateAll || row->isOlderVersionUninstall) &&
      !row->conflictingProcesses.conflictsByApp.empty()) {
    session->conflictingProcessData = row->conflictingProcesses;
  }
  session->isOlderVersionUninstall = row->isOlderVersionUninstall;
  if (session->isOlderVersionUninstall) session->uninstallStep = UninstallStep::WAIT_IN_QUEUE;
  return session;
}

}  // namespace

InitializeProductSessionCommand::InitializeProductSessionCommand() {
  using namespace notifications::InitializeProductSessionCommand;
  on(INIT_DOWNLOAD_WORKFLOW_COMMAND, &InitializeProductSessionCommand::initDownloadWorkflow);
  on(INIT_UNINSTALL_WORKFLOW_COMMAND,
     [this](ProductSessionData* row) { initUninstallWorkflow(row, nullptr); });
}

void InitializeProductSessionCommand::initDownloadWorkflow(ProductSessionData* row) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "invalid product session for downloading");
    return;
  }
  const bool isThere = row->isInstalled || row->isInstalledInSession;
  if (row->isWorkflowActive || (isThere && !row->isOfferedAsPreviousVersion)) {
    refuseInstall(row);
    return;
  }
  if (row->localizedProduct == nullptr || row->sessionPreferences == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "Localized Product or preferences is null. May be no best language is available for "
              "this product");
    return;
  }
  if (isClosing()) return;
  // The older build's row takes the place of this one.
  if (row->isZVProduct() && !row->isProductApplicable() &&
      !QZMGlobalCommonUtils::fallbacktoNonZVGMBuild(&row)) {
    if (isProductInstallMode()) reportNoBuild(row);
    return;
  }

  SingleProductSession* session = openProductSession(makeInstall(row));
  if (session == nullptr) {
    row->isWorkflowActive = false;
    return;
  }
  row->sendChangeCollapseStateForSectionToUI();
  if (session->getInstallerType() == DeploymentType::ZV_PACKAGE) {
    notify(notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
           session);
  } else if (!handleBetaInstalledVersions(session)) {
    notify(notifications::ProductDownloadRelatedCommand::VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
           session);
  }
}

void InitializeProductSessionCommand::execute(const INotification& notification) {
  constexpr auto& kOlderVersion =
      notifications::InitializeProductSessionCommand::INIT_OLDER_VERSION_UNINSTALL_WORKFLOW;
  if (notification.getType() != kOlderVersion.type) {
    BaseCommand::execute(notification);
    return;
  }
  const OlderVersionUninstallRequest* request = bodyOf(kOlderVersion, notification);
  initUninstallWorkflow(request ? request->productSessionData : nullptr, request);
}

void InitializeProductSessionCommand::initUninstallWorkflow(
    ProductSessionData* row, const OlderVersionUninstallRequest* request) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "invalid product session for uninstalling");
    return;
  }
  if (!row->canProductbeUninstalled()) {
    PANEL_LOG(Warning, kComponent, "Looks like Lumora cannot uninstall %s !",
              row->baseProduct->displayName.c_str());
    refuseUninstall(row, request);
    return;
  }
  SingleProductSession* running = getSingleProductSession(row);
  // An update that removes this version leaves its row free.
  const bool isBeingReplaced =
      request == nullptr && running != nullptr && running->isOlderVersionUninstall;
  if (row->isWorkflowActive || isBeingReplaced) {
    handleBusyProduct(row, running);
    refuseUninstall(row, request);
    return;
  }
  if (!endFailedPatchUpdate(row) || isClosing()) {
    refuseUninstall(row, request);
    return;
  }

  SingleProductSession* session = openProductSession(makeUninstall(row, request));
  if (session == nullptr) {
    row->isWorkflowActive = false;
    row->isUninstallStarted = false;
    refuseUninstall(row, request);
    return;
  }
  row->isOlderVersionUninstall = false;
  notify(session->getInstallerType() == DeploymentType::ZV_PACKAGE
             ? notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND
             : notifications::ProductSessionUninstallManager::
                   EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND,
         session);
}

}  // namespace velto::ProductsPanel
