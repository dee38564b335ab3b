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
namespace Utils = QZMGlobalCommonUtils;

class PanelRefreshTest : public testing::Test {
 protected:
  void setSessionOpen(bool isOpen) {
    panel.allSessions.setCurrentVersionUpdateAllSessionActive(isOpen);
  }

  test::Panel panel;
  GlobalDataProxy& data = panel.data;
  const test::SentNotifications sent;
};

TEST_F(PanelRefreshTest, AFullRefreshStartsWhenNoSessionIsOpen) {
  const auto clock = platform::now.replaceWith([] { return std::int64_t{1234567}; });
  Utils::doFullRefresh(false);
  EXPECT_THAT(sent.names(), ElementsAre("START_APPS_PANEL_WORKFLOW_COMMAND"));
  EXPECT_TRUE(data.isRefreshRequested);
  EXPECT_FALSE(data.isFullRefreshPending);
  for (const std::int64_t time :
       {data.lastRefreshTime, data.lastVersionTriggerTime, data.lastUpdateTriggerTime}) {
    EXPECT_EQ(time, 1234);
  }
}

TEST_F(PanelRefreshTest, AnOpenSessionHoldsTheRefreshBack) {
  setSessionOpen(true);
  Utils::doFullRefresh(false);
  EXPECT_TRUE(data.isFullRefreshPending);
  EXPECT_FALSE(data.isRefreshRequested);
  EXPECT_FALSE(data.isResolvePending);
  Utils::resolveAndRefreshProductsIfSessionsClosed();
  EXPECT_TRUE(data.isResolvePending);
  EXPECT_THAT(sent.names(),
              ElementsAre("CLOSE_ERROR_STATE_SESSIONS_CMD", "CLOSE_ERROR_STATE_SESSIONS_CMD"));
}

TEST_F(PanelRefreshTest, ResolvesAllProductsAndShowsTheList) {
  ResolveAllProductsOptions options{false, true};
  test::Command resolve([&](const auto& notification) {
    options = *test::bodyAs<const ResolveAllProductsOptions>(notification);
  });
  FacadeWrapper::getInstance()->registerCommand("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", &resolve);
  Utils::resolveAndRefreshProductsIfSessionsClosed();
  EXPECT_THAT(sent.names(), ElementsAre("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                                        "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
  EXPECT_TRUE(options.forceResolve);
  EXPECT_FALSE(options.skipStandAlonePatches);
  EXPECT_FALSE(data.isResolvePending);
}

// Whoever closes the last session serves what is marked by then.
TEST_F(PanelRefreshTest, TheLastSessionMayCloseAtOnce) {
  test::Command closing([&](const auto&) {
    setSessionOpen(false);
    if (data.isResolvePending.exchange(false)) Utils::resolveAndRefreshProducts();
  });
  FacadeWrapper::getInstance()->registerCommand("CLOSE_ERROR_STATE_SESSIONS_CMD", &closing);
  setSessionOpen(true);
  Utils::resolveAndRefreshProductsIfSessionsClosed();
  EXPECT_THAT(sent.names(),
              ElementsAre("CLOSE_ERROR_STATE_SESSIONS_CMD", "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                          "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
  EXPECT_FALSE(data.isResolvePending);
}

}  // namespace
}  // namespace velto::ProductsPanel
