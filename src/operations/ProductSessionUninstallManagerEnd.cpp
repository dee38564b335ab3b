#include <optional>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "clients/ContainerBars.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationBodies.h"
#include "operations/DeploymentEvents.h"
#include "operations/PanelRefresh.h"
#include "operations/ProductSessionUninstallManager.h"
#include "platform/Clock.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"

namespace velto::ProductsPanel {

namespace {

// Gives the user time to see the row's last state.
constexpr double kViewPauseMs = 100;

void refreshList() {
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void leaveQueue(SingleProductSession* session) {
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &session->downloadJob);
}

void closeNativeSession(SingleProductSession* session) {
  notify(notifications::ProductUtilitiesCommand::CLOSE_DLM_SESSION_NOTIFICATION_COMMAND, session);
}

void showCancelled(SingleProductSession* session, const char* source) {
  sendAnalyticsEvent("VORQ_APPS_UNINSTALL_CANCEL", session,
                     {{"VORQ_APPS_UNINSTALL_CANCEL_SOURCE_PVALUE", source}});
  session->row()->updateDownloadCancellingStatus();
}

// Has the newer version's row offer the update again, unless somebody works on that row.
void resetviewofAppUpdateifReq(const ProductSessionData* row) {
  // The row's version may be gone: then another installer has removed it.
  if (row->isOnMachine()) row->offerNewerVersion();
  ProductSessionData* newer =
      productsContainer().findRow({row->highestNewerSapCode, row->highestNewerVersion});
  if (newer == nullptr || newer->isWorkflowActive() ||
      (newer->productMode != ProductMode::INSTALL && newer->productMode != ProductMode::UPDATE)) {
    return;
  }
  newer->resetViewVo(true);
  refreshList();
}

void resolveAll() {
  const ResolveAllProductsOptions options;
  notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND,
         &options);
}

// Finds out again what can be done with each product, since the removal has changed that.
void resolveAfterRemoval(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  sendAnalyticsEvent("VORQ_APPS_UNINSTALL_END", session);
  const bool isOtherPackage = session->isOtherPackage();
  // The interface layer isn't asked about the removed package again: the claim keeps its row from
  // being resolved.
  std::optional<RowClaim> unresolved;
  if (isOtherPackage) {
    row->setProdModeMissing();
    unresolved.emplace(row->workers, RowWork::INSTALL);
  }
  resolveAll();
  unresolved.reset();
  if (isOtherPackage) row->resetViewVo(true);
}

void finish(SingleProductSession* session) {
  notify(notifications::ProductUtilitiesCommand::RELEASE_DEPLOYEMENT_LOCK_COMMAND, session);
  ProductSessionData* row = session->row();
  if (findProxy<ProductsSessionProxy>()->isQuittingAll) {
    QZMGlobalCommonUtils::resolveAndRefreshProduct(row);
    QZMGlobalCommonUtils::reportDeployment(*session);
    closeNativeSession(session);
    return;
  }
  const ProductUninstallData& data = session->uninstallData;
  const bool isRemoved = data.removedCount > 0 && data.removedCount == data.getUninstallXMLCount();
  row->updateStatusBarProgress(HeaderBarData::FINISHED);
  if (!session->isOlderVersionUninstall) leaveQueue(session);
  if (isRemoved) {
    resolveAfterRemoval(session);
  } else {
    resolveAll();  // others may have been removed while the row was busy
  }
  if (!session->isOlderVersionUninstall) refreshList();
  QZMGlobalCommonUtils::reportDeployment(*session);
  closeNativeSession(session);
}

// Whether the installer still works on a document and will report its end, which then ends the
// session. False when the installer has refused to go on, since no report comes then.
bool isInstallerRunning(const SingleProductSession* session) {
  return session->uninstallStep == UninstallStep::DOCUMENT_RUNNING &&
         session->uninstallData.isRunning &&
         session->errorState == ProductSessionErrorState::NONE &&
         !findProxy<ProductsSessionProxy>()->isQuittingAll;
}

}  // namespace

// While the user is asked to close applications, only his answer ends the removal, unless all
// sessions have to end.
void ProductSessionUninstallManager::handleEndRequest(SingleProductSession* session) {
  if (session->uninstallStep != UninstallStep::CHECK_CONFLICTING_PROCESSES ||
      findProxy<ProductsSessionProxy>()->isQuittingAll) {
    handleUninstallCancel(session);
  }
}

void ProductSessionUninstallManager::handleUninstallCancel(SingleProductSession* session) {
  ProductSessionData* row = session->row();
  const bool isEndAwaited = isInstallerRunning(session);
  session->userAction = SessionUserAction::CANCEL;
  if (!isEndAwaited) session->rowClaim.giveBack();
  row->isInstalledInSession = false;
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &session->headerBarJob);

  switch (session->uninstallStep) {
    case UninstallStep::CHECK_CONFLICTING_PROCESSES:
      sendConflictCheckEvent(session->conflictingProcessData, "Cancel");
      row->resetViewVo(true);
      if (row->isProdInUpdateMode()) refreshList();
      resetviewofAppUpdateifReq(row);
      closeNativeSession(session);
      break;
    case UninstallStep::WAIT_IN_QUEUE:
    case UninstallStep::WAIT_DEPLOYMENT_LOCK:
      session->uninstallStep = UninstallStep::CANCELLED;
      showCancelled(session, "Queue");
      leaveQueue(session);
      platform::sleepMs(kViewPauseMs);
      resetviewofAppUpdateifReq(row);
      closeNativeSession(session);
      break;
    case UninstallStep::DOCUMENT_RUNNING:
      showCancelled(session, "ConflictingProcess");
      abortCurrentUninstallation(session);
      platform::sleepMs(kViewPauseMs);
      resetviewofAppUpdateifReq(row);
      if (isEndAwaited) return;
      finish(session);
      break;
    case UninstallStep::FINISHED:
      finish(session);
      break;
    case UninstallStep::START_NEXT_DOCUMENT:
      break;
    case UninstallStep::ASK_FOR_ELEVATION:
    case UninstallStep::ELEVATION_GRANTED:
    case UninstallStep::BEGIN:
    case UninstallStep::DEPLOYMENT_LOCK_ACQUIRED:
    case UninstallStep::CANCELLED:
      showCancelled(session, session->uninstallStep == UninstallStep::BEGIN ? "ElevationPrompt"
                                                                            : "PrefDialog");
      platform::sleepMs(kViewPauseMs);
      row->resetViewVo(true);
      resetviewofAppUpdateifReq(row);
      closeNativeSession(session);
  }
  session->allowQuit();
  managerServices().getContainerBL()->enableSignOut();
}

void ProductSessionUninstallManager::handleSessionClosed(SingleProductSession* session) {
  retireSession(session);
  notify(notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD);
}

}  // namespace velto::ProductsPanel
