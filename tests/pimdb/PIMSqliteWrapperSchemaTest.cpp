/*
 * Opens database files in various states and checks what the open makes of them: a new file gets
 * its tables, one of version 1 is rebuilt as version 2, a current one stays as it is, and others
 * are refused with their rows intact. Tests prepare a file with plain SQL or raw bytes, open it
 * through the wrapper, then compare its rows or bytes with those from before. The pim_meta table
 * holds the version, and its absence counts as version 1. The later tests let two threads open one
 * file, or kill a process in the middle of its changes and check what the next program finds.
 */
#include <thread>

#include "tests/pimdb/WrapperFixture.h"
#include "tests/support/EngineClock.h"
#include "tests/support/KilledWriter.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;

using Rows = std::vector<std::string>;

// A row for each table of version 1.
constexpr struct {
  // Used in SQL as it stands and as the prefix of the lines that oldContent() returns.
  const char* table;
  // Serves both the CREATE TABLE and the later SELECT, so the same columns are compared after an
  // update has added others. The processor family columns are absent, since version 1 had none.
  const char* columns;
  // SQL literals in the order of the columns. The doubled quote in 'it''s' stores a single one, a
  // value that an update must carry over unharmed.
  const char* row;
} kOldTables[] = {
    {"product_installation_info", "SAPCode, ProductVersion, Status", "'A', '1.0', 1"},
    {"package_installation_info", "SAPCode, ProductVersion, PackageName, PackageVersion",
     "'A', '1.0', 'P', '1'"},
    {"product_installation_meta_info", "SAPCode, ProductVersion, Key, Value",
     "'A', '1.0', 'Name', 'it''s'"},
    {"package_installation_meta_info",
     "SAPCode, ProductVersion, PackageName, PackageVersion, Key, Value",
     "'A', '1.0', 'P', '1', 'Type', 'x'"},
    {"product_reference_info",
     "SAPCode, ProductVersion, ReferencingSAPCode, ReferencingProductVersion, Type",
     "'A', '1.0', 'B', '2.0', ''"},
    {"Package_reference_info", "PackageName, PackageVersion, SAPCode, ProductVersion, Type",
     "'P', '1', 'A', '1.0', ''"},
    {"user_action_info", "SAPCode, ProductVersion, Action, TimeOfAction",
     "'A', '1.0', 'install', '2014'"},
};

// An update drops these indexes by name and fails if one is missing, so a file needs all four to
// pass as version 1. The tests find them by their common ending "index_all".
constexpr const char* kOldIndexes[][2] = {
    {"PackageInstallationInfo_index_all", "package_installation_info"},
    {"PackageInstallationMetaInfo_index_all", "package_installation_meta_info"},
    {"ProductInstallationInfo_index_all", "product_installation_info"},
    {"ProductInstallationMetaInfo_index_all", "product_installation_meta_info"},
};

class PIMSqliteWrapperSchemaTest : public test::WrapperFixture {
 protected:
  // Writes a version 1 file with plain SQL, without the wrapper and without a pim_meta table. The
  // tables must not exist yet, so tests that call it in a loop remove the file in between. The
  // connection ends with the function, before a wrapper opens the file.
  void makeVersion1() {
    test::Database file(path);
    file.run("BEGIN");
    for (const auto& [table, columns, row] : kOldTables) {
      const std::string name = table;
      EXPECT_THAT(file.run("CREATE TABLE " + name + " (" + columns + ")"), IsEmpty());
      EXPECT_THAT(file.run("INSERT INTO " + name + " VALUES (" + row + ")"), IsEmpty());
    }
    for (const auto& [index, table] : kOldIndexes) {
      file.run(std::string("CREATE INDEX ") + index + " ON " + table + " (SAPCode)");
    }
    EXPECT_THAT(file.run("COMMIT"), IsEmpty());
  }

  // The content of the tables, as far as version 1 knew it.
  Rows oldContent() {
    Rows content;
    for (const auto& [table, columns, row] : kOldTables) {
      for (const std::string& found : rows(std::string("SELECT ") + columns + " FROM " + table)) {
        content.push_back(table + (" " + found));
      }
    }
    return content;
  }

