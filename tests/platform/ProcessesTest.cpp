#include "platform/Processes.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/Descriptor.h"
#include "tests/support/FakeProgram.h"
#include "tests/support/TemporaryFolder.h"

namespace platform {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Pair;

auto is(const test::FakeProgram& program, uid_t user) {
  return AllOf(Field(&Process::id, program.id), Field(&Process::path, program.path),
               Field(&Process::user, user));
}

TEST(Processes, AnUpdatedProgramIsStillFoundWhileItsOldFileRuns) {
  const test::TemporaryFolder folder;
  const test::FakeProgram program(folder / "AlphaInstallerHelper");
  std::filesystem::rename(folder.write("new", "newer"), program.path);
  EXPECT_THAT(processTable(), Contains(AllOf(is(program, ::geteuid()),
                                             Field(&Process::shortName, "AlphaInstallerH"))));
}

TEST(Processes, TheUserIsTheOneWhoseRightsTheProcessHas) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can become somebody else";
  EXPECT_EXIT(
      {
        constexpr uid_t kOther = 65534;
        const bool isOther = ::seteuid(kOther) == 0;
        const std::vector<Process> table = processTable();
        const bool isListed = std::any_of(table.begin(), table.end(), [](const Process& process) {
          return process.id == ::getpid() && process.user == kOther;
        });
        ::_exit(isOther && isListed ? 0 : 1);
      },
      testing::ExitedWithCode(0), "");
}

TEST(Processes, FilesInUse) {
  const test::TemporaryFolder folder;
  const test::FakeProgram program(folder / "Alpha.app/Contents/MacOS/Alpha");
  const Descriptor open(::open(folder.write("Alpha.app/data", "1").c_str(), O_RDONLY));
  const Descriptor twice(::open((folder / "Alpha.app/data").c_str(), O_RDONLY));
  const Descriptor deleted(::open(folder.write("Alpha.app/old", "1").c_str(), O_RDONLY));
  std::filesystem::remove(folder / "Alpha.app/old");
  const Descriptor subfolder(::open((folder / "Alpha.app/Contents").c_str(), O_RDONLY));
  const Descriptor beside(::open(folder.write("Alpha.apple", "1").c_str(), O_RDONLY));
  std::filesystem::create_symlink("Alpha.app", folder / "link");

  const auto self = Field(&Process::id, ::getpid());
  for (const std::string& path : {folder / "Alpha.app", folder / "link"}) {
    const auto uses = ElementsAre(Pair(path + "/Contents/MacOS/Alpha", is(program, ::geteuid())),
                                  Pair(path + "/data", self));
    EXPECT_THAT(processesUsing(path), uses);
    EXPECT_THAT(processesUsing(path + "/"), uses);
  }
  EXPECT_THAT(processesUsing(folder / "Alpha.app/data"),
              ElementsAre(Pair(folder / "Alpha.app/data", self)));
  EXPECT_THAT(processesUsing(folder / "Alpha.app/old"), IsEmpty());
}

}  // namespace
}  // namespace platform
