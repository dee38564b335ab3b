#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include "platform/FileRights.h"
#include "stores/MdbFunctions.h"
#include "stores/StoreFiles.h"
#include "stores/StoreSchemas.h"
#include "stores/StoreSession.h"
#include "yelmutils/StringUtils.h"

using namespace velto::ProductsPanel;

namespace {

constexpr char kMediaDatabase[] = "Media_db.db";
constexpr char kVersionTable[] = "pcd_meta";

// The result for each number that capsiCopyFileWithProgress() returns.
constexpr int kCopyResults[] = {StoreResult::OK, StoreResult::COPY_FAILED, StoreResult::CANCELLED};

struct Progress {
  int (*callback)(double percent);
  double rowCount = 0;
  double copiedCount = 0;

  int report() const {
    const double percent = copiedCount > 0 ? copiedCount * 100.0 / rowCount : 0;
    return callback(percent) == 0 ? StoreResult::OK : StoreResult::CANCELLED;
  }
};

std::string quoted(const char* name) {
  return '"' + StringUtils::StringFindAndReplace(name, "\"", "\"\"") + '"';
}

// Whether every local store has the table. The engine ignores the case of a name.
bool isOwnTable(const char* name) {
  const std::string begin = StringUtils::ToLower(std::string("CREATE TABLE ") + name + " (");
  for (auto schema = gMdbSchemas; *schema != nullptr; ++schema) {
    for (auto statement = *schema; *statement != nullptr; ++statement) {
      const std::string sql = StringUtils::StringFindAndReplace(*statement, "IF NOT EXISTS ", "");
      if (StringUtils::ToLower(sql).starts_with(begin)) return true;
    }
  }
  return false;
}

int countRows(CapsiDataStore& source, const char* table, Progress& progress) {
  const char* count = nullptr;
  const int result = source.querySingle(&count, "SELECT COUNT(*) FROM %s", quoted(table).c_str());
  if (result != StoreResult::OK) return result;
  progress.rowCount += std::atof(count);
  return progress.report();
}

int copyTable(CapsiDataStore& source, CapsiDataStore& local, const char* table,
              Progress& progress) {
  StoreTable rows;
  int result = source.queryTable(rows, "SELECT * FROM %s", quoted(table).c_str());
  if (result != StoreResult::OK && result != StoreResult::NOT_FOUND) return result;

  std::string insert = "INSERT OR REPLACE INTO " + quoted(table) + " VALUES (?";
  for (std::size_t i = 1; i < rows.columnCount; ++i) insert += ", ?";
  insert += ")";
  // The local store's tables have a version of their own.
  const bool isCopied = isOwnTable(table) && StringUtils::ToLower(table) != kVersionTable;

  for (std::size_t i = 0; i < rows.rowCount(); ++i) {
    std::vector<std::string> values;
    for (std::size_t column = 0; column < rows.columnCount; ++column) {
      const char* cell = rows.row(i)[column];
      values.emplace_back(cell ? cell : "");
    }
    result = isCopied ? local.queryBound(insert, values) : StoreResult::OK;
    if (result != StoreResult::OK) return result;
    ++progress.copiedCount;
    result = progress.report();
    if (result != StoreResult::OK) return result;
  }
  return progress.report();
}

int copyTables(CapsiDataStore& source, CapsiDataStore& local, Progress& progress) {
  // Copies the tables in the order in which they were made: some rows need those of an earlier
  // table.
  const char** tables = nullptr;
  int result = source.queryList(
      &tables, "SELECT tbl_name FROM sqlite_master WHERE type = 'table' ORDER BY rowid");
  for (auto table = tables; result == StoreResult::OK && *table; ++table) {
    result = countRows(source, *table, progress);
  }
  for (auto table = tables; result == StoreResult::OK && *table; ++table) {
    result = copyTable(source, local, *table, progress);
  }
  return result;
}

int merge(const char* sourceFolder, Progress& progress) {
  StoreSession* local = nullptr;
  StoreSession* source = nullptr;
  int result = mdbOpenSession(&local, dbcore::kOpenOrCreate);
  if (result == StoreResult::OK) {
    // The medium is opened with the rights of its owner. He may have put a link there to something
    // that only root may read, and everybody may read the local store.
    const platform::FileRights rights(std::string(sourceFolder) + "/" + kMediaDatabase);
    result = mdbOpenSessionWithPath(&source, sourceFolder, false);
  }
  if (result == StoreResult::OK) {
    result = withoutExceptions([&] { return copyTables(source->store, local->store, progress); });
  }
  if (result == StoreResult::CANCELLED) mdbSessionRollback(local);
  mdbCloseSession(source);
  const int closeResult = mdbCloseSession(local);
  return result == StoreResult::OK ? closeResult : result;
}

// Whether a medium's database can become the local one as it is. That isn't so when it is damaged,
// when it is made for a newer system, or when an SQL view in it has the name of a table: no later
// medium could be merged into it. Nor is it with a write-ahead log, which users who may only read
// the store couldn't open.
bool isUsable(const std::string& path) {
  std::string folder, name;
  capsiPathParent(path, folder);
  capsiPathBasename(path, name);
  CapsiDataStore medium(folder, name, gMdbSchemas, false, true, schemaType::Media, true,
                        dbcore::kOpenReadOnly);
  const auto answers = [&medium](const char* question, std::string_view expected) {
    const char* answer = nullptr;
    return medium.querySingle(&answer, question) == StoreResult::OK && answer == expected;
  };
  const char** views = nullptr;
  medium.queryList(&views, "SELECT name FROM sqlite_master WHERE type = 'view'");
  while (*views != nullptr && !isOwnTable(*views)) ++views;
  return *views == nullptr && answers("PRAGMA journal_mode", "delete") &&
         answers("PRAGMA integrity_check(1)", "ok");
}

// Looks at the medium with the rights of its owner, even as root.
bool isMediumUsable(const std::string& path) {
  const platform::FileRights rights(path);
  return isUsable(path);
}

}  // namespace

int UpdateLocalMediaDB(const char* sourceFolder, int (*callback)(double percent)) {
  if (sourceFolder == nullptr) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] {
    Progress progress{callback ? callback : [](double) { return 0; }};
    int result = progress.report();
    if (result != StoreResult::OK) return result;

    std::string source, local, localFolder;
    if (!capsiPathAppend(sourceFolder, kMediaDatabase, source) || !capsiFileExists(source)) {
      return StoreResult::NOT_FOUND;
    }
    if (!getStorePath(Store::Media, local)) return StoreResult::OPEN_FAILED;
    capsiPathParent(local, localFolder);
    result = capsiCreateDbFolder(localFolder, false);
    if (result != StoreResult::OK) return result;

    // A journal may be left over from a store that was lost. The engine would take it for that of
    // the copy, and write it back.
    const bool isFirst = !capsiFileExists(local) && !capsiPathExists(local + "-journal");
    if (isFirst && isMediumUsable(source)) {
      // The copy is judged once more: somebody may have changed the medium meanwhile.
      result = kCopyResults[capsiCopyFileWithProgress(source, local, progress.callback, isUsable)];
      // Another program may have made the store meanwhile.
      if (result != StoreResult::COPY_FAILED || !capsiFileExists(local)) return result;
    }
    return merge(sourceFolder, progress);
  });
}
