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
  std::error_code ignored;  // there is no end of room then
  return std::filesystem::space(volume->mountPoint, ignored).available < kLittleRoom ? volume->name
                                                                                     : "";
}

}  // namespace host
