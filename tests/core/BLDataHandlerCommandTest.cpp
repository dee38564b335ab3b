/*
 * Checks what a single incoming message sets off: which notifications go out, what their bodies
 * hold, and how counters and flags change. handle() hands in a message and returns the names of
 * the notifications that followed, while tests that care about the body register a receiver of
 * their own. Panel data, the global session and the panel's command line are set before a message
 * and decide its path. The second half deals with results for the global sessions, where the same
 * message can reach a waiting step, an error handler or nobody, depending on the state of the run.
 */
#include "core/workflow/BLDataHandlerCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tests/core/HostMessages.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class BLDataHandlerCommandTest : public test::HostMessages {};

TEST_F(BLDataHandlerCommandTest, EachMessageLeadsToItsNotifications) {
  const struct {
    const char* message;
    std::vector<std::string> notifications;
  } cases[] = {
      {"UserAction", {"HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND"}},
      {"ProcessCommandLine", {"HANDLE_RELAUNCH_WORKFLOW_COMMAND"}},
      {"PeriodicRefresh", {"PeriodicRefresh"}},
      {"proxyCredentialsUpdated", {"PROXY_POP_UP_CANCEL_SIGNAL"}},
      {"proxyInputCancelled", {"PROXY_CREDENTIAL_CONTINUE_CLICKED"}},
      {"ViewCompleteNotification", {}},
      {"SignInComplete", {"USER_SIGNIN_COMMAND", "TRIGGER_APPS_REFRESH_COMMAND"}},
      {"SignedOut", {"RESET_ALL_DATA_COMMAND"}},
      {"SelfUpdate", {"RUV_UPDATE_CHECK_RESULT_COMMAND"}},
      {"unFreezePanel", {"PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND"}},
      {"ZVSetupMessage", {"ZV_SETUP_MSG_HANDLER"}},
      {"OnUIQuit", {"sessionsCancelInitiateSignal", "flushPopupQueueSignal"}},
      {"OnRenderProcessTerminated", {"sessionsCancelInitiateSignal", "flushPopupQueueSignal"}},
      {"DownloadProgress", {"commonNativeDataHandleSignal"}},
      {"aNameThatNobodyKnows", {"commonNativeDataHandleSignal"}},
  };
  // All cases get the same document, so the name alone makes the difference. It holds a session
  // key, and with it DownloadProgress goes the way of an unknown name. The results in
  // GlobalResultsTest have no key and are judged by the global state instead.
  for (const auto& [message, notifications] : cases) {
    EXPECT_EQ(handle(message, "<output><SessionKey>S</SessionKey></output>"), notifications)
        << message;
  }
}

// A window may go before there is a panel that counts it.
TEST_F(BLDataHandlerCommandTest, EndsTheWindowsThatWereCounted) {
  // The count goes down by one and stops at zero. The first pair is written out because the type
  // of the list is deduced from it; bare braces have no type.
  for (const auto& [closing, left] : {std::pair{2, 1}, {1, 0}, {0, 0}}) {
    data.closingViews = closing;
    handle("OnUIQuit", "view");
    EXPECT_EQ(data.closingViews, left);
  }
}

// Both get the same record, the refresh under its own name.
TEST_F(BLDataHandlerCommandTest, ASignInGoesOnAsARefresh) {
  std::vector<std::string> names;
  test::Command receiver([&](const auto& notification) {
    // The name is copied while the notification is being handled. A pointer kept for later could
    // show the refresh's name for both, since they share the record.
    names.push_back(test::bodyAs<NotificationDataVO>(notification)->messageName);
  });
  for (const char* name : {"USER_SIGNIN_COMMAND", "TRIGGER_APPS_REFRESH_COMMAND"}) {
    FacadeWrapper::getInstance()->registerCommand(name, &receiver);
  }
  // Set beforehand, so that the reset by the sign-in can be seen.
  data.isShowFilterVersionSent = true;
  handle("SignInComplete", "<data/>");
  EXPECT_FALSE(data.isShowFilterVersionSent) << "his first list carries it again";
  EXPECT_THAT(names, ElementsAre("SignInComplete", "TRIGGER_APPS_REFRESH_COMMAND"));
}

