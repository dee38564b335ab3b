#include "host/TextStore.h"

#include <cstddef>
#include <filesystem>
#include <utility>
#include <vector>

#include "host/Documents.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "yelmutils/XmlBuilder.h"

namespace host {

TextStore::TextStore(const std::string& path) : path(path) {
  std::string file;
  platform::readFile(path, file);
  const std::vector<std::string> keys = textsAt(file, "/texts/key");
  const std::vector<std::string> values = textsAt(file, "/texts/text");
  for (std::size_t i = 0; i < keys.size() && i < values.size(); ++i) texts[keys[i]] = values[i];
}

std::string TextStore::get(const std::string& key, const std::string& defaultText) const {
  const std::lock_guard lock(mutex);
  const auto found = texts.find(key);
  return found == texts.end() ? defaultText : found->second;
}

std::map<std::string, std::string> TextStore::all() const {
  const std::lock_guard lock(mutex);
  return texts;
}

bool TextStore::set(const std::vector<std::string>& keys, const std::string& text) {
  const std::lock_guard lock(mutex);
  Texts changed = texts;
  for (const std::string& key : keys) changed[key] = text;
  return replace(std::move(changed));
}

bool TextStore::remove(const std::vector<std::string>& keys) {
  const std::lock_guard lock(mutex);
  Texts changed = texts;
  for (const std::string& key : keys) changed.erase(key);
  return replace(std::move(changed));
}

bool TextStore::replace(Texts changed) {
  YELMUtils::XmlFields fields;
  for (const auto& [key, text] : changed) {
    fields.emplace_back("key", key);
    fields.emplace_back("text", text);
  }
  platform::createFolder(std::filesystem::path(path).parent_path());
  if (platform::replaceFile(path, YELMUtils::buildXml("texts", fields)) != 0) return false;
  texts = std::move(changed);
  return true;
}

}  // namespace host
