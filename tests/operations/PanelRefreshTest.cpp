/*
 * Checks when a requested refresh runs, waits or is absorbed by another. The helpers refresh() and
 * startPostponed() return the names of the notifications sent during the call, and the tests read
 * the course of events from them. Open sessions and a run in progress make requests wait, and
 * startPostponed() later serves what has gathered. A full refresh covers the narrower ones, and a
 * search for updates takes a waiting refresh of the products along with it.
 */
#include "operations/PanelRefresh.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/base/NotificationBodies.h"
#include "platform/Clock.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
namespace Utils = QZMGlobalCommonUtils;

// A full refresh shows as kFullRun and a refresh of the products as kResolving followed by kList.
// While sessions are open, a request shows as kClosing alone.
constexpr char kClosing[] = "CLOSE_ERROR_STATE_SESSIONS_CMD";
constexpr char kFullRun[] = "START_APPS_PANEL_WORKFLOW_COMMAND";
constexpr char kResolving[] = "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND";
constexpr char kList[] = "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND";

class PanelRefreshTest : public testing::Test {
 protected:
  // A state in which refreshes may start. Tests that need a run in progress switch to
  // FETCH_ALL_PRODUCTS_INFORMATION_STATE.
  PanelRefreshTest() { session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE; }

  void setSessionOpen(bool isOpen) {
    panel.allSessions.setCurrentVersionUpdateAllSessionActive(isOpen);
  }
  static std::vector<std::string> refresh(RefreshScope scope) {
    const test::SentNotifications sent;
    Utils::refresh({scope});
    return sent.names();
  }
  static std::vector<std::string> startPostponed() {
    const test::SentNotifications sent;
    Utils::startPostponedRefresh();
    return sent.names();
  }

  test::Panel panel;
  GlobalDataProxy& data = panel.data;
  GlobalSessionProxy& session = panel.session;
};

TEST_F(PanelRefreshTest, AFullRefreshOutdatesTheServersTriggers) {
  const auto clock = platform::now.replaceWith([] { return std::int64_t{1234567}; });
  const test::SentNotifications sent;
  Utils::doFullRefresh(false);
  EXPECT_THAT(sent.names(), ElementsAre(kFullRun));
  for (const std::int64_t time :
       {data.lastRefreshTime, data.lastVersionTriggerTime, data.lastUpdateTriggerTime}) {
    // The clock's 1234567 milliseconds are kept as whole seconds, with the rest cut off.
    EXPECT_EQ(time, 1234);
  }
}

TEST_F(PanelRefreshTest, WaitsForTheEndOfAllSessions) {
  setSessionOpen(true);
  EXPECT_THAT(refresh(RefreshScope::ALL), ElementsAre(kClosing));
  EXPECT_THAT(refresh(RefreshScope::PRODUCTS), ElementsAre(kClosing));
  // The requests above are remembered, but nothing starts as long as a session is open.
  EXPECT_THAT(startPostponed(), IsEmpty());
  setSessionOpen(false);
  EXPECT_THAT(startPostponed(), ElementsAre(kFullRun)) << "which includes the other";
  data.refreshes.beginFullRun();
  // The full run took both requests over when it began, so neither is served twice.
  EXPECT_THAT(startPostponed(), IsEmpty());
}

TEST_F(PanelRefreshTest, GoesOnInAFrozenPanel) {
  data.FreezeState();
  // A waiting full refresh must not hold up the narrower request that follows.
  data.refreshes.holdBack({RefreshScope::ALL, RefreshSource::BROADCAST});
  EXPECT_THAT(refresh(RefreshScope::PRODUCTS), ElementsAre(kResolving, kList));
  EXPECT_THAT(refresh(RefreshScope::ALL), ElementsAre(kFullRun));
}

// A full run begins afresh whatever goes on. The others need what it finds.
TEST_F(PanelRefreshTest, OnlyAFullRunTakesTheRunsPlace) {
  const std::pair<RefreshScope, const char*> cases[] = {
      {RefreshScope::PRODUCTS, "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"},
      {RefreshScope::UPDATES, "EXECUTE_WORKFLOW"},
  };
  for (const auto& [scope, notification] : cases) {
    session.currentGlobalState = GlobalSessionProxy::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
    // During a run the request waits silently, without even asking for sessions to be closed.
    EXPECT_THAT(refresh(scope), IsEmpty()) << notification;
    session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
    // Just the first name is compared, as the products' refresh sends a second one.
    EXPECT_EQ(startPostponed().front(), notification);
  }
  session.currentGlobalState = GlobalSessionProxy::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
  // The same state that held back the others doesn't stop a full refresh.
  EXPECT_THAT(refresh(RefreshScope::ALL), ElementsAre(kFullRun));
}

