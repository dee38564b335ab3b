#include "catalog/HandleAutoRefreshSignalCommand.h"

#include <cstdint>
#include <cstdlib>

#include "global/GlobalDataProxy.h"
#include "operations/PanelRefresh.h"
#include "platform/Clock.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "HandleAutoRefreshSignalCommand";

// Also when the clock was set back meanwhile.
std::int64_t secondsSince(std::int64_t time) {
  return std::abs(std::int64_t{static_cast<std::int32_t>(platform::nowInSeconds() - time)});
}

}  // namespace

const BaseCommand::Handler<HandleAutoRefreshSignalCommand>
    HandleAutoRefreshSignalCommand::kHandlers[] = {
        {notifications::HandleAutoRefreshSignalCommand::PERIODIC_REFRESH_COMMAND_NAME_COMMAND,
         &HandleAutoRefreshSignalCommand::handleAutoRefresh},
        {notifications::HandleAutoRefreshSignalCommand::TRIGGER_APPS_REFRESH_COMMAND,
         &HandleAutoRefreshSignalCommand::refreshAppsPanel},
};

HandleAutoRefreshSignalCommand::HandleAutoRefreshSignalCommand() {
  addHandlers(kHandlers);
}

void HandleAutoRefreshSignalCommand::execute(const INotification& notification) {
  runHandler(*this, kHandlers, notification);
}

void HandleAutoRefreshSignalCommand::handleAutoRefresh(const INotification& notification) {
  PANEL_LOG(Detail, kComponent, "Handling Auto Refresh Signal");
  auto* data = findProxy<GlobalDataProxy>();
  const std::int64_t secondsPassed = secondsSince(data->lastRefreshTime);
  if (secondsPassed <= data->nextCheckInterval) {
    PANEL_LOG(Trace, kComponent,
              "Ignoring auto refresh signal since seconds passed is less (%d) than the threshold: "
              "%d",
              static_cast<int>(secondsPassed), static_cast<int>(data->nextCheckInterval));
    return;
  }
  data->refreshTrigger = GlobalDataProxy::PERIODIC;
  data->refreshSource = "24 Hour";
  data->isRefreshRequested = true;
  refreshAppsPanel(notification);
}

void HandleAutoRefreshSignalCommand::refreshAppsPanel(const INotification&) {
  PANEL_LOG(Detail, kComponent, "Handling  Refresh Apps Panel");
  QZMGlobalCommonUtils::startPanelWorkflow(false);
}

}  // namespace velto::ProductsPanel