  // Opens the file as a program that runs after this one.
  bool opens(PIMDBOpenMode mode = PIMDBOpenMode::ReadWrite) {
    PIMSqliteWrapper later;
    return later.initWithDBPath(path.c_str(), mode);
  }

  // Descending order puts "schema_version" before "schema_compatibility_version", because "v"
  // sorts after "c"; areCurrent expects them that way round.
  const std::string versions = "SELECT Key, Value FROM pim_meta ORDER BY Key DESC";
  const testing::Matcher<Rows> areCurrent =
      ElementsAre("schema_version|2", "schema_compatibility_version|1");
};

TEST_F(PIMSqliteWrapperSchemaTest, MakesTheTablesOfANewFile) {
  ASSERT_TRUE(open());
  EXPECT_THAT(logger.lines, ElementsAre("logMessage: Success sqlite3_open from the path: " + path,
                                        "logInfo: successfully created the PIM table schemas",
                                        "logInfo: PIM Database is Up To Date"));
  const char* const statements[] = {
      "CREATE TABLE product_installation_info ( SAPCode varchar(36), ProductVersion varchar(36), "
      "ProcessorFamily varchar(36), Status INT, constraint pk PRIMARY KEY (SAPCode, "
      "ProductVersion, ProcessorFamily) )",
      "CREATE TABLE package_installation_info ( SAPCode varchar(36), ProductVersion varchar(36), "
      "ProcessorFamily varchar(36), PackageName varchar(36), PackageVersion varchar(36), "
      "constraint pk PRIMARY KEY (SAPCode, ProductVersion, ProcessorFamily, PackageName, "
      "PackageVersion) )",
      "CREATE TABLE product_installation_meta_info ( SAPCode varchar(36), ProductVersion "
      "varchar(36), ProcessorFamily varchar(36), Key TEXT, Value TEXT, constraint pk PRIMARY KEY "
      "(SAPCode, ProductVersion, ProcessorFamily, Key) )",
      "CREATE TABLE package_installation_meta_info ( SAPCode varchar(36), ProductVersion "
      "varchar(36), ProcessorFamily varchar(36), PackageName  varchar(36), PackageVersion "
      "varchar(36), Key TEXT, Value TEXT, constraint pk PRIMARY KEY (SAPCode, ProductVersion, "
      "ProcessorFamily, PackageName, PackageVersion, Key) )",
      "CREATE TABLE product_reference_info ( SAPCode varchar(36), ProductVersion varchar(36), "
      "ProcessorFamily varchar(36), ReferencingSAPCode varchar(36), ReferencingProductVersion "
      "varchar(36), ReferencingProcessorFamily varchar(36), Type varchar, constraint pk PRIMARY "
      "KEY (SAPCode, ProductVersion, ProcessorFamily, ReferencingSAPCode, "
      "ReferencingProductVersion, ReferencingProcessorFamily) )",
      "CREATE TABLE Package_reference_info ( PackageName varchar(36), PackageVersion varchar(36), "
      "SAPCode varchar(36), ProductVersion varchar(36), ProcessorFamily varchar(36), Type TEXT,  "
      "constraint pk PRIMARY KEY (PackageName, PackageVersion, SAPCode, ProductVersion, "
      "ProcessorFamily) )",
      "CREATE TABLE user_action_info ( SAPCode varchar(36), ProductVersion varchar(36) , "
      "ProcessorFamily varchar(36), Action TEXT, TimeOfAction TEXT, constraint pk PRIMARY KEY "
      "(SAPCode, ProductVersion, ProcessorFamily, Action, TimeOfAction) )",
      "CREATE TABLE pim_meta ( Key TEXT, Value TEXT, constraint pk PRIMARY KEY ( Key) )"};
  // SQLite keeps the text of a CREATE statement as it was written, so spaces count in this
  // comparison, double ones included. The indexes that it makes for primary keys have no text and
  // are left out by the condition.
  EXPECT_THAT(rows("SELECT sql FROM sqlite_master WHERE sql IS NOT NULL"),
              testing::ElementsAreArray(statements));
  EXPECT_THAT(rows(versions), areCurrent);
}

