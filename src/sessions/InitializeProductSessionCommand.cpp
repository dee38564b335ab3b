#include "sessions/InitializeProductSessionCommand.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalSessionProxy.h"
#include "operations/PanelRefresh.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVBuilds.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/RowActions.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "InitializeProductSessionCommand";

// --- Installs ---

// Whether another program has installed a later version in the place of the row's since the list
// was made.
bool hasLaterAppeared(const ProductSessionData* row) {
  return !row->isVersionThere() &&
         std::ranges::any_of(productsContainer().buildsOf(row), [row](const auto* other) {
           return !other->isWorkflowActive() && !other->isVersionThere() &&
                  QZMGlobalCommonUtils::isLaterInstalled(other, row->baseProduct->version);
         });
}

// Resolves the row again if it is out of date: the user may have chosen another language since, or
// may have removed the version without the panel. If a later version has appeared, its row is out
// of date, too.
void bringUpToDate(ProductSessionData* row) {
  if (row->isWorkflowActive()) return;
  if (hasLaterAppeared(row)) {
    QZMGlobalCommonUtils::resolveAndRefreshProducts();
  } else if (row->chosenLanguage() != row->installLanguage() ||
             QZMGlobalCommonUtils::isVersionGone(row)) {
    QZMGlobalCommonUtils::resolveAndRefreshProduct(row);
  }
}

// Refuses the install, since the product is installed or somebody works on it. But the request may
// only be about what follows an install. That is done now, or when the running install has ended.
void refuseInstall(ProductSessionData* row, const InstallRequest& request) {
  PANEL_LOG(Warning, kComponent,
            "Product is either already installed or product workflow is already going on %s ",
            row->baseProduct->displayName.c_str());
  if (!row->isVersionThere()) {
    const auto* sessions = findProxy<ProductsSessionProxy>();
    if (auto* session = sessions->getAppropriateSessionProxyForViewVo(row->viewContext)) {
      session->request.join(request);
    }
    return;
  }
  if (isProductInstallMode()) row->updateInstallationCompleteVo(!row->launchPath.empty(), true);
  for (const std::string& actionList : request.actionLists) {
    PANEL_LOG(Info, kComponent,
              "Product is already installed. Executing Post Install actionList id = %s",
              actionList.c_str());
    performActions(notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND,
                   row, {actionList});
  }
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

std::unique_ptr<SingleProductSession> makeInstall(ProductSessionData* row,
                                                  const InstallRequest& request) {
  row->takeInstallLocation();
  auto session = std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW, request);
  // What the catalogue has last isn't the latest version where a patch is installed that it lacks.
  session->isPreviousVersionInstall =
      QZMGlobalCommonUtils::isUnlistedPatchInstalled(row) ||
      (!row->isEOLProduct() && (row->isOfferedAsPreviousVersion || request.mayUndoPatch));
  session->isOlderVersionUninstall = row->isProdanAppUpdate();
  return session;
}

// --- Removals ---

// Tells the install that has asked for the removal, if one has, not to wait for it: the removal
// won't begin.
void refuseUninstall(const OlderVersionUninstallRequest* request) {
  if (request != nullptr) tellParentSession(request->parentSessionId);
}

// Drops the requests for the product that wait until the current work on it has ended. The removal
// was asked for later, and counts instead. But a removal that the user has asked for before stays:
// the new one may still be refused.
void forgetWaitingRequests(const ProductSessionData* row) {
  const std::vector<ProductSessionData*> builds = productsContainer().buildsOf(row);
  findProxy<GlobalSessionProxy>()->globalSessionData.forgetRequests(
      [&](const QZMInputParams& request) {
        const bool isUsersRemoval = request.isClick && request.action == "Uninstall";
        const auto* wanted = productsContainer().findRow({request.sapCode, request.productVersion});
        return !isUsersRemoval && std::ranges::find(builds, wanted) != builds.end();
      });
}

// Has the removal wait until the current work on the row has ended. If an install has asked for it,
// the install waits for the removal.
void uninstallLater(const ProductSessionData* row, const OlderVersionUninstallRequest* order) {
  if (order != nullptr) {
    SingleProductSession* install =
        findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForSessId(
            order->parentSessionId);
    if (install != nullptr) install->postponedRemoval = *order;
    return;
  }
  clickLater(row, "Uninstall");
}

// Handles a removal while somebody works on the product. Returns true when the removal begins after
// that work. Work that has failed is cancelled for the removal. So are updates that haven't had
// their turn yet, if an install has asked for the removal.
bool handleBusyProduct(ProductSessionData* row, const OlderVersionUninstallRequest* order) {
  PANEL_LOG(Warning, kComponent, "Productworkflow is already going on or cannot be uninstalled %s ",
            row->baseProduct->displayName.c_str());
  SingleUpdateSession* updates = getSingleUpdateSession(row);
  const bool isUnbegun = order != nullptr && updates != nullptr && !updates->hasHadTurn();
  if (isUnbegun || (updates != nullptr && updates->hasFailed())) {
    uninstallLater(row, order);
    notify(notifications::UpdateSessionStateManager::UPDATE_SESSION_CANCEL_CLICKED_NOTIFICATION,
           updates->addNotificationBody());
    return true;
  }
  SingleProductSession* running = getSingleProductSession(row);
  if (running == nullptr || !running->hasFailed()) {
    const bool isOver = running != nullptr && running->isOver();
    // An install doesn't wait for an update, which may wait for that install.
    const bool isUpdate = order == nullptr && !row->isUninstallStarted() &&
                          !QZMGlobalCommonUtils::versionOnMachine(row).empty();
    if (isOver || isUpdate) uninstallLater(row, order);
    return isOver || isUpdate;
  }
  if (row->isUninstallStarted()) {
    handleRetryClickAction(row);
    return false;
  }
  // The version that the failed install was to replace may still be installed.
  if (QZMGlobalCommonUtils::versionOnMachine(row).empty()) return false;
  uninstallLater(row, order);
  running->cancel();
  return true;
}

