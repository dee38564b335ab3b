/*
 * Drives whole runs of the state machine through the facade: StateManager and WorkflowManager are
 * the real ones, while one recording command stands in for the others that they send work to.
 * `perform` logs each request with the state it was sent in, then runs a script or queues the
 * matching answer. Queued answers go out through `deliverAnswers` after the call that asked has
 * returned, so a run advances in stretches, from one waiting state to the next. The tests compare
 * the log, the state in which the run rests, and the number of close messages at the host.
 */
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
using State = GlobalSessionProxy::GlobalState;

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
    // These requests all end up in `perform`. One without an entry in `kAnswers` counts as done as
    // soon as the call returns.
    for (const char* name :
         {"INITIAL_VIEW_SHOW", "PREPROCESS_APPLET", "READ_GLOBAL_PREF_COMMAND",
          "READ_UPDATES_PREFERENCE", "TRIGGER_RUV_UPDATE_COMMAND", "PREFETCH_PRODUCTS_ICONS",
          "LOAD_PREFERENCES_FOR_CURRENT", "FETCH_AVAILABLE_UPDATES", "PARSE_AVAILABLE_UPDATES",
          "FETCH_AVAILABLE_PRODUCTS", "PARSE_AVAILABLE_PRODUCTS",
          "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND",
          "populateUpdaterPrefsSignal", "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"}) {
      facade->registerCommand(name, &others);
    }
    // Without a user a full run would rest at the icons, so being signed in is the default here
    // and the tests that need the other case unset it.
    data.isSignedIn = true;
    // The signal is what gets sent when the updates run is over, and `this` identifies who asked
    // for it.
    updatesRun.completion = {Signal<StateManagerTest>{"updatesRefreshed"}, this};
    updatesRun.workflowType = GlobalStateMachineVo::UPDATES_RUN;
  }

  // `enterState` works through the states at once up to the first that waits for an answer;
  // `deliverAnswers` then carries the run on to its end or to where it rests.
  void start() {
    session.enterState(GlobalSessionProxy::INITIALIZE_BUSINESS_STATE);
    deliverAnswers();
  }
  void lookForUpdates() {
    session.startUpdatesRun(updatesRun);
    deliverAnswers();
  }
  // Names no state, so the run picks up from the one in which it rests.
  void goOn() {
    notify(notifications::StateManager::EXECUTE_WORKFLOW);
    deliverAnswers();
  }
  void deliverAnswers() {
    while (!answers.empty()) {
      // The copy and the erase come before the send, because the send can make the run perform
      // further requests, which append to `answers` while this loop is under way.
      const std::string answer = answers.front();
      answers.erase(answers.begin());
      test::send(answer);
    }
  }

  void perform(const PanelMVC::Interfaces::INotification& notification) {
    const std::string name = notification.getName();
    std::string entry = session.getCurrentStateName() + ": " + name;
    // A refresh with a body is logged by its flags: `isFullRefresh` false and
    // `notifyAvailableUpdates` true give " partial notify". One without a body gets no suffix, as
    // the second refresh at the end of a full run shows.
    if (const auto* flags = test::bodyAs<const ProductListRefreshBody>(notification);
        flags != nullptr && name.starts_with("REFRESH")) {
      entry += flags->isFullRefresh ? " full" : " partial";
      if (flags->notifyAvailableUpdates) entry += " notify";
    }
    // A resolve request has to carry its options, since they are read without asking whether there
    // is a body.
    if (name.starts_with("RESOLVE") &&
        test::bodyAs<const ResolveAllProductsOptions>(notification)->forceResolve) {
      entry += " force";
    }
    performed.push_back(entry);
    // A script takes the place of the answer. If the run is to get past a state that waits, the
    // script has to queue the answer itself, as those for FETCH_AVAILABLE_PRODUCTS do.
    if (const auto script = scripts.find(name); script != scripts.end()) {
      const auto perform = script->second;  // which may change the scripts
      perform();
    } else if (const auto answer = kAnswers.find(name); answer != kAnswers.end()) {
      answers.push_back(answer->second);
    }
  }

  // Counts from the start of the test, so a test with several runs compares with a running total.
  int exits() const {
    return static_cast<int>(std::ranges::count(panel.host.messageNames(), "closeUpdaterCore"));
  }

  // Maps each request that makes its state wait to the notification that StateManager takes as the
  // answer.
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

  // Comes before the references below, which are bound to its parts, and before the commands,
  // which are thus destroyed while the panel still exists.
  test::Panel panel;
  GlobalSessionProxy& session = panel.session;
  GlobalDataProxy& data = panel.data;
  StateManager stateManager;
  WorkflowManager workflowManager;
  test::Command others{[this](const auto& notification) { perform(notification); }};
  // Keeps the tests from really sleeping wherever the code under test waits through
  // `platform::sleepMs`.
  const platform::Replaceable<void(double)>::Replacement noWaits =
      platform::sleepMs.replaceWith([](double) {});
  const test::LogCapture log;
};

