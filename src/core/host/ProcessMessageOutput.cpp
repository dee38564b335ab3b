#include "core/host/ProcessMessageOutput.h"

#include <cstdlib>
#include <cstring>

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

bool DeallocateMemoryFn(const void* text) {
  std::free(const_cast<void*>(text));
  return true;
}

bool freeMemory(const void* text) {
  return text != nullptr && DeallocateMemoryFn(text);
}

}  // namespace velto::ProductsPanel
