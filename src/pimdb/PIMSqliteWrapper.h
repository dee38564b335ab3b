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

// Reads and changes the database of installed products with SQL statements. It is one connection to
// the file, for one thread at a time.
//
// Opening brings the file's tables up to date, and makes them in a new file. That file stays even
// if nothing is written: others may have it open. While another connection has locked the file,
// every statement waits up to a second, and is tried six times.
//
// A function that fails returns false, logs a line, and leaves the engine's result code in
// getLastSqliteError(); one that refuses its arguments doesn't change that code. Tables, columns,
// comparisons (" == ") and conjunctions (" AND ") become part of the SQL text, so they have to be
// the program's own. Values may be any text. Some functions have no caller in the panel.
class PIMSqliteWrapper {
 public:
  using KeyValueMap = dbcore::ColumnTexts;
  // Called for each row of a result, with the values and the names of its columns. A value is null
  // for NULL. Returns 0 to go on with the next row. Where the handler is null, the rows are
  // dropped.
  using RowHandler = int (*)(void* context, int count, const char* const* values,
                             const char* const* names);

  PIMSqliteWrapper() = default;
  ~PIMSqliteWrapper();
  PIMSqliteWrapper(const PIMSqliteWrapper&) = delete;
  PIMSqliteWrapper& operator=(const PIMSqliteWrapper&) = delete;

  void setYELMLogger(YELMUtils::YELMLogger* newLogger);

  // --- Opening, statements, transactions (PIMSqliteWrapper.cpp) ---

  // Opens the database file. After a failure there may still be a connection: call closeDB() before
  // the next try.
  bool initWithDBPath(const char* path, PIMDBOpenMode mode);
  // Opens the file of the latest `initWithDBPath` again.
  bool openDB(PIMDBOpenMode mode);
  bool isInitialized() const;
  bool closeDB();

  // Returns the SQL engine's result code for the latest statement, open or close.
  int getLastSqliteError() const;
  void setLastSqliteError(int code);

  // Runs an SQL statement, whose question marks stand for the values, and calls the handler with
  // `context` for each row.
  bool executeGeneralSQLQueryWithCallbackAndContext(const std::string& statement,
                                                    RowHandler handler, void* context,
                                                    const std::vector<std::string>& values = {});
  bool executeGeneralSQLQuery(const std::string& statement);
  bool executeGeneralSQLQueryWithLog(const std::string& statement);

  // Begins a transaction. The engine allows only one at a time, and the name has no effect.
  bool beginTransction(const std::string& name);
  // Ends the transaction and keeps its changes. The name has no effect.
  bool endTransaction(const std::string& name);
  // Ends the transaction and undoes its changes. The name has no effect.
  bool rolebackTransaction(const std::string& name);

  // --- Statements made from maps (PIMSqliteWrapperQueries.cpp) ---

  bool insertRecordWithMapIntoTable(const KeyValueMap& row, const char* table);
  bool insertOrReplaceRecordWithMapIntoTable(const KeyValueMap& row, const char* table);
  // Inserts the row. If a row with its key exists, puts the new text of `column` before the stored
  // one instead, with a comma between them, unless that contains it already.
  bool insertOrJoinRecordWithMapIntoTable(const KeyValueMap& row, const std::string& column,
                                          const char* table);
  bool deleteRecordWithMapFromDb(const KeyValueMap& conditions, const char* table);
  bool getNumberOfRowsWithMapInTable(const KeyValueMap& conditions, const char* table, int& count);

  // Appends each row that meets the conditions to the result set, with the columns that the set
  // has. Without conditions, appends all rows.
  bool getResultSetFromTableWithMapAndPredicates(const KeyValueMap& conditions,
                                                 const std::string& comparison,
                                                 const std::string& conjunction,
                                                 const std::string& table, ResultSet& resultSet);
  // Appends each row that meets the conditions to the result set, sorted by the column `orderBy`
  // unless that is null. Without conditions, appends all rows.
  bool getResultSetFromTableWithMapAndPredicatesOrderBy(
      const KeyValueMap& conditions, const std::string& comparison, const std::string& conjunction,
      const std::string& table, const char* orderBy, PIMSqliteSortOrder order,
      ResultSet& resultSet);

  // Finds the row that meets the conditions, and fills in its values for the columns that `result`
  // names. If there are several such rows, the last one counts.
  bool getMapValuesWithMapAndPredicatesFromTable(const KeyValueMap& conditions,
                                                 const std::string& comparison,
                                                 const std::string& conjunction, const char* table,
                                                 KeyValueMap& result);
  // Finds the row whose `field` compares with the first `count` values, and fills in its values for
  // the columns that `result` names. The conjunction " OR " asks for one of these values. If there
  // are several such rows, the last one counts. There may be any number of values.
  bool getMapValuesWithStringsAndPredicatesFromTableForField(
      const std::vector<std::string>& values, int count, const std::string& comparison,
      const std::string& conjunction, const std::string& table, const std::string& field,
      KeyValueMap& result);
  // Finds the row whose `field` compares with the first `count` values, and fills in its values for
  // the columns that `result` names. The conjunction " OR " asks for one of these values. If there
  // are several such rows, the last one counts. The engine refuses more than 1000 values.
  bool getMapValuesWithStringsAndPredicatesFromTableForField(const char* const* values, int count,
                                                             const std::string& comparison,
                                                             const std::string& conjunction,
                                                             const std::string& table,
                                                             const std::string& field,
                                                             KeyValueMap& result);

  // Appends the row's columns to the statement, as in "( a, b ) VALUES ( ?, ? )".
  static bool constructInssertStringFromMap(const KeyValueMap& row, std::string& statement);
  // Appends a whole insertion to the statement. The verb is its beginning, such as "INSERT INTO ".
  static bool constructInsertORReplaceRecordSQLQueryWithMapForTable(const KeyValueMap& row,
                                                                    const std::string& table,
                                                                    const std::string& verb,
                                                                    std::string& statement);
  // Appends the conditions to the statement, as in " WHERE a == ? AND b == ?". Without conditions
  // it makes the statement empty.
  static bool constructWhereSQLQueryFromMap(const KeyValueMap& conditions, std::string& statement);
  // Appends the conditions to the statement, with this comparison and conjunction, as in " WHERE a
  // == ? AND b == ?". Without conditions it makes the statement empty.
  static bool constructWhereSQLQueryFromMapAndPredicates(const KeyValueMap& conditions,
                                                         const std::string& comparison,
                                                         const std::string& conjunction,
                                                         std::string& statement);
  // Replaces the statement by the names of columns, joined by commas. Without names it stays as it
  // is.
  static bool constructSelectStringFromMap(const std::vector<std::string>& names,
                                           std::string& statement);

  // --- Tables and their versions (PIMSqliteWrapperSchema.cpp) ---

  // Reads which version the file's tables have, and with which one they are compatible. Both are 0
  // for a file from before versions were recorded.
  bool getPIMDbSchemaVersion(int& schemaVersion, int& compatibilityVersion);
  // Whether the file has any tables. Their version doesn't matter.
  bool isPIMDbUpToDate();
  // Counts the file's tables and indexes together.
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
