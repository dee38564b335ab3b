#include "clients/CmdCntrClient.h"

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
using testing::IsEmpty;

class CmdCntrClientTest : public testing::Test {
 protected:
  MessageObject lastMessage() const { return host.messages().back(); }

  test::ScriptedHost host;
  CmdCntrClient client{GetMessageManager()->getExternalGateway(), {"Apps", "2.0", "7"}};
};

TEST_F(CmdCntrClientTest, ForwardsMessagesToComponents) {
  using Send = std::function<bool(const std::string& name)>;
  const struct {
    Send send;
    std::vector<std::string> target;
  } cases[] = {
      {[&](auto& name) { return client.sendMessageToCmdCntr(name, "<a/>", "x", "1.0", "3"); },
       {"x", "1.0", "3"}},
      {[&](auto& name) { return client.sendMessageToDrovel(name, "<a/>"); }, {"DRVL", "", ""}},
      {[&](auto& name) { return client.sendMessageToQZLibrary(name, "<a/>"); }, {"MOLB", "", ""}},
      {[&](auto& name) { return client.sendMessageToQZXProcess(name, "<a/>"); }, {"QZXP", "", ""}},
      {[&](auto& name) { return client.sendBroadcastMessage(name, "<a/>"); },
       {"Broadcast", "", ""}},
  };
  for (const auto& [send, target] : cases) {
    const std::size_t count = host.messages().size();
    EXPECT_FALSE(send(""));
    EXPECT_EQ(host.messages().size(), count);

    EXPECT_TRUE(send("Installed"));
    const MessageObject message = lastMessage();
    EXPECT_EQ((std::vector{message.targetID, message.targetVersion, message.targetInstanceID}),
              target);
    EXPECT_THAT((std::vector{message.targetType, message.sourceID, message.sourceVersion,
                             message.sourceInstanceID, message.message, message.xmlData}),
                ElementsAre("CmdCtr", "Apps", "2.0", "7", "Installed", "<a/>"));
    EXPECT_TRUE(message.isAsync);
  }
}

TEST_F(CmdCntrClientTest, AsksAboutAnApplication) {
  const struct {
    std::function<std::string(const std::string& appID)> ask;
    const char* question;
    const char* reply;
    const char* answer;
    const char* answerWithoutID;
  } cases[] = {
      {[&](auto& id) { return client.getAppPath(id); }, "getAppPath", "/A.app", "/A.app", ""},
      {[&](auto& id) { return std::to_string(client.getProcessId(id)); }, "getProcessId", "1234",
       "1234", "0"},
      {[&](auto& id) { return std::to_string(client.getProcessId(id)); }, "getProcessId", "", "0",
       "0"},
      {[&](auto& id) { return client.isAppInstalled(id) ? "yes" : "no"; }, "isAppInstalled", "1",
       "yes", "no"},
      {[&](auto& id) { return client.isAppInstalled(id) ? "yes" : "no"; }, "isAppInstalled", "true",
       "no", "no"},
      {[&](auto& id) { return client.isAppRunning(id) ? "yes" : "no"; }, "isAppRunning", "1", "yes",
       "no"},
      {[&](auto& id) { return client.isAppRunning(id) ? "yes" : "no"; }, "isAppRunning", "true",
       "no", "no"},
  };
  for (const auto& [ask, question, reply, answer, answerWithoutID] : cases) {
    SCOPED_TRACE(question);
    host.answer(question, reply);
    const std::size_t count = host.messages().size();
    EXPECT_EQ(ask(""), answerWithoutID);
    EXPECT_EQ(host.messages().size(), count);

    EXPECT_EQ(ask("AAAA"), answer);
    const MessageObject message = lastMessage();
    EXPECT_THAT((std::vector{message.targetType, message.targetID, message.targetVersion,
                             message.sourceID, message.message, message.xmlData}),
                ElementsAre("CmdCtr", "", "", "Apps", question, "AAAA"));
    EXPECT_FALSE(message.isAsync);
  }
}

TEST_F(CmdCntrClientTest, LaunchesAnApplication) {
  EXPECT_FALSE(client.launchApp("", true, "--new", true));
  EXPECT_THAT(host.messages(), IsEmpty());

  EXPECT_TRUE(client.launchApp("AAAA", true, "--new", true));
  EXPECT_TRUE(lastMessage().isAsync);
  EXPECT_EQ(markup(lastMessage().xmlData),
            "<xmlData><specifier>AAAA</specifier><focus>1</focus><cmdLine>--new</cmdLine>"
            "</xmlData>");

  EXPECT_FALSE(client.launchApp("AAAA", false, "", false));
  EXPECT_FALSE(lastMessage().isAsync);
  EXPECT_EQ(markup(lastMessage().xmlData),
            "<xmlData><specifier>AAAA</specifier><focus>0</focus><cmdLine/></xmlData>");
  host.answer("launchApp", "1");
  EXPECT_TRUE(client.launchApp("AAAA", false, "", false));
}

}  // namespace
}  // namespace velto::ProductsPanel
