#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <functional>
#include <utility>

namespace test {

// Does its work in a process of its own, when it is asked to. That process has to exist before the
// test opens the database which both use: else it inherits what the SQL engine knows about the
// locks here, and never asks the system.
class OtherProcess {
 public:
  explicit OtherProcess(const std::function<bool()>& work) {
    int ends[2];
    if (::pipe(ends) != 0) return;
    id = ::fork();
    if (id == 0) {
      ::close(ends[1]);
      char nothing;
      ::_exit(::read(ends[0], &nothing, 1) == 0 && work() ? 0 : 1);
    }
    ::close(ends[0]);
    start = ends[1];
  }
  ~OtherProcess() { run(); }
  OtherProcess(const OtherProcess&) = delete;
  OtherProcess& operator=(const OtherProcess&) = delete;

  // What the work answered.
  bool run() {
    if (id <= 0) return false;
    ::close(start);
    int status = -1;
    ::waitpid(std::exchange(id, 0), &status, 0);
    return status == 0;
  }

 private:
  pid_t id = 0;
  int start = -1;
};

}  // namespace test
