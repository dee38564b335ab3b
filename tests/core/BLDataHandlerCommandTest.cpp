#include "core/workflow/BLDataHandlerCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "clients/ContainerClientWrapper.h"
#include "core/base/Notify.h"
#include "core/host/ExternalGateway.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class BLDataHandlerCommandTest : public testing::Test {
 protected:
  BLDataHandlerCommandTest() {
    FacadeWrapper::getInstance()->registerCommand(
        notifications::BLDataHandlerCommand::BL_DATAHANDLER, &command);
    manager.containerBL = &container;
  }

  // The notifications that follow from the message, in order.
  std::vector<std::string> handle(const std::string& name, const std::string& data) {
    const test::SentNotifications sent;
    const NotificationDataVO message{name, data};
    notify(notifications::BLDataHandlerCommand::BL_DATAHANDLER, &message);
    std::vector<std::string> names = sent.names();
    names.erase(names.begin());  // its own
    return names;
  }

  test::FakeManager manager;
  ExternalGatewayBase nobody;
  ContainerClientWrapper container{{}, &nobody};
  BLDataHandlerCommand command;
};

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
  for (const auto& [message, notifications] : cases) {
    EXPECT_EQ(handle(message, "no markup"), notifications) << message;
  }
}

// The refresh looks at the name in the record.
TEST_F(BLDataHandlerCommandTest, ASignInGoesOnAsARefresh) {
  std::vector<std::string> names;
  test::Command receiver([&](const auto& notification) {
    names.push_back(bodyAs<NotificationDataVO>(notification)->messageName);
  });
  for (const char* name : {"USER_SIGNIN_COMMAND", "TRIGGER_APPS_REFRESH_COMMAND"}) {
    FacadeWrapper::getInstance()->registerCommand(name, &receiver);
  }
  handle("SignInComplete", "<data/>");
  EXPECT_THAT(names, ElementsAre("SignInComplete", "TRIGGER_APPS_REFRESH_COMMAND"));
}

TEST_F(BLDataHandlerCommandTest, HandsOverTheTextOfSetup) {
  std::string text;
  test::Command setup([&](const auto& notification) { text = bodyAs<const char>(notification); });
  FacadeWrapper::getInstance()->registerCommand("ZV_SETUP_MSG_HANDLER", &setup);
  handle("ZVSetupMessage", "<ZVSetupMsg/>");
  EXPECT_EQ(text, "<ZVSetupMsg/>");
}

TEST_F(BLDataHandlerCommandTest, TheHostDecidesAboutTheSelfUpdate) {
  bool isAllowed = false;
  test::Command stateManager(
      [&](const auto& notification) { isAllowed = *bodyAs<const bool>(notification); });
  FacadeWrapper::getInstance()->registerCommand("RUV_UPDATE_CHECK_RESULT_COMMAND", &stateManager);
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
  EXPECT_THAT(manager.messagesToUI, IsEmpty());
  handle("TabSwitchNotification", "<data><isvisible>1</isvisible></data>");
  handle("TabSwitchNotification", "<data/>");
  EXPECT_THAT(manager.messagesToUI, SizeIs(2));
  EXPECT_EQ(manager.messagesToUI[0].first, "SetPinStatus");
}

}  // namespace
}  // namespace velto::ProductsPanel
