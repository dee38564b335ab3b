#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

#include "platform/Descriptor.h"
#include "platform/Users.h"

namespace platform {

// Who can lead the path elsewhere at any moment: the first user but root who owns a folder or a
// link on it. Root when there is none. Where the path ends before that in a folder like /tmp, in
// which everybody may make the rest, it is `maker`.
uid_t ownerAlong(const std::string& path, uid_t maker = 0);

// As long as it lives, this thread handles files with another user's rights, and what it makes
// belongs to him. Root needs that wherever somebody else could put a link in its way: then nothing
// happens that he couldn't do himself. Other threads keep their rights, and so does whoever isn't
// root. Where the system refuses the change, as in a container that an ordinary user runs, its root
// has no power over the files of others either.
class FileRights {
 public:
  // Those to make, change or remove the entry of this path: its folder's owner may be led astray,
  // root may not.
  explicit FileRights(const std::string& path);
  explicit FileRights(const User& user);
  ~FileRights();
  FileRights(const FileRights&) = delete;
  FileRights& operator=(const FileRights&) = delete;

 private:
  bool isChanged = false;
  gid_t ownGroup = 0;
  std::vector<gid_t> ownGroups;
};

// The way to make, change or remove one entry, with the rights for it. In a folder of root's that
// lies in a user's only root can do so: the path is then another one, which he can't lead
// elsewhere.
class FileEntry {
 public:
  explicit FileEntry(const std::string& path);
  const std::string& path() const { return way; }

 private:
  const Descriptor ownFolder;
  const std::string way;
  const FileRights rights;
};

enum class EntryKind { File, Folder };
enum class Mask { Applied, Ignored };

// What something new gets.
struct Access {
  mode_t mode;
  Mask mask = Mask::Applied;  // the process's own, which takes rights away
  // Only where the mask is ignored, and as far as this process may give something away.
  uid_t owner = -1;
  gid_t group = -1;
};

// Makes a file to be written or a folder, which has to be new, with its rights: these are never set
// later, when its name may have another's. Below 0 when that fails, with the reason in errno.
Descriptor makeEntry(const std::string& path, EntryKind kind, const Access& access);

// Never through a link, nor of a file with several names: others may have put either there. Returns
// 0 or the system's error number.
int setMode(const std::string& path, mode_t mode);

// Gives what root has made there these rights again. Only root does so, and only where nobody else
// can have led the path to it: he would learn what root keeps to itself.
void renewAccess(const std::string& path, const Access& access);

}  // namespace platform
