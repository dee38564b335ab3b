#include "platform/FileContent.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <utility>

#include "platform/Descriptor.h"

namespace platform {
namespace {

int writeAll(int file, const std::string& content) {
  for (std::size_t done = 0; done < content.size();) {
    const ssize_t written = ::write(file, content.data() + done, content.size() - done);
    if (written < 0 && errno != EINTR) return errno;
    if (written > 0) done += static_cast<std::size_t>(written);
  }
  return 0;
}

// Creates a file beside the target, so that the later rename stays on one file system. mkstemp
// would leave a file that only its owner can read.
int createBeside(const std::string& path, std::string& name) {
  static std::atomic<unsigned> counter{0};
  int file;
  do {
    name = path + "." + std::to_string(::getpid()) + "-" + std::to_string(++counter) + ".tmp";
    file = ::open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
  } while (file < 0 && errno == EEXIST);
  return file;
}

}  // namespace

int readFile(const std::string& path, std::string& content, std::size_t limit) {
  const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  if (file < 0) return errno;

  struct stat attributes;
  if (::fstat(file, &attributes) != 0) return errno;
  // One byte more than the size, so that the read that meets the end needs no larger buffer.
  const std::size_t expected = static_cast<std::size_t>(std::max<off_t>(attributes.st_size, 0)) + 1;
  std::string bytes;
  std::size_t size = 0;
  while (size < limit) {
    if (size == bytes.size()) bytes.resize(std::min(limit, std::max(expected, size * 2)));
    const ssize_t count = ::read(file, bytes.data() + size, bytes.size() - size);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return errno;
    if (count == 0) break;
    size += static_cast<std::size_t>(count);
  }
  bytes.resize(size);
  content = std::move(bytes);
  return 0;
}

int replaceFile(const std::string& path, const std::string& content) {
  std::string temporary;
  Descriptor file(createBeside(path, temporary));
  if (file < 0) return errno;

  int error = writeAll(file, content);
  if (const int closeError = file.close(); error == 0) error = closeError;
  if (error == 0 && std::rename(temporary.c_str(), path.c_str()) != 0) error = errno;
  if (error != 0) ::unlink(temporary.c_str());
  return error;
}

}  // namespace platform
