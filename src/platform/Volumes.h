#pragma once

#include <optional>
#include <string>

#include "platform/Replaceable.h"

namespace platform {

struct Volume {
  std::string name;
  std::string mountPoint;
  bool isNetwork = false;
};

// The volume that holds the path, which need not exist. None when the system doesn't tell.
extern Replaceable<std::optional<Volume>(const std::string& path)> volumeOf;

}  // namespace platform
