/*
 * Runs the work in a forked child in which the SQL engine's writing, truncating and deleting calls
 * are counted, and kills the child just before a chosen one.
 */
#include "tests/support/KilledWriter.h"

#include <signal.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

namespace test {
namespace {

int changesLeft = 0;

template <auto call, typename Result, typename... Arguments>
Result countedCall(Arguments... arguments) {
  // Counts from 0: with 2, two calls go through and the child dies before the third.
  if (changesLeft-- == 0) ::raise(SIGKILL);
  return call(arguments...);
}

template <auto call, typename Result, typename... Arguments>
void replace(const char* name, Result (*)(Arguments...)) {
  sqlite3_vfs* files = sqlite3_vfs_find(nullptr);
  files->xSetSystemCall(
      files, name, reinterpret_cast<sqlite3_syscall_ptr>(&countedCall<call, Result, Arguments...>));
}

template <auto call>
void replace(const char* name) {
  replace<call>(name, call);
}

}  // namespace

bool killAtChange(int change, const std::function<void()>& work) {
  const pid_t writer = ::fork();
  if (writer == 0) {
    changesLeft = change;
    replace<::write>("write");
    replace<::pwrite>("pwrite");
    replace<::pwrite64>("pwrite64");
    replace<::ftruncate>("ftruncate");
    replace<::unlink>("unlink");
    work();
    ::_exit(0);
  }
  int status = 0;
  // False when the work ended before reaching that change, so a test can raise the number until
  // then.
  return ::waitpid(writer, &status, 0) == writer && WIFSIGNALED(status);
}

}  // namespace test
