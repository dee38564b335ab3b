#include "platform/Launch.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <thread>

#include "platform/Clock.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "tests/support/TemporaryFolder.h"

namespace platform {
namespace {

using testing::HasSubstr;

RunResult shell(const std::string& script, const RunOptions& options = {}) {
  return run("/bin/sh", {"-c", script}, options);
}

std::string outputOf(const std::string& script, const std::optional<User>& asUser = {}) {
  std::string output;
  EXPECT_TRUE(shell(script, {.output = &output, .asUser = asUser}).succeeded()) << script;
  return output;
}

TEST(Launch, ReportsHowTheProgramEnded) {
  EXPECT_TRUE(shell("exit 0").succeeded());
  EXPECT_EQ(shell("exit 3").exitStatus, 3);
  EXPECT_EQ(shell("kill -KILL $$").exitStatus, 128 + SIGKILL);
  EXPECT_FALSE(shell("exit 3").succeeded());
}

TEST(Launch, APathThatCannotRunIsAFailure) {
  const test::TemporaryFolder folder;
  for (const bool wait : {true, false}) {
    EXPECT_EQ(run(folder / "missing", {}, {.wait = wait}).error, ENOENT);
    EXPECT_EQ(run(folder.write("text", "no program"), {}, {.wait = wait}).error, EACCES);
    EXPECT_EQ(run(folder.path, {}, {.wait = wait}).error, EACCES);
  }
}

TEST(Launch, ArgumentsReachTheProgramUnchanged) {
  std::string output;
  EXPECT_TRUE(run("/usr/bin/printf", {"%s|", "", "a b", "$HOME;*", "\"\n"}, {.output = &output})
                  .succeeded());
  EXPECT_EQ(output, "|a b|$HOME;*|\"\n|");
}

// A pipe holds 64 KiB: a program that writes more stops until somebody reads.
TEST(Launch, TalkativeProgramsEnd) {
  const std::string script = "head -c 1000000 /dev/zero";
  EXPECT_EQ(outputOf(script).size(), 1000000u);
  EXPECT_TRUE(shell(script).succeeded());
}

TEST(Launch, TheProgramStartsWithoutTheHostsSignalSettings) {
  sigset_t all, before;
  ::sigfillset(&all);
  ::pthread_sigmask(SIG_SETMASK, &all, &before);
  const auto pipeHandler = ::signal(SIGPIPE, SIG_IGN);
  const std::string status = outputOf("grep Sig /proc/self/status");
  ::signal(SIGPIPE, pipeHandler);
  ::pthread_sigmask(SIG_SETMASK, &before, nullptr);
  EXPECT_THAT(status, HasSubstr("SigBlk:\t0000000000000000"));
  EXPECT_THAT(status, HasSubstr("SigIgn:\t0000000000000000"));
}

}  // namespace
}  // namespace platform
