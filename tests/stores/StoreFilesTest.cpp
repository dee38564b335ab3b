#include "stores/StoreFiles.h"

#include <sys/stat.h>
#include <unistd.h>

#include "platform/Folders.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/FileSizeLimit.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class StoreFilesTest : public test::StoresFixture {
 protected:
  static int modeOf(const std::string& path) {
    struct stat attributes = {};
    ::lstat(path.c_str(), &attributes);
    return attributes.st_mode & 07777;
  }
  // What is in the folder, hidden files too.
  Rows namesIn(const std::string& folder) {
    Rows names;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      names.push_back(entry.path().filename());
    }
    return names;
  }
};

// --- Folders and paths ---

TEST_F(StoreFilesTest, KnowsTheMachinesFolders) {
  std::string root;
  EXPECT_TRUE(capsiDbPath(root));
  EXPECT_EQ(root, machine / "Library/Application Support/Velto");
  EXPECT_FALSE(capsiPathExists(root)) << "only the folder above it is always there";
  EXPECT_EQ(capsiGetFolder(0), machine / "Applications");
  EXPECT_EQ(capsiGetFolder(1), root);
  EXPECT_EQ(capsiGetFolder(2), machine / "Applications/Utilities");
  EXPECT_EQ(capsiGetFolder(3), "");

  const auto none = platform::localFolder.replaceWith([](auto, bool) { return ""; });
  EXPECT_FALSE(capsiDbPath(root));
  EXPECT_EQ(capsiGetFolder(1), "/Velto");
}

TEST_F(StoreFilesTest, JoinsPaths) {
  const struct {
    const char *first, *second, *joined;
  } cases[] = {
      {"a", "b", "a/b"}, {"a/", "b", "a/b"}, {"a", "//b/c", "a/b/c"},
      {"a", "", "a"},    {"a", "/", "a"},    {"/", "b", "/b"},
  };
  std::string path;
  for (const auto& [first, second, joined] : cases) {
    EXPECT_TRUE(capsiPathAppend(first, second, path));
    EXPECT_EQ(path, joined) << first << " and " << second;
  }
  EXPECT_TRUE(capsiPathAppend(std::string(1000, 'a'), std::string(24, 'b'), path));
  path = "unchanged";
  EXPECT_FALSE(capsiPathAppend(std::string(1000, 'a'), std::string(25, 'b'), path));
  EXPECT_EQ(path, "unchanged");
}

TEST_F(StoreFilesTest, SplitsPaths) {
  const struct {
    const char *path, *parent, *name;
  } cases[] = {{"/a/b/c", "/a/b", "c"}, {"/", "/", "/"}, {"/a/", "/", "a"}, {"a", ".", "a"}};
  for (const auto& [path, parent, name] : cases) {
    std::string out;
    EXPECT_TRUE(capsiPathParent(path, out));
    EXPECT_EQ(out, parent);
    EXPECT_TRUE(capsiPathBasename(path, out));
    EXPECT_EQ(out, name);
  }
}

TEST_F(StoreFilesTest, FindsWhereTwoPathsBeginToDiffer) {
  const struct {
    std::string a, b, stop, newA, newB;
  } cases[] = {
      {"[INSTALLDIR]/Tool.app/Contents", "/Apps/New/Tool.app/Contents", "[INSTALLDIR]",
       "[INSTALLDIR]", "/Apps/New"},
      {"[INSTALLDIR]/Tool.app", "/Apps/Other.app", "[INSTALLDIR]", "[INSTALLDIR]/Tool.app",
       "/Apps/Other.app"},
      {"[INSTALLDIR]", "/x/[INSTALLDIR]", "[INSTALLDIR]", "[INSTALLDIR]", "/x/[INSTALLDIR]"},
      {"/a/b", "/a/b", "/a", "/", "/"},
      {"/x/a/b", "/a/b", "", "/x", "/"},
      {"./a", "a", "", ".", "."},
  };
  for (const auto& [a, b, stop, newA, newB] : cases) {
    std::string first = a, second = b;
    EXPECT_TRUE(EliminateMatchingPathComponentsFromEnd(first, second, stop));
    EXPECT_EQ(first, newA);
    EXPECT_EQ(second, newB);
  }
}

TEST_F(StoreFilesTest, ALinkIsNoFile) {
  const std::string file = machine.write("file", "x"), link = machine / "link";
  std::filesystem::create_symlink(file, link);
  EXPECT_TRUE(capsiFileExists(file));
  EXPECT_FALSE(capsiFileExists(link));
  EXPECT_TRUE(capsiPathExists(link));
  std::filesystem::remove(file);
  EXPECT_TRUE(capsiPathExists(link));
  EXPECT_FALSE(capsiDirectoryExists(link));
  EXPECT_TRUE(capsiDirectoryExists(machine.path));
  EXPECT_EQ(capsiGetFileModTime(file), 0u);
}

