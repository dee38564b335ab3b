/*
 * Exercises CapsiDataStore on real SQLite files: opening and upgrading by schema lists, queries
 * with explicit commits, and opens that race or die midway. The stores come mostly from open(),
 * while rows() looks at the same file through a connection of its own and so sees just what has
 * been committed. The query tests start with two uncommitted rows, so the order of commits,
 * rollbacks and closes decides what they find. The numbers compared are the store's own results,
 * not SQLite's codes, which capsiSQLiteErrorMap translates.
 */
#include "stores/CapsiDataStore.h"

#include <thread>

#include "dbcore/EngineCodes.h"
#include "stores/StoreFiles.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"
#include "tests/support/FileSizeLimit.h"
#include "tests/support/KilledWriter.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A store of two versions, whose second changes the rows of the first.
const char* const kVersion1[] = {
    "CREATE TABLE pcd_meta (key PRIMARY KEY, value)",
    "INSERT INTO pcd_meta VALUES ('schema_version', 1), ('schema_compatibility_version', 1)",
    "CREATE TABLE items (name, note)",
    nullptr,
};
// The changed note shows whether a row has gone through this step. The step raises schema_version
// itself, so undoing it brings back the old number too.
const char* const kVersion2[] = {
    "UPDATE items SET note = 'kept'",
    "CREATE TABLE more (name)",
    "UPDATE pcd_meta SET value = 2 WHERE key = 'schema_version'",
    nullptr,
};
// The first statement works and the second fails for want of a table. A note 'lost' in the file
// would mean that half a step was kept.
const char* const kBrokenVersion2[] = {
    "UPDATE items SET note = 'lost'",
    "INSERT INTO missing VALUES (1)",
    nullptr,
};
// Version n stands at index n - 1. A null ends the list, as it ends the statements of each
// version.
const char* const* const kSchemas[] = {kVersion1, kVersion2, nullptr};
const char* const* const kBrokenSchemas[] = {kVersion1, kBrokenVersion2, nullptr};
// Has no step to version 2: a new file then gives state 5, but an existing one of version 1 still
// opens.
const char* const* const kShortSchemas[] = {kVersion1, nullptr};

class CapsiDataStoreTest : public test::StoresFixture {
 protected:
  CapsiDataStore open(CapsiDataStore::Schemas schemas = kSchemas,
                      int openFlags = dbcore::kOpenOrCreate) {
    return CapsiDataStore(machine.path, "test.db", schemas, false, true, schemaType::Common, true,
                          openFlags);
  }
  // A row comes back as its columns joined by '|', with NULL spelled out, as in "A|NULL".
  Rows rows(const std::string& sql) { return test::Database(path).run(sql); }

  // A file of version 1 with a row.
  void makeVersion1() {
    for (auto statement = kVersion1; *statement != nullptr; ++statement) rows(*statement);
    rows("INSERT INTO items VALUES ('A', NULL)");
  }

  // Must name the file that open() reaches through machine.path and "test.db", or rows() would
  // look at another one.
  const std::string path = machine / "test.db";
  const std::string items = "SELECT * FROM items";
  const std::string version = "SELECT value FROM pcd_meta WHERE key = 'schema_version'";
};

// --- Opening ---

TEST_F(CapsiDataStoreTest, AnOlderFileIsBroughtUpToDateWithItsRows) {
  makeVersion1();
  EXPECT_EQ(open().getState(), 0);
  EXPECT_THAT(rows(version), ElementsAre("2"));
  EXPECT_THAT(rows(items), ElementsAre("A|kept"));
}

