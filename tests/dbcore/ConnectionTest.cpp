#include "dbcore/Connection.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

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

// Begins a transaction that is in the file before its commit, as a cache of one page can't hold it.
void writeHalf(test::Database& database) {
  database.run("PRAGMA cache_size = 1");
  database.run("BEGIN");
  database.run("UPDATE t SET a = 'lost'");
  for (int i = 0; i < 100; ++i) database.run("INSERT INTO t VALUES (zeroblob(1000))");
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

  static std::string read(Connection& reader) {
    Statement rows(reader, "SELECT a FROM t");
    const std::string text = rows.step() ? rows.text(0) : "nothing";
    const int code = rows.finalize();
    return code == kEngineOk ? text : "error " + std::to_string(code);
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
  std::filesystem::permissions(folder.path, std::filesystem::perms(0755));
  Connection reader;
  ASSERT_EQ(reader.open(path, kOpenReadOnly, 0), kEngineOk);
  killWriter();
  ASSERT_EQ(::seteuid(1234), 0);
  EXPECT_EQ(read(reader), "error 8");
  ASSERT_EQ(::seteuid(0), 0);
  EXPECT_THAT(test::Database(path).run("SELECT a FROM t"), ElementsAre("kept"));
  ASSERT_EQ(::seteuid(1234), 0);
  EXPECT_EQ(read(reader), "kept");
  ASSERT_EQ(::seteuid(0), 0);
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

}  // namespace
}  // namespace dbcore
