// What the functions answer when the database can't do what they ask.

#include <fstream>

#include "dbcore/Connection.h"
#include "tests/pimdb/PimDbFixture.h"
#include "tests/support/Database.h"
#include "tests/support/EngineClock.h"
#include "tests/support/LoggerCapture.h"

namespace {

using test::k64;
using test::Session;

enum class Kind { Reads, Writes, Neither };

struct Function {
  const char* name;
  Kind kind;
  int (*call)(const char* session);
};

test::LoggerCapture logger;
ZVInstallStatus status;
char* text;
int* count;
ZVProdRefStruct* block;
ZVProdRefStruct** list;
ZVProdStruct* product;

#define FUNCTION(kind, function, ...)                                                         \
  {                                                                                           \
#function, Kind::kind, [](const char* session) { return function(session, __VA_ARGS__); } \
  }

// All that take a session, except the one that closes it.
const Function kFunctions[] = {
    FUNCTION(Neither, pimDbSetYELMLogger, &logger),
    FUNCTION(Reads, pimDbGetProductInstallStatus, "A", "1", k64, &status),
    FUNCTION(Reads, pimDbGetPackageInstallStatus, "A", "1", k64, "P", "1", &status),
    FUNCTION(Reads, pimDbGetProductMetaInfo, "A", "1", k64, ProductMetaInfoKey::Name, &text),
    FUNCTION(Reads, pimDbGetProductMetaInfoC, "A", "1", k64, "Name", &text),
    FUNCTION(Reads, pimDbGetPackageMetaInfo, "A", "1", k64, "P", "1", PackageMetaInfoKey::Type,
             &text),
    FUNCTION(Reads, pimDbGetPackageMetaInfoC, "A", "1", k64, "P", "1", "Type", &text),
    FUNCTION(Reads, pimDbGetProductInstalledVersions, "A", k64, nullptr, &text),
    FUNCTION(Reads, pimDbGetProductInstallDir, "A", "1", k64, &text),
    FUNCTION(Reads, pimDbGetProductLaunchPath, "A", "1", k64, &text),
    FUNCTION(Reads, pimDbGetInstalledPackagesForProduct, "A", "1", k64, &product),
    FUNCTION(Reads, pimDbGetPackageDependentProductList, "P", "1", &block, &count),
    FUNCTION(Reads, pimDbGetAllProducts, &list, &count),
    FUNCTION(Reads, pimDbGetAllTopLevelProducts, &list, &count),
    FUNCTION(Reads, pimDbGetProductDependentProductList, "A", "1", k64, &list, &count),
    FUNCTION(Reads, pimDbGetProductReferenceProductList, "A", "1", k64, &list, &count),
    FUNCTION(Writes, pimDbAddProduct, "A", "1", k64, ZV_STATUS_INSTALLED),
    FUNCTION(Writes, pimDbAddProductMetaInfo, "A", "1", k64, ProductMetaInfoKey::Name, "x", true),
    FUNCTION(Writes, pimDbAddProductMetaInfoC, "A", "1", k64, "Name", "x", false),
    FUNCTION(Writes, pimDbAddPackage, "A", "1", k64, "P", "1", true),
    FUNCTION(Writes, pimDbAddPackageMetaInfo, "A", "1", k64, "P", "1", PackageMetaInfoKey::Type,
             "x", true),
    FUNCTION(Writes, pimDbAddPackageMetaInfoC, "A", "1", k64, "P", "1", "Type", "x", false),
    FUNCTION(Writes, pimDbAddDependentProduct, "A", "1", k64, "B", "1", k64),
    FUNCTION(Writes, pimDbSetProductInstallDir, "A", "1", k64, "/", "/"),
    FUNCTION(Writes, pimDbDeleteProduct, "A", "1", k64),
    FUNCTION(Writes, pimDbDeletePackage, "A", "1", k64, "P", "1"),
    FUNCTION(Writes, pimDbDeleteDependentProduct, "A", "1", k64, "B", "1", k64),
    FUNCTION(Writes, pimDbDeleteTopLevelProduct, "A", "1", k64),
    FUNCTION(Neither, pimDbBeginTransaction, "Install"),
    FUNCTION(Neither, pimDbEndTransaction, "Install"),
};

class PimDbFailuresTest : public test::PimDbFixture {
 protected:
  PimDbFailuresTest() { install("A", "1"); }

