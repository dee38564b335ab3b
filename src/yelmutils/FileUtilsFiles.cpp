#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>

#include "yelmutils/FileUtils.h"

namespace YELMUtils {
namespace {

bool isFolder(const std::string& path) {
  struct stat attributes;
  return ::stat(path.c_str(), &attributes) == 0 && S_ISDIR(attributes.st_mode);
}

}  // namespace

bool FileUtils::PathExists(const std::string& path, YELMLogger*) {
  struct stat attributes;
  return ::stat(path.c_str(), &attributes) == 0;
}

bool FileUtils::PathExists(const std::string& path, bool& isDirectory, YELMLogger* logger) {
  isDirectory = isFolder(path);
  return isDirectory || PathExists(path, logger);
}

bool FileUtils::CreateDirectoryAtPath(const std::string& path, bool matchParentOwner,
                                      YELMLogger* logger) {
  if (PathExists(path, logger)) return isFolder(path);
  // Only a missing entry is worth a look further up; this also ends at an endless path.
  if (path.empty() || errno != ENOENT) return false;

  const std::string parent = std::filesystem::path(path).parent_path();
  if (!parent.empty() && !CreateDirectoryAtPath(parent, matchParentOwner, logger)) return false;
  // Another thread may have made it meanwhile.
  if (::mkdir(path.c_str(), 0775) != 0) return errno == EEXIST && isFolder(path);
  if (!matchParentOwner) return true;

  if (::chmod(path.c_str(), 0775) != 0) {
    ::rmdir(path.c_str());
    return false;
  }
  struct stat above;
  if (::lstat(parent.c_str(), &above) == 0 && !S_ISLNK(above.st_mode)) {
    // Only root may give a folder away; for others it stays theirs.
    [[maybe_unused]] const int ignored = ::lchown(path.c_str(), above.st_uid, above.st_gid);
  }
  return true;
}

bool FileUtils::DeleteFileAtPath(const std::string& path, bool, YELMLogger*) {
  return std::remove(path.c_str()) == 0 || errno == ENOENT || errno == ENOTDIR;
}

}  // namespace YELMUtils
