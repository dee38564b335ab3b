#include "platform/Pipes.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/Users.h"

namespace platform {
namespace {

constexpr mode_t kOnlyTheOwner = 0600;

bool isTrusted(const struct stat& attributes) {
  return S_ISFIFO(attributes.st_mode) &&
         (attributes.st_uid == servedUserId() || attributes.st_uid == 0);
}

// Makes a pipe that belongs to another user. He may open it as soon as it has its name, so it is
// given to him before that.
bool makeFifoFor(uid_t user, const std::string& path) {
  const std::string draft = path + ".new";
  if (::mkfifo(draft.c_str(), kOnlyTheOwner) != 0) return false;
  const bool isMade = ::lchown(draft.c_str(), user, -1) == 0 &&
                      (::link(draft.c_str(), path.c_str()) == 0 || errno == EEXIST);
  ::unlink(draft.c_str());
  return isMade;
}

}  // namespace

bool makeFifo(const std::string& path) {
  struct stat existing;
  if (::lstat(path.c_str(), &existing) == 0) return isTrusted(existing);
  const uid_t user = servedUserId();
  if (user != effectiveUserId()) return makeFifoFor(user, path);
  return ::mkfifo(path.c_str(), kOnlyTheOwner) == 0 || errno == EEXIST;
}

void removeFifo(const std::string& path) {
  struct stat existing;
  if (::lstat(path.c_str(), &existing) == 0 && isTrusted(existing)) ::unlink(path.c_str());
}

Descriptor openFifo(const std::string& path, int mode) {
  Descriptor fifo(::open(path.c_str(), mode | O_NONBLOCK | O_NOFOLLOW | O_CLOEXEC));
  if (fifo < 0) return fifo;
  struct stat attributes;
  if (::fstat(fifo, &attributes) != 0 || !isTrusted(attributes)) {
    fifo.close();
    errno = EPERM;
  }
  return fifo;
}

}  // namespace platform
