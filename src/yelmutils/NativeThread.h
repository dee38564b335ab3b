#pragma once

#include <pthread.h>

namespace YELMUtils {

// A thread that runs one function with one argument. Destroying the object neither ends the thread
// nor waits for it.
class NativeThread {
 public:
  // Starts a thread that calls `proc` with `arg`. The caller waits for its end with
  // `waitForFinish`. Returns false when that fails. If this object has started a thread before,
  // that one goes on, but the object forgets it. `outHandle` receives the new thread's handle,
  // unless it is null.
  bool createNativeThread(void (*proc)(void*), void* arg, pthread_t* outHandle);
  // Waits until the thread has ended, and returns true. Returns false when there is no thread, or
  // when the wait fails. `outError` receives the system's error number of the wait, unless it is
  // null.
  //
  // With `cancel`, only asks the thread to end, and returns true without waiting. This object then
  // forgets the thread: whoever got its handle from `createNativeThread` has to wait for it
  // (pthread_join).
  bool waitForFinish(int* outError, bool cancel);
  // Not supported: always returns false. The panel doesn't call this.
  bool suspendNativeThread(int*) { return false; }

  // Returns the thread's handle, even when the thread has ended by itself. 0 before a thread is
  // started, and after a successful `waitForFinish`. The panel doesn't call this.
  pthread_t getHandle() const { return threadHandle; }

 private:
  pthread_t threadHandle = 0;
};

}  // namespace YELMUtils
