#include "yelmutils/ProcessUtils.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <limits>

#include "platform/Clock.h"
#include "platform/Folders.h"
#include "platform/Launch.h"
#include "platform/Processes.h"
#include "tests/support/FakeProgram.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"

namespace YELMUtils {
namespace {

using platform::User;
using test::FakeProgram;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

constexpr uid_t kNobody = 65534;
constexpr char kAlpha[] =
    "<plist><dict><key>CFBundleExecutable</key><string>alpha</string>"
    "<key>CFBundleName</key><string>Alpha One</string></dict></plist>";

class LaunchProcessTest : public testing::Test {
 protected:
  bool launch(const std::string& path, const std::vector<std::string>& args, bool bringToFront) {
    return ProcessUtils::LaunchProcess(path, args, errorCode, true, exitStatus, bringToFront);
  }
  bool launchDeElevated(const std::string& script) {
    return ProcessUtils::LaunchProcessDeElevated("/bin/sh", {"-c", script}, errorCode, true,
                                                 exitStatus, false);
  }

  const test::TemporaryFolder folder;
  test::LogCapture log;
  unsigned long errorCode = 7;
  unsigned long exitStatus = 7;
};

TEST_F(LaunchProcessTest, WaitsForTheExitStatus) {
  EXPECT_TRUE(launch("/bin/sh", {"-c", "exit 3"}, false));
  EXPECT_EQ(exitStatus, 3u);
  EXPECT_EQ(errorCode, 7u);
  EXPECT_THAT(log.texts(),
              ElementsAre("Launch Process at path /bin/sh", "Launch Process With Arg 0 : -c",
                          "Launch Process With Arg 1 : exit 3", "Launch Process With Task "));
}

TEST_F(LaunchProcessTest, AMissingPathFailsSilently) {
  EXPECT_FALSE(launch("", {}, false));
  EXPECT_FALSE(launch(folder / "missing", {}, true));
  EXPECT_THAT(log.texts(), IsEmpty());
  EXPECT_FALSE(launch(folder.write("text", ""), {}, false));
  EXPECT_EQ(exitStatus, 7u);
}

TEST_F(LaunchProcessTest, ABundleComesToTheFrontAndIsNotWaitedFor) {
  folder.write("Alpha.app/Contents/Info.plist", kAlpha);
  EXPECT_FALSE(launch(folder / "Alpha.app", {}, true)) << "there is no program in it";
  std::filesystem::create_directory(folder / "Alpha.app/Contents/MacOS");
  std::filesystem::copy_file("/bin/touch", folder / "Alpha.app/Contents/MacOS/alpha");
  EXPECT_TRUE(launch(folder / "Alpha.app", {folder / "started"}, true));
  EXPECT_EQ(exitStatus, 7u);
  while (!std::filesystem::exists(folder / "started")) platform::sleepMs(1);
}

TEST_F(LaunchProcessTest, DeElevatedTheProgramBelongsToTheConsoleUser) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root has rights to give up";
  const auto console = platform::consoleUser.replaceWith([] {
    return User{kNobody, kNobody, "nobody"};
  });
  std::filesystem::permissions(folder.path, std::filesystem::perms::all);
  EXPECT_TRUE(launchDeElevated("grep Uid /proc/self/status >" + (folder / "ids")));
  EXPECT_EQ(exitStatus, 0u);
  EXPECT_EQ(test::contentOf(folder / "ids"), "Uid:\t65534\t65534\t65534\t65534\n");
  EXPECT_EQ(::geteuid(), 0u);
}

TEST_F(LaunchProcessTest, WithoutAChangeOfUserOnlyRootRefusesToLaunch) {
  constexpr gid_t kNoGroup = -1;
  const auto console = platform::consoleUser.replaceWith([] {
    return User{kNobody, kNoGroup, ""};
  });
  const std::string warning = "Can not change the effective user ID of process.";
  if (::geteuid() == 0) {
    EXPECT_FALSE(launchDeElevated("exit 3"));
    EXPECT_TRUE(log.has(40, warning));
    EXPECT_EQ(exitStatus, 7u);
  }
  const auto self = platform::effectiveUserId.replaceWith([] { return 1234; });
  test::LogCapture log;
  EXPECT_TRUE(launchDeElevated("exit 3"));
  EXPECT_TRUE(log.has(40, warning));
  EXPECT_EQ(exitStatus, 3u);
}

TEST_F(LaunchProcessTest, WithNobodyLoggedInNothingIsLaunchedDeElevated) {
  const auto console = platform::consoleUser.replaceWith([] { return std::nullopt; });
  EXPECT_FALSE(launchDeElevated("exit 3"));
  EXPECT_EQ(exitStatus, 7u);
}

TEST_F(LaunchProcessTest, ApplicationsStartThroughTheOpenToolWhenThereIsOne) {
  std::vector<std::string> started;
  const auto record = [&](const std::string& program, const std::vector<std::string>& arguments) {
    started = arguments;
    started.insert(started.begin(), program);
    return platform::RunResult();
  };
  const auto root = platform::root.replaceWith([&] { return folder.path; });
  const auto run = platform::run.replaceWith(
      [&](auto& program, auto& arguments, auto&) { return record(program, arguments); });
  const auto open = platform::openApplication.replaceWith(
      [&](auto& path, auto& arguments, auto&) { return record(path, arguments); });

  EXPECT_TRUE(ProcessUtils::LaunchAppViaOpen("/Alpha.app", {"file"}));
  EXPECT_THAT(started, ElementsAre("/Alpha.app", "file"));
  const std::string tool = folder.write("usr/bin/open", "");
  EXPECT_TRUE(ProcessUtils::LaunchAppViaOpen("/Alpha.app", {}));
  EXPECT_THAT(started, ElementsAre(tool, "-a", "/Alpha.app"));
  EXPECT_THAT(
      log.texts(),
      ElementsAre("Launching App using command -  /usr/bin/open ", " -a", " /Alpha.app", " file",
                  "Launching App using command -  /usr/bin/open ", " -a", " /Alpha.app"));
}

TEST(ProcessUtils, ListsApplicationsByTheNameOfTheirBundle) {
  const test::TemporaryFolder folder;
  folder.write("Alpha.app/Contents/Info.plist", kAlpha);
  const FakeProgram application(folder / "Alpha.app/Contents/MacOS/alpha");
  const FakeProgram helper(folder / "Alpha.app/Contents/MacOS/AlphaInstallerHelper");

  std::vector<ProcessUtils::ProcessInfo> processes(1);
  EXPECT_TRUE(ProcessUtils::GetRunningProcesses(processes));
  std::map<std::string, std::string> friendlyNames;
  for (const ProcessUtils::ProcessInfo& process : processes) {
    if (process.processPath.starts_with(folder.path)) {
      friendlyNames[process.executableName] = process.friendlyName;
    }
  }
  EXPECT_THAT(friendlyNames, ElementsAre(Pair("AlphaInstallerHelper", "AlphaInstallerHelper"),
                                         Pair("alpha", "Alpha One")));
}

TEST(ProcessUtils, CountsByNamePatternBundlePathAndUser) {
  constexpr uid_t kUnknown = 4000000000;
  const auto table = platform::processTable.replaceWith([] {
    return std::vector<platform::Process>{
        {1, 0, "/Applications/Alpha.app/Contents/MacOS/Alpha", "Alpha"},
        {2, kNobody, "/Applications/Alpha.app/Contents/MacOS/Helper", "Helper"},
        {3, kUnknown, "/opt/alpha", "alpha"},
        {4, 0, "/opt/alphabet", "alphabet"},
    };
  });
  const struct {
    const char* name;
    const char* prefix;
    bool isPattern;
    const char* user;
    int count;
  } cases[] = {
      {"ALPHA", "", false, "", 2},
      {"Alpha.app", "", false, "", 2},
      {"alpha.app", "", false, "", 0},
      {"Alpha.app", "", false, "nobody", 1},
      {"alpha", "", false, "root", 1},
      {"alpha", "/opt/", false, "", 1},
      {"^ALPHA", "", true, "", 3},
      {"a$", "", true, "", 2},
      {"Applications", "", true, "", 0},
      {"(", "", true, "", 0},
      {"", "", false, "", 0},
  };
  for (const auto& [name, prefix, isPattern, user, count] : cases) {
    EXPECT_EQ(ProcessUtils::GetProcessInstancesCountForGivenPath(name, prefix, isPattern, user),
              count)
        << name << " " << prefix << " " << user;
  }

  // A user without an entry has no name, and must not be taken for everybody.
  if (::geteuid() != 0) return;
  EXPECT_EXIT(
      {
        const bool isOther = ::setresuid(kUnknown, kUnknown, kUnknown) == 0;
        ::_exit(isOther ? ProcessUtils::GetUserProcessInstancesCount("alpha", false) : 9);
      },
      testing::ExitedWithCode(0), "");
}

// The process table holds the test's own programs only. Else a fault in the code under test could
// kill everything on the machine.
class SignalTest : public testing::Test {
 protected:
  // A killed process stays in the table for a moment.
  static void waitForEndOf(const FakeProgram& program) {
    while (program.isRunning()) platform::sleepMs(1);
  }

