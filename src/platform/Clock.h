#pragma once

#include <cstdint>

#include "platform/Replaceable.h"

namespace platform {

// Returns the system clock's time, as milliseconds since 1970.
extern Replaceable<std::int64_t()> now;

inline std::int64_t nowInSeconds() {
  return now() / 1000;
}

// Returns milliseconds of a clock that nobody sets, to measure how long something takes.
extern Replaceable<std::int64_t()> steadyNow;

// Suspends the calling thread. Fractions of a millisecond count.
extern Replaceable<void(double milliseconds)> sleepMs;

}  // namespace platform
