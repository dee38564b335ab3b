#include "platform/Volumes.h"

#include <gtest/gtest.h>

#include "tests/support/TemporaryFolder.h"

namespace platform {
namespace {

// Every machine that runs this has a volume at "/proc".
TEST(Volumes, TheNearestMountPointAboveThePathCounts) {
  const test::TemporaryFolder folder;
  std::filesystem::create_symlink("/proc", folder / "link");
  const std::string tooLong = "/proc/" + std::string(300, 'x') + "/y";
  for (const std::string& path :
       {std::string("/proc"), std::string("/proc/self/missing"), tooLong, folder / "link/none"}) {
    const std::optional<Volume> volume = volumeOf(path);
    ASSERT_TRUE(volume) << path;
    EXPECT_EQ(volume->mountPoint, "/proc") << path;
    EXPECT_EQ(volume->name, "proc");
    EXPECT_FALSE(volume->isNetwork);
  }
  ASSERT_TRUE(volumeOf("/processes"));
  EXPECT_EQ(volumeOf("/processes")->name, "/");
}

}  // namespace
}  // namespace platform
