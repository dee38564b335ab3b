#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

#include "platform/Replaceable.h"
#include "platform/Users.h"

namespace platform {

// How `run` starts a program. By default it runs as this process does, and `run` waits for its end.
struct RunOptions {
  // Whether `run` waits until the program has ended.
  bool wait = true;
  // `run` replaces this text by all that the program writes to its standard output. When null, the
  // output is dropped. Set it only together with `wait`, as reading the output waits for the
  // program anyway.
  std::string* output = nullptr;
  // The user as whom the program runs; it can't get root's rights back. Set one only as root, since
  // the program doesn't start otherwise. Without a user it runs as this process does.
  std::optional<User> asUser = {};
  // Whether the program gets root's rights. That works where this process has root as its saved
  // user id; otherwise the program runs with the rights of this process. The real user id stays the
  // same, and tells the program for which user it works.
  bool isElevated = false;
};

// What became of a program that `run` has started.
struct RunResult {
  int error = 0;  // 0, or the system's error number when the program didn't start
  pid_t processId = 0;
  // When `run` has waited for the end: the program's exit status, or 128 plus the signal's number
  // if a signal has ended it. It is -1 when the system doesn't tell.
  int exitStatus = 0;
  // Whether the program didn't start because this process may not start one as `asUser`.
  bool isUserRefused = false;

  bool started() const { return error == 0; }
  bool succeeded() const { return started() && exitStatus == 0; }
};

// Runs the program with these arguments, and waits for its end unless `options.wait` is false.
// `program` is a path: PATH isn't searched, and no shell is used.
extern Replaceable<RunResult(const std::string& program, const std::vector<std::string>& arguments,
                             const RunOptions& options)>
    run;

// Starts an application, and doesn't wait for its end. The path is that of an executable file or of
// an application bundle, whose program is started. It runs as `asUser`, if there is one. Pass a
// user only as root.
extern Replaceable<RunResult(const std::string& path, const std::vector<std::string>& arguments,
                             const std::optional<User>& asUser)>
    openApplication;

// Asks the desktop to open a web address, a "file:" address or the absolute path of a folder with
// the user's default application. Returns false when it can't be asked, and for any other text.
// Doesn't tell whether an application has opened it.
extern Replaceable<bool(const std::string& address)> openDefault;

// Returns the full path of a macOS tool below the platform root: "hdiutil" for disk images, "ditto"
// to copy folders or "open" to start applications. Empty when it isn't there. Always empty when the
// platform root is "/": what has such a name there is a Linux program that does something else.
std::string systemTool(const std::string& name);

}  // namespace platform