TEST_F(PIMSqliteWrapperSchemaTest, LeavesACurrentFileAlone) {
  ASSERT_TRUE(open());
  ASSERT_TRUE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  ASSERT_TRUE(wrapper.closeDB());
  // The bytes are read between two connections. A second open that wrote anything, even the same
  // version again, could show up as a difference.
  const std::string content = test::contentOf(path);
  logger.lines.clear();
  ASSERT_TRUE(open());
  EXPECT_THAT(logger.lines,
              Contains("logInfo: PIM DB Schema is up to date. Current schema version is 2"));
  int version = 0, compatibilityVersion = 0;
  EXPECT_TRUE(wrapper.getPIMDbSchemaVersion(version, compatibilityVersion));
  EXPECT_EQ(version, 2);
  EXPECT_EQ(compatibilityVersion, 1);
  EXPECT_TRUE(wrapper.closeDB());
  EXPECT_EQ(test::contentOf(path), content);
}

TEST_F(PIMSqliteWrapperSchemaTest, KeepsEveryRowOfVersion1) {
  // The version may also be recorded, as 1, or have a place without a record.
  const std::vector<Rows> records = {
      {},
      {"CREATE TABLE pim_meta (Key PRIMARY KEY, Value)"},
      {"CREATE TABLE pim_meta (Key PRIMARY KEY, Value)",
       "INSERT INTO pim_meta VALUES ('schema_version', '1')"},
  };
  for (const Rows& record : records) {
    makeVersion1();
    for (const std::string& statement : record) rows(statement);
    const Rows content = oldContent();
    // One row for each of the seven tables. Without this check, two empty results would also
    // compare as equal.
    ASSERT_EQ(content.size(), 7u);
    // The size of the record, 0 to 2, tells in a failure message which case it was.
    ASSERT_TRUE(opens()) << record.size();
    EXPECT_EQ(oldContent(), content);
    for (const auto& old : kOldTables) {
      // Rows from before the update had no processor family, and the update gives them "64Bit".
      EXPECT_THAT(rows(std::string("SELECT ProcessorFamily FROM ") + old.table),
                  ElementsAre("64Bit"));
    }
    EXPECT_THAT(rows("SELECT ReferencingProcessorFamily FROM product_reference_info"),
                ElementsAre("64Bit"));
    EXPECT_THAT(rows("SELECT name FROM sqlite_master WHERE name LIKE '%index_all'"), IsEmpty());
    EXPECT_THAT(rows(versions), areCurrent);
    // The next round makes its tables anew and would fail on the ones that are there.
    std::filesystem::remove(path);
  }
}

// Its tables have the columns that a new file has, in the same order and with the same key.
TEST_F(PIMSqliteWrapperSchemaTest, AnUpdatedFileIsLikeANewOne) {
  const std::string columns =
      "SELECT t.name, c.* FROM sqlite_master t, pragma_table_info(t.name) c WHERE type = 'table' "
      "ORDER BY t.name, cid";
  makeVersion1();
  ASSERT_TRUE(opens());
  const Rows updated = rows(columns);
  // With the old file gone, the same path gives a new one; the result of the update was read
  // before that.
  std::filesystem::remove(path);
  ASSERT_TRUE(open());
  EXPECT_EQ(rows(columns), updated);
}

// Whatever isn't version 1 must not be rebuilt.
TEST_F(PIMSqliteWrapperSchemaTest, DoesNotTouchOtherFiles) {
  const std::string failedDrop =
      "logMessage: ERROR Faild to execute DROP INDEX "
      "ProductInstallationInfo_index_all ";
  makeVersion1();
  // A single missing index is enough to make this a file of another kind, though all tables and
  // rows are right.
  rows("DROP INDEX ProductInstallationInfo_index_all");
  const Rows content = oldContent();
  // The second round meets what the first one left, an empty pim_meta table, and must fail in the
  // same way instead of taking the file for a finished one.
  for (int i = 0; i < 2; ++i) {
    logger.lines.clear();
    EXPECT_FALSE(open());
    EXPECT_EQ(wrapper.getLastSqliteError(), 1);
    EXPECT_THAT(logger.lines, Contains(failedDrop));
    EXPECT_TRUE(wrapper.isPIMDbUpToDate()) << "there are tables";
    // A failed open leaves the wrapper initialized, so it has to be closed before it can open
    // again.
    EXPECT_TRUE(wrapper.closeDB());
  }
  EXPECT_EQ(oldContent(), content);
  // Just the index dropped above is gone. Any that the failed update had dropped before it stopped
  // must be back.
  EXPECT_THAT(rows("SELECT name FROM sqlite_master WHERE name LIKE '%index_all'"),
              testing::SizeIs(3));
  // The table for the version stays behind without a record, which reads as version 1 and not as
  // an update that was done.
  EXPECT_THAT(rows("SELECT count(*) FROM pim_meta"), ElementsAre("0"));
}

