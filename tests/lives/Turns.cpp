/*
 * Runs real threads strictly one at a time, on a clock that moves on only when no thread is ready.
 * The replaced platform calls lead into `wait`, where the running thread picks its successor with
 * `next`, releases that one's semaphore and blocks on its own. A thread that is over hands on its
 * turn in `run`. Since the others are blocked meanwhile, the list and the time need no lock.
 */
#include "tests/lives/Turns.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace test {
namespace {

constexpr std::size_t kStack = 1 << 20;  // the address sanitizer clears all of it

// `run` is static and gets only its Turn, so it reaches the list through this pointer.
Turns* all = nullptr;

}  // namespace

thread_local Turns::Turn* Turns::current = nullptr;

Turns::Turns(std::int64_t startMs)
    : now(startMs * kPerMs),
      clock(platform::now.replaceWith([this] { return nowMs(); })),
      steadyClock(platform::steadyNow.replaceWith([this] { return now / kPerMs; })),
      pauses(platform::sleepMs.replaceWith(
          [this](double ms) { wait(static_cast<Time>(ms * kPerMs), nullptr); })),
      starts(platform::startThread.replaceWith(
          [this](pthread_t* thread, void* (*function)(void*), void* argument) {
            return start(thread, function, argument);
          })),
      joins(platform::joinThread.replaceWith([this](pthread_t thread) { return join(thread); })),
      waits(platform::waitUntil.replaceWith(
          [this](std::condition_variable&, std::unique_lock<std::mutex>& lock,
                 std::chrono::milliseconds limit,
                 const Condition& isTrue) { return waitUntil(lock, limit, isTrue); })) {
  all = this;
  current = &turns.emplace_back();
}

int Turns::start(pthread_t* thread, void* (*function)(void*), void* argument) {
  // The new thread gets the address of this entry, which a list keeps valid. It blocks in `run`
  // until its first turn.
  Turn& turn = turns.emplace_back();
  turn.function = function;
  turn.argument = argument;
  pthread_attr_t small;
  ::pthread_attr_init(&small);
  ::pthread_attr_setstacksize(&small, kStack);
  const int error = ::pthread_create(&turn.thread, &small, run, &turn);
  ::pthread_attr_destroy(&small);
  *thread = turn.thread;
  // Otherwise `next` could choose an entry without a thread, and nobody would go on.
  if (error != 0) turns.pop_back();
  return error;
}

void* Turns::run(void* turn) {
  current = static_cast<Turn*>(turn);
  current->begins.acquire();
  try {
    current->function(current->argument);
  } catch (const Ended&) {
  }
  // Has to come before `next`, which could choose this thread again otherwise. It also fulfils the
  // condition in `join`.
  current->isOver = true;
  all->next().begins.release();
  return nullptr;
}

int Turns::join(pthread_t thread) {
  Turn& turn = find(thread);
  const Condition isOver = [&] { return turn.isOver; };
  current->isJoining = true;
  wait(kNever, &isOver);
  current->isJoining = false;
  turns.remove_if([&](const Turn& other) { return &other == &turn; });
  return ::pthread_join(thread, nullptr);
}

bool Turns::end(pthread_t thread) {
  Turn& turn = find(thread);
  if (turn.isOver || turn.isJoining) return false;
  turn.isToEnd = true;
  // Makes the wait due at once, but `Ended` is thrown only when the thread gets its turn.
  turn.end = now;
  return true;
}

bool Turns::waitUntil(std::unique_lock<std::mutex>& lock, std::chrono::milliseconds limit,
                      const Condition& isTrue) {
  if (isTrue()) return true;
  lock.unlock();
  wait(limit == platform::kForever ? kNever : limit.count() * kPerMs, &isTrue);
  lock.lock();
  return isTrue();
}

void Turns::wait(Time length, const Condition* condition) {
  Turn& self = *current;
  self.end = length == kNever ? kNever : now + std::max<Time>(length, 0);
  self.condition = condition;
  Turn& following = next();
  if (&following != &self) {
    following.begins.release();
    self.begins.acquire();
  }
  // Clearing the flag lets destructors wait while the exception passes through them.
  if (std::exchange(self.isToEnd, false)) throw Ended();
}

Turns::Turn& Turns::next() {
  const auto byEnd = [](const Turn& turn) { return turn.isOver ? kNever : turn.end; };
  auto found = std::ranges::find_if(turns, [this](const Turn& turn) { return isReady(turn); });
  if (found == turns.end()) {
    // Of equal ends the first in the list wins, so whoever has waited longest.
    found = std::ranges::min_element(turns, {}, byEnd);
    if (byEnd(*found) == kNever) {
      std::fputs("All threads wait for each other.\n", stderr);
      std::abort();
    }
    now = found->end;
  }
  turns.splice(turns.end(), turns, found);  // its next turn comes after the others'
  return *found;
}

Turns::Turn& Turns::find(pthread_t thread) {
  return *std::ranges::find(turns, thread, &Turn::thread);
}

bool Turns::isReady(const Turn& turn) const {
  // `isOver` is checked first because the condition of a finished thread may point into a stack
  // frame that is gone.
  return !turn.isOver && (turn.end <= now || (turn.condition != nullptr && (*turn.condition)()));
}

}  // namespace test
