#pragma once

#include <cstdint>

#include "platform/Replaceable.h"

namespace platform {

// Milliseconds since 1970 by the system clock.
extern Replaceable<std::int64_t()> now;

inline std::int64_t nowInSeconds() {
  return now() / 1000;
}

// Milliseconds by a clock that nobody sets: for how long something takes.
extern Replaceable<std::int64_t()> steadyNow;

// Suspends the calling thread; fractions of a millisecond count.
extern Replaceable<void(double milliseconds)> sleepMs;

}  // namespace platform