TEST_F(StateManagerTest, AFullRunEndsWithTheList) {
  session.globalPreference.lastVisitedCreativeField.set("Photo");
  start();
  // The catalogue is resolved and refreshed before the updates are fetched, and again once they
  // are parsed, so the products don't have to wait for the updates.
  EXPECT_THAT(
      performed,
      ElementsAre(
          "INIT_VIEW_STATE: INITIAL_VIEW_SHOW", "PREPROCESS_APPLET_STATE: PREPROCESS_APPLET",
          "PRE_FETCH_ICONS_STATE: PREFETCH_PRODUCTS_ICONS",
          "READ_GLOBAL_PREF_STATE: READ_GLOBAL_PREF_COMMAND",
          "READ_UPDATES_PREF_STATE: READ_UPDATES_PREFERENCE",
          "LOAD_PREFERENCES: LOAD_PREFERENCES_FOR_CURRENT",
          "FETCH_ALL_PRODUCTS_INFORMATION_STATE: FETCH_AVAILABLE_PRODUCTS",
          "FETCH_ALL_PRODUCTS_INFORMATION_STATE: PARSE_AVAILABLE_PRODUCTS",
          "FETCH_ALL_PRODUCTS_INFORMATION_STATE: RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
          "FETCH_ALL_PRODUCTS_INFORMATION_STATE: REFRESH_PRODUCTS_ARRAY_LIST_COMMAND full",
          "FETCH_ALL_UPDATES_INFORMATION_STATE: FETCH_AVAILABLE_UPDATES",
          "PARSE_ALL_UPDATES_INFORMATION_STATE: PARSE_AVAILABLE_UPDATES",
          "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE: RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
          "SHOW_ALL_PRODUCTS_INFO_STATE: REFRESH_PRODUCTS_ARRAY_LIST_COMMAND full",
          "SHOW_ALL_PRODUCTS_INFO_STATE: REFRESH_PRODUCTS_ARRAY_LIST_COMMAND",
          "ADD_CHANNELS_IN_UPDATER_PREFS: populateUpdaterPrefsSignal",
          "PROCESS_DOWNLOAD_REQUESTS_STATE: PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"));
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
  EXPECT_EQ(exits(), 1);
  // The category visited last is applied as the filter, and just once, although the list is
  // refreshed three times.
  EXPECT_THAT(panel.manager.filterChanges, ElementsAre("Photo"));
  EXPECT_TRUE(panel.manager.arePreferencesEnabled);
}