TEST_F(CapsiDataStoreTest, TellsWhyAFileCannotBeUsed) {
  // Each case spoils a sound file of version 1. The first raises just the compatibility number to
  // 3, above the program's version 2, so the state is 13 although schema_version is still 1.
  const struct {
    const char* what;
    std::function<void()> prepare;
    int state;
  } cases[] = {
      {"needs a newer program",
       [&] { rows("UPDATE pcd_meta SET value = 3 WHERE key LIKE '%compat%'"); }, 13},
      {"is current, but its compatibility is missing",
       [&] {
         // The delete leaves one row, so the update without a condition sets schema_version alone.
         // At 2 no step is due, and the missing number itself gives 8.
         rows("DELETE FROM pcd_meta WHERE key LIKE '%compat%'");
         rows("UPDATE pcd_meta SET value = 2");
       },
       8},
      {"has an impossible version",
       [&] { rows("UPDATE pcd_meta SET value = -2000000000 WHERE key = 'schema_version'"); }, 4},
      {"is no database", [&] { machine.write("test.db", std::string(5000, 'x')); }, 4},
      {"is a folder",
       [&] {
         std::filesystem::remove(path);
         std::filesystem::create_directory(path);
       },
       1},
      {"is a link",
       [&] {
         // The link leads to a sound database, so state 1 comes from the link and not from the
         // content.
         std::filesystem::rename(path, machine / "real.db");
         std::filesystem::create_symlink(machine / "real.db", path);
       },
       1},
  };
  for (const auto& [what, prepare, state] : cases) {
    SCOPED_TRACE(what);
    // The case before may have left a folder or a damaged file under this name.
    std::filesystem::remove_all(path);
    makeVersion1();
    prepare();
    CapsiDataStore store = open();
    EXPECT_EQ(store.getState(), state);
    const char* text = nullptr;
    // A store that didn't open answers a read with 8 whatever its state is, but a change with the
    // state itself. A commit has nothing to do and succeeds.
    EXPECT_EQ(store.querySingle(&text, "SELECT 1"), 8);
    EXPECT_EQ(store.queryNR("DELETE FROM items"), state);
    EXPECT_EQ(store.commit(), 0);
  }
  EXPECT_EQ(CapsiDataStore(std::string(1020, 'x'), "test.db", kSchemas, false, true,
                           schemaType::Common, true, dbcore::kOpenOrCreate)
                .getState(),
            10);
}

// A version that can't be read just now isn't a missing one.
TEST_F(CapsiDataStoreTest, ALockedFileIsBusy) {
  const test::EngineClock clock;
  makeVersion1();
  // Without a condition this raises both numbers to 3. Once the lock is gone the open therefore
  // gives 13, while under the lock it waits 2000 ms and gives 14.
  rows("UPDATE pcd_meta SET value = 3");
  test::Database other(path);
  other.run("BEGIN EXCLUSIVE");
  EXPECT_EQ(open().getState(), 14);
  EXPECT_EQ(clock.waitedMs(), 2000);
  other.run("COMMIT");
  EXPECT_EQ(open().getState(), 13);
}

// It would tell a version again that its tables have left behind.
TEST_F(CapsiDataStoreTest, AFileThatANewerProgramUpdatesMeanwhileStaysAsItIs) {
  test::EngineClock clock;
  makeVersion1();
  test::Database newer(path);
  // An immediate transaction still lets others read, so the open finds version 1 and then has to
  // wait for its turn to write.
  newer.run("BEGIN IMMEDIATE");
  newer.run("UPDATE pcd_meta SET value = 3");
  // This falls within the 2000 ms that a writer waits. The open must then look at the version
  // again: going on from the 1 it read before would set 3 back to 2.
  clock.at(1000, [&] { newer.run("COMMIT"); });
  EXPECT_EQ(open().getState(), 13);
  EXPECT_THAT(rows(version), ElementsAre("3"));
}

// The step fails, the file is read-only, or the list has no step. Each time the store opens with
// version 1, and the NULL note shows that the broken step's update was undone.
TEST_F(CapsiDataStoreTest, AnOlderFileThatCannotBeUpdatedIsUsedAsItIs) {
  makeVersion1();
  EXPECT_EQ(open(kBrokenSchemas).getState(), 0);
  EXPECT_EQ(open(kSchemas, dbcore::kOpenReadOnly).getState(), 0);
  EXPECT_EQ(open(kShortSchemas).getState(), 0);
  EXPECT_THAT(rows(version), ElementsAre("1"));
  EXPECT_THAT(rows(items), ElementsAre("A|NULL"));
}

