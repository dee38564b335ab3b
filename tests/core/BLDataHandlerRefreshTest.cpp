/*
 * Checks which messages make the panel refresh itself, and when. Server triggers, changes on this
 * machine and requests of the client all come in through handle(), which returns the names of the
 * notifications they caused. The handlers mark the wanted scope in data.refreshes; the global
 * state, open sessions and the frozen flag then decide whether a run starts at once, waits or is
 * dropped. Tests therefore look at both the notifications and the marks, and reset state, marks
 * and trigger times between the rows of a table.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "core/base/NotificationBodies.h"
#include "platform/Clock.h"
#include "tests/core/HostMessages.h"
#include "tests/support/Features.h"
#include "tests/support/Markup.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using Names = std::vector<std::string>;
using State = GlobalSessionProxy::GlobalState;

constexpr char kUpdate[] = "action.new.product.update";
constexpr char kVersion[] = "action.new.product.version";

// The time is put in as it stands, so the caller decides on its JSON type: "\"1001000\"" makes a
// string and "1001000" a number, which the handler treats differently.
std::string payloadOf(const std::string& time) {
  return "{\"filter-info\":{\"additional-info\":{\"start-timestamp\":" + time + "}}}";
}

// Nothing is escaped here, so a payload must not contain markup characters such as < or &.
std::string notification(const std::string& subType, const std::string& payload) {
  return "<notification><sub-type>" + subType + "</sub-type><payload>" + payload +
         "</payload></notification>";
}

// The panel at rest, which the server last told something at 1000 s.
class BLDataHandlerRefreshTest : public test::HostMessages {
 protected:
  BLDataHandlerRefreshTest() {
    session.currentGlobalState = State::DOWNLOADING_STATE;
    data.lastUpdateTriggerTime = data.lastVersionTriggerTime = 1000;
  }

  // Takes one or more notifications in a row, which lets a test put a bad one before a good one.
  Names trigger(const std::string& notifications) {
    return handle("vorq.apps.BL.checkAndTriggerAppsNotification",
                  "<notifications>" + notifications + "</notifications>");
  }

  // The clock counts milliseconds and the trigger times seconds, so a run that starts now leaves
  // 5000 as its time.
  const platform::Replaceable<std::int64_t()>::Replacement clock =
      platform::now.replaceWith([] { return std::int64_t{5'000'000}; });
};

// Both ids go out in a single request. Its requestor namespace is the message that trigger() sends
// in the other tests, so that is where the answer arrives. A payload that is no XML sends nothing,
// and the count stays at 1.
TEST_F(BLDataHandlerRefreshTest, AsksTheEngineWhatItsNotificationsSay) {
  handle("vorq.apps.BL.handleAppsNotification",
         "<data><notification-ids><notification-id>a</notification-id>"
         "<notification-id>b</notification-id></notification-ids></data>");
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("vorq.notifications"));
  EXPECT_EQ(test::markup(panel.host.lastDocument()),
            "<NEMessage action=\"GetDataByID\"><request-context>test</request-context>"
            "<requestor-namespace>vorq.apps.BL.checkAndTriggerAppsNotification"
            "</requestor-namespace><notification-ids><notification-id>a</notification-id>"
            "<notification-id>b</notification-id></notification-ids></NEMessage>");
  handle("vorq.apps.BL.handleAppsNotification", "a, b");
  EXPECT_EQ(panel.host.messages().size(), 1);
}

// A run starts at once if no session is open and the panel isn't frozen; otherwise the refresh is
// marked and sessions in an error are asked to close. While the products are still being fetched,
// an update trigger is dropped but a version trigger starts a new run, as only the latter needs a
// new catalogue.
TEST_F(BLDataHandlerRefreshTest, TheServersTriggersRefreshThePanel) {
  using enum GlobalSessionProxy::GlobalState;
  const Names starts = {"START_APPS_PANEL_WORKFLOW_COMMAND"};
  const Names waits = {"CLOSE_ERROR_STATE_SESSIONS_CMD"};
  const struct {
    const char* subType;
    State state;
    bool isSessionOpen;
    bool isFrozen;
    Names notifications;
  } cases[] = {
      {kUpdate, DOWNLOADING_STATE, false, false, starts},
      {kUpdate, DOWNLOADING_STATE, true, false, waits},
      {kUpdate, DOWNLOADING_STATE, false, true, waits},
      {kUpdate, FETCH_ALL_PRODUCTS_INFORMATION_STATE, false, false, {}},
      {kVersion, DOWNLOADING_STATE, false, false, starts},
      {kVersion, DOWNLOADING_STATE, true, false, waits},
      {kVersion, FETCH_ALL_PRODUCTS_INFORMATION_STATE, false, false, starts},
      {"action.other", DOWNLOADING_STATE, false, false, {}},
  };
  for (const auto& [subType, state, isSessionOpen, isFrozen, notifications] : cases) {
    SCOPED_TRACE(std::string(subType) + " in state " + std::to_string(state));
    session.currentGlobalState = state;
    setSessionOpen(isSessionOpen);
    data.isPanelFrozen = isFrozen;
    // A row that starts a run moves its time to 5000. Without this reset the next trigger, at 1001
    // s, would be older than that and wouldn't count.
    data.lastUpdateTriggerTime = data.lastVersionTriggerTime = 1000;

    EXPECT_EQ(trigger(notification(subType, payloadOf("\"1001000\""))), notifications);
    data.refreshes.release();  // what a frozen panel has held back
    EXPECT_EQ(data.refreshes.isWaiting(RefreshScope::ALL), !notifications.empty());
    // LOGIN is what a run reports when nobody has asked for a refresh, so it stands for a dropped
    // trigger.
    EXPECT_EQ(data.refreshes.beginFullRun(),
              notifications.empty() ? RefreshSource::LOGIN : RefreshSource::BROADCAST);
    // Asked while the run is under way; completing it afterwards lets the next row begin a run of
    // its own.
    EXPECT_EQ(data.refreshes.needsNewCatalogue(), subType == std::string(kVersion));
    data.refreshes.completeFullRun();
    // The time moves only when a run starts, and only for the sub-type that started it. A trigger
    // that has to wait leaves it at 1000.
    EXPECT_EQ(data.lastUpdateTriggerTime == 5000, notifications == starts && subType == kUpdate);
    EXPECT_EQ(data.lastVersionTriggerTime == 5000, notifications == starts && subType == kVersion);
  }
}

// An open session shows whether the trigger counts: only then those in an error are closed.
TEST_F(BLDataHandlerRefreshTest, ATriggerCountsWhenItIsNewerThanTheLastRefresh) {
  setSessionOpen(true);
  // Times are compared in whole seconds: 1000999 ms gives 1000, which isn't newer than 1000, while
  // 1001000 ms gives 1001. The time has to be a string at the expected place in the payload,
  // though a comment before the JSON does no harm. Anything else, down to 2000 open brackets or no
  // text at all, counts as no trigger.
  const std::pair<std::string, bool> cases[] = {
      {payloadOf("\"1000999\""), false},
      {payloadOf("\"1001000\""), true},
      {"/* from the server */" + payloadOf("\"1001000\""), true},
      {payloadOf("1001000"), false},
      {payloadOf("null"), false},
      {payloadOf("\"soon\""), false},
      {payloadOf("[\"1001000\"]"), false},
      {"{\"start-timestamp\":\"1001000\"}", false},
      {"{\"filter-info\":[{}]}", false},
      {"[]", false},
      {"1001000 ms", false},
      {std::string(2000, '['), false},
      {"", false},
  };
  for (const char* subType : {kUpdate, kVersion}) {
    for (const auto& [payload, counts] : cases) {
      // The flag is compared as a number, so a trigger that counts must cause exactly one
      // notification.
      EXPECT_EQ(trigger(notification(subType, payload)).size(), counts) << subType << payload;
    }
  }
}