// It reports to whoever asked for it, and the next run is a full one again.
TEST_F(StateManagerTest, AnUpdatesRunLeavesTheCatalogueAlone) {
  std::vector<const void*> reports;
  test::Command requester(
      [&](const auto& notification) { reports.push_back(notification.getBody()); });
  FacadeWrapper::getInstance()->registerCommand("updatesRefreshed", &requester);
  data.icons = IconsState::THERE;
  lookForUpdates();
  // Compared with a full run, the initial view, the icons and the product fetch are absent. The
  // resolve step is forced, and the single refresh is a partial one that also announces the
  // updates.
  EXPECT_THAT(
      performed,
      ElementsAre(
          "PREPROCESS_APPLET_STATE: PREPROCESS_APPLET",
          "READ_GLOBAL_PREF_STATE: READ_GLOBAL_PREF_COMMAND",
          "READ_UPDATES_PREF_STATE: READ_UPDATES_PREFERENCE",
          "LOAD_PREFERENCES: LOAD_PREFERENCES_FOR_CURRENT",
          "FETCH_ALL_UPDATES_INFORMATION_STATE: FETCH_AVAILABLE_UPDATES",
          "PARSE_ALL_UPDATES_INFORMATION_STATE: PARSE_AVAILABLE_UPDATES",
          "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE: RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND force",
          "SHOW_ALL_PRODUCTS_INFO_STATE: REFRESH_PRODUCTS_ARRAY_LIST_COMMAND partial notify",
          "ADD_CHANNELS_IN_UPDATER_PREFS: populateUpdaterPrefsSignal",
          "PROCESS_DOWNLOAD_REQUESTS_STATE: PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"));
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
  EXPECT_EQ(exits(), 1);
  // The body of the report is the pointer given in `completion`, so a receiver can tell its own
  // request from that of another.
  EXPECT_THAT(reports, ElementsAre(this));
  EXPECT_EQ(session.getCurrentWorkflow(), GlobalStateMachineVo::FULL_RUN);
}

TEST_F(StateManagerTest, AnUpdatesRunDoesNotWaitForTheRetryOfAnother) {
  // A failed status left over from an earlier run would otherwise hold the new run at its first
  // step.
  session.currentStateStatus = GlobalSessionProxy::FAILED;
  lookForUpdates();
  EXPECT_EQ(exits(), 1);
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
}

TEST_F(StateManagerTest, AnUpdatesRunWaitsForTheRunBeforeIt) {
  int reports = 0;
  test::Command requester([&](const auto&) { ++reports; });
  FacadeWrapper::getInstance()->registerCommand("updatesRefreshed", &requester);
  // Has `panel` as its receiver, an address other than the fixture's, so that `forgetRequester`
  // can withdraw this request and leave the other in place.
  const GlobalStateMachineVo cancelled{
      .completion = {Signal<test::Panel>{"updatesRefreshed"}, &panel},
      .workflowType = GlobalStateMachineVo::UPDATES_RUN};
  data.icons = IconsState::THERE;
  session.enterState(GlobalSessionProxy::INITIALIZE_BUSINESS_STATE);
  session.startUpdatesRun(cancelled);
  session.startUpdatesRun(updatesRun);
  session.forgetRequester(&panel);
  // The full run still waits for the answer about the preferences: neither of the two requests has
  // interrupted it.
  EXPECT_EQ(session.currentGlobalState, State::READ_UPDATES_PREF_STATE);
  deliverAnswers();
  // Only PREPROCESS_APPLET ends this way, and each run logs it once. Two entries therefore mean
  // the full run and a single updates run; a third would mean that the withdrawn request had been
  // served too.
  EXPECT_THAT(std::ranges::count_if(
                  performed, [](const std::string& work) { return work.ends_with("APPLET"); }),
              2);
  EXPECT_EQ(exits(), 2);
  EXPECT_EQ(reports, 1);
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
}

// The interface layer may answer twice, or when the run has given way to another.
TEST_F(StateManagerTest, AnAnswerThatNobodyWaitsForStartsNothing) {
  // The run is already over when the loop sends all five answers once more, so none of them
  // matches a state that waits.
  start();
  performed.clear();
  for (const auto& [request, answer] : kAnswers) {
    test::send(answer);
    EXPECT_THAT(performed, IsEmpty()) << answer;
  }
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
}

TEST_F(StateManagerTest, AFailedUpdatesRunLeavesNoRequestWaiting) {
  // Fails in the middle of the run, with a download request that the run would have handled in its
  // last step.
  scripts["PARSE_AVAILABLE_UPDATES"] = [&] {
    session.globalSessionData.inputDownloadRequests.emplace_back();
    session.currentStateStatus = GlobalSessionProxy::FAILED;
    session.exitGlobalStateMachine();
  };
  lookForUpdates();
  // The logged state shows that the request is handled after the failed run has ended, not in a
  // step of it.
  EXPECT_EQ(performed.back(), "DOWNLOADING_STATE: PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND");
}

