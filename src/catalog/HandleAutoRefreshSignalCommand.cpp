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
constexpr char kRefreshing[] = "Handling  Refresh Apps Panel";

// Returns a positive number even when the clock was set back after that time.
std::int64_t secondsSince(std::int64_t time) {
  return std::abs(std::int64_t{static_cast<std::int32_t>(platform::nowInSeconds() - time)});
}

}  // namespace

HandleAutoRefreshSignalCommand::HandleAutoRefreshSignalCommand() {
  using namespace notifications::HandleAutoRefreshSignalCommand;
  on(PERIODIC_REFRESH_COMMAND_NAME_COMMAND, &HandleAutoRefreshSignalCommand::handleAutoRefresh);
  on(TRIGGER_APPS_REFRESH_COMMAND, &HandleAutoRefreshSignalCommand::refreshAppsPanel);
  on(CHECK_AND_TRIGGER_APPS_NOTIFICATION, [] {});
}

void HandleAutoRefreshSignalCommand::handleAutoRefresh() {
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
  PANEL_LOG(Detail, kComponent, "%s", kRefreshing);
  QZMGlobalCommonUtils::doFullRefresh(false, RefreshSource::PERIODIC);
}

void HandleAutoRefreshSignalCommand::refreshAppsPanel() {
  PANEL_LOG(Detail, kComponent, "%s", kRefreshing);
  QZMGlobalCommonUtils::startPanelWorkflow();
}

}  // namespace velto::ProductsPanel
