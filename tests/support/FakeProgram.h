#pragma once

#include <signal.h>

#include <algorithm>
#include <filesystem>
#include <string>

#include "platform/Launch.h"
#include "platform/Processes.h"

namespace test {

// A program that does nothing until the object ends. It is a binary, as the process of a script
// would carry the interpreter's path.
class FakeProgram {
 public:
  explicit FakeProgram(const std::string& path, const std::optional<platform::User>& user = {})
      : path(path) {
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::filesystem::copy_file("/bin/sleep", path);
    id = platform::run(path, {"600"}, {.wait = false, .asUser = user}).processId;
  }
  ~FakeProgram() {
    if (isRunning()) ::kill(id, SIGKILL);
  }
  FakeProgram(const FakeProgram&) = delete;
  FakeProgram& operator=(const FakeProgram&) = delete;

  bool isRunning() const {
    const std::vector<platform::Process> table = platform::processTable();
    return std::any_of(table.begin(), table.end(), [this](const platform::Process& process) {
      return process.id == id && process.path == path;
    });
  }

  const std::string path;
  pid_t id = 0;
};

}  // namespace test
