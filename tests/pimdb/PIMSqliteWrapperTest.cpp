/*
 * Follows a connection through its life: opening, refusing a second open, reopening, transactions,
 * waiting for a busy file and closing. Several wrappers often share one path, to show what closing
 * one means for the others, and rows() then looks at whatever file has that path. A failed open
 * still leaves the wrapper initialized, so closeDB() has to come before the next try. Waiting is
 * measured with replaced clocks.
 */
#include "pimdb/PIMSqliteWrapper.h"

#include "platform/Clock.h"
#include "tests/pimdb/WrapperFixture.h"
#include "tests/support/EngineClock.h"
#include "tests/support/EngineOpen.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

class PIMSqliteWrapperTest : public test::WrapperFixture {};

TEST_F(PIMSqliteWrapperTest, AReaderMakesNoFile) {
  EXPECT_FALSE(open(PIMDBOpenMode::ReadOnly));
  // 14 is SQLITE_CANTOPEN. SQLite hands out a connection even when opening fails, and that still
  // has to be closed.
  EXPECT_EQ(wrapper.getLastSqliteError(), 14);
  EXPECT_TRUE(wrapper.isInitialized());
  EXPECT_TRUE(wrapper.closeDB());
  EXPECT_FALSE(wrapper.isInitialized());
  EXPECT_FALSE(std::filesystem::exists(path));
  EXPECT_THAT(
      logger.lines,
      ElementsAre("logMessage: Error unable to open Sqlite Data base from the path: " + path,
                  "logInfo: PIMSqlite closeDB status 0"));
}

TEST_F(PIMSqliteWrapperTest, RefusesASecondOpen) {
  EXPECT_FALSE(wrapper.initWithDBPath(nullptr, PIMDBOpenMode::ReadWrite));
  // openDB() takes no path and relies on one from an earlier initWithDBPath(), which the null
  // pointer didn't provide.
  EXPECT_FALSE(wrapper.openDB(PIMDBOpenMode::ReadWrite));
  EXPECT_THAT(logger.lines.back(), EndsWith("DatabaseFilePath is empty, Could not reInitialize"));
  ASSERT_TRUE(open());
  logger.lines.clear();
  EXPECT_FALSE(wrapper.openDB(PIMDBOpenMode::ReadWrite));
  EXPECT_FALSE(open());
  EXPECT_THAT(logger.lines, Each("logWarning: PIMSqlite is already initialized, Could not "
                                 "reInitialize"));
  // The refused calls must not have harmed the connection that was already open.
  EXPECT_TRUE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
}

TEST_F(PIMSqliteWrapperTest, OpensTheSameFileAgain) {
  ASSERT_TRUE(open());
  ASSERT_TRUE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  ASSERT_TRUE(wrapper.closeDB());
  // Uses the path remembered from before the close, this time in another mode: reading works, and
  // writing gives error 8, SQLITE_READONLY.
  ASSERT_TRUE(wrapper.openDB(PIMDBOpenMode::ReadOnly));
  int count = 0;
  EXPECT_TRUE(wrapper.getNumberOfRowsWithMapInTable({}, kProducts, count));
  EXPECT_EQ(count, 1);
  EXPECT_FALSE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "B"}}, kProducts));
  EXPECT_EQ(wrapper.getLastSqliteError(), 8);
}

TEST_F(PIMSqliteWrapperTest, WithoutAConnectionTheLastErrorStays) {
  // An arbitrary value that must survive, because no statement reaches SQLite without a
  // connection.
  wrapper.setLastSqliteError(7);
  EXPECT_FALSE(wrapper.executeGeneralSQLQueryWithLog("SELECT 1"));
  EXPECT_EQ(wrapper.getLastSqliteError(), 7);
  EXPECT_THAT(logger.lines, ElementsAre("logWarning: PIMSqlite not initialized. Not executing the "
                                        "SQL Query"));
  // Closing what isn't open counts as a success.
  EXPECT_TRUE(wrapper.closeDB());
}

