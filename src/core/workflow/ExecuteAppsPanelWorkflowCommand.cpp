#include "core/workflow/ExecuteAppsPanelWorkflowCommand.h"

#include "clients/Analytics.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "platform/Clock.h"
#include "ui/PanelView.h"

namespace velto::ProductsPanel {

namespace {

void reportRefresh(RefreshSource source) {
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_REFRESH";
  event.extraAttributes["VORQ_APPS_PANEL_REFRESH_SOURCE"] = nameOf(source);
  sendAnalyticsEvent(event);
}

}  // namespace

ExecuteAppsPanelWorkflowCommand::ExecuteAppsPanelWorkflowCommand() {
  on(notifications::ExecuteAppsPanelWorkflowCommand::START_APPS_PANEL_WORKFLOW_COMMAND,
     &ExecuteAppsPanelWorkflowCommand::run);
}

void ExecuteAppsPanelWorkflowCommand::run() {
  auto* data = findProxy<GlobalDataProxy>();
  if (!data->isBusinessLayerInitialized) return;
  auto* session = findProxy<GlobalSessionProxy>();
  if (!data->isSignedIn || data->refreshes.isWaiting(RefreshScope::ALL)) {
    // The spinner comes first: the list is about to be replaced, and a click in it would be lost.
    QZMGlobalCommonUtils::showSpinner();
    platform::sleepMs(500);
    notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
    session->resetQZMStates();
  }
  const bool isNewRun =
      session->currentGlobalState == GlobalSessionProxy::INITIALIZE_BUSINESS_STATE;
  reportRefresh(isNewRun ? data->refreshes.beginFullRun() : RefreshSource::LOGIN);
  // A step that has failed before is tried again.
  session->currentStateStatus = GlobalSessionProxy::SUCCEEDED;
  notify(notifications::StateManager::EXECUTE_WORKFLOW);
}

}  // namespace velto::ProductsPanel
