#include "operations/PrivacyNotice.h"

#include <ctime>
#include <filesystem>
#include <map>
#include <vector>

#include "platform/Clock.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

// Returns the path of the file with the user's answer, which other programs read, too. Removes a
// folder that has this path.
std::string preferencePath() {
  std::string path;
  FileUtils::GetDirectoryPath(FileUtils::UserApplicationSupport, path);
  FileUtils::AppendPath(path, "Velto/PII/com.velto.pii.prefs");
  bool isDirectory = false;
  if (FileUtils::PathExists(path, isDirectory) && isDirectory) {
    FileUtils::DeleteDirectoryAtPath(path);
  }
  return path;
}

std::string localTime() {
  const std::time_t now = platform::nowInSeconds();
  std::tm time{};
  ::localtime_r(&now, &time);
  char text[32];
  return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &time)};
}

}  // namespace

bool isPIIAlreadyShown() {
  const std::string path = preferencePath();
  YELMUtils::XMLParser preferences;
  std::string isShown;
  return FileUtils::PathExists(path) && preferences.initWithXMLPath(path) &&
         preferences.stringValueForXQuery("/prefs/property[@key='piiNoticeShown']", isShown) &&
         StringUtils::ToUpper(isShown) == "YES";
}

void savePIIPreference() {
  const std::string path = preferencePath();
  // Without the folder, writing fails, and the notice would return at each install.
  FileUtils::CreateDirectoryAtPath(std::filesystem::path(path).parent_path());
  const std::string content =
      "<prefs><property key=\"piiNoticeShown\">YES</property>"
      "<property key=\"piiNoticeVersion\">1.0</property>"
      "<property key=\"timestamp\">" +
      localTime() + "</property></prefs>";
  if (!FileUtils::CreateFileWithContentAtPath(path, content)) {
    PANEL_LOG(Error, "ProductUtilitiesCommand", "Save PII failed - File: %s", path.c_str());
  }
}

std::string getPIILearnMoreURLSuffix(const std::string& locale) {
  // By the locale's country. An empty text stands for the country itself.
  static const std::map<std::string, std::string> kSuffixes = {
      {"de", ""},       {"kr", ""}, {"nl", ""},      {"ru", ""},        {"tr", ""},
      {"fi", ""},       {"pl", ""}, {"cz", ""},      {"uk", ""},        {"fr", ""},
      {"it", ""},       {"br", ""}, {"cn", ""},      {"dk", ""},        {"es", ""},
      {"jp", ""},       {"no", ""}, {"se", ""},      {"tw", ""},        {"hu", ""},
      {"ua", ""},       {"mx", ""}, {"ca", "ca_fr"}, {"ae", "mena_en"}, {"il", "mena_en"},
      {"ma", "mena_fr"}};
  std::vector<std::string> parts;
  const std::string lower = StringUtils::ToLower(locale);
  StringUtils::SplitStrings(parts, lower, lower.find('_') == std::string::npos ? "-" : "_");
  const std::string country = parts.size() < 2 ? lower : parts[1];
  const auto found = kSuffixes.find(country);
  if (found == kSuffixes.end()) return "";
  return "_" + (found->second.empty() ? country : found->second);
}

}  // namespace velto::ProductsPanel