  // Overwrites the tables that the condition selects, with their indexes.
  void damage(const std::string& condition) {
    const std::string pages = "SELECT rootpage FROM sqlite_master WHERE " + condition;
    std::vector<int> pageNumbers;
    for (const std::string& page : test::Database(databasePath).run(pages)) {
      pageNumbers.push_back(std::stoi(page));
    }
    constexpr int kPageSize = 4096;
    std::fstream file(databasePath, std::ios::binary | std::ios::in | std::ios::out);
    for (const int page : pageNumbers) {
      file.seekp((page - 1) * kPageSize);
      file << std::string(kPageSize, 'x');
    }
  }
};

TEST_F(PimDbFailuresTest, WithoutASession) {
  const char* closed = nullptr;
  ASSERT_EQ(pimDbCreateSession(&closed, DB_READ_ONLY), 0);
  ASSERT_EQ(pimDbCloseSession(closed), 0);
  for (const char* session : {static_cast<const char*>(nullptr), closed, "a text"}) {
    for (const Function& function : kFunctions) {
      EXPECT_EQ(function.call(session), PIMDB_NO_SUCH_SESSION) << function.name;
    }
  }
}

TEST_F(PimDbFailuresTest, AReaderCannotWrite) {
  const Session session(DB_READ_ONLY);
  for (const Function& function : kFunctions) {
    if (function.kind != Kind::Writes) continue;
    EXPECT_EQ(function.call(session), PIMDB_ACCESS_DENIED) << function.name;
  }
  ZVInstallStatus stored{};
  EXPECT_EQ(pimDbGetProductInstallStatus(session, "A", "1", k64, &stored), 0);
  EXPECT_EQ(stored, ZV_STATUS_INSTALLED);
}

TEST_F(PimDbFailuresTest, WhileAnotherProgramWrites) {
  const Session session;
  test::Database other(databasePath);
  other.run("BEGIN EXCLUSIVE");
  const test::EngineClock clock;
  for (const Function& function : kFunctions) {
    const int expected = function.kind == Kind::Neither ? PIMDB_SUCCESS : PIMDB_BUSY;
    EXPECT_EQ(function.call(session), expected) << function.name;
  }
  other.run("ROLLBACK");
  EXPECT_EQ(pimDbGetProductInstallDir(session, "A", "1", k64, &text), 0);
}

TEST_F(PimDbFailuresTest, InADamagedFile) {
  damage("tbl_name != 'pim_meta'");
  const Session session;
  for (const Function& function : kFunctions) {
    const int expected = function.kind == Kind::Neither ? PIMDB_SUCCESS : PIMDB_DATABASE_CORRUPT;
    EXPECT_EQ(function.call(session), expected) << function.name;
  }
}

TEST_F(PimDbFailuresTest, OpeningTellsWhy) {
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
  damage("tbl_name == 'pim_meta'");
  EXPECT_EQ(open(DB_READ_ONLY), PIMDB_DATABASE_CORRUPT);
  std::ofstream(databasePath) << std::string(1000, 'x');
  EXPECT_EQ(open(DB_READ_WRITE), PIMDB_IO_ERROR) << "no database";
  std::filesystem::remove(databasePath);
  EXPECT_EQ(open(DB_READ_ONLY), PIMDB_ACCESS_DENIED) << "missing";
  std::filesystem::create_directory(databasePath);
  EXPECT_EQ(open(DB_READ_WRITE), PIMDB_ACCESS_DENIED) << "a folder";
}

}  // namespace
