#pragma once

#include <pthread.h>

namespace PanelMVC {

// What the two kinds of mutex share. They work with std::lock_guard. A failing system call throws a
// std::runtime_error.
class SystemMutex {
 public:
  SystemMutex(const SystemMutex&) = delete;
  SystemMutex& operator=(const SystemMutex&) = delete;

  void lock();
  void unlock();
  // False when the mutex is taken.
  bool tryLock();

 protected:
  constexpr SystemMutex() : mutex(PTHREAD_MUTEX_INITIALIZER) {}
  explicit SystemMutex(int type);
  ~SystemMutex();

 private:
  pthread_mutex_t mutex;
};

// Whoever holds it must not lock it again. As a global it is ready before any code runs.
class FastMutex : public SystemMutex {
 public:
  constexpr FastMutex() = default;
};

// Whoever holds it may lock it again, and has to unlock it as often.
class Mutex : public SystemMutex {
 public:
  Mutex() : SystemMutex(PTHREAD_MUTEX_RECURSIVE) {}
};

}  // namespace PanelMVC
