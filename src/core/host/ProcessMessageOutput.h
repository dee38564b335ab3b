#pragma once

#include <cstddef>
#include <string>
#include <utility>

#include "core/host/HostRecords.h"

namespace velto::ProductsPanel {

// The reply of a handler: a text built for this call, or one that lives for good.
class ProcessMessageOutput {
 public:
  ProcessMessageOutput() = default;
  // For literals: only the address is kept.
  template <std::size_t size>
  ProcessMessageOutput(const char (&text)[size]) : staticText(text) {}
  ProcessMessageOutput(std::string text) : outputText(std::move(text)) {}

  // The reply as the host gets it: with a release function when the text is its own copy.
  const char* GetOutput(ReleaseFn* releaseFn) const;
  bool HasOutputData() const;
  std::string GetOutputStr() const;

 private:
  std::string outputText;
  const char* staticText = nullptr;
};

// Asks for a caller that takes no release function. The reply is valid until the thread's next one.
const char* keepReply(decltype(&processMessage) ask, const MessageStruct* message);

// Free a text that the host was given. The first takes null for freed, the second doesn't.
bool DeallocateMemoryFn(const void* text);
bool freeMemory(const void* text);

}  // namespace velto::ProductsPanel
