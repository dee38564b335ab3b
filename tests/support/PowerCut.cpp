#include "tests/support/PowerCut.h"

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace test {

PowerCut* PowerCut::current = nullptr;

void PowerCut::keepContent(int file) {
  struct stat attributes;
  if (current == nullptr || ::fstat(file, &attributes) != 0 || !S_ISREG(attributes.st_mode)) return;
  // The content is read through the same descriptor: closing another one would drop the SQL
  // engine's locks.
  std::string content(static_cast<std::size_t>(attributes.st_size), '\0');
  if (::pread(file, content.data(), content.size(), 0) == attributes.st_size) {
    current->contents[attributes.st_ino] = content;
  }
}

void PowerCut::happenIn(const std::string& folder) const {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    struct stat attributes;
    if (!entry.is_regular_file() || ::stat(entry.path().c_str(), &attributes) != 0) continue;
    const auto known = contents.find(attributes.st_ino);
    std::ofstream(entry.path(), std::ios::binary) << (known == contents.end() ? "" : known->second);
  }
}

}  // namespace test

// These functions replace those of the system, also for the SQL engine.
extern "C" int fsync(int file) {
  test::PowerCut::keepContent(file);
  return 0;
}

extern "C" int fdatasync(int file) {
  return fsync(file);
}
