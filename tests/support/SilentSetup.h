#pragma once

#include <filesystem>
#include <string>
#include <thread>

#include "clients/JobDocument.h"
#include "platform/Clock.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"
#include "yelmutils/CommBridgeImpl.h"

namespace test {

// "Setup" as sessions reach it while this lives: the host starts it, and it takes requests without
// a word of its own.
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

  // Without indentation. Waits for it; empty once the channel has ended.
  std::string nextRequest() {
    if (connecting.joinable()) connecting.join();
    CommunicationBridge::CBPacket packet;
    int result;
    while ((result = bridge.CBReadPacket(packet)) == CommunicationBridge::NothingQueued) {
      platform::sleepMs(1);
    }
    return result == CommunicationBridge::Done ? markup(packet.data) : "";
  }
  void say(const std::string& message) {
    if (connecting.joinable()) connecting.join();
    bridge.CBWritePacket({10, 65535, 0, message});
  }

 private:
  void leave() {
    if (connecting.joinable()) connecting.join();
    bridge.closeBridge();
    for (const char* end : {"_IN", "_OUT"}) std::filesystem::remove("/tmp/" + name + end);
  }

  std::string name;
  std::thread connecting;
  CommBridgeImpl bridge;
};

}  // namespace test
