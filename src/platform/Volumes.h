#pragma once

#include <optional>
#include <string>

#include "platform/Replaceable.h"

namespace platform {

// A mounted file system, such as a disk, a disk image or a folder of a server.
struct Volume {
  std::string name;
  std::string mountPoint;  // the path of the folder where it is mounted
  bool isNetwork = false;  // whether it is a folder of a server
};

// Finds the volume that holds the path, which need not exist yet. Returns none when the system
// doesn't tell.
extern Replaceable<std::optional<Volume>(const std::string& path)> volumeOf;

}  // namespace platform
