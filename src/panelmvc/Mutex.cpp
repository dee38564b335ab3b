#include "panelmvc/Mutex.h"

#include <cerrno>

#include "panelmvc/ThrowException.h"

namespace PanelMVC {

SystemMutex::SystemMutex(int type) {
  pthread_mutexattr_t attributes;
  int error = ::pthread_mutexattr_init(&attributes);
  if (error == 0) {
    ::pthread_mutexattr_settype(&attributes, type);
    error = ::pthread_mutex_init(&mutex, &attributes);
    ::pthread_mutexattr_destroy(&attributes);
  }
  if (error != 0) throwSystemError(error, "Cannot create mutex!");
}

SystemMutex::~SystemMutex() {
  ::pthread_mutex_destroy(&mutex);
}

void SystemMutex::lock() {
  if (const int error = ::pthread_mutex_lock(&mutex)) {
    throwSystemError(error, "Cannot lock mutex!");
  }
}

void SystemMutex::unlock() {
  if (const int error = ::pthread_mutex_unlock(&mutex)) {
    throwSystemError(error, "Cannot unlock mutex!");
  }
}

bool SystemMutex::tryLock() {
  const int error = ::pthread_mutex_trylock(&mutex);
  if (error != 0 && error != EBUSY) throwSystemError(error, "Cannot try lock mutex!");
  return error == 0;
}

}  // namespace PanelMVC
