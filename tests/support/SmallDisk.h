#pragma once

#include <sys/mount.h>

#include <cstddef>
#include <filesystem>
#include <string>

#include "tests/support/TemporaryFolder.h"

namespace test {

// A disk of two megabytes. Only root can make one; otherwise it is an ordinary folder.
class SmallDisk : public TemporaryFolder {
 public:
  SmallDisk() : isMounted(::mount("tmpfs", path.c_str(), "tmpfs", 0, "size=2m") == 0) {}
  ~SmallDisk() {
    if (isMounted) ::umount2(path.c_str(), MNT_DETACH);
  }

  // Fills the disk up to this number of free bytes.
  void fill(std::size_t room) const {
    write("filling", std::string(std::filesystem::space(path).available - room, '.'));
  }
  void clear() const { std::filesystem::remove(*this / "filling"); }

  const bool isMounted;
};

}  // namespace test
