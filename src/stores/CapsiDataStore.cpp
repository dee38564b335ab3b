#include "stores/CapsiDataStore.h"

#include <algorithm>
#include <cstdarg>
#include <cstdlib>
#include <utility>

#include "dbcore/EngineCodes.h"
#include "dbcore/Statement.h"
#include "stores/StoreFiles.h"

namespace velto::ProductsPanel {
namespace {

// In the order of schemaType.
constexpr struct {
  int newest;
  int assumed;  // of a file that has tables but doesn't tell their version
} kVersions[] = {{2, 0}, {1, 0}, {3, 1}};

// In the order of dbcore::EngineResult.
constexpr int kResults[] = {
    StoreResult::OK,        StoreResult::ACCESS_DENIED,
    StoreResult::BUSY,      StoreResult::OUT_OF_MEMORY,
    StoreResult::IO_ERROR,  StoreResult::IO_ERROR,
    StoreResult::NOT_FOUND, StoreResult::CONSTRAINT_FAILED,
    StoreResult::FAILED,
};

// What callers get for a result that there isn't.
const char* emptyList[] = {nullptr};
constexpr char kEmptyText[] = "";

// No row, or no table for it.
bool isMissing(int result) {
  return result == StoreResult::NOT_FOUND || result == StoreResult::FAILED;
}

}  // namespace

int capsiSQLiteErrorMap(int engineCode) {
  return kResults[static_cast<int>(dbcore::engineResult(engineCode))];
}

// --- Opening and closing ---

CapsiDataStore::CapsiDataStore(const std::string& folder, const std::string& fileName,
                               Schemas schemas, bool isShared, bool skipAccess, schemaType type,
                               bool isVersioned, int openFlags)
    : folder(folder), fileName(fileName), schemas(schemas), isVersioned(isVersioned), type(type) {
  if (dbOpen(openFlags) == StoreResult::OK && !skipAccess) {
    capsiSetDbAccess(folder, fileName, isShared);
  }
}

int CapsiDataStore::dbOpen(int openFlags) {
  dbClose();
  state = openConnection(openFlags);
  if (state == StoreResult::OK && isVersioned) state = updateSchema();
  if (state != StoreResult::OK) connection.close();
  return state;
}

int CapsiDataStore::openConnection(int openFlags) {
  std::string path;
  if (!capsiPathAppend(folder, fileName, path)) return StoreResult::INVALID_ARGUMENT;
  if (!capsiPathExists(path)) {
    const int result = capsiCreatePath(folder);
    if (result != StoreResult::OK) return result;
  } else if (!capsiFileExists(path)) {
    return StoreResult::OPEN_FAILED;
  }
  return capsiSQLiteErrorMap(connection.open(path, openFlags, kStoreBusyTimeoutMs));
}

int CapsiDataStore::dbClose() {
  if (state != StoreResult::OK) return StoreResult::OK;
  state = StoreResult::OPEN_FAILED;
  return capsiSQLiteErrorMap(connection.close());
}

// --- Tables and their versions ---

int CapsiDataStore::readVersion(const char* key, int& version) {
  const char* text = nullptr;
  const int result = querySingle(&text, "SELECT value FROM pcd_meta WHERE key = '%q'", key);
  if (result == StoreResult::OK) version = std::atoi(text);
  return result;
}

int CapsiDataStore::findTables(bool& hasTables) {
  const char* name = nullptr;
  const int result = querySingle(&name, "SELECT name FROM sqlite_master WHERE type = 'table'");
  hasTables = result == StoreResult::OK;
  return result == StoreResult::NOT_FOUND ? StoreResult::OK : result;
}

int CapsiDataStore::updateSchema() {
  const auto [newest, assumed] = kVersions[static_cast<int>(type)];
  int version = 0, compatibilityVersion = 0;
  bool hasTables = false;

  int result = readVersion("schema_version", version);
  if (isMissing(result)) {
    result = findTables(hasTables);
    if (hasTables) version = compatibilityVersion = assumed;
  } else if (result == StoreResult::OK) {
    result = readVersion("schema_compatibility_version", compatibilityVersion);
    if (isMissing(result) && version < newest) {
      compatibilityVersion = assumed;
      result = StoreResult::OK;
    }
  }
  if (result != StoreResult::OK) return result;
  if (newest < compatibilityVersion) return StoreResult::NEWER_SCHEMA;

  for (int step = version + 1; step <= newest; ++step) {
    result = loadSchema(step);
    if (result == StoreResult::OK) continue;
    // Another process may have been faster.
    int reached = 0;
    const bool isRecorded = readVersion("schema_version", reached) == StoreResult::OK;
    findTables(hasTables);
    if (!isRecorded && hasTables) reached = assumed;
    if (reached >= step) continue;
    // An older file can be used as it is, an empty one can't.
    return step == version + 1 && hasTables ? StoreResult::OK : result;
  }
  return StoreResult::OK;
}

int CapsiDataStore::loadSchema(int version) {
  if (!connection.isOpen()) return StoreResult::OPEN_FAILED;
  if (version < 1) return StoreResult::INVALID_ARGUMENT;
  if (std::find(schemas, schemas + version, nullptr) != schemas + version) {
    return StoreResult::NO_SCHEMA;
  }
  auto statement = schemas[version - 1];
  if (*statement == nullptr) return StoreResult::OK;  // needs no lock

  // Locked from the start: a transaction that has read can't wait for another one that writes.
  int result = queryNR("BEGIN IMMEDIATE");
  for (; result == StoreResult::OK && *statement != nullptr; ++statement) {
    result = queryBound(*statement);
  }
  if (result != StoreResult::OK) {
    rollback();
    return StoreResult::OPEN_FAILED;
  }
  result = commit();
  if (result != StoreResult::OK) rollback();  // or the file would stay locked
  return result;
}

// --- Queries ---

int CapsiDataStore::prepare(std::optional<dbcore::Statement>& statement, const std::string& sql,
                            const std::vector<std::string>& values) {
  if (state != StoreResult::OK) {
    return sql.starts_with("SELECT") ? StoreResult::NOT_FOUND : state;
  }
  if (!connection.isInTransaction() && dbcore::changesData(sql)) {
    const int result = queryNR("BEGIN");
    if (result != StoreResult::OK) return result;
  }
  statement.emplace(connection, sql, values);
  return capsiSQLiteErrorMap(statement->code());
}

int CapsiDataStore::readTable(StoreTable& table, const std::string& sql) {
  std::optional<dbcore::Statement> statement;
  int result = prepare(statement, sql);
  if (result != StoreResult::OK) return result;

  StoreTable found{static_cast<std::size_t>(statement->columnCount()), {}};
  while (statement->step()) {
    for (int column = 0; column < statement->columnCount(); ++column) {
      const char* text = statement->text(column);
      found.cells.push_back(text ? pool.copy(text) : nullptr);
    }
  }
  result = capsiSQLiteErrorMap(statement->finalize());
  if (result != StoreResult::OK) return result;
  if (found.cells.empty()) return StoreResult::NOT_FOUND;
  table = std::move(found);
  return StoreResult::OK;
}

int CapsiDataStore::queryList(const char*** list, const char* format, ...) {
  if (list == nullptr) return StoreResult::INVALID_ARGUMENT;
  *list = emptyList;
  va_list arguments;
  va_start(arguments, format);
  StoreTable table;
  const int result = readTable(table, dbcore::formatSql(format, arguments));
  va_end(arguments);
  if (result != StoreResult::OK) return result;

  const char** cells = pool.allocate<const char*>(table.cells.size() + 1);
  std::copy(table.cells.begin(), table.cells.end(), cells);
  *list = cells;
  return StoreResult::OK;
}

int CapsiDataStore::queryTable(StoreTable& table, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int result = readTable(table, dbcore::formatSql(format, arguments));
  va_end(arguments);
  return result;
}

int CapsiDataStore::querySingle(const char** text, const char* format, ...) {
  if (text == nullptr) return StoreResult::INVALID_ARGUMENT;
  *text = kEmptyText;
  va_list arguments;
  va_start(arguments, format);
  std::optional<dbcore::Statement> statement;
  int result = prepare(statement, dbcore::formatSql(format, arguments));
  va_end(arguments);
  if (result != StoreResult::OK) return result;

  *text = nullptr;
  const bool isFound = statement->step();
  if (isFound) *text = statement->text(0) ? pool.copy(statement->text(0)) : kEmptyText;
  result = capsiSQLiteErrorMap(statement->finalize());
  return result != StoreResult::OK || isFound ? result : StoreResult::NOT_FOUND;
}

int CapsiDataStore::queryNR(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const std::string sql = dbcore::formatSql(format, arguments);
  va_end(arguments);
  return queryBound(sql);
}

int CapsiDataStore::queryBound(const std::string& sql, const std::vector<std::string>& values) {
  std::optional<dbcore::Statement> statement;
  const int result = prepare(statement, sql, values);
  if (result != StoreResult::OK) return result;
  while (statement->step()) {
  }
  return capsiSQLiteErrorMap(statement->finalize());
}

// --- Transactions ---

int CapsiDataStore::commit() {
  return connection.isInTransaction() ? queryNR("COMMIT") : StoreResult::OK;
}

int CapsiDataStore::rollback() {
  return connection.isInTransaction() ? queryNR("ROLLBACK") : StoreResult::OK;
}

}  // namespace velto::ProductsPanel
