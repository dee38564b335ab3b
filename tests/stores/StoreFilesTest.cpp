#include "stores/StoreFiles.h"

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/Folders.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/FileSizeLimit.h"
#include "tests/support/KilledWriter.h"

namespace velto::ProductsPanel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class StoreFilesTest : public test::StoresFixture {
 protected:
  static mode_t modeOf(const std::string& path) {
    struct stat attributes = {};
    ::lstat(path.c_str(), &attributes);
    return attributes.st_mode & 07777;
  }
  std::vector<std::string> filesIn(const std::string& folder) const {
    std::vector<std::string> files;
    EXPECT_TRUE(capsiFolderGetFiles(folder, files));
    return files;
  }
};

// --- Folders and paths ---

TEST_F(StoreFilesTest, KnowsTheMachinesFolders) {
  std::string path;
  EXPECT_TRUE(capsiDbPath(path));
  EXPECT_EQ(path, machine / "Library/Application Support/Velto");
  EXPECT_EQ(capsiGetFolder(capsiKnownForder::APPLICATIONS), machine / "Applications");
  EXPECT_EQ(capsiGetFolder(capsiKnownForder::STORE_ROOT), path);
  EXPECT_EQ(capsiGetFolder(capsiKnownForder::UTILITIES), machine / "Applications/Utilities");
  EXPECT_EQ(capsiGetFolder(3), "");
  EXPECT_FALSE(fs::exists(path)) << "looking a folder up makes none";

  const auto noFolders =
      platform::localFolder.replaceWith([](platform::LocalFolder, bool) { return std::string(); });
  EXPECT_FALSE(capsiDbPath(path));
  EXPECT_EQ(capsiGetFolder(capsiKnownForder::STORE_ROOT), "/Velto");
}

TEST_F(StoreFilesTest, JoinsPaths) {
  const struct {
    const char* first;
    const char* second;
    const char* joined;
  } cases[] = {{"a", "b", "a/b"},   {"a/", "b", "a/b"}, {"a", "//b", "a/b"},
               {"a/", "/b", "a/b"}, {"a", "", "a"},     {"/", "b/c", "/b/c"}};
  for (const auto& [first, second, joined] : cases) {
    std::string path;
    EXPECT_TRUE(capsiPathAppend(first, second, path));
    EXPECT_EQ(path, joined);
  }
  std::string path = "unchanged";
  EXPECT_FALSE(capsiPathAppend(std::string(1000, 'a'), std::string(25, 'b'), path));
  EXPECT_EQ(path, "unchanged");
  EXPECT_TRUE(capsiPathAppend(std::string(1000, 'a'), std::string(24, 'b'), path));
}

// How the new place of a moved application is found.
TEST_F(StoreFilesTest, TakesOffWhatPathsHaveInCommon) {
  const struct {
    std::string a, b, stop, restOfA, restOfB;
  } cases[] = {
      {"[INSTALLDIR]/Tool.app/Contents", "/Apps/New/Tool.app/Contents", "[INSTALLDIR]",
       "[INSTALLDIR]", "/Apps/New"},
      {"[INSTALLDIR]", "/Apps/[INSTALLDIR]", "[INSTALLDIR]", "[INSTALLDIR]", "/Apps/[INSTALLDIR]"},
      {"/x/Old.app/data", "/y/New.app/data", "/", "/x/Old.app", "/y/New.app"},
      {"/x/y/z", "/z", "/", "/x/y", "/"},
      {"/same", "/same", "/same", "/", "/"},
      {"a/b", "b", "", "a", "."},
  };
  for (auto [a, b, stop, restOfA, restOfB] : cases) {
    EXPECT_TRUE(EliminateMatchingPathComponentsFromEnd(a, b, stop));
    EXPECT_EQ(a, restOfA);
    EXPECT_EQ(b, restOfB);
  }
}

TEST_F(StoreFilesTest, OnlyRootMakesFolders) {
  const std::string file = machine.write("file", "");
  const std::string folder = machine / "one/two/three";
  userId = 501;
  EXPECT_EQ(capsiCreatePath(folder), 11);
  EXPECT_EQ(capsiCreatePath(machine.path), 0) << "nothing to make";
  userId = 0;

  // The folders are for the group too, whatever the process masks.
  const mode_t mask = ::umask(077);
  EXPECT_EQ(capsiCreatePath(folder), 0);
  ::umask(mask);
  EXPECT_EQ(modeOf(machine / "one"), 0775u);
  EXPECT_EQ(modeOf(folder), 0775u);

  ASSERT_EQ(::chmod(folder.c_str(), 0700), 0);
  EXPECT_EQ(capsiCreateDirectory(folder), 0);
  EXPECT_EQ(modeOf(folder), 0700u) << "a folder that was there stays as it is";
  EXPECT_EQ(capsiCreateDirectory(file), 4);
  EXPECT_EQ(capsiCreatePath(file), 4);
  EXPECT_EQ(capsiCreatePath(file + "/below"), 4);
  EXPECT_EQ(capsiCreateDirectory(machine / std::string(300, 'n')), 10);
}