// Whoever else has it open would otherwise write into a file without a name.
TEST_F(PIMSqliteWrapperTest, ANewFileStaysWhateverItsMakerWrote) {
  const struct {
    const char* what;
    // Lambdas without captures convert to this pointer, so the wrapper is passed as an argument.
    void (*write)(PIMSqliteWrapper& maker);
    // The codes expected at the end: "B" from the other wrapper, and "A" if the maker's row was
    // committed.
    std::vector<std::string> products;
  } cases[] = {
      {"nothing", [](PIMSqliteWrapper&) {}, {"B"}},
      {"unfinished transaction",
       [](PIMSqliteWrapper& maker) {
         // The transaction is still open when the maker closes, which rolls it back, so "A" is
         // gone.
         EXPECT_TRUE(maker.beginTransction("Install"));
         EXPECT_TRUE(maker.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
       },
       {"B"}},
      {"finished transaction",
       [](PIMSqliteWrapper& maker) {
         // The quotes must be escaped the same way at both ends of the transaction.
         EXPECT_TRUE(maker.beginTransction("a \"quoted\" name"));
         EXPECT_TRUE(maker.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
         EXPECT_TRUE(maker.endTransaction("a \"quoted\" name"));
       },
       {"A", "B"}},
      {"row without a transaction",
       [](PIMSqliteWrapper& maker) {
         EXPECT_TRUE(maker.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
       },
       {"A", "B"}},
  };
  for (const auto& [what, write, products] : cases) {
    PIMSqliteWrapper maker, other;
    ASSERT_TRUE(maker.initWithDBPath(path.c_str(), PIMDBOpenMode::ReadWrite)) << what;
    ASSERT_TRUE(other.initWithDBPath(path.c_str(), PIMDBOpenMode::ReadWrite)) << what;
    write(maker);
    EXPECT_TRUE(maker.closeDB());
    // The other wrapper has been open since before the maker closed. Had the close removed the
    // file, this insert could still succeed, but rows() would not find "B" under the path.
    EXPECT_TRUE(other.insertRecordWithMapIntoTable({{"SAPCode", "B"}}, kProducts)) << what;
    EXPECT_EQ(rows("SELECT SAPCode FROM product_installation_info"), products) << what;
    std::filesystem::remove(path);
  }
}

// Somebody removed the file that this one made, and another program has begun a new one.
TEST_F(PIMSqliteWrapperTest, NeverDeletesAFileThatItDidNotMake) {
  ASSERT_TRUE(open());
  std::filesystem::remove(path);
  PIMSqliteWrapper third;
  ASSERT_TRUE(third.initWithDBPath(path.c_str(), PIMDBOpenMode::ReadWrite));
  EXPECT_TRUE(third.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  // The path now leads to the file of the third wrapper, so having made a file there once gives no
  // right to remove it.
  EXPECT_TRUE(wrapper.closeDB());
  EXPECT_THAT(rows("SELECT SAPCode FROM product_installation_info"), ElementsAre("A"));
}

// A reader can't lock out the writer, who would go on in a file without a name.
TEST_F(PIMSqliteWrapperTest, AReaderDoesNotDeleteAFileThatAppearsWhileItOpens) {
  PIMSqliteWrapper writer;
  // Runs while the reader is opening: the file doesn't exist when the open starts, but it does,
  // with an unfinished transaction, before the open is done.
  const test::EngineOpen install([&] {
    EXPECT_TRUE(writer.initWithDBPath(path.c_str(), PIMDBOpenMode::ReadWrite));
    EXPECT_TRUE(writer.beginTransction("Install"));
    EXPECT_TRUE(writer.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  });
  EXPECT_TRUE(open(PIMDBOpenMode::ReadOnly));
  EXPECT_TRUE(wrapper.closeDB());
  // The commit comes after the reader has closed, so "A" is found under the path only if the
  // reader left the file in place.
  EXPECT_TRUE(writer.endTransaction("Install"));
  EXPECT_THAT(rows("SELECT SAPCode FROM product_installation_info"), ElementsAre("A"));
}

TEST_F(PIMSqliteWrapperTest, TriesABusyFileSixTimes) {
  ASSERT_TRUE(open());
  test::Database other(path);
  test::EngineClock clock;
  // An exclusive lock keeps the wrapper from even reading, so the insert waits until it gives up.
  ASSERT_THAT(other.run("BEGIN EXCLUSIVE"), IsEmpty());
  logger.lines.clear();
  EXPECT_FALSE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  EXPECT_EQ(wrapper.getLastSqliteError(), 5);
  EXPECT_EQ(clock.waitedMs(), 6000);
  // The tries in between log nothing; one pair of lines reports the final failure.
  EXPECT_THAT(logger.lines,
              ElementsAre("logMessage: error : database is locked",
                          "logMessage: ERROR Failed to execute insert query INSERT INTO "
                          "product_installation_info( SAPCode ) VALUES ( ? )"));

  // The clock stands at 6000 after the first insert, so the second would give up at 12000. The
  // lock goes at 11500, just in time for a last try.
  clock.at(11500, [&] { other.run("ROLLBACK"); });
  EXPECT_TRUE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  EXPECT_EQ(wrapper.getLastSqliteError(), 0);
}

TEST_F(PIMSqliteWrapperTest, TransactionsDoNotNest) {
  ASSERT_TRUE(open());
  ASSERT_TRUE(wrapper.beginTransction("one"));
  ASSERT_TRUE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  logger.lines.clear();
  // The quote inside the name is doubled in the statement, as SQL demands within a quoted name.
  EXPECT_FALSE(wrapper.beginTransction("t\"wo"));
  EXPECT_THAT(
      logger.lines,
      ElementsAre("logMessage: error : cannot start a transaction within a transaction",
                  "logError: ERROR Faild to beginTransction BEGIN TRANSACTION \"t\"\"wo\""));
  // The refused begin leaves the first transaction intact, so it can be rolled back. After that
  // none is open, and ending it fails.
  EXPECT_TRUE(wrapper.rolebackTransaction("one"));
  EXPECT_FALSE(wrapper.endTransaction("one"));
  EXPECT_THAT(rows("SELECT * FROM product_installation_info"), IsEmpty());
}

// A row handler can close the database only after the statement that it serves.
TEST_F(PIMSqliteWrapperTest, ARunningStatementDelaysTheClose) {
  int pauses = 0;
  // Counts the pauses instead of sleeping, for as long as the returned object lives.
  const auto clock = platform::sleepMs.replaceWith([&](double milliseconds) {
    EXPECT_EQ(milliseconds, 500);
    ++pauses;
  });
  ASSERT_TRUE(open());
  const auto close = [](void* wrapper, int, const char* const*, const char* const*) {
    EXPECT_FALSE(static_cast<PIMSqliteWrapper*>(wrapper)->closeDB());
    // A result other than 0 makes SQLite stop the query, which is why the call below fails. It
    // also keeps the handler from running for the second row of pim_meta, which would double the
    // pauses.
    return 1;
  };
  logger.lines.clear();
  EXPECT_FALSE(wrapper.executeGeneralSQLQueryWithCallbackAndContext("SELECT * FROM pim_meta", close,
                                                                    &wrapper));
  // One close pauses five times, 500 ms each, before it gives up with status 5, SQLITE_BUSY.
  EXPECT_EQ(pauses, 5);
  EXPECT_THAT(logger.lines, testing::IsSupersetOf({"logInfo: PIMSqlite closeDB status 5",
                                                   "logMessage: Failed to close PIMSqlite DB"}));
  EXPECT_TRUE(wrapper.isInitialized());
  // After a failed close the connection must still work, and closing succeeds once the statement
  // has ended.
  EXPECT_TRUE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  EXPECT_TRUE(wrapper.closeDB());
  EXPECT_THAT(rows("SELECT SAPCode FROM product_installation_info"), ElementsAre("A"));
}

}  // namespace
