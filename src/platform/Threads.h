#pragma once

#include <pthread.h>

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>

#include "platform/Replaceable.h"

namespace platform {

// How threads begin and end, and wait for each other. Together with the clock they decide who runs
// when.

// Both answer 0 or the system's error number.
extern Replaceable<int(pthread_t* thread, void* (*function)(void*), void* argument)> startThread;
extern Replaceable<int(pthread_t thread)> joinThread;

inline constexpr std::chrono::milliseconds kForever = std::chrono::milliseconds::max();

// Waits until the condition is true; whoever changes it notifies. It is looked at with the lock.
// False when the limit ran out first.
extern Replaceable<bool(std::condition_variable& changed, std::unique_lock<std::mutex>& lock,
                        std::chrono::milliseconds limit, const std::function<bool()>& isTrue)>
    waitUntil;

}  // namespace platform
