#include "dbcore/Connection.h"

#include <sqlite3.h>

#include <algorithm>
#include <filesystem>

#include "dbcore/EngineCodes.h"
#include "dbcore/EngineFiles.h"
#include "dbcore/Statement.h"

namespace dbcore {
namespace {

constexpr char kAnyQuery[] = "SELECT 1 FROM sqlite_master";

// Finds the tables and indexes that the engine has left out, and virtual tables.
constexpr char kUnknownTables[] =
    "SELECT 1 FROM sqlite_master AS part WHERE type = 'table' AND name NOT IN "
    "(SELECT name FROM pragma_table_list WHERE schema = 'main' AND type = 'table') "
    "OR type = 'index' AND NOT EXISTS (SELECT 1 FROM pragma_index_info(part.name))";

// After so many steps, the engine calls spendEffort() again.
constexpr int kStepsAtOnce = 1000;
// A visited page counts for so many steps. A statement that goes round in circles does little else
// than visit pages.
constexpr int kPageEffort = 50;

void countRow(sqlite3_context* context, int, sqlite3_value**) {
  void* const count = sqlite3_aggregate_context(context, sizeof(std::int64_t));
  if (count != nullptr) ++*static_cast<std::int64_t*>(count);
}

void tellCount(sqlite3_context* context) {
  const void* const count = sqlite3_aggregate_context(context, 0);
  sqlite3_result_int64(context, count ? *static_cast<const std::int64_t*>(count) : 0);
}

}  // namespace

static_assert(kOpenReadOnly == SQLITE_OPEN_READONLY && kOpenReadWrite == SQLITE_OPEN_READWRITE &&
              kOpenOrCreate == (SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE));

Connection::~Connection() {
  endKeptStatements();
  // Unlike the plain close, this one waits for a statement that is still running.
  sqlite3_close_v2(handle);
}

int Connection::open(const std::string& path, int flags, int busyTimeoutMs, Origin origin) {
  busyTimeout = busyTimeoutMs;
  const std::string file = withoutLinks(path);
  isGuarded = origin == Origin::Elsewhere || isOpenToStrangers(file);
  if (isGuarded) flags |= SQLITE_OPEN_NOFOLLOW;
  const int result = sqlite3_open_v2(file.c_str(), &handle, flags, engineFiles()->zName);
  if (result != SQLITE_OK) return result;
  if (isGuarded) {
    guardAgainstStrangers();
    removeUselessJournal(flags);
  }
  sqlite3_busy_timeout(handle, busyTimeout);
  return result;
}

int Connection::close() {
  endKeptStatements();
  const int result = sqlite3_close(handle);
  if (result != SQLITE_OK) return result;
  handle = nullptr;
  undoneBy = SQLITE_OK;
  isGuarded = areTablesKnown = false;
  return result;
}

int Connection::copyTo(const std::string& path) {
  Statement query(*this, kAnyQuery);  // the copy alone would fail after a killed writer
  query.step();
  if (const int result = query.finalize(); result != SQLITE_OK) return result;

  Connection target;
  if (const int result = target.open(path, kOpenOrCreate, 0); result != SQLITE_OK) return result;
  sqlite3_backup* const copy = sqlite3_backup_init(target.handle, "main", handle, "main");
  if (copy == nullptr) return sqlite3_errcode(target.handle);
  const int result = sqlite3_backup_step(copy, -1);
  const int finalResult = sqlite3_backup_finish(copy);
  return result == SQLITE_DONE ? finalResult : result;
}

bool Connection::isInTransaction() const {
  return isUndone() || (handle != nullptr && !sqlite3_get_autocommit(handle));
}

bool Connection::isFileInPlace() const {
  int hasMoved = 1;
  sqlite3_file_control(handle, nullptr, SQLITE_FCNTL_HAS_MOVED, &hasMoved);
  return !hasMoved;
}

std::string Connection::errorText() const {
  const int code = handle ? sqlite3_errcode(handle) : SQLITE_OK;
  return engineResult(code) == EngineResult::Success ? "" : sqlite3_errmsg(handle);
}

void Connection::endKeptStatements() {
  for (const auto& [sql, statement] : keptStatements) sqlite3_finalize(statement);
  keptStatements.clear();
}

// Limits what a file can do that other users may have written. Its views and triggers may never
// end, nor may a search through pages that lead to each other.
void Connection::guardAgainstStrangers() {
  sqlite3_db_config(handle, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
  sqlite3_db_config(handle, SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
  sqlite3_progress_handler(handle, kStepsAtOnce, spendEffort, this);
  // The engine's own count() goes through a whole table in a single step, which nothing can
  // interrupt.
  sqlite3_create_function(handle, "count", 0, SQLITE_UTF8, nullptr, nullptr, countRow, tellCount);
}

// Refuses a file whose tables compute something. That may take hours and gigabytes in a single step
// of the engine, and some of it is done as soon as the engine reads what tables there are. So the
// engine first reads them while it allows no expression but names and values, and leaves out what
// it can't read.
int Connection::refuseComputingTables() {
  if (!isGuarded || areTablesKnown) return SQLITE_OK;
  sqlite3_db_config(handle, SQLITE_DBCONFIG_WRITABLE_SCHEMA, 1, nullptr);
  const int usualDepth = sqlite3_limit(handle, SQLITE_LIMIT_EXPR_DEPTH, 1);
  int result = sqlite3_exec(handle, kAnyQuery, nullptr, nullptr, nullptr);
  sqlite3_limit(handle, SQLITE_LIMIT_EXPR_DEPTH, usualDepth);
  sqlite3_db_config(handle, SQLITE_DBCONFIG_WRITABLE_SCHEMA, 0, nullptr);
  if (result != SQLITE_OK) return result;

  const auto refuse = [](void*, int, char**, char**) { return 1; };
  result = sqlite3_exec(handle, kUnknownTables, refuse, nullptr, nullptr);
  sqlite3_exec(handle, "PRAGMA writable_schema = RESET", nullptr, nullptr, nullptr);
  areTablesKnown = result == SQLITE_OK;
  return result == SQLITE_ABORT ? SQLITE_CORRUPT : result;
}

int Connection::spendEffort(void* context) {
  Connection& connection = *static_cast<Connection*>(context);
  int pageCount = 0, ignored = 0;
  sqlite3_db_status(connection.handle, SQLITE_DBSTATUS_CACHE_HIT, &pageCount, &ignored, 1);
  // Only a copy of the whole file visits more pages than that.
  pageCount = std::min(pageCount, kStepsAtOnce);
  connection.effortLeft -= kStepsAtOnce + kPageEffort * pageCount;
  return connection.effortLeft < 0;
}

// Removes a journal that undoes nothing, which a writer leaves when it is killed early. The engine
// keeps it. In a folder like /tmp only its owner and root may remove it, and until then nobody else
// could write.
void Connection::removeUselessJournal(int flags) {
  const char* const path = sqlite3_db_filename(handle, "main");
  const char* const journal = sqlite3_filename_journal(path);
  std::error_code ignored;
  if (!std::filesystem::exists(std::filesystem::symlink_status(journal, ignored))) return;
  if (sqlite3_db_readonly(handle, "main")) {
    if ((flags & kOpenReadOnly) != 0) Connection().open(path, kOpenReadWrite, 0, Origin::Elsewhere);
    return;
  }
  // Only the connection with this lock may have a journal, and this one hasn't begun any.
  Statement lock(*this, "BEGIN IMMEDIATE");
  lock.step();
  if (lock.finalize() != SQLITE_OK) return;
  if (isFileInPlace()) engineFiles()->xDelete(engineFiles(), journal, 0);
  Statement(*this, "ROLLBACK").step();
}

// Undoes what a killed writer has left half written: the engine does so on the first query of a
// connection that may write. If the file was removed, a journal with that name belongs to the next
// file, and nothing is done.
bool Connection::undoKilledWriter(int& result) {
  if (result != SQLITE_READONLY || sqlite3_extended_errcode(handle) != SQLITE_READONLY_ROLLBACK ||
      !isFileInPlace()) {
    return false;
  }
  Connection writer;
  result = writer.open(sqlite3_db_filename(handle, "main"), kOpenReadWrite, busyTimeout,
                       isGuarded ? Origin::Elsewhere : Origin::Here);
  if (result == SQLITE_OK) result = writer.refuseComputingTables();
  if (result == SQLITE_OK) {
    result = sqlite3_exec(writer.handle, kAnyQuery, nullptr, nullptr, nullptr);
  }
  return result == SQLITE_OK;
}

}  // namespace dbcore
