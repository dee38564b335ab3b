#include "platform/FileContent.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <string_view>
#include <utility>

#include "platform/FileRights.h"

namespace platform {
namespace {

int writeAll(int file, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t written = ::write(file, bytes.data(), bytes.size());
    if (written < 0 && errno != EINTR) return errno;
    if (written > 0) bytes.remove_prefix(static_cast<std::size_t>(written));
  }
  return 0;
}

// Creates a file beside the target, so that the later rename stays on one file system. Its name
// does not contain the target's, which may be as long as a name can be. mkstemp would leave a file
// that only its owner can read.
Descriptor createBeside(const std::string& path, const Access& access, std::string& name) {
  static std::atomic<unsigned> counter{0};
  const std::string folder = path.substr(0, path.rfind('/') + 1);
  Descriptor file(-1);
  do {
    name = folder + "." + std::to_string(::getpid()) + "-" + std::to_string(++counter) + ".tmp";
    file = makeEntry(name, EntryKind::File, access);
  } while (file < 0 && errno == EEXIST);
  return file;
}

// Waits until the disk has the content of a file, or the names in a folder.
int waitForDisk(const std::string& path) {
  const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  return file < 0 || ::fsync(file) != 0 ? errno : 0;
}

// Gives the file another name if that is free. There are two ways, since a memory card has no
// links, and not every network disk can rename without replacing.
int nameNew(const std::string& file, const std::string& path) {
  const char *const from = file.c_str(), *const to = path.c_str();
  if (::link(from, to) == 0) return 0;
  if (errno == EEXIST) return EEXIST;
  const int result = ::renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_NOREPLACE);
  return result == 0 ? 0 : errno;
}

// Gives the temporary file its name. Waits for its content before that, since the system may write
// a new name to the disk first.
int nameWhole(const std::string& temporary, const std::string& path) {
  int error = waitForDisk(temporary);
  if (error == 0) error = nameNew(temporary, path);
  ::unlink(temporary.c_str());
  return error == 0 ? waitForDisk(path.substr(0, path.rfind('/') + 1) + ".") : error;
}

Descriptor openOrdinary(const std::string& path, int linkFlags) {
  // The entry is looked at before it is opened: opening a pipe may last for ever, and a device may
  // begin to work.
  const Descriptor place(::open(path.c_str(), O_PATH | O_CLOEXEC | linkFlags));
  struct stat attributes;
  if (place < 0 || ::fstat(place, &attributes) != 0) return Descriptor(-1);
  if (!S_ISREG(attributes.st_mode) && !S_ISDIR(attributes.st_mode)) {
    errno = EINVAL;
    return Descriptor(-1);
  }
  constexpr int kFlags = O_RDONLY | O_NONBLOCK | O_CLOEXEC;
  const std::string name = "/proc/self/fd/" + std::to_string(place);
  Descriptor file(::open(name.c_str(), kFlags));
  // /proc may not be mounted.
  if (file < 0 && errno == ENOENT) file = Descriptor(::open(path.c_str(), kFlags | linkFlags));
  return file;
}

}  // namespace

Descriptor openFile(const std::string& path) {
  return openOrdinary(path, 0);
}

Descriptor openToCopy(const std::string& path) {
  const FileRights rights(path);
  return openOrdinary(path, effectiveUserId() == 0 ? O_NOFOLLOW : 0);
}

int readFile(const std::string& path, std::string& content, std::size_t limit) {
  const Descriptor file = openFile(path);
  return file < 0 ? errno : readFile(file, content, limit);
}

int readFile(const Descriptor& file, std::string& content, std::size_t limit) {
  struct stat attributes;
  if (::fstat(file, &attributes) != 0) return errno;
  // One byte more than the size, so that the read that meets the end needs no larger buffer. Files
  // of the kernel tell no size.
  const std::size_t expected =
      attributes.st_size > 0 ? static_cast<std::size_t>(attributes.st_size) + 1 : 4096;
  const std::size_t most = std::min(limit, kLargestContent + 1);
  std::string bytes;
  std::size_t size = 0;
  while (size < most) {
    if (size == bytes.size()) bytes.resize(std::min(most, std::max(expected, size * 2)));
    const ssize_t count = ::read(file, bytes.data() + size, bytes.size() - size);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return errno;
    if (count == 0) break;
    size += static_cast<std::size_t>(count);
  }
  if (size > kLargestContent) return EFBIG;
  bytes.resize(size);
  content = std::move(bytes);
  return 0;
}

int replaceFileWith(const std::string& path, const Access& access, const Writer& write,
                    Existing existing) {
  const FileEntry entry(path);
  std::string temporary;
  Descriptor file = createBeside(entry.path(), access, temporary);
  if (file < 0) return errno;

  int error = write(file, temporary);
  if (const int closeError = file.close(); error == 0) error = closeError;
  if (error == 0 && existing == Existing::Keep) return nameWhole(temporary, entry.path());
  if (error == 0 && std::rename(temporary.c_str(), entry.path().c_str()) != 0) error = errno;
  if (error != 0) ::unlink(temporary.c_str());
  return error;
}

int replaceFile(const std::string& path, const std::string& content) {
  return replaceFileWith(path, {0666},
                         [&](int file, const std::string&) { return writeAll(file, content); });
}

int replaceFile(const std::string& path, const std::string& content, mode_t mode) {
  return replaceFileWith(path, {mode, Mask::Ignored},
                         [&](int file, const std::string&) { return writeAll(file, content); });
}

int createFile(const std::string& path, const Access& access) {
  const auto leaveEmpty = [](int, const std::string&) { return 0; };
  const int error = replaceFileWith(path, access, leaveEmpty, Existing::Keep);
  return error == EEXIST ? 0 : error;
}

int copyContent(const Descriptor& from, int to, const std::function<bool(std::size_t)>& goesOn) {
  std::array<char, 1 << 14> buffer;
  std::size_t size = 0;
  while (true) {
    const ssize_t count = ::read(from, buffer.data(), buffer.size());
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return errno;
    if (count == 0) return 0;
    const int error = writeAll(to, {buffer.data(), static_cast<std::size_t>(count)});
    if (error != 0) return error;
    size += static_cast<std::size_t>(count);
    if (goesOn && !goesOn(size)) return ECANCELED;
  }
}

int copyFile(const std::string& source, const std::string& destination) {
  const Descriptor from = openToCopy(source);
  struct stat attributes;
  if (from < 0 || ::fstat(from, &attributes) != 0) return errno;
  // The copy doesn't get the bits that lend the owner's rights, since it may have another owner.
  return replaceFileWith(destination, {attributes.st_mode & 0777},
                         [&](int to, const std::string&) { return copyContent(from, to); });
}

}  // namespace platform
