#include "dbcore/Connection.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdint>
#include <cstring>
#include <numeric>

#include "dbcore/EngineCodes.h"
#include "dbcore/Statement.h"
#include "tests/support/Database.h"
#include "tests/support/EngineClock.h"
#include "tests/support/TemporaryFolder.h"

namespace dbcore {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ConnectionTest : public testing::Test {
 protected:
  const test::TemporaryFolder folder;
  const std::string path = folder / "test.db";
};

TEST_F(ConnectionTest, TellsWhyAFileCannotBeOpened) {
  Connection connection;
  EXPECT_FALSE(connection.isOpen());
  EXPECT_EQ(connection.open(path, kOpenReadOnly, 0), 14);
  EXPECT_EQ(engineResult(14), EngineResult::AccessDenied);
  EXPECT_EQ(connection.errorText(), "unable to open database file");
  EXPECT_NE(Statement(connection, "SELECT 1").finalize(), kEngineOk);

  EXPECT_TRUE(connection.isOpen()) << "it still has to be closed";
  EXPECT_EQ(connection.close(), kEngineOk);
  EXPECT_FALSE(connection.isOpen());
  EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(ConnectionTest, KnowsWhetherItsFileIsInPlace) {
  Connection connection;
  ASSERT_EQ(connection.open(path, kOpenOrCreate, 0), kEngineOk);
  EXPECT_TRUE(connection.isFileInPlace());
  std::filesystem::rename(path, folder / "moved.db");
  EXPECT_FALSE(connection.isFileInPlace());
  folder.write("test.db", "");
  EXPECT_FALSE(connection.isFileInPlace());
}

TEST_F(ConnectionTest, ARunningStatementDelaysTheClose) {
  Connection connection;
  ASSERT_EQ(connection.open(path, kOpenOrCreate, 0), kEngineOk);
  Statement statement(connection, "SELECT 1");
  EXPECT_TRUE(statement.step());
  EXPECT_EQ(connection.close(), kEngineBusy);
  EXPECT_EQ(statement.finalize(), kEngineOk);
  EXPECT_EQ(connection.close(), kEngineOk);
}

TEST_F(ConnectionTest, WaitsForAnotherConnectionsLock) {
  test::Database other(path);
  test::EngineClock clock;
  Connection connection;
  ASSERT_EQ(connection.open(path, kOpenOrCreate, 1000), kEngineOk);
  other.run("BEGIN EXCLUSIVE");
  EXPECT_EQ(Statement(connection, "SELECT * FROM sqlite_master").finalize(), kEngineBusy);
  EXPECT_EQ(clock.waitedMs(), 1000);
  clock.at(1500, [&] { other.run("ROLLBACK"); });
  Statement statement(connection, "SELECT * FROM sqlite_master");
  EXPECT_EQ(statement.finalize(), kEngineOk);
}

TEST_F(ConnectionTest, CopiesWhatIsCommittedWhileAnotherWrites) {
  test::Database writer(path);
  writer.run("CREATE TABLE t AS SELECT 'committed' a");
  writer.run("BEGIN");
  writer.run("INSERT INTO t VALUES ('open')");
  Connection connection;
  ASSERT_EQ(connection.open(path, kOpenReadOnly, 0), kEngineOk);
  EXPECT_EQ(connection.copyTo(folder / "copy.db"), kEngineOk);
  EXPECT_THAT(test::Database(folder / "copy.db").run("SELECT * FROM t"), ElementsAre("committed"));
  EXPECT_EQ(connection.copyTo(folder / "missing/copy.db"), 14);

  writer.run("COMMIT");
  writer.run("BEGIN EXCLUSIVE");
  EXPECT_EQ(connection.copyTo(folder / "busy.db"), kEngineBusy);
}

// Where others may write, one would be refused.
TEST_F(ConnectionTest, UsesItsOwnersWriteAheadLog) {
  test::Database writer(path);
  EXPECT_THAT(writer.run("PRAGMA journal_mode = WAL"), ElementsAre("wal"));
  EXPECT_THAT(writer.run("CREATE TABLE t AS SELECT 'logged' a"), IsEmpty());
  EXPECT_THAT(test::Database(path).run("SELECT * FROM t"), ElementsAre("logged"));
}

// A host may have files of its own, which need more memory than the system's.
TEST_F(ConnectionTest, DoesWithoutWhatTheHostRegistersLater) {
  test::Database(path).run("CREATE TABLE t AS SELECT 'kept' a");
  static sqlite3_vfs* const system = sqlite3_vfs_find(nullptr);
  sqlite3_vfs hosts = *system;
  hosts.zName = "host";
  hosts.szOsFile += 1000;
  hosts.xOpen = [](sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* outFlags) {
    std::memset(static_cast<void*>(file), 0, static_cast<std::size_t>(system->szOsFile) + 1000);
    return system->xOpen(system, name, file, flags, outFlags);
  };
  sqlite3_vfs_register(&hosts, 1);
  EXPECT_THAT(test::Database(path).run("SELECT * FROM t"), ElementsAre("kept"));
  sqlite3_vfs_unregister(&hosts);
  sqlite3_vfs_register(system, 1);
}

// Begins a transaction that is in the file before its commit, as a cache of one page can't hold it.
void writeHalf(test::Database& database) {
  database.run("PRAGMA cache_size = 1");
  database.run("BEGIN");
  database.run("UPDATE t SET a = 'lost'");
  for (int i = 0; i < 100; ++i) database.run("INSERT INTO t VALUES (zeroblob(1000))");
}

std::string read(Connection& reader) {
  Statement rows(reader, "SELECT a FROM t");
  const std::string text = rows.step() ? rows.text(0) : "nothing";
  const int code = rows.finalize();
  return code == kEngineOk ? text : "error " + std::to_string(code);
}

class ConnectionKilledWriter : public ConnectionTest {
 protected:
  ConnectionKilledWriter() {
    test::Database(path).run("CREATE TABLE t (a)");
    test::Database(path).run("INSERT INTO t VALUES ('kept')");
  }

  void killWriter() {
    const pid_t writer = ::fork();
    if (writer == 0) {
      test::Database database(path);
      writeHalf(database);
      ::raise(SIGKILL);
    }
    int status = 0;
    ASSERT_EQ(::waitpid(writer, &status, 0), writer);
    ASSERT_TRUE(WIFSIGNALED(status));
    ASSERT_TRUE(std::filesystem::exists(path + "-journal"));
  }
};

// The panel only reads; an installer that was killed must not keep it from doing so.
TEST_F(ConnectionKilledWriter, KeepsNobodyFromReading) {
  Connection early, late;
  ASSERT_EQ(early.open(path, kOpenReadOnly, 0), kEngineOk);
  EXPECT_EQ(read(early), "kept");
  killWriter();
  EXPECT_EQ(read(early), "kept");
  killWriter();
  EXPECT_EQ(early.copyTo(folder / "copy.db"), kEngineOk);
  EXPECT_THAT(test::Database(folder / "copy.db").run("SELECT a FROM t"), ElementsAre("kept"));
  killWriter();
  ASSERT_EQ(late.open(path, kOpenReadOnly, 0), kEngineOk);
  EXPECT_EQ(read(late), "kept");
}

TEST_F(ConnectionKilledWriter, IsUndoneByWhoeverMayWrite) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can become somebody else";
  for (const int mode : {0755, 01777}) {
    std::filesystem::permissions(folder.path, std::filesystem::perms(mode));
    Connection early, late;
    ASSERT_EQ(early.open(path, kOpenReadOnly, 0), kEngineOk);
    killWriter();
    ASSERT_EQ(::seteuid(1234), 0);
    ASSERT_EQ(late.open(path, kOpenReadWrite, 0), kEngineOk);
    EXPECT_EQ(read(early), "error 8");
    EXPECT_EQ(read(late), "error 8");
    ASSERT_EQ(::seteuid(0), 0);
    EXPECT_THAT(test::Database(path).run("SELECT a FROM t"), ElementsAre("kept"));
    ASSERT_EQ(::seteuid(1234), 0);
    EXPECT_EQ(read(early), "kept");
    EXPECT_EQ(read(late), "kept");
    ASSERT_EQ(::seteuid(0), 0);
  }
}

// What the engine writes behind a journal when it changes several databases at once.
void nameJournalAbove(const std::string& journal, const std::string& name) {
  std::ofstream file(journal, std::ios::binary | std::ios::app);
  const auto write = [&file](std::uint32_t number) {
    for (int shift = 24; shift >= 0; shift -= 8) file.put(static_cast<char>(number >> shift));
  };
  write(0x40000000 / 4096 + 1);
  file << name;
  write(static_cast<std::uint32_t>(name.size()));
  write(static_cast<std::uint32_t>(std::accumulate(name.begin(), name.end(), 0)));
  file << "\xD9\xD5\x05\xF9\x20\xA1\x63\xD7";
}

// Anybody can pretend to be one, and the engine deletes the file that such a journal names.
TEST_F(ConnectionKilledWriter, HasNoOtherFileDeleted) {
  const std::string other = folder.write("other", "precious");
  for (const int flags : {kOpenReadOnly, kOpenReadWrite}) {
    killWriter();
    nameJournalAbove(path + "-journal", other);
    Connection reader;
    ASSERT_EQ(reader.open(path, flags, 0), kEngineOk);
    read(reader);
    EXPECT_EQ(test::contentOf(other), "precious") << flags;
    EXPECT_EQ(read(reader), "kept");
  }
}

// Its journal has the name of the new file's, whose writer lives.
TEST_F(ConnectionTest, WhoReadsARemovedFileLeavesTheNextOneAlone) {
  test::Database(path).run("CREATE TABLE t AS SELECT 'old' a");
  Connection reader;
  ASSERT_EQ(reader.open(path, kOpenReadOnly, 0), kEngineOk);
  std::filesystem::remove(path);
  test::Database writer(path);
  writer.run("CREATE TABLE t (a)");
  writeHalf(writer);
  EXPECT_EQ(Statement(reader, "SELECT a FROM t").finalize(), 8);
  EXPECT_TRUE(std::filesystem::exists(path + "-journal"));
}

// --- Strangers ---

// A database that everybody may write, in a folder where everybody may put files.
class ConnectionAmongStrangers : public ConnectionTest {
 protected:
  ConnectionAmongStrangers() {
    std::filesystem::permissions(folder.path, std::filesystem::perms(01777));
    sqlite3_open(path.c_str(), &stranger);
    run("CREATE TABLE t AS SELECT 'kept' a");
  }
  ~ConnectionAmongStrangers() { sqlite3_close(stranger); }

