#include <filesystem>
#include <iostream>
#include <string>

#include "host/setup/Conversation.h"
#include "yelmutils/CommBridgeImpl.h"

// Setup: the client's elevated installer. The plug-in starts it for each product, and says what to
// do over a pair of pipes.

namespace {

constexpr char kPipeName[] = "--pipeName=";
constexpr unsigned int kConnectMs = 10000;

}  // namespace

int main(int count, char** arguments) {
  const std::string option = count == 2 ? arguments[1] : "";
  if (!option.starts_with(kPipeName)) {
    std::cerr << "usage: Setup --pipeName=NAME\n";
    return 2;
  }
  const std::string name = option.substr(sizeof kPipeName - 1);
  CommBridgeImpl bridge;
  const int result = bridge.initCommBridge(CommunicationBridge::PipeContext::Helper, name, true,
                                           kConnectMs, nullptr, nullptr);
  if (result == CommunicationBridge::Done) {
    host::setup::Conversation(bridge, arguments[0]).run();
  }
  // The bridge leaves its pipes behind, and each start has new ones.
  std::error_code ignored;
  for (const char* end : {"_IN", "_OUT"}) std::filesystem::remove("/tmp/" + name + end, ignored);
  return result == CommunicationBridge::Done ? 0 : 1;
}
