#pragma once

#include <string>
#include <thread>

#include "clients/JobDocument.h"
#include "platform/Clock.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"
#include "yelmutils/CommBridgeImpl.h"

namespace test {

// "Setup" as sessions reach it as long as this object exists. The host starts it when it is asked
// to. It takes requests, and says only what the test has it say.
class SilentSetup {
 public:
  explicit SilentSetup(ScriptedHost& host) {
    host.answer("ElevatedTaskRequest", [this](const ScriptedHost::MessageObject& message) {
      const std::string option = velto::ProductsPanel::JobReply(message.xmlData).value("//cmdArg");
      leave();
      name = option.substr(option.find('=') + 1);
      connecting = std::thread([this] {
        bridge.initCommBridge(CommunicationBridge::PipeContext::Helper, name, true, 10000, nullptr,
                              nullptr);
      });
      return "<output><result>success</result></output>";
    });
  }
  ~SilentSetup() { leave(); }

  // Waits for the next request, and returns it without indentation. Empty once the connection has
  // ended.
  std::string nextRequest() {
    if (connecting.joinable()) connecting.join();
    CommunicationBridge::CBPacket packet;
    int result;
    while ((result = bridge.CBReadPacket(packet)) == CommunicationBridge::NothingQueued) {
      platform::sleepMs(1);
    }
    return result == CommunicationBridge::Done ? markup(packet.data) : "";
  }
  // Sends the plug-in this message.
  void say(const std::string& message) {
    if (connecting.joinable()) connecting.join();
    bridge.CBWritePacket({10, 65535, 0, message});
  }

 private:
  // Ends the connection.
  void leave() {
    if (connecting.joinable()) connecting.join();
    bridge.closeBridge();
  }

  std::string name;
  std::thread connecting;
  CommBridgeImpl bridge;
};

}  // namespace test
