#pragma once

#include <pthread.h>

#include <cstddef>

namespace test {

// As long as this object exists, no thread can be started: its stack would be larger than the
// address space.
class ThreadShortage {
 public:
  ThreadShortage() {
    ::pthread_getattr_default_np(&usual);
    pthread_attr_t huge;
    ::pthread_attr_init(&huge);
    ::pthread_attr_setstacksize(&huge, std::size_t{1} << 50);
    ::pthread_setattr_default_np(&huge);
    ::pthread_attr_destroy(&huge);
  }
  ~ThreadShortage() {
    ::pthread_setattr_default_np(&usual);
    ::pthread_attr_destroy(&usual);
  }
  ThreadShortage(const ThreadShortage&) = delete;
  ThreadShortage& operator=(const ThreadShortage&) = delete;

 private:
  pthread_attr_t usual;
};

}  // namespace test
