/*
 * Writes damaged bytes into the pipe from which the driver reads what Setup says, and checks that
 * each channel still ends with the closing message and that the messages name the driver's own
 * session. No Setup runs: the scripted host answers the launch request by opening the far ends of
 * both pipes itself. A run writes its bytes, closes the writing end and handles messages until the
 * closing one arrives. One driver serves all runs, so the last run with valid bytes also shows
 * that the damage before it left nothing behind.
 */
#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdint>
#include <string>
#include <vector>

#include "clients/CommunicationManager.h"
#include "clients/JobDocument.h"
#include "clients/ZVSetupExecInterface.h"
#include "core/base/NotificationDataVO.h"
#include "core/base/Notify.h"
#include "platform/Clock.h"
#include "platform/Descriptor.h"
#include "tests/support/Markup.h"
#include "tests/support/Mutations.h"
#include "tests/support/Participants.h"
#include "tests/support/ScriptedHost.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {
namespace {

using platform::Descriptor;

// Carries a context that is not the driver's, so a message handed on unchanged would be noticed.
constexpr char kProgress[] =
    "<ZVSetupMsg><MsgName>zvpimProgressCallback</MsgName><MsgData><sessionID>1</sessionID>"
    "<progressType>1</progressType></MsgData><context>0x1</context></ZVSetupMsg>";

// Puts three 32-bit numbers in the machine's byte order before the text and a zero byte after it.
// The third number counts that zero byte: "no markup" has 9 characters, so it says 10 and the
// packet is 12 + 10 = 22 bytes long.
std::string packet(const std::string& text) {
  const std::uint32_t header[] = {10, 65535, static_cast<std::uint32_t>(text.size() + 1)};
  return std::string(reinterpret_cast<const char*>(header), sizeof header) + text + '\0';
}

// A "Setup" that says its bytes, whatever they are, and is gone.
class ZVSetupExecInterfaceMutations : public testing::Test {
 protected:
  ZVSetupExecInterfaceMutations() {
    FacadeWrapper::getInstance()->registerCommand("BL_DATAHANDLER", &worker);
    host.answer("ElevatedTaskRequest", [this](const MessageObject& message) {
      const std::string option = JobReply(message.xmlData).value("//cmdArg");
      // The pipes are named by what follows the equals sign. Without one, npos + 1 wraps to 0 and
      // the whole option is the name.
      const std::string pipe = "/tmp/" + option.substr(option.find('=') + 1);
      for (const char* end : {"_IN", "_OUT"}) ::mkfifo((pipe + end).c_str(), 0600);
      reading = Descriptor(::open((pipe + "_OUT").c_str(), O_RDONLY | O_NONBLOCK));
      // Opening a pipe just for writing without blocking fails as long as it has no reader. On
      // Linux, opening it for both works whether or not the driver has opened its end.
      writing = Descriptor(::open((pipe + "_IN").c_str(), O_RDWR | O_NONBLOCK));
      return "<output><result>success</result></output>";
    });
  }

  // What the worker gets, from the first message to the end of the channel.
  std::vector<std::string> messagesFor(const std::string& bytes) {
    received.clear();
    EXPECT_EQ(driver.initialize("Setup", session), ZVSetupExecInterface::SUCCESS);
    // The pipe does not block, so bytes that no longer fit are left out instead of hanging the
    // test.
    [[maybe_unused]] const ssize_t count = ::write(writing, bytes.data(), bytes.size());
    // Has to come before the loop: a reader sees the end of a pipe only when its last writer is
    // gone.
    writing.close();
    const std::string end = "<ZVSetupMsg><MsgName>zvSetupTerminated</MsgName><context>" + context +
                            "</context></ZVSetupMsg>";
    // There is no time limit, so a driver that never reports the end shows up as a test that
    // hangs.
    while (received.empty() || received.back() != end) {
      CommunicationManager::getInstance()->getGlobalMessageHandler()->processSingleMessage();
    }
    EXPECT_FALSE(driver.isOperating());
    reading.close();
    return received;
  }

  // Nobody but the driver says whom a message is for.
  void expectOwnContext(const std::vector<std::string>& messages) const {
    for (const std::string& message : messages) {
      if (message.empty()) continue;
      YELMUtils::XMLParser document;
      ASSERT_TRUE(document.initWithXMLString(message)) << message;
      std::vector<std::string> contexts;
      for (const auto node : YELMUtils::XmlNode(document).children("context")) {
        contexts.push_back(node.text());
      }
      // Exactly one context is allowed, which catches a missing one as well as one that the text
      // brought along beside the driver's.
      EXPECT_THAT(contexts, testing::ElementsAre(context)) << message;
    }
  }

  test::ScriptedHost host;
  Descriptor reading{-1};
  Descriptor writing{-1};
  std::vector<std::string> received;
  test::Command worker{[this](const auto& notification) {
    // Each process has another number.
    const std::string process =
        "<process>" + std::to_string(driver.currentProcess()) + "</process>";
    received.push_back(StringUtils::StringFindAndReplace(
        test::markup(test::bodyAs<const NotificationDataVO>(notification)->messageData), process,
        ""));
  }};
  const SessionNumber session = newSessionNumber();
  const std::string context = toText(session);
  const platform::Replaceable<void(double)>::Replacement noWaits =
      platform::sleepMs.replaceWith([](double) {});
  // Declared last and so destroyed first, while the worker, the pipes and the replaced clock still
  // exist.
  ZVSetupExecInterface driver;
};

TEST_F(ZVSetupExecInterfaceMutations, EndWithTheChannelAndNotWithThePanel) {
  const std::string valid = packet(kProgress) + packet("no markup") + packet(kProgress);
  const std::vector<std::string> messages = messagesFor(valid);
  // Three packets and the closing message. The packet without markup counts as a message too.
  ASSERT_EQ(messages.size(), 4u);
  const auto use = [this](const std::string& bytes) { expectOwnContext(messagesFor(bytes)); };
  // Here the headers are damaged along with the texts. The next line damages the text alone and
  // gives it a fitting header, so that the damage gets past the framing and reaches the handling
  // of the markup.
  test::forEachMutation(valid, 150, use);
  test::forEachMutation(kProgress, 100, [&](const std::string& text) { use(packet(text)); });
  EXPECT_EQ(messagesFor(valid), messages);
}

}  // namespace
}  // namespace velto::ProductsPanel
