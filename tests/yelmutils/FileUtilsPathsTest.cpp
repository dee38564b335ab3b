#include <gtest/gtest.h>

#include "platform/Users.h"
#include "platform/Volumes.h"
#include "tests/support/Machine.h"
#include "yelmutils/FileUtils.h"

namespace YELMUtils {
namespace {

struct Change {
  const char* before;
  bool result;
  const char* after;
};

template <typename Function, std::size_t size>
void expectChanges(Function change, const Change (&cases)[size]) {
  for (const auto& [before, result, after] : cases) {
    std::string path = before;
    EXPECT_EQ(change(path), result) << before;
    EXPECT_EQ(path, after) << before;
  }
}

// Another user sits at the machine than the one this process runs as.
class WellKnownFoldersTest : public testing::Test {
 protected:
  WellKnownFoldersTest() { ::setenv("HOME", realHome.path.c_str(), 1); }

  test::Machine machine;
  const test::TemporaryFolder realHome;
  const platform::User visitor{::getuid(), ::getgid(), "visitor"};
  const decltype(platform::consoleUser)::Replacement console =
      platform::consoleUser.replaceWith([this] { return visitor; });
  const std::string ownHome = platform::homeOf(platform::userOf(::geteuid()));
};

TEST_F(WellKnownFoldersTest, LieBelowTheRootAndAreMade) {
  const std::string support = machine / "Library/Application Support";
  const std::string utilities = machine / "Applications/Utilities";
  const std::string shared = machine / "Users/Shared";
  const std::string userSupport = machine / "Users/visitor/Library/Application Support";
  const struct {
    int type;
    std::string folder;
    std::string below = "";
  } cases[] = {
      {0, machine / "Applications"},
      {2, support},
      {3, support},
      {9, ownHome},
      {10, machine / "Users/visitor/Documents"},
      {12, userSupport},
      {13, shared},
      {18, support, "/Velto"},
      {19, userSupport, "/Velto"},
      {20, shared, "/Velto"},
      {21, support, "/Velto/YELM"},
      {22, userSupport, "/Velto/YELM"},
      {23, shared, "/Velto/YELM"},
      {24, utilities, "/Velto Application Manager/"},
      {25, support, "/Velto/YELM/ZelApp"},
      {26, userSupport, "/Velto/YELM/ZelApp"},
      {27, support, "/Velto/VeltoApplicationManager/RUVRefs"},
      {28, support, "/Velto/VDCRefs"},
      {29, support, "/Velto/Velto Desktop Common"},
      {30, utilities, "/Velto Lumora/"},
      {31, machine / "Library/Preferences"},
      {32, ownHome + "/Library/Logs"},
  };
  for (const auto& [type, folder, below] : cases) {
    std::filesystem::remove_all(machine.path);
    std::string path;
    EXPECT_TRUE(FileUtils::GetDirectoryPath(FileUtils::PathType(type), path)) << type;
    EXPECT_EQ(path, folder + below) << type;
    EXPECT_TRUE(std::filesystem::is_directory(folder)) << type;
    EXPECT_TRUE(std::filesystem::is_empty(folder)) << type;
  }
  EXPECT_TRUE(std::filesystem::is_empty(realHome.path));
}

TEST_F(WellKnownFoldersTest, WithoutFolderTheOutputStays) {
  std::string path = "unchanged";
  for (const int type : {1, 4, 5, 6, 7, 8, 11, 14, 33}) {
    EXPECT_FALSE(FileUtils::GetDirectoryPath(FileUtils::PathType(type), path)) << type;
  }
  ::setenv("PANEL_PLATFORM_ROOT", machine.write("file", "in the way").c_str(), 1);
  for (const int type : {0, 9, 10, 12, 18, 22, 24, 32}) {
    EXPECT_FALSE(FileUtils::GetDirectoryPath(FileUtils::PathType(type), path)) << type;
  }
  EXPECT_EQ(path, "unchanged");
}

TEST_F(WellKnownFoldersTest, OtherUsersCannotReadTheLogs) {
  using std::filesystem::perms;
  std::string path;
  ASSERT_TRUE(FileUtils::GetDirectoryPath(FileUtils::Logs, path));
  for (const std::string& folder : {path, ownHome + "/Library"}) {
    EXPECT_EQ(std::filesystem::status(folder).permissions(), perms::owner_all) << folder;
  }
}

TEST(FileUtilsPaths, FoldersOutsideTheRoot) {
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  std::string temporary, bundle, folder;
  EXPECT_TRUE(FileUtils::GetDirectoryPath(FileUtils::Temporary, temporary));
  EXPECT_TRUE(FileUtils::GetDirectoryPath(FileUtils::OwnBundle, bundle));
  EXPECT_TRUE(FileUtils::GetDirectoryPath(FileUtils::OwnBundleFolder, folder));
  EXPECT_EQ(temporary, "/tmp");
  EXPECT_EQ(bundle, program);
  EXPECT_EQ(folder + "/" + std::filesystem::path(program).filename().string(), program);
}

TEST(FileUtilsPaths, RemovesSeparatorsAtTheEnd) {
  expectChanges(FileUtils::RemoveSeparatorAtEnd,
                {{"/a/b//", true, "/a/b"}, {"/a", true, "/a"}, {"/", true, ""}, {"", false, ""}});
}

TEST(FileUtilsPaths, FindsTheParent) {
  expectChanges(FileUtils::GetParentDirectory, {{"a/b", true, "a"},
                                                {"/a/b/", true, "/a"},
                                                {"/a", true, "/"},
                                                {"/", true, "/"},
                                                {"a", true, "."},
                                                {"", false, ""}});
}

TEST(FileUtilsPaths, TidiesPaths) {
  const test::Machine machine;
  const std::string home = platform::homeOf(platform::userOf(::geteuid()));
  expectChanges(FileUtils::ConvertPathToOSPath, {{"\\a\\.\\b\\", true, "/a/b"},
                                                 {"//a///b/../c/.", true, "/a/c"},
                                                 {"/../a", true, "/a"},
                                                 {"/", true, "/"},
                                                 {"a/../b/", true, "a/../b"},
                                                 {"", true, ""},
                                                 {"~", true, home.c_str()},
                                                 {"~\\", true, home.c_str()},
                                                 {"/a/~", true, "/a/~"},
                                                 {"~a", true, "~a"}});
}

TEST(FileUtilsPaths, AppendsWithOneSlash) {
  const struct {
    const char* base;
    const char* part;
    const char* joined;
  } cases[] = {
      {"/a", "//b", "/a/b"}, {"/a/", "b", "/a/b"}, {"/a/", "//", "/a/"},
      {"/a", "/", "/a/"},    {"", "b", ""},        {"/a", "", "/a"},
  };
  for (const auto& [base, part, joined] : cases) {
    std::string path = base;
    EXPECT_EQ(FileUtils::AppendPath(path, part), *base && *part) << base << " " << part;
    EXPECT_EQ(path, joined);
  }
}

TEST(FileUtilsPaths, CutsNamesAndExtensions) {
  std::string name = "unchanged";
  EXPECT_TRUE(FileUtils::GetFileNameFromPath("name.txt", name));
  EXPECT_EQ(name, "unchanged");
  EXPECT_TRUE(FileUtils::GetFileNameFromPath("/x/name.txt", name));
  EXPECT_EQ(name, "name.txt");
  EXPECT_TRUE(FileUtils::GetFileNameFromPath("/x/y/", name));
  EXPECT_EQ(name, "");

  EXPECT_EQ(FileUtils::RenameExtension("/a/b.c.png", ".txt"), "/a/b.c.txt");
  EXPECT_EQ(FileUtils::RenameExtension("/a.b/c", ".txt"), "/a.txt");
  EXPECT_EQ(FileUtils::RenameExtension("/a/b", ".txt"), "/a/b.txt");
}

TEST(FileUtilsPaths, FindsTheRelativePath) {
  const struct {
    const char* base;
    const char* path;
    const char* relative;
  } cases[] = {
      {"/Applications", "/applications//Foo.app/Contents", "Foo.app/Contents"},
      {"/Applications/", "\\Applications\\Foo", "Foo"},
      {"/Applications", "/Applications", ""},
      {"/Applications", "/Applications/", ""},
      {"/Applications", "/Library/Fonts/x", ""},
      {"/App", "/Applications/x", "lications/x"},
      {"/ab", "/a////", ""},
  };
  for (const auto& [base, path, relative] : cases) {
    EXPECT_EQ(FileUtils::GetRelativePath(base, path), relative) << base << " " << path;
  }
}

TEST(FileUtilsPaths, ResolvesLinks) {
  const test::TemporaryFolder folder;
  const std::string file = folder.write("real/file", "");
  std::filesystem::create_symlink("real", folder / "link");
  std::string path;
  EXPECT_TRUE(FileUtils::getAbsoluteFilePath(folder / "real/../link/./file", path));
  EXPECT_EQ(path, std::filesystem::canonical(file));
  EXPECT_FALSE(FileUtils::getAbsoluteFilePath(folder / "link/none", path));
  EXPECT_EQ(path, folder / "link/none");
}

TEST(FileUtilsPaths, AsksForTheVolume) {
  std::optional<platform::Volume> volume = platform::Volume{"Backup", "/mnt/Backup", true};
  const auto replaced = platform::volumeOf.replaceWith([&](const std::string&) { return volume; });
  std::string name = "unchanged";
  EXPECT_FALSE(FileUtils::GetVolumeNameOfPath("", name));
  EXPECT_FALSE(FileUtils::GetVolumeNameOfPath("tmp", name));
  EXPECT_EQ(name, "unchanged");
  EXPECT_TRUE(FileUtils::GetVolumeNameOfPath("/missing", name));
  EXPECT_EQ(name, "Backup");
  EXPECT_TRUE(FileUtils::isPathANetworkDrive("/tmp"));
  EXPECT_FALSE(FileUtils::isPathANetworkDrive("/missing"));
  EXPECT_FALSE(FileUtils::isPathANetworkDrive(""));

  volume.reset();
  EXPECT_FALSE(FileUtils::GetVolumeNameOfPath("/tmp", name));
  EXPECT_FALSE(FileUtils::isPathANetworkDrive("/tmp"));
}

}  // namespace
}  // namespace YELMUtils
