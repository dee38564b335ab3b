#include "core/base/PlatformLock.h"

#include <unistd.h>

namespace velto::ProductsPanel {

namespace {

// Ends the process when a lock fails, since nothing would be protected any more.
void exitUnless(bool succeeded, int status) {
  if (!succeeded) _exit(status);
}

}  // namespace

bool PlatformLock::init() {
  pthread_mutexattr_init(&mMutexAttr);
  pthread_mutexattr_settype(&mMutexAttr, PTHREAD_MUTEX_RECURSIVE);
  exitUnless(pthread_mutex_init(&mMutex, &mMutexAttr) == 0, -21);
  mInitialized = true;
  return true;
}

int PlatformLock::acquireLock() {
  exitUnless(pthread_mutex_lock(&mMutex) == 0, -22);
  return 0;
}

int PlatformLock::freeLock() {
  exitUnless(pthread_mutex_unlock(&mMutex) == 0, -23);
  return 0;
}

void PlatformLock::deleteLock() {
  exitUnless(pthread_mutex_destroy(&mMutex) == 0, -24);
  pthread_mutexattr_destroy(&mMutexAttr);
}

}  // namespace velto::ProductsPanel