TEST_F(StoreFilesTest, RootMakesFolders) {
  const mode_t mask = ::umask(077);
  EXPECT_EQ(capsiCreatePath(machine / "a/b/c"), 0);
  ::umask(mask);
  EXPECT_EQ(modeOf(machine / "a"), 0775);
  EXPECT_EQ(modeOf(machine / "a/b/c"), 0775);

  const std::string file = machine.write("file", "x");
  std::filesystem::permissions(machine / "a", std::filesystem::perms(0700));
  EXPECT_EQ(capsiCreateDirectory(machine / "a"), 0);
  EXPECT_EQ(modeOf(machine / "a"), 0700) << "only new folders get a mode";
  EXPECT_EQ(capsiCreateDirectory(file), 4);
  EXPECT_EQ(capsiCreatePath(file), 4);
  EXPECT_EQ(capsiCreatePath(file + "/below"), 4);
  EXPECT_EQ(capsiCreateDirectory(machine / std::string(300, 'x')), 10);

  userId = 501;
  EXPECT_EQ(capsiCreatePath(machine / "d/e"), 11);
  EXPECT_EQ(capsiCreatePath(machine / "a/b"), 0) << "it exists";
  EXPECT_FALSE(capsiPathExists(machine / "d"));
}

TEST_F(StoreFilesTest, MakesStoresWithTheirRights) {
  const mode_t mask = ::umask(077);
  for (const auto& [folder, isShared, folderMode, fileMode] :
       {std::tuple{"shared", true, 01777, 0666}, std::tuple{"read", false, 0755, 0644}}) {
    const std::string path = machine / folder, file = path + "/x.db";
    for (const bool isNew : {true, false}) {
      EXPECT_EQ(capsiCreateDbFolder(path, isShared), 0);
      capsiCreateDbFile(file, isShared);
      EXPECT_EQ(modeOf(path), isNew ? folderMode : 0700);
      EXPECT_EQ(modeOf(file), isNew ? fileMode : 0600);
      std::filesystem::permissions(path, std::filesystem::perms(0700));
      std::filesystem::permissions(file, std::filesystem::perms(0600));
    }
  }
  ::umask(mask);
  if (::geteuid() != 0) return;
  EXPECT_EQ(test::attributesOf(machine / "read/x.db").st_gid, 80u);
}

// --- Content and copies ---

TEST_F(StoreFilesTest, LoadsFiles) {
  const std::string content("a\0b\xFF", 4);
  const std::string file = machine.write("file", content);
  std::vector<unsigned char> bytes;
  EXPECT_TRUE(capsiLoadFileContents(file, bytes));
  EXPECT_EQ(std::string(bytes.begin(), bytes.end()), content);
  std::vector<char> characters{'x'};
  EXPECT_TRUE(capsiLoadFileContent(machine.write("empty", ""), characters));
  EXPECT_THAT(characters, IsEmpty());
  EXPECT_FALSE(capsiLoadFileContent(machine / "missing", characters));
  FILE* const opened = openFile(file);
  ASSERT_NE(opened, nullptr);
  EXPECT_EQ(std::fgetc(opened), 'a');
  std::fclose(opened);
}

std::vector<double> percentages;
std::string destinationToWatch;
int cancelAt;

int progress(double percent) {
  percentages.push_back(percent);
  EXPECT_FALSE(std::filesystem::exists(destinationToWatch)) << "it isn't whole";
  return percent >= cancelAt;
}

TEST_F(StoreFilesTest, ACopyAppearsWhenItIsWhole) {
  const std::string content(40960, 'x');
  const std::string source = machine.write("source", content);
  destinationToWatch = machine / "target/copy";
  std::filesystem::create_directory(machine / "target");
  percentages.clear();
  cancelAt = 101;
  EXPECT_EQ(capsiCopyFileWithProgress(source, destinationToWatch, progress), 0);
  EXPECT_THAT(percentages, ElementsAre(40, 80, 100));
  EXPECT_EQ(test::contentOf(destinationToWatch), content);
  EXPECT_EQ(modeOf(destinationToWatch), 0644);

  std::filesystem::remove(destinationToWatch);
  cancelAt = 50;
  EXPECT_EQ(capsiCopyFileWithProgress(source, destinationToWatch, progress), 2);
  EXPECT_EQ(capsiCopyFileWithProgress(machine / "missing", destinationToWatch, progress), 1);
  EXPECT_EQ(capsiCopyFileWithProgress(source, machine / "missing/copy", progress), 1);
  const test::FileSizeLimit fullDisk(10000);
  EXPECT_EQ(capsiCopyFileWithProgress(source, destinationToWatch, progress), 1);
  EXPECT_THAT(namesIn(machine / "target"), IsEmpty());
}

