#pragma once

#include <cstddef>
#include <string>
#include <utility>

#include "core/host/HostRecords.h"

namespace velto::ProductsPanel {

// The reply of a message's handler. It holds either a text of its own, or the address of a literal.
class ProcessMessageOutput {
 public:
  ProcessMessageOutput() = default;
  // Takes a literal. Only its address is kept, so the text must never be freed.
  template <std::size_t size>
  ProcessMessageOutput(const char (&text)[size]) : staticText(text) {}

  ProcessMessageOutput(std::string text) : outputText(std::move(text)) {}

  // Returns the reply as the host gets it: an empty text when there is none, never null. Sets
  // `*releaseFn` to the function that frees the text, or to null when the text mustn't be freed.
  const char* GetOutput(ReleaseFn* releaseFn) const;
  // Whether the reply isn't empty. The panel doesn't call this.
  bool HasOutputData() const;
  // Returns a copy of the reply's text. The panel doesn't call this.
  std::string GetOutputStr() const;

 private:
  std::string outputText;
  const char* staticText = nullptr;
};

// Calls `ask`, such as processMessage(), for a caller who doesn't free replies. Returns the reply,
// which is valid until keepReply() is called again on the same thread. Null if `ask` returns null.
const char* keepReply(decltype(&processMessage) ask, const MessageStruct* message);

// Frees a reply that the host has got from processMessage(). Don't pass any other text: the
// function can't notice that. Always returns true.
bool DeallocateMemoryFn(const void* text);
// Frees a reply that another component has got from `ExternalGateway`. Returns false for null.
bool freeMemory(const void* text);

}  // namespace velto::ProductsPanel
