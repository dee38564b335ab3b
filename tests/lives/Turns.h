#pragma once

#include <pthread.h>

#include <cstdint>
#include <functional>
#include <list>
#include <semaphore>

#include "platform/Clock.h"
#include "platform/Threads.h"

namespace test {

// Threads that take turns, in a time of their own. One of them runs until it waits; then it is the
// turn of the next one that has nothing to wait for. When all wait, the time jumps to the end of
// the shortest wait. So a program does the same each time, and its pauses take no time.
//
// The thread that makes this object takes part, and so do all that are started later.
class Turns {
 public:
  explicit Turns(std::int64_t startMs);
  Turns(const Turns&) = delete;
  Turns& operator=(const Turns&) = delete;

  std::int64_t nowMs() const { return now / kPerMs + asleepMs; }
  // Has the machine sleep for this time. Only its clock goes on meanwhile, and no thread's wait.
  void sleep(std::int64_t ms) { asleepMs += ms; }

  // Thrown out of a thread's wait when the thread has to end.
  struct Ended {};
  // Ends a thread as if its process had been killed. The thread must not catch `Ended`. False when
  // it has ended already, or waits for the end of another thread: it may be in a destructor then,
  // which no exception can leave.
  bool end(pthread_t thread);

 private:
  using Condition = std::function<bool()>;
  using Time = std::int64_t;  // in microseconds
  static constexpr Time kPerMs = 1000;
  static constexpr Time kNever = INT64_MAX;

  struct Turn {
    void* (*function)(void*) = nullptr;
    void* argument = nullptr;
    pthread_t thread = 0;
    Time end = 0;                          // of its wait
    const Condition* condition = nullptr;  // ends the wait earlier, once it is true
    bool isJoining = false;
    bool isToEnd = false;
    bool isOver = false;
    std::binary_semaphore begins{0};
  };

  int start(pthread_t* thread, void* (*function)(void*), void* argument);
  int join(pthread_t thread);
  bool waitUntil(std::unique_lock<std::mutex>& lock, std::chrono::milliseconds limit,
                 const Condition& isTrue);
  void wait(Time length, const Condition* condition);
  static void* run(void* turn);

  Turn& next();
  Turn& find(pthread_t thread);
  bool isReady(const Turn& turn) const;

  Time now;
  std::int64_t asleepMs = 0;  // how long the machine has slept so far
  std::list<Turn> turns;      // whoever has waited longest for a turn comes first
  static thread_local Turn* current;

  const platform::Replaceable<std::int64_t()>::Replacement clock;
  const platform::Replaceable<std::int64_t()>::Replacement steadyClock;
  const platform::Replaceable<void(double)>::Replacement pauses;
  const decltype(platform::startThread)::Replacement starts;
  const decltype(platform::joinThread)::Replacement joins;
  const decltype(platform::waitUntil)::Replacement waits;
};

}  // namespace test