// A notification without its sub-type or payload ends the message, so the good one behind it is
// never reached. One that has both but whose payload is no JSON is merely passed over, and the
// good one still counts.
TEST_F(BLDataHandlerRefreshTest, AnIncompleteNotificationEndsTheMessage) {
  setSessionOpen(true);
  const std::string good = notification(kUpdate, payloadOf("\"1001000\""));
  EXPECT_THAT(trigger("<notification><payload/></notification>" + good), IsEmpty());
  EXPECT_THAT(trigger("<notification><sub-type>other</sub-type></notification>" + good), IsEmpty());
  EXPECT_THAT(trigger(notification(kUpdate, "no JSON") + good),
              ElementsAre("CLOSE_ERROR_STATE_SESSIONS_CMD"));
  // Once the application is closing, even a good trigger does nothing.
  data.isAppClosing = true;
  EXPECT_THAT(trigger(good), IsEmpty());
}

// Whoever closes the last session serves what is marked by then.
TEST_F(BLDataHandlerRefreshTest, TheLastSessionMayCloseAtOnce) {
  std::vector<RefreshScope> served;
  // Takes the marked scope at the very moment the command arrives, so a handler has to mark its
  // refresh before it sends the command. As take() also clears the mark, each later message shows
  // its own scope and not the ALL of the first.
  test::Command closing([&](const auto&) { served.push_back(data.refreshes.take()); });
  FacadeWrapper::getInstance()->registerCommand("CLOSE_ERROR_STATE_SESSIONS_CMD", &closing);
  setSessionOpen(true);
  trigger(notification(kUpdate, payloadOf("\"1001000\"")));
  handle("vorq.localapps.panel.refresh.updates", "");
  handle("vorq.localapps.panel.refresh.deployment", "");
  EXPECT_THAT(served,
              ElementsAre(RefreshScope::ALL, RefreshScope::UPDATES, RefreshScope::PRODUCTS));
}

