#include "dbcore/Statement.h"

#include <sqlite3.h>

#include <string_view>
#include <utility>

#include "dbcore/Connection.h"

namespace dbcore {
namespace {

// A text that is handed out counts for so many steps, so that there is enough memory for all of
// them.
std::int64_t textEffort(int size) {
  return 4 * (std::int64_t{64} + size);
}

// Only spendEffort() interrupts a statement, when one in a file of other users takes too long. The
// file then counts as damaged.
int withoutInterrupt(int code) {
  return code == SQLITE_INTERRUPT ? SQLITE_CORRUPT : code;
}

bool endsTransaction(std::string_view sql) {
  return sql.starts_with("COMMIT") || sql.starts_with("END") || sql.starts_with("ROLLBACK");
}

}  // namespace

std::string formatSql(const char* format, va_list arguments) {
  char* text = sqlite3_vmprintf(format, arguments);
  const std::string sql = text ? text : "";
  sqlite3_free(text);
  return sql;
}

bool changesData(const std::string& sql) {
  return sql.starts_with("INSERT ") || sql.starts_with("UPDATE ") || sql.starts_with("DELETE ");
}

Statement::Statement(Connection& connection, const std::string& sql,
                     const std::vector<std::string>& values)
    : connection(connection), isKept(!values.empty()) {
  connection.effortLeft = Connection::kSchemaEffort;
  prepare(sql);
  connection.effortLeft = Connection::kMostEffort;
  if (connection.undoneBy != SQLITE_OK) refuseChange(sql);
  int position = 0;
  for (const std::string& value : values) {
    if (result != SQLITE_OK) return;
    result = sqlite3_bind_text(handle, ++position, value.data(), static_cast<int>(value.size()),
                               SQLITE_TRANSIENT);
  }
}

Statement::~Statement() {
  release();
}

void Statement::prepare(const std::string& sql) {
  if (const auto kept = connection.keptStatements.extract(sql)) {
    handle = kept.mapped();
    result = SQLITE_OK;
    return;
  }
  do {
    result = connection.refuseComputingTables();
    if (result == SQLITE_OK) {
      result = sqlite3_prepare_v2(connection.handle, sql.c_str(), -1, &handle, nullptr);
    }
    result = withoutInterrupt(result);
  } while (connection.undoKilledWriter(result));
}

// Refuses changes after the engine has undone the transaction. For the caller it goes on until he
// ends it.
void Statement::refuseChange(const std::string& sql) {
  if (endsTransaction(sql)) {
    result = std::exchange(connection.undoneBy, SQLITE_OK);
    if (sql.starts_with("ROLLBACK")) result = SQLITE_DONE;
  } else if (sql.starts_with("BEGIN") || !sqlite3_stmt_readonly(handle)) {
    result = connection.undoneBy;
  }
}

void Statement::release() {
  sqlite3_stmt* const statement = std::exchange(handle, nullptr);
  if (statement == nullptr) return;
  if (isKept && connection.keptStatements.try_emplace(sqlite3_sql(statement), statement).second) {
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
  } else {
    sqlite3_finalize(statement);
  }
}

bool Statement::step() {
  // The engine calls spendEffort() only now and then. Many long texts may have been handed out
  // since.
  if (connection.isGuarded && connection.effortLeft < 0) result = SQLITE_CORRUPT;
  if (result != SQLITE_OK && result != SQLITE_ROW) return false;
  const bool wasInTransaction = !sqlite3_get_autocommit(connection.handle);
  do {
    result = withoutInterrupt(sqlite3_step(handle));
  } while (connection.undoKilledWriter(result));
  if (wasInTransaction && sqlite3_get_autocommit(connection.handle) && code() != SQLITE_OK &&
      !endsTransaction(sqlite3_sql(handle))) {
    connection.undoneBy = result;
  }
  return result == SQLITE_ROW;
}

int Statement::columnCount() const {
  return sqlite3_column_count(handle);
}

const char* Statement::text(int column) const {
  const auto text = reinterpret_cast<const char*>(sqlite3_column_text(handle, column));
  connection.effortLeft -= textEffort(sqlite3_column_bytes(handle, column));
  return text;
}

const char* Statement::name(int column) const {
  return sqlite3_column_name(handle, column);
}

int Statement::code() const {
  return result == SQLITE_ROW || result == SQLITE_DONE ? SQLITE_OK : result;
}

int Statement::finalize() {
  release();
  return code();
}

}  // namespace dbcore