TEST_F(PIMSqliteWrapperSchemaTest, RefusesUnknownVersions) {
  // 3 is above the current version 2, and -1 is below the oldest one. Neither may be rebuilt or
  // even written to, hence the comparison of bytes.
  for (const char* version : {"3", "-1"}) {
    makeVersion1();
    rows(std::string("CREATE TABLE pim_meta AS SELECT 'schema_version' Key, '") + version +
         "' Value");
    const std::string content = test::contentOf(path);
    EXPECT_FALSE(open());
    EXPECT_EQ(wrapper.getLastSqliteError(), 1);
    EXPECT_TRUE(wrapper.closeDB());
    EXPECT_EQ(test::contentOf(path), content);
    std::filesystem::remove(path);
  }
}

TEST_F(PIMSqliteWrapperSchemaTest, AReaderChangesNothing) {
  // SQLite takes an empty file for an empty database, so the failure comes from the missing
  // tables: a reader may not make them, which gives error 8, SQLITE_READONLY.
  folder.write("zvpim.db", "");
  EXPECT_FALSE(open(PIMDBOpenMode::ReadOnly));
  EXPECT_EQ(wrapper.getLastSqliteError(), 8);
  EXPECT_TRUE(wrapper.closeDB());
  EXPECT_EQ(test::contentOf(path), "");

  // A file that has tables, but none of those needed, is no better for a reader than an empty one.
  rows("CREATE TABLE unrelated (a)");
  EXPECT_FALSE(open(PIMDBOpenMode::ReadOnly));
}

TEST_F(PIMSqliteWrapperSchemaTest, AReaderSeesVersion1AsIfItWereUpdated) {
  // Runs before and after the update with the same expectations. Before it, the file has no
  // ProcessorFamily column, yet conditions and results must treat each old row as "64Bit".
  const auto expectRows = [this] {
    for (const auto& old : kOldTables) {
      Map row{{"SAPCode", ""}, {"ProductVersion", ""}, {"ProcessorFamily", ""}};
      EXPECT_TRUE(wrapper.getMapValuesWithMapAndPredicatesFromTable(
          {{"ProcessorFamily", "64Bit"}}, " == ", " AND ", old.table, row));
      EXPECT_THAT(row, ElementsAre(Pair("ProcessorFamily", "64Bit"), Pair("ProductVersion", "1.0"),
                                   Pair("SAPCode", "A")))
          << old.table;
    }
    int count = 0;
    EXPECT_TRUE(wrapper.getNumberOfRowsWithMapInTable({{"ReferencingProcessorFamily", "64Bit"}},
                                                      "product_reference_info", count));
    EXPECT_EQ(count, 1);
  };
  makeVersion1();
  const std::string content = test::contentOf(path);
  ASSERT_TRUE(open(PIMDBOpenMode::ReadOnly));
  expectRows();
  EXPECT_EQ(test::contentOf(path), content);

  // Another program updates the file, and installs something.
  ASSERT_TRUE(opens());
  expectRows();
  // A real "32Bit" shows that the reader now gets the stored value; if it still assumed "64Bit"
  // for all rows, the count would be 0.
  rows("INSERT INTO product_installation_info VALUES ('B', '1.0', '32Bit', 1)");
  int count = 0;
  EXPECT_TRUE(
      wrapper.getNumberOfRowsWithMapInTable({{"ProcessorFamily", "32Bit"}}, kProducts, count));
  EXPECT_EQ(count, 1);
}

