// What the functions answer when the database can't do what they ask.

#include <fstream>

#include "tests/pimdb/PimDbFixture.h"
#include "tests/support/Database.h"
#include "tests/support/EngineClock.h"
#include "tests/support/FileSizeLimit.h"
#include "tests/support/LoggerCapture.h"

namespace {

using test::k64;
using test::Session;

// A call to try, with its source text, so that a failed expectation can name it.
struct Function {
  std::string call;
  int (*run)(const char* session);
};

// The lambda captures nothing, which lets it convert to a plain function pointer. So the arguments
// have to be constants or objects with static storage, like the globals below; a test's local
// variable wouldn't compile. The label of pimDbGetAllProducts, for instance, becomes
// "pimDbGetAllProducts(session, &list, &count)".
#define FUNCTION(function, ...)                                            \
  Function {                                                               \
    std::string(#function) + "(session, " #__VA_ARGS__ ")",                \
        [](const char* session) { return function(session, __VA_ARGS__); } \
  }

// Goes on after a mismatch, so that one wrong function doesn't hide the others.
void expect(int status, const char* session, const std::vector<Function>& functions) {
  for (const Function& function : functions) {
    EXPECT_EQ(function.run(session), status) << function.call;
  }
}

// Targets for the calls in the tables, global because of the lambdas above. They keep whatever the
// last call left in them, so a test that checks a value needs a variable of its own.
test::LoggerCapture logger;
ZVInstallStatus status;
char* text;
int* count;
ZVProdRefStruct* block;
ZVProdRefStruct** list;
ZVProdStruct* product;

// All functions that take a session, except the one that closes it.
const std::vector<Function> kReaders = {
    FUNCTION(pimDbGetProductInstallStatus, "A", "1", k64, &status),
    FUNCTION(pimDbGetPackageInstallStatus, "A", "1", k64, "P", "1", &status),
    FUNCTION(pimDbGetProductMetaInfo, "A", "1", k64, ProductMetaInfoKey::Name, &text),
    FUNCTION(pimDbGetProductMetaInfoC, "A", "1", k64, "Name", &text),
    FUNCTION(pimDbGetPackageMetaInfo, "A", "1", k64, "P", "1", PackageMetaInfoKey::Type, &text),
    FUNCTION(pimDbGetPackageMetaInfoC, "A", "1", k64, "P", "1", "Type", &text),
    FUNCTION(pimDbGetProductInstalledVersions, "A", k64, nullptr, &text),
    FUNCTION(pimDbGetProductInstallDir, "A", "1", k64, &text),
    FUNCTION(pimDbGetProductLaunchPath, "A", "1", k64, &text),
    FUNCTION(pimDbGetInstalledPackagesForProduct, "A", "1", k64, &product),
    FUNCTION(pimDbGetPackageDependentProductList, "P", "1", &block, &count),
    FUNCTION(pimDbGetAllProducts, &list, &count),
    FUNCTION(pimDbGetAllTopLevelProducts, &list, &count),
    FUNCTION(pimDbGetProductDependentProductList, "A", "1", k64, &list, &count),
    FUNCTION(pimDbGetProductReferenceProductList, "A", "1", k64, &list, &count),
};
// The product, package and dependency named here are the ones that the fixture records, so a
// missing record can't be the reason for a refusal.
const std::vector<Function> kWriters = {
    FUNCTION(pimDbAddProduct, "A", "1", k64, ZV_STATUS_INSTALLED),
    FUNCTION(pimDbAddProductMetaInfo, "A", "1", k64, ProductMetaInfoKey::Name, "x", true),
    FUNCTION(pimDbAddProductMetaInfoC, "A", "1", k64, "Name", "x", false),
    FUNCTION(pimDbAddPackage, "A", "1", k64, "P", "1", true),
    FUNCTION(pimDbAddPackageMetaInfo, "A", "1", k64, "P", "1", PackageMetaInfoKey::Type, "x", true),
    FUNCTION(pimDbAddPackageMetaInfoC, "A", "1", k64, "P", "1", "Type", "x", false),
    FUNCTION(pimDbAddDependentProduct, "A", "1", k64, "B", "1", k64),
    FUNCTION(pimDbSetProductInstallDir, "A", "1", k64, "/", "/"),
    FUNCTION(pimDbDeleteProduct, "A", "1", k64),
    FUNCTION(pimDbDeletePackage, "A", "1", k64, "P", "1"),
    FUNCTION(pimDbDeleteDependentProduct, "A", "1", k64, "B", "1", k64),
    FUNCTION(pimDbDeleteTopLevelProduct, "A", "1", k64),
};
// These touch no product data and so have to succeed even for a reader, beside a lock or in a
// damaged file. The order counts: ending a transaction that was never begun is an error.
const std::vector<Function> kOthers = {
    FUNCTION(pimDbSetYELMLogger, &logger),
    FUNCTION(pimDbBeginTransaction, "Install"),
    FUNCTION(pimDbEndTransaction, "Install"),
};

// Records product A with a package and a dependency on B, which isn't installed itself. The
// setup's session goes out of scope with the constructor, before a test locks, damages or removes
// the file.
class PimDbFailuresTest : public test::PimDbFixture {
 protected:
  PimDbFailuresTest() {
    install("A", "1");
    const Session session;
    EXPECT_EQ(pimDbAddPackage(session, "A", "1", k64, "P", "1", true), 0);
    EXPECT_EQ(pimDbAddDependentProduct(session, "A", "1", k64, "B", "1", k64), 0);
  }
};

TEST_F(PimDbFailuresTest, WithoutASession) {
  const char* closed = nullptr;
  ASSERT_EQ(pimDbCreateSession(&closed, DB_READ_ONLY), 0);
  ASSERT_EQ(pimDbCloseSession(closed), 0);
  // Null, a session that was closed and a text that never was one must all get the same answer.
  // The other arguments are valid, so only the session can be the cause.
  for (const char* session : {static_cast<const char*>(nullptr), closed, "a text"}) {
    for (const auto& functions : {kReaders, kWriters, kOthers}) {
      expect(PIMDB_NO_SUCH_SESSION, session, functions);
    }
  }
}

TEST_F(PimDbFailuresTest, RefusesArguments) {
  const Session session;
  // These are refused before the session is looked up, so the answer is the same with a null
  // session.
  const std::vector<Function> refusedAtOnce = {
      FUNCTION(pimDbSetYELMLogger, nullptr),
      FUNCTION(pimDbGetProductMetaInfo, "A", "1", k64, ProductMetaInfoKey::Name, nullptr),
      FUNCTION(pimDbGetProductMetaInfoC, "A", nullptr, k64, "Name", &text),
      FUNCTION(pimDbGetPackageMetaInfo, "A", "1", k64, nullptr, "1", PackageMetaInfoKey::Type,
               &text),
      FUNCTION(pimDbGetPackageMetaInfoC, "A", "1", k64, "P", nullptr, "Type", &text),
      FUNCTION(pimDbGetProductInstalledVersions, nullptr, k64, "", &text),
      FUNCTION(pimDbGetProductInstallDir, "A", nullptr, k64, &text),
      FUNCTION(pimDbGetProductLaunchPath, nullptr, "1", k64, &text),
  };
  // Here the session is looked up first. For example, pimDbGetProductInstallDir refuses a null
  // version at once, but a null target only when the session exists.
  const std::vector<Function> refusedInSession = {
      FUNCTION(pimDbGetProductInstallStatus, nullptr, "1", k64, &status),
      FUNCTION(pimDbGetPackageInstallStatus, "A", "1", k64, "P", "1", nullptr),
      FUNCTION(pimDbGetProductInstallDir, "A", "1", k64, nullptr),
      FUNCTION(pimDbGetProductLaunchPath, "A", "1", k64, nullptr),
      FUNCTION(pimDbGetProductInstallStatus, "A", "1", ZV_PROCESSOR_NONE, &status),
      FUNCTION(pimDbGetAllProducts, &list, nullptr),
      FUNCTION(pimDbAddProduct, "A", "1", k64, static_cast<ZVInstallStatus>(4)),
      FUNCTION(pimDbSetProductInstallDir, "A", "1", k64, nullptr, "/"),
      FUNCTION(pimDbBeginTransaction, nullptr),
  };
  expect(PIMDB_INVALID_ARGUMENT, nullptr, refusedAtOnce);
  expect(PIMDB_INVALID_ARGUMENT, session, refusedAtOnce);
  // The null session wins over the wrong argument, which is what tells the two lists apart.
  expect(PIMDB_NO_SUCH_SESSION, nullptr, refusedInSession);
  expect(PIMDB_INVALID_ARGUMENT, session, refusedInSession);
}

TEST_F(PimDbFailuresTest, AReaderCannotWrite) {
  const Session session(DB_READ_ONLY);
  expect(PIMDB_ACCESS_DENIED, session, kWriters);
  expect(PIMDB_SUCCESS, session, kOthers);
  // A local variable, so that the value can only come from this call. The refused writers include
  // pimDbDeleteProduct, and A must still be there.
  ZVInstallStatus stored{};
  EXPECT_EQ(pimDbGetProductInstallStatus(session, "A", "1", k64, &stored), 0);
  EXPECT_EQ(stored, ZV_STATUS_INSTALLED);
}

TEST_F(PimDbFailuresTest, WritesNothingIntoARemovedFile) {
  const Session session;
  // An open file stays usable after its name is removed, so the writes could succeed and yet be
  // lost to everybody else. The session has to notice that.
  std::filesystem::remove(databasePath);
  expect(PIMDB_ACCESS_DENIED, session, kWriters);
}

TEST_F(PimDbFailuresTest, WhileAnotherProgramWrites) {
  const Session session;
  test::Database other(databasePath);
  // Keeps others from reading as well as from writing, so both tables have to answer that the
  // database is busy.
  other.run("BEGIN EXCLUSIVE");
  const test::EngineClock clock;
  expect(PIMDB_BUSY, session, kReaders);
  expect(PIMDB_BUSY, session, kWriters);
  expect(PIMDB_SUCCESS, session, kOthers);
  other.run("ROLLBACK");
  // The same session works again once the lock is gone; it needn't be opened anew.
  EXPECT_EQ(pimDbGetProductInstallDir(session, "A", "1", k64, &text), 0);
}

// A transaction whose changes don't fit into the engine's cache.
class PimDbLargeTransaction : public PimDbFailuresTest {
 protected:
  // The transaction stays open for the test, so the deletion of A and the text from addText stand
  // or fall together.
  PimDbLargeTransaction() {
    EXPECT_EQ(pimDbBeginTransaction(session, "Install"), 0);
    EXPECT_EQ(pimDbDeleteProduct(session, "A", "1", k64), 0);
  }

  // Returns the status unchecked, since one test expects the failure to come here. The text is far
  // larger than the file size limits used below.
  int addText() const {
    const std::string text(5000000, 'x');
    return pimDbAddProductMetaInfoC(session, "B", "1", k64, "Name", text.c_str(), false);
  }
  // What another program sees.
  std::vector<std::string> content() const {
    // Each call opens a connection of its own, which can't see what the session hasn't committed.
    // The length stands in for the long text, as in "B|Name|5000000".
    return test::Database(databasePath)
        .run("SELECT SAPCode, Key, length(Value) FROM product_installation_meta_info");
  }
  // A failed transaction mustn't leave the session stuck. The empty result shows two things: A's
  // entries went with this deletion, and nothing of B's text had remained.
  void expectToWorkAgain() const {
    EXPECT_EQ(pimDbBeginTransaction(session, "Install"), 0);
    EXPECT_EQ(pimDbDeleteProduct(session, "A", "1", k64), 0);
    EXPECT_EQ(pimDbEndTransaction(session, "Install"), 0);
    EXPECT_THAT(content(), testing::IsEmpty());
  }

  // Has to be declared before the session: members are initialised in this order, and the content
  // is to be read before the transaction begins.
  const std::vector<std::string> before = content();
  const Session session;
};

// The panel asks at any time, and mustn't wait for an installer that takes its time.
TEST_F(PimDbLargeTransaction, KeepsNobodyFromReadingUntilItEnds) {
  // One reader opens before the large change and one after it. Both must see the old state, with A
  // installed and B's text not found.
  const Session early(DB_READ_ONLY);
  const test::EngineClock clock;
  EXPECT_EQ(addText(), 0);
  const Session late(DB_READ_ONLY);
  for (const char* reader : {static_cast<const char*>(early), static_cast<const char*>(late)}) {
    EXPECT_EQ(pimDbGetProductInstallStatus(reader, "A", "1", k64, &status), 0);
    EXPECT_EQ(pimDbGetProductMetaInfoC(reader, "B", "1", k64, "Name", &text), PIMDB_NOT_FOUND);
  }
  EXPECT_EQ(pimDbEndTransaction(session, "Install"), 0);
  // Neither the readers nor the commit had to wait, though both reading sessions were still open.
  EXPECT_EQ(clock.waitedMs(), 0);
  // The early reader sees the new state without being opened again.
  EXPECT_EQ(pimDbGetProductInstallStatus(early, "A", "1", k64, &status), PIMDB_NOT_FOUND);
  EXPECT_THAT(content(), testing::ElementsAre("B|Name|5000000"));
}

TEST_F(PimDbLargeTransaction, LeavesNothingWhenTheDiskIsFullAtItsEnd) {
  EXPECT_EQ(addText(), 0);
  {
    // The text was accepted without a limit, so the failure comes only when the transaction ends.
    // The block lifts the limit again, since the session has to write afterwards.
    const test::FileSizeLimit fullDisk(200000);
    EXPECT_EQ(pimDbEndTransaction(session, "Install"), PIMDB_IO_ERROR);
  }
  EXPECT_EQ(content(), before);
  EXPECT_EQ(pimDbEndTransaction(session, "Install"), PIMDB_GENERAL_ERROR) << "it is over";
  expectToWorkAgain();
}

// The engine undoes the transaction, and would commit each later change by itself.
TEST_F(PimDbLargeTransaction, LeavesNoHalfOfItWhenTheDiskIsFullBefore) {
  {
    // No file may grow at all, so the failure comes already while the text is added, in the middle
    // of the transaction.
    const test::FileSizeLimit fullDisk(0);
    EXPECT_EQ(addText(), PIMDB_IO_ERROR);
  }
  // The limit is gone, so these writes could succeed now, and each would be stored without the
  // rest of the transaction. They have to fail until the caller has ended it, while reading goes
  // on and finds A, whose deletion was undone.
  expect(PIMDB_IO_ERROR, session, kWriters);
  EXPECT_EQ(pimDbGetProductInstallStatus(session, "A", "1", k64, &status), 0);
  EXPECT_EQ(pimDbBeginTransaction(session, "Install"), PIMDB_IO_ERROR);
  // Reports the failure a last time and clears it; only after this can a new transaction begin.
  EXPECT_EQ(pimDbEndTransaction(session, "Install"), PIMDB_IO_ERROR);
  EXPECT_EQ(content(), before);
  expectToWorkAgain();
}

TEST_F(PimDbFailuresTest, InADamagedFile) {
  // The table pim_meta stays whole because opening a session depends on it: damage there makes
  // pimDbCreateSession fail, as OpeningTellsWhy expects. The damage is done before the session
  // opens, so no page was read earlier.
  test::damagePages(databasePath, "tbl_name != 'pim_meta'");
  const Session session;
  expect(PIMDB_DATABASE_CORRUPT, session, kReaders);
  expect(PIMDB_DATABASE_CORRUPT, session, kWriters);
  expect(PIMDB_SUCCESS, session, kOthers);
}

TEST_F(PimDbFailuresTest, WhatCannotBeReadIsNotMissing) {
  // With one table damaged, the answer must not be PIMDB_NOT_FOUND, which a caller would take for
  // a product that isn't installed.
  test::damagePages(databasePath, "tbl_name == 'product_installation_meta_info'");
  const Session session;
  EXPECT_EQ(pimDbGetProductInstallStatus(session, "A", "1", k64, &status), PIMDB_DATABASE_CORRUPT);
  EXPECT_EQ(pimDbGetProductInstalledVersions(session, "A", k64, nullptr, &text),
            PIMDB_DATABASE_CORRUPT);
}

// The plain path is for folders that have no alias, not for an alias that can't be read just now.
TEST_F(PimDbFailuresTest, AMovedFolderIsNotSoughtAtItsOldPath) {
  // Gives up the lock as soon as a failure is logged, in the middle of the failing call. If that
  // call went on to try the plain path, it could read the database again and would answer
  // something other than PIMDB_BUSY.
  struct UnlockAfterFailure : test::LoggerCapture {
    explicit UnlockAfterFailure(const std::string& path) : other(path) {}
    void logMessage(const char*, const char*, ...) override { other.run("ROLLBACK"); }
    test::Database other;
  } unlock(databasePath);
  std::filesystem::rename(machine / "Applications/A 1", machine / "Applications/moved");
  // Declared after the logger, which the session calls later and which therefore has to outlive
  // it.
  const Session session;
  EXPECT_EQ(pimDbSetYELMLogger(session, &unlock), 0);
  unlock.other.run("BEGIN EXCLUSIVE");
  const test::EngineClock clock;
  EXPECT_EQ(pimDbGetProductInstallDir(session, "A", "1", k64, &text), PIMDB_BUSY);
  // The lock went with the first call's message, so this one can read the alias and finds the
  // moved folder.
  EXPECT_EQ(pimDbGetProductInstallDir(session, "A", "1", k64, &text), PIMDB_SUCCESS);
}

TEST_F(PimDbFailuresTest, OpeningTellsWhy) {
  // A failed opening must leave the caller's pointer alone. A marker is used instead of null, so
  // that setting it to null would be noticed too.
  const auto open = [](DBOpenMode mode) {
    const char* const unchanged = "unchanged";
    const char* session = unchanged;
    const int result = pimDbCreateSession(&session, mode);
    EXPECT_EQ(session, unchanged);
    return result;
  };
  {
    test::Database other(databasePath);
    other.run("BEGIN EXCLUSIVE");
    const test::EngineClock clock;
    EXPECT_EQ(open(DB_READ_ONLY), PIMDB_BUSY);
  }
  // From here on each step spoils the file further, so the order is fixed: damaging pages needs a
  // real database, and the folder can only be made once the file is gone.
  test::damagePages(databasePath, "tbl_name == 'pim_meta'");
  EXPECT_EQ(open(DB_READ_ONLY), PIMDB_DATABASE_CORRUPT);
  // The temporary stream is closed at the end of this statement, so the text is in the file before
  // it is opened.
  std::ofstream(databasePath) << std::string(1000, 'x');
  EXPECT_EQ(open(DB_READ_WRITE), PIMDB_IO_ERROR) << "no database";
  std::filesystem::remove(databasePath);
  EXPECT_EQ(open(DB_READ_ONLY), PIMDB_ACCESS_DENIED) << "missing";
  std::filesystem::create_directory(databasePath);
  EXPECT_EQ(open(DB_READ_WRITE), PIMDB_ACCESS_DENIED) << "a folder";
}

}  // namespace
