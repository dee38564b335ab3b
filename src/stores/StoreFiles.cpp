#include "stores/StoreFiles.h"

#include <libgen.h>
#include <sys/stat.h>

#include <cerrno>
#include <filesystem>
#include <iterator>
#include <optional>

#include "dbcore/Connection.h"
#include "dbcore/EngineCodes.h"
#include "platform/AliasRecord.h"
#include "platform/FileContent.h"
#include "platform/FileRights.h"
#include "platform/Folders.h"
#include "platform/Users.h"

using platform::LocalFolder;

namespace velto::ProductsPanel {
namespace {

constexpr std::size_t kLongestPath = 1024;

constexpr struct {
  int number;
  LocalFolder folder;
  const char* below;
} kKnownFolders[] = {
    {capsiKnownForder::APPLICATIONS, LocalFolder::Applications, ""},
    {capsiKnownForder::STORE_ROOT, LocalFolder::ApplicationSupport, "/Velto"},
    {capsiKnownForder::UTILITIES, LocalFolder::Utilities, ""},
};

constexpr gid_t kAdminGroup = 80;
constexpr platform::Access accessOf(mode_t mode) {
  return {mode, platform::Mask::Ignored, 0, kAdminGroup};
}

constexpr platform::Access kNewFolder{0775, platform::Mask::Ignored};
constexpr platform::Access kStoreFolder = accessOf(0755), kSharedFolder = accessOf(01777);
constexpr platform::Access kStoreFile = accessOf(0644), kSharedFile = accessOf(0666);
constexpr platform::Access kDraftFile = accessOf(0600);

bool readAttributes(const std::string& path, struct stat& attributes) {
  return ::lstat(path.c_str(), &attributes) == 0;
}

template <typename Byte>
bool loadFile(const std::string& path, std::vector<Byte>& out) {
  std::string content;
  if (platform::readFile(path, content) != 0) return false;
  out.assign(content.begin(), content.end());
  return true;
}

int createFolder(const std::string& path, const platform::Access& access) {
  if (platform::effectiveUserId() != 0) return StoreResult::ACCESS_DENIED;
  const int error = platform::makeFolder(path, access);
  if (error == 0 || (error == EEXIST && capsiDirectoryExists(path))) return StoreResult::OK;
  if (error == EACCES) return StoreResult::ACCESS_DENIED;
  return error == ENAMETOOLONG ? StoreResult::INVALID_ARGUMENT : StoreResult::IO_ERROR;
}

// Makes the folder, and the missing ones above it.
int createPath(const std::string& path, const platform::Access& access) {
  if (capsiPathExists(path)) {
    return capsiDirectoryExists(path) ? StoreResult::OK : StoreResult::IO_ERROR;
  }
  std::string parent;
  capsiPathParent(path, parent);
  const int result = createPath(parent, kNewFolder);
  return result == StoreResult::OK ? createFolder(path, access) : result;
}

}  // namespace

// --- Well-known folders ---

bool capsiDbPath(std::string& out) {
  if (platform::localFolder(LocalFolder::ApplicationSupport, true).empty()) return false;
  out = capsiGetFolder(capsiKnownForder::STORE_ROOT);
  return true;
}

std::string capsiGetFolder(int knownFolder) {
  for (const auto& [number, folder, below] : kKnownFolders) {
    if (number == knownFolder) return platform::localFolder(folder, true) + below;
  }
  return {};
}

// --- Paths ---

bool capsiPathExists(const std::string& path) {
  struct stat attributes;
  return readAttributes(path, attributes);
}

bool capsiFileExists(const std::string& path) {
  struct stat attributes;
  return readAttributes(path, attributes) && S_ISREG(attributes.st_mode);
}

bool capsiDirectoryExists(const std::string& path) {
  return platform::isFolder(path);
}

unsigned capsiGetFileModTime(const std::string& path) {
  struct stat attributes;
  return readAttributes(path, attributes) ? static_cast<unsigned>(attributes.st_mtime) : 0;
}

bool capsiPathParent(const std::string& path, std::string& out) {
  std::string copy = path;
  out = ::dirname(copy.data());
  return true;
}

bool capsiPathBasename(const std::string& path, std::string& out) {
  std::string copy = path;
  out = ::basename(copy.data());
  return true;
}

bool capsiPathAppend(const std::string& first, const std::string& second, std::string& out) {
  if (first.size() + second.size() > kLongestPath) return false;
  const std::size_t start = second.find_first_not_of('/');
  if (start == std::string::npos) {
    out = first;
  } else {
    out = first + (first.ends_with('/') ? "" : "/") + second.substr(start);
  }
  return true;
}

bool EliminateMatchingPathComponentsFromEnd(std::string& a, std::string& b,
                                            const std::string& stop) {
  if (a == b) {
    a = b = "/";
    return true;
  }
  std::string lastOfA, lastOfB;
  // A relative path ends in ".", which is its own parent.
  while (a != stop && b != "/" && b != ".") {
    capsiPathBasename(a, lastOfA);
    capsiPathBasename(b, lastOfB);
    if (lastOfA != lastOfB) break;
    capsiPathParent(a, a);
    capsiPathParent(b, b);
  }
  return true;
}

// --- Folders and access rights ---

int capsiCreateDirectory(const std::string& path) {
  return createFolder(path, kNewFolder);
}

int capsiCreatePath(const std::string& path) {
  return createPath(path, kNewFolder);
}

int capsiCreateDbFolder(const std::string& path, bool isShared) {
  return createPath(path, isShared ? kSharedFolder : kStoreFolder);
}

void capsiCreateDbFile(const std::string& path, bool isShared) {
  platform::createFile(path, isShared ? kSharedFile : kStoreFile);
}

int capsiSetDbAccess(const std::string& folder, const std::string& fileName, bool isShared) {
  std::string path;
  // The file comes first. Others may have put something else into a folder that was open to them,
  // and that can't be seen any more when the folder has its new rights.
  if (capsiPathAppend(folder, fileName, path)) {
    platform::renewAccess(path, isShared ? kSharedFile : kStoreFile);
  }
  platform::renewAccess(folder, isShared ? kSharedFolder : kStoreFolder);
  return StoreResult::OK;
}

// --- Content and copies ---

FILE* openFile(const std::string& path) {
  return std::fopen(path.c_str(), "r");
}

bool capsiLoadFileContents(const std::string& path, std::vector<unsigned char>& out) {
  return loadFile(path, out);
}

bool capsiLoadFileContent(const std::string& path, std::vector<char>& out) {
  return loadFile(path, out);
}

bool capsiCopyDatabaseFile(const std::string& source, const std::string& destination) {
  // The folder's owner may have put a link there to something that only root may read. So the file
  // is opened with his rights.
  std::optional<platform::FileRights> rights(source);
  dbcore::Connection database;
  int result = database.open(source, dbcore::kOpenReadOnly, kStoreBusyTimeoutMs);
  rights.reset();
  const auto copyCommitted = [&](int, const std::string& copy) {
    if (result == dbcore::kEngineOk) result = database.copyTo(copy);
    return result;
  };
  const int error = platform::replaceFileWith(destination, kStoreFile, copyCommitted);
  if (result != dbcore::kEngineNotADatabase) return error == 0;

  // The file isn't a database, so nobody holds a lock on it, and it can be copied like any other.
  const platform::Descriptor from = platform::openToCopy(source);
  const auto copyAll = [&](int copy, const std::string&) {
    return platform::copyContent(from, copy);
  };
  return from >= 0 && platform::replaceFileWith(destination, kStoreFile, copyAll) == 0;
}

int capsiCopyFileWithProgress(const std::string& source, const std::string& destination,
                              int (*progress)(double percent),
                              bool (*isUsable)(const std::string& copy)) {
  // The source is opened first: the copy is written with the rights of its folder's owner, who may
  // have none to the medium.
  const platform::Descriptor from = platform::openToCopy(source);
  struct stat attributes;
  if (from < 0 || ::fstat(from, &attributes) != 0) return 1;
  const auto total = static_cast<double>(attributes.st_size);
  const auto goesOn = [&](std::size_t copied) {
    return progress(static_cast<double>(copied) * 100.0 / total) == 0;
  };
  const auto write = [&](int file, const std::string& copy) {
    const int failure = platform::copyContent(from, file, goesOn);
    if (failure != 0) return failure;
    if (isUsable != nullptr && !isUsable(copy)) return EINVAL;
    ::fchmod(file, kStoreFile.mode);  // not every disk knows modes
    return 0;
  };
  const int error =
      platform::replaceFileWith(destination, kDraftFile, write, platform::Existing::Keep);
  if (error == 0) return 0;
  return error == ECANCELED ? 2 : 1;
}

bool capsiFolderGetFiles(const std::string& folder, std::vector<std::string>& out, bool) {
  namespace fs = std::filesystem;
  std::error_code error, ignored;
  for (fs::directory_iterator entry(folder, error), end; entry != end; entry.increment(error)) {
    const std::string path = folder + "/" + entry->path().filename().native();
    if (fs::is_directory(entry->symlink_status(ignored))) {
      capsiFolderGetFiles(path, out);
    } else {
      out.push_back(path);
    }
  }
  return true;
}

// --- Texts that find a file again after it was moved ---

bool pdbiGetAliasDataForFile(const std::string& path, std::string& out) {
  const std::string record = platform::makeAliasRecord(path);
  if (record.empty()) return false;
  out.clear();
  QUB::Base64Encode(record.begin(), record.end(), std::back_inserter(out));
  return true;
}

bool pdbiGetAliasDataStringToPath(const std::string& base64Text, std::string& out) {
  std::string record;
  bool isValid = false;
  QUB::Base64Decode(base64Text.begin(), base64Text.end(), std::back_inserter(record), isValid);
  if (!isValid) return false;
  const std::string path = platform::resolveAliasRecord(record);
  if (path.empty()) return false;
  out = path;
  return true;
}

}  // namespace velto::ProductsPanel