  // Without our ways to open files.
  void run(const char* sql) {
    EXPECT_EQ(sqlite3_exec(stranger, sql, nullptr, nullptr, nullptr), 0);
  }

  sqlite3* stranger = nullptr;
};

TEST_F(ConnectionAmongStrangers, RefusesAtOnceWhatIsNoOrdinaryFile) {
  const struct {
    const char* what;
    std::function<void()> prepare;
  } cases[] = {
      {"a pipe as the journal", [&] { ::mkfifo((path + "-journal").c_str(), 0666); }},
      {"shared memory that is cut off",
       [&] {
         std::filesystem::remove(path + "-journal");
         run("PRAGMA journal_mode = WAL");
         run("INSERT INTO t VALUES ('more')");
         std::filesystem::resize_file(path + "-shm", 0);
       }},
      {"a pipe as the database",
       [&] {
         std::filesystem::remove(path);
         ::mkfifo(path.c_str(), 0666);
       }},
      {"a link to another database",
       [&] {
         std::filesystem::remove(path);
         test::Database(folder / "private/test.db").run("CREATE TABLE t AS SELECT 'secret' a");
         std::filesystem::create_symlink(folder / "private/test.db", path);
       }},
      {"a link to nothing", [&] { std::filesystem::remove_all(folder / "private/test.db"); }},
  };
  std::filesystem::create_directory(folder / "private");
  for (const auto& [what, prepare] : cases) {
    SCOPED_TRACE(what);
    prepare();
    for (const int flags : {kOpenReadOnly, kOpenOrCreate}) {
      Connection reader;
      const int code = reader.open(path, flags, 0);
      EXPECT_EQ(code == kEngineOk ? read(reader) : "error " + std::to_string(code), "error 14");
    }
  }
  EXPECT_TRUE(std::filesystem::is_empty(folder / "private")) << "made through the link";
}

TEST_F(ConnectionAmongStrangers, RunsNoneOfTheirViewsAndTriggers) {
#define ENDLESS \
  "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT max(i) FROM n"
  run("CREATE VIEW v AS " ENDLESS);
  run("CREATE TRIGGER r BEFORE INSERT ON t BEGIN " ENDLESS "; END");
  test::Database database(path);
  EXPECT_THAT(database.run("SELECT * FROM v"), ElementsAre("error 1"));
  EXPECT_THAT(database.run("INSERT INTO t VALUES ('new')"), IsEmpty());
  EXPECT_THAT(database.run("SELECT * FROM t"), ElementsAre("kept", "new"));
}

TEST_F(ConnectionAmongStrangers, AreReachedByALinkThatIsNotTheirs) {
  run("CREATE VIEW v AS SELECT * FROM t");
  std::filesystem::permissions(path, std::filesystem::perms(0666));
  std::filesystem::create_directory(folder / "private");
  std::filesystem::create_symlink("../test.db", folder / "private/test.db");
  test::Database database(folder / "private/test.db");
  EXPECT_THAT(database.run("SELECT * FROM t"), ElementsAre("kept"));
  EXPECT_THAT(database.run("SELECT * FROM v"), ElementsAre("error 1"));
}

// Their pages may lead in ever more ways to the same rows.
TEST_F(ConnectionAmongStrangers, EndsWhatNeverWould) {
  test::makeEndless(path, "t");
  test::Database database(path);
  EXPECT_THAT(database.run("SELECT max(a) FROM t"), ElementsAre("error 11"));
  EXPECT_THAT(database.run("SELECT count(*) FROM t"), ElementsAre("error 11"));
  EXPECT_THAT(database.run("SELECT a FROM t LIMIT 2"), ElementsAre("kept", "kept"));
  test::makeEndless(path, "sqlite_master");
  EXPECT_THAT(test::Database(path).run("SELECT a FROM t"), ElementsAre("error 11"));
}

// It may take hours and gigabytes, in a single step of the engine.
TEST_F(ConnectionAmongStrangers, ComputeNothingInTheirTables) {
  run("CREATE TABLE other (a, b DEFAULT 'none', PRIMARY KEY (a, b))");
  run("CREATE INDEX i ON other (b)");
  run("ANALYZE");
  EXPECT_THAT(test::Database(path).run("SELECT a FROM t"), ElementsAre("kept"));

  for (const char* table : {
           "CREATE TABLE computed (a, b AS (hex(zeroblob(400000000))))",
           "CREATE TABLE computed (a, b AS (a || a))",
           "CREATE TABLE computed (a CHECK (hex(a) > 0))",
           "CREATE TABLE computed (a DEFAULT (hex(1)))",
           "CREATE INDEX computed ON t (hex(a))",
           "CREATE INDEX computed ON t (a) WHERE a > 0",
           "CREATE VIRTUAL TABLE computed USING fts4 (a)",
       }) {
    run(table);
    test::Database database(path);
    EXPECT_THAT(database.run("SELECT a FROM t"), ElementsAre("error 11")) << table;
    EXPECT_THAT(database.run("INSERT INTO t VALUES ('new')"), ElementsAre("error 11")) << table;
    run(std::string(table).find("INDEX") == std::string::npos ? "DROP TABLE computed"
                                                              : "DROP INDEX computed");
    EXPECT_THAT(database.run("SELECT a FROM t"), ElementsAre("kept")) << table;
  }

  // The engine reads this one before all others.
  run("PRAGMA writable_schema = ON");
  run("UPDATE sqlite_master SET sql = "
      "'CREATE TABLE sqlite_stat1 (tbl, idx, stat AS (hex(zeroblob(400000000))))' "
      "WHERE name = 'sqlite_stat1'");
  EXPECT_THAT(test::Database(path).run("SELECT a FROM t"), ElementsAre("error 11"));
}

// A small file can hold a long text once, and lead to it from many rows.
TEST_F(ConnectionAmongStrangers, HandOutNoMoreThanMemoryHolds) {
  constexpr std::size_t kLength = 10'000'000;
  run("CREATE TABLE long AS SELECT hex(zeroblob(5000000)) a");
  test::makeEndless(path, "long");
  Connection connection;
  ASSERT_EQ(connection.open(path, kOpenReadOnly, 0), kEngineOk);
  Statement rows(connection, "SELECT a FROM long");
  std::size_t size = 0;
  while (rows.step()) size += std::strlen(rows.text(0));
  EXPECT_EQ(rows.finalize(), 11);
  EXPECT_GE(size, kLength);
  EXPECT_LT(size, std::size_t{1} << 30);
}

}  // namespace
}  // namespace dbcore
