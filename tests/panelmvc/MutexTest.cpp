/*
 * Tries the two kinds of mutex from the owning thread and from a second one, which tells a plain
 * mutex from a recursive one, and then checks how a failure of the system or an overlong message
 * turns into an exception.
 */
#include "panelmvc/Mutex.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <thread>

#include "panelmvc/ThrowException.h"

namespace PanelMVC {
namespace {

using testing::ThrowsMessage;

// Whether another thread gets the mutex, which it gives back.
bool isFree(SystemMutex& mutex) {
  bool acquired = false;
  // It takes another thread because the owner of a recursive mutex would always succeed. That
  // thread also unlocks, since only the owner may, and the join makes `acquired` readable here.
  std::thread([&] {
    acquired = mutex.tryLock();
    if (acquired) mutex.unlock();
  }).join();
  return acquired;
}

TEST(MutexThreads, AFastMutexHasOneOwner) {
  FastMutex mutex;
  EXPECT_TRUE(isFree(mutex));
  mutex.lock();
  EXPECT_FALSE(isFree(mutex));
  // Even its own owner can't take it a second time.
  EXPECT_FALSE(mutex.tryLock());
  mutex.unlock();
  EXPECT_TRUE(isFree(mutex));
}

TEST(MutexThreads, AMutexIsUnlockedAsOftenAsLocked) {
  Mutex mutex;
  mutex.lock();
  EXPECT_TRUE(mutex.tryLock());
  mutex.unlock();
  // Locked twice and unlocked once, it still has one lock outstanding and stays closed to others.
  EXPECT_FALSE(isFree(mutex));
  mutex.unlock();
  EXPECT_TRUE(isFree(mutex));
}

TEST(Mutex, ReportsAndThrowsWhatTheSystemRefuses) {
  Mutex mutex;
  testing::internal::CaptureStderr();
  // This thread doesn't own the mutex, so the system refuses. Its reason goes to stderr, and the
  // exception carries the general message.
  EXPECT_THAT([&] { mutex.unlock(); }, ThrowsMessage<std::runtime_error>("Cannot unlock mutex!"));
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "Operation not permitted\n");
}

TEST(ThrowException, CutsLongMessages) {
  const std::string name(2000, 'x');
  // A message keeps at most 1023 characters: the bracket and 1022 of the 2000 letters. The closing
  // bracket is lost.
  EXPECT_THAT([&] { throwException("[%s]", name.c_str()); },
              ThrowsMessage<std::runtime_error>("[" + name.substr(0, 1022)));
  EXPECT_THROW(throwException<std::out_of_range>("%d", 1), std::out_of_range);
}

}  // namespace
}  // namespace PanelMVC