TEST_F(StateManagerTest, SuppressedUpdatesAreNotFetched) {
  session.isUpdatesPreferenceRead = true;
  start();
  EXPECT_THAT(performed,
              Not(Contains("FETCH_ALL_UPDATES_INFORMATION_STATE: FETCH_AVAILABLE_UPDATES")));
  // Only the fetch drops out. The parse step still takes place, and the run goes on to its end.
  EXPECT_THAT(performed, Contains("PARSE_ALL_UPDATES_INFORMATION_STATE: PARSE_AVAILABLE_UPDATES"));
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
}

TEST_F(StateManagerTest, RestsWithTheIconsUntilAUserIsThere) {
  data.isSignedIn = false;
  start();
  // The answer about the icons has come, but without a user it doesn't move the run on.
  EXPECT_EQ(session.currentGlobalState, State::PRE_FETCH_ICONS_STATE);
  EXPECT_EQ(performed.back(), "PRE_FETCH_ICONS_STATE: PREFETCH_PRODUCTS_ICONS");
  EXPECT_TRUE(log.has(30, "Inside ICONS_PREFETCHED  state !globalDataProxy->isSignedIn. breaking"));

  data.isSignedIn = true;
  performed.clear();
  // The queued answer doesn't touch `data.icons`, so the fetch still counts as open. Going on now
  // must neither skip the icons nor ask for them a second time.
  goOn();
  EXPECT_THAT(performed, IsEmpty()) << "the icons are still being fetched";
  data.icons = IconsState::THERE;
  goOn();
  EXPECT_EQ(performed.front(), "READ_GLOBAL_PREF_STATE: READ_GLOBAL_PREF_COMMAND");
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
}

TEST_F(StateManagerTest, AFailedStepIsTriedAgain) {
  using enum State;
  // The run stays where it failed, with one exception: a failure in ADD_CHANNELS_IN_UPDATER_PREFS
  // shows only in the next state, PROCESS_DOWNLOAD_REQUESTS_STATE. None of these actions has an
  // entry in `kAnswers`, so the scripts suppress no answer.
  const struct {
    const char* action;
    State state;      // in which it fails
    State restState;  // where the run stays
  } cases[] = {
      {"INITIAL_VIEW_SHOW", INIT_VIEW_STATE, INIT_VIEW_STATE},
      {"PREPROCESS_APPLET", PREPROCESS_APPLET_STATE, PREPROCESS_APPLET_STATE},
      {"READ_GLOBAL_PREF_COMMAND", READ_GLOBAL_PREF_STATE, READ_GLOBAL_PREF_STATE},
      {"LOAD_PREFERENCES_FOR_CURRENT", LOAD_PREFERENCES, LOAD_PREFERENCES},
      {"PARSE_AVAILABLE_UPDATES", PARSE_ALL_UPDATES_INFORMATION_STATE,
       PARSE_ALL_UPDATES_INFORMATION_STATE},
      {"RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE,
       RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE},
      {"REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", SHOW_ALL_PRODUCTS_INFO_STATE,
       SHOW_ALL_PRODUCTS_INFO_STATE},
      {"populateUpdaterPrefsSignal", ADD_CHANNELS_IN_UPDATER_PREFS,
       PROCESS_DOWNLOAD_REQUESTS_STATE},
      {"PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND", PROCESS_DOWNLOAD_REQUESTS_STATE,
       PROCESS_DOWNLOAD_REQUESTS_STATE},
  };
  data.icons = IconsState::THERE;
  int completeRuns = 0;
  for (const auto& [action, state, restState] : cases) {
    SCOPED_TRACE(action);
    scripts[action] = [&, state = state] {
      // The resolve and refresh requests are also sent while the products are fetched. Without
      // this check they would fail there, before the state that the case is about.
      if (session.currentGlobalState != state) return;
      session.currentStateStatus = GlobalSessionProxy::FAILED;
    };
    start();
    EXPECT_EQ(session.currentGlobalState, restState);
    // A run that rests after a failure hasn't closed anything, so the count is still that of the
    // completed runs.
    EXPECT_EQ(exits(), completeRuns);

    scripts.clear();
    // Plays the retry: the status is put back, and the run continues from the state in which it
    // rests, this time to the end and with one more close message.
    session.currentStateStatus = GlobalSessionProxy::SUCCEEDED;
    goOn();
    EXPECT_EQ(session.currentGlobalState, DOWNLOADING_STATE);
    EXPECT_EQ(exits(), ++completeRuns);
  }
}

