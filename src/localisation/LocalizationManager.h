#pragma once

#include <cstdarg>
#include <map>
#include <mutex>
#include <string>

namespace velto::ProductsPanel {

class ProcessMessageManager;

// Translates single texts. Any thread may call it at any time.
//
// A text is given as "key=English text" or as a key alone. For a key alone, the English text comes
// from UIStringTable.def, or is the key itself. The host's localisation service is asked once for
// each key. When it has no translation, the English text is used from then on.
class LocalizationManager {
 public:
  // `messageManager` sends the requests to the localisation service. The caller owns it. It isn't
  // used before the first text is asked for. When it is null, nothing is translated, and each text
  // comes back as it was given, with its key.
  explicit LocalizationManager(ProcessMessageManager* messageManager);

  // Translates a text, which is given as "key=English text" or as a key alone. Returns the English
  // text when there is no translation. Copy the result at once: the reference leads into the cache
  // or to `text`.
  const std::string& LocalizeString(const std::string& text);
  // Translates a text, which is given as "key=English text" or as a key alone. Puts the first
  // argument in place of "{0}", the next one in place of "{1}", and so on. The last argument has to
  // be a null pointer.
  std::string LocalizeString(const std::string& text, const char* first, ...)
      __attribute__((sentinel));
  // Translates a text, which is given as "key=English text" or as a key alone. Puts `first` in
  // place of "{0}", the first of the others in place of "{1}", and so on, until a null pointer
  // comes.
  std::string LocalizeStringV(const std::string& text, std::va_list others, const char* first);

  // Returns the text for the key from the dictionaries in the folder with this full path. Asks the
  // localisation service each time, without using the cache. Empty when there is no translation.
  std::string getLocalizedString(const std::string& key, const std::string& dictionaryPath) const;
  // Returns the text with the value in place of the placeholder with this index, such as "{0}". The
  // panel doesn't call this.
  static std::string replacePlaceholderInString(const std::string& text, const std::string& value,
                                                int index);

  // Empties the cache. No other thread may still be using a text from it. The panel doesn't call
  // this.
  void Reset();
  // Sets the folder of the dictionaries, relative to the user interface's resources. It is
  // "Dictionary" unless this is called. The panel doesn't call this.
  void SetDictionaryFolderPath(const std::string& path);
  // Sets what the keys of the localisation service begin with, such as "$$$/VORQ/AppsPanel/".
  // Unless this is called, it is made from the name of the panel's folder.
  void SetKeyPrefix(const std::string& prefix);

 private:
  // Returns the text for the key from the cache. Null when the cache doesn't have it. Locks `mutex`
  // itself, so the caller mustn't hold it.
  const std::string* find(const std::string& key);
  // Asks the localisation service for the key's text. Empty when there is no translation.
  std::string translate(const std::string& key);

  ProcessMessageManager* const mProcessMessageManager;
  std::mutex mutex;  // protects the members below; never held while asking the host
  std::map<std::string, std::string> mLocalizedStrings;
  std::string mDictionaryFolderPath;
  std::string mKeyPrefix;
};

}  // namespace velto::ProductsPanel
