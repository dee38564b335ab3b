#include "pimdb/PIMSqliteWrapper.h"

#include "pimdb/ResultSet.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace {

constexpr char kEqual[] = " == ";
constexpr char kAnd[] = " AND ";

// The engine refuses a condition of 1000 terms or more.
constexpr int kTermsInOneSelect = 990;

constexpr char kNoTable[] =
    "ERROR insertRecordWithMapIntoTable invalid params: map or table name is null";
constexpr char kNoTableToReplaceIn[] =
    "ERROR insertOrReplaceRecordWithMapIntoTable invalid params: map or table name is null";
constexpr char kEmptyMap[] =
    "ERROR insertRecordWithMapIntoTable invalid params: map size is less than zero";

int readNumber(void* context, int count, const char* const* values, const char* const*) {
  if (count == 1) {
    *static_cast<int*>(context) = StringUtils::UTF8ToInt(values[0] ? values[0] : "");
  }
  return 0;
}

int appendRow(void* context, int count, const char* const* values, const char* const* names) {
  ResultSet& resultSet = *static_cast<ResultSet*>(context);
  int row = 0;
  resultSet.addNewRecord(row);
  for (int i = 0; i < count; ++i) {
    resultSet.setValueForKeyAtRow(names[i], row, values[i] ? values[i] : "");
  }
  return 0;
}

int fillInMap(void* context, int count, const char* const* values, const char* const* names) {
  auto& result = *static_cast<PIMSqliteWrapper::KeyValueMap*>(context);
  for (int i = 0; i < count; ++i) {
    const auto entry = result.find(names[i]);
    if (entry != result.end()) entry->second = values[i] ? values[i] : "";
  }
  return 0;
}

std::string wherePart(const PIMSqliteWrapper::KeyValueMap& conditions,
                      const std::string& comparison = kEqual,
                      const std::string& conjunction = kAnd) {
  std::string part;
  PIMSqliteWrapper::constructWhereSQLQueryFromMapAndPredicates(conditions, comparison, conjunction,
                                                               part);
  return part;
}

// Selects the rows for which the term holds with any of `count` values.
std::string selectAnyOf(int count, int termsInOneSelect, const std::string& term,
                        const std::string& conjunction, const std::string& table) {
  std::string statement;
  for (int i = 0; i < count; ++i) {
    if (i % termsInOneSelect != 0) {
      statement += conjunction;
    } else {
      statement += (i == 0 ? "SELECT * FROM " : " UNION SELECT * FROM ") + table + " WHERE ";
    }
    statement += term;
  }
  return statement;
}

}  // namespace

// Whether an operation is refused, since it has no table. An empty `map` is refused, too, unless it
// is null. Logs the reason.
bool PIMSqliteWrapper::isRefused(const char* table, const char* noTable, const KeyValueMap* map) {
  const char* reason = nullptr;
  if (table == nullptr) {
    reason = noTable;
  } else if (map != nullptr && map->empty()) {
    reason = kEmptyMap;
  }
  if (reason != nullptr && logger) logger->logMessage("", "%s", reason);
  return reason != nullptr;
}

bool PIMSqliteWrapper::executeOrLog(const std::string& statement,
                                    const std::vector<std::string>& values, const char* failure,
                                    RowHandler handler, void* context) {
  if (executeGeneralSQLQueryWithCallbackAndContext(statement, handler, context, values)) {
    return true;
  }
  if (logger) logger->logMessage("", failure, statement.c_str());
  return false;
}

bool PIMSqliteWrapper::insertRecordWithMapIntoTable(const KeyValueMap& row, const char* table) {
  if (isRefused(table, kNoTable, &row)) return false;
  std::string statement;
  constructInsertORReplaceRecordSQLQueryWithMapForTable(row, table, "INSERT INTO ", statement);
  return executeOrLog(statement, dbcore::textsOf(row), "ERROR Failed to execute insert query %s");
}

bool PIMSqliteWrapper::insertOrReplaceRecordWithMapIntoTable(const KeyValueMap& row,
                                                             const char* table) {
  if (isRefused(table, kNoTableToReplaceIn, &row)) return false;
  std::string statement;
  constructInsertORReplaceRecordSQLQueryWithMapForTable(row, table, "INSERT OR REPLACE INTO ",
                                                        statement);
  return executeOrLog(statement, dbcore::textsOf(row), "ERROR Failed to execute insert query <%s>");
}

// Writes with a single statement. So nothing is lost when several programs add to the text at the
// same time, and a text that can't be read isn't overwritten.
bool PIMSqliteWrapper::insertOrJoinRecordWithMapIntoTable(const KeyValueMap& row,
                                                          const std::string& column,
                                                          const char* table) {
  if (isRefused(table, kNoTable, &row)) return false;
  // Looks first whether the text is stored, since the statement locks the file even when it changes
  // nothing. A transaction would keep the lock for reading, and with that lock the engine doesn't
  // wait until another program has written.
  if (!databaseHandle.isInTransaction()) {
    KeyValueMap key = row, stored{{column, ""}};
    key.erase(column);
    if (!getMapValuesWithMapAndPredicatesFromTable(key, kEqual, kAnd, table, stored)) return false;
    const std::string& text = stored[column];
    if (!text.empty() && text.find(row.at(column)) != text.npos) return true;
  }
  std::string statement;
  constructInsertORReplaceRecordSQLQueryWithMapForTable(row, table, "INSERT INTO ", statement);
  statement += " ON CONFLICT DO UPDATE SET " + column + " = excluded." + column +
               " || ifnull(',' || nullif(" + column + ", ''), '') WHERE NOT ifnull(instr(" +
               column + ", excluded." + column + "), 0)";
  return executeOrLog(statement, dbcore::textsOf(row), "ERROR Failed to execute insert query %s");
}

