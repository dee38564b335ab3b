#pragma once

#include <signal.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "platform/Launch.h"
#include "platform/Processes.h"

namespace test {

// A running program that does nothing. It ends with this object, or after a minute. It is a copy of
// a binary, since the process of a script would have the interpreter's path.
class FakeProgram {
 public:
  explicit FakeProgram(const std::string& path, const std::optional<platform::User>& user = {})
      : path(path) {
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::filesystem::copy_file("/bin/sleep", path);
    const platform::RunResult result = platform::run(path, {"60"}, {.wait = false, .asUser = user});
    // An id of 0 or less would stand for many processes when it is signalled.
    if (!result.started()) throw std::runtime_error(std::strerror(result.error));
    id = result.processId;
  }
  ~FakeProgram() {
    if (isRunning()) ::kill(id, SIGKILL);
    // The next one who looks for the process must not find it.
    while (isRunning()) ::usleep(1000);
  }
  FakeProgram(const FakeProgram&) = delete;
  FakeProgram& operator=(const FakeProgram&) = delete;

  bool isRunning() const {
    std::error_code ignored;
    const std::filesystem::path link = "/proc/" + std::to_string(id) + "/exe";
    return std::filesystem::read_symlink(link, ignored).string().starts_with(path);
  }

  // Returns the program's entry in the process table.
  platform::Process process() const {
    return {id, ::geteuid(), path, std::filesystem::path(path).filename()};
  }

  const std::string path;
  pid_t id = 0;
};

}  // namespace test