// A reader lets others write, but not commit.
TEST_F(PIMSqliteWrapperSchemaTest, AFailedCommitIsAFailedOpen) {
  const test::EngineClock clock;
  folder.write("zvpim.db", "");
  // The first round fails to commit new tables, the second one an update from version 1.
  for (const bool isNew : {true, false}) {
    if (!isNew) {
      std::filesystem::remove(path);
      makeVersion1();
    }
    test::Database reader(path);
    reader.run("BEGIN");
    // BEGIN alone takes no lock. The SELECT takes a shared one, and the open transaction keeps it,
    // so the wrapper can prepare its changes but gets error 5, SQLITE_BUSY, when it commits.
    reader.run("SELECT * FROM sqlite_master");
    EXPECT_FALSE(open());
    EXPECT_EQ(wrapper.getLastSqliteError(), 5);
    EXPECT_THAT(logger.lines,
                Contains(HasSubstr("to END transaction END TRANSACTION \"CREATE DB\"")));
    reader.run("COMMIT");
    // The wrapper is still open here, so this write succeeds only if the failed open has ended its
    // own transaction.
    EXPECT_THAT(reader.run("CREATE TABLE unrelated (a)"), IsEmpty()) << "the lock is gone";
    // Takes the table away again, so that the next open finds the file as it was before the failed
    // one.
    EXPECT_THAT(reader.run("DROP TABLE unrelated"), IsEmpty());
    EXPECT_TRUE(wrapper.closeDB());
    EXPECT_TRUE(opens());
    EXPECT_THAT(rows(versions), areCurrent);
  }
}

TEST_F(PIMSqliteWrapperSchemaTest, ADamagedVersionIsNotAnOldOne) {
  ASSERT_TRUE(open());
  ASSERT_TRUE(wrapper.insertRecordWithMapIntoTable({{"SAPCode", "A"}}, kProducts));
  ASSERT_TRUE(wrapper.closeDB());
  // Strikes the pages that belong to pim_meta and spares the product tables. The version can't be
  // read then, which must be an error of its own (11, SQLITE_CORRUPT): taken for a missing
  // version, it would start an update and rebuild a current file.
  test::damagePages(path, "tbl_name = 'pim_meta'");
  const std::string content = test::contentOf(path);

  EXPECT_FALSE(open());
  EXPECT_EQ(wrapper.getLastSqliteError(), 11);
  EXPECT_THAT(logger.lines, Contains("logMessage: Failed to get the database schema version"));
  EXPECT_THAT(logger.lines, Not(Contains(HasSubstr("DROP INDEX"))));
  EXPECT_TRUE(wrapper.closeDB());
  EXPECT_EQ(test::contentOf(path), content);
}

TEST_F(PIMSqliteWrapperSchemaTest, AFileThatIsNoDatabaseStays) {
  folder.write("zvpim.db", std::string(5000, 'x'));
  EXPECT_FALSE(open());
  // 26 is SQLITE_NOTADB. The bytes must stay, since the file may be somebody's data.
  EXPECT_EQ(wrapper.getLastSqliteError(), 26);
  EXPECT_TRUE(wrapper.closeDB());
  EXPECT_EQ(test::contentOf(path), std::string(5000, 'x'));
}

// --- Several at once, and killed ones ---

using PIMSqliteWrapperThreads = PIMSqliteWrapperSchemaTest;

// The second name for the fixture makes this a suite of its own that a test filter can pick. Even
// rounds start without a file, odd ones with version 1. Whichever thread comes second must find
// the work done and succeed too, not repeat it or give up.
TEST_F(PIMSqliteWrapperThreads, MakeOrUpdateAFileTogether) {
  for (int round = 0; round < 100; ++round) {
    std::filesystem::remove(path);
    if (round % 2 == 1) makeVersion1();
    PIMSqliteWrapper wrappers[2];
    bool isOpen[2];
    std::thread threads[2];
    for (int i = 0; i < 2; ++i) {
      // The index is copied because the loop changes it while the thread runs. Each thread writes
      // its own element of isOpen, which is read after the joins.
      threads[i] = std::thread([&, i] {
        isOpen[i] = wrappers[i].initWithDBPath(path.c_str(), PIMDBOpenMode::ReadWrite);
      });
    }
    for (std::thread& thread : threads) thread.join();
    ASSERT_TRUE(isOpen[0] && isOpen[1]) << round;
  }
}

