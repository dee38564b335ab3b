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
// Opening the file to write it brings its tables up to date, and makes them in a new file. That
// file stays even if nothing is written: others may have it open. A connection that only reads
// leaves older tables as they are, and sees them in the newest form. While another connection has
// locked the file, every statement waits up to a second, and is tried six times.
//
// A function that fails returns false, logs a line, and leaves the engine's result code in
// getLastSqliteError(); one that refuses its arguments doesn't change that code. Tables, columns,
// comparisons (" == ") and conjunctions (" AND ") become part of the SQL text, so they have to be
// the program's own. Values may be any text.
class PIMSqliteWrapper {
 public:
  using KeyValueMap = dbcore::ColumnTexts;
  // A function that is called for each row of a result, with the values and the names of its
  // columns. A value is null for NULL. The function returns 0 to go on with the next row; any other
  // number ends the query as a failure.
  using RowHandler = int (*)(void* context, int count, const char* const* values,
                             const char* const* names);

  PIMSqliteWrapper() = default;
  ~PIMSqliteWrapper();
  PIMSqliteWrapper(const PIMSqliteWrapper&) = delete;
  PIMSqliteWrapper& operator=(const PIMSqliteWrapper&) = delete;

  void setYELMLogger(YELMUtils::YELMLogger* newLogger);

  // --- Opening, statements, transactions (PIMSqliteWrapper.cpp) ---

  // Opens the database file. With `ReadWrite`, makes the file if it is missing, and makes or
  // updates its tables. Returns false when that fails. Then there may still be a connection, so
  // call `closeDB` before the next try.
  bool initWithDBPath(const char* path, PIMDBOpenMode mode);
  // Opens the file of the latest `initWithDBPath` again, after `closeDB`. Returns false when that
  // fails. The panel doesn't call this.
  bool openDB(PIMDBOpenMode mode);
  bool isInitialized() const;
  // Closes the connection, and undoes an open transaction. Returns true when there is no connection
  // any more, and false when it can't be closed.
  bool closeDB();

  // Returns the SQL engine's result code for the latest statement, opening or closing: 0 for
  // success.
  int getLastSqliteError() const;
  // Sets the result code that `getLastSqliteError` returns. The panel doesn't call this.
  void setLastSqliteError(int code);

  // Runs an SQL statement, whose question marks stand for the values, and calls the handler with
  // `context` for each row. The handler may be null. Returns false when the statement fails, and
  // when the handler ends it by returning anything but 0.
  bool executeGeneralSQLQueryWithCallbackAndContext(const std::string& statement,
                                                    RowHandler handler, void* context,
                                                    const std::vector<std::string>& values = {});
  // Runs an SQL statement, and returns none of the rows that it finds. Returns false when that
  // fails.
  bool executeGeneralSQLQuery(const std::string& statement);
  // Runs an SQL statement, and returns none of the rows that it finds. Returns false when that
  // fails. `executeGeneralSQLQuery` does exactly the same: it logs failures, too. The panel doesn't
  // call this.
  bool executeGeneralSQLQueryWithLog(const std::string& statement);

  // Begins a transaction, whose changes are lost unless `endTransaction` is called. Returns false
  // when that fails, as when this connection has one already. Locks nothing yet: until the first
  // read or change, other programs can still write. The name has no effect.
  bool beginTransction(const std::string& name);
  // Ends the transaction and keeps its changes. Returns false when that fails: then the transaction
  // may still be open. The name has no effect.
  bool endTransaction(const std::string& name);
  // Ends the transaction and undoes its changes. Returns false when that fails. The name has no
  // effect. The panel doesn't call this.
  bool rolebackTransaction(const std::string& name);

  // --- Statements made from maps (PIMSqliteWrapperQueries.cpp) ---

  // Inserts a row into the table. Returns false when that fails, as when there is a row with the
  // same key. The panel doesn't call this.
  bool insertRecordWithMapIntoTable(const KeyValueMap& row, const char* table);
  // Inserts a row into the table. It replaces a row that has the same key. Returns false when that
  // fails.
  bool insertOrReplaceRecordWithMapIntoTable(const KeyValueMap& row, const char* table);
  // Inserts a row into the table. When there is a row with the same key, changes only the text in
  // its `column`: the new text is put before the stored one, as in "new,old". But nothing changes
  // if the stored text contains the new one anywhere, even within a longer word. Returns false when
  // that fails.
  bool insertOrJoinRecordWithMapIntoTable(const KeyValueMap& row, const std::string& column,
                                          const char* table);
  // Deletes the rows that meet all conditions. Returns false when that fails, and when there are no
  // conditions: then nothing is deleted.
  bool deleteRecordWithMapFromDb(const KeyValueMap& conditions, const char* table);
  // Counts the rows that meet all conditions, or all rows when there are none. Returns false when
  // that fails. The panel doesn't call this.
  bool getNumberOfRowsWithMapInTable(const KeyValueMap& conditions, const char* table, int& count);

