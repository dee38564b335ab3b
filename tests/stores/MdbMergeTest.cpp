/*
 * Checks how UpdateLocalMediaDB takes the database of a medium into the local store. Without a
 * local store, the medium's file is copied byte for byte if it is fit for that; otherwise its rows
 * are merged into a store of our own making. A merge replaces rows with the same key, keeps the
 * others, and is undone as a whole by an error or a cancelled progress call. The progress function
 * records its calls in globals, which the fixture resets for each test. The tests run once for
 * each kind of first comer, who is given the medium.
 */
#include "platform/Folders.h"
#include "stores/MdbFunctions.h"
#include "stores/StoreFiles.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"
#include "tests/support/KilledWriter.h"
#include "tests/support/PowerCut.h"

namespace velto::ProductsPanel {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// A plain function is called back, so what it hears and answers lies outside the tests.
std::vector<double> percentages;
// How many progress calls are answered with "go on". With 2, the first two calls get 0 and the
// third gets 1, which cancels the update.
std::size_t callsToAnswer = 0;

int answer(double percent) {
  percentages.push_back(percent);
  return percentages.size() > callsToAnswer ? 1 : 0;
}

// The constructor makes a medium with one row in each of four tables, whereas the local store
// doesn't exist until a test calls makeLocalStore() or update().
class MdbMergeTest : public test::StoresFixture,
                     public testing::WithParamInterface<test::FirstComer> {
 protected:
  MdbMergeTest() : StoresFixture(GetParam()) {
    // The globals outlive a test, so what the last one left has to go. 1000 is far above the 29
    // calls counted below, so nothing is cancelled unless a test asks for it.
    percentages.clear();
    callsToAnswer = 1000;
    const std::string folder = machine / "medium";
    std::filesystem::create_directory(folder);
    StoreSession* session = nullptr;
    // Opening with true as the last argument creates the database and its tables, which the
    // INSERTs below rely on.
    EXPECT_EQ(mdbOpenSessionWithPath(&session, folder.c_str(), true), 0);
    EXPECT_EQ(mdbCloseSession(session), 0);
    giveToFirstComer(folder);  // he unpacked it
    giveToFirstComer(folder + "/Media_db.db");
    onMedium("INSERT INTO Suites VALUES ('{Draw}', 'new', 'Art', 'It''s new')");
    onMedium("INSERT INTO Payloads VALUES ('{Core}', 'Suite', 'Core', '2.0', 'normal')");
    onMedium("INSERT INTO PayloadData VALUES ('{Core}', '0', 'Note', 'x')");
    onMedium("INSERT INTO DependencyData VALUES ('{Core}', NULL, 'required', 'f', 'n', NULL)");
  }

  // The connection lasts for one statement, so it holds no lock on the medium when update() reads
  // it.
  Rows onMedium(const std::string& sql) {
    return test::Database(machine / "medium/Media_db.db").run(sql);
  }
  void makeNewer() { onMedium("UPDATE pcd_meta SET value = 9"); }

  // What the installer knew before.
  void makeLocalStore() {
    // {Draw} is on the medium too, there with the group "new", while {Edit} is known only here.
    // Which of the two change tells a merge from a copy: "{Edit}|old" survives just the merge.
    create(Store::Media);
    rows(Store::Media, "INSERT INTO Suites VALUES ('{Draw}', 'old', 'Art', 'Draw')");
    rows(Store::Media, "INSERT INTO Suites VALUES ('{Edit}', 'old', 'Art', 'Edit')");
  }
  Rows localProducts() { return rows(Store::Media, "SELECT ProductID, group_name FROM Suites"); }

  int update(int (*progress)(double percent) = answer) {
    return UpdateLocalMediaDB((machine / "medium").c_str(), progress);
  }
  // The local store's result and version, when it is opened.
  void expectLocalVersion(const std::string& version) {
    // Opening the store the usual way comes first, because a store marked as newer than this
    // system would show itself there.
    create(Store::Media);
    EXPECT_THAT(rows(Store::Media, "SELECT value FROM pcd_meta ORDER BY key"),
                ElementsAre("1", version));
  }
};

INSTANTIATE_TEST_SUITE_P(, MdbMergeTest, test::eachFirstComer, test::nameOf);

TEST_P(MdbMergeTest, TheFirstMediumIsCopied) {
  EXPECT_EQ(update(), 0);
  EXPECT_EQ(test::contentOf(pathOf(Store::Media)), test::contentOf(machine / "medium/Media_db.db"));
  EXPECT_EQ(percentages.front(), 0);
  EXPECT_EQ(percentages.back(), 100);

  // Without the file, the next update is a first one again.
  std::filesystem::remove(pathOf(Store::Media));
  // The list isn't cleared and goes on growing, so this allows two more calls and cancels at the
  // third. By then a part may be copied, and none of it may stay behind as the store.
  callsToAnswer = percentages.size() + 2;
  EXPECT_EQ(update(), 18);
  EXPECT_FALSE(std::filesystem::exists(pathOf(Store::Media)));
}

// The payloads that an installer commits afterwards would still be there.
TEST_P(MdbMergeTest, TheFirstMediumOutlastsAPowerCut) {
  const test::PowerCut power;
  EXPECT_EQ(update(), 0);
  power.happenIn(machine / "Library");
  EXPECT_THAT(localProducts(), ElementsAre("{Draw}|new"));
}

TEST_P(MdbMergeTest, LaterOnesReplaceAndAddRows) {
  makeLocalStore();
  EXPECT_EQ(update(), 0);
  EXPECT_THAT(localProducts(), UnorderedElementsAre("{Draw}|new", "{Edit}|old"));
  EXPECT_THAT(rows(Store::Media, "SELECT display_name FROM Suites WHERE group_name = 'new'"),
              ElementsAre("It's new"));
  EXPECT_THAT(rows(Store::Media, "SELECT * FROM PayloadData"), ElementsAre("{Core}|0|Note|x"));
  EXPECT_THAT(rows(Store::Media, "SELECT * FROM DependencyData"),
              ElementsAre("{Core}||required|f|n|"));

  // Once at the start, for each of the 11 tables twice, and for each of the 6 rows.
  ASSERT_EQ(percentages.size(), 29u);
  // The start and a first pass over the 11 tables make 12 calls, during which no row is done yet.
  // The 6 rows are the constructor's four and the two of pcd_meta, so 1 + 2 * 11 + 6 gives the 29.
  EXPECT_THAT(std::vector(percentages.begin(), percentages.begin() + 12), Each(0));
  EXPECT_TRUE(std::ranges::is_sorted(percentages));
  EXPECT_EQ(percentages.back(), 100);
  EXPECT_EQ(update(nullptr), 0);
}

TEST_P(MdbMergeTest, LaterOnesMayHoldMoreThanOurs) {
  // Notes and the statistics of ANALYZE are tables that the local store doesn't know, and the
  // merge passes over them. EULA_Files is made anew with the same columns but without types or
  // keys, and its row still has to arrive.
  for (const char* more :
       {"CREATE TABLE Notes (a)", "INSERT INTO Notes VALUES ('x')", "ANALYZE",
        "DROP TABLE EULA_Files", "CREATE TABLE EULA_Files (productID, langCode, eula)",
        "INSERT INTO EULA_Files VALUES ('{Draw}', 'en', 'last')"}) {
    ASSERT_THAT(onMedium(more), IsEmpty()) << more;
  }
  makeLocalStore();
  EXPECT_EQ(update(), 0);
  EXPECT_THAT(rows(Store::Media, "SELECT eula FROM EULA_Files"), ElementsAre("last"));
  EXPECT_EQ(percentages.back(), 100);
}

// Whoever is first makes the local store; nobody may take its place.
TEST_P(MdbMergeTest, TheFirstMediumReplacesNoStoreThatAppearsMeanwhile) {
  // The progress parameter is a plain function pointer, so the lambda may capture nothing and
  // reaches the test through this static.
  static std::function<void()> whileCopying;
  whileCopying = [this] { makeLocalStore(); };
  const auto progress = [](double percent) {
    // A percentage above 0 means that the copy is under way. exchange() empties the function
    // before it is called, so the local store is made once.
    if (percent > 0 && whileCopying) std::exchange(whileCopying, nullptr)();
    return 0;
  };
  EXPECT_EQ(update(progress), 0);
  // "{Edit}|old" shows that the rows were merged into the store that appeared, instead of the copy
  // being put in its place.
  EXPECT_THAT(localProducts(), UnorderedElementsAre("{Draw}|new", "{Edit}|old"));
  EXPECT_THAT(rows(Store::Media, "PRAGMA integrity_check"), ElementsAre("ok"));
}

// Whoever unpacked the medium may still write it.
TEST_P(MdbMergeTest, AMediumThatChangesDuringTheCopyDoesNotBecomeTheStore) {
  static std::string medium;
  medium = machine / "medium/Media_db.db";
  const auto damage = [](double percent) {
    if (percent > 0 && percent < 100) {
      // Opening for reading as well keeps the content; for writing alone, the file would be
      // emptied.
      std::ofstream file(medium, std::ios::in | std::ios::ate);
      // This counts back from the end, so the medium has to be at least 20000 bytes long, or the
      // seek fails and nothing is damaged.
      file.seekp(-20000, std::ios::end);
      file << std::string(20000, 'x');
    }
    return 0;
  };
  // The medium was in order when the update began, so a check before the copy is not enough to
  // notice this.
  EXPECT_EQ(update(damage), -16);
  EXPECT_FALSE(std::filesystem::exists(pathOf(Store::Media)));
}

// Its maker's triggers would run for everybody who uses the store, root too.
TEST_P(MdbMergeTest, TriggersOfTheFirstMediumDoNothing) {
  onMedium("CREATE TRIGGER foreign_one AFTER INSERT ON Suites BEGIN DELETE FROM Payloads; END");
  onMedium("CREATE TRIGGER foreign_two AFTER DELETE ON Suites BEGIN DELETE FROM Payloads; END");
  EXPECT_EQ(update(), 0);
  // The copy is exact, triggers included. They are in the store's file, and the steps below show
  // that they don't run.
  EXPECT_EQ(test::contentOf(pathOf(Store::Media)), test::contentOf(machine / "medium/Media_db.db"));

  // This merge writes the row {Draw} into Suites again. If foreign_one ran, it would empty
  // Payloads.
  EXPECT_EQ(update(), 0) << "a later one";
  StoreSession* session = nullptr;
  ASSERT_EQ(mdbOpenSession(&session, dbcore::kOpenOrCreate), 0);
  EXPECT_EQ(queryNR(session, "INSERT INTO SuitePayloads VALUES ('{Draw}', '{Core}')"), 0);
  // This would set off foreign_two, yet {Core} has to stay in Payloads. The store's own trigger
  // does run and removes the link that was inserted just before.
  EXPECT_EQ(queryNR(session, "DELETE FROM Suites"), 0);
  EXPECT_EQ(mdbCloseSession(session), 0);
  EXPECT_THAT(rows(Store::Media, "SELECT PayloadID FROM Payloads"), ElementsAre("{Core}"));
  EXPECT_THAT(rows(Store::Media, "SELECT * FROM SuitePayloads"), IsEmpty()) << "ours do run";
}

// No later medium could be merged, and this one never ends.
TEST_P(MdbMergeTest, AViewInThePlaceOfATableStaysOnItsMedium) {
  onMedium("DROP TABLE pcd_meta");
  // The recursion has no limit, so reading this view to its end would hang the update.
  onMedium(
      "CREATE VIEW pcd_meta AS WITH RECURSIVE n(key, value) AS "
      "(SELECT 1, 1 UNION ALL SELECT key + 1, 1 FROM n) SELECT * FROM n");
  // In the first round there is no local store, and copying the file would bring the view along.
  // In both rounds pcd_meta has to be a table of our own with version 3.
  for (const char* which : {"first", "later"}) {
    EXPECT_EQ(update(), 0) << which;
    EXPECT_THAT(localProducts(), ElementsAre("{Draw}|new"));
    expectLocalVersion("3");
  }
}

// The versions on a medium are those of its own tables.
TEST_P(MdbMergeTest, AMediumForANewerSystemDoesNotLockThisOneOut) {
  makeNewer();
  EXPECT_EQ(update(), 0) << "the first medium";
  expectLocalVersion("3");
  EXPECT_THAT(localProducts(), ElementsAre("{Draw}|new"));
  EXPECT_EQ(update(), 0);
  expectLocalVersion("3");
  EXPECT_EQ(percentages.back(), 100);
  // The update only reads the medium, so the 9 is still there.
  EXPECT_THAT(onMedium("SELECT DISTINCT value FROM pcd_meta"), ElementsAre("9"));

  // To the engine, a name in capitals is the same table.
  onMedium("ALTER TABLE pcd_meta RENAME TO other");
  // The detour over another name is needed, as SQLite refuses to rename a table to a name that
  // differs just in capitals.
  onMedium("ALTER TABLE other RENAME TO PCD_META");
  EXPECT_EQ(update(), 0);
  expectLocalVersion("3");
}

TEST_P(MdbMergeTest, WhoeverCancelsChangesNothing) {
  makeLocalStore();
  // Cancels at each of the 29 calls in turn. Even a no to the last one, with 28 answered before
  // it, has to leave the old rows, so the changes are committed only after that call.
  for (callsToAnswer = 0; callsToAnswer < 29; ++callsToAnswer) {
    percentages.clear();
    ASSERT_EQ(update(), 18) << callsToAnswer;
    // After a no, the function isn't called again.
    ASSERT_EQ(percentages.size(), callsToAnswer + 1);
    ASSERT_THAT(localProducts(), UnorderedElementsAre("{Draw}|old", "{Edit}|old")) << callsToAnswer;
  }
  percentages.clear();
  // The loop leaves callsToAnswer at 29, which is exactly enough for the whole merge.
  EXPECT_EQ(update(), 0);
}

TEST_P(MdbMergeTest, TellsWhatIsMissing) {
  EXPECT_EQ(UpdateLocalMediaDB((machine / "missing").c_str(), answer), 8);
  userId = 501;
  EXPECT_EQ(update(), 11) << "only root makes the folders";
  userId = 0;
  {
    // The replacement lasts as long as this object, hence the block around it.
    const auto noFolders = platform::localFolder.replaceWith(
        [](platform::LocalFolder, bool) { return std::string(); });
    EXPECT_EQ(update(), 1);
  }
  // A folder now stands where the database file belongs, and it isn't empty, so it can't simply be
  // replaced.
  std::filesystem::create_directories(pathOf(Store::Media) + "/folder");
  EXPECT_EQ(update(), -16);
}

TEST_P(MdbMergeTest, ABusyStoreKeepsItsRows) {
  makeLocalStore();
  const test::EngineClock waits;
  const Rows before = localProducts();
  // The first lock keeps others from reading as well, the second just from writing. The update
  // gives up on either with 14.
  for (const char* lock : {"BEGIN EXCLUSIVE", "BEGIN IMMEDIATE"}) {
    test::Database other(pathOf(Store::Media));
    other.run(lock);
    EXPECT_EQ(update(), 14) << lock;
    other.run("ROLLBACK");
    EXPECT_EQ(localProducts(), before) << lock;
  }
  // A reader lets others write, but not commit.
  test::Database reader(pathOf(Store::Media));
  reader.run("BEGIN");
  // BEGIN alone takes no lock; the read does, and keeps it until the COMMIT. The update can
  // prepare its changes but not commit them, and has to take them back.
  reader.run("SELECT * FROM Suites");
  EXPECT_EQ(update(), 14);
  reader.run("COMMIT");
  EXPECT_EQ(localProducts(), before);
  EXPECT_EQ(update(), 0);
}

TEST_P(MdbMergeTest, ADamagedStoreOrMediumTakesNothingAway) {
  makeLocalStore();
  const Rows before = localProducts();
  // The medium's Suites now has one column more than the local table, so its rows don't fit. The
  // local rows stay as they were, which a merge half done would not leave.
  onMedium("ALTER TABLE Suites ADD COLUMN more");
  EXPECT_EQ(update(), 12) << "other columns than here";
  EXPECT_EQ(localProducts(), before);
  const std::string damaged(5000, 'x');
  const std::string medium = test::contentOf(machine / "medium/Media_db.db");
  // 5000 letters are no database at all, which gives 4 where the extra column gave 12.
  machine.write("medium/Media_db.db", damaged);
  EXPECT_EQ(update(), 4);
  EXPECT_EQ(localProducts(), before);

  // Somebody may still repair the local store.
  machine.write("medium/Media_db.db", medium);
  // This replaces the local store with the same letters. The medium is valid again, but its rows
  // must not be put over a file that somebody may still want to rescue.
  std::ofstream(pathOf(Store::Media)) << damaged;
  EXPECT_EQ(update(), 4);
  EXPECT_EQ(test::contentOf(pathOf(Store::Media)), damaged);
}

// It would be the local store from then on, and no later medium could mend that.
TEST_P(MdbMergeTest, ADamagedFirstMediumIsNotCopied) {
  const std::string medium = machine / "medium/Media_db.db", content = test::contentOf(medium);
  // The first damage cuts the file off after 5000 bytes; the second keeps its length and spoils
  // the pages of Suites, so the length alone gives nothing away.
  const std::function<void()> damages[] = {
      [&] { std::filesystem::resize_file(medium, 5000); },
      [&] { test::damagePages(medium, "name = 'Suites'"); },
  };
  for (const auto& damage : damages) {
    damage();
    EXPECT_EQ(update(), 4);
    machine.write("medium/Media_db.db", content);
    // The failed attempt may leave nothing that stands in the way of the intact medium.
    EXPECT_EQ(update(), 0);
    EXPECT_THAT(localProducts(), ElementsAre("{Draw}|new"));
    // The next damage has to meet a machine without a local store again.
    std::filesystem::remove(pathOf(Store::Media));
  }
}

// Others have written it, whoever owns it here.
TEST_P(MdbMergeTest, AMediumThatHasNoEndIsDamaged) {
  test::makeEndless(machine / "medium/Media_db.db", "Suites");
  // The read of Suites would go on for good, so the update has to stop by itself; otherwise this
  // test would hang.
  EXPECT_EQ(update(), 4);
  EXPECT_THAT(localProducts(), IsEmpty());
}

// It would compute for everybody who uses the store.
TEST_P(MdbMergeTest, AMediumThatComputesIsDamaged) {
  // A generated column is computed when its row is read. Each zero byte becomes two hex digits, so
  // every read of a row would build a text of 800 million characters.
  EXPECT_THAT(onMedium("ALTER TABLE Suites ADD more AS (hex(zeroblob(400000000)))"), IsEmpty());
  EXPECT_EQ(update(), 4);
  EXPECT_THAT(localProducts(), IsEmpty());
}

// Who may only read the store couldn't read its log.
TEST_P(MdbMergeTest, AWriteAheadLogStaysOnItsMedium) {
  onMedium("PRAGMA journal_mode = WAL");
  // The first comer may have been given the medium, and then this journal mode is reason enough to
  // refuse it.
  if (first == test::FirstComer::User) {
    EXPECT_EQ(update(), 11) << "others may write the log";
    return;
  }
  EXPECT_EQ(update(), 0);
  EXPECT_THAT(localProducts(), ElementsAre("{Draw}|new"));
  // The write-ahead mode is recorded in the database file itself, so a plain copy would carry it
  // over. The mode "delete" shows that the rows went into a file of our own.
  EXPECT_THAT(rows(Store::Media, "PRAGMA journal_mode"), ElementsAre("delete"));
}

TEST_P(MdbMergeTest, TheFirstMediumMayHoldMoreThanOurs) {
  // The additions pile up on the medium, yet with each of them the file is still copied unchanged.
  // Unlike the view in an earlier test, AllNotes takes the name of no table of ours.
  for (const char* more :
       {"ANALYZE", "ALTER TABLE Suites ADD COLUMN more", "CREATE TABLE Notes (a)",
        "CREATE INDEX byNote ON Notes (a)", "CREATE VIEW AllNotes AS SELECT a FROM Notes"}) {
    onMedium(more);
    EXPECT_EQ(update(), 0) << more;
    EXPECT_EQ(test::contentOf(pathOf(Store::Media)),
              test::contentOf(machine / "medium/Media_db.db"))
        << more;
    std::filesystem::remove(pathOf(Store::Media));
  }
}

// The engine takes the journal for that of the new file, and undoes a change that it never had.
TEST_P(MdbMergeTest, AJournalWithoutItsStoreIsHarmless) {
  makeLocalStore();
  const std::string journal = pathOf(Store::Media) + "-journal";
  // Kills the writer at its first change to the files, then at the second and so on, until it
  // finishes without being killed and the loop ends. This covers the moments at which a journal is
  // left behind.
  for (int change = 0;
       test::killAtChange(change, [this] { rows(Store::Media, "DELETE FROM Suites"); }); ++change) {
    const bool isLeft = std::filesystem::exists(journal);
    // Just the store goes, so a journal that is left lies beside the name that the new store will
    // get.
    std::filesystem::remove(pathOf(Store::Media));
    ASSERT_EQ(update(), 0) << change;
    ASSERT_THAT(localProducts(), ElementsAre("{Draw}|new")) << change << isLeft;
    // The right product alone isn't enough, since an old journal could also spoil pages that this
    // query doesn't touch.
    ASSERT_THAT(rows(Store::Media, "PRAGMA integrity_check"), ElementsAre("ok")) << change;
    // The next round needs the old local rows again, for the writer to delete.
    std::filesystem::remove(pathOf(Store::Media));
    makeLocalStore();
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
