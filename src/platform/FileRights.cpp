#include "platform/FileRights.h"

#include <fcntl.h>
#include <sys/fsuid.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <utility>

#include "platform/Descriptor.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr uid_t kNobody = 65534;
constexpr uid_t kOnlyAsk = -1;  // no such id: the call changes nothing, and tells the present one

std::string folderOf(const std::string& path) {
  std::error_code ignored;
  return fs::absolute(path, ignored).parent_path();
}

// Whether a link leads back to itself.
bool isCircle(const std::string& link) {
  struct stat ignored;
  return ::stat(link.c_str(), &ignored) != 0 && errno == ELOOP;
}

// Whether the system could write a dump of this process before its rights were changed. Each change
// takes that away from the whole process, so this has to be called before the first one.
bool wasDumpable() {
  static const bool isDumpable = ::prctl(PR_GET_DUMPABLE) == 1;
  return isDumpable;
}

// The system library's function would change the groups of all threads.
void setThreadGroups(const std::vector<gid_t>& groups) {
  ::syscall(SYS_setgroups, groups.size(), groups.data());
}

uid_t presentUser() {
  return static_cast<uid_t>(::setfsuid(kOnlyAsk));
}

// Whether the folder is root's own and lies in one of the user's, whatever links have led there. A
// folder that is mounted in the user's doesn't count: it may be any other one of the system.
bool isRootsOwnIn(const Descriptor& folder, uid_t user) {
  constexpr unsigned kWanted = STATX_BASIC_STATS | STATX_MNT_ID;
  struct statx own, place, below = {};
  if (::statx(folder, "", AT_EMPTY_PATH, kWanted, &own) != 0 || own.stx_uid != 0) return false;
  for (std::string path = ".";
       ::statx(folder, path.c_str(), 0, kWanted, &place) == 0 && place.stx_mnt_id == own.stx_mnt_id;
       path += "/..") {
    if (place.stx_uid == user) return true;
    if (place.stx_ino == below.stx_ino && place.stx_dev_minor == below.stx_dev_minor) break;
    below = place;
  }
  return false;
}

// Returns a path that leads to what is open, whatever happens to the path by which it was opened.
std::string nameOf(const Descriptor& entry) {
  return "/proc/self/fd/" + std::to_string(entry);
}