// As a global error does in an updates run.
TEST_F(StateManagerTest, AnActionMayEndTheRun) {
  data.icons = IconsState::THERE;
  int ends = 0;
  // Covers the first step, one in the middle and the last two, because the state manager regains
  // control after each action and has to notice that its run is gone.
  for (const char* action :
       {"PREPROCESS_APPLET", "PARSE_AVAILABLE_UPDATES", "populateUpdaterPrefsSignal",
        "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"}) {
    scripts = {{action, [&] { session.exitGlobalStateMachine(); }}};
    lookForUpdates();
    // Nothing may follow the action that ended the run. Unlike in the failed updates run above, no
    // download request is waiting that would still have to be handled.
    EXPECT_THAT(performed.back(), testing::EndsWith(action));
    EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
    // One close message for each run: the step that regains control must not send a second.
    EXPECT_EQ(exits(), ++ends) << action;
  }
}

// As a request for a product that the catalogue doesn't have yet.
TEST_F(StateManagerTest, AnActionMayStartAnotherRun) {
  scripts["PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"] = [&] {
    // Comes first, or the last action of the new run would start yet another one, without end.
    // `perform` holds a copy of this function, so it survives the clearing.
    scripts.clear();
    session.resetQZMStates();
    notify(notifications::StateManager::EXECUTE_WORKFLOW);
  };
  start();
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
  // Two runs were started but only one closes. The outer one, which regains control after the
  // script, must not end the new one or report an end of its own.
  EXPECT_EQ(exits(), 1);
}

TEST_F(StateManagerTest, AClientThatInstallsAProductNeedsNoList) {
  panel.manager.commandLine["mode"] = "wamProductInstall";
  data.isSignedIn = false;
  // Gives the view list a row during the last action. The next test adds none and does get the
  // full refresh that is absent here.
  scripts["PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"] = [&] {
    session.productsContainer->addProdSessionInViewList(panel.addRow("DRAW", "1.0"));  // a list
  };
  start();
  EXPECT_THAT(performed, ElementsAre("INIT_VIEW_STATE: INITIAL_VIEW_SHOW",
                                     "PREPROCESS_APPLET_STATE: PREPROCESS_APPLET",
                                     "READ_GLOBAL_PREF_STATE: READ_GLOBAL_PREF_COMMAND"));
  EXPECT_EQ(session.currentGlobalState, State::READ_GLOBAL_PREF_STATE);

  performed.clear();
  // The user is still signed out, yet this second push carries the run to its end. It repeats the
  // read of the global preferences and leaves out icons, updates and every refresh of the list.
  goOn();
  EXPECT_THAT(
      performed,
      ElementsAre(
          "READ_GLOBAL_PREF_STATE: READ_GLOBAL_PREF_COMMAND",
          "READ_UPDATES_PREF_STATE: READ_UPDATES_PREFERENCE",
          "LOAD_PREFERENCES: LOAD_PREFERENCES_FOR_CURRENT",
          "FETCH_ALL_PRODUCTS_INFORMATION_STATE: FETCH_AVAILABLE_PRODUCTS",
          "FETCH_ALL_PRODUCTS_INFORMATION_STATE: PARSE_AVAILABLE_PRODUCTS",
          "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE: RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
          "PROCESS_DOWNLOAD_REQUESTS_STATE: PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"));
  EXPECT_EQ(exits(), 1);

  data.isSignedIn = true;
  // With a user signed in, `start` alone is enough and no `goOn` is needed.
  start();
  EXPECT_EQ(exits(), 2) << "it doesn't wait for a user who is there";
}

