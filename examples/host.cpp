// The smallest host: it starts the plug-in, asks whether the client may quit, and stops it.

#include <cstdio>

#include "core/host/HostRecords.h"

using namespace velto::ProductsPanel;

namespace {

// Here the plug-in talks to the client's components, on any thread, also before a call into it
// returns. Without their answers the panel waits in its first steps; `host/companions/` has them.
const char* receive(const MessageStruct*, ReleaseFn*) {
  return "";
}

void log(int, const char*, const char*, const char*, const char*, const char*, ...) {}

}  // namespace

int main() {
  InitializationStructure functions{};
  functions.sendMessageFn = receive;
  functions.logMessageFn = log;
  if (initialize("<CommandLineArguments/>", &functions) != 0) return 1;

  const MessageStruct question{.version = 2,
                               .targetType = "Applet",
                               .targetID = "AppdAvuve_DE",
                               .targetVersion = "1.0",
                               .targetInstanceID = "",
                               .sourceID = "",
                               .sourceVersion = "",
                               .sourceInstanceID = "",
                               .message = "canQuit",
                               .xmlData = "",
                               .isAsync = 0,
                               .enableLog = 0,
                               .mainThread = 0,
                               .requestID = "",
                               .isMsgExternal = 0};
  ReleaseFn release = nullptr;
  const char* const reply = processMessage(&question, &release);
  std::puts(reply);
  if (release != nullptr) release(reply);
  return finalize("");
}
