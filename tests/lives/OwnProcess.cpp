#include "tests/lives/OwnProcess.h"

#include <sched.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/Descriptor.h"

// The address sanitizer's options. Lives are short, so it needs to keep freed memory from reuse
// only for a moment.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
  return "quarantine_size_mb=1:thread_local_quarantine_size_kb=64:malloc_context_size=2:"
         "max_malloc_fill_size=0";
}

namespace test {
namespace {

constexpr rlim_t kSeconds = 20;     // of computing: more is an endless loop
constexpr unsigned kPatience = 60;  // seconds: threads may also wait for each other's locks

std::string textOf(int file) {
  std::string text;
  char buffer[4096];
  for (ssize_t count; (count = ::pread(file, buffer, sizeof buffer, text.size())) > 0;) {
    text.append(buffer, count);
  }
  return text;
}

[[noreturn]] void play(const std::function<std::string()>& part, int result, int errors) {
  // Threads that take turns do it fastest on one processor.
  cpu_set_t processors;
  CPU_ZERO(&processors);
  CPU_SET(::sched_getcpu(), &processors);
  ::sched_setaffinity(0, sizeof processors, &processors);
  const rlimit limit{kSeconds, kSeconds};
  ::setrlimit(RLIMIT_CPU, &limit);
  ::alarm(kPatience);
  ::dup2(errors, STDOUT_FILENO);
  ::dup2(errors, STDERR_FILENO);
  const std::string text = part();
  const bool isWritten = ::write(result, text.data(), text.size()) == ssize_t(text.size());
  ::_exit(isWritten ? 0 : 1);  // other threads may still run
}

}  // namespace

std::string inOwnProcess(const std::function<std::string()>& part) {
  const platform::Descriptor result(::memfd_create("result", MFD_CLOEXEC));
  const platform::Descriptor errors(::memfd_create("errors", MFD_CLOEXEC));
  const pid_t process = ::fork();
  if (process == 0) play(part, result, errors);
  int status = -1;
  ::waitpid(process, &status, 0);
  if (status == 0) return textOf(result);
  return "died with status " + std::to_string(status) + "\n" + textOf(errors);
}

}  // namespace test
