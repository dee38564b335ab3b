#pragma once

#include <pthread.h>

namespace velto::ProductsPanel {

// A lock that its owner may take again. init() comes before the first use and deleteLock() after
// the last. A failure of the system ends the process with an exit status of its own.
class PlatformLock {
 public:
  bool init();
  int acquireLock();
  int freeLock();
  void deleteLock();

  // For the standard guards.
  void lock() { acquireLock(); }
  void unlock() { freeLock(); }

 private:
  bool mInitialized = false;
  pthread_mutex_t mMutex;
  pthread_mutexattr_t mMutexAttr;
};

}  // namespace velto::ProductsPanel
