/*
 * Checks the gateway in both directions: messages that the panel sends to its host, and messages
 * that other components hand in to be passed on. The host is either a bare
 * InitializationStructure, whose function pointers the test fills in, or a ScriptedHost that
 * records what arrives. Much of it is about who owns a reply: the gateway copies and releases what
 * the host returns, while an outside caller gets a release function along with the text.
 */
#include "core/host/ExternalGateway.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/host/ProcessMessageOutput.h"
#include "tests/core/HostRecord.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::HostRecord;
using test::ScriptedHost;
using testing::IsEmpty;
using testing::SizeIs;

TEST(ExternalGateway, SendsNothingWithoutAHost) {
  ExternalGatewayBase gateway;
  EXPECT_EQ(gateway.sendMessage(MessageObject()), "");
  EXPECT_FALSE(gateway.registerHost(nullptr));
  // A host without any functions can be registered, but a message to it is answered with an empty
  // text.
  const InitializationStructure silent{};
  EXPECT_TRUE(gateway.registerHost(&silent));
  EXPECT_EQ(gateway.sendMessage(MessageObject()), "");
}

TEST(ExternalGateway, ReleasesAReplyOnceAndAfterCopyingIt) {
  static char reply[] = "reply";
  static int releases;
  releases = 0;
  const ReleaseFn release = [](const void* text) {
    EXPECT_EQ(text, reply);
    // Spoils the text on release. A gateway that released before copying would answer an empty
    // text instead of "reply".
    reply[0] = '\0';
    ++releases;
    return true;
  };
  // The host's functions are plain pointers, so their lambdas can't capture anything and share
  // static variables instead. While this one is null, the host names no release function and
  // nothing may be released.
  static ReleaseFn given;
  InitializationStructure host{};
  host.sendMessageFn = [](const MessageStruct*, ReleaseFn* release) -> const char* {
    if (given != nullptr) *release = given;
    return reply;
  };
  ExternalGatewayBase gateway;
  gateway.registerHost(&host);
  EXPECT_EQ(gateway.sendMessage(MessageObject()), "reply");
  EXPECT_EQ(releases, 0);
  given = release;
  EXPECT_EQ(gateway.sendMessage(MessageObject()), "reply");
  EXPECT_EQ(releases, 1);
}

TEST(ExternalGateway, AddressesMessagesToTheCoreAndTheContainerProcess) {
  ScriptedHost host;
  host.answer("Ask", [](const MessageObject& message) { return "from " + message.targetType; });
  ExternalGatewayBase gateway;
  gateway.registerHost(&host.record);
  MessageObject message;
  message.targetType = "Applet";
  message.message = "Ask";
  EXPECT_EQ(gateway.sendMessageToHost(message), "from Applet");
  EXPECT_EQ(gateway.sendMessageToCore(message), "from Core");
  // The target is written into the caller's own message, so it still says Core after the call.
  EXPECT_EQ(message.targetType, "Core");
  EXPECT_EQ(gateway.sendMessageToProcContainer(message), "from ProcessExe");
}

// Other components call these two.
TEST(ExternalGateway, PassesMessagesFromOutsideOnToTheHost) {
  ScriptedHost host;
  host.answer("8", "<answer/>");
  const MessageStruct message = HostRecord().toMessage();
  ReleaseFn release = nullptr;
  const char* reply = ExternalGateway::processMessageFromOutside(&message, &release);
  EXPECT_STREQ(reply, "<answer/>");
  ASSERT_NE(release, nullptr);
  EXPECT_TRUE(release(reply));
  ASSERT_THAT(host.messages(), SizeIs(1));
  EXPECT_EQ(host.messages()[0].xmlData, "9");
  EXPECT_STREQ(ExternalGateway::processMessageFromOutside(&message, nullptr), "<answer/>");

  // An empty answer is passed on as null, without a release function, so the caller has nothing to
  // free.
  host.answer("8", "");
  EXPECT_EQ(ExternalGateway::processMessageFromOutside(&message, &release), nullptr);
  EXPECT_EQ(release, nullptr);
  EXPECT_EQ(ExternalGateway::processOldMessageFromOutside("<message/>"), nullptr);
}

TEST(ExternalGateway, RefusesIncompleteMessagesFromOutside) {
  const ScriptedHost host;
  // Rounds 0 to 8 each lack one of the nine texts. Round 9 has a complete record but passes no
  // message at all.
  for (int i = 0; i <= 9; ++i) {
    HostRecord record;
    if (i < 9) record.texts[i] = nullptr;
    const MessageStruct message = record.toMessage();
    // Starts as a real function, so that null afterwards proves the gateway has cleared it.
    ReleaseFn release = freeMemory;
    EXPECT_EQ(ExternalGateway::processMessageFromOutside(i < 9 ? &message : nullptr, &release),
              nullptr);
    EXPECT_EQ(release, nullptr);
  }
  EXPECT_THAT(host.messages(), IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
