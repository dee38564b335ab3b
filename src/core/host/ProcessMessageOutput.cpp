#include "core/host/ProcessMessageOutput.h"

#include <cstdlib>
#include <cstring>

namespace velto::ProductsPanel {

namespace {

// Nobody else frees it. A pointer is still there when the thread's objects are gone: a host may ask
// while the process exits.
thread_local const char* keptReply = nullptr;

void replaceKeptReply(const char* reply) {
  DeallocateMemoryFn(std::exchange(keptReply, reply));
}

struct ThreadEnd {
  ~ThreadEnd() { replaceKeptReply(nullptr); }
};

}  // namespace

const char* ProcessMessageOutput::GetOutput(ReleaseFn* releaseFn) const {
  *releaseFn = nullptr;
  if (staticText != nullptr) return staticText;
  const char* copy = outputText.empty() ? nullptr : ::strdup(outputText.c_str());
  if (copy == nullptr) return "";
  *releaseFn = DeallocateMemoryFn;
  return copy;
}

bool ProcessMessageOutput::HasOutputData() const {
  return !GetOutputStr().empty();
}

std::string ProcessMessageOutput::GetOutputStr() const {
  return staticText != nullptr && *staticText != '\0' ? staticText : outputText;
}

const char* keepReply(decltype(&processMessage) ask, const MessageStruct* message) {
  ReleaseFn release = nullptr;
  const char* const reply = ask(message, &release);
  if (release == nullptr) return reply;  // it lives for good
  thread_local const ThreadEnd atTheEnd{};
  replaceKeptReply(reply);
  return reply;
}

bool DeallocateMemoryFn(const void* text) {
  std::free(const_cast<void*>(text));
  return true;
}

bool freeMemory(const void* text) {
  return text != nullptr && DeallocateMemoryFn(text);
}

}  // namespace velto::ProductsPanel
