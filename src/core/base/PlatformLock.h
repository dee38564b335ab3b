#pragma once

#include <pthread.h>

namespace velto::ProductsPanel {

// A recursive lock: the thread that holds it may take it again, and has to free it as often. Call
// init() before the first use, and deleteLock() after the last one. When a system call fails, the
// process ends at once.
class PlatformLock {
 public:
  // Creates the lock. Call this once, before the lock is first used. Always returns true.
  bool init();
  // Takes the lock, and waits while another thread holds it. The thread that holds it may take it
  // again. Always returns 0.
  int acquireLock();
  // Frees the lock for other threads. A thread that has taken it several times has to free it as
  // often. Always returns 0.
  int freeLock();
  void deleteLock();

  // The names that std::lock_guard needs.

  void lock() { acquireLock(); }
  void unlock() { freeLock(); }

 private:
  bool mInitialized = false;
  pthread_mutex_t mMutex;
  pthread_mutexattr_t mMutexAttr;
};

}  // namespace velto::ProductsPanel