bool PIMSqliteWrapper::deleteRecordWithMapFromDb(const KeyValueMap& conditions, const char* table) {
  if (isRefused(table, kNoTable, &conditions)) return false;
  return executeOrLog("DELETE FROM " + (table + wherePart(conditions)), dbcore::textsOf(conditions),
                      "ERROR Failed to execute insert query %s");
}

bool PIMSqliteWrapper::getNumberOfRowsWithMapInTable(const KeyValueMap& conditions,
                                                     const char* table, int& count) {
  if (isRefused(table, kNoTable)) return false;
  return executeOrLog(
      "SELECT count(*) FROM " + (table + wherePart(conditions)), dbcore::textsOf(conditions),
      "ERROR Failed to execute getNumberOfRowsWithMapInTable query %s", readNumber, &count);
}

bool PIMSqliteWrapper::getTableCount(int& count) {
  return executeGeneralSQLQueryWithCallbackAndContext("select count(*) from sqlite_master",
                                                      readNumber, &count);
}

bool PIMSqliteWrapper::getResultSetFromTableWithMapAndPredicates(const KeyValueMap& conditions,
                                                                 const std::string& comparison,
                                                                 const std::string& conjunction,
                                                                 const std::string& table,
                                                                 ResultSet& resultSet) {
  return getResultSetFromTableWithMapAndPredicatesOrderBy(
      conditions, comparison, conjunction, table, nullptr, PIMSqliteSortOrder::Unsorted, resultSet);
}

bool PIMSqliteWrapper::getResultSetFromTableWithMapAndPredicatesOrderBy(
    const KeyValueMap& conditions, const std::string& comparison, const std::string& conjunction,
    const std::string& table, const char* orderBy, PIMSqliteSortOrder order, ResultSet& resultSet) {
  std::vector<std::string> names;
  resultSet.getColumnNames(names);
  std::string columns = " * ";
  constructSelectStringFromMap(names, columns);

  std::string statement =
      "SELECT " + columns + " FROM " + table + wherePart(conditions, comparison, conjunction);
  if (orderBy != nullptr) {
    const bool isDescending = order == PIMSqliteSortOrder::Descending;
    statement += std::string(" ORDER BY ") + orderBy + (isDescending ? " DESC " : " ASC ");
  }
  return executeGeneralSQLQueryWithCallbackAndContext(statement, appendRow, &resultSet,
                                                      dbcore::textsOf(conditions));
}

bool PIMSqliteWrapper::getMapValuesWithMapAndPredicatesFromTable(const KeyValueMap& conditions,
                                                                 const std::string& comparison,
                                                                 const std::string& conjunction,
                                                                 const char* table,
                                                                 KeyValueMap& result) {
  if (isRefused(table, kNoTable)) return false;
  return executeOrLog("SELECT * FROM " + (table + wherePart(conditions, comparison, conjunction)),
                      dbcore::textsOf(conditions), "ERROR Failed to execute insert query : %s",
                      fillInMap, &result);
}

bool PIMSqliteWrapper::getMapValuesWithStringsAndPredicatesFromTableForField(
    const std::vector<std::string>& values, int count, const std::string& comparison,
    const std::string& conjunction, const std::string& table, const std::string& field,
    KeyValueMap& result) {
  if (count < 1) return true;
  return executeOrLog(
      selectAnyOf(count, kTermsInOneSelect, field + comparison + "?", conjunction, table),
      {values.begin(), values.begin() + count},
      "ERROR Failed to execute getMapValuesWithStringsAndPredicatesFromTableForField query %s",
      fillInMap, &result);
}

bool PIMSqliteWrapper::getMapValuesWithStringsAndPredicatesFromTableForField(
    const char* const* values, int count, const std::string& comparison,
    const std::string& conjunction, const std::string& table, const std::string& field,
    KeyValueMap& result) {
  if (count < 1) return true;
  return executeOrLog(selectAnyOf(count, count, field + comparison + "?", conjunction, table),
                      {values, values + count}, "ERROR Failed to execute insert query %s",
                      fillInMap, &result);
}

bool PIMSqliteWrapper::constructInssertStringFromMap(const KeyValueMap& row,
                                                     std::string& statement) {
  statement += dbcore::insertPart(row);
  return true;
}

bool PIMSqliteWrapper::constructInsertORReplaceRecordSQLQueryWithMapForTable(
    const KeyValueMap& row, const std::string& table, const std::string& verb,
    std::string& statement) {
  statement += verb + table;
  return constructInssertStringFromMap(row, statement);
}

bool PIMSqliteWrapper::constructWhereSQLQueryFromMap(const KeyValueMap& conditions,
                                                     std::string& statement) {
  return constructWhereSQLQueryFromMapAndPredicates(conditions, kEqual, kAnd, statement);
}

bool PIMSqliteWrapper::constructWhereSQLQueryFromMapAndPredicates(const KeyValueMap& conditions,
                                                                  const std::string& comparison,
                                                                  const std::string& conjunction,
                                                                  std::string& statement) {
  if (conditions.empty()) {
    statement.clear();
  } else {
    statement += " WHERE " + dbcore::conditionPart(conditions, comparison, conjunction);
  }
  return true;
}

bool PIMSqliteWrapper::constructSelectStringFromMap(const std::vector<std::string>& names,
                                                    std::string& statement) {
  if (!names.empty()) statement = " " + StringUtils::CombineStrings(names, ", ") + " ";
  return true;
}
