#include "platform/AliasRecord.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <cstdint>
#include <cstring>
#include <deque>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>

#include "platform/Folders.h"

namespace platform {
namespace {

constexpr std::uint64_t kFormat = 1;
constexpr int kSearchLimit = 20000;  // entries below one folder

// What stays with an item when it moves. An inode number is soon given to another item, so the time
// of birth counts too; it is 0 where the file system keeps none.
struct Identity {
  std::uint64_t inode = 0;
  std::int64_t birthSeconds = 0;
  std::int64_t birthNanoseconds = 0;

  bool operator==(const Identity&) const = default;
};

// A record consists of this header and the item's old path.
struct Header {
  std::uint64_t format = kFormat;
  Identity identity;
};

struct Item {
  Identity identity;
  std::filesystem::path oldPath;
};

// What is now at the old path of an item that couldn't be found, by the item's record. While that
// stays there, nobody searches again: after a move to another disk every item is a copy, and no
// search would find it.
std::map<std::string, Identity> substitutes;
std::mutex substitutesLock;

bool readIdentity(const std::string& path, Identity& identity) {
  struct statx item;
  if (::statx(AT_FDCWD, path.c_str(), 0, STATX_INO | STATX_BTIME, &item) != 0) return false;
  identity = {item.stx_ino};
  if (item.stx_mask & STATX_BTIME) {
    identity.birthSeconds = item.stx_btime.tv_sec;
    identity.birthNanoseconds = item.stx_btime.tv_nsec;
  }
  return true;
}

bool isAt(const std::string& path, const Item& item) {
  Identity found;
  return readIdentity(path, found) && found == item.identity &&
         (found.birthSeconds != 0 ||
          std::filesystem::path(path).filename() == item.oldPath.filename());
}

bool isFolder(const dirent& entry, const std::string& path) {
  if (entry.d_type != DT_UNKNOWN) return entry.d_type == DT_DIR;
  struct stat attributes;
  return ::lstat(path.c_str(), &attributes) == 0 && S_ISDIR(attributes.st_mode);
}

// Looks through the folder and those below it, the near ones first, but not through links and not
// on other file systems.
std::string findBelow(const std::filesystem::path& start, const Item& item) {
  struct stat top, current;
  if (::stat(start.c_str(), &top) != 0) return {};
  int remaining = kSearchLimit;
  for (std::deque<std::filesystem::path> folders{start}; !folders.empty(); folders.pop_front()) {
    const std::unique_ptr<DIR, int (*)(DIR*)> folder(::opendir(folders.front().c_str()),
                                                     ::closedir);
    if (!folder || ::fstat(::dirfd(folder.get()), &current) != 0) continue;
    if (current.st_dev != top.st_dev) continue;
    while (const dirent* entry = ::readdir(folder.get())) {
      const std::string name = entry->d_name;
      if (name == "." || name == "..") continue;
      if (--remaining < 0) return {};
      const bool mayBeFolder = entry->d_type == DT_DIR || entry->d_type == DT_UNKNOWN;
      if (!mayBeFolder && entry->d_ino != item.identity.inode) continue;
      const std::string path = folders.front() / name;
      if (entry->d_ino == item.identity.inode && isAt(path, item)) return path;
      if (isFolder(*entry, path)) folders.push_back(path);
    }
  }
  return {};
}

std::string nearestFolder(std::filesystem::path path) {
  std::error_code ignored;
  do {
    path = path.parent_path();
  } while (path.has_relative_path() && !std::filesystem::exists(path, ignored));
  return path;
}

bool isKnownSubstitute(const std::string& record, const Identity& identity) {
  const std::lock_guard lock(substitutesLock);
  const auto known = substitutes.find(record);
  return known != substitutes.end() && known->second == identity;
}

}  // namespace

std::string makeAliasRecord(const std::string& path) {
  Header header;
  std::error_code error;
  std::string fullPath = std::filesystem::absolute(path, error).lexically_normal();
  if (error || !readIdentity(path, header.identity)) return {};
  if (fullPath.size() > 1 && fullPath.back() == '/') fullPath.pop_back();
  return std::string(reinterpret_cast<const char*>(&header), sizeof header) + fullPath;
}

std::string resolveAliasRecord(const std::string& record) {
  Header header;
  if (record.size() <= sizeof header) return {};
  std::memcpy(&header, record.data(), sizeof header);
  if (header.format != kFormat) return {};

  const std::string oldPath = record.substr(sizeof header);
  const Item item{header.identity, oldPath};
  if (isAt(oldPath, item)) return oldPath;
  Identity substitute;
  const bool isTaken = readIdentity(oldPath, substitute);
  if (isTaken && isKnownSubstitute(record, substitute)) return oldPath;
  for (const std::string& start : {nearestFolder(oldPath), root() + "/"}) {
    const std::string path = findBelow(start, item);
    if (!path.empty()) return path;
  }
  if (!isTaken) return {};
  const std::lock_guard lock(substitutesLock);
  substitutes[record] = substitute;
  return oldPath;
}

bool isInTrash(const std::string& path) {
  return path.find("/.Trash/") != std::string::npos || path.find("/.Trashes/") != std::string::npos;
}

}  // namespace platform
