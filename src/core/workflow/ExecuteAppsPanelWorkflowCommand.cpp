#include "core/workflow/ExecuteAppsPanelWorkflowCommand.h"

#include <utility>

#include "clients/Analytics.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "platform/Clock.h"
#include "ui/PanelView.h"

namespace velto::ProductsPanel {

namespace {

void reportRefresh(const std::string& source) {
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_REFRESH";
  event.extraAttributes["VORQ_APPS_PANEL_REFRESH_SOURCE"] = source.empty() ? "Login" : source;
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
  if (!data->isSignedIn || data->isRefreshRequested) {
    data->isRefreshRequested = false;
    platform::sleepMs(500);
    notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
    QZMGlobalCommonUtils::showSpinner();
    findProxy<GlobalSessionProxy>()->resetQZMStates();
  }
  reportRefresh(std::exchange(data->refreshSource, {}));
  notify(notifications::StateManager::EXECUTE_WORKFLOW);
}

}  // namespace velto::ProductsPanel
