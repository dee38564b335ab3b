#include "platform/Launch.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "platform/Clock.h"
#include "platform/Descriptor.h"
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

// An application may run for days, and whoever waits for the end of the host's pipe would wait too.
TEST(Launch, TheProgramGetsNoneOfTheHostsOpenFiles) {
  const Descriptor file(::open("/dev/zero", O_RDONLY));
  EXPECT_EQ(outputOf("readlink /proc/$$/fd/" + std::to_string(file) + " || echo none"), "none\n");
}

// A child of ours that ended unseen would stay in the process table as long as the host runs.
TEST(Launch, WhatNobodyWaitsForLeavesNoChildBehind) {
  const test::TemporaryFolder folder;
  const RunResult result = shell("cd '" + folder.path +
                                     "' && (echo $$; readlink /proc/$$/fd/2) >new && "
                                     "mv new facts; exit 3",
                                 {.wait = false});
  EXPECT_TRUE(result.succeeded());
  EXPECT_EQ(::waitpid(-1, nullptr, 0), -1);
  while (::access((folder / "facts").c_str(), F_OK) != 0) sleepMs(1);
  EXPECT_EQ(test::contentOf(folder / "facts"), std::to_string(result.processId) + "\n/dev/null\n");
}

// With one id of root's left, the program could take the others back.
TEST(Launch, AnotherUsersProgramHasNoneOfRootsIds) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can start a program as somebody else";
  const std::string status = outputOf("cat /proc/self/status", User{1234, 5678, ""});
  EXPECT_THAT(status, HasSubstr("Uid:\t1234\t1234\t1234\t1234\n"));
  EXPECT_THAT(status, HasSubstr("Gid:\t5678\t5678\t5678\t5678\n"));
  EXPECT_THAT(status, HasSubstr("Groups:\t5678 \n"));
  EXPECT_THAT(status, HasSubstr("CapPrm:\t0000000000000000"));

  constexpr gid_t kNoGroup = -1;
  const RunResult refused = shell("", {.asUser = User{1234, kNoGroup, ""}});
  EXPECT_TRUE(refused.isUserRefused);
  EXPECT_FALSE(refused.started());
}

TEST(Launch, OnlyAddressesAndFoldersAreOpened) {
  const test::TemporaryFolder folder;
  const std::string file = folder.write("file", "");
  std::string opened;
  const auto recorder = run.replaceWith(
      [&](const std::string&, const std::vector<std::string>& arguments, const RunOptions&) {
        opened = arguments.at(0);
        return RunResult();
      });
  const struct {
    std::string address;
    bool isOpened;
  } cases[] = {
      {"https://example.com/?a=b&c", true},
      {"HTTP://example.com", true},
      {"file://" + file, true},
      {folder.path, true},
      {file, false},
      {"", false},
      {"--help", false},
      {"example.com", false},
      {"mailto:a@example.com", false},
      {"javascript:alert(1)", false},
  };
  for (const auto& [address, isOpened] : cases) {
    opened.clear();
    EXPECT_EQ(openDefault(address), isOpened) << address;
    EXPECT_EQ(opened, isOpened ? address : "");
  }
}

// Many systems have an "open" that does something else.
TEST(Launch, ProgramsOfTheFileSystemsOwnRootAreNoSystemTools) {
  std::string path;
  const auto replaced = root.replaceWith([&] { return path; });
  EXPECT_EQ(systemTool("env"), "");
  path = "/usr/..";
  EXPECT_EQ(systemTool("env"), "/usr/../usr/bin/env");
}

// The heap's lock may be taken by another thread at the moment of the fork.
TEST(LaunchThreads, ProgramsStartSideBySide) {
  const std::optional<User> user =
      ::geteuid() == 0 ? std::optional(User{1234, 5678, ""}) : std::nullopt;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&, text = std::to_string(i)] {
      for (int round = 0; round < 20; ++round) {
        EXPECT_EQ(outputOf("echo " + text, user), text + "\n");
        EXPECT_TRUE(shell("", {.wait = false, .asUser = user}).started());
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
}

}  // namespace
}  // namespace platform