// Opens the folder if it is root's own and lies in another user's. Otherwise the descriptor is
// below 0.
Descriptor openOwnFolder(const std::string& path) {
  const uid_t user = effectiveUserId() == 0 ? ownerAlong(path) : 0;
  if (user == 0) return Descriptor(-1);
  Descriptor folder(::open(path.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
  return isRootsOwnIn(folder, user) ? std::move(folder) : Descriptor(-1);
}

int changeMode(const Descriptor& entry, mode_t mode) {
  if (::chmod(nameOf(entry).c_str(), mode) == 0) return 0;
  if (errno != ENOENT) return errno;
  // /proc isn't mounted. A newer system can change the rights without it.
  constexpr long kChangeModeAt = 452;
  return ::syscall(kChangeModeAt, int{entry}, "", mode, AT_EMPTY_PATH) == 0 ? 0 : errno;
}

// Opens a file or folder to change its rights. Below 0, with the reason in errno, for a link and
// for a file with several names: other users may have put either there.
Descriptor openToChange(const std::string& path, struct stat& attributes) {
  // Unlike any other descriptor, this one can be closed without dropping the locks that this
  // process has on the file.
  Descriptor entry(::open(path.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
  if (entry < 0 || ::fstat(entry, &attributes) != 0) return Descriptor(-1);
  const bool hasOneName = S_ISREG(attributes.st_mode) && attributes.st_nlink == 1;
  if (hasOneName || S_ISDIR(attributes.st_mode)) return entry;
  errno = EPERM;
  return Descriptor(-1);
}

// Returns the user with whose rights root has to handle the folder's entries, since he could put
// links there.
User userIn(const std::string& folder) {
  return effectiveUserId() == 0 ? userOf(ownerAlong(folder, kNobody)) : User();
}

}  // namespace

uid_t ownerAlong(const std::string& path, uid_t maker) {
  std::error_code ignored;
  const std::string full = fs::absolute(path, ignored);
  bool isOpenToAll = false;
  for (std::size_t end = 0; end != std::string::npos;) {
    end = full.find('/', end + 1);
    const std::string part = full.substr(0, end);
    struct stat entry;
    if (::lstat(part.c_str(), &entry) != 0) return isOpenToAll ? maker : 0;
    if (entry.st_uid != 0) return entry.st_uid;
    isOpenToAll = S_ISDIR(entry.st_mode) && (entry.st_mode & S_IWOTH) != 0;
    if (!S_ISLNK(entry.st_mode) || isCircle(part)) continue;
    // The link is root's own, but others may own a folder through which it leads.
    const fs::path target = fs::path(part).parent_path() / fs::read_symlink(part, ignored);
    if (const uid_t owner = ownerAlong(target, maker); owner != 0) return owner;
  }
  return 0;
}

FileRights::FileRights(const std::string& path) : FileRights(userIn(folderOf(path))) {}

FileRights::FileRights(const User& user) {
  if (user.id == 0 || effectiveUserId() != 0 || presentUser() != 0) return;
  isChanged = true;
  wasDumpable();
  ownGroups.resize(static_cast<std::size_t>(::getgroups(0, nullptr)));
  if (::getgroups(static_cast<int>(ownGroups.size()), ownGroups.data()) < 0) ownGroups.clear();
  setThreadGroups(groupsOf(user));
  ownGroup = static_cast<gid_t>(::setfsgid(user.group));
  ::setfsuid(user.id);
}

FileRights::~FileRights() {
  if (!isChanged) return;
  ::setfsuid(0);
  ::setfsgid(ownGroup);
  setThreadGroups(ownGroups);
  if (wasDumpable()) ::prctl(PR_SET_DUMPABLE, 1);
}

FileEntry::FileEntry(const std::string& path)
    : ownFolder(fs::path(path).has_filename() ? openOwnFolder(folderOf(path)) : Descriptor(-1)),
      way(ownFolder < 0 ? path : nameOf(ownFolder) + "/" + fs::path(path).filename().native()),
      rights(ownFolder < 0 ? userIn(folderOf(path)) : User()) {}

Descriptor makeEntry(const std::string& path, EntryKind kind, const Access& access) {
  const char* const name = path.c_str();
  const bool isFolder = kind == EntryKind::Folder, isExact = access.mask == Mask::Ignored;
  // The owner of the folder above may replace the new folder with another one of this process's
  // before it is opened, and that one has to keep its rights. The sticky bit shows which is new.
  const mode_t mark = isExact ? S_ISVTX : 0;
  if (isFolder && ::mkdir(name, access.mode | mark) != 0) return Descriptor(-1);
  constexpr int kFile = O_WRONLY | O_CREAT | O_EXCL, kFolder = O_RDONLY | O_DIRECTORY | O_NOFOLLOW;
  Descriptor entry(::open(name, (isFolder ? kFolder : kFile) | O_CLOEXEC, access.mode));
  struct stat made;
  if (!isExact || entry < 0 || ::fstat(entry, &made) != 0) return entry;
  if (isFolder && (made.st_mode & mark) == 0) return entry;

  // Failures are ignored: only root may give an entry away, and not every disk has owners and
  // rights.
  [[maybe_unused]] int ignored = ::fchown(entry, access.owner, access.group);
  ignored = ::fchmod(entry, access.mode);
  return entry;
}

int setMode(const std::string& path, mode_t mode) {
  const FileRights rights(path);
  struct stat attributes;
  const Descriptor entry = openToChange(path, attributes);
  return entry < 0 ? errno : changeMode(entry, mode);
}

void renewAccess(const std::string& path, const Access& access) {
  if (effectiveUserId() != 0 || ownerAlong(path) != 0) return;
  struct stat attributes, folder;
  const Descriptor entry = openToChange(path, attributes);
  if (entry < 0 || ::stat(folderOf(path).c_str(), &folder) != 0) return;
  // Where everybody may write, another user may have moved something here that root kept to itself
  // in one of his folders. But he can't have given it the group.
  if ((folder.st_mode & S_IWOTH) != 0 && attributes.st_gid != access.group) return;
  [[maybe_unused]] int ignored = ::fchownat(entry, "", access.owner, access.group, AT_EMPTY_PATH);
  ignored = changeMode(entry, access.mode);
}

}  // namespace platform
