#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "dbcore/Connection.h"
#include "dbcore/RowBuilder.h"

namespace YELMUtils {
class YELMLogger;
}
class ResultSet;

enum class PIMDBOpenMode : std::int32_t { ReadOnly = 0, ReadWrite = 1 };
enum class PIMSqliteSortOrder : std::int32_t { Unsorted = 0, Ascending = 1, Descending = 2 };

// The installed-products database as SQL: one connection to its file, for one thread at a time.
//
// Opening brings the file's tables up to date, and makes them in a new file. That file stays, also
// without any data: others may have it open. While another connection holds the file, every
// statement waits up to a second and is tried six times.
//
// What fails answers false, logs a line, and leaves the engine's code in getLastSqliteError().
// Refused arguments don't touch the code. Tables, columns, comparisons (" == ") and conjunctions
// (" AND ") are the program's own texts; values may be any text.
class PIMSqliteWrapper {
 public:
  using KeyValueMap = dbcore::ColumnTexts;
  // Called for each row, with a null value for NULL. Returns 0 to go on. Without a handler, rows
  // are dropped.
  using RowHandler = int (*)(void* context, int count, const char* const* values,
                             const char* const* names);

  PIMSqliteWrapper() = default;
  ~PIMSqliteWrapper();
  PIMSqliteWrapper(const PIMSqliteWrapper&) = delete;
  PIMSqliteWrapper& operator=(const PIMSqliteWrapper&) = delete;

  void setYELMLogger(YELMUtils::YELMLogger* newLogger);

  // --- Opening, statements, transactions (PIMSqliteWrapper.cpp) ---

  // After a failure there may still be a connection, which has to be closed before the next open.
  bool initWithDBPath(const char* path, PIMDBOpenMode mode);
  // Opens the file of the latest initWithDBPath again.
  bool openDB(PIMDBOpenMode mode);
  bool isInitialized() const;
  bool closeDB();

  int getLastSqliteError() const;
  void setLastSqliteError(int code);

  bool executeGeneralSQLQueryWithCallbackAndContext(const std::string& statement,
                                                    RowHandler handler, void* context,
                                                    const std::vector<std::string>& values = {});
  bool executeGeneralSQLQuery(const std::string& statement);
  bool executeGeneralSQLQueryWithLog(const std::string& statement);

  // The engine knows one transaction at a time; the name only has to be given.
  bool beginTransction(const std::string& name);
  bool endTransaction(const std::string& name);
  bool rolebackTransaction(const std::string& name);

  // --- Statements made from maps (PIMSqliteWrapperQueries.cpp) ---

  bool insertRecordWithMapIntoTable(const KeyValueMap& row, const char* table);
  bool insertOrReplaceRecordWithMapIntoTable(const KeyValueMap& row, const char* table);
  // Where the row exists, the new text of the column goes in front of the stored one, with a comma
  // between them, unless that contains it already.
  bool insertOrJoinRecordWithMapIntoTable(const KeyValueMap& row, const std::string& column,
                                          const char* table);
  bool deleteRecordWithMapFromDb(const KeyValueMap& conditions, const char* table);
  bool getNumberOfRowsWithMapInTable(const KeyValueMap& conditions, const char* table, int& count);

  // Append the result set's columns of every matching row; no conditions match all rows.
  bool getResultSetFromTableWithMapAndPredicates(const KeyValueMap& conditions,
                                                 const std::string& comparison,
                                                 const std::string& conjunction,
                                                 const std::string& table, ResultSet& resultSet);
  bool getResultSetFromTableWithMapAndPredicatesOrderBy(
      const KeyValueMap& conditions, const std::string& comparison, const std::string& conjunction,
      const std::string& table, const char* orderBy, PIMSqliteSortOrder order,
      ResultSet& resultSet);

  // These fill in the values of the columns that `result` names; the last matching row wins.
  bool getMapValuesWithMapAndPredicatesFromTable(const KeyValueMap& conditions,
                                                 const std::string& comparison,
                                                 const std::string& conjunction, const char* table,
                                                 KeyValueMap& result);
  // The rows whose field compares with one of the first `count` values. The first form takes any
  // number of values, the second as many as the engine allows in one condition.
  bool getMapValuesWithStringsAndPredicatesFromTableForField(
      const std::vector<std::string>& values, int count, const std::string& comparison,
      const std::string& conjunction, const std::string& table, const std::string& field,
      KeyValueMap& result);
  bool getMapValuesWithStringsAndPredicatesFromTableForField(const char* const* values, int count,
                                                             const std::string& comparison,
                                                             const std::string& conjunction,
                                                             const std::string& table,
                                                             const std::string& field,
                                                             KeyValueMap& result);

  // Parts of statements, with a question mark for each value.
  static bool constructInssertStringFromMap(const KeyValueMap& row, std::string& statement);
  static bool constructInsertORReplaceRecordSQLQueryWithMapForTable(const KeyValueMap& row,
                                                                    const std::string& table,
                                                                    const std::string& verb,
                                                                    std::string& statement);
  static bool constructWhereSQLQueryFromMap(const KeyValueMap& conditions, std::string& statement);
  static bool constructWhereSQLQueryFromMapAndPredicates(const KeyValueMap& conditions,
                                                         const std::string& comparison,
                                                         const std::string& conjunction,
                                                         std::string& statement);
  static bool constructSelectStringFromMap(const std::vector<std::string>& names,
                                           std::string& statement);

  // --- Tables and their versions (PIMSqliteWrapperSchema.cpp) ---

  // Version 0 is a file from before versions were recorded.
  bool getPIMDbSchemaVersion(int& schemaVersion, int& compatibilityVersion);
  // Whether the file has any tables, of whatever version.
  bool isPIMDbUpToDate();
  // Of tables and indexes together.
  bool getTableCount(int& count);

 private:
  struct SchemaTransaction;

  bool isRefused(const char* table, const char* noTable, const KeyValueMap* map = nullptr);
  bool executeOrLog(const std::string& statement, const std::vector<std::string>& values,
                    const char* failure, RowHandler handler = nullptr, void* context = nullptr);
  bool executeTransactionStatement(const std::string& verb, const std::string& name,
                                   const char* failure);

  bool createOrUpdatePIMDbSchema();
  bool createCompletePIMDataBase();
  bool updatePIMDbSchema();
  bool upgradeSchemaToLatestVersion(int fromVersion);
  bool viewAsLatestVersion();
  bool updateCurrentVersion();
  bool readVersion(const char* key, int& version);
  bool runInTransaction(const SchemaTransaction& transaction, const std::function<bool()>& steps);

  dbcore::Connection databaseHandle;
  std::int32_t lastSqliteError = 0;
  std::string databaseFilePath;
  YELMUtils::YELMLogger* logger = nullptr;
};
