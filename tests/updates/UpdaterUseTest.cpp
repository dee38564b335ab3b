/*
 * Checks when closeUnusedUpdater() closes the updater, given the state and status of the run. It
 * stays open in READ_UPDATES_PREF_STATE and after the updates' information was fetched, and is
 * closed when that fetch has failed.
 */
#include "updates/UpdaterUse.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using Run = GlobalSessionProxy;

TEST(UpdaterUseTest, ARunKeepsTheUpdaterWhileItWaitsForAnAnswer) {
  const struct {
    Run::GlobalState state;
    Run::StateStatus status;
    bool isClosed;
  } cases[] = {
      {Run::READ_UPDATES_PREF_STATE, Run::SUCCEEDED, false},
      {Run::FETCH_ALL_PRODUCTS_INFORMATION_STATE, Run::SUCCEEDED, true},
      {Run::FETCH_ALL_UPDATES_INFORMATION_STATE, Run::SUCCEEDED, false},
      {Run::FETCH_ALL_UPDATES_INFORMATION_STATE, Run::FAILED, true},
      {Run::DOWNLOADING_STATE, Run::SUCCEEDED, true},
  };
  for (const auto& [state, status, isClosed] : cases) {
    SCOPED_TRACE(state);
    // A new panel for each case, so that no message of an earlier one is counted.
    test::UpdatingPanel panel;
    panel.session.currentGlobalState = state;
    panel.session.currentStateStatus = status;
    closeUnusedUpdater();
    const std::vector<std::string> names = panel.host.messageNames();
    EXPECT_EQ(std::ranges::count(names, "closeUpdaterCore"), isClosed ? 1 : 0);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
