#pragma once

#include <pthread.h>

namespace YELMUtils {

// A thread that runs one function with one argument, and is waited for when it is done. Destroying
// the object only forgets the thread.
class NativeThread {
 public:
  // False when nothing was started. `outHandle`, when given, gets the handle too.
  bool createNativeThread(void (*proc)(void*), void* arg, pthread_t* outHandle);
  // Waits for the thread's end. With `cancel` the thread is asked to end instead, which leaves
  // waiting to whoever has its handle. `outError`, when given, gets the system's answer to a wait.
  bool waitForFinish(int* outError, bool cancel);
  // Threads can't be suspended here.
  bool suspendNativeThread(int*) { return false; }

  // 0 when there is no thread.
  pthread_t getHandle() const { return threadHandle; }

 private:
  pthread_t threadHandle = 0;
};

}  // namespace YELMUtils
