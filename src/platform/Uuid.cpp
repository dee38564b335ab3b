#include "platform/Uuid.h"

#include <fstream>

namespace platform {
namespace {

std::string systemUuid() {
  std::string uuid;
  std::ifstream("/proc/sys/kernel/random/uuid") >> uuid;
  return uuid;
}

}  // namespace

constinit Replaceable<std::string()> newUuid(systemUuid);

}  // namespace platform
