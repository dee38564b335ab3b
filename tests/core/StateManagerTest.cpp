#include "core/workflow/StateManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/base/NotificationBodies.h"
#include "core/workflow/WorkflowManager.h"
#include "platform/Clock.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// A run whose actions are scripted: each succeeds at once, and those that ask somebody outside are
// answered when nothing else is left to do.
class StateManagerTest : public testing::Test {
 protected:
  StateManagerTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("EXECUTE_WORKFLOW_MANAGER", &workflowManager);
    for (const char* name :
         {"EXECUTE_WORKFLOW", "RUV_UPDATE_CHECK_RESULT_COMMAND", "AVAILABLE_PRODUCTS_FETCHED",
          "AVAILABLE_UPDATES_FETCHED", "PRODUCTS_INFO_PARSED", "ICONS_PREFETCHED",
          "UPDATES_PREFERENCES_READ_COMPLETE"}) {
      facade->registerCommand(name, &stateManager);
    }
    for (const char* name :
         {"INITIAL_VIEW_SHOW", "PREPROCESS_APPLET", "READ_GLOBAL_PREF_COMMAND",
          "READ_UPDATES_PREFERENCE", "TRIGGER_RUV_UPDATE_COMMAND", "PREFETCH_PRODUCTS_ICONS",
          "LOAD_PREFERENCES_FOR_CURRENT", "FETCH_AVAILABLE_UPDATES", "PARSE_AVAILABLE_UPDATES",
          "FETCH_AVAILABLE_PRODUCTS", "PARSE_AVAILABLE_PRODUCTS",
          "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND",
          "populateUpdaterPrefsSignal", "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"}) {
      facade->registerCommand(name, &others);
    }
    data.isSignedIn = true;
    updatesRun.completion = {Signal<StateManagerTest>{"updatesRefreshed"}, this};
    updatesRun.workflowType = GlobalStateMachineVo::UPDATES_RUN;
  }

  void start(const GlobalStateMachineVo* request = nullptr) {
    session.enterState(GlobalSessionProxy::INITIALIZE_BUSINESS_STATE, request);
    deliverAnswers();
  }
  void goOn() {
    notify(notifications::StateManager::EXECUTE_WORKFLOW);
    deliverAnswers();
  }
  void deliverAnswers() {
    while (!answers.empty()) {
      const std::string answer = answers.front();
      answers.erase(answers.begin());
      test::send(answer);
    }
  }

  void perform(const PanelMVC::Interfaces::INotification& notification) {
    const std::string name = notification.getName();
    std::string entry = std::to_string(session.currentGlobalState) + " " + name;
    if (const auto* flags = test::bodyAs<const ProductListRefreshBody>(notification);
        flags != nullptr && name.starts_with("REFRESH")) {
      entry += flags->isFullRefresh ? " full" : " partial";
      if (flags->notifyAvailableUpdates) entry += " notify";
    }
    if (name.starts_with("RESOLVE") &&
        test::bodyAs<const ResolveAllProductsOptions>(notification)->forceResolve) {
      entry += " force";
    }
    performed.push_back(entry);
    if (const auto script = scripts.find(name); script != scripts.end()) {
      const auto perform = script->second;  // which may change the scripts
      perform();
    } else if (const auto answer = kAnswers.find(name); answer != kAnswers.end()) {
      answers.push_back(answer->second);
    }
  }

  int exits() const {
    return static_cast<int>(std::ranges::count(panel.host.messageNames(), "closeUpdaterCore"));
  }

  const std::map<std::string, std::string> kAnswers = {
      {"PREFETCH_PRODUCTS_ICONS", "ICONS_PREFETCHED"},
      {"READ_UPDATES_PREFERENCE", "UPDATES_PREFERENCES_READ_COMPLETE"},
      {"FETCH_AVAILABLE_PRODUCTS", "AVAILABLE_PRODUCTS_FETCHED"},
      {"PARSE_AVAILABLE_PRODUCTS", "PRODUCTS_INFO_PARSED"},
      {"FETCH_AVAILABLE_UPDATES", "AVAILABLE_UPDATES_FETCHED"},
  };
  GlobalStateMachineVo updatesRun;
  std::map<std::string, std::function<void()>> scripts;  // in place of the answer
  std::vector<std::string> answers;
  std::vector<std::string> performed;  // each with the state that it was sent in

  test::Panel panel;
  GlobalSessionProxy& session = panel.session;
  GlobalDataProxy& data = panel.data;
  StateManager stateManager;
  WorkflowManager workflowManager;
  test::Command others{[this](const auto& notification) { perform(notification); }};
  const platform::Replaceable<void(double)>::Replacement noWaits =
      platform::sleepMs.replaceWith([](double) {});
  const test::LogCapture log;
};

