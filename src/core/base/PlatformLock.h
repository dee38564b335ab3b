#pragma once

#include <pthread.h>

namespace velto::ProductsPanel {

// A recursive lock: the thread that holds it may take it again. Call init() before the first use,
// and deleteLock() after the last one. When the system fails, the process ends at once.
class PlatformLock {
 public:
  bool init();
  int acquireLock();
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
