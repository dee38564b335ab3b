#pragma once

#include <pthread.h>

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>

#include "platform/Replaceable.h"

namespace platform {

// Functions to start threads and to let them wait for each other. A test that replaces them, and
// those in Clock.h, decides which thread runs when.

// Starts a thread that calls `function` with `argument`, and sets `*thread` to its handle. The
// caller waits for its end with `joinThread`. Returns 0 or the system's error number.
extern Replaceable<int(pthread_t* thread, void* (*function)(void*), void* argument)> startThread;
// Waits until the thread has ended. Returns 0 or the system's error number.
extern Replaceable<int(pthread_t thread)> joinThread;

// A limit for `waitUntil` that never runs out.
inline constexpr std::chrono::milliseconds kForever = std::chrono::milliseconds::max();

// Waits until `isTrue` returns true, and returns true then. Returns false when the limit has run
// out first. `isTrue` is called while `lock` is held, and again each time that somebody notifies
// `changed`.
extern Replaceable<bool(std::condition_variable& changed, std::unique_lock<std::mutex>& lock,
                        std::chrono::milliseconds limit, const std::function<bool()>& isTrue)>
    waitUntil;

}  // namespace platform
