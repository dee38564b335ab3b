#include "operations/PanelRefresh.h"

#include <algorithm>

#include "clients/CommunicationManager.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/base/NotificationBodies.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/DeploymentEvents.h"
#include "operations/FeatureRefresh.h"
#include "platform/Clock.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"

namespace velto::ProductsPanel {

namespace {

bool areAllSessionsClosed() {
  const auto* sessions = findProxy<AllSessionsDataProxy>();
  return sessions != nullptr && sessions->areAllSessionsClosed();
}

// Whether each open session has failed because of its install folder. Such a session stays open
// when the user chooses another folder or language, and keeps its row.
bool areOnlyFoldersMissing() {
  const auto* sessions = findProxy<AllSessionsDataProxy>();
  const auto* products = findProxy<ProductsSessionProxy>();
  const auto* updates = findProxy<AllUpdateSessionsProxy>();
  return sessions != nullptr && !sessions->anyNonErrorSessionOpen() &&
         updates->areAllSessionsClosed() &&
         std::ranges::all_of(products->getAllSessions(), [](const SingleProductSession* session) {
           return session->hasFailed() && session->reloadInstallLocation;
         });
}

// Returns the largest scope of a refresh that no session is in the way of.
RefreshScope possibleScope(const GlobalDataProxy& data) {
  if (data.isAppClosing) return RefreshScope::NOTHING;
  if (areAllSessionsClosed()) return RefreshScope::ALL;
  return areOnlyFoldersMissing() ? RefreshScope::PRODUCTS : RefreshScope::NOTHING;
}

// Whether the user has clicked in the list, and the worker hasn't handled the click yet. A full run
// would delete the row that it is about.
bool isClickWaiting() {
  return CommunicationManager::getInstance()->getGlobalMessageHandler()->isClickWaiting();
}

// Remembers the time of the refresh. The server's earlier messages that something new is on offer
// don't count any more.
void stampRefreshTimes(GlobalDataProxy& data) {
  data.lastRefreshTime = platform::nowInSeconds();
  data.lastVersionTriggerTime = data.lastRefreshTime;
  data.lastUpdateTriggerTime = data.lastRefreshTime;
}

void refreshUpdates(GlobalSessionProxy& session, bool isForProducts) {
  session.startUpdatesRun({.skipNewCheck = true,
                           .isForProducts = isForProducts,
                           .workflowType = GlobalStateMachineVo::UPDATES_RUN});
}

}  // namespace

void QZMGlobalCommonUtils::refresh(const RefreshRequest& request) {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  // The request is added first, since the last session can close while the notification is sent.
  data->refreshes.add(request);
  if (request.scope <= possibleScope(*data)) {
    startPostponedRefresh();
  } else {
    notify(notifications::SessionRelatedEventCommand::CLOSE_ERROR_STATE_SESSIONS_CMD, &request);
  }
}

void QZMGlobalCommonUtils::doFullRefresh(bool refreshFeatureData, RefreshSource source) {
  if (refreshFeatureData) refreshFESData();
  if (auto* data = findProxy<GlobalDataProxy>()) stampRefreshTimes(*data);
  refresh({RefreshScope::ALL, source});
}

void QZMGlobalCommonUtils::startPostponedRefresh() {
  auto* data = findProxy<GlobalDataProxy>();
  auto* session = findProxy<GlobalSessionProxy>();
  if (data == nullptr || session == nullptr) return;
  const RefreshScope possible = possibleScope(*data);
  if (possible == RefreshScope::NOTHING) return;
  if (possible == RefreshScope::ALL && data->refreshes.isWaiting(RefreshScope::ALL)) {
    if (isClickWaiting()) return;
    notify(notifications::ExecuteAppsPanelWorkflowCommand::START_APPS_PANEL_WORKFLOW_COMMAND);
    return;
  }
  // The refresh waits until the run has ended. A failed run ends only when the user has tried
  // again.
  if (session->currentGlobalState != GlobalSessionProxy::DOWNLOADING_STATE) return;
  const bool isForProducts = data->refreshes.areProductsWaiting();
  switch (data->refreshes.take(possible)) {
    case RefreshScope::PRODUCTS:
      resolveAndRefreshProducts();
      sendAppStateChangedNotificationDataToKPS();
      break;
    case RefreshScope::UPDATES:
      refreshUpdates(*session, isForProducts);
      break;
    case RefreshScope::NOTHING:
    case RefreshScope::ALL:  // has begun above
      break;
  }
}

void QZMGlobalCommonUtils::startPanelWorkflow() {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  stampRefreshTimes(*data);
  if (areAllSessionsClosed()) {
    notify(notifications::ExecuteAppsPanelWorkflowCommand::START_APPS_PANEL_WORKFLOW_COMMAND);
  } else {
    refresh({RefreshScope::ALL});
  }
}

void QZMGlobalCommonUtils::resolveProducts() {
  const ResolveAllProductsOptions options{.forceResolve = true};
  notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND,
         &options);
}

void QZMGlobalCommonUtils::resolveAndRefreshProducts() {
  resolveProducts();
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void QZMGlobalCommonUtils::resolveProduct(ProductSessionData* row) {
  const ResolveLanguageRequest request{.productSession = row, .forceResolve = true};
  notify(notifications::ResolveInstallLanguageForProductSession::
             RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
         &request);
}

void QZMGlobalCommonUtils::resolveAndRefreshProduct(ProductSessionData* row) {
  resolveProduct(row);
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

}  // namespace velto::ProductsPanel