// Each message is sent three times: while downloads are being processed, at rest, and at rest with
// the feature disabled. Only the second may have an effect. An open session adds the closing
// command to a deployment change and replaces the workflow for updates.
TEST_F(BLDataHandlerRefreshTest, ChangesOnThisMachineCountWhenThePanelIsAtRest) {
  const struct {
    const char* message;
    bool isSessionOpen;
    Names notifications;
  } cases[] = {
      {"vorq.localapps.panel.refresh.deployment",
       false,
       {"RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"}},
      {"vorq.localapps.panel.refresh.deployment",
       true,
       {"RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "CLOSE_ERROR_STATE_SESSIONS_CMD",
        "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"}},
      {"vorq.localapps.panel.refresh.updates", true, {"CLOSE_ERROR_STATE_SESSIONS_CMD"}},
      {"vorq.localapps.panel.refresh.updates", false, {"EXECUTE_WORKFLOW"}},
      {"TabSwitchNotification", false, {"REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"}},
  };
  for (const auto& [message, isSessionOpen, notifications] : cases) {
    SCOPED_TRACE(message);
    // Drops what the row before has left marked, which could otherwise change the notifications of
    // this one.
    data.refreshes.take();
    setSessionOpen(isSessionOpen);
    test::setFeatures(data, {});
    session.currentGlobalState = State::PROCESS_DOWNLOAD_REQUESTS_STATE;
    EXPECT_THAT(handle(message, ""), IsEmpty());
    session.currentGlobalState = State::DOWNLOADING_STATE;
    EXPECT_EQ(handle(message, ""), notifications);
    // Set again because the message just handled may have started a run and so left the resting
    // state.
    session.currentGlobalState = State::DOWNLOADING_STATE;
    test::setFeatures(data, {{"dxv.v1.appsLocalRefresh", "disabled"}});
    EXPECT_THAT(handle(message, ""), IsEmpty());
  }
}

// Such a run shows all that others have installed meanwhile.
TEST_F(BLDataHandlerRefreshTest, AChangeOnThisMachineOutlastsAFailedSearchForUpdates) {
  // The first two rows are the counterproof: an unrelated message, or a change while the feature
  // is disabled, leaves nothing to do after the failed run.
  const struct {
    const char* message;
    const char* feature;
    Names notifications;
  } cases[] = {
      {"other", "ENABLED", {}},
      {"vorq.localapps.panel.refresh.deployment", "disabled", {}},
      {"vorq.localapps.panel.refresh.deployment",
       "ENABLED",
       {"RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"}},
  };
  for (const auto& [message, feature, notifications] : cases) {
    test::setFeatures(data, {{"dxv.v1.appsLocalRefresh", feature}});
    session.currentRequest = {.workflowType = GlobalStateMachineVo::UPDATES_RUN};
    session.currentGlobalState = State::FETCH_ALL_UPDATES_INFORMATION_STATE;
    handle(message, "");
    session.currentStateStatus = GlobalSessionProxy::FAILED;
    // Records from here on, so the names are those sent on leaving the state machine and not those
    // sent while the message was handled.
    const test::SentNotifications sent;
    session.exitGlobalStateMachine();
    EXPECT_EQ(sent.names(), notifications) << message << ", " << feature;
  }
}

