#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

#include "platform/Replaceable.h"
#include "platform/Users.h"

namespace platform {

struct RunOptions {
  bool wait = true;                 // for the program's end
  std::string* output = nullptr;    // with `wait`: receives the standard output. Else it is dropped
  std::optional<User> asUser = {};  // all ids of the program, the saved ones too
  // With root's rights, where this process keeps them as its saved id. The real id stays, and tells
  // the program for whom it works.
  bool isElevated = false;
};

struct RunResult {
  int error = 0;  // the system's error number when the program did not start, else 0
  pid_t processId = 0;
  int exitStatus = 0;          // with `wait`; 128 + the signal's number after a signal
  bool isUserRefused = false;  // the error came from the change to `asUser`

  bool started() const { return error == 0; }
  bool succeeded() const { return started() && exitStatus == 0; }
};

// Starts the program with an argument vector, never through a shell.
extern Replaceable<RunResult(const std::string& program, const std::vector<std::string>& arguments,
                             const RunOptions& options)>
    run;

// Starts an application: an executable file, or a bundle's. Answers at once.
extern Replaceable<RunResult(const std::string& path, const std::vector<std::string>& arguments,
                             const std::optional<User>& asUser)>
    openApplication;

// Opens a web address, a "file:" address or an absolute folder path with its default application;
// false for anything else.
extern Replaceable<bool(const std::string& address)> openDefault;

// The system's own tools for disk images ("hdiutil"), folder copies ("ditto") and applications
// ("open"): the full path below the platform root, or empty when it isn't there. Where that root is
// the file system's own, programs of these names are other ones, so there are none.
std::string systemTool(const std::string& name);

}  // namespace platform
