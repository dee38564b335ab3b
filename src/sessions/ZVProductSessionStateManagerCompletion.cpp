#include "catalog/InstalledProducts.h"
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
#include "updates/UpdateDescriptions.h"
#include "updates/UpdateStateMachineVo.h"
#include "yelmutils/Log.h"

// "Setup" is done, and the session ends.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ZVProductSessionStateManager";
// A pause in which the user can see the last percentage.
constexpr double kViewPauseMs = 100;

void refreshList() {
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void clearHeaderBar(ProductSessionData* row) {
  row->updateStatusBarProgress(HeaderBarData::FINISHED);
}

// Finds out what is installed now, and sends the list. Other components are told before that what
// the session has done.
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
  QZMGlobalCommonUtils::forgetEmptyDescriptions();  // the list asks for them again
  showProducts(session);
}

// Shows a notification about the installed product, and does what was asked for after the install.
// Opens nothing when the user has chosen another language meanwhile, in which it isn't installed.
void welcomeInstalledProduct(const SingleProductSession* session) {
  const bool isForUser = session->row()->isInstalledInSession;
  const InstallCompleteNotificationBody body{
      .productSessionData = session->row(),
      .subType = session->zvWorkflow == ZV_INSTALL_WORKFLOW ? "APP_INSTALL_NOTIFICATIONS"
                                                            : "UPDATE_INSTALL_NOTIFICATIONS",
      .willLaunch = isForUser && willLaunch(session->request.actionLists)};
  notify(notifications::InstallationCompleteNotificationCommand::INSTALLATION_COMPLETE_COMMAND,
         &body);
  if (!isForUser) return;
  performActions(notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND,
                 session->row(), session->request.actionLists);
}

// Notes that the builds which this one replaces are no longer installed. A row on which somebody
// works is resolved only when its own session has ended, and others may ask before.
void forgetReplacedBuilds(const ProductSessionData* row) {
  for (ProductSessionData* build : productsContainer().buildsOf(row)) {
    if (build != row && build->isWorkflowActive()) build->setProdModeMissing();
  }
}

// Has the row show again what it offers, since nothing was installed. But "Setup" may have been
// done before it heard of a cancel.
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

// Starts a new session, since the user retries after an error that has ended the old one. It can
// install the product's older build instead.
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
    // The user may have chosen another language meanwhile, in which a patch is installed.
    ProductSessionData* patch = productsContainer().patchInstalledForZVProduct(row);
    const bool isPatched = !request.mayUndoPatch && patch != nullptr && patch->isVersionThere();
    requestInstall(isPatched ? patch : row, std::move(request));
  }
  if (row->isWorkflowActive()) return;
  // The new session was refused. The row still shows the old error, and nobody could dismiss that
  // without a session.
  QZMGlobalCommonUtils::resolveAndRefreshProduct(row);
}

}  // namespace

void ZVProductSessionStateManager::executeInstallCompleteWork(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  if (session->isUpdateExperienceMode()) {
    row->updateInstallingVo(85, {.isCancelEnabled = false});
    // The row may have shown this percentage before. Then the call above has left the header bar
    // alone.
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
  // A failure is ignored: the install is complete even if the new version doesn't learn whether to
  // take over older preferences.
  static_cast<void>(session->createPreferenceMarkerFile());
}

void ZVProductSessionStateManager::executeUninstallCompleteWork(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  if (!session->isOlderVersionUninstall) row->updateUninstallingVo(100);
  row->isInstalledInSession = false;
  sendAnalyticsEvent("VORQ_APPS_UNINSTALL_END", session);
  platform::sleepMs(kViewPauseMs);
  if (!session->isOlderVersionUninstall) clearHeaderBar(row);
  // The row is resolved only when the session has closed. Until then others may ask whether the
  // product is installed.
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
    // showInstalledProduct() may have found out that nothing is installed.
    if (!row->isInstalledInSession) {
      restoreRow(session);
      // The new list has cleared this mark, since it offers no version on which somebody works.
      if (isRetried) row->isOfferedAsPreviousVersion = session->isPreviousVersionInstall;
    }
  }
  QZMGlobalCommonUtils::reportDeployment(*session);  // needed if showProducts() wasn't called
  if (isInstalled && QZMGlobalCommonUtils::versionOnMachine(row) == row->baseProduct->version) {
    welcomeInstalledProduct(session);
  }
  if (session->isOlderVersionUninstall) platform::sleepMs(kViewPauseMs);
  retireSession(session);
  if (isRetried) startAgain(row, workflow, useOlderBuild, request);
  notify(notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD);
}

}  // namespace velto::ProductsPanel
