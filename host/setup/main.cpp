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
  CommBridgeImpl bridge;
  const int result = bridge.initCommBridge(CommunicationBridge::PipeContext::Helper,
                                           option.substr(sizeof kPipeName - 1), true, kConnectMs,
                                           nullptr, nullptr);
  if (result != CommunicationBridge::Done) return 1;
  host::setup::Conversation(bridge, arguments[0]).run();
  return 0;
}
