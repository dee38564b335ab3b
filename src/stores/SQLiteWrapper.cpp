#include "stores/SQLiteWrapper.h"

#include <cstdlib>
#include <cstring>
#include <iterator>

#include "dbcore/EngineCodes.h"
#include "dbcore/Statement.h"

namespace velto::ProductsPanel {
namespace {

using dbcore::ColumnTexts;
using dbcore::kEngineOk;

constexpr int kBusyTimeoutMs = 2000;
constexpr int kFailure = -1;  // an error of this class, not of the engine
constexpr char kInsert[] = "INSERT INTO ";
constexpr char kInsertOrReplace[] = "INSERT OR REPLACE INTO ";

// What callers get when a query has no result.
const char* emptyList[] = {nullptr};
constexpr char kEmptyText[] = "";

void freeList(const char** list) {
  for (const char** text = list; *text != nullptr; ++text) std::free(const_cast<char*>(*text));
  std::free(list);
}

// Copies the texts to a list for the caller. False when there is no memory for it: then `out` stays
// as it is.
bool makeList(const std::vector<std::string>& texts, const char*** out) {
  auto** const list = static_cast<const char**>(std::calloc(texts.size() + 1, sizeof(char*)));
  if (list == nullptr) return false;
  for (std::size_t i = 0; i < texts.size(); ++i) {
    list[i] = ::strdup(texts[i].c_str());
    if (list[i] != nullptr) continue;
    freeList(list);
    return false;
  }
  *out = list;
  return true;
}

std::string wherePart(const ColumnTexts& predicates, const std::string& op) {
  if (predicates.empty()) return "";
  return " WHERE " + dbcore::conditionPart(predicates, " " + op + " ", " AND ", "`");
}

std::string valuesPart(const ColumnTexts& values) {
  return dbcore::insertPart(values, "`");
}

std::string valuesPart(const std::vector<std::string>& values) {
  std::string marks;
  for (std::size_t i = 0; i < values.size(); ++i) marks += i == 0 ? "?" : ", ?";
  return "VALUES ( " + marks + " )";
}

}  // namespace

int SQLiteWrapper::init(const std::string& path) {
  db.close();
  const int result =
      db.open(path, dbcore::kOpenOrCreate, kBusyTimeoutMs, dbcore::Origin::Elsewhere);
  if (result != kEngineOk) {
    errorMessage = "Error opening the database - " + db.errorText();
    db.close();
  }
  return result;
}

bool SQLiteWrapper::dbClose() {
  return db.close() == kEngineOk;
}

std::string SQLiteWrapper::getErrMsg() const {
  return errorMessage;
}

int SQLiteWrapper::commit() {
  return db.isInTransaction() ? queryNoReturnVarArgs("COMMIT") : kFailure;
}

// --- Queries from a format ---

int SQLiteWrapper::run(const std::string& sql, const std::vector<std::string>& values, Rows rows,
                       std::vector<std::string>& texts) {
  if (!db.isOpen()) {
    errorMessage = "db is not initialized";
    return kFailure;
  }
  const bool isFirstChange = !db.isInTransaction() && dbcore::changesData(sql);
  if (isFirstChange) dbcore::Statement(db, "BEGIN").step();

  dbcore::Statement statement(db, sql, values);
  std::vector<std::string> found;
  while (statement.step()) {
    for (int column = 0; column < statement.columnCount(); ++column) {
      const char* text = statement.text(column);
      found.emplace_back(text ? text : "");
    }
    if (rows == Rows::First) break;
  }
  const int result = statement.finalize();
  // Otherwise every later query would keep a lock.
  if (isFirstChange && result != kEngineOk) dbcore::Statement(db, "ROLLBACK").step();
  if (result == kEngineOk) std::move(found.begin(), found.end(), std::back_inserter(texts));
  return result;
}

int SQLiteWrapper::queryBound(const std::string& sql, const std::vector<std::string>& values,
                              std::vector<std::string>& out) {
  return run(sql, values, Rows::All, out);
}

int SQLiteWrapper::queryNoReturnFixedArgs(const char* format, va_list arguments) {
  std::vector<std::string> ignored;
  return queryForListFixedArgs(ignored, format, arguments);
}

int SQLiteWrapper::queryForListFixedArgs(const char*** list, const char* format,
                                         va_list arguments) {
  if (list == nullptr) return kFailure;
  *list = emptyList;
  std::vector<std::string> texts;
  const int result = queryForListFixedArgs(texts, format, arguments);
  if (result != kEngineOk) return result;
  return makeList(texts, list) ? kEngineOk : kFailure;
}

int SQLiteWrapper::queryForListFixedArgs(std::vector<std::string>& values, const char* format,
                                         va_list arguments) {
  return run(dbcore::formatSql(format, arguments), {}, Rows::All, values);
}

int SQLiteWrapper::queryForSingleFixedArgs(std::string& value, const char* format,
                                           va_list arguments) {
  std::vector<std::string> row;
  const int result = run(dbcore::formatSql(format, arguments), {}, Rows::First, row);
  if (!row.empty()) value = row.front();
  return result;
}

int SQLiteWrapper::queryForSingleFixedArgs(const char** value, const char* format,
                                           va_list arguments) {
  if (value == nullptr) return kFailure;
  *value = kEmptyText;
  std::vector<std::string> row;
  const int result = run(dbcore::formatSql(format, arguments), {}, Rows::First, row);
  if (result == kEngineOk) *value = row.empty() ? nullptr : ::strdup(row.front().c_str());
  return result;
}

int SQLiteWrapper::queryNoReturnVarArgs(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int result = queryNoReturnFixedArgs(format, arguments);
  va_end(arguments);
  return result;
}

int SQLiteWrapper::queryForListVarArgs(const char*** list, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int result = queryForListFixedArgs(list, format, arguments);
  va_end(arguments);
  return result;
}

int SQLiteWrapper::queryForListVarArgs(std::vector<std::string>& values, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int result = queryForListFixedArgs(values, format, arguments);
  va_end(arguments);
  return result;
}

int SQLiteWrapper::queryForSingleVarArgs(std::string& value, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int result = queryForSingleFixedArgs(value, format, arguments);
  va_end(arguments);
  return result;
}

int SQLiteWrapper::queryForSingleVarArgs(const char** value, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int result = queryForSingleFixedArgs(value, format, arguments);
  va_end(arguments);
  return result;
}

// --- Statements made from maps ---

bool SQLiteWrapper::change(const std::string& sql, const std::vector<std::string>& values) {
  std::vector<std::string> ignored;
  return queryBound(sql, values, ignored) == kEngineOk;
}

bool SQLiteWrapper::insertOrReplaceQuery(const ColumnTexts& values, const std::string& table) {
  return change(kInsertOrReplace + table + " " + valuesPart(values), dbcore::textsOf(values));
}

bool SQLiteWrapper::insertQuery(const ColumnTexts& values, const std::string& table) {
  return change(kInsert + table + " " + valuesPart(values), dbcore::textsOf(values));
}

bool SQLiteWrapper::insertOrReplaceQuery(const std::vector<std::string>& values,
                                         const std::string& table) {
  return change(kInsertOrReplace + table + " " + valuesPart(values), values);
}

bool SQLiteWrapper::insertQuery(const std::vector<std::string>& values, const std::string& table) {
  return change(kInsert + table + " " + valuesPart(values), values);
}

bool SQLiteWrapper::getQueryResult(const std::string& columns, const ColumnTexts& predicates,
                                   const std::string& table, const char*** list,
                                   const std::string& op) {
  if (list == nullptr) return false;
  *list = emptyList;
  std::vector<std::string> texts;
  if (queryBound("SELECT " + columns + " FROM " + table + wherePart(predicates, op),
                 dbcore::textsOf(predicates), texts) != kEngineOk) {
    return false;
  }
  return makeList(texts, list);
}

bool SQLiteWrapper::getQueryResult(const std::string& columns, const ColumnTexts& predicates,
                                   const std::string& table, std::vector<std::string>& values,
                                   const std::string& op) {
  const char** list = nullptr;
  if (!getQueryResult(columns, predicates, table, &list, op)) return false;
  for (const char** text = list; *text != nullptr; ++text) values.emplace_back(*text);
  freeList(list);
  return true;
}

bool SQLiteWrapper::deleteRecordquery(const ColumnTexts& predicates, const std::string& table,
                                      const std::string& op) {
  if (predicates.empty()) return false;
  return change("DELETE FROM " + table + wherePart(predicates, op), dbcore::textsOf(predicates));
}

bool SQLiteWrapper::updateQueryWithEqualPredicate(const ColumnTexts& values,
                                                  const ColumnTexts& predicates,
                                                  const std::string& table, const std::string& op) {
  if (values.empty() || predicates.empty()) return false;
  std::vector<std::string> texts = dbcore::textsOf(values);
  for (const auto& [column, text] : predicates) texts.push_back(text);
  return change("UPDATE " + table + " SET " + dbcore::conditionPart(values, " = ", ", ", "`") +
                    wherePart(predicates, op),
                texts);
}

}  // namespace velto::ProductsPanel
