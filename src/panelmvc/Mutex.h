#pragma once

#include <pthread.h>

namespace PanelMVC {

// The base class of `FastMutex` and `Mutex`, which work with std::lock_guard. Throws a
// std::runtime_error when a system call fails.
class SystemMutex {
 public:
  SystemMutex(const SystemMutex&) = delete;
  SystemMutex& operator=(const SystemMutex&) = delete;

  void lock();
  void unlock();
  // Locks the mutex and returns true, if that is possible at once. Otherwise returns false. The
  // panel doesn't call this.
  bool tryLock();

 protected:
  constexpr SystemMutex() : mutex(PTHREAD_MUTEX_INITIALIZER) {}
  // Makes a mutex of one of the system's types, such as PTHREAD_MUTEX_RECURSIVE.
  explicit SystemMutex(int type);
  ~SystemMutex();

 private:
  pthread_mutex_t mutex;
};

// A mutex that a thread must not lock a second time while it holds it. A global one can be used
// before any constructor of the program has run.
class FastMutex : public SystemMutex {
 public:
  constexpr FastMutex() = default;
};

// A recursive mutex: a thread that holds it may lock it again, and has to unlock it as often. The
// panel doesn't use this class.
class Mutex : public SystemMutex {
 public:
  Mutex() : SystemMutex(PTHREAD_MUTEX_RECURSIVE) {}
};

}  // namespace PanelMVC