TEST_F(BLDataHandlerRefreshTest, UpdatesAreRefreshedInARunOfTheirOwn) {
  GlobalStateMachineVo request;
  std::optional<State> state;
  // Copies the request and the state as they are when the command arrives, which shows that the
  // state is switched before the workflow is asked for. The state stays empty if the command never
  // runs, so the first check below would fail then.
  test::Command stateManager([&](const auto& notification) {
    request = *test::bodyAs<const GlobalStateMachineVo>(notification);
    state = session.currentGlobalState;
  });
  FacadeWrapper::getInstance()->registerCommand("EXECUTE_WORKFLOW", &stateManager);
  handle("vorq.localapps.panel.refresh.updates", "");
  EXPECT_EQ(state, State::INITIALIZE_BUSINESS_STATE);
  EXPECT_EQ(request.workflowType, GlobalStateMachineVo::UPDATES_RUN);
  EXPECT_STREQ(request.completion.name(), "");
  EXPECT_TRUE(request.skipNewCheck);
  EXPECT_FALSE(request.isFullRefresh || request.skipStandAlonePatches);
}

// News from the server waits until the panel is unfrozen, whereas an update on this machine starts
// its workflow even in a frozen panel. Unfreezing also has the waiting download requests
// processed, with or without news.
TEST_F(BLDataHandlerRefreshTest, AFrozenPanelKeepsOnlyTheServerWaiting) {
  const std::string news = notification(kVersion, payloadOf("\"1001000\""));
  const char* starts = "START_APPS_PANEL_WORKFLOW_COMMAND";
  const char* requests = "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND";
  handle("freezePanel", "");
  trigger(news);
  EXPECT_THAT(handle("vorq.localapps.panel.refresh.updates", ""), ElementsAre("EXECUTE_WORKFLOW"));
  // The updates workflow has changed the state, and the held news can start a run only from a
  // state that allows it.
  session.currentGlobalState = State::DOWNLOADING_STATE;
  EXPECT_THAT(handle("unFreezePanel", ""), ElementsAre(starts, requests));

  // Begins the run asked for above, so that the second half starts with no news left over. There
  // the user's own refresh starts despite the freeze, and the run it begins covers the news,
  // leaving only the requests for unfreezing.
  data.refreshes.beginFullRun();
  handle("freezePanel", "");
  trigger(news);
  EXPECT_THAT(handle("ContainerMenuItemClicked", "<data><context>AppsRefresh</context></data>"),
              ElementsAre(starts));
  data.refreshes.beginFullRun();
  EXPECT_THAT(handle("unFreezePanel", ""), ElementsAre(requests)) << "the news has been fetched";
}

TEST_F(BLDataHandlerRefreshTest, TheClientAsksForAFullRefresh) {
  using enum GlobalSessionProxy::GlobalState;
  using enum RefreshSource;
  const std::string menuItem = "<data><context>AppsRefresh</context></data>";
  // The tab is shown for each request that is understood, even where the state allows no run, as
  // at log-in. The source is matched exactly, so "manual" neither refreshes nor shows anything.
  const struct {
    const char* message;
    std::string payload;
    State state;
    RefreshSource source;  // LOGIN for no refresh
    bool isShown;
  } cases[] = {
      {"DoFullRefresh", "Broadcast", DOWNLOADING_STATE, BROADCAST, true},
      {"DoFullRefresh", "Manual", DOWNLOADING_STATE, MANUAL, true},
      {"DoFullRefresh", "Manual", SHOW_VELTO_LOG_IN, LOGIN, true},
      {"DoFullRefresh", "manual", DOWNLOADING_STATE, LOGIN, false},
      {"ContainerMenuItemClicked", menuItem, DOWNLOADING_STATE, MANUAL, true},
      {"ContainerMenuItemClicked", menuItem, PRE_FETCH_ICONS_STATE, LOGIN, true},
      {"ContainerMenuItemClicked", "<data><context>Other</context></data>", DOWNLOADING_STATE,
       LOGIN, false},
      {"ContainerMenuItemClicked", "AppsRefresh", DOWNLOADING_STATE, LOGIN, false},
  };
  for (const auto& [message, payload, state, source, isShown] : cases) {
    SCOPED_TRACE(message + (" " + payload) + " in state " + std::to_string(state));
    session.currentGlobalState = state;
    // The host keeps the messages of earlier rows, so only the difference between the two counts
    // belongs to this one.
    const auto shown = std::ranges::count(panel.host.messageNames(), "ShowTab");
    EXPECT_EQ(handle(message, payload),
              source != LOGIN ? Names{"START_APPS_PANEL_WORKFLOW_COMMAND"} : Names{});
    EXPECT_EQ(data.refreshes.beginFullRun(), source);
    EXPECT_EQ(std::ranges::count(panel.host.messageNames(), "ShowTab") - shown, isShown);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