TEST_F(CapsiDataStoreTest, ANewerFileThatStillSuitsIsUsedAsItIs) {
  makeVersion1();
  // The compatibility number stays 1, and that one decides whether this program may use the file,
  // however high the version is.
  rows("UPDATE pcd_meta SET value = 2147483647 WHERE key = 'schema_version'");
  EXPECT_EQ(open().getState(), 0);
  EXPECT_THAT(rows(version), ElementsAre("2147483647"));
}

TEST_F(CapsiDataStoreTest, ANewFileMustGetAllItsTables) {
  // Version 1 is committed before version 2 is tried, so it outlasts the failure. Unlike an older
  // file, a new one that stops there isn't usable.
  EXPECT_EQ(open(kBrokenSchemas).getState(), 1);
  EXPECT_THAT(rows(version), ElementsAre("1")) << "what was made whole stays";
  // Otherwise the version 1 left above would count as an older file and open with 0.
  std::filesystem::remove(path);
  EXPECT_EQ(open(kShortSchemas).getState(), 5);
  std::filesystem::remove(path);
  machine.write("test.db", "");
  EXPECT_EQ(open(kSchemas, dbcore::kOpenReadOnly).getState(), 1) << "no tables, and none to come";
}

// A reader lets others write, but not commit.
TEST_F(CapsiDataStoreTest, AFailedUpdateLeavesNoLock) {
  const test::EngineClock clock;
  makeVersion1();
  test::Database reader(path);
  // The transaction takes its read lock with the select below and keeps it until the commit, so
  // the step can change rows but can't finish.
  reader.run("BEGIN");
  reader.run(items);
  CapsiDataStore store = open();
  EXPECT_EQ(store.getState(), 0);
  // Opening hid the failed step behind state 0, since version 1 is usable. Called directly, the
  // step tells its own result.
  EXPECT_EQ(store.loadSchema(2), 14);
  reader.run("COMMIT");
  EXPECT_THAT(rows("INSERT INTO items VALUES ('B', NULL)"), IsEmpty()) << "the lock is gone";
  EXPECT_EQ(store.loadSchema(2), 0);
  EXPECT_THAT(rows(items), ElementsAre("A|kept", "B|kept"));
}

// Whoever else may write the file may put triggers there too.
TEST_F(CapsiDataStoreTest, OnlyTheProgramsTriggersRunInASharedFile) {
  static constexpr const char* kVersion1[] = {
      "CREATE TABLE items (name)", "CREATE TABLE notes (name)",
      "CREATE TRIGGER own AFTER DELETE ON items BEGIN DELETE FROM notes WHERE name = OLD.name; END",
      nullptr};
  // The three statements take indexes 0 to 2, so kVersion1 + 3 points at the closing null: version
  // 2 is a step without statements.
  static constexpr const char* const* kSchemas[] = {kVersion1, kVersion1 + 3, nullptr};
  machine.write("test.db", "");
  std::filesystem::permissions(path, std::filesystem::perms(0666));
  CapsiDataStore store = open(kSchemas);
  // Added behind the back of a store that is already open. If it ran, each deleted item would
  // leave a note 1.
  rows("CREATE TRIGGER foreign_one AFTER DELETE ON items BEGIN INSERT INTO notes VALUES (1); END");
  for (const char* name : {"first", "later"}) {
    rows("INSERT INTO items VALUES ('A'), ('B')");
    rows("INSERT INTO notes VALUES ('A'), ('B')");
    EXPECT_EQ(store.queryNR("DELETE FROM items WHERE name = 'A'"), 0) << name;
    // Brings back item A and its note, so the next delete has both rows to work on. The foreign
    // trigger must stay quiet after an undone change as well as after a commit.
    EXPECT_EQ(store.rollback(), 0);
    EXPECT_EQ(store.queryNR("DELETE FROM items"), 0);
    EXPECT_EQ(store.commit(), 0);
    EXPECT_THAT(rows("SELECT * FROM notes"), IsEmpty()) << name;
  }
}