// The receiver gets the bare text as its body, not a record as with the sign-in. A handler that
// reads the wrong kind of body has undefined behaviour, so both sides must agree on it.
TEST_F(BLDataHandlerCommandTest, HandsOverTheTextOfSetup) {
  std::string text;
  test::Command setup(
      [&](const auto& notification) { text = test::bodyAs<const char>(notification); });
  FacadeWrapper::getInstance()->registerCommand("ZV_SETUP_MSG_HANDLER", &setup);
  handle("ZVSetupMessage", "<ZVSetupMsg/>");
  EXPECT_EQ(text, "<ZVSetupMsg/>");
}

TEST_F(BLDataHandlerCommandTest, TheHostDecidesAboutTheSelfUpdate) {
  bool isAllowed = false;
  test::Command stateManager(
      [&](const auto& notification) { isAllowed = *test::bodyAs<const bool>(notification); });
  FacadeWrapper::getInstance()->registerCommand("RUV_UPDATE_CHECK_RESULT_COMMAND", &stateManager);
  // Markup without an answer, or with an empty one, allows the update. A given answer must be
  // exactly "yes", so "Yes" refuses it, and a text that is no markup refuses it even when it says
  // yes.
  const std::pair<const char*, bool> cases[] = {
      {"<output><selfUpdate>yes</selfUpdate></output>", true},
      {"<output><selfUpdate/></output>", true},
      {"<output/>", true},
      {"<output><selfUpdate>no</selfUpdate></output>", false},
      {"<output><selfUpdate>Yes</selfUpdate></output>", false},
      {"yes", false},
      {"", false},
  };
  for (const auto& [answer, expected] : cases) {
    handle("SelfUpdate", answer);
    EXPECT_EQ(isAllowed, expected) << answer;
  }
}

TEST_F(BLDataHandlerCommandTest, AVisiblePanelShowsNoErrorMarkAnyMore) {
  handle("TabSwitchNotification", "<data><isvisible>0</isvisible></data>");
  EXPECT_THAT(panel.manager.messagesToUI, IsEmpty());
  handle("TabSwitchNotification", "<data><isvisible>1</isvisible></data>");
  // A document that doesn't mention visibility counts as visible, which makes the second of the
  // two messages.
  handle("TabSwitchNotification", "<data/>");
  EXPECT_THAT(panel.manager.messagesToUI, SizeIs(2));
  EXPECT_EQ(panel.manager.messagesToUI[0].first, "SetPinStatus");
}

// What the interface layer reports about the global sessions.
class GlobalResultsTest : public BLDataHandlerCommandTest {
 protected:
  static constexpr auto kIcons = GlobalSessionProxy::PRE_FETCH_ICONS_STATE;
  static constexpr auto kCatalogue = GlobalSessionProxy::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
  static constexpr auto kPreferences = GlobalSessionProxy::READ_UPDATES_PREF_STATE;
  static constexpr auto kUpdates = GlobalSessionProxy::FETCH_ALL_UPDATES_INFORMATION_STATE;
  // A state in which none of the results tried below has a step waiting for it.
  static constexpr auto kOther = GlobalSessionProxy::PREPROCESS_APPLET_STATE;
};