  const test::TemporaryFolder folder;
  const std::string one = folder / "one";
  const std::string two = folder / "two";
  const FakeProgram first{one + "/Alpha"}, helper{one + "/Helper"}, second{two + "/Alpha"};
  std::vector<platform::Process> table{first.process(), helper.process(), second.process()};
  const platform::Replaceable<std::vector<platform::Process>()>::Replacement ownTable =
      platform::processTable.replaceWith([this] { return table; });
  std::string failedName = "unchanged";
};

TEST_F(SignalTest, OnlyWhatMatchesIsSignalled) {
  const auto kill = [&](const char* name, const std::string& prefix, bool byPath,
                        const std::string& user) {
    return ProcessUtils::KillAllProcessInstancesEx(name, failedName, prefix, byPath, user);
  };
  std::string self;
  EXPECT_EQ(ProcessUtils::GetProcessUserName(self), 0);

  EXPECT_EQ(kill("alpha", folder.path, false, ""), 0);
  EXPECT_EQ(kill("Alpha", folder.path, false, "somebody else"), 0);
  EXPECT_EQ(kill("Alpha", "", true, ""), 0);
  EXPECT_TRUE(first.isRunning() && helper.isRunning() && second.isRunning());

  EXPECT_EQ(kill("Alpha", one, false, ""), 1);
  waitForEndOf(first);
  EXPECT_TRUE(helper.isRunning() && second.isRunning());

  // One that has ended since the table was read is no failure. No process ever has this id.
  table[0].id = std::numeric_limits<pid_t>::max();
  EXPECT_EQ(kill("no matter", one, true, self), 2);
  waitForEndOf(helper);
  EXPECT_TRUE(second.isRunning());

  ProcessUtils::QuitAllProcessInstances("Alpha", two, false, "");
  waitForEndOf(second);
  EXPECT_EQ(failedName, "unchanged");

  table.clear();
  EXPECT_EQ(kill("Alpha", "", false, ""), -1) << "this process at least has an entry";
}

TEST_F(SignalTest, OneThatRefusesIsReportedAndDoesNotSpareTheRest) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can start a program as somebody else";
  std::filesystem::permissions(folder.path, std::filesystem::perms::all);
  const FakeProgram own(folder / "own", User{kNobody, kNobody, ""});
  table = {helper.process(), own.process()};
  EXPECT_EXIT(
      {
        const bool isOther = ::setresuid(kNobody, kNobody, kNobody) == 0;
        const int result =
            ProcessUtils::KillAllProcessInstancesEx("", failedName, folder.path, true, "");
        ::_exit(isOther && result == -1 && failedName == "Helper" ? 0 : 1);
      },
      testing::ExitedWithCode(0), "");
  waitForEndOf(own);
  EXPECT_TRUE(helper.isRunning());
}

TEST(ProcessUtils, TheFirstFileInUseIsEnoughWhenAsked) {
  const auto uses = platform::processesUsing.replaceWith([](const std::string& path) {
    const platform::Process one{1, 0, "/one", "one"}, two{2, 0, "/two", "two"};
    return std::multimap<std::string, platform::Process>{
        {path + "/a", one}, {path + "/a", two}, {path + "/b", one}};
  });
  std::multimap<std::string, std::string> all, first;
  EXPECT_TRUE(ProcessUtils::GetPathOfProcessesUsingFilesAtPath("/x", all, false));
  EXPECT_TRUE(ProcessUtils::GetPathOfProcessesUsingFilesAtPath("/x", first, true));
  EXPECT_THAT(all, ElementsAre(Pair("/x/a", "/one"), Pair("/x/a", "/two"), Pair("/x/b", "/one")));
  EXPECT_THAT(first, ElementsAre(Pair("/x/a", "/one"), Pair("/x/a", "/two")));
}

}  // namespace
}  // namespace YELMUtils
