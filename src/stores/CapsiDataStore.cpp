#include "stores/CapsiDataStore.h"

#include <algorithm>
#include <cstdarg>
#include <cstdlib>
#include <utility>

#include "dbcore/EngineCodes.h"
#include "dbcore/Statement.h"
#include "platform/Enumerations.h"
#include "stores/StoreFiles.h"

namespace velto::ProductsPanel {
namespace {

// The versions of the tables, in the order of schemaType.
constexpr struct {
  int newest;
  int assumed;  // of a file that has tables but doesn't tell their version
} kVersions[] = {{2, 0}, {1, 0}, {3, 1}};
static_assert(std::size(kVersions) == platform::valueCount<schemaType>);

// In the order of dbcore::EngineResult.
constexpr int kResults[] = {
    StoreResult::OK,        StoreResult::ACCESS_DENIED,
    StoreResult::BUSY,      StoreResult::OUT_OF_MEMORY,
    StoreResult::IO_ERROR,  StoreResult::IO_ERROR,
    StoreResult::NOT_FOUND, StoreResult::CONSTRAINT_FAILED,
    StoreResult::FAILED,
};
static_assert(std::size(kResults) == platform::valueCount<dbcore::EngineResult>);

// What callers get when a query has no result.
const char* emptyList[] = {nullptr};
constexpr char kEmptyText[] = "";

// Whether the query has found no row, or not even the table.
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
    : folder(folder),
      fileName(fileName),
      schemas(schemas),
      isShared(isShared),
      skipAccess(skipAccess),
      isVersioned(isVersioned),
      type(type) {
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
    const int result = capsiCreateDbFolder(folder, isShared);
    if (result != StoreResult::OK) return result;
    if (!skipAccess && openFlags == dbcore::kOpenOrCreate) capsiCreateDbFile(path, isShared);
  } else if (!capsiFileExists(path)) {
    return StoreResult::OPEN_FAILED;
  }
  // In a folder where everybody may write, some systems let only the owner of a file open it with a
  // flag to create it.
  if (openFlags == dbcore::kOpenOrCreate && capsiFileExists(path)) {
    openFlags = dbcore::kOpenReadWrite;
  }
  // The local media database contains what others have put on their media, and isn't trusted
  // either.
  const bool isFromMedia = skipAccess || type == schemaType::Media;
  const auto origin = isFromMedia ? dbcore::Origin::Elsewhere : dbcore::Origin::Here;
  return capsiSQLiteErrorMap(connection.open(path, openFlags, kStoreBusyTimeoutMs, origin));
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

int CapsiDataStore::findVersion(int& version) {
  const auto [newest, assumed] = kVersions[static_cast<int>(type)];
  int compatibilityVersion = 0;
  int result = readVersion("schema_version", version);
  if (isMissing(result)) {
    bool hasTables = false;
    result = findTables(hasTables);
    version = compatibilityVersion = hasTables ? assumed : 0;
  } else if (result == StoreResult::OK) {
    result = readVersion("schema_compatibility_version", compatibilityVersion);
    if (isMissing(result) && version < newest) {
      compatibilityVersion = assumed;
      result = StoreResult::OK;
    }
  }
  if (result != StoreResult::OK) return result;
  if (version < 0) return StoreResult::IO_ERROR;
  version = std::min(version, newest);  // the rest is for newer programs
  return newest < compatibilityVersion ? StoreResult::NEWER_SCHEMA : StoreResult::OK;
}

int CapsiDataStore::updateSchema() {
  int version = 0;
  bool hasTables = false;
  int result = findVersion(version);
  if (result == StoreResult::OK) result = findTables(hasTables);
  if (result != StoreResult::OK) return result;

  for (int step = version + 1; step <= kVersions[static_cast<int>(type)].newest; ++step) {
    const auto statements = statementsOf(step);
    if (statements != nullptr && *statements == nullptr) continue;  // needs no lock
    result = whileLocked([&] {
      // Another program may have done this step meanwhile, or more.
      int reached = 0;
      const int found = findVersion(reached);
      return found == StoreResult::OK && reached < step ? loadSchema(step) : found;
    });
    rollback();  // ends the lock when nothing was left to do
    if (result == StoreResult::OK) continue;
    // An older file can be used as it is, an empty one can't.
    const bool isUsable = hasTables && step == version + 1 && result != StoreResult::NEWER_SCHEMA;
    return isUsable ? StoreResult::OK : result;
  }
  return StoreResult::OK;
}

const char* const* CapsiDataStore::statementsOf(int version) const {
  const auto end = schemas + version;
  return std::find(schemas, end, nullptr) == end ? end[-1] : nullptr;
}

int CapsiDataStore::loadSchema(int version) {
  if (!connection.isOpen()) return StoreResult::OPEN_FAILED;
  if (version < 1) return StoreResult::INVALID_ARGUMENT;
  auto statement = statementsOf(version);
  if (statement == nullptr) return StoreResult::NO_SCHEMA;

  int result = whileLocked([&] {
    for (; *statement != nullptr; ++statement) {
      if (queryBound(*statement) != StoreResult::OK) return StoreResult::OPEN_FAILED;
    }
    return StoreResult::OK;
  });
  if (result == StoreResult::OK) result = commit();
  if (result != StoreResult::OK) rollback();  // or the file would stay locked
  return result;
}

// --- Queries ---

int CapsiDataStore::run(const std::string& sql, const std::vector<std::string>& values,
                        const std::function<void(dbcore::Statement&)>& read) {
  if (state != StoreResult::OK) {
    return sql.starts_with("SELECT") ? StoreResult::NOT_FOUND : state;
  }
  const auto runOnce = [&] {
    dbcore::Statement statement(connection, sql, values);
    read(statement);
    return capsiSQLiteErrorMap(statement.finalize());
  };
  return dbcore::changesData(sql) ? whileLocked(runOnce) : runOnce();
}

int CapsiDataStore::readTable(StoreTable& table, const std::string& sql) {
  StoreTable found;
  const int result = run(sql, {}, [&](dbcore::Statement& statement) {
    found.columnCount = static_cast<std::size_t>(statement.columnCount());
    while (statement.step()) {
      for (int column = 0; column < statement.columnCount(); ++column) {
        const char* text = statement.text(column);
        found.cells.push_back(text ? pool.copy(text) : nullptr);
      }
    }
  });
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
  const int result =
      run(dbcore::formatSql(format, arguments), {}, [&](dbcore::Statement& statement) {
        if (statement.code() != dbcore::kEngineOk) return;
        *text = nullptr;
        if (!statement.step()) return;
        *text = statement.text(0) ? pool.copy(statement.text(0)) : kEmptyText;
      });
  va_end(arguments);
  return result == StoreResult::OK && *text == nullptr ? StoreResult::NOT_FOUND : result;
}

int CapsiDataStore::queryNR(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const std::string sql = dbcore::formatSql(format, arguments);
  va_end(arguments);
  return queryBound(sql);
}

int CapsiDataStore::queryBound(const std::string& sql, const std::vector<std::string>& values) {
  return run(sql, values, [](dbcore::Statement& statement) {
    while (statement.step()) {
    }
  });
}

// --- Transactions ---

int CapsiDataStore::whileLocked(const std::function<int()>& steps) {
  if (connection.isInTransaction()) return steps();
  // A transaction that has read can't wait for another one that writes, so this one locks first.
  int result = queryNR("BEGIN IMMEDIATE");
  if (result == StoreResult::OK) result = bringTriggers();
  if (result == StoreResult::OK) result = steps();
  if (result != StoreResult::OK && !connection.isUndone()) rollback();
  return result;
}

int CapsiDataStore::bringTriggers() {
  if (connection.runsTriggers()) return StoreResult::OK;
  for (auto schema = schemas; *schema != nullptr; ++schema) {
    for (auto statement = *schema; *statement != nullptr; ++statement) {
      const std::string_view sql = *statement;
      if (!sql.starts_with("CREATE TRIGGER ")) continue;
      const int result = queryBound("CREATE TEMP " + std::string(sql.substr(sql.find("TRIGGER"))));
      // The trigger may exist already, or its table may be missing still.
      if (result != StoreResult::OK && result != StoreResult::FAILED) return result;
    }
  }
  return StoreResult::OK;
}

int CapsiDataStore::commit() {
  return connection.isInTransaction() ? queryNR("COMMIT") : StoreResult::OK;
}

int CapsiDataStore::rollback() {
  return connection.isInTransaction() ? queryNR("ROLLBACK") : StoreResult::OK;
}

}  // namespace velto::ProductsPanel