TEST_F(StateManagerTest, AFullRunEndsWithTheList) {
  session.globalPreference.lastVisitedCreativeField.set("Photo");
  start();
  EXPECT_THAT(
      performed,
      ElementsAre("2 INITIAL_VIEW_SHOW", "5 PREPROCESS_APPLET", "10 PREFETCH_PRODUCTS_ICONS",
                  "6 READ_GLOBAL_PREF_COMMAND", "7 READ_UPDATES_PREFERENCE",
                  "14 LOAD_PREFERENCES_FOR_CURRENT", "19 FETCH_AVAILABLE_PRODUCTS",
                  "19 PARSE_AVAILABLE_PRODUCTS", "19 RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                  "19 REFRESH_PRODUCTS_ARRAY_LIST_COMMAND full", "17 FETCH_AVAILABLE_UPDATES",
                  "18 PARSE_AVAILABLE_UPDATES", "20 RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                  "23 REFRESH_PRODUCTS_ARRAY_LIST_COMMAND full",
                  "23 REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", "24 populateUpdaterPrefsSignal",
                  "25 PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"));
  EXPECT_EQ(session.currentGlobalState, 26);
  EXPECT_EQ(exits(), 1);
  EXPECT_THAT(panel.manager.filterChanges, ElementsAre("Photo"));
  EXPECT_TRUE(panel.manager.arePreferencesEnabled);
}

// It reports to whoever asked for it, and the next run is a full one again.
TEST_F(StateManagerTest, AnUpdatesRunLeavesTheCatalogueAlone) {
  std::vector<const void*> reports;
  test::Command requester(
      [&](const auto& notification) { reports.push_back(notification.getBody()); });
  FacadeWrapper::getInstance()->registerCommand("updatesRefreshed", &requester);
  data.hasIconsPrefetched = true;
  start(&updatesRun);
  EXPECT_THAT(
      performed,
      ElementsAre("5 PREPROCESS_APPLET", "6 READ_GLOBAL_PREF_COMMAND", "7 READ_UPDATES_PREFERENCE",
                  "14 LOAD_PREFERENCES_FOR_CURRENT", "17 FETCH_AVAILABLE_UPDATES",
                  "18 PARSE_AVAILABLE_UPDATES", "20 RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND force",
                  "23 REFRESH_PRODUCTS_ARRAY_LIST_COMMAND partial notify",
                  "24 populateUpdaterPrefsSignal", "25 PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"));
  EXPECT_EQ(session.currentGlobalState, 26);
  EXPECT_EQ(exits(), 1);
  EXPECT_THAT(reports, ElementsAre(this));
  EXPECT_EQ(session.getCurrentWorkflow(), 0);
}

TEST_F(StateManagerTest, AnUpdatesRunDoesNotWaitForTheRetryOfAnother) {
  session.currentStateStatus = 0;
  start(&updatesRun);
  EXPECT_EQ(exits(), 1);
  EXPECT_EQ(session.currentGlobalState, 26);
}

TEST_F(StateManagerTest, SuppressedUpdatesAreNotFetched) {
  session.isUpdatesPreferenceRead = true;
  start();
  EXPECT_THAT(performed, Not(Contains("17 FETCH_AVAILABLE_UPDATES")));
  EXPECT_THAT(performed, Contains("18 PARSE_AVAILABLE_UPDATES"));
  EXPECT_EQ(session.currentGlobalState, 26);
}

TEST_F(StateManagerTest, RestsWithTheIconsUntilAUserIsThere) {
  data.isSignedIn = false;
  start();
  EXPECT_EQ(session.currentGlobalState, 10);
  EXPECT_EQ(performed.back(), "10 PREFETCH_PRODUCTS_ICONS");
  EXPECT_TRUE(log.has(30, "Inside ICONS_PREFETCHED  state !globalDataProxy->isSignedIn. breaking"));

  data.isSignedIn = true;
  performed.clear();
  goOn();
  EXPECT_THAT(performed, IsEmpty()) << "the icons are still being fetched";
  data.hasIconsPrefetched = true;
  goOn();
  EXPECT_EQ(performed.front(), "6 READ_GLOBAL_PREF_COMMAND");
  EXPECT_EQ(session.currentGlobalState, 26);
}

