#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "clients/ContainerBars.h"
#include "core/base/NotificationBodies.h"
#include "global/GlobalSessionProxy.h"
#include "operations/DeploymentEvents.h"
#include "operations/PanelRefresh.h"
#include "pimdb/PIMDBInterface.h"
#include "platform/Clock.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVBuilds.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "updates/UpdateStateMachineVo.h"
#include "yelmutils/Log.h"

// "Setup" is done, and the session ends.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ZVProductSessionStateManager";
// So that the last percentage is seen.
constexpr double kViewPauseMs = 100;

void refreshList() {
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void clearHeaderBar(ProductSessionData* row) {
  row->updateStatusBarProgress(HeaderBarData::FINISHED);
}

// Others hear first what the session has done, and what is installed now.
void showProducts(SingleProductSession* session) {
  QZMGlobalCommonUtils::resolveProducts();
  QZMGlobalCommonUtils::reportDeployment(*session);
  refreshList();
}

void showInstalledProduct(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  const BaseProduct& product = *row->baseProduct;
  platform::sleepMs(kViewPauseMs);
  PANEL_LOG(Trace, kComponent, "Sending State Complete to UI.");
  clearHeaderBar(row);
  row->launchPath = PIMDBInterface(DB_READ_ONLY)
                        .getAppLaunchPath(product.sapCode, product.version, product.platformId);
  row->updateInstallationCompleteVo(!row->launchPath.empty(), !session->isPreviousVersionInstall);
  if (session->isPreviousVersionInstall) row->isUpdateCompleted = false;
  row->resetAppUpdateState();
  row->resetNewVersionState();
  showProducts(session);
}

// The user wanted it, and others were told.
void welcomeInstalledProduct(const SingleProductSession* session) {
  const InstallCompleteNotificationBody body{
      .productSessionData = session->row(),
      .subType = session->zvWorkflow == ZV_INSTALL_WORKFLOW ? "APP_INSTALL_NOTIFICATIONS"
                                                            : "UPDATE_INSTALL_NOTIFICATIONS",
      .willLaunch = willLaunch(session->request.actionLists)};
  notify(notifications::InstallationCompleteNotificationCommand::INSTALLATION_COMPLETE_COMMAND,
         &body);
  performActions(notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND,
                 session->row(), session->request.actionLists);
}

// The versions whose place this one takes are gone. A busy row is resolved only when its own
// session has ended, and others ask before.
void forgetReplacedBuilds(const ProductSessionData* row) {
  for (ProductSessionData* build : productsContainer().buildsOf(row)) {
    if (build != row && build->isWorkflowActive()) build->setProdModeMissing();
  }
}

// Nothing of the product was installed, unless "Setup" was done before it heard of a cancel.
void restoreRow(SingleProductSession* session) {
  if (findProxy<ProductsSessionProxy>()->isQuittingAll) {
    if (session->versionBefore) QZMGlobalCommonUtils::resolveAndRefreshProduct(session->row());
    return;
  }
  if (session->zvWorkflow == ZV_UPDATE_WORKFLOW) {
    if (!session->retryAfterFatalError || !session->hasFatalError)
      session->row()->resetViewVo(true);
  } else if (!session->hasFatalError) {
    session->row()->resetViewVo(false);
  }
  if (session->hasFatalError) {
    refreshList();
  } else {
    showProducts(session);
  }
}

// The user tries again what failed for good, with the product's older build if need be.
void startAgain(ProductSessionData* row, ZVProductWorkflow workflow, bool useOlderBuild,
                InstallRequest request) {
  const std::string name = row->baseProduct->displayName;
  PANEL_LOG(Trace, kComponent, "Started new session for %s on retry of fatal error.", name.c_str());
  if (useOlderBuild && !QZMGlobalCommonUtils::takeOlderBuild(&row, request.actionLists)) {
    PANEL_LOG(Warning, kComponent, "%s: Could not fallback to ZORB on fatal error!", name.c_str());
  }
  if (workflow == ZV_UNINSTALL_WORKFLOW) {
    notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
  } else if (workflow == ZV_UPDATE_WORKFLOW) {
    const UpdateStateMachineVo update{.productSessionData = row,
                                      .installRequest = std::move(request)};
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &update);
  } else {
    request.isFallback = true;
    // In the language that the user has chosen meanwhile a patch may be there.
    ProductSessionData* patch = nullptr;
    const bool isPatched = !request.mayUndoPatch &&
                           productsContainer().patchInstalledForZVProduct(row, &patch) &&
                           patch->isVersionThere();
    requestInstall(isPatched ? patch : row, std::move(request));
  }
  if (row->isWorkflowActive()) return;
  // It was refused, and without a session nobody could dismiss the error that is still shown.
  QZMGlobalCommonUtils::resolveAndRefreshProduct(row);
}

}  // namespace

