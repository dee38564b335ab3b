#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace host {

// Texts by their keys, kept in a file, so that they outlive the process.
class TextStore {
 public:
  explicit TextStore(const std::string& path);

  // Returns the key's text, or the default when it has none.
  std::string get(const std::string& key, const std::string& defaultText = "") const;
  std::map<std::string, std::string> all() const;

  // Gives each of the keys this text. False when the file can't be written: then nothing has
  // changed.
  [[nodiscard]] bool set(const std::vector<std::string>& keys, const std::string& text);
  // Gives the key this text. False when the file can't be written: then nothing has changed.
  [[nodiscard]] bool set(const std::string& key, const std::string& text) {
    return set(std::vector{key}, text);
  }
  // Removes the keys and their texts. False when the file can't be written: then nothing has
  // changed.
  [[nodiscard]] bool remove(const std::vector<std::string>& keys);

 private:
  using Texts = std::map<std::string, std::string>;
  // Replaces all texts. False when the file can't be written. The caller holds the lock.
  bool replace(Texts changed);

  const std::string path;
  mutable std::mutex mutex;
  Texts texts;
};

}  // namespace host