// At whatever change of a file a process dies, the next open finds all or nothing of what it did.
class PIMSqliteWrapperKilled : public PIMSqliteWrapperSchemaTest {
 protected:
  // Asks as a program that has had the file open since the first call.
  bool reads() {
    int count = 0;
    return (wrapper.isInitialized() || open(PIMDBOpenMode::ReadOnly)) &&
           wrapper.getNumberOfRowsWithMapInTable({}, kProducts, count);
  }

  // `step` leaves out moments, for a faster test. `next` is what is done with the file afterwards.
  void killEverywhere(int step, const std::function<void()>& work,
                      const std::function<bool()>& next, const std::function<void()>& check) {
    const std::string content = test::contentOf(path);
    int change = 0;
    for (; test::killAtChange(change, work); change += step) {
      SCOPED_TRACE(change);
      ASSERT_TRUE(next());
      ASSERT_THAT(rows(versions), areCurrent);
      check();
      folder.write("zvpim.db", content);
    }
    // Guards against a loop that hardly killed anything. With a step of 25, one kill suffices, as
    // it leaves `change` at 25; with a step of 1 it takes at least 11.
    EXPECT_GT(change, 10);
  }

  // Starts from an empty file. Whatever the killed open had made, the next one must end up with
  // complete, empty tables.
  void create(int step) {
    folder.write("zvpim.db", "");
    killEverywhere(
        step, [this] { opens(); }, [this] { return opens(); },
        [this] { EXPECT_THAT(oldContent(), IsEmpty()); });
  }

  // The next open must complete the update or find it completed, with the old rows there in both
  // cases.
  void update(int step) {
    makeVersion1();
    const Rows old = oldContent();
    killEverywhere(
        step, [this] { opens(); }, [this] { return opens(); },
        [&] { EXPECT_EQ(oldContent(), old); });
  }

  void write(int step, const std::function<bool()>& next) {
    folder.write("zvpim.db", "");
    // Writes the same code into two tables within one transaction, so a half-done transaction
    // would show as a difference between them.
    const auto install = [this](const std::string& code) {
      PIMSqliteWrapper writer;
      writer.initWithDBPath(path.c_str(), PIMDBOpenMode::ReadWrite);
      writer.beginTransction("Install");
      writer.insertRecordWithMapIntoTable({{"SAPCode", code}}, kProducts);
      writer.insertRecordWithMapIntoTable({{"SAPCode", code}}, "product_installation_meta_info");
      writer.endTransaction("Install");
    };
    // Runs without a kill, so the tables and a first row are in place and the kills hit just the
    // second installation.
    install("A");
    killEverywhere(
        step, [&] { install("B"); }, next,
        [this] {
          const Rows products = rows("SELECT SAPCode FROM product_installation_info");
          // "B" may be there or not, depending on the moment of the kill, but "A" must survive,
          // and both tables must agree.
          EXPECT_THAT(products, testing::AnyOf(ElementsAre("A"), ElementsAre("A", "B")));
          EXPECT_EQ(rows("SELECT SAPCode FROM product_installation_meta_info"), products);
        });
  }
};

TEST_F(PIMSqliteWrapperKilled, WhileItMakesTheTables) {
  create(10);
}
TEST_F(PIMSqliteWrapperKilled, WhileItUpdatesThem) {
  update(25);
}
TEST_F(PIMSqliteWrapperKilled, WhileItWrites) {
  // The next program is a reader, so it must get a consistent state without a writer having opened
  // the file first.
  write(5, [this] { return opens(PIMDBOpenMode::ReadOnly); });
}
TEST_F(PIMSqliteWrapperKilled, WhileItWritesAndAnotherReads) {
  write(5, [this] { return reads(); });
}

using PIMSqliteWrapperKilledLong = PIMSqliteWrapperKilled;
// The same four tests with a step of 1, which tries each change in turn. The separate suite name
// lets a filter leave out these slow runs.
TEST_F(PIMSqliteWrapperKilledLong, WhileItMakesTheTables) {
  create(1);
}
TEST_F(PIMSqliteWrapperKilledLong, WhileItUpdatesThem) {
  update(1);
}
TEST_F(PIMSqliteWrapperKilledLong, WhileItWrites) {
  write(1, [this] { return opens(PIMDBOpenMode::ReadOnly); });
}
TEST_F(PIMSqliteWrapperKilledLong, WhileItWritesAndAnotherReads) {
  write(1, [this] { return reads(); });
}

}  // namespace
