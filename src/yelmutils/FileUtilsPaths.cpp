#include <libgen.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>

#include "platform/Bundles.h"
#include "platform/Enumerations.h"
#include "platform/Folders.h"
#include "platform/Users.h"
#include "platform/Volumes.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/TokenResolver.h"

namespace YELMUtils {
namespace {

using platform::LocalFolder;

template <LocalFolder folder>
std::string local() {
  return platform::localFolder(folder, true);
}

platform::User processUser() {
  return platform::userOf(platform::effectiveUserId());
}

// Returns the user who sits at the machine, even when this process runs as another one.
platform::User consoleUser() {
  return platform::consoleUser().value_or(processUser());
}

std::string folderOf(const platform::User& user, const char* belowHome) {
  const std::string path = platform::homeOf(user) + belowHome;
  return platform::createFolderFor(user, path) ? path : std::string();
}

std::string home() {
  return folderOf(processUser(), "");
}

std::string userDocuments() {
  return folderOf(consoleUser(), "/Documents");
}

std::string userApplicationSupport() {
  return folderOf(consoleUser(), "/Library/Application Support");
}

std::string logs() {
  std::string path = home();
  if (path.empty()) return path;
  // Other users may not read the logs.
  for (const char* folder : {"/Library", "/Logs"}) platform::makeFolder(path += folder, {0700});
  return platform::isFolder(path) ? path : std::string();
}

std::string temporary() {
  return platform::temporaryFolder();
}

std::string ownBundleFolder() {
  return std::filesystem::path(platform::ownBundle()).parent_path();
}

struct WellKnownFolder {
  FileUtils::PathType type;
  std::string (*find)();  // makes the folder when it is missing; empty when that fails
  const char* below = "";
};

constexpr WellKnownFolder kFolders[] = {
    {FileUtils::LocalApplications, local<LocalFolder::Applications>},
    {FileUtils::LocalApplicationSupport, local<LocalFolder::ApplicationSupport>},
    {FileUtils::LocalApplicationSupport2, local<LocalFolder::ApplicationSupport>},
    {FileUtils::Home, home},
    {FileUtils::UserDocuments, userDocuments},
    {FileUtils::UserApplicationSupport, userApplicationSupport},
    {FileUtils::SharedData, local<LocalFolder::SharedData>},
    {FileUtils::Temporary, temporary},
    {FileUtils::OwnBundle, platform::ownBundle},
    {FileUtils::OwnBundleFolder, ownBundleFolder},
    {FileUtils::LocalVelto, local<LocalFolder::ApplicationSupport>, "/Velto"},
    {FileUtils::UserVelto, userApplicationSupport, "/Velto"},
    {FileUtils::SharedVelto, local<LocalFolder::SharedData>, "/Velto"},
    {FileUtils::LocalYelm, local<LocalFolder::ApplicationSupport>, "/Velto/YELM"},
    {FileUtils::UserYelm, userApplicationSupport, "/Velto/YELM"},
    {FileUtils::SharedYelm, local<LocalFolder::SharedData>, "/Velto/YELM"},
    {FileUtils::ApplicationManager, local<LocalFolder::Utilities>, "/Velto Application Manager/"},
    {FileUtils::LocalZelApp, local<LocalFolder::ApplicationSupport>, "/Velto/YELM/ZelApp"},
    {FileUtils::UserZelApp, userApplicationSupport, "/Velto/YELM/ZelApp"},
    {FileUtils::UpdateReferences, local<LocalFolder::ApplicationSupport>,
     "/Velto/VeltoApplicationManager/RUVRefs"},
    {FileUtils::DesktopCommonReferences, local<LocalFolder::ApplicationSupport>, "/Velto/VDCRefs"},
    {FileUtils::DesktopCommon, local<LocalFolder::ApplicationSupport>,
     "/Velto/Velto Desktop Common"},
    {FileUtils::Lumora, local<LocalFolder::Utilities>, "/Velto Lumora/"},
    {FileUtils::LocalPreferences, local<LocalFolder::Preferences>},
    {FileUtils::Logs, logs},
};
static_assert(std::size(kFolders) == platform::valueCount<FileUtils::PathType>);

// Removes empty parts and "." from the path. ".." removes the part before it, but only in an
// absolute path.
std::string tidied(const std::string& path) {
  const bool isAbsolute = path.starts_with('/');
  std::vector<std::string> names, kept;
  StringUtils::SplitStrings(names, path, "/");
  for (const std::string& name : names) {
    if (name.empty() || name == ".") continue;
    if (name != ".." || !isAbsolute) {
      kept.push_back(name);
    } else if (!kept.empty()) {
      kept.pop_back();
    }
  }
  return (isAbsolute ? "/" : "") + StringUtils::CombineStrings(kept, "/");
}

}  // namespace

bool FileUtils::GetDirectoryPath(PathType type, std::string& out, YELMLogger*) {
  for (const auto& [candidate, find, below] : kFolders) {
    if (candidate != type) continue;
    const std::string folder = find();
    if (!folder.empty()) out = folder + below;
    return !folder.empty();
  }
  return false;
}

bool FileUtils::RemoveSeparatorAtEnd(std::string& path) {
  if (path.empty()) return false;
  path.erase(path.find_last_not_of('/') + 1);
  return true;
}

bool FileUtils::ConvertPathToOSPath(std::string& path) {
  std::replace(path.begin(), path.end(), '\\', '/');
  if (path == "~" || path.starts_with("~/")) {
    path.replace(0, 1, platform::homeOf(processUser()));
  }
  path = tidied(path);
  return true;
}

bool FileUtils::getAbsoluteFilePath(const std::string& path, std::string& out) {
  std::error_code error;
  const std::string resolved = std::filesystem::canonical(path, error);
  out = error ? path : resolved;
  return !error;
}

bool FileUtils::GetParentDirectory(std::string& path) {
  if (path.empty()) return false;
  std::string copy = path;
  path = ::dirname(copy.data());
  return true;
}

bool FileUtils::AppendPath(std::string& base, const std::string& part, YELMLogger*) {
  if (base.empty() || part.empty()) return false;
  if (base.back() != '/') base += '/';
  base.append(part, std::min(part.find_first_not_of('/'), part.size()));
  return true;
}

bool FileUtils::GetFileNameFromPath(const std::string& path, std::string& out, YELMLogger*) {
  const std::size_t slash = path.rfind('/');
  if (slash != std::string::npos) out = path.substr(slash + 1);
  return true;
}

std::string FileUtils::RenameExtension(const std::string& path, const std::string& newExtension) {
  return path.substr(0, path.rfind('.')) + newExtension;
}

std::string FileUtils::GetRelativePath(const std::string& base, const std::string& path) {
  if (path.size() <= base.size()) return {};
  const std::string from = StringUtils::ToLower(base);
  const std::string to = StringUtils::ToLower(path);
  const auto skipSeparators = [](const std::string& text, std::size_t position) {
    return std::min(text.find_first_not_of("/\\", position), text.size());
  };
  std::size_t inBase = skipSeparators(from, 0);
  std::size_t inPath = skipSeparators(to, 0);
  while (inBase < from.size()) {
    if (inPath == to.size() || from[inBase] != to[inPath]) return {};
    inBase = skipSeparators(from, inBase + 1);
    inPath = skipSeparators(to, inPath + 1);
  }
  return path.substr(inPath);
}

bool FileUtils::GetVolumeNameOfPath(const std::string& path, std::string& out, YELMLogger*) {
  if (!path.starts_with('/')) return false;
  const std::optional<platform::Volume> volume = platform::volumeOf(path);
  if (volume) out = volume->name;
  return volume.has_value();
}

bool FileUtils::isPathANetworkDrive(const std::string& path) {
  if (!PathExists(path)) return false;
  const std::optional<platform::Volume> volume = platform::volumeOf(path);
  return volume && volume->isNetwork;
}

bool FileUtils::GetBundleExecutablePath(const std::string& bundlePath, std::string& out) {
  const std::string executable = platform::bundleExecutable(bundlePath);
  if (!executable.empty()) out = executable;
  return !executable.empty();
}

bool FileUtils::ResolveToken(const std::string& in, std::string& out, bool flag) {
  out = TokenResolver(flag, '[', ']').ResolveToken(in);
  return !out.empty();
}

}  // namespace YELMUtils