  // Appends each row that meets the conditions to the result set. Reads only the columns of the
  // table that the result set was made with. Without conditions, appends all rows. Returns true
  // also when there is no such row, and false when the query fails.
  //
  // A condition compares a column with a text, and `comparison` says how, such as " == ".
  // `conjunction` stands between the conditions: " AND " or " OR ".
  bool getResultSetFromTableWithMapAndPredicates(const KeyValueMap& conditions,
                                                 const std::string& comparison,
                                                 const std::string& conjunction,
                                                 const std::string& table, ResultSet& resultSet);
  // Appends each row that meets the conditions to the result set, sorted by the column `orderBy`
  // unless that is null. The order is ascending unless `order` is `Descending`. Without conditions,
  // appends all rows. Returns true also when there is no such row, and false when the query fails.
  //
  // Reads only the columns whose names were passed to the constructor of `resultSet`.
  //
  // A condition compares a column with a text, and `comparison` says how, such as " == ".
  // `conjunction` stands between the conditions: " AND " or " OR ".
  bool getResultSetFromTableWithMapAndPredicatesOrderBy(
      const KeyValueMap& conditions, const std::string& comparison, const std::string& conjunction,
      const std::string& table, const char* orderBy, PIMSqliteSortOrder order,
      ResultSet& resultSet);

  // Reads one row that meets the conditions. If several do, it can be any of them. Before the call,
  // add the names of the columns that you want to `result`, as its keys: their texts are filled in.
  // When there is no such row, returns true and leaves `result` as it is.
  //
  // A condition compares a column with a text, and `comparison` says how, such as " == ".
  // `conjunction` stands between the conditions: " AND " or " OR ".
  bool getMapValuesWithMapAndPredicatesFromTable(const KeyValueMap& conditions,
                                                 const std::string& comparison,
                                                 const std::string& conjunction, const char* table,
                                                 KeyValueMap& result);
  // Reads one row whose column `field` has one of the first `count` texts in `values`. If there are
  // several such rows, it can be any of them. Before the call, add the names of the columns that
  // you want to `result`, as its keys: their texts are filled in. When there is no such row,
  // returns true and leaves `result` as it is.
  //
  // Always pass " == " as `comparison` and " OR " as `conjunction`. They become part of the SQL
  // statement. The panel doesn't call this.
  bool getMapValuesWithStringsAndPredicatesFromTableForField(
      const std::vector<std::string>& values, int count, const std::string& comparison,
      const std::string& conjunction, const std::string& table, const std::string& field,
      KeyValueMap& result);
  // Reads one row whose column `field` has one of the `count` texts in `values`. If there are
  // several such rows, it can be any of them. Before the call, add the names of the columns that
  // you want to `result`, as its keys: their texts are filled in. When there is no such row,
  // returns true and leaves `result` as it is. Returns false when there are 1000 texts or more.
  //
  // Always pass " == " as `comparison` and " OR " as `conjunction`. They become part of the SQL
  // statement. The panel doesn't call this.
  bool getMapValuesWithStringsAndPredicatesFromTableForField(const char* const* values, int count,
                                                             const std::string& comparison,
                                                             const std::string& conjunction,
                                                             const std::string& table,
                                                             const std::string& field,
                                                             KeyValueMap& result);

  // Appends the row's columns to the statement, as in "( a, b ) VALUES ( ?, ? )". Always returns
  // true.
  static bool constructInssertStringFromMap(const KeyValueMap& row, std::string& statement);
  // Appends a whole insertion to the statement, as in "INSERT INTO table( a, b ) VALUES ( ?, ? )".
  // `verb` is its beginning, such as "INSERT INTO ". Always returns true.
  static bool constructInsertORReplaceRecordSQLQueryWithMapForTable(const KeyValueMap& row,
                                                                    const std::string& table,
                                                                    const std::string& verb,
                                                                    std::string& statement);
  // Writes the part of an SQL statement with the conditions, as in " WHERE a == ? AND b == ?".
  // `statement` gets only this part, and has to be empty before. It stays empty when there are no
  // conditions. Always returns true. The panel doesn't call this.
  static bool constructWhereSQLQueryFromMap(const KeyValueMap& conditions, std::string& statement);
  // Writes the part of an SQL statement with the conditions. With the comparison " == " and the
  // conjunction " AND " that is " WHERE a == ? AND b == ?". `statement` gets only this part, and
  // has to be empty before. It stays empty when there are no conditions. Always returns true.
  static bool constructWhereSQLQueryFromMapAndPredicates(const KeyValueMap& conditions,
                                                         const std::string& comparison,
                                                         const std::string& conjunction,
                                                         std::string& statement);
  // Replaces the statement by the names of columns, as in " a, b ". Without names it stays as it
  // is. Always returns true.
  static bool constructSelectStringFromMap(const std::vector<std::string>& names,
                                           std::string& statement);

  // --- Tables and their versions (PIMSqliteWrapperSchema.cpp) ---

  // Reads the version of the file's tables, and their compatibility version, which has no effect.
  // Both are 0 for a file that is too old to record them. Returns false when reading them fails.
  bool getPIMDbSchemaVersion(int& schemaVersion, int& compatibilityVersion);
  // Returns whether the file has any tables. Despite the function's name, their version doesn't
  // matter. The panel doesn't call this.
  bool isPIMDbUpToDate();
  // Counts the file's tables. Despite the function's name, indexes, triggers and SQL views count,
  // too. Returns false when that fails.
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
