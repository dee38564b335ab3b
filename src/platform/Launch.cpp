#include "platform/Launch.h"

#include <fcntl.h>
#include <grp.h>
#include <signal.h>
#include <strings.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>

#include "platform/Bundles.h"
#include "platform/Descriptor.h"
#include "platform/Folders.h"

namespace platform {
namespace {

struct Pipe {
  Descriptor readEnd;
  Descriptor writeEnd;
};

// Both ends are -1 when it fails.
Pipe makePipe() {
  int ends[2];
  if (::pipe2(ends, O_CLOEXEC) != 0) return {Descriptor(-1), Descriptor(-1)};
  return {Descriptor(ends[0]), Descriptor(ends[1])};
}

// What the new process needs, made ready before the fork. Another thread may hold the heap's lock
// at that moment, and in the copy nobody would release it: the copy only calls the system.
struct Plan {
  std::vector<char*> arguments;  // the program first, null last
  std::optional<User> user;
  std::vector<gid_t> groups;
  bool isElevated;
  int output;
  int report;  // takes RunResults, and closes when the program begins to run
};

std::vector<char*> argumentVector(const std::string& program,
                                  const std::vector<std::string>& arguments) {
  std::vector<char*> vector{const_cast<char*>(program.c_str())};
  for (const std::string& argument : arguments) {
    vector.push_back(const_cast<char*>(argument.c_str()));
  }
  vector.push_back(nullptr);
  return vector;
}

void report(const Plan& plan, const RunResult& result) {
  // Nobody is left to hear of a failure here.
  [[maybe_unused]] const ssize_t written = ::write(plan.report, &result, sizeof result);
}

// The user's id comes last: without root's, the others could not be set. All of them change, the
// saved ones too, so that the program can't return to root.
bool takeOn(const User& user, const std::vector<gid_t>& groups) {
  return ::setgroups(groups.size(), groups.data()) == 0 &&
         ::setresgid(user.group, user.group, user.group) == 0 &&
         ::setresuid(user.id, user.id, user.id) == 0;
}

[[noreturn]] void becomeProgram(const Plan& plan) {
  RunResult result;
  result.processId = ::getpid();
  report(plan, result);

  // Without the right to do so, the program runs as this one does.
  [[maybe_unused]] const int ignored = plan.isElevated ? ::seteuid(0) : 0;
  if (plan.user && !takeOn(*plan.user, plan.groups)) {
    result.isUserRefused = true;
  } else if (::dup2(plan.output, STDOUT_FILENO) >= 0) {
    ::signal(SIGPIPE, SIG_DFL);
    sigset_t none;
    ::sigemptyset(&none);
    ::sigprocmask(SIG_SETMASK, &none, nullptr);
    // The program doesn't inherit the files that the host has open.
    ::close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
    ::execv(plan.arguments[0], plan.arguments.data());
  }
  result.error = errno;
  report(plan, result);
  ::_exit(127);
}

// Starts the program from a process that ends at once: the system's first process inherits it, and
// reaps it when it ends. The program may outlive this one. So it gets a session of its own, which
// Ctrl-C in our terminal doesn't reach, and doesn't keep our error output open.
[[noreturn]] void abandonProgram(const Plan& plan) {
  ::setsid();
  ::dup2(plan.output, STDERR_FILENO);
  const pid_t program = ::_Fork();
  if (program == 0) becomeProgram(plan);
  if (program < 0) report(plan, {.error = errno});
  ::_exit(0);
}

// Like read(), but goes on after a signal.
ssize_t readSome(int file, void* buffer, std::size_t size) {
  ssize_t count;
  do {
    count = ::read(file, buffer, size);
  } while (count < 0 && errno == EINTR);
  return count;
}

std::string readToEnd(int file) {
  std::string text;
  char buffer[4096];
  for (ssize_t count; (count = readSome(file, buffer, sizeof buffer)) > 0;) {
    text.append(buffer, static_cast<std::size_t>(count));
  }
  return text;
}

int waitFor(pid_t child) {
  int status = 0;
  while (::waitpid(child, &status, 0) < 0) {
    if (errno != EINTR) return -1;  // the host reaps every child itself
  }
  return WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
}

RunResult reallyRun(const std::string& program, const std::vector<std::string>& arguments,
                    const RunOptions& options) {
  Pipe reports = makePipe();
  Pipe output = options.output
                    ? makePipe()
                    : Pipe{Descriptor(-1), Descriptor(::open("/dev/null", O_WRONLY | O_CLOEXEC))};
  if (reports.writeEnd < 0 || output.writeEnd < 0) return {.error = errno};

  const Plan plan{argumentVector(program, arguments),
                  options.asUser,
                  options.asUser ? groupsOf(*options.asUser) : std::vector<gid_t>(),
                  options.isElevated,
                  output.writeEnd,
                  reports.writeEnd};
  const pid_t child = ::fork();
  if (child < 0) return {.error = errno};
  if (child == 0) {
    if (options.wait) becomeProgram(plan);
    abandonProgram(plan);
  }
  reports.writeEnd.close();
  output.writeEnd.close();

  RunResult result{.error = ECHILD};  // stays when the child is killed before it reports
  while (readSome(reports.readEnd, &result, sizeof result) > 0) continue;
  if (options.output) *options.output = readToEnd(output.readEnd);
  const int status = waitFor(child);
  if (options.wait && result.started()) result.exitStatus = status;
  return result;
}

RunResult reallyOpenApplication(const std::string& path, const std::vector<std::string>& arguments,
                                const std::optional<User>& asUser) {
  const std::string executable = bundleExecutable(path);
  return run(executable.empty() ? path : executable, arguments, {.wait = false, .asUser = asUser});
}

bool isAddress(const std::string& text) {
  for (const std::string_view scheme : {"http:", "https:", "file:"}) {
    if (::strncasecmp(text.c_str(), scheme.data(), scheme.size()) == 0) return true;
  }
  return false;
}

bool reallyOpenDefault(const std::string& address) {
  const bool isOpenable = isAddress(address) || (address.starts_with('/') && isFolder(address));
  return isOpenable && run("/usr/bin/xdg-open", {address}, {.wait = false}).started();
}

}  // namespace

constinit Replaceable<RunResult(const std::string&, const std::vector<std::string>&,
                                const RunOptions&)>
    run(reallyRun);
constinit Replaceable<RunResult(const std::string&, const std::vector<std::string>&,
                                const std::optional<User>&)>
    openApplication(reallyOpenApplication);
constinit Replaceable<bool(const std::string&)> openDefault(reallyOpenDefault);

std::string systemTool(const std::string& name) {
  const std::string folder = root();
  const std::string path = folder + "/usr/bin/" + name;
  return !folder.empty() && ::access(path.c_str(), F_OK) == 0 ? path : "";
}

}  // namespace platform
