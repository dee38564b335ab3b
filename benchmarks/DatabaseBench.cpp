// The status of an installed product, from a closed database, beside the same statement on the SQL
// engine itself. Ours also looks whether the product's folder is there.

#include <sqlite3.h>

#include <memory>

#include "benchmarks/Comparison.h"
#include "benchmarks/Machine.h"
#include "pimdb/PimDbFunctions.h"

namespace bench {
namespace {

// Has to stay within the 200 products of the machine below, whose codes are 0 to 199. Codes 0 to
// 99 are all installed there, so either side should return 100.
constexpr int kTimes = 100;

std::size_t throughFunctions(const Machine& machine) {
  // Keeps the machine's folder as the root until the function returns, so that every session opens
  // its database.
  const auto root = machine.use();
  std::size_t installed = 0;
  for (int i = 0; i < kTimes; ++i) {
    // Set again for each product, so that a call that leaves it alone counts as not installed.
    const char* session = nullptr;
    ZVInstallStatus status = ZV_STATUS_NOT_INSTALLED;
    pimDbCreateSession(&session, DB_READ_ONLY);
    pimDbGetProductInstallStatus(session, std::to_string(i).c_str(), "1.0", ZV_PROCESSOR_64BIT,
                                 &status);
    pimDbCloseSession(session);
    installed += status == ZV_STATUS_INSTALLED;
  }
  return installed;
}

std::size_t throughEngine(const std::string& path) {
  std::size_t installed = 0;
  for (int i = 0; i < kTimes; ++i) {
    sqlite3* database = nullptr;
    sqlite3_stmt* statement = nullptr;
    const std::string code = std::to_string(i);
    // Opened and prepared anew for each product, as the other side makes a session for each.
    sqlite3_open_v2(path.c_str(), &database, SQLITE_OPEN_READONLY, nullptr);
    sqlite3_prepare_v2(database,
                       "SELECT Status FROM product_installation_info WHERE SAPCode = ? AND "
                       "ProductVersion = '1.0' AND ProcessorFamily = '64Bit'",
                       -1, &statement, nullptr);
    // SQLITE_STATIC makes no copy, so code has to live until the statement is finalized.
    sqlite3_bind_text(statement, 1, code.c_str(), -1, SQLITE_STATIC);
    if (sqlite3_step(statement) == SQLITE_ROW) installed += sqlite3_column_int(statement, 0) == 1;
    // The statement goes first, since sqlite3_close refuses to close a connection that still has
    // one.
    sqlite3_finalize(statement);
    sqlite3_close(database);
  }
  return installed;
}

}  // namespace

std::vector<Comparison> databaseComparisons() {
  return {{"Database: a product's status, 100 times", 3, [] {
             const auto machine = std::make_shared<const Machine>(200);
             return Sides{[machine] { return throughFunctions(*machine); },
                          [machine] { return throughEngine(machine->database()); }};
           }}};
}

}  // namespace bench