// The state of the run tells what a download was for, and who hears of its failure.
TEST_F(GlobalResultsTest, ReachTheStepThatWaits) {
  const std::string complete = "<output><isComplete>true</isComplete></output>";
  // A download counts as complete only with a lower-case "true". Both error handlers are reached
  // without a user as well, here for a failure in the catalogue state and for a fatal error.
  const struct {
    const char* message;
    std::string result;
    GlobalSessionProxy::GlobalState state;
    bool isSignedIn;
    std::vector<std::string> notifications;
  } cases[] = {
      {"DownloadProgress", complete, kCatalogue, true, {"AVAILABLE_PRODUCTS_FETCHED"}},
      {"DownloadProgress", complete, kIcons, true, {"ICONS_PREFETCH_RESULT"}},
      {"DownloadProgress", complete, kOther, true, {}},
      {"DownloadProgress", "<output><isComplete>TRUE</isComplete></output>", kIcons, true, {}},
      {"UpdatesFetchResult", "<output/>", kUpdates, true, {"UPDATES_FETCH_RESULT"}},
      {"onGetPreferencesComplete", "<output/>", kPreferences, true, {"onGetPreferencesComplete"}},
      {"DownloadError", "<output/>", kCatalogue, false, {"DOWNLOAD_ERROR_HANDLER"}},
      {"UpdaterCFUError", "<output/>", kIcons, true, {"DOWNLOAD_ERROR_HANDLER"}},
      {"GenericFatalError", "<output/>", kIcons, false, {"GLOBAL_ERROR_HANDLER"}},
      {"InstallProgress", "<output/>", kOther, true, {}},
  };
  for (const auto& [message, result, state, isSignedIn, notifications] : cases) {
    SCOPED_TRACE(message + std::string(" in state ") + std::to_string(state));
    session.currentGlobalState = state;
    data.isSignedIn = isSignedIn;
    // Reset for each case, so that missing icons can only come from the message under test.
    data.icons = IconsState::ON_THEIR_WAY;
    EXPECT_EQ(handle(message, result), notifications);
    // Icons become missing only when a failure meets the state that fetches them: DownloadError in
    // the catalogue state leaves them on their way, UpdaterCFUError in the icons state doesn't.
    const bool isFailure = std::string(message).ends_with("Error");
    EXPECT_EQ(data.icons == IconsState::MISSING, isFailure && state == kIcons);
  }
}

TEST_F(GlobalResultsTest, TheErrorHandlersGetTheTextAlone) {
  std::string received;
  test::Command errorHandler([&](const auto& sent) { received = test::bodyAs<const char>(sent); });
  test::Command step(
      [&](const auto& sent) { received = test::bodyAs<NotificationDataVO>(sent)->messageData; });
  // Each case names the receiver that fits its body: the error handlers get plain text, the
  // waiting steps a record with the text inside.
  const struct {
    const char* message;
    GlobalSessionProxy::GlobalState state;
    const char* notification;
    test::Command& receiver;
  } cases[] = {
      {"DownloadError", kIcons, "DOWNLOAD_ERROR_HANDLER", errorHandler},
      {"GenericFatalError", kIcons, "GLOBAL_ERROR_HANDLER", errorHandler},
      {"DownloadProgress", kIcons, "ICONS_PREFETCH_RESULT", step},
      {"UpdatesFetchResult", kUpdates, "UPDATES_FETCH_RESULT", step},
      {"onGetPreferencesComplete", kPreferences, "onGetPreferencesComplete", step},
  };
  // Needed for the first case, since a failed icon download may go unreported when nobody is
  // signed in.
  data.isSignedIn = true;
  for (const auto& [message, state, notification, receiver] : cases) {
    session.currentGlobalState = state;
    FacadeWrapper::getInstance()->registerCommand(notification, &receiver);
    // All cases expect the same text, so without clearing it a notification that never came would
    // pass unnoticed.
    received.clear();
    handle(message, "<output><isComplete>true</isComplete></output>");
    EXPECT_EQ(received, "<output><isComplete>true</isComplete></output>") << message;
  }
}

TEST_F(GlobalResultsTest, WithoutAUserOnlyAnInstallersStartUpReportsMissingIcons) {
  // Both conditions have to hold, the full run and the installer's mode. The other two rows each
  // break one of them.
  const struct {
    GlobalStateMachineVo::WorkflowType workflow;
    const char* mode;
    bool isReported;
  } cases[] = {
      {GlobalStateMachineVo::FULL_RUN, "wamProductInstall", true},
      {GlobalStateMachineVo::UPDATES_RUN, "wamProductInstall", false},
      {GlobalStateMachineVo::FULL_RUN, "other", false},
  };
  session.currentGlobalState = kIcons;
  for (const auto& [workflow, mode, isReported] : cases) {
    session.currentRequest.workflowType = workflow;
    panel.manager.commandLine["mode"] = mode;
    data.icons = IconsState::ON_THEIR_WAY;
    // The number of notifications is compared with the flag: one when the failure is reported,
    // none when it is kept quiet.
    EXPECT_EQ(handle("DownloadError", "<output/>").size(), isReported) << workflow << mode;
    // Holds in the quiet cases too: the missing icons are noted even when no handler hears of
    // them.
    EXPECT_EQ(data.icons, IconsState::MISSING);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