void ZVProductSessionStateManager::executeInstallCompleteWork(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  if (session->isUpdateExperienceMode()) {
    row->updateInstallingVo(85, {.isCancelEnabled = false});
    // The row may have come so far before, and left the bar alone.
    row->updateStatusBarProgress(HeaderBarData::IN_PROGRESS, 85);
  } else {
    row->updateInstallingVo(99, {.isCancelEnabled = false});
  }
  row->setProdModeInstalled();
  row->isInstalledInSession = true;
  forgetReplacedBuilds(row);
  session->isInstallComplete = true;
  if (session->zvWorkflow == ZV_UPDATE_WORKFLOW) {
    sendAnalyticsEvent("VORQ_APPS_UPDATE_SUCCESS", session);
  } else {
    sendAnalyticsEvent("VORQ_EXTRACT_END", session);
    sendAnalyticsEvent("VORQ_INSTALL_END", session);
  }
  // The install is complete, whether or not the new version learns what to import.
  static_cast<void>(session->createPreferenceMarkerFile());
}

void ZVProductSessionStateManager::executeUninstallCompleteWork(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  if (!session->isOlderVersionUninstall) row->updateUninstallingVo(100);
  row->isInstalledInSession = false;
  sendAnalyticsEvent("VORQ_APPS_UNINSTALL_END", session);
  platform::sleepMs(kViewPauseMs);
  if (!session->isOlderVersionUninstall) clearHeaderBar(row);
  // The row is resolved only when the session has closed, and others may ask before.
  row->setProdModeMissing();
}

void ZVProductSessionStateManager::finalizeSession(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  const ZVProductWorkflow workflow = session->zvWorkflow;
  const bool isUninstall = workflow == ZV_UNINSTALL_WORKFLOW;
  const bool isRetried = session->retryAfterFatalError;
  const bool useOlderBuild = session->fallbackOnRetry;
  const InstallRequest request = session->request;
  const bool isInstalled = !isUninstall && row->isInstalledInSession &&
                           session->errorState == ProductSessionErrorState::NONE;

  session->showHiddenPreviousVersionProducts();
  if (!isRetried) {
    session->rowClaim.giveBack();
    if (session->isPreviousVersionInstall) session->resetRollbackStateForPatchVersions();
  }
  if (isUninstall) {
    showProducts(session);
  } else {
    if (isInstalled) showInstalledProduct(session);
    // It may turn out only now that nothing is there.
    if (!row->isInstalledInSession) {
      restoreRow(session);
      // The new list leaves out what is busy.
      if (isRetried) row->isOfferedAsPreviousVersion = session->isPreviousVersionInstall;
    }
  }
  QZMGlobalCommonUtils::reportDeployment(*session);  // where no new list has come
  if (isInstalled && row->isInstalledInSession) welcomeInstalledProduct(session);
  if (session->isOlderVersionUninstall) platform::sleepMs(kViewPauseMs);
  retireSession(session);
  if (isRetried) startAgain(row, workflow, useOlderBuild, request);
  notify(notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD);
}

}  // namespace velto::ProductsPanel
