#pragma once

#include <sys/resource.h>

#include <csignal>

namespace test {

// As long as this object exists, no file of the process grows beyond the size: writing fails as on
// a full disk.
class FileSizeLimit {
 public:
  explicit FileSizeLimit(rlim_t size) : previousHandler(std::signal(SIGXFSZ, SIG_IGN)) {
    ::getrlimit(RLIMIT_FSIZE, &previous);
    const rlimit limit{size, previous.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FileSizeLimit() {
    ::setrlimit(RLIMIT_FSIZE, &previous);
    std::signal(SIGXFSZ, previousHandler);
  }
  FileSizeLimit(const FileSizeLimit&) = delete;
  FileSizeLimit& operator=(const FileSizeLimit&) = delete;

 private:
  rlimit previous;
  void (*const previousHandler)(int);
};

}  // namespace test