// Cancels the install of another patch of the product if that has failed. Returns false if it is
// still going on.
bool endFailedPatchUpdate(const ProductSessionData* row) {
  SingleProductSession* patch =
      row->isZVProduct() ? productsContainer().getZVProductPatchUpdateSession(row) : nullptr;
  if (patch == nullptr) return true;
  if (!patch->hasFailed()) return false;
  PANEL_LOG(Info, kComponent,
            "Canceling the patch version in error state before starting uninstall!");
  patch->cancel();
  return true;
}

std::unique_ptr<SingleProductSession> makeUninstall(ProductSessionData* row,
                                                    const OlderVersionUninstallRequest* request) {
  auto session = std::make_unique<SingleProductSession>(row, ZV_UNINSTALL_WORKFLOW);
  if (request != nullptr) {
    session->rowClaim.changeTo(RowWork::MAKING_WAY);
    session->isOlderVersionUninstall = true;
    session->uninstallStep = UninstallStep::WAIT_IN_QUEUE;
    session->notifyParentSession = request->notifyParentSession;
    session->parentSessionId = request->parentSessionId;
    session->keepUserPreferences = true;
    session->conflictingProcessData = request->conflictingProcesses;
  }
  return session;
}

}  // namespace

InitializeProductSessionCommand::InitializeProductSessionCommand() {
  using namespace notifications::InitializeProductSessionCommand;
  on(INIT_DOWNLOAD_WORKFLOW_COMMAND, &InitializeProductSessionCommand::initDownloadWorkflow);
  on(INIT_UNINSTALL_WORKFLOW_COMMAND,
     [this](ProductSessionData* row) { initUninstallWorkflow(row, nullptr); });
  on(INIT_OLDER_VERSION_UNINSTALL_WORKFLOW, [this](const OlderVersionUninstallRequest* request) {
    initUninstallWorkflow(request ? request->productSessionData : nullptr, request);
  });
}

void InitializeProductSessionCommand::initDownloadWorkflow(ProductSessionData* row) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "invalid product session for downloading");
    return;
  }
  const InstallRequest request = std::exchange(row->nextRequest, {});
  bringUpToDate(row);
  if (row->isWorkflowActive() || productsContainer().isBeingRemoved(row) ||
      (row->isVersionThere() && !request.mayUndoPatch)) {
    refuseInstall(row, request);
    return;
  }
  if (row->localizedProduct == nullptr || row->sessionPreferences == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "Localized Product or preferences is null. May be no best language is available for "
              "this product");
    return;
  }
  if (findProxy<ProductsSessionProxy>()->isTooLateToBegin(kComponent)) {
    request.putBack();
    return;
  }
  // If only an older build can be installed, `row` becomes the row of that build.
  if (row->isZVProduct() && !row->isProductApplicable() &&
      !QZMGlobalCommonUtils::fallbacktoNonZVGMBuild(&row, request.actionLists)) {
    if (isProductInstallMode()) reportNoBuild(row);
    return;
  }

  // The error of a failed patch would stay in the list, although this install undoes the patch.
  endFailedPatchUpdate(row);
  SingleProductSession* session = openProductSession(makeInstall(row, request));
  if (session == nullptr) return;
  // If the version is installed already, it stays so until the installer replaces it.
  row->productMode = row->isInstalled ? ProductMode::INSTALLED : ProductMode::INSTALL;
  row->isInstalledInSession = false;
  row->sendChangeCollapseStateForSectionToUI();
  if (session->machine == SessionMachine::ZV) {
    session->run();
  } else if (!refuseBesideBetaVersion(session)) {
    notify(notifications::ProductDownloadRelatedCommand::VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
           session);
  }
}

void InitializeProductSessionCommand::initUninstallWorkflow(
    ProductSessionData* row, const OlderVersionUninstallRequest* request) {
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "invalid product session for uninstalling");
    return;
  }
  // Without a language set nobody knows what to remove.
  if (!row->canProductbeUninstalled() || !row->isLocalizedProdInfoAvailableForThisProdSess()) {
    PANEL_LOG(Warning, kComponent, "Looks like Lumora cannot uninstall %s !",
              row->baseProduct->displayName.c_str());
    refuseUninstall(request);
    return;
  }
  if (request == nullptr) forgetWaitingRequests(row);
  if (row->isWorkflowActive()) {
    if (!handleBusyProduct(row, request)) refuseUninstall(request);
    return;
  }
  if (!row->isOnMachine() && QZMGlobalCommonUtils::versionOnMachine(row).empty()) {
    PANEL_LOG(Warning, kComponent, "%s isn't installed", row->baseProduct->displayName.c_str());
    refuseUninstall(request);
    return;
  }
  const bool isPatched = !endFailedPatchUpdate(row);
  if (isPatched) {
    PANEL_LOG(Info, kComponent, "Ignoring uninstall command as product is getting updated!");
    if (request == nullptr) uninstallLater(row, nullptr);
  }
  if (isPatched || findProxy<ProductsSessionProxy>()->isTooLateToBegin(kComponent)) {
    refuseUninstall(request);
    return;
  }

  SingleProductSession* session = openProductSession(makeUninstall(row, request));
  if (session == nullptr) {
    refuseUninstall(request);
    return;
  }
  session->run();
}

}  // namespace velto::ProductsPanel
