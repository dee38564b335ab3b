/*
 * Sends the command that starts a panel workflow and checks what follows from it: further
 * notifications, the global state and the property changes. The fixture begins with a signed-in
 * user, a ready business layer and no waiting refresh, which is the one case here where the
 * current run is kept. Each test changes that ground and then calls start().
 */
#include "core/workflow/ExecuteAppsPanelWorkflowCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/Analytics.h"
#include "platform/Clock.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

class ExecuteAppsPanelWorkflowCommandTest : public testing::Test {
 protected:
  ExecuteAppsPanelWorkflowCommandTest() {
    FacadeWrapper::getInstance()->registerCommand("START_APPS_PANEL_WORKFLOW_COMMAND", &command);
    panel.data.isBusinessLayerInitialized = true;
    panel.data.isSignedIn = true;
    panel.session.currentGlobalState = GlobalSessionProxy::PRE_FETCH_ICONS_STATE;
  }

  // The recorder has to exist before the notification is sent. The answer holds what the command
  // sets off, without the start command itself.
  std::vector<std::string> start() {
    const test::SentNotifications sent;
    notify(notifications::ExecuteAppsPanelWorkflowCommand::START_APPS_PANEL_WORKFLOW_COMMAND);
    return sent.followers();
  }

  test::Panel panel;
  ExecuteAppsPanelWorkflowCommand command;
  // Sleeping is replaced for as long as this member lives, so a wait within the command costs the
  // tests no time.
  const platform::Replaceable<void(double)>::Replacement noWaits =
      platform::sleepMs.replaceWith([](double) {});
};

TEST_F(ExecuteAppsPanelWorkflowCommandTest, DoesNothingBeforeItsCommandsAreThere) {
  panel.data.isBusinessLayerInitialized = false;
  EXPECT_THAT(start(), IsEmpty());
}

TEST_F(ExecuteAppsPanelWorkflowCommandTest, AUserWithoutARefreshKeepsTheRun) {
  EXPECT_THAT(start(), ElementsAre("SEND_ANALYTICS_COMMAND", "EXECUTE_WORKFLOW"));
  EXPECT_EQ(panel.session.currentGlobalState, GlobalSessionProxy::PRE_FETCH_ICONS_STATE);
  EXPECT_THAT(panel.manager.propertyChanges, IsEmpty());
}

TEST_F(ExecuteAppsPanelWorkflowCommandTest, OtherwiseAllDataIsForgotten) {
  for (const bool isSignedIn : {true, false}) {
    panel.data.isSignedIn = isSignedIn;
    // Either reason is enough alone: the first round has a waiting refresh, the second a
    // signed-out user and no refresh. State and changes are set back each time, because the first
    // round alters both.
    if (isSignedIn) panel.data.refreshes.add({RefreshScope::ALL});
    panel.session.currentGlobalState = GlobalSessionProxy::PRE_FETCH_ICONS_STATE;
    panel.manager.propertyChanges.clear();
    EXPECT_THAT(start(), ElementsAre("RESET_ALL_DATA_COMMAND", "SEND_ANALYTICS_COMMAND",
                                     "EXECUTE_WORKFLOW"));
    EXPECT_EQ(panel.session.currentGlobalState, GlobalSessionProxy::INITIALIZE_BUSINESS_STATE);
    // The refresh for ALL is used up by the start, so not even its part for PRODUCTS still waits.
    EXPECT_FALSE(panel.data.refreshes.isWaiting(RefreshScope::PRODUCTS));
    EXPECT_THAT(panel.manager.propertyChanges,
                ElementsAre(Pair("productsAppListChanged", HasSubstr("<ShowSpinner/>"))));
  }
}

TEST_F(ExecuteAppsPanelWorkflowCommandTest, ReportsWhatAskedForIt) {
  std::vector<std::string> events;
  test::Command analytics([&](const auto& notification) {
    auto* event = test::bodyAs<ETSInfoVO>(notification);
    events.push_back(event->eventName + " " +
                     event->extraAttributes["VORQ_APPS_PANEL_REFRESH_SOURCE"]);
  });
  FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  panel.data.refreshes.add({RefreshScope::ALL, RefreshSource::MANUAL});
  // The first start uses up the manual refresh. The second finds none and reports Login as its
  // source.
  start();
  start();
  EXPECT_THAT(events,
              ElementsAre("VORQ_APPS_PANEL_REFRESH Manual", "VORQ_APPS_PANEL_REFRESH Login"));
}

}  // namespace
}  // namespace velto::ProductsPanel
