#pragma once

#include <mutex>
#include <string>
#include <utility>

namespace YELMUtils {

// A text that several threads may read and write. `get` returns a copy.
class SharedText {
 public:
  SharedText() = default;
  explicit SharedText(std::string text) : text(std::move(text)) {}
  SharedText(const SharedText& other) : text(other.get()) {}
  SharedText& operator=(const SharedText& other) {
    set(other.get());
    return *this;
  }

  std::string get() const {
    const std::lock_guard lock(mutex);
    return text;
  }
  void set(std::string newText) {
    const std::lock_guard lock(mutex);
    text.swap(newText);
  }

 private:
  mutable std::mutex mutex;
  std::string text;
};

}  // namespace YELMUtils
