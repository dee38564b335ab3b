#include "platform/Folders.h"

#include <filesystem>
#include <utility>

#include "platform/Environment.h"

namespace platform {
namespace {

std::string dataHome() {
  const std::string home = environment({"XDG_DATA_HOME"});
  return home.empty() ? environment({"HOME"}) + "/.local/share" : home;
}

std::string configuredRoot() {
  std::string path = environment({"PANEL_PLATFORM_ROOT"});
  if (path.empty()) path = dataHome() + "/ProductsAppsBL";
  std::error_code ignored;
  path = std::filesystem::absolute(path, ignored);
  path.erase(path.find_last_not_of('/') + 1);
  return path;
}

constexpr std::pair<LocalFolder, const char*> kPaths[] = {
    {LocalFolder::Applications, "/Applications"},
    {LocalFolder::Utilities, "/Applications/Utilities"},
    {LocalFolder::Library, "/Library"},
    {LocalFolder::ApplicationSupport, "/Library/Application Support"},
    {LocalFolder::Preferences, "/Library/Preferences"},
    {LocalFolder::SharedData, "/Users/Shared"},
    {LocalFolder::Users, "/Users"},
};

std::string folderBelowRoot(LocalFolder folder, bool create) {
  for (const auto& [candidate, path] : kPaths) {
    if (candidate != folder) continue;
    const std::string full = root() + path;
    std::error_code error;
    if (create) std::filesystem::create_directories(full, error);
    return error ? std::string() : full;
  }
  return {};
}

std::string systemTemporaryFolder() {
  return "/tmp";
}

}  // namespace

constinit Replaceable<std::string()> root(configuredRoot);
constinit Replaceable<std::string(LocalFolder, bool)> localFolder(folderBelowRoot);
constinit Replaceable<std::string()> temporaryFolder(systemTemporaryFolder);

bool isFolder(const std::string& path) {
  std::error_code ignored;
  return std::filesystem::is_directory(path, ignored);
}

}  // namespace platform
