#include "operations/PanelRefresh.h"

#include "core/base/NotificationBodies.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/FeatureRefresh.h"
#include "platform/Clock.h"
#include "sessions/SessionRegistries.h"

namespace velto::ProductsPanel {

void QZMGlobalCommonUtils::doFullRefresh(bool refreshFeatureData) {
  if (refreshFeatureData) refreshFESData();
  startPanelWorkflow(true);
}

void QZMGlobalCommonUtils::startPanelWorkflow(bool resetAllData) {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  data->lastRefreshTime = platform::nowInSeconds();
  data->lastVersionTriggerTime = data->lastRefreshTime;
  data->lastUpdateTriggerTime = data->lastRefreshTime;

  const auto* sessions = findProxy<AllSessionsDataProxy>();
  if (sessions == nullptr) return;
  if (sessions->areAllSessionsClosed()) {
    if (resetAllData) data->isRefreshRequested = true;
    notify(notifications::ExecuteAppsPanelWorkflowCommand::START_APPS_PANEL_WORKFLOW_COMMAND);
  } else {
    waitForSessions(data->isFullRefreshPending);
  }
}

void QZMGlobalCommonUtils::resolveAndRefreshProductsIfSessionsClosed() {
  auto* data = findProxy<GlobalDataProxy>();
  const auto* sessions = findProxy<AllSessionsDataProxy>();
  if (data == nullptr || sessions == nullptr) return;
  if (sessions->areAllSessionsClosed()) {
    resolveAndRefreshProducts();
  } else {
    waitForSessions(data->isResolvePending);
  }
}

void QZMGlobalCommonUtils::resolveAndRefreshProducts() {
  const ResolveAllProductsOptions options{.forceResolve = true};
  notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND,
         &options);
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void QZMGlobalCommonUtils::resolveAndRefreshProduct(ProductSessionData* row) {
  const ResolveLanguageRequest request{.productSession = row, .forceResolve = true};
  notify(notifications::ResolveInstallLanguageForProductSession::
             RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
         &request);
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void QZMGlobalCommonUtils::refreshUpdates() {
  const GlobalStateMachineVo request{.skipNewCheck = true,
                                     .workflowType = GlobalStateMachineVo::UPDATES_RUN};
  findProxy<GlobalSessionProxy>()->enterState(GlobalSessionProxy::INITIALIZE_BUSINESS_STATE,
                                              &request);
}

// The last session can close within the send.
void QZMGlobalCommonUtils::waitForSessions(std::atomic<bool>& pendingMark) {
  pendingMark = true;
  notify(notifications::SessionRelatedEventCommand::CLOSE_ERROR_STATE_SESSIONS_CMD);
}

}  // namespace velto::ProductsPanel
