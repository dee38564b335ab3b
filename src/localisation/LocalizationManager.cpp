/*
 * Translates texts by asking the host, and keeps each result under its key. LocalizeString looks
 * there first, then sends a request, and falls back on English if no translation comes. The
 * variants with values fill the placeholders in a copy, so the stored text keeps them. One mutex
 * guards the stored texts, the folder and the prefix, but isn't held during a request to the host.
 */
#include "localisation/LocalizationManager.h"

#include <string_view>

#include "core/host/ProcessMessageManager.h"
#include "localisation/AppsPanelUIStrings.h"
#include "localisation/LocalizationRequest.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

// Whether the position is within the first "{|…}" of the text. An "=" there doesn't end a key.
bool isInMarker(const std::string& text, std::size_t position) {
  // In "{|a=b} c", the "=" lies within the marker, so LocalizeString returns the text unchanged. A
  // marker without "}" doesn't count.
  const std::size_t begin = text.find("{|");
  if (begin == std::string::npos || position < begin) return false;
  const std::size_t end = text.find('}', begin + 2);
  return end != std::string::npos && position < end;
}

std::string keyPrefixOf(const std::string& appletDIR) {
  std::string name;
  FileUtils::GetFileNameFromPath(appletDIR, name);
  // Slashes at the ends of the name are trimmed, so that "Panel/" gives "$$$/VORQ/Panel/" and not
  // a double slash.
  return "$$$/VORQ/" + StringUtils::Trim(name, "/\\") + "/";
}

}  // namespace

LocalizationManager::LocalizationManager(ProcessMessageManager* messageManager)
    : mProcessMessageManager(messageManager) {}

// The result refers either to a stored text or, on the early returns, to the argument itself. A
// caller who passes a temporary has to copy the result within the same expression.
const std::string& LocalizationManager::LocalizeString(const std::string& text) {
  std::string key = text;
  std::string_view englishText = text;
  const std::size_t equals = text.find('=');
  // "Greeting=Hello" gives the key "Greeting" and the English text "Hello". A text that begins
  // with "=" has no key before it, so it serves as a whole for both.
  if (equals != std::string::npos && equals > 0) {
    if (isInMarker(text, equals)) return text;
    key.resize(equals);
    englishText.remove_prefix(equals + 1);
  }
  // "My Key" and "MyKey" therefore share one stored text.
  std::erase(key, ' ');
  if (key.empty() || mProcessMessageManager == nullptr) return text;

  if (const std::string* known = find(key)) return *known;
  if (equals == std::string::npos) englishText = AppsPanelUIStrings::englishText(text);
  // Runs without the lock, since translate takes the same mutex itself, and a slow answer would
  // hold up the other threads. If the translation is empty, the English text is stored instead, so
  // the host isn't asked again for this key until Reset.
  const std::string translation = translate(key);
  const std::lock_guard lock(mutex);
  // Another thread may have stored the key meanwhile. Its text stays, since somebody may be using
  // it.
  return mLocalizedStrings.try_emplace(key, translation.empty() ? englishText : translation)
      .first->second;
}

const std::string* LocalizationManager::find(const std::string& key) {
  const std::lock_guard lock(mutex);
  const auto found = mLocalizedStrings.find(key);
  return found == mLocalizedStrings.end() ? nullptr : &found->second;
}

std::string LocalizationManager::translate(const std::string& key) {
  std::string folder, prefix;
  {
    const std::lock_guard lock(mutex);
    // Defaults are filled in at the first request, and again after a setter was given an empty
    // text.
    if (mDictionaryFolderPath.empty()) mDictionaryFolderPath = "Dictionary";
    if (mKeyPrefix.empty()) mKeyPrefix = keyPrefixOf(mProcessMessageManager->appletDIR);
    folder = mDictionaryFolderPath;
    prefix = mKeyPrefix;
  }
  std::string dictionaryPath = mProcessMessageManager->getResourceDir();
  FileUtils::AppendPath(dictionaryPath, folder);
  // With the prefix "$$$/VORQ/Panel/", the key "Ok" becomes "$$$/VORQ/Panel/Ok". A key that
  // already has the prefix stays as it is.
  return getLocalizedString(key.starts_with(prefix) ? key : prefix + key, dictionaryPath);
}

// The arguments have to be C strings, and the last one a null pointer of type const char*, since
// the loop in LocalizeStringV stops just there.
std::string LocalizationManager::LocalizeString(const std::string& text, const char* first, ...) {
  std::va_list others;
  va_start(others, first);
  std::string localized = LocalizeStringV(text, others, first);
  va_end(others);
  return localized;
}

std::string LocalizationManager::LocalizeStringV(const std::string& text, std::va_list others,
                                                 const char* first) {
  std::string localized = LocalizeString(text);
  int index = 0;
  // Takes the next argument after the current one was used, so nothing is read beyond the null. If
  // `first` is null, no placeholder is filled.
  for (const char* value = first; value != nullptr; value = va_arg(others, const char*)) {
    StringUtils::FillPlaceholder(localized, index++, value);
  }
  return localized;
}

std::string LocalizationManager::getLocalizedString(const std::string& key,
                                                    const std::string& dictionaryPath) const {
  // LocalizeString takes an empty result as "no translation".
  if (key.empty() || mProcessMessageManager == nullptr) return {};
  return LocalizationRequest{mProcessMessageManager->appletID,
                             mProcessMessageManager->appletVersion, dictionaryPath}
      .ask(*mProcessMessageManager, key);
}

std::string LocalizationManager::replacePlaceholderInString(const std::string& text,
                                                            const std::string& value, int index) {
  std::string replaced = text;
  StringUtils::FillPlaceholder(replaced, index, value);
  return replaced;
}

void LocalizationManager::Reset() {
  const std::lock_guard lock(mutex);
  // Ends the life of the texts to which LocalizeString has returned references, so nobody may
  // still be using one.
  mLocalizedStrings.clear();
}

void LocalizationManager::SetDictionaryFolderPath(const std::string& path) {
  const std::lock_guard lock(mutex);
  // Texts already stored stay as they are. Call Reset as well if they are to come from the new
  // folder.
  mDictionaryFolderPath = path;
}

void LocalizationManager::SetKeyPrefix(const std::string& prefix) {
  const std::lock_guard lock(mutex);
  mKeyPrefix = prefix;
}

}  // namespace velto::ProductsPanel
