/*
 * Checks when a refresh signal starts a new run of the panel and when it is ignored. A test sets
 * the last refresh time against a fixed clock, sends a notification, and reads the outcome from
 * the notifications that follow and from the refreshes that wait in the panel's data. The command
 * is registered under both of its notification names before a test body runs.
 */
#include "catalog/HandleAutoRefreshSignalCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

// In seconds, while the replaced clock returns a thousand times as much. The value doesn't fit in
// 32 bits.
constexpr std::int64_t kNow = 10'000'000'000;

class HandleAutoRefreshSignalCommandTest : public testing::Test {
 protected:
  HandleAutoRefreshSignalCommandTest() {
    for (const char* name : {"PeriodicRefresh", "TRIGGER_APPS_REFRESH_COMMAND"}) {
      FacadeWrapper::getInstance()->registerCommand(name, &command);
    }
  }

  // Declared before the panel, so the time is already fixed while the panel is built.
  const platform::Replaceable<std::int64_t()>::Replacement clock =
      platform::now.replaceWith([] { return kNow * 1000; });
  test::Panel panel;
  GlobalDataProxy& data = panel.data;
  HandleAutoRefreshSignalCommand command;
};

TEST_F(HandleAutoRefreshSignalCommandTest, TheHostsSignalCountsOnceItIsTime) {
  const struct {
    // The distance must exceed the threshold in either direction: 86400 is too little, 86401 and
    // -86401 are enough. One download error brings the threshold down to 1800 and two make it
    // 3600; with three, 3601 no longer suffices.
    std::int64_t secondsPassed;
    int downloadErrors;
    bool isTime;
  } cases[] = {
      {86400, 0, false},
      {86401, 0, true},
      // The clock was set back.
      {-86400, 0, false},
      {-86401, 0, true},
      {std::int64_t{1} << 31, 0, true},
      {1800, 1, false},
      {1801, 1, true},
      {3600, 2, false},
      {3601, 2, true},
      {3601, 3, false},
  };
  for (const auto& [secondsPassed, downloadErrors, isTime] : cases) {
    // The rows share one panel, so the errors and refreshes of the row before have to go first.
    data.resetDownloadError();
    for (int i = 0; i < downloadErrors; ++i) data.reportDownloadError();
    data.lastRefreshTime = kNow - secondsPassed;
    data.refreshes.take();
    const test::SentNotifications sent;
    test::send("PeriodicRefresh");
    // An ignored signal causes no further notification, so it is itself the last one.
    EXPECT_EQ(sent.names().back(), isTime ? "START_APPS_PANEL_WORKFLOW_COMMAND" : "PeriodicRefresh")
        << secondsPassed;
    EXPECT_EQ(data.refreshes.isWaiting(RefreshScope::ALL), isTime) << "for the workflow";
    EXPECT_EQ(data.refreshes.beginFullRun(),
              isTime ? RefreshSource::PERIODIC : RefreshSource::LOGIN);
    EXPECT_EQ(data.lastRefreshTime, isTime ? kNow : kNow - secondsPassed);
  }
}

TEST_F(HandleAutoRefreshSignalCommandTest, SaysWhyItIgnoresASignal) {
  data.lastRefreshTime = kNow - 60;
  const test::LogCapture log;
  test::send("PeriodicRefresh");
  EXPECT_TRUE(log.has(10,
                      "Ignoring auto refresh signal since seconds passed is less (60) than the "
                      "threshold: 86400"));
}

TEST_F(HandleAutoRefreshSignalCommandTest, ASignInRefreshesAtOnce) {
  // One second would be far too little for the periodic signal.
  data.lastRefreshTime = kNow - 1;
  const test::SentNotifications sent;
  test::send("TRIGGER_APPS_REFRESH_COMMAND");
  EXPECT_THAT(sent.names(),
              ElementsAre("TRIGGER_APPS_REFRESH_COMMAND", "START_APPS_PANEL_WORKFLOW_COMMAND"));
  EXPECT_EQ(data.lastRefreshTime, kNow);
  EXPECT_EQ(data.lastVersionTriggerTime, kNow);
  EXPECT_EQ(data.lastUpdateTriggerTime, kNow);
  EXPECT_FALSE(data.refreshes.isWaiting(RefreshScope::ALL)) << "what is known stays";
}

TEST_F(HandleAutoRefreshSignalCommandTest, WaitsForOpenSessions) {
  panel.allSessions.setCurrentVersionUpdateAllSessionActive(true);
  // The refresh is long due, but an active session has to be closed first, so no workflow starts
  // and the refresh stays waiting.
  data.lastRefreshTime = 0;
  const test::SentNotifications sent;
  test::send("PeriodicRefresh");
  EXPECT_THAT(sent.names(), ElementsAre("PeriodicRefresh", "CLOSE_ERROR_STATE_SESSIONS_CMD"));
  EXPECT_TRUE(data.refreshes.isWaiting(RefreshScope::ALL));
}

}  // namespace
}  // namespace velto::ProductsPanel
