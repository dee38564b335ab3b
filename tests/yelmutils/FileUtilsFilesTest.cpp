#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "platform/Folders.h"
#include "platform/Launch.h"
#include "tests/support/FileSizeLimit.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Stranger.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/WhenMade.h"
#include "yelmutils/FileUtils.h"

namespace YELMUtils {
namespace {

using test::attributesOf;
using test::contentOf;
using test::LogCapture;
using test::TemporaryFolder;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace fs = std::filesystem;

// Everything below the folder, with the files' contents and the links' targets.
std::vector<std::string> treeOf(const std::string& folder) {
  std::vector<std::string> tree;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    std::string line = entry.path().lexically_relative(folder);
    if (entry.is_symlink()) {
      line += " -> " + fs::read_symlink(entry.path()).string();
    } else if (entry.is_regular_file()) {
      line += ": " + contentOf(entry.path());
    }
    tree.push_back(line);
  }
  std::sort(tree.begin(), tree.end());
  return tree;
}

TEST(FileUtilsFiles, CreatesEveryMissingFolder) {
  const TemporaryFolder folder;
  folder.write("file", "");
  fs::create_symlink("nowhere", folder / "dangling");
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

TEST(FileUtilsFiles, ANewFolderMayFollowTheOneAboveIt) {
  const TemporaryFolder folder;
  const mode_t previousMask = ::umask(077);
  // Only root can give the folder away, and only then do the owners differ.
  const uid_t owner = ::geteuid() == 0 ? 1234 : ::geteuid();
  ASSERT_EQ(::chown(folder.path.c_str(), owner, static_cast<gid_t>(-1)), 0);
  fs::create_directory_symlink(".", folder / "link");
  EXPECT_TRUE(FileUtils::CreateDirectoryAtPath(folder / "plain"));
  EXPECT_TRUE(FileUtils::CreateDirectoryAtPath(folder / "above/alike", true));
  EXPECT_TRUE(FileUtils::CreateDirectoryAtPath(folder / "link/linked", true));
  ::umask(previousMask);

  EXPECT_EQ(attributesOf(folder / "plain").st_mode & 0777, 0700u);
  EXPECT_EQ(attributesOf(folder / "above/alike").st_mode & 0777, 0775u);
  // Root makes in a user's folder what he could make himself.
  for (const char* name : {"plain", "above/alike", "linked"}) {
    EXPECT_EQ(attributesOf(folder / name).st_uid, owner) << name;
  }
}

// Whoever owns the folder above can put something else in the place of the new one at any moment.
TEST(FileUtilsFiles, OpensNothingElseThanTheNewFolder) {
  const TemporaryFolder folder;
  const std::string made = folder / "made", secret = folder / "secret";
  const std::function<void()> swaps[] = {
      [&] { fs::create_directory_symlink(secret, made); },
      [&] { fs::rename(secret, made); },
  };
  for (const auto& swap : swaps) {
    fs::create_directory(secret);
    fs::permissions(secret, fs::perms(0700));
    const test::WhenMade atOnce(made, [&] {
      fs::remove(made);
      swap();
    });
    FileUtils::CreateDirectoryAtPath(made, true);
    EXPECT_EQ(fs::status(made).permissions(), fs::perms(0700));
    fs::remove(made);
    fs::remove(secret);
  }
}

TEST(FileUtilsFiles, DeletesFilesAndEmptyFolders) {
  const TemporaryFolder folder;
  folder.write("full/file", "");
  fs::create_directory_symlink("full", folder / "link");
  EXPECT_FALSE(FileUtils::DeleteFileAtPath(folder / "full"));
  EXPECT_FALSE(FileUtils::DeleteFileAtPath(folder / "link/"));
  for (const char* name : {"link", "full/file", "full", "missing", "missing/below"}) {
    EXPECT_TRUE(FileUtils::DeleteFileAtPath(folder / name)) << name;
    EXPECT_FALSE(FileUtils::PathExists(folder / name)) << name;
  }
}

TEST(FileUtilsFiles, DeletesFoldersWithTheirContents) {
  const TemporaryFolder folder;
  LogCapture log;
  folder.write("full/inner/file", "text");
  folder.write("kept/file", "text");
  fs::create_directory_symlink("../kept", folder / "full/link");
  fs::create_directory_symlink("kept", folder / "link");

  EXPECT_FALSE(FileUtils::DeleteDirectoryAtPath(folder / "full", false));
  EXPECT_TRUE(FileUtils::PathExists(folder / "full/inner/file"));
  EXPECT_TRUE(FileUtils::DeleteDirectoryAtPath(folder / "full", true, false, nullptr, true));
  EXPECT_TRUE(FileUtils::DeleteDirectoryAtPath(folder / "link/"));
  EXPECT_FALSE(FileUtils::DeleteDirectoryAtPath(folder / "missing"));
  EXPECT_FALSE(FileUtils::DeleteDirectoryAtPath(""));
  EXPECT_THAT(treeOf(folder.path), ElementsAre("kept", "kept/file: text"));
  EXPECT_THAT(log.texts(), ElementsAre("Failed to remove file. Error: Directory not empty",
                                       "Successfully deleted directory from path: " +
                                           (folder / "full") + ". Recursive: 1",
                                       "Failed to remove file. Error: No such file or directory"));
}

TEST(FileUtilsFiles, AFolderThatHoldsOnlyTheFileBrowsersNotesIsEmpty) {
  const TemporaryFolder folder;
  EXPECT_TRUE(FileUtils::isDirectoryEmpty(folder.path));
  folder.write(".DS_Store", "");
  EXPECT_TRUE(FileUtils::isDirectoryEmpty(folder.path));
  folder.write("file", "");
  EXPECT_FALSE(FileUtils::isDirectoryEmpty(folder.path));
  EXPECT_FALSE(FileUtils::isDirectoryEmpty(folder / "missing"));
  EXPECT_FALSE(FileUtils::isDirectoryEmpty(""));
}

TEST(FileUtilsFiles, ListsAndDeletesByExtension) {
  const TemporaryFolder folder;
  for (const char* name : {"a.txt", ".txt", "a.TXT", "atxt", "sub/.txt", "sub.txt/b.txt"}) {
    folder.write(name, "");
  }
  for (const std::string extension : {"txt", ".txt"}) {
    std::vector<std::string> flat{"first"}, deep;
    EXPECT_TRUE(FileUtils::GetFilePathsWithExtensionAtPath(folder.path, extension, flat, false));
    EXPECT_THAT(flat, ElementsAre("first", folder / "a.txt"));
    EXPECT_TRUE(
        FileUtils::GetFilePathsWithExtensionAtPath(folder.path + "/", extension, deep, true));
    EXPECT_THAT(deep, UnorderedElementsAre(folder / "a.txt", folder / "sub/.txt",
                                           folder / "sub.txt", folder / "sub.txt/b.txt"));
  }
  std::vector<std::string> flat, deep;
  EXPECT_TRUE(FileUtils::GetFilePathsAtPath(folder.path, flat, false));
  EXPECT_THAT(flat, UnorderedElementsAre(folder / "a.txt", folder / ".txt", folder / "a.TXT",
                                         folder / "atxt"));
  EXPECT_TRUE(FileUtils::GetFilePathsAtPath(folder.path, deep, true));
  EXPECT_EQ(deep.size(), 8u);
  EXPECT_TRUE(FileUtils::GetFilePathsAtPath(folder / "missing", deep, true));
  EXPECT_EQ(deep.size(), 8u);

  LogCapture log;
  FileUtils::DeleteFilesWithExtension(folder.path, "txt",
                                      "x" + (folder / "a.txt") + ";" + (folder / "sub.txt/b.txt"));
  EXPECT_THAT(log.texts(),
              UnorderedElementsAre("Excluding File from delete : " + (folder / "a.txt"),
                                   "Excluding File from delete : " + (folder / "sub.txt/b.txt"),
                                   "Excluding File from delete : " + (folder / "sub.txt"),
                                   "Deleted File : " + (folder / "sub/.txt")));
  EXPECT_THAT(treeOf(folder.path), ElementsAre(".txt: ", "a.TXT: ", "a.txt: ", "atxt: ", "sub",
                                               "sub.txt", "sub.txt/b.txt: "));
}

TEST(FileUtilsFiles, CopiesAFileInPlaceOfWhatMayGo) {
  const TemporaryFolder folder;
  const std::string source = folder.write("source", "new");
  folder.write("old", "old");
  folder.write("full/file", "kept");
  fs::create_directory(folder / "empty");
  const struct {
    const char* destination;
    bool overwrite;
    bool copied;
  } cases[] = {
      {"missing/file", false, true}, {"old", false, false},     {"old", true, true},
      {"empty", false, false},       {"empty", true, true},     {"full", true, false},
      {"source", false, false},      {"source/x", true, false},
  };
  for (const auto& [name, overwrite, copied] : cases) {
    const std::string destination = folder / name;
    LogCapture log;
    EXPECT_EQ(FileUtils::CopyFileFromSourceToDestination(source, destination, overwrite), copied)
        << name;
    if (copied) {
      EXPECT_EQ(contentOf(destination), "new");
      EXPECT_THAT(log.texts(), IsEmpty());
    } else if (destination == folder / "full") {
      EXPECT_TRUE(log.has(50, "Unable to delete destination file '" + destination + "'."));
    } else {
      EXPECT_TRUE(log.has(
          50, "Error Failed to copy src file '" + source + "' to dst file '" + destination + "'."));
    }
  }
  EXPECT_THAT(treeOf(folder.path), ElementsAre("empty: new", "full", "full/file: kept", "missing",
                                               "missing/file: new", "old: new", "source: new"));
}

TEST(FileUtilsFiles, ACopyThatFailsLosesNothing) {
  const TemporaryFolder folder;
  const std::string source = folder.write("source", std::string(5000, 'x'));
  const std::string old = folder.write("old", "old");
  fs::create_symlink("source", folder / "link");
  EXPECT_TRUE(FileUtils::CopyFileFromSourceToDestination(source, source, true));
  EXPECT_TRUE(FileUtils::CopyFileFromSourceToDestination(folder / "link", source, true));
  EXPECT_EQ(contentOf(source).size(), 5000u);

  EXPECT_FALSE(FileUtils::CopyFileFromSourceToDestination(folder / "missing", old, true));
  folder.write("tree/a/small", "text");
  folder.write("tree/b/big", std::string(5000, 'x'));
  {
    const test::FileSizeLimit limit(3000);
    EXPECT_FALSE(FileUtils::CopyFileFromSourceToDestination(source, old, true));
    EXPECT_FALSE(FileUtils::CopyFileFromSourceToDestination(folder / "tree", folder / "new", true));
  }
  EXPECT_EQ(contentOf(old), "old");
  EXPECT_FALSE(FileUtils::PathExists(folder / "new")) << "half a folder is left";
}

TEST(FileUtilsFiles, CopiesFolders) {
  const TemporaryFolder folder;
  const std::string source = folder / "source";
  folder.write("source/a/file", "text");
  fs::create_directory(source + "/empty");
  fs::create_symlink("a/file", source + "/link");
  fs::permissions(source + "/a", fs::perms::owner_read | fs::perms::owner_exec);
  const auto copyTo = [&](const std::string& name) {
    return FileUtils::CopyFileFromSourceToDestination(source, folder / name, true);
  };
  EXPECT_TRUE(copyTo("x/copy"));
  EXPECT_EQ(treeOf(folder / "x/copy"), treeOf(source));
  EXPECT_EQ(attributesOf(folder / "x/copy/a").st_mode & 0777, 0700u);
  EXPECT_FALSE(copyTo("x/copy")) << "a folder in the way stays";
  EXPECT_FALSE(copyTo("source/inner")) << "a folder can't hold its own copy";
  EXPECT_THAT(treeOf(source), ElementsAre("a", "a/file: text", "empty", "link -> a/file"));
  fs::permissions(source + "/a", fs::perms::owner_all);  // else only root could remove it
}

TEST(FileUtilsFiles, CopiesIntoAFolderUnderTheSameName) {
  const TemporaryFolder folder;
  const std::string source = folder.write("file", "text");
  EXPECT_TRUE(FileUtils::CopyFileToDirectory(source, folder / "new", false));
  EXPECT_EQ(contentOf(folder / "new/file"), "text");
  for (const std::string& path : {std::string("file"), folder / "new/", std::string()}) {
    EXPECT_FALSE(FileUtils::CopyFileToDirectory(path, folder / "other", false)) << path;
  }
  EXPECT_FALSE(FileUtils::PathExists(folder / "other"));
}

TEST(FileUtilsFiles, MergesFoldersWithOrWithoutTheSystemsTool) {
  const TemporaryFolder folder;
  auto root = platform::root.replaceWith([&] { return folder / "root"; });
  folder.write("source/a/new", "1");
  folder.write("source/a/both", "1");
  fs::create_symlink("a", folder / "source/link");
  folder.write("target/a/both", "2");
  folder.write("target/a/old", "2");
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(FileUtils::utilCopySrcFolderToDstFolder(folder / "source", folder / "target"));
    EXPECT_THAT(treeOf(folder / "target"),
                ElementsAre("a", "a/both: 1", "a/new: 1", "a/old: 2", "link -> a"));
  }
  EXPECT_FALSE(FileUtils::utilCopySrcFolderToDstFolder(folder / "source/a/new", folder / "x"));

  folder.write("root/usr/bin/ditto", "");
  std::vector<std::string> arguments;
  platform::RunResult result;
  auto run = platform::run.replaceWith(
      [&](const std::string&, const std::vector<std::string>& given, const platform::RunOptions&) {
        arguments = given;
        return result;
      });
  EXPECT_TRUE(FileUtils::utilCopySrcFolderToDstFolder(folder / "source", "/x"));
  EXPECT_THAT(arguments, ElementsAre("--noqtn", folder / "source", "/x"));
  result.exitStatus = 1;
  EXPECT_FALSE(FileUtils::utilCopySrcFolderToDstFolder(folder / "source", "/x"));
}

TEST(FileUtilsFiles, RenamesOrSaysWhyNot) {
  const TemporaryFolder folder;
  LogCapture log;
  std::multimap<std::string, std::string> processes{{"1", "a"}};
  folder.write("a/file", "text");
  EXPECT_TRUE(FileUtils::RenamePathToPath(folder / "a", folder / "b"));
  EXPECT_FALSE(FileUtils::RenamePathToPath(folder / "a", folder / "c", processes));
  EXPECT_EQ(processes.size(), 1u);
  EXPECT_THAT(treeOf(folder.path), ElementsAre("b", "b/file: text"));
  EXPECT_TRUE(log.has(50,
                      "Failed to rename Error code (2:No such file or directory) the directory "
                      "from " +
                          (folder / "a") + " to " + (folder / "c") + "."));
}

TEST(FileUtilsFiles, ReadsTextInEitherEncoding) {
  const TemporaryFolder folder;
  const std::string expected = "a\u00FC\U0001F600";
  const struct {
    const char* encoding;
    std::string bytes;
    bool isText;
  } cases[] = {
      {"UTF-8", expected, true},
      {"UTF-16, big end first", {"\xFE\xFF\0a\0\xFC\xD8\x3D\xDE\x00", 10}, true},
      {"UTF-16, little end first",
       {"\xFF\xFE"
        "a\0\xFC\0\x3D\xD8\x00\xDE",
        10},
       true},
      {"half a character",
       "\xFF\xFE"
       "a",
       false},
      {"half a pair", {"\xFF\xFE\x3D\xD8", 4}, false},
  };
  for (const auto& [encoding, bytes, isText] : cases) {
    std::string text = "unchanged";
    EXPECT_EQ(FileUtils::LoadContentOfFileAtPath(folder.write("file", bytes), text), isText)
        << encoding;
    EXPECT_EQ(text, isText ? expected : "unchanged") << encoding;
  }
  std::string text = "old";
  EXPECT_FALSE(FileUtils::LoadContentOfFileAtPath(folder / "missing", text));
  EXPECT_EQ(text, "old");
  EXPECT_TRUE(FileUtils::LoadContentOfFileAtPath(folder.write("file", ""), text));
  EXPECT_EQ(text, "");
}

TEST(FileUtilsFiles, ReadsAndWritesBytes) {
  const TemporaryFolder folder;
  const std::string file = folder / "file";
  EXPECT_TRUE(FileUtils::CreateFileWithContentAtPath(file, std::string("\0\xFF\n", 3)));
  std::vector<char> bytes{'x'};
  EXPECT_TRUE(FileUtils::LoadContentOfFileAtPath(file, bytes));
  EXPECT_THAT(bytes, ElementsAre('\0', '\xFF', '\n'));
  EXPECT_TRUE(FileUtils::LoadContentOfFileAtPath(file, 2, bytes));
  EXPECT_THAT(bytes, ElementsAre('\0', '\xFF'));
  unsigned long long size = 7;
  EXPECT_TRUE(FileUtils::GetFileSize(file, size));
  EXPECT_EQ(size, 3u);

  EXPECT_FALSE(FileUtils::CreateFileWithContentAtPath("", "text"));
  EXPECT_FALSE(FileUtils::CreateFileWithContentAtPath(folder / "missing/file", "text"));
  EXPECT_FALSE(FileUtils::LoadContentOfFileAtPath(folder / "missing", bytes));
  EXPECT_THAT(bytes, IsEmpty());
  EXPECT_FALSE(FileUtils::GetFileSize(folder / "missing", size));
  EXPECT_EQ(size, 0u);
}

TEST(FileUtilsFiles, ShowsOnlyFoldersThatExist) {
  const TemporaryFolder folder;
  const std::string file = folder.write("file", "");
  LogCapture log;
  std::vector<std::string> opened;
  auto openDefault = platform::openDefault.replaceWith([&](const std::string& address) {
    opened.push_back(address);
    return true;
  });
  for (const auto operation : {&FileUtils::HideDirectoryAtPath, &FileUtils::UnHideDirectoryAtPath,
                               &FileUtils::OpenDirectoryAtPath}) {
    EXPECT_TRUE(operation(folder.path, nullptr));
    EXPECT_FALSE(operation(file, nullptr));
    EXPECT_EQ(log.lines().back().level, 40);
    EXPECT_EQ(log.lines().back().text, "Directory to open not present at location '" + file + "'");
  }
  EXPECT_THAT(opened, ElementsAre(folder.path));
  EXPECT_EQ(log.lines().size(), 3u);
}

}  // namespace
}  // namespace YELMUtils
