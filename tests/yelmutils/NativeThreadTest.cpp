#include "yelmutils/NativeThread.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "tests/support/ThreadShortage.h"

namespace YELMUtils {
namespace {

void count(void* counter) {
  ++*static_cast<int*>(counter);
}

void pauseForEver(void*) {
  while (true) ::pause();
}

TEST(NativeThreads, StartAgainAfterTheWait) {
  NativeThread thread;
  int runs = 0;
  int error = -1;
  EXPECT_FALSE(thread.waitForFinish(&error, false));
  EXPECT_FALSE(thread.createNativeThread(nullptr, &runs, nullptr));
  for (int i = 1; i <= 1000; ++i) {
    pthread_t handle = 0;
    ASSERT_TRUE(thread.createNativeThread(count, &runs, &handle));
    EXPECT_EQ(thread.getHandle(), handle);
    EXPECT_TRUE(thread.waitForFinish(&error, false));
    EXPECT_EQ(runs, i);
  }
  EXPECT_EQ(error, 0);
  EXPECT_FALSE(thread.waitForFinish(nullptr, false));
}

TEST(NativeThread, AFailedStartChangesNothing) {
  const test::ThreadShortage shortage;
  NativeThread thread;
  int runs = 0;
  pthread_t handle = 0;
  EXPECT_FALSE(thread.createNativeThread(count, &runs, &handle));
  EXPECT_EQ(handle, 0u);
  EXPECT_EQ(thread.getHandle(), 0u);
}

TEST(NativeThread, ACancelledThreadIsLeftToItsHandle) {
  NativeThread thread;
  pthread_t handle = 0;
  ASSERT_TRUE(thread.createNativeThread(pauseForEver, nullptr, &handle));
  int error = -1;
  EXPECT_TRUE(thread.waitForFinish(&error, true));
  EXPECT_EQ(error, -1);
  EXPECT_EQ(thread.getHandle(), 0u);
  void* result = nullptr;
  EXPECT_EQ(::pthread_join(handle, &result), 0);
  EXPECT_EQ(result, PTHREAD_CANCELED);
}

}  // namespace
}  // namespace YELMUtils
