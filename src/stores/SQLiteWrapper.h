#pragma once

#include <cstdarg>
#include <string>
#include <vector>

#include "dbcore/Connection.h"
#include "dbcore/RowBuilder.h"

namespace velto::ProductsPanel {

// One database file as the reader of install media uses it, for one thread at a time. The first
// change of data that works opens a transaction; what no commit() ends is undone at the close.
//
// Numbers returned are the engine's codes, 0 for success, or -1 when there is no connection or no
// place for the result. NULL reads as an empty text.
//
// Formats are filled in by dbcore::formatSql. Tables, columns and comparisons ("=") are the
// program's own texts; values may be any text.
//
// A list holds the texts of all columns, row after row, and ends with a null. After a success the
// caller frees each text and then the list; after a failure there is nothing to free.
class SQLiteWrapper {
 public:
  SQLiteWrapper() = default;
  virtual ~SQLiteWrapper() = default;
  SQLiteWrapper(const SQLiteWrapper&) = delete;
  SQLiteWrapper& operator=(const SQLiteWrapper&) = delete;

  // Creates the file when it is missing.
  int init(const std::string& path);
  bool dbClose();
  // Why the latest open failed, or that there was none.
  std::string getErrMsg() const;
  // -1 also without a transaction.
  int commit();

  int queryNoReturnFixedArgs(const char* format, va_list arguments);
  int queryNoReturnVarArgs(const char* format, ...);

  int queryForListFixedArgs(const char*** list, const char* format, va_list arguments);
  int queryForListVarArgs(const char*** list, const char* format, ...);
  // These append.
  int queryForListFixedArgs(std::vector<std::string>& values, const char* format,
                            va_list arguments);
  int queryForListVarArgs(std::vector<std::string>& values, const char* format, ...);

  // The first column of the first row. When there is no row, a string stays as it is and a pointer
  // becomes null.
  int queryForSingleFixedArgs(std::string& value, const char* format, va_list arguments);
  int queryForSingleVarArgs(std::string& value, const char* format, ...);
  int queryForSingleFixedArgs(const char** value, const char* format, va_list arguments);
  int queryForSingleVarArgs(const char** value, const char* format, ...);

  // Statements made from the columns' names and texts, or from a row's texts in order. Without
  // predicates every row is selected, but none deleted or updated.
  virtual bool insertOrReplaceQuery(const dbcore::ColumnTexts& values, const std::string& table);
  virtual bool insertQuery(const dbcore::ColumnTexts& values, const std::string& table);
  virtual bool insertOrReplaceQuery(const std::vector<std::string>& values,
                                    const std::string& table);
  virtual bool insertQuery(const std::vector<std::string>& values, const std::string& table);
  virtual bool getQueryResult(const std::string& columns, const dbcore::ColumnTexts& predicates,
                              const std::string& table, const char*** list, const std::string& op);
  virtual bool getQueryResult(const std::string& columns, const dbcore::ColumnTexts& predicates,
                              const std::string& table, std::vector<std::string>& values,
                              const std::string& op);
  virtual bool deleteRecordquery(const dbcore::ColumnTexts& predicates, const std::string& table,
                                 const std::string& op);
  virtual bool updateQueryWithEqualPredicate(const dbcore::ColumnTexts& values,
                                             const dbcore::ColumnTexts& predicates,
                                             const std::string& table, const std::string& op);

 protected:
  // The values take the places of the question marks. Appends the texts of all rows.
  int queryBound(const std::string& sql, const std::vector<std::string>& values,
                 std::vector<std::string>& out);

 private:
  enum class Rows { First, All };

  int run(const std::string& sql, const std::vector<std::string>& values, Rows rows,
          std::vector<std::string>& texts);
  bool change(const std::string& sql, const std::vector<std::string>& values);

  dbcore::Connection db;
  std::string errorMessage;
};

}  // namespace velto::ProductsPanel
