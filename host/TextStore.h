#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace host {

// Texts by key that outlive the process, in one file.
class TextStore {
 public:
  explicit TextStore(const std::string& path);

  // The text, or the default when there is none.
  std::string get(const std::string& key, const std::string& defaultText = "") const;
  std::map<std::string, std::string> all() const;

  // Both answer whether the file could be written. If not, nothing has changed.
  [[nodiscard]] bool set(const std::vector<std::string>& keys, const std::string& text);
  [[nodiscard]] bool set(const std::string& key, const std::string& text) {
    return set(std::vector{key}, text);
  }
  [[nodiscard]] bool remove(const std::vector<std::string>& keys);

 private:
  using Texts = std::map<std::string, std::string>;
  bool replace(Texts changed);

  const std::string path;
  mutable std::mutex mutex;
  Texts texts;
};

}  // namespace host