// Everybody may put a link into a shared folder; it must not lend the rights of the file behind it.
TEST_F(StoreFilesTest, GivesAccessToTheStoreButNotThroughALink) {
  const std::string file = machine.write("folder/store.db", "");
  const std::string secret = machine.write("secret", "");
  fs::create_symlink(secret, machine / "folder/link.db");
  ASSERT_EQ(::chmod(secret.c_str(), 0600), 0);

  EXPECT_EQ(capsiSetDbAccess(machine / "folder", "store.db", true), 0);
  EXPECT_EQ(modeOf(machine / "folder"), 01777u);
  EXPECT_EQ(modeOf(file), 0666u);
  EXPECT_EQ(capsiSetDbAccess(machine / "folder", "store.db", false), 0);
  EXPECT_EQ(modeOf(machine / "folder"), 0755u);
  EXPECT_EQ(modeOf(file), 0644u);
  EXPECT_EQ(capsiSetDbAccess(machine / "folder", "link.db", true), 0);
  EXPECT_EQ(modeOf(secret), 0600u);
  EXPECT_EQ(capsiSetDbAccess(machine / "missing", "store.db", true), 0);
}

TEST_F(StoreFilesTest, ListsFilesBelowAFolderButFollowsNoLink) {
  machine.write("top/one", "");
  machine.write("top/sub/deep/two", "");
  fs::create_directory(machine / "top/empty");
  fs::create_directory_symlink(machine / "top", machine / "top/sub/loop");
  EXPECT_THAT(filesIn(machine / "top"),
              UnorderedElementsAre(machine / "top/one", machine / "top/sub/deep/two",
                                   machine / "top/sub/loop"));
  EXPECT_THAT(filesIn(machine / "missing"), IsEmpty());
}

// --- Copies ---

class StoreCopyTest : public StoreFilesTest {
 protected:
  StoreCopyTest() {
    create(Store::Payloads);
    rows(Store::Payloads, "INSERT INTO payloads (PayloadID) VALUES ('committed')");
  }
  Rows payloadsIn(const std::string& file) const {
    return test::Database(file).run("SELECT PayloadID FROM payloads");
  }

  const std::string store = pathOf(Store::Payloads);
  const std::string copy = machine / "copy.db";
};

TEST_F(StoreCopyTest, AStoreInUseKeepsItsLockAndItsOpenRows) {
  // It has to exist before this process opens the store: it would inherit the engine's knowledge of
  // the lock, and never ask the system.
  int start[2];
  ASSERT_EQ(::pipe(start), 0);
  const pid_t other = ::fork();
  if (other == 0) {
    ::close(start[1]);
    char signal;
    [[maybe_unused]] const ssize_t ended = ::read(start[0], &signal, 1);
    const Rows result = test::Database(store).run("BEGIN IMMEDIATE");
    ::_exit(result == Rows{"error 5"} ? 0 : 1);
  }
  ::close(start[0]);

  test::Database writer(store);
  writer.run("BEGIN");
  writer.run("INSERT INTO payloads (PayloadID) VALUES ('open')");
  EXPECT_TRUE(capsiCopyDatabaseFile(store, copy));
  ::close(start[1]);
  int status = 0;
  ASSERT_EQ(::waitpid(other, &status, 0), other);
  EXPECT_EQ(status, 0) << "another process could write into the open transaction";
  EXPECT_THAT(payloadsIn(copy), ElementsAre("committed"));
  EXPECT_EQ(modeOf(copy), 0644u);
  writer.run("COMMIT");
  EXPECT_THAT(payloadsIn(store), UnorderedElementsAre("committed", "open"));
}

TEST_F(StoreCopyTest, AFailedCopyLeavesTheFormerOne) {
  ASSERT_TRUE(capsiCopyDatabaseFile(store, copy));
  rows(Store::Payloads, "INSERT INTO payloads (PayloadID) VALUES ('later')");
  const std::size_t fileCount = filesIn(machine.path).size();
  {
    const test::FileSizeLimit limit(5000);
    EXPECT_FALSE(capsiCopyDatabaseFile(store, copy));
  }
  EXPECT_FALSE(capsiCopyDatabaseFile(machine / "missing.db", copy));
  EXPECT_FALSE(capsiCopyDatabaseFile(store, machine / "missing/copy.db"));
  EXPECT_THAT(payloadsIn(copy), ElementsAre("committed"));
  EXPECT_THAT(filesIn(machine.path), testing::SizeIs(fileCount)) << "nothing half done is left";
}