TEST_F(PanelRefreshTest, ResolvesAllProductsAndShowsTheList) {
  ResolveAllProductsOptions options{false, true};
  test::Command resolve([&](const auto& notification) {
    // Copied while the notification is being delivered, so the options can be checked after
    // refresh() has returned.
    options = *test::bodyAs<const ResolveAllProductsOptions>(notification);
  });
  FacadeWrapper::getInstance()->registerCommand("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", &resolve);
  EXPECT_THAT(refresh(RefreshScope::PRODUCTS), ElementsAre("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                                                           "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
  EXPECT_TRUE(options.forceResolve);
  EXPECT_FALSE(options.skipStandAlonePatches);
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("isKPSServiceEnabled"))
      << "in another language others are installed";
}

TEST_F(PanelRefreshTest, LooksForUpdatesInARunOfItsOwn) {
  GlobalStateMachineVo run;
  test::Command machine(
      [&](const auto& sent) { run = *test::bodyAs<const GlobalStateMachineVo>(sent); });
  FacadeWrapper::getInstance()->registerCommand("EXECUTE_WORKFLOW", &machine);
  refresh(RefreshScope::UPDATES);
  // The refresh itself sets this state, as the command registered above does no more than record
  // the request.
  EXPECT_EQ(session.currentGlobalState, GlobalSessionProxy::INITIALIZE_BUSINESS_STATE);
  EXPECT_EQ(run.workflowType, GlobalStateMachineVo::UPDATES_RUN);
  EXPECT_TRUE(run.completion.empty());
  EXPECT_TRUE(run.skipNewCheck);
  EXPECT_FALSE(run.isFullRefresh || run.skipStandAlonePatches);
}

TEST_F(PanelRefreshTest, AFailedSearchForUpdatesLeavesOnlyTheProductsToDo) {
  test::Command machine([&](const auto& sent) {
    // Keeps the request as the current one, as the run that exitGlobalStateMachine() is to end
    // below.
    session.currentRequest = *test::bodyAs<const GlobalStateMachineVo>(sent);
  });
  FacadeWrapper::getInstance()->registerCommand("EXECUTE_WORKFLOW", &machine);
  const std::vector<std::string> work = {kResolving, kList};
  for (const bool isForProducts : {false, true}) {
    setSessionOpen(true);
    if (isForProducts) refresh(RefreshScope::PRODUCTS);
    refresh(RefreshScope::UPDATES);
    setSessionOpen(false);
    // Even with both requests waiting, a single run starts. The products' part stays with it and
    // comes up separately only if the run fails.
    EXPECT_THAT(startPostponed(), ElementsAre("EXECUTE_WORKFLOW"));
    session.currentStateStatus = GlobalSessionProxy::FAILED;
    const test::SentNotifications sent;
    session.exitGlobalStateMachine();
    // The two checks together rule out half a job: the list must be complete if the products were
    // asked for, and empty if they weren't.
    EXPECT_EQ(sent.names() == work, isForProducts);
    EXPECT_EQ(sent.names().empty(), !isForProducts);
  }
}

// Whoever closes the last session serves what waits by then.
TEST_F(PanelRefreshTest, TheLastSessionMayCloseAtOnce) {
  // Closes the session while refresh() is still sending kClosing. The request must therefore be
  // waiting before that notification goes out, or this call would find nothing to start.
  test::Command closing([&](const auto&) {
    setSessionOpen(false);
    Utils::startPostponedRefresh();
  });
  FacadeWrapper::getInstance()->registerCommand(kClosing, &closing);
  setSessionOpen(true);
  // The products are resolved once, inside the nested call, and not again when refresh() goes on.
  EXPECT_THAT(refresh(RefreshScope::PRODUCTS),
              ElementsAre(kClosing, "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                          "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
  EXPECT_FALSE(data.refreshes.isWaiting(RefreshScope::PRODUCTS));
}

}  // namespace
}  // namespace velto::ProductsPanel