TEST_F(StateManagerTest, AFailedStepIsTriedAgain) {
  const struct {
    const char* action;
    int state;      // in which it fails
    int restState;  // where the run stays
  } cases[] = {
      {"INITIAL_VIEW_SHOW", 2, 2},
      {"PREPROCESS_APPLET", 5, 5},
      {"READ_GLOBAL_PREF_COMMAND", 6, 6},
      {"LOAD_PREFERENCES_FOR_CURRENT", 14, 14},
      {"PARSE_AVAILABLE_UPDATES", 18, 18},
      {"RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", 20, 20},
      {"REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", 23, 23},
      {"populateUpdaterPrefsSignal", 24, 25},
      {"PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND", 25, 25},
  };
  data.hasIconsPrefetched = true;
  int completeRuns = 0;
  for (const auto& [action, state, restState] : cases) {
    SCOPED_TRACE(action);
    scripts[action] = [&, state = state] {
      if (session.currentGlobalState == state) session.currentStateStatus = 0;
    };
    start();
    EXPECT_EQ(session.currentGlobalState, restState);
    EXPECT_EQ(exits(), completeRuns);

    scripts.clear();
    session.currentStateStatus = 1;
    goOn();
    EXPECT_EQ(session.currentGlobalState, 26);
    EXPECT_EQ(exits(), ++completeRuns);
  }
}

TEST_F(StateManagerTest, AStoppedRunPerformsNothing) {
  session.isGlobalWorkflowEnabled = false;
  start();
  EXPECT_THAT(performed, ElementsAre("2 INITIAL_VIEW_SHOW"));
}

// As a global error does in an updates run.
TEST_F(StateManagerTest, AnActionMayEndTheRun) {
  data.hasIconsPrefetched = true;
  int ends = 0;
  for (const char* action :
       {"PREPROCESS_APPLET", "PARSE_AVAILABLE_UPDATES", "populateUpdaterPrefsSignal",
        "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"}) {
    scripts = {{action, [&] { session.exitGlobalStateMachine(); }}};
    start(&updatesRun);
    EXPECT_THAT(performed.back(), testing::EndsWith(action));
    EXPECT_EQ(session.currentGlobalState, 26);
    EXPECT_EQ(exits(), ++ends) << action;
  }
}

// As a request for a product that the catalogue doesn't have yet.
TEST_F(StateManagerTest, AnActionMayStartAnotherRun) {
  scripts["PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"] = [&] {
    scripts.clear();
    session.resetQZMStates();
    notify(notifications::StateManager::EXECUTE_WORKFLOW);
  };
  start();
  EXPECT_EQ(session.currentGlobalState, 10) << "the new run waits for its icons";
  EXPECT_EQ(exits(), 0);
  data.isIconPrefetchInProgress = false;
  goOn();
  EXPECT_EQ(session.currentGlobalState, 26);
  EXPECT_EQ(exits(), 1);
}

TEST_F(StateManagerTest, AClientThatInstallsAProductNeedsNoList) {
  panel.manager.commandLine["mode"] = "wamProductInstall";
  data.isSignedIn = false;
  start();
  EXPECT_THAT(performed, ElementsAre("2 INITIAL_VIEW_SHOW", "5 PREPROCESS_APPLET",
                                     "6 READ_GLOBAL_PREF_COMMAND"));
  EXPECT_EQ(session.currentGlobalState, 6);

  performed.clear();
  goOn();
  EXPECT_THAT(performed,
              ElementsAre("6 READ_GLOBAL_PREF_COMMAND", "7 READ_UPDATES_PREFERENCE",
                          "14 LOAD_PREFERENCES_FOR_CURRENT", "19 FETCH_AVAILABLE_PRODUCTS",
                          "19 PARSE_AVAILABLE_PRODUCTS", "20 RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                          "25 PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"));
  EXPECT_EQ(exits(), 1);
}

TEST_F(StateManagerTest, TheApplicationManagerMayUpdateItselfFirst) {
  bool mustUpdate = true;
  notify(notifications::StateManager::RUV_UPDATE_CHECK_RESULT_COMMAND, &mustUpdate);
  EXPECT_THAT(performed, ElementsAre("9 TRIGGER_RUV_UPDATE_COMMAND"));
  mustUpdate = false;
  notify(notifications::StateManager::RUV_UPDATE_CHECK_RESULT_COMMAND, &mustUpdate);
  EXPECT_EQ(performed.back(), "10 PREFETCH_PRODUCTS_ICONS");
}

}  // namespace
}  // namespace velto::ProductsPanel
