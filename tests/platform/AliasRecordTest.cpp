/*
 * Checks that a record made from a path finds the same item again after it was moved or renamed.
 * The tests make the record first, then change the disk, and resolve the unchanged record; an
 * empty text means that nothing was found. Some cases put another item in the old place or give it
 * the old item's number, to show when the path counts and when the identity does. The fixture
 * keeps the item in one temporary folder and lets platform::root lead to another, which has the
 * Trash.
 */
#include "platform/AliasRecord.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "platform/Folders.h"
#include "tests/support/TemporaryFolder.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// An application in a home of its own; the machine's folders lie elsewhere.
class AliasRecordTest : public testing::Test {
 protected:
  AliasRecordTest() {
    home.write("Apps/Tool.app/data", "1");
    fs::create_directories(machine / "Users/me/.Trash");
  }

  // Members are destroyed in reverse order, so the replacement of root, which reads machine, ends
  // before that folder goes.
  const test::TemporaryFolder home, machine;
  const std::string tool = home / "Apps/Tool.app";
  const Replaceable<std::string()>::Replacement root =
      platform::root.replaceWith([this] { return machine.path; });
};

TEST_F(AliasRecordTest, FollowsAnItemThatMoves) {
  const std::string record = makeAliasRecord(tool);
  EXPECT_EQ(resolveAliasRecord(record), tool);

  // One record follows all three moves, since each starts from where the last one ended. The Trash
  // lies outside the home, so a search near the old place alone would miss it.
  for (const std::string& place : {home / "Apps/Renamed.app", home / "Apps/Deep/er/Tool.app",
                                   machine / "Users/me/.Trash/Tool.app"}) {
    fs::create_directories(fs::path(place).parent_path());
    fs::rename(resolveAliasRecord(record), place);
    EXPECT_EQ(resolveAliasRecord(record), place);
  }
  EXPECT_TRUE(isInTrash(resolveAliasRecord(record)));

  // By now the item lies in the Trash of this folder and goes with it.
  fs::remove_all(machine.path);
  EXPECT_EQ(resolveAliasRecord(record), "");
}

// The search starts at what is left of the old path.
TEST_F(AliasRecordTest, FollowsAnItemWhoseFolderIsGone) {
  const std::string record = makeAliasRecord(tool);
  fs::rename(tool, home / "Tool.app");
  fs::remove_all(home / "Apps");
  EXPECT_EQ(resolveAliasRecord(record), home / "Tool.app");
}

TEST_F(AliasRecordTest, TakesWhatHasTheOldPlaceWhenTheItemIsGone) {
  const std::string record = makeAliasRecord(tool);
  fs::remove_all(tool);
  // A plain file takes the place of a folder, and the path alone is enough for it to be accepted.
  home.write("Apps/Tool.app", "another");
  EXPECT_EQ(resolveAliasRecord(record), tool);
}

// After a move to another disk every item has a copy in its place.
TEST_F(AliasRecordTest, SearchesOnceWhileAnotherItemHasTheOldPlace) {
  const std::string record = makeAliasRecord(tool), back = home / "Apps/Back.app";
  const test::TemporaryFolder outOfReach;
  fs::rename(tool, outOfReach / "Tool.app");
  fs::create_directory(tool);
  EXPECT_EQ(resolveAliasRecord(record), tool);
  // The original is within reach again, but the answer stays the same: the item in the old place
  // was already accepted after a search without result.
  fs::rename(outOfReach / "Tool.app", back);
  EXPECT_EQ(resolveAliasRecord(record), tool);

  // With the old place empty there is a new search, and it finds the original.
  fs::rename(tool, home / "Apps/Copy.app");
  EXPECT_EQ(resolveAliasRecord(record), back);
  fs::create_directory(tool);
  EXPECT_EQ(resolveAliasRecord(record), back) << "this one is new there";
}

// File systems give the number of a deleted item to the next one.
TEST_F(AliasRecordTest, DoesNotMistakeANewItemForTheOldOne) {
  const std::string record = makeAliasRecord(tool);
  struct stat before, after;
  ASSERT_EQ(::stat(tool.c_str(), &before), 0);
  fs::remove_all(tool);
  // Makes folders until one gets the number of the deleted item. Without such a folder the test
  // would prove nothing, so it is skipped.
  bool isReused = false;
  for (int i = 0; i < 100 && !isReused; ++i) {
    const std::string other = home / ("Apps/Other" + std::to_string(i));
    fs::create_directory(other);
    isReused = ::stat(other.c_str(), &after) == 0 && after.st_ino == before.st_ino;
  }
  if (!isReused) GTEST_SKIP() << "this file system does not reuse numbers";
  EXPECT_EQ(resolveAliasRecord(record), "");
}

TEST_F(AliasRecordTest, DoesNotSearchThroughLinks) {
  const std::string record = makeAliasRecord(tool);
  const test::TemporaryFolder elsewhere;
  fs::rename(tool, elsewhere / "Tool.app");
  // One link leads to the item itself and the other back up to the home, where a search that
  // follows links could go round without end.
  fs::create_directory_symlink(elsewhere.path, home / "Apps/link");
  fs::create_directory_symlink(home.path, home / "Apps/loop");
  EXPECT_EQ(resolveAliasRecord(record), "");
}

TEST(AliasRecord, FailsWithoutAnItemOrARecord) {
  EXPECT_EQ(makeAliasRecord("/no/such/item"), "");
  EXPECT_EQ(makeAliasRecord(""), "");
  const std::string record = makeAliasRecord("/");
  EXPECT_EQ(resolveAliasRecord(record), "/");
  // No text, a foreign one, a record that lacks its last character, and a long foreign one all
  // resolve to nothing.
  for (const std::string& text : {std::string(), std::string("text"),
                                  record.substr(0, record.size() - 1), std::string(100, 'x')}) {
    EXPECT_EQ(resolveAliasRecord(text), "");
  }
}

TEST(AliasRecord, KnowsTrashFolders) {
  EXPECT_TRUE(isInTrash("/Users/me/.Trash/Tool.app"));
  EXPECT_TRUE(isInTrash("/Volumes/Disk/.Trashes/501/Tool.app"));
  // The Trash folder itself is not in the Trash, only what lies below it.
  EXPECT_FALSE(isInTrash("/Users/me/.Trash"));
  EXPECT_FALSE(isInTrash("/Applications/Trash/Tool.app"));
}

}  // namespace
}  // namespace platform
