/*
 * Reads the system and steady clocks in whole milliseconds and sleeps, through replaceable
 * functions that are initialised at compile time, so static initialisers in other files can
 * already use them.
 */
#include "platform/Clock.h"

#include <chrono>
#include <thread>

namespace platform {
namespace {

template <typename Clock>
std::int64_t readMs() {
  const auto sinceEpoch = Clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(sinceEpoch).count();
}

void reallySleep(double milliseconds) {
  // The `double` count keeps fractions: 0.5 waits at least 500 microseconds.
  std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(milliseconds));
}

}  // namespace

constinit Replaceable<std::int64_t()> now(readMs<std::chrono::system_clock>);
constinit Replaceable<std::int64_t()> steadyNow(readMs<std::chrono::steady_clock>);
constinit Replaceable<void(double)> sleepMs(reallySleep);

}  // namespace platform
