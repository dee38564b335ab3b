/*
 * Checks the order and the times at which threads get their turns, by a log of events stamped with
 * the replaced clock. The log needs no lock, as only one thread runs at a time.
 */
#include "tests/lives/Turns.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

namespace {

std::vector<std::string> events;

void note(const std::string& event) {
  events.push_back(std::to_string(platform::now()) + " " + event);
}

void* sleepTwice(void* name) {
  for (int i = 0; i < 2; ++i) {
    platform::sleepMs(100'000);
    note(static_cast<const char*>(name));
  }
  return nullptr;
}

TEST(Turns, LetThreadsRunOneByOneInTheirOwnTime) {
  const test::Turns turns(1000);
  char first[] = "first", second[] = "second";
  pthread_t threads[2];
  platform::startThread(&threads[0], sleepTwice, first);
  platform::startThread(&threads[1], sleepTwice, second);

  std::mutex mutex;
  std::condition_variable changed;
  std::unique_lock lock(mutex);
  // Both threads sleep until 1000 + 100000 = 101000. The first one's note makes this condition
  // true, and this thread stands before the second in the list, so "waited" precedes "second".
  EXPECT_TRUE(
      platform::waitUntil(changed, lock, platform::kForever, [] { return events.size() == 1; }));
  note("waited");
  // The condition stays false, so the wait ends at 101000 + 50000 = 151000, before the sleepers
  // wake at 201000.
  EXPECT_FALSE(platform::waitUntil(changed, lock, std::chrono::milliseconds(50'000),
                                   [] { return events.empty(); }));
  note("gave up");
  for (const pthread_t thread : threads) platform::joinThread(thread);
  EXPECT_THAT(events, testing::ElementsAre("101000 first", "101000 waited", "101000 second",
                                           "151000 gave up", "201000 first", "201000 second"));
}

// Its destructor waits for a thread. No exception can leave it meanwhile.
struct Worker {
  ~Worker() { platform::joinThread(thread); }
  pthread_t thread = 0;
};

void* useWorker(void* name) {
  Worker worker;
  platform::startThread(&worker.thread, sleepTwice, name);
  platform::sleepMs(1000);
  note("never comes here");
  return nullptr;
}

TEST(Turns, EndAThreadThatCleansUpOnce) {
  events.clear();
  test::Turns turns(0);
  char name[] = "worker";
  pthread_t thread;
  platform::startThread(&thread, useWorker, name);
  platform::sleepMs(10);
  EXPECT_TRUE(turns.end(thread));
  // Gives the thread its turn: `Ended` leaves its pause, and `~Worker` starts to join. From then
  // on it can't be ended, while the inner thread sleeps on undisturbed.
  platform::sleepMs(10);
  EXPECT_FALSE(turns.end(thread));
  platform::joinThread(thread);
  EXPECT_THAT(events, testing::ElementsAre("100000 worker", "200000 worker"));
}

}  // namespace
