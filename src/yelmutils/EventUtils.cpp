/*
 * Provides events with which one thread wakes another, built on a mutex, a condition variable and
 * a flag. Callers hold an opaque handle, which eventOf turns back into the object after logging a
 * null one. A wait leaves the event reset, whether it succeeded or timed out.
 */
#include "yelmutils/EventUtils.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <new>

#include "platform/Threads.h"
#include "yelmutils/Log.h"

namespace YELMUtils {
namespace {

constexpr char kComponent[] = "YELMEvents";
constexpr long long kLongestWait = 1000LL * 60 * 60 * 24 * 365;  // in ms; more overflows the clock

class YELMEventsIntl {
 public:
  void SetEvntIntl() {
    // Sets don't add up: two calls before a wait let only one waiter through.
    const std::lock_guard lock(mutex);
    isReset = false;
    condition.notify_one();
  }

  int WaitforEvntIntl(long long timeoutMs) {
    std::unique_lock lock(mutex);
    const auto isSet = [this] { return !isReset; };
    // Only -1 waits without limit. Other negative values, such as -5, become 0 and just check the
    // flag.
    const std::chrono::milliseconds timeout(std::clamp(timeoutMs, 0LL, kLongestWait));
    const bool wasSet =
        platform::waitUntil(condition, lock, timeoutMs == -1 ? platform::kForever : timeout, isSet);
    // Done under the same lock as the check, so no second waiter can pass on the same set.
    isReset = true;
    return wasSet ? 0 : 1;
  }

 private:
  std::mutex mutex;
  std::condition_variable condition;
  bool isReset = true;
};

YELMEventsIntl* eventOf(YELM_Event_t handle, const char* operation) {
  if (handle == nullptr) {
    YELM_LOG(nullptr, Error, kComponent, "NULL YELM_Event_t object passed in %s ", operation);
  }
  return static_cast<YELMEventsIntl*>(handle);
}

}  // namespace

YELM_Event_t EventUtils::CreateEvnt() {
  YELMEventsIntl* event = new (std::nothrow) YELMEventsIntl;
  if (event == nullptr) YELM_LOG(nullptr, Warning, kComponent, "Failed in CreateEvnt");
  return event;
}

void EventUtils::SetEvnt(YELM_Event_t handle) {
  if (YELMEventsIntl* event = eventOf(handle, "SetEvnt")) event->SetEvntIntl();
}

int EventUtils::WaitforEvent(YELM_Event_t handle, long long timeoutMs) {
  YELMEventsIntl* event = eventOf(handle, "WaitforEvent");
  return event ? event->WaitforEvntIntl(timeoutMs) : 2;
}

int EventUtils::DestroyEvent(YELM_Event_t handle) {
  YELMEventsIntl* event = eventOf(handle, "DestroyEvent");
  // Nobody may still be waiting on the event here. Deleting null does nothing.
  delete event;
  return event ? 0 : -1;
}

}  // namespace YELMUtils
