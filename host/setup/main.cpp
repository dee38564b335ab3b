#include <iostream>
#include <string>

#include "host/setup/Conversation.h"

// Setup: the client's elevated installer. The plug-in starts it for each product, and says what to
// do over a pair of pipes.

namespace {

constexpr char kPipeName[] = "--pipeName=";

}  // namespace

int main(int count, char** arguments) {
  const std::string option = count == 2 ? arguments[1] : "";
  if (!option.starts_with(kPipeName)) {
    std::cerr << "usage: Setup --pipeName=NAME\n";
    return 2;
  }
  return host::setup::converse(arguments[0], option.substr(sizeof kPipeName - 1)) ? 0 : 1;
}
