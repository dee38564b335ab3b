#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

#include "platform/Descriptor.h"
#include "platform/Users.h"

namespace platform {

// Returns the id of a user other than root who can make this path lead elsewhere: the first one who
// owns a folder or link on it, or the file at its end. Returns 0 when there is none, and the path
// is safe for root.
//
// `maker` is only used for a path that doesn't exist yet and that any user could create, such as
// one in "/tmp": then the function returns it. With the default of 0, such a path counts as safe.
// To have it count as unsafe, pass the id of the system's user "nobody".
uid_t ownerAlong(const std::string& path, uid_t maker = 0);

// Gives this thread another user's rights to files for as long as the object lives; what the thread
// makes then belongs to that user. Root needs that wherever another user could have put a link in
// the way: then nothing happens that this user couldn't do himself.
//
// Other threads keep their rights. Nothing changes in a process that isn't root's, nor in a thread
// that already has another user's rights. It is the same where the system refuses the change, as in
// a Linux container that an ordinary user runs: its root has no power over the files of others
// either.
class FileRights {
 public:
  // Gives the thread the rights with which root can safely read, make, change or remove the file or
  // folder at the path. If another user could put a link on the way to it, these are his rights.
  // Otherwise root keeps its own.
  explicit FileRights(const std::string& path);
  // Gives the thread this user's rights to files.
  explicit FileRights(const User& user);
  ~FileRights();
  FileRights(const FileRights&) = delete;
  FileRights& operator=(const FileRights&) = delete;

 private:
  bool isChanged = false;
  gid_t ownGroup = 0;
  std::vector<gid_t> ownGroups;
};

// Makes it safe for root to make, change or remove one file or folder, even where another user
// could put a link in the way. Do that work while this object lives, at the path that `path`
// returns. Do nothing else on this thread meanwhile, since it may lack root's rights.
//
// With `FileRights` instead, the work may fail in a folder that belongs to root but lies in another
// user's. Nothing changes in a process that isn't root's.
class FileEntry {
 public:
  explicit FileEntry(const std::string& path);
  // Returns the path at which to work on the file or folder. It is the constructor's path, or
  // another one to the same place. Root is only safe there while this object lives, and on the
  // thread that has made the object.
  const std::string& path() const { return way; }

 private:
  // The folder that contains the file. Root opens this folder if root owns it, but another user
  // owns one above it and could put a link there. Root then reaches the file through this
  // descriptor, which no link can divert. In all other cases the descriptor is below 0, and the
  // constructor's path is used.
  const Descriptor ownFolder;
  const std::string way;
  const FileRights rights;
};

// Whether `makeEntry` makes a file or a folder.
enum class EntryKind { File, Folder };

// Whether the process's mask (umask) takes rights away from the access mode of something new.
enum class Mask { Applied, Ignored };

// The access mode and the owner that a new file or folder gets.
struct Access {
  mode_t mode;
  Mask mask = Mask::Applied;
  // The owner of the new file or folder, or -1 for the user who makes it. Only root can choose
  // another owner, and has to set `mask` to `Mask::Ignored`, too. Otherwise this value has no
  // effect.
  uid_t owner = -1;
  // The group of the new file or folder, or -1 for the usual one. Root can choose any group, other
  // users only one of their own. `mask` has to be `Mask::Ignored` for that: with `Mask::Applied`,
  // the system sets group and access mode as for any new file.
  gid_t group = -1;
};

// Makes a new file or folder with this access, and returns its descriptor: a file is open for
// writing. On failure the result is below 0, and errno has the reason, such as EEXIST when
// something is at the path already. Root has to make a `FileEntry` first, and pass its path. The
// access is given at once. Doing that later by the path would be unsafe, as another user may have
// put something else there.
Descriptor makeEntry(const std::string& path, EntryKind kind, const Access& access);

// Changes the access mode of a file or folder. Refuses links, and files that have several names
// (hard links), as other users may have put either there. Returns 0 or the system's error number.
// The panel doesn't call this.
int setMode(const std::string& path, mode_t mode);

// Sets the access rights and the owner of a file or folder that root has made, in case they have
// changed. Does nothing when this process isn't root's. Also does nothing where another user could
// have put something else at the path: he might gain access to a file that only root may read.
void renewAccess(const std::string& path, const Access& access);

}  // namespace platform
