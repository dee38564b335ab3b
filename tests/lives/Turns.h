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
// the shortest wait. So a program does the same each time, and its pauses take none.
//
// It begins with the thread that makes the object, and takes in those that are started later.
class Turns {
 public:
  explicit Turns(std::int64_t startMs);
  Turns(const Turns&) = delete;
  Turns& operator=(const Turns&) = delete;

  std::int64_t nowMs() const { return now / kPerMs; }

  // Thrown by whatever a thread waits in, once it was told to end.
  struct Ended {};
  // Ends a thread as if its process had been killed. It must catch nothing on the way. False when
  // it is over already, or nearly: who waits for the end of another thread may be in a destructor,
  // which can't be left.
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
    const Condition* condition = nullptr;  // that ends the wait before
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
  std::list<Turn> turns;  // the one behind the current comes first
  static thread_local Turn* current;

  const platform::Replaceable<std::int64_t()>::Replacement clock;
  const platform::Replaceable<std::int64_t()>::Replacement steadyClock;
  const platform::Replaceable<void(double)>::Replacement pauses;
  const decltype(platform::startThread)::Replacement starts;
  const decltype(platform::joinThread)::Replacement joins;
  const decltype(platform::waitUntil)::Replacement waits;
};

}  // namespace test
