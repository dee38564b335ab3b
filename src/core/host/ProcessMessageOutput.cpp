#include "core/host/ProcessMessageOutput.h"

#include <cstdlib>
#include <cstring>
#include <map>
#include <mutex>
#include <thread>

#include "core/host/Guarded.h"

namespace velto::ProductsPanel {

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
  if (release == nullptr) return reply;  // the text is never freed
  const char* kept = "";
  guarded("a reply", [&] {
    // The last reply of each thread. They are never destroyed: a host may ask while the process
    // exits.
    static std::mutex mutex;
    static std::map<std::thread::id, std::string> replies;
    const std::lock_guard lock(mutex);
    kept = (replies[std::this_thread::get_id()] = reply).c_str();
  });
  release(reply);
  return kept;
}

bool DeallocateMemoryFn(const void* text) {
  std::free(const_cast<void*>(text));
  return true;
}

bool freeMemory(const void* text) {
  return text != nullptr && DeallocateMemoryFn(text);
}

}  // namespace velto::ProductsPanel
