#include "clients/ContainerClient.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

#include "core/host/ProcessMessageManager.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;

// What the client has to make of a payload that names no receiver of the user's answer.
template <typename Payload>
std::string fromThisApplet() {
  Payload payload;
  payload.actionReceiver = {"Apps", "2.0", "7"};
  return markup(payload.toXmlString());
}

class ContainerClientTest : public testing::Test {
 protected:
  MessageObject lastMessage() const { return host.messages().back(); }

  test::ScriptedHost host;
  ContainerClient client{{"Apps", "2.0", "7", "K7Container_BL", "1.0"},
                         GetMessageManager()->getExternalGateway()};
};

TEST_F(ContainerClientTest, AddressesItsMessages) {
  host.answer("SwitchViewMode", "reply");
  EXPECT_EQ(client.sendMessageFromClient("SwitchViewMode", "<a/>", {.mainThread = true}), "reply");
  const MessageObject message = lastMessage();
  EXPECT_THAT((std::vector{message.targetType, message.targetID, message.targetVersion,
                           message.targetInstanceID, message.sourceID, message.sourceVersion,
                           message.sourceInstanceID, message.requestID, message.xmlData}),
              ElementsAre("Applet", "K7Container_BL", "1.0", "", "Apps", "2.0", "7", "", "<a/>"));
  EXPECT_FALSE(message.isAsync);
  EXPECT_TRUE(message.mainThread);
  EXPECT_TRUE(message.enableLog);
  EXPECT_FALSE(message.isMsgExternal);
}

// Each operation sends one message, and answers whether the reply was exactly "true".
TEST_F(ContainerClientTest, SendsOneMessageForEachOperation) {
  constexpr char kNothing[] = "<container/>";
  enum Mode { SYNC, ASYNC, ASYNC_ON_MAIN_THREAD };
  const struct {
    std::function<bool()> operation;
    const char* message;
    std::string payload;
    Mode mode;
  } cases[] = {
      {[&] { return client.showStatusBar({}); }, "ShowStatusBar", fromThisApplet<StatusBarData>(),
       ASYNC},
      {[&] { return client.hideStatusBar(); }, "HideStatusBar", kNothing, ASYNC},
      {[&] { return client.ShowFileOpenDialog(); }, "ShowFileOpenDialog", kNothing,
       ASYNC_ON_MAIN_THREAD},
      {[&] { return client.ShowFileOpenDialog("<a/>"); }, "ShowFileOpenDialogWithData", "<a/>",
       ASYNC_ON_MAIN_THREAD},
      {[&] { return client.ShowProxyDialog(); }, "ShowProxyDialog", kNothing, ASYNC},
      {[&] { return client.showNavigationBar(); }, "ShowNavigationBar", kNothing, ASYNC},
      {[&] { return client.showBottomBarWithClose("<a/>"); }, "ShowBottomBarWithClose", "<a/>",
       ASYNC},
      {[&] { return client.removeBottomBarWithClose("<a/>"); }, "RemoveBottomBarWithClose", "<a/>",
       ASYNC},
      {[&] { return client.hideNavigationBar(); }, "HideNavigationBar", kNothing, ASYNC},
      {[&] { return client.updateDock(DockData()); }, "UpdateDock",
       "<Dock><showCount>true</showCount><count>0</count></Dock>", ASYNC},
      {[&] { return client.pinNavigationTab(PinData()); }, "PinNavigationTab",
       "<PinData><type>none</type><index>-1</index></PinData>", ASYNC},
      {[&] { return client.showHeaderBar(HeaderBarData()); }, "ShowHeaderBar",
       markup(HeaderBarData().toXmlString()), ASYNC},
      {[&] { return client.hideHeaderBar(); }, "HideHeaderBar", kNothing, ASYNC},
      {[&] { return client.changeNotificationIcon(NotificationIconData()); },
       "ChangeNotificationIcon", markup(NotificationIconData().toXmlString()), ASYNC},
      {[&] { return client.showAlert({}); }, "ShowAlert", fromThisApplet<AlertData>(), SYNC},
      {[&] { return client.ShowContinueOfflineBar({}); }, "ShowContinueOfflineBar",
       fromThisApplet<AlertData>(), SYNC},
      {[&] { return client.showAlertWithList({}); }, "ShowAlertWithList",
       fromThisApplet<AlertWithListData>(), ASYNC},
      {[&] { return client.showTrayNotification({}, false); }, "ShowTrayNotification",
       fromThisApplet<TrayNotificationData>(), ASYNC},
      {[&] { return client.showWaitingSpinnerToUI(); }, "ShowWaitingSpinner", "", SYNC},
      {[&] { return client.enableSignOut(); }, "EnableSignOut", kNothing, ASYNC},
      {[&] { return client.disableSignOut(); }, "DisableSignOut", kNothing, ASYNC},
      {[&] { return client.enableMainWindowToHide(); }, "EnableMainWindowToHide", kNothing, ASYNC},
      {[&] { return client.disableMainWindowToHide(); }, "DisableMainWindowToHide", kNothing,
       ASYNC},
      {[&] { return client.openHelpLink(); }, "OpenHelpLink", kNothing, ASYNC},
      {[&] { return client.enableQuit(); }, "EnableQuit", kNothing, ASYNC},
      {[&] { return client.disableQuit(); }, "DisableQuit", kNothing, ASYNC},
      {[&] { return client.enablePreferences(); }, "EnablePreferences", kNothing, ASYNC},
      {[&] { return client.disablePreferences(); }, "DisablePreferences", kNothing, ASYNC},
      {[&] {
         return client.doSelfUpdate({{{"b", "2"}, {"a", "1"}}});
       },
       "DoSelfUpdate",
       "<SelfUpdateData><arguments><argument><key>a</key><value>1</value></argument>"
       "<argument><key>b</key><value>2</value></argument></arguments></SelfUpdateData>",
       SYNC},
      {[&] { return client.restartDrovel(); }, "RestartDrovel", kNothing, ASYNC},
      {[&] { return client.isOfflineMode(); }, "IsOfflineMode", kNothing, SYNC},
      {[&] { return client.ShowContainerWindow(); }, "ShowContainerWindow", kNothing, SYNC},
  };
  for (const auto& [operation, name, payload, mode] : cases) {
    SCOPED_TRACE(name);
    host.answer(name, "true");
    EXPECT_TRUE(operation());
    const MessageObject message = lastMessage();
    EXPECT_EQ(message.message, name);
    EXPECT_EQ(markup(message.xmlData), payload);
    EXPECT_EQ(message.isAsync, mode != SYNC);
    EXPECT_EQ(message.mainThread, mode == ASYNC_ON_MAIN_THREAD);
    for (const char* reply : {"", "TRUE", " true", "1"}) {
      host.answer(name, reply);
      EXPECT_FALSE(operation()) << reply;
    }
  }
}

