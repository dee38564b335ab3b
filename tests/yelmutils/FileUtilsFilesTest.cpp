#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "tests/support/TemporaryFolder.h"
#include "yelmutils/FileUtils.h"

namespace YELMUtils {
namespace {

using test::TemporaryFolder;

TEST(FileUtilsFiles, CreatesEveryMissingFolder) {
  const TemporaryFolder folder;
  folder.write("file", "");
  ASSERT_EQ(::symlink("nowhere", (folder / "dangling").c_str()), 0);
  const struct {
    std::string path;
    bool created;
  } cases[] = {
      {folder.path, true},          {folder / "a/b/c", true},
      {folder / "a/b/d/", true},    {folder / "new/../x", true},
      {folder / "file", false},     {folder / "file/below", false},
      {folder / "dangling", false}, {"", false},
  };
  for (const auto& [path, created] : cases) {
    EXPECT_EQ(FileUtils::CreateDirectoryAtPath(path), created) << path;
    bool isDirectory = !created;
    FileUtils::PathExists(path, isDirectory);
    EXPECT_EQ(isDirectory, created) << path;
  }
  std::string endless = folder.path;
  for (int i = 0; i < 1000000; ++i) endless += "/a";
  EXPECT_FALSE(FileUtils::CreateDirectoryAtPath(endless));
}

TEST(FileUtilsFiles, DeletesFilesAndEmptyFolders) {
  const TemporaryFolder folder;
  folder.write("full/file", "");
  EXPECT_FALSE(FileUtils::DeleteFileAtPath(folder / "full"));
  for (const char* name : {"full/file", "full", "missing", "missing/below"}) {
    EXPECT_TRUE(FileUtils::DeleteFileAtPath(folder / name)) << name;
    EXPECT_FALSE(FileUtils::PathExists(folder / name)) << name;
  }
}

}  // namespace
}  // namespace YELMUtils
