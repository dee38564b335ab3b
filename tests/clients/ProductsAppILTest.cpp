#include "clients/ProductsAppIL.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/CommunicationManager.h"
#include "tests/support/FakeManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;

class ProductsAppILTest : public testing::Test {
 protected:
  MessageObject lastMessage() const { return host.messages().back(); }

  test::LogCapture log;
  test::ScriptedHost host;
  test::FakeManager manager;
  ProductsAppIL& layer = *CommunicationManager::getInstance()->getInterfaceLayer();
};

TEST_F(ProductsAppILTest, LoadsAndUnloadsItsAppletThroughTheCore) {
  host.answer("LoadApplet", "<instanceID>1</instanceID>");
  host.answer("UnloadApplet", "<instanceID>1</instanceID>");
  EXPECT_TRUE(layer.loadLayer());
  EXPECT_TRUE(layer.unloadLayer());
  EXPECT_THAT(host.messageNames(), ElementsAre("LoadApplet", "closeApplet", "UnloadApplet"));
  for (const int i : {0, 2}) {
    EXPECT_EQ(markup(host.messages()[i].xmlData),
              "<applet appletID=\"AppsPanel_IL\" appletVersion=\"1.0\"/>");
  }
  EXPECT_EQ(host.messages()[1].targetID, "AppsPanel_IL");
  EXPECT_EQ(host.messages()[1].xmlData, "");

  for (const char* reply : {"<output/>", "", "1", "<output><instanceID>1</instanceID></output>"}) {
    host.answer("LoadApplet", reply);
    host.answer("UnloadApplet", reply);
    EXPECT_FALSE(layer.loadLayer()) << reply;
    EXPECT_FALSE(layer.unloadLayer()) << reply;
  }
}

TEST_F(ProductsAppILTest, StartsItsAppletWithTheLaunchArgumentsThatAreSet) {
  manager.commandLine = {{"selfDelete", "1"}, {"helperPath", "/H"}, {"mode", "x"}};
  EXPECT_TRUE(layer.startApplet());
  EXPECT_EQ(markup(lastMessage().xmlData),
            "<dlmargs><ruvHelperPath>/H</ruvHelperPath><selfDelete>1</selfDelete></dlmargs>");

  manager.commandLine = {{"helperBridgeName", "B"}};
  host.answer("startApplet", "<output><result>failed</result></output>");
  EXPECT_FALSE(layer.startApplet());
  EXPECT_EQ(markup(lastMessage().xmlData),
            "<dlmargs><helperBridgeName>B</helperBridgeName></dlmargs>");

  manager.commandLine.clear();
  EXPECT_FALSE(layer.startApplet());
  EXPECT_EQ(markup(lastMessage().xmlData), "<dlmargs/>");
  manager.knowsCommandLine = false;
  EXPECT_FALSE(layer.startApplet());
  EXPECT_EQ(lastMessage().xmlData, "");
}

TEST_F(ProductsAppILTest, OpensASessionOfTheAskedType) {
  host.answer("createSession",
              "<output><result>success</result><SessionKey>K</SessionKey>"
              "<tempPath>/T</tempPath></output>");
  SessionInfo session;
  EXPECT_TRUE(layer.createNativeSession(session, true));
  EXPECT_EQ(session.sessionKey, "K");
  EXPECT_EQ(session.tempPath, "/T");
  EXPECT_EQ(markup(lastMessage().xmlData),
            "<dlmargs><launchVeltoHelper>true</launchVeltoHelper>"
            "<sessionType>InstallSession</sessionType></dlmargs>");

  host.answer("createSession", "<output><SessionKey>L</SessionKey></output>");
  session.sessionType = SessionInfo::UPDATE;
  EXPECT_TRUE(layer.createNativeSession(session, false));
  EXPECT_EQ(session.sessionKey, "L");
  EXPECT_EQ(session.tempPath, "/T");
  EXPECT_EQ(markup(lastMessage().xmlData),
            "<dlmargs><launchVeltoHelper>false</launchVeltoHelper>"
            "<sessionType>UpdateSession</sessionType></dlmargs>");
}

TEST_F(ProductsAppILTest, HasNoSessionWithoutAKey) {
  const struct {
    const char* reply;
    bool isLogged;
  } cases[] = {
      {"<output><result>failed</result><SessionKey>K</SessionKey></output>", false},
      {"<output><result>success</result></output>", true},
      {"<output><SessionKey/></output>", true},
      {"no markup", true},
  };
  for (const auto& [reply, isLogged] : cases) {
    host.answer("createSession", reply);
    SessionInfo session;
    EXPECT_FALSE(layer.createNativeSession(session, false)) << reply;
    EXPECT_EQ(session.sessionKey, "") << reply;
    EXPECT_EQ(log.has(50, reply), isLogged) << reply;
  }
}

TEST_F(ProductsAppILTest, HandsDocumentsOnAsTheyAre) {
  host.answer("PerformSessionJob", "<output/>");
  EXPECT_EQ(layer.performSessionJobSync("sync"), "<output/>");
  EXPECT_TRUE(layer.performSessionJobAsync("async"));
  layer.closeDLMSessionSync("close");
  layer.closeDLMSessionAsync("close later");

  const struct {
    const char* name;
    const char* payload;
    bool isAsync;
  } expected[] = {
      {"PerformSessionJob", "sync", false},
      {"PerformSessionJob", "async", true},
      {"closeSessionSync", "close", false},
      {"closeSessionAsync", "close later", true},
  };
  const std::vector<MessageObject> messages = host.messages();
  ASSERT_EQ(messages.size(), std::size(expected));
  for (std::size_t i = 0; i < messages.size(); ++i) {
    EXPECT_EQ(messages[i].message, expected[i].name);
    EXPECT_EQ(messages[i].xmlData, expected[i].payload);
    EXPECT_EQ(messages[i].isAsync, expected[i].isAsync);
    EXPECT_EQ(messages[i].targetType, "Applet");
    EXPECT_EQ(messages[i].targetID, "AppsPanel_IL");
    EXPECT_EQ(messages[i].targetVersion, "1.0");
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