TEST_F(StoreCopyTest, WhatIsNoDatabaseIsCopiedAsItIs) {
  const std::string content(50000, 'x');
  EXPECT_TRUE(capsiCopyDatabaseFile(machine.write("damaged.db", content), copy));
  EXPECT_EQ(test::contentOf(copy), content);
  EXPECT_EQ(modeOf(copy), 0644u);
}

TEST_F(StoreCopyTest, AKilledCopyLeavesTheStoreAndTheFormerCopy) {
  ASSERT_TRUE(capsiCopyDatabaseFile(store, copy));
  rows(Store::Payloads, "INSERT INTO payloads (PayloadID) VALUES ('later')");
  int change = 0;
  for (; test::killAtChange(change, [this] { capsiCopyDatabaseFile(store, copy); }); ++change) {
    ASSERT_THAT(payloadsIn(copy), ElementsAre("committed")) << change;
    ASSERT_THAT(payloadsIn(store), UnorderedElementsAre("committed", "later")) << change;
  }
  EXPECT_GT(change, 5);
  EXPECT_THAT(payloadsIn(copy), UnorderedElementsAre("committed", "later"));
}

// A plain function is called back, so what it sees and answers lies outside the tests.
std::vector<double> percentages;
std::string awaitedFile;
bool isFileThere = false;
std::size_t callsToAnswer = 0;

int answer(double percent) {
  percentages.push_back(percent);
  isFileThere = isFileThere || fs::exists(awaitedFile);
  return percentages.size() > callsToAnswer ? 1 : 0;
}

class CopyWithProgressTest : public StoreFilesTest {
 protected:
  CopyWithProgressTest() {
    percentages.clear();
    awaitedFile = copy;
    isFileThere = false;
    callsToAnswer = 100;
  }

  const std::string source = machine.write("medium/source.db", std::string(40960, 'x'));
  const std::string copy = machine / "medium/copy.db";
};

TEST_F(CopyWithProgressTest, TheCopyAppearsWhenItIsWhole) {
  ASSERT_EQ(::chmod(source.c_str(), 0600), 0);
  EXPECT_EQ(capsiCopyFileWithProgress(source, copy, answer), 0);
  EXPECT_THAT(percentages, ElementsAre(40, 80, 100));
  EXPECT_FALSE(isFileThere);
  EXPECT_EQ(test::contentOf(copy), std::string(40960, 'x'));
  EXPECT_EQ(modeOf(copy), 0644u);
}

TEST_F(CopyWithProgressTest, NothingIsLeftOfACopyThatEndsEarly) {
  for (const std::size_t calls : {0, 2}) {
    callsToAnswer = calls;
    percentages.clear();
    EXPECT_EQ(capsiCopyFileWithProgress(source, copy, answer), 2);
    EXPECT_THAT(percentages, testing::SizeIs(calls + 1));
  }
  callsToAnswer = 100;
  {
    const test::FileSizeLimit limit(20000);
    EXPECT_EQ(capsiCopyFileWithProgress(source, copy, answer), 1);
  }
  EXPECT_EQ(capsiCopyFileWithProgress(machine / "missing", copy, answer), 1);
  EXPECT_EQ(capsiCopyFileWithProgress(source, machine / "missing/copy.db", answer), 1);
  EXPECT_THAT(filesIn(machine / "medium"), ElementsAre(source));
}

// --- Texts that find a file again ---

TEST_F(StoreFilesTest, AnAliasTextFollowsAMovedFolder) {
  const std::string oldPath = machine / "Applications/Old.app";
  const std::string newPath = machine / "Applications/New.app";
  machine.write("Applications/Old.app/data", "");
  std::string text = "replaced", path;
  ASSERT_TRUE(pdbiGetAliasDataForFile(oldPath, text));
  EXPECT_THAT(text, testing::MatchesRegex("[A-Za-z0-9+/]+=*")) << "it goes into a store";
  fs::rename(oldPath, newPath);
  EXPECT_TRUE(pdbiGetAliasDataStringToPath(text, path));
  EXPECT_EQ(path, newPath);

  fs::remove_all(newPath);
  for (const std::string& bad : {text, text + "A", std::string("="), std::string()}) {
    EXPECT_FALSE(pdbiGetAliasDataStringToPath(bad, path)) << bad;
  }
  EXPECT_FALSE(pdbiGetAliasDataForFile(oldPath, text));
  EXPECT_EQ(path, newPath);
}

}  // namespace
}  // namespace velto::ProductsPanel
