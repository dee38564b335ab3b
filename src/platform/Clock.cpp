#include "platform/Clock.h"

#include <chrono>
#include <thread>

namespace platform {
namespace {

std::int64_t systemNow() {
  const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(sinceEpoch).count();
}

void reallySleep(double milliseconds) {
  std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(milliseconds));
}

}  // namespace

constinit Replaceable<std::int64_t()> now(systemNow);
constinit Replaceable<void(double)> sleepMs(reallySleep);

}  // namespace platform
