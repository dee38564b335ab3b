#include "host/Disk.h"

#include <cstdint>
#include <filesystem>
#include <optional>

#include "platform/Volumes.h"

namespace host {

std::string fullDisk(const std::string& path) {
  constexpr std::uintmax_t kLittleRoom = 1 << 20;
  const std::optional<platform::Volume> volume = platform::volumeOf(path);
  if (!volume) return "";
  std::error_code ignored;  // then the free space counts as unlimited
  const std::filesystem::space_info space = std::filesystem::space(volume->mountPoint, ignored);
  // File systems without a disk, such as "/proc", have no size.
  const bool isFull = space.capacity > 0 && space.available < kLittleRoom;
  return isFull ? volume->name : "";
}

}  // namespace host