TEST_F(StoreFilesTest, NobodyElseReadsACopyThatIsNotFoundUsable) {
  const auto isPrivate = [](const std::string& copy) { return (modeOf(copy) & 077) == 0; };
  const auto goOn = [](double) { return 0; };
  const std::string source = machine.write("source", "content"), copy = machine / "copy";
  EXPECT_EQ(capsiCopyFileWithProgress(source, copy, goOn, isPrivate), 0);
  EXPECT_EQ(modeOf(copy), 0644);
}

// Whoever may put a link there could read the copy.
TEST_F(StoreFilesTest, RootCopiesOnlyWhatTheOwnerOfThePathCanRead) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  for (const char* file : {"root/file", "user/file", "all/file"}) machine.write(file, "content");
  std::filesystem::permissions(machine / "root", std::filesystem::perms(0700));
  std::filesystem::permissions(machine / "user/file", std::filesystem::perms(0600));
  std::filesystem::permissions(machine / "all", std::filesystem::perms(0777));
  for (const char* path : {"user", "user/file"}) test::giveToStranger(machine / path);
  test::linkByStranger(machine / "root/file", machine / "user/link");
  test::linkByStranger(machine / "root", machine / "user/folder");
  test::linkByStranger(machine / "root/file", machine / "all/link");
  const struct {
    const char* path;
    bool isCopied;
  } cases[] = {
      {"root/file", true},  {"user/file", true},         {"all/file", true},
      {"user/link", false}, {"user/folder/file", false}, {"all/link", false},
  };
  for (const auto& [path, isCopied] : cases) {
    const std::string copy = machine / "copy";
    const auto goOn = [](double) { return 0; };
    EXPECT_EQ(capsiCopyFileWithProgress(machine / path, copy, goOn), isCopied ? 0 : 1) << path;
    EXPECT_EQ(std::filesystem::remove(copy), isCopied) << path;
    EXPECT_EQ(capsiCopyDatabaseFile(machine / path, copy), isCopied) << path;
    EXPECT_EQ(std::filesystem::remove(copy), isCopied) << path;
  }
}

TEST_F(StoreFilesTest, CopiesADatabaseOrWhateverIsInItsPlace) {
  const std::string source = machine / "x.db", copy = machine / "copy/x.db";
  test::Database(source).run("CREATE TABLE t AS SELECT 'row' a");
  EXPECT_FALSE(capsiCopyDatabaseFile(source, copy)) << "no such folder";
  std::filesystem::create_directory(machine / "copy");
  EXPECT_TRUE(capsiCopyDatabaseFile(source, copy));
  EXPECT_THAT(test::Database(copy).run("SELECT * FROM t"), ElementsAre("row"));
  EXPECT_EQ(modeOf(copy), 0644);

  EXPECT_FALSE(capsiCopyDatabaseFile(machine / "missing", copy));
  {
    const test::FileSizeLimit fullDisk(5000);
    EXPECT_FALSE(capsiCopyDatabaseFile(source, copy));
  }
  EXPECT_THAT(test::Database(copy).run("SELECT * FROM t"), ElementsAre("row")) << "the former copy";

  machine.write("x.db", "no database at all");
  EXPECT_TRUE(capsiCopyDatabaseFile(source, copy));
  EXPECT_EQ(test::contentOf(copy), "no database at all");
  EXPECT_THAT(namesIn(machine / "copy"), ElementsAre("x.db"));
}

TEST_F(StoreFilesTest, ListsFilesWithoutFollowingLinks) {
  machine.write("F/S/X", "");
  machine.write("F/Y", "");
  std::filesystem::create_directory(machine / "F/empty");
  std::filesystem::create_directory_symlink(machine / "F", machine / "F/S/loop");
  std::vector<std::string> files{"first"};
  EXPECT_TRUE(capsiFolderGetFiles(machine / "F", files));
  EXPECT_THAT(files, UnorderedElementsAre("first", machine / "F/S/X", machine / "F/Y",
                                          machine / "F/S/loop"));
  EXPECT_TRUE(capsiFolderGetFiles(machine / "missing", files));
  EXPECT_EQ(files.size(), 4u);
}

TEST_F(StoreFilesTest, AnAliasTextFollowsAFolder) {
  std::filesystem::create_directory(machine / "old");
  std::string text = "replaced", path = "unchanged";
  EXPECT_FALSE(pdbiGetAliasDataForFile(machine / "missing", text));
  EXPECT_TRUE(pdbiGetAliasDataForFile(machine / "old", text));
  std::filesystem::rename(machine / "old", machine / "new");
  EXPECT_FALSE(pdbiGetAliasDataStringToPath(text + "x", path));
  EXPECT_FALSE(pdbiGetAliasDataStringToPath("", path));
  EXPECT_EQ(path, "unchanged");
  EXPECT_TRUE(pdbiGetAliasDataStringToPath(text, path));
  EXPECT_EQ(path, machine / "new");
}

}  // namespace
}  // namespace velto::ProductsPanel
