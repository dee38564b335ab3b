/*
 * Works out where the shared folders lie, and makes folders on demand. `localFolder` appends a
 * fixed path to that of `root`, and calls `createFolder` if asked to. That climbs to the nearest
 * folder that exists, then makes the missing ones downwards through `makeFolder`, each under a
 * `FileEntry` of its own.
 */
#include "platform/Folders.h"

#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <utility>

#include "platform/Enumerations.h"
#include "platform/Environment.h"

namespace platform {
namespace {

std::string dataHome() {
  const std::string folder = environment({"XDG_DATA_HOME"});
  if (folder.starts_with('/')) return folder;  // a relative path is ignored, as by other programs
  // Without HOME, the real user id picks the account, so an elevated effective id doesn't lead to
  // root's home.
  const std::string home = environment({"HOME"});
  return (home.empty() ? userOf(::getuid()).systemHome : home) + "/.local/share";
}

std::string configuredRoot() {
  std::string path = environment({"PANEL_PLATFORM_ROOT"});
  if (path.empty()) path = dataHome() + "/ProductsAppsBL";
  std::error_code ignored;
  path = std::filesystem::absolute(path, ignored);
  // "/srv/mac//" becomes "/srv/mac". In "/" no other character is found: npos + 1 is 0, and the
  // whole text goes.
  path.erase(path.find_last_not_of('/') + 1);
  return path;
}

// The paths below the root. There is none for documents.
constexpr std::pair<LocalFolder, const char*> kPaths[] = {
    {LocalFolder::Applications, "/Applications"},
    {LocalFolder::Utilities, "/Applications/Utilities"},
    {LocalFolder::Library, "/Library"},
    {LocalFolder::ApplicationSupport, "/Library/Application Support"},
    {LocalFolder::Preferences, "/Library/Preferences"},
    {LocalFolder::SharedData, "/Users/Shared"},
    {LocalFolder::Users, "/Users"},
};
// Stops the build when a new folder gets no row above.
static_assert(std::size(kPaths) == valueCount<LocalFolder> - 1);

std::string folderBelowRoot(LocalFolder folder, bool create) {
  for (const auto& [candidate, path] : kPaths) {
    if (candidate != folder) continue;
    const std::string full = root() + path;
    return !create || createFolder(full) == 0 ? full : std::string();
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

int createFolder(const std::string& path) {
  if (isFolder(path)) return 0;
  const std::string parent = std::filesystem::path(path).parent_path();
  // An empty path and "/" are their own parents: the recursion has to end here.
  if (parent == path) return ENOENT;
  if (const int error = parent.empty() ? 0 : createFolder(parent); error != 0) return error;
  const int error = makeFolder(path, {0777});
  // Another process may have made the folder since the first check. "/a/b/" also gets here, as its
  // parent "/a/b" was made just before.
  return error == EEXIST && isFolder(path) ? 0 : error;
}

int makeFolder(const std::string& path, const Access& access) {
  const FileEntry entry(path);
  // `entry` has to live during the call, and errno is read before any destructor here can change
  // it.
  return makeEntry(entry.path(), EntryKind::Folder, access) < 0 ? errno : 0;
}

}  // namespace platform