// The list ends the spinner when nothing else does. It would hide the error of an unlisted product.
TEST_F(StateManagerTest, AnInstallerWithNothingToInstallShowsTheList) {
  panel.manager.commandLine["mode"] = "wamProductInstall";
  // The list stays away in one case of the four: an unlisted product while the panel isn't frozen.
  // A frozen panel gets the list even then.
  const struct {
    bool isUnlisted;
    bool isFrozen;
    bool isListShown;
  } cases[] = {{false, false, true}, {false, true, true}, {true, false, false}, {true, true, true}};
  // The recorder handles no requests, so this one stays in place and can be changed through the
  // reference for each of the four runs.
  QZMInputParams& request = session.globalSessionData.inputDownloadRequests.emplace_back();
  for (const auto& [isUnlisted, isFrozen, isListShown] : cases) {
    request.isUnlisted = isUnlisted;
    data.isPanelFrozen = isFrozen;
    performed.clear();
    start();
    // The flag compares as 1 or 0, so the full refresh has to come exactly once or not at all.
    EXPECT_EQ(std::ranges::count(performed,
                                 "SHOW_ALL_PRODUCTS_INFO_STATE: "
                                 "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND full"),
              isListShown)
        << isUnlisted << isFrozen;
    EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
  }
}

// The client quits for its own update, or has to go on without it.
TEST_F(StateManagerTest, ARunGoesOnWhileTheClientUpdatesItself) {
  const bool mustUpdate = true;
  // The result of the client's check arrives in the middle of the product fetch. Since the script
  // replaces the ordinary answer, it queues that one too.
  scripts["FETCH_AVAILABLE_PRODUCTS"] = [&] {
    notify(notifications::StateManager::RUV_UPDATE_CHECK_RESULT_COMMAND, &mustUpdate);
    answers.push_back("AVAILABLE_PRODUCTS_FETCHED");
  };
  start();
  // The client's update is triggered from within the fetch state without moving the run out of it.
  EXPECT_THAT(performed,
              Contains("FETCH_ALL_PRODUCTS_INFORMATION_STATE: TRIGGER_RUV_UPDATE_COMMAND"));
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
}

TEST_F(StateManagerTest, ARunGoesOnFromTheIconsWhenTheClientNeedsNoUpdate) {
  const auto needNoUpdate = [&] {
    data.icons = IconsState::THERE;
    performed.clear();
    const bool mustUpdate = false;
    notify(notifications::StateManager::RUV_UPDATE_CHECK_RESULT_COMMAND, &mustUpdate);
  };
  // While the products are being fetched, the result must not send the run back, since the fetch
  // would then be repeated with the first answer still to come.
  scripts["FETCH_AVAILABLE_PRODUCTS"] = [&] {
    needNoUpdate();
    EXPECT_THAT(performed, IsEmpty()) << "two catalogues would come";
    answers.push_back("AVAILABLE_PRODUCTS_FETCHED");
  };
  scripts["FETCH_AVAILABLE_UPDATES"] = [&] {
    // Lets the run get ordinary answers when it comes by these fetches again, instead of being
    // sent back once more. This fetch gets no answer, because the run has left it.
    scripts.clear();
    needNoUpdate();
    // The log stops at the second request because that state waits, and its answer goes out only
    // after this script has returned.
    EXPECT_THAT(performed, ElementsAre("READ_GLOBAL_PREF_STATE: READ_GLOBAL_PREF_COMMAND",
                                       "READ_UPDATES_PREF_STATE: READ_UPDATES_PREFERENCE"));
  };
  start();
  EXPECT_EQ(session.currentGlobalState, State::DOWNLOADING_STATE);
  // Going back is part of the same run, which therefore closes once.
  EXPECT_EQ(exits(), 1);

  needNoUpdate();
  EXPECT_THAT(performed, IsEmpty()) << "no run goes on";
}

// A host may have none. The next run that has another reason asks again.
TEST_F(StateManagerTest, ARunWithoutIconsIsTheLast) {
  scripts["PREFETCH_PRODUCTS_ICONS"] = [&] {
    data.icons = IconsState::MISSING;
    answers.push_back("ICONS_PREFETCHED");
  };
  start();
  EXPECT_EQ(exits(), 1);
  // A products refresh left waiting here would bring another run, which would find no icons
  // either.
  EXPECT_FALSE(data.refreshes.isWaiting(RefreshScope::PRODUCTS));
}

}  // namespace
}  // namespace velto::ProductsPanel