// A store without a connection gives 1, version 0 gives 10, and version 3 gives 5 because the list
// ends at 2.
TEST_F(CapsiDataStoreTest, ASchemaStepNeedsAConnectionAndAVersion) {
  EXPECT_EQ(CapsiDataStore().loadSchema(1), 1);
  CapsiDataStore store = open();
  EXPECT_EQ(store.loadSchema(0), 10);
  EXPECT_EQ(store.loadSchema(3), 5);
  EXPECT_EQ(store.loadSchema(1), 1) << "its tables exist";
}

// --- Queries ---

class CapsiDataStoreQueryTest : public CapsiDataStoreTest {
 protected:
  // The member below is initialized before this body runs, so the store is open. %q doubles the
  // quote to it''s, and the rows stay uncommitted for the tests to commit or drop.
  CapsiDataStoreQueryTest() {
    EXPECT_EQ(store.queryNR("INSERT INTO items VALUES ('%q', NULL), ('B', '%d')", "it's", 7), 0);
  }

  CapsiDataStore store = open();
};

TEST_F(CapsiDataStoreQueryTest, ReadsRows) {
  const char** list = nullptr;
  // Rows lie one after another: two rows of two columns fill indexes 0 to 3, and a null follows at
  // 4. A NULL column is a null pointer too, so a walk to the first null would stop at index 1.
  ASSERT_EQ(store.queryList(&list, "SELECT * FROM items"), 0);
  EXPECT_STREQ(list[0], "it's");
  EXPECT_EQ(list[1], nullptr) << "NULL";
  EXPECT_STREQ(list[2], "B");
  EXPECT_STREQ(list[3], "7");
  EXPECT_EQ(list[4], nullptr);

  StoreTable table;
  ASSERT_EQ(store.queryTable(table, "SELECT note, name FROM items"), 0);
  ASSERT_EQ(table.rowCount(), 2u);
  EXPECT_EQ(table.row(0)[0], nullptr);
  EXPECT_STREQ(table.row(1)[1], "B");

  const char* text = nullptr;
  EXPECT_EQ(store.querySingle(&text, "SELECT note FROM items WHERE name = '%q'", "B"), 0);
  EXPECT_STREQ(text, "7");
  // This note is NULL, which a single query gives as an empty text, unlike the list and the table.
  EXPECT_EQ(store.querySingle(&text, "SELECT note FROM items WHERE name = '%q'", "it's"), 0);
  EXPECT_STREQ(text, "");
  EXPECT_EQ(store.dbClose(), 0);
  EXPECT_STREQ(list[0], "it's") << "texts stay until the store ends";
}

// No row gives 8 and a null text; a statement that fails gives its error and an empty text. In
// both cases the list is not null but starts with one, so a loop over it ends at once.
TEST_F(CapsiDataStoreQueryTest, FailuresLeaveResultsThatCanBeWalked) {
  const struct {
    const char* sql;
    int result;
    const char* single;
  } cases[] = {
      {"SELECT * FROM items WHERE name = 'C'", 8, nullptr},
      {"SELECT * FROM missing", 12, ""},
  };
  for (const auto& [sql, result, single] : cases) {
    const char** list = nullptr;
    EXPECT_EQ(store.queryList(&list, sql), result);
    ASSERT_NE(list, nullptr);
    EXPECT_EQ(list[0], nullptr);
    const char* text = "unchanged";
    EXPECT_EQ(store.querySingle(&text, sql), result);
    EXPECT_STREQ(text, single);
    StoreTable table;
    EXPECT_EQ(store.queryTable(table, sql), result);
    EXPECT_EQ(table.rowCount(), 0u);
  }
  EXPECT_EQ(store.queryList(nullptr, "SELECT 1"), 10);
  EXPECT_EQ(store.querySingle(nullptr, "SELECT 1"), 10);
}

