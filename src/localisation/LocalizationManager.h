#pragma once

#include <cstdarg>
#include <map>
#include <mutex>
#include <string>

namespace velto::ProductsPanel {

class ProcessMessageManager;

// Translates single texts at any moment, from any thread. A text is given as "key=English text", or
// as a bare key. That has the English text of UIStringTable.def, or else is its own. Each key is
// asked of the host's localisation service once; when no translation comes, the English text stands
// for it from then on.
class LocalizationManager {
 public:
  // The manager is borrowed, and not used before the first text. Without one nothing is translated.
  explicit LocalizationManager(ProcessMessageManager* messageManager);

  // Refers to the cache, or to `text` itself when there is nothing to translate: copy it at once.
  const std::string& LocalizeString(const std::string& text);
  // Also puts the first argument in place of "{0}", the next in place of "{1}", and so on up to a
  // null pointer.
  std::string LocalizeString(const std::string& text, const char* first, ...)
      __attribute__((sentinel));
  std::string LocalizeStringV(const std::string& text, std::va_list others, const char* first);

  // Asks the service, past the cache. Empty when there is no translation.
  std::string getLocalizedString(const std::string& key, const std::string& dictionaryPath) const;
  static std::string replacePlaceholderInString(const std::string& text, const std::string& value,
                                                int index);

  // Empties the cache. No other thread may be using a text of it.
  void Reset();
  // The folder of the dictionaries, below the user interface's resources. "Dictionary" unless set.
  void SetDictionaryFolderPath(const std::string& path);
  // What the service's keys begin with. Made from the applet's folder unless set.
  void SetKeyPrefix(const std::string& prefix);

 private:
  const std::string* find(const std::string& key);  // null when it isn't in the cache
  std::string translate(const std::string& key);

  ProcessMessageManager* const mProcessMessageManager;
  std::mutex mutex;  // of what follows; not held while the host is asked
  std::map<std::string, std::string> mLocalizedStrings;
  std::string mDictionaryFolderPath;
  std::string mKeyPrefix;
};

}  // namespace velto::ProductsPanel
