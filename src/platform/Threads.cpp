#include "platform/Threads.h"

namespace platform {
namespace {

int reallyStartThread(pthread_t* thread, void* (*function)(void*), void* argument) {
  return ::pthread_create(thread, nullptr, function, argument);
}

int reallyJoinThread(pthread_t thread) {
  return ::pthread_join(thread, nullptr);
}

bool reallyWait(std::condition_variable& changed, std::unique_lock<std::mutex>& lock,
                std::chrono::milliseconds limit, const std::function<bool()>& isTrue) {
  if (limit != kForever) return changed.wait_for(lock, limit, isTrue);
  changed.wait(lock, isTrue);
  return true;
}

}  // namespace

constinit Replaceable<int(pthread_t*, void* (*)(void*), void*)> startThread(reallyStartThread);
constinit Replaceable<int(pthread_t)> joinThread(reallyJoinThread);
constinit Replaceable<bool(std::condition_variable&, std::unique_lock<std::mutex>&,
                           std::chrono::milliseconds, const std::function<bool()>&)>
    waitUntil(reallyWait);

}  // namespace platform
