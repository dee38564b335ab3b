#pragma once

#include <map>
#include <mutex>
#include <string>

namespace host {

// Texts by key that outlive the process, in one file.
class TextStore {
 public:
  explicit TextStore(const std::string& path);

  // The text, or the default when there is none.
  std::string get(const std::string& key, const std::string& defaultText = "") const;
  std::map<std::string, std::string> all() const;

  // Both answer whether the file could be written.
  bool set(const std::string& key, const std::string& text);
  bool remove(const std::string& key);

 private:
  bool save() const;

  const std::string path;
  mutable std::mutex mutex;
  std::map<std::string, std::string> texts;
};

}  // namespace host
