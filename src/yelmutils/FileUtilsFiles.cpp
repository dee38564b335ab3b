#include <iconv.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>

#include "platform/FileContent.h"
#include "platform/FileRights.h"
#include "platform/Folders.h"
#include "platform/Launch.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

namespace YELMUtils {
namespace {

namespace fs = std::filesystem;

using platform::isFolder;

constexpr char kComponent[] = "FileUtils";

// Returns the rights for a new folder at this path. Its owner is that of the folder above, unless a
// link leads there.
platform::Access accessLikeAbove(std::string path) {
  platform::Access access{0775, platform::Mask::Ignored};
  struct stat above;
  FileUtils::GetParentDirectory(path);
  if (::lstat(path.c_str(), &above) == 0 && !S_ISLNK(above.st_mode)) {
    access.owner = above.st_uid;
    access.group = above.st_gid;
  }
  return access;
}

bool createParentOf(std::string path) {
  return FileUtils::GetParentDirectory(path) && FileUtils::CreateDirectoryAtPath(path);
}

bool copyEntry(const fs::path& source, const fs::path& destination);

// Copies a folder. Merges it into one that exists already. A new one is deleted again when the copy
// fails.
bool copyFolder(const fs::path& source, const fs::path& destination, fs::perms mode) {
  const auto writable = static_cast<mode_t>(mode | fs::perms::owner_all);
  const bool isNew = platform::makeFolder(destination, {writable}) == 0;
  if (!isNew && !isFolder(destination)) return false;

  std::error_code error;
  bool copied = true;
  fs::directory_iterator entry(source, error);
  for (; copied && entry != fs::directory_iterator(); entry.increment(error)) {
    copied = copyEntry(entry->path(), destination / entry->path().filename());
  }
  if (copied && !error) return true;
  if (isNew) FileUtils::DeleteDirectoryAtPath(destination);
  return false;
}

// Copies a file, a folder with its contents, or a link as a link.
bool copyEntry(const fs::path& source, const fs::path& destination) {
  std::error_code error;
  const fs::file_status status = fs::symlink_status(source, error);
  switch (status.type()) {
    case fs::file_type::regular:
      return platform::copyFile(source, destination) == 0;
    case fs::file_type::directory:
      return copyFolder(source, destination, status.permissions());
    case fs::file_type::symlink: {
      const platform::FileEntry entry(destination);
      fs::remove(entry.path(), error);
      fs::copy_symlink(source, entry.path(), error);
      return !error;
    }
    default:
      return false;
  }
}

// Copies the file or folder that the path leads to, and makes the missing folders above the copy.
bool copyItem(const std::string& source, const std::string& destination) {
  if (!createParentOf(destination)) return false;
  std::error_code error;
  const fs::path from = fs::canonical(source, error);
  if (error) return false;
  // A folder copied into itself would never end.
  const fs::path to = fs::weakly_canonical(fs::absolute(destination, error), error);
  const bool isInside =
      std::mismatch(from.begin(), from.end(), to.begin(), to.end()).first == from.end();
  return !error && !isInside && copyEntry(from, destination);
}

// Appends the full paths of the entries that end with the suffix. An entry whose whole name is the
// suffix is left out.
void listEntries(const std::string& folder, const std::string& suffix, bool recursive,
                 std::vector<std::string>& out) {
  const std::size_t shortest = (fs::path(folder) / "").native().size() + suffix.size();
  std::error_code error, ignored;
  fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied,
                                         error);
  for (; entry != fs::recursive_directory_iterator(); entry.increment(error)) {
    if (!recursive) entry.disable_recursion_pending();
    if (!recursive && entry->is_directory(ignored)) continue;
    const std::string& path = entry->path().native();
    if (path.size() > shortest && path.ends_with(suffix)) out.push_back(path);
  }
}

// Converts the text from the encoding. False when the text isn't in it: then the text stays as it
// is.
bool convertToUTF8(const char* encoding, std::string& text) {
  const iconv_t converter = ::iconv_open("UTF-8", encoding);
  if (converter == reinterpret_cast<iconv_t>(-1)) return false;
  std::string converted(text.size() * 2, '\0');
  char *from = text.data(), *to = converted.data();
  std::size_t fromLeft = text.size(), toLeft = converted.size();
  const bool isValid =
      ::iconv(converter, &from, &fromLeft, &to, &toLeft) != static_cast<std::size_t>(-1);
  ::iconv_close(converter);
  if (!isValid) return false;
  converted.resize(converted.size() - toLeft);
  text = std::move(converted);
  return true;
}

bool isFolderPresent(const std::string& path, YELMLogger* logger) {
  if (isFolder(path)) return true;
  YELM_LOG(logger, Warning, kComponent, "Directory to open not present at location '%s'",
           path.c_str());
  return false;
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

bool FileUtils::isDirectoryEmpty(const std::string& path) {
  std::error_code error;
  for (fs::directory_iterator entry(path, error), end; entry != end; entry.increment(error)) {
    if (entry->path().filename() != ".DS_Store") return false;
  }
  return !error;
}

bool FileUtils::GetFileSize(const std::string& path, unsigned long long& size) {
  size = 0;
  struct stat attributes;
  if (::stat(path.c_str(), &attributes) != 0) return false;
  size = static_cast<unsigned long long>(attributes.st_size);
  return true;
}

bool FileUtils::FlushFileBuffers(const std::string&) {
  return true;
}

bool FileUtils::CreateDirectoryAtPath(const std::string& path, bool matchParentOwner,
                                      YELMLogger* logger) {
  if (PathExists(path, logger)) return isFolder(path);
  // Only a missing folder above can be made. Any other error remains, such as that of an overlong
  // path.
  if (errno != ENOENT) return false;
  std::string parent = path;
  if (!GetParentDirectory(parent) || !CreateDirectoryAtPath(parent, matchParentOwner, logger)) {
    return false;
  }
  const platform::FileEntry entry(path);
  const platform::Access access =
      matchParentOwner ? accessLikeAbove(entry.path()) : platform::Access{0775};
  const int error = platform::makeFolder(entry.path(), access);
  // Another thread may have made it meanwhile.
  return error == 0 || (error == EEXIST && isFolder(path));
}

bool FileUtils::DeleteFileAtPath(const std::string& path, bool, YELMLogger*) {
  const platform::FileEntry entry(path);
  // ENOTDIR also comes for a link with a slash after its name.
  return std::remove(entry.path().c_str()) == 0 || errno == ENOENT ||
         (errno == ENOTDIR && !PathExists(path));
}

bool FileUtils::DeleteDirectoryAtPath(const std::string& path, bool recursive, bool,
                                      YELMLogger* logger, bool logSuccess) {
  // With a slash at its end, a link would stand for the folder that it leads to.
  std::string folder = path;
  if (!RemoveSeparatorAtEnd(folder)) return false;
  const platform::FileEntry entry(folder);
  std::error_code error;
  const bool removed =
      recursive ? fs::remove_all(entry.path(), error) > 0 : fs::remove(entry.path(), error);
  if (!removed && !error) error = std::make_error_code(std::errc::no_such_file_or_directory);
  if (error) {
    YELM_LOG(logger, Warning, kComponent, "Failed to remove file. Error: %s",
             error.message().c_str());
    return false;
  }
  if (logSuccess) {
    YELM_LOG(logger, Info, kComponent,
             "Successfully deleted directory from path: %s. Recursive: %d", path.c_str(),
             recursive);
  }
  return true;
}

bool FileUtils::DeleteDirectoryAtPath(const std::string& path, std::string&, bool recursive, bool,
                                      YELMLogger* logger, bool logSuccess) {
  return DeleteDirectoryAtPath(path, recursive, false, logger, logSuccess);
}

void FileUtils::DeleteFilesWithExtension(std::string folder, std::string extension,
                                         std::string excluded, YELMLogger* logger) {
  std::vector<std::string> paths;
  GetFilePathsWithExtensionAtPath(folder, extension, paths, true, logger);
  for (const std::string& path : paths) {
    if (excluded.find(path) != std::string::npos) {
      YELM_LOG(logger, Info, kComponent, "Excluding File from delete : %s", path.c_str());
    } else if (DeleteFileAtPath(path)) {
      YELM_LOG(logger, Info, kComponent, "Deleted File : %s", path.c_str());
    } else {
      YELM_LOG(logger, Info, kComponent, "Failed to delete File : %s", path.c_str());
    }
  }
}

bool FileUtils::SetMode(const std::string& path, int mode) {
  return platform::setMode(path, static_cast<mode_t>(mode)) == 0;
}

bool FileUtils::CopyFileFromSourceToDestination(const std::string& source,
                                                const std::string& destination, bool overwrite,
                                                bool, bool, YELMLogger* logger) {
  std::error_code error;
  const fs::file_type inTheWay = fs::symlink_status(destination, error).type();
  const bool replaces = overwrite && PathExists(source) && !isFolder(source);
  if (replaces && fs::equivalent(source, destination, error)) return true;
  if (replaces && inTheWay == fs::file_type::directory && !DeleteFileAtPath(destination)) {
    YELM_LOG(logger, Error, kComponent, "Unable to delete destination file '%s'.",
             destination.c_str());
    return false;
  }
  const bool isFree = replaces || inTheWay == fs::file_type::not_found;
  if (isFree && copyItem(source, destination)) return true;
  YELM_LOG(logger, Error, kComponent, "Error Failed to copy src file '%s' to dst file '%s'.",
           source.c_str(), destination.c_str());
  return false;
}

bool FileUtils::CopyFileToDirectory(const std::string& source, const std::string& folder,
                                    bool overwrite, bool, bool, YELMLogger* logger) {
  std::string name, destination = folder;
  GetFileNameFromPath(source, name);
  return AppendPath(destination, name) &&
         CopyFileFromSourceToDestination(source, destination, overwrite, false, false, logger);
}

bool FileUtils::utilCopySrcFolderToDstFolder(const std::string& source,
                                             const std::string& destination, bool) {
  if (!isFolder(source)) return false;
  const std::string tool = platform::systemTool("ditto");
  if (tool.empty()) return copyItem(source, destination);
  return platform::run(tool, {"--noqtn", source, destination}, {}).succeeded();
}

bool FileUtils::RenamePathToPath(const std::string& source, const std::string& destination, bool,
                                 YELMLogger* logger) {
  const platform::FileEntry here(source), there(destination);
  if (std::rename(here.path().c_str(), there.path().c_str()) == 0) return true;
  const int error = errno;
  YELM_LOG(logger, Error, kComponent,
           "Failed to rename Error code (%d:%s) the directory from %s to %s.", error,
           std::strerror(error), source.c_str(), destination.c_str());
  return false;
}

bool FileUtils::RenamePathToPath(const std::string& source, const std::string& destination,
                                 std::multimap<std::string, std::string>&, bool,
                                 YELMLogger* logger) {
  return RenamePathToPath(source, destination, false, logger);
}

bool FileUtils::GetFilePathsAtPath(const std::string& folder, std::vector<std::string>& out,
                                   bool recursive, YELMLogger*) {
  listEntries(folder, "", recursive, out);
  return true;
}

bool FileUtils::GetFilePathsWithExtensionAtPath(const std::string& folder,
                                                const std::string& extension,
                                                std::vector<std::string>& out, bool recursive,
                                                YELMLogger*) {
  listEntries(folder, extension.starts_with('.') ? extension : "." + extension, recursive, out);
  return true;
}

bool FileUtils::LoadContentOfFileAtPath(const std::string& path, std::string& text, YELMLogger*) {
  std::string content;
  if (platform::readFile(path, content) != 0) return false;
  if (!convertToUTF8("UTF-8", content) && !convertToUTF8("UTF-16", content)) return false;
  text = std::move(content);
  return true;
}

bool FileUtils::LoadContentOfFileAtPath(const std::string& path, std::vector<char>& bytes,
                                        YELMLogger* logger) {
  return LoadContentOfFileAtPath(path, SIZE_MAX, bytes, logger);
}

bool FileUtils::LoadContentOfFileAtPath(const std::string& path, unsigned long maxBytes,
                                        std::vector<char>& bytes, YELMLogger*) {
  bytes.clear();
  std::string content;
  if (platform::readFile(path, content, maxBytes) != 0) return false;
  bytes.assign(content.begin(), content.end());
  return true;
}

bool FileUtils::CreateFileWithContentAtPath(const std::string& path, const std::string& content,
                                            YELMLogger*) {
  return !path.empty() && platform::replaceFile(path, content) == 0;
}

// There is nothing to do: no file browser here knows a mark for hidden folders.
bool FileUtils::HideDirectoryAtPath(const std::string& path, YELMLogger* logger) {
  return isFolderPresent(path, logger);
}

bool FileUtils::UnHideDirectoryAtPath(const std::string& path, YELMLogger* logger) {
  return isFolderPresent(path, logger);
}

bool FileUtils::OpenDirectoryAtPath(const std::string& path, YELMLogger* logger) {
  if (!isFolderPresent(path, logger)) return false;
  platform::openDefault(path);
  return true;
}

}  // namespace YELMUtils
