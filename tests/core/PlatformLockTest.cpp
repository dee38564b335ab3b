#include "core/base/PlatformLock.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cerrno>
#include <thread>

#include "core/base/SynchronizedQueue.h"

namespace {
bool isMutexInitBroken = false;
}

// Takes the place of the system's own, which always succeeds.
extern "C" int pthread_mutex_init(pthread_mutex_t* mutex,
                                  const pthread_mutexattr_t* attributes) noexcept {
  static const auto real =
      reinterpret_cast<decltype(&pthread_mutex_init)>(::dlsym(RTLD_NEXT, "pthread_mutex_init"));
  return isMutexInitBroken ? EAGAIN : real(mutex, attributes);
}

namespace velto::ProductsPanel {
namespace {

using testing::ExitedWithCode;

TEST(PlatformLock, ItsOwnerMayTakeItAgain) {
  PlatformLock lock;
  EXPECT_TRUE(lock.init());
  EXPECT_EQ(lock.acquireLock(), 0);
  EXPECT_EQ(lock.acquireLock(), 0);
  EXPECT_EQ(lock.freeLock(), 0);
  EXPECT_EQ(lock.freeLock(), 0);
  std::thread([&] {
    EXPECT_EQ(lock.acquireLock(), 0) << "free for others";
    EXPECT_EQ(lock.freeLock(), 0);
  }).join();
  lock.deleteLock();
}

// Whoever looks at the host's exit status learns which operation failed.
TEST(PlatformLock, EachFailureEndsTheProcessWithAStatusOfItsOwn) {
  PlatformLock lock;
  const auto initWithoutMutex = [&] {
    isMutexInitBroken = true;
    lock.init();
  };
  EXPECT_EXIT(initWithoutMutex(), ExitedWithCode(235), "");
  lock.init();
  EXPECT_EXIT((lock.deleteLock(), lock.acquireLock()), ExitedWithCode(234), "");
  EXPECT_EXIT(lock.freeLock(), ExitedWithCode(233), "");
  EXPECT_EXIT((lock.acquireLock(), lock.deleteLock()), ExitedWithCode(232), "");
  lock.deleteLock();
}

TEST(SynchronizedQueue, TakesAtBothEndsAndNeverWaits) {
  SynchronizedQueue<char> queue;
  char element = '?';
  EXPECT_FALSE(queue.pop(element));
  EXPECT_EQ(element, '?');
  queue.push('A');
  queue.push('B');
  queue.pushFront('C');
  EXPECT_FALSE(queue.empty());
  for (const char expected : {'C', 'A', 'B'}) {
    EXPECT_TRUE(queue.pop(element));
    EXPECT_EQ(element, expected);
  }
  EXPECT_TRUE(queue.empty());
}

}  // namespace
}  // namespace velto::ProductsPanel
