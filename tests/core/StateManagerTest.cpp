#include "core/workflow/StateManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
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
using testing::ElementsAreArray;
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
  }

  void start(const GlobalStateMachineVo* request = nullptr) {
    session.enterState(GlobalSessionProxy::INITIALIZE_BUSINESS_STATE, request);
    deliverAnswers();
  }
  void deliverAnswers() {
    while (!answers.empty()) {
      const std::string answer = answers.front();
      answers.erase(answers.begin());
      notify(answer.c_str());
    }
  }

  void perform(const PanelMVC::Interfaces::INotification& notification) {
    const std::string name = notification.getName();
    std::string entry = std::to_string(session.currentGlobalState) + " " + name;
    if (const auto* flags = bodyAs<const ProductListRefreshBody>(notification);
        flags != nullptr && name.starts_with("REFRESH")) {
      entry += flags->isFullRefresh ? " full" : " partial";
      if (flags->notifyAvailableUpdates) entry += " notify";
    }
    if (name.starts_with("RESOLVE") &&
        bodyAs<const ResolveAllProductsOptions>(notification)->forceResolve) {
      entry += " force";
    }
    performed.push_back(entry);
    if (const auto script = scripts.find(name); script != scripts.end()) {
      script->second();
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

}  // namespace
}  // namespace velto::ProductsPanel