TEST_F(CapsiDataStoreQueryTest, ChangesWaitForTheCommit) {
  // The fixture's inserts are still pending, and another connection can't see them.
  EXPECT_THAT(rows(items), IsEmpty());
  EXPECT_EQ(store.commit(), 0);
  EXPECT_THAT(rows(items), ElementsAre("it's|NULL", "B|7"));
  EXPECT_EQ(store.queryBound("DELETE FROM items WHERE name = ?", {"it's"}), 0);
  EXPECT_EQ(store.rollback(), 0);
  EXPECT_EQ(store.rollback(), 0) << "nothing to undo";
  EXPECT_EQ(store.queryBound("UPDATE items SET note = ?", {"x'y"}), 0);
  EXPECT_EQ(store.commit(), 0);
  EXPECT_THAT(rows(items), ElementsAre("it's|x'y", "B|x'y"));
  EXPECT_EQ(store.queryNR("DELETE FROM items"), 0);
  EXPECT_EQ(store.dbClose(), 0);
  EXPECT_THAT(rows(items), testing::SizeIs(2)) << "the close commits nothing";
}

TEST_F(CapsiDataStoreQueryTest, AWriterWaitsForAnother) {
  const test::EngineClock clock;
  // Ends the store's own transaction; its write lock would keep the other connection from
  // beginning.
  EXPECT_EQ(store.commit(), 0);
  test::Database other(path);
  other.run("BEGIN IMMEDIATE");
  EXPECT_EQ(store.queryNR("DELETE FROM items"), 14);
  EXPECT_EQ(clock.waitedMs(), 2000);
}

// The engine undoes everything when the disk is full.
TEST_F(CapsiDataStoreQueryTest, ACommitTellsThatEarlierChangesAreLost) {
  const std::string change = "INSERT INTO items VALUES ('C', NULL)";
  EXPECT_EQ(store.queryNR("CREATE TABLE big (content)"), 0);
  {
    // The blob is larger than the limit, and the tiny cache makes SQLite write pages during the
    // insert. The failure thus comes at that statement and not at the commit.
    const test::FileSizeLimit fullDisk(20000);
    EXPECT_EQ(store.queryNR("PRAGMA cache_size = 1"), 0);
    EXPECT_EQ(store.queryNR("INSERT INTO big VALUES (zeroblob(100000))"), 4);
  }
  // The limit is already lifted, so this 4 comes from the lost transaction. Were the insert to
  // run, it would be kept without the changes before it. The commit reports the loss once, and
  // after it the store works again.
  EXPECT_EQ(store.queryNR(change.c_str()), 4);
  EXPECT_EQ(store.commit(), 4);
  EXPECT_THAT(rows(items), IsEmpty());
  EXPECT_EQ(store.queryNR(change.c_str()), 0);
  EXPECT_EQ(store.commit(), 0);
  EXPECT_THAT(rows(items), ElementsAre("C|NULL"));
}

TEST_F(CapsiDataStoreQueryTest, ACommitTellsThatTheFirstChangeIsLost) {
  // Leaves nothing pending, and the table is made from outside, so the failing insert is the first
  // change of its transaction. The loss must be told even then.
  EXPECT_EQ(store.rollback(), 0);
  rows("CREATE TABLE big (content)");
  {
    const test::FileSizeLimit fullDisk(20000);
    EXPECT_EQ(store.queryNR("PRAGMA cache_size = 1"), 0);
    EXPECT_EQ(store.queryNR("INSERT INTO big VALUES (zeroblob(100000))"), 4);
  }
  EXPECT_EQ(store.queryNR("INSERT INTO items VALUES ('C', NULL)"), 4);
  EXPECT_EQ(store.commit(), 4);
  EXPECT_THAT(rows(items), IsEmpty());
}