TEST_F(ContainerClientTest, ATrayNotificationCanInsistOnItsReceiver) {
  client.fillReceiverInfo = false;
  client.showAlert({});
  EXPECT_EQ(lastMessage().xmlData, AlertData().toXmlString());
  client.showTrayNotification({}, false);
  EXPECT_EQ(lastMessage().xmlData, TrayNotificationData().toXmlString());
  client.showTrayNotification({}, true);
  EXPECT_EQ(markup(lastMessage().xmlData), fromThisApplet<TrayNotificationData>());
}

TEST_F(ContainerClientTest, OpensAnAddressWithTheUserSignedIn) {
  const QWSJumpUrlData address{"id", "https://a.invalid/?b=1&c=2", "scope", "", "user", "word",
                               "1"};
  const struct {
    const char* reply;
    int result;
  } cases[] = {{"0", 0}, {"3", 3}, {"12abc", 12}, {"true", 0}, {"", 0}};
  for (const auto& [reply, result] : cases) {
    host.answer("OpenQWSJumpURL", reply);
    EXPECT_EQ(client.openQWSJumpUrl(address), result) << reply;
  }
  EXPECT_FALSE(lastMessage().isAsync);
  EXPECT_EQ(markup(lastMessage().xmlData),
            "<JumpUrlData><clientId>id</clientId>"
            "<redirectURI>https://a.invalid/?b=1&amp;c=2</redirectURI><scope>scope</scope>"
            "<responseType/><proxyUserName>user</proxyUserName><proxyPassword>word</proxyPassword>"
            "<errorHandlingEnabled>1</errorHandlingEnabled></JumpUrlData>");

  host.answer("LaunchQWSJumpURL", "<reply/>");
  EXPECT_EQ(client.launchQWSJumpUrl("row"), "<reply/>");
  EXPECT_EQ(lastMessage().xmlData, "row");
  EXPECT_FALSE(lastMessage().isAsync);
}

TEST_F(ContainerClientTest, AsksForTheProfile) {
  host.answer("GetUserProfileXml", "<profile/>");
  std::string profile;
  EXPECT_TRUE(client.getProfileDataXml(profile));
  EXPECT_EQ(profile, "<profile/>");
  EXPECT_EQ(lastMessage().xmlData, "");
  EXPECT_FALSE(lastMessage().isAsync);

  host.answer("GetUserProfileXml", "");
  EXPECT_FALSE(client.getProfileDataXml(profile));
  EXPECT_EQ(profile, "");
}

TEST_F(ContainerClientTest, ReadsTheProxyCredentials) {
  const struct {
    const char* reply;
    bool isRead;
    const char* user;
    const char* password;
  } cases[] = {
      {"", false, "old", "old"},
      {"no markup", false, "old", "old"},
      {"<proxy-preferences><proxy-user>a</proxy-user></proxy-preferences>", true, "a", "old"},
      {"<proxy-preferences><proxy-user>a</proxy-user><proxy-password>b&lt;</proxy-password>"
       "</proxy-preferences>",
       true, "a", "b<"},
  };
  for (const auto& [reply, isRead, user, password] : cases) {
    host.answer("GetProxyCredentials", reply);
    ProxyCredentials credentials{"old", "old"};
    EXPECT_EQ(client.getProxyCredentials(credentials), isRead) << reply;
    EXPECT_EQ(credentials.proxyUser, user) << reply;
    EXPECT_EQ(credentials.proxyPassword, password) << reply;
  }
  EXPECT_EQ(lastMessage().xmlData, "<container/>");
  EXPECT_FALSE(lastMessage().isAsync);
}

TEST_F(ContainerClientTest, KnowsWhenThePrivacyNoticeIsBeingShown) {
  for (const char* reply : {"true", "false", ""}) {
    host.answer("showPII", reply);
    EXPECT_TRUE(client.showPII()) << reply;
  }
  host.answer("showPII", "PII_ShowingNow");
  EXPECT_FALSE(client.showPII());
  EXPECT_EQ(lastMessage().xmlData, "<container/>");
  EXPECT_FALSE(lastMessage().isAsync);
}

}  // namespace
}  // namespace velto::ProductsPanel