// Several engine codes share a result: SQLite's 5, busy, becomes the 14 of the lock tests, while
// 10, 11, 13 and 26 all become 4 and can't be told apart afterwards.
TEST(CapsiSQLiteErrorMap, GivesEachEngineCodeItsMeaning) {
  const struct {
    int result;
    std::vector<int> engineCodes;
  } cases[] = {
      {0, {0, 100, 101}},    {11, {3, 8, 14, 23}}, {14, {5}}, {3, {7}},
      {4, {10, 11, 13, 26}}, {8, {12, 16}},        {6, {19}}, {12, {1, 2, 4, 21, 25}},
  };
  for (const auto& [result, engineCodes] : cases) {
    for (const int code : engineCodes) EXPECT_EQ(capsiSQLiteErrorMap(code), result) << code;
  }
}

// --- Several at once, and killed ones ---

using CapsiDataStoreThreads = CapsiDataStoreTest;

// Even rounds start without a file, odd ones with version 1. Whoever comes second must accept the
// tables that another thread has just made.
TEST_F(CapsiDataStoreThreads, MakeOrUpdateAFileTogether) {
  for (int round = 0; round < 20; ++round) {
    std::filesystem::remove(path);
    if (round % 2 == 1) makeVersion1();
    int states[3];
    std::thread threads[3];
    for (int i = 0; i < 3; ++i) {
      // The index is copied because the loop goes on changing it. Each thread writes its own
      // element, which is read after the joins.
      threads[i] = std::thread([&, i] { states[i] = open().getState(); });
    }
    for (std::thread& thread : threads) thread.join();
    ASSERT_THAT(states, testing::Each(0)) << round;
    ASSERT_THAT(rows(version), ElementsAre("2")) << round;
  }
}

// At whatever change of a file a process dies, the next open finds all that was committed.
class CapsiDataStoreKilled : public CapsiDataStoreTest {
 protected:
  // `step` leaves out moments, for a faster test.
  void killEverywhere(int step) {
    const std::string content = test::contentOf(path);
    const Rows old = content.empty() ? Rows() : Rows{"A|kept"};
    const auto work = [this] {
      CapsiDataStore store = open();
      store.queryNR("INSERT INTO items VALUES ('B', 'new')");
      store.queryNR("INSERT INTO more VALUES ('B')");
      store.commit();
    };
    int change = 0;
    // Each pass dies at a later change; the loop ends when the work gets through alive.
    for (; test::killAtChange(change, work); change += step) {
      SCOPED_TRACE(change);
      ASSERT_EQ(open().getState(), 0);
      ASSERT_THAT(rows(version), ElementsAre("2"));
      Rows expected = old;
      // Both inserts share one transaction, so a row in `more` proves the commit, and B must then
      // be in items too. Without it, neither may be there.
      if (!rows("SELECT * FROM more").empty()) expected.push_back("B|new");
      ASSERT_EQ(rows(items), expected);
      machine.write("test.db", content);
    }
    // Guards against a loop that ended early and tested next to nothing.
    EXPECT_GT(change, 10);
  }
};

TEST_F(CapsiDataStoreKilled, WhileItMakesANewStore) {
  machine.write("test.db", "");
  killEverywhere(5);
}
TEST_F(CapsiDataStoreKilled, WhileItUpdatesAnOlderOne) {
  makeVersion1();
  killEverywhere(3);
}

using CapsiDataStoreKilledLong = CapsiDataStoreKilled;
// A step of 1 tries each change in turn. The other fixture name lets a run select or leave out
// these slow tests.
TEST_F(CapsiDataStoreKilledLong, WhileItMakesANewStore) {
  machine.write("test.db", "");
  killEverywhere(1);
}
TEST_F(CapsiDataStoreKilledLong, WhileItUpdatesAnOlderOne) {
  makeVersion1();
  killEverywhere(1);
}

}  // namespace
}  // namespace velto::ProductsPanel
