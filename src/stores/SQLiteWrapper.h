#pragma once

#include <cstdarg>
#include <string>
#include <vector>

#include "dbcore/Connection.h"
#include "dbcore/RowBuilder.h"

namespace velto::ProductsPanel {

// Reads and changes one database file of an install medium, for one thread at a time. The first
// change of data that works opens a transaction. Closing the file undoes what wasn't committed.
//
// Functions that return an `int` return the SQL engine's code: 0 for success. They return -1 when
// no file is open, or when there is no place for the result. NULL is read as an empty text.
//
// dbcore::formatSql fills in the formats. Tables, columns and comparisons ("=") become part of the
// SQL text, so they have to be the program's own; values may be any text.
//
// A list holds the texts of all columns, row after row, and ends with a null. After a success the
// caller frees each text and then the list; after a failure there is nothing to free. Some
// functions have no caller in the panel.
class SQLiteWrapper {
 public:
  SQLiteWrapper() = default;
  virtual ~SQLiteWrapper() = default;
  SQLiteWrapper(const SQLiteWrapper&) = delete;
  SQLiteWrapper& operator=(const SQLiteWrapper&) = delete;

  // Opens the file, and makes it when it is missing.
  int init(const std::string& path);
  bool dbClose();
  // Returns why the latest call of `init` failed, or that no file was open for a query.
  std::string getErrMsg() const;
  // Ends the transaction and keeps its changes. Returns -1 when there is none.
  int commit();

  // Runs a statement without reading rows.
  int queryNoReturnFixedArgs(const char* format, va_list arguments);
  // Runs a statement without reading rows.
  int queryNoReturnVarArgs(const char* format, ...);

  // Lists the texts of all rows. The caller frees each text and then the list.
  int queryForListFixedArgs(const char*** list, const char* format, va_list arguments);
  // Lists the texts of all rows. The caller frees each text and then the list.
  int queryForListVarArgs(const char*** list, const char* format, ...);
  // Appends the texts of all rows to `values`.
  int queryForListFixedArgs(std::vector<std::string>& values, const char* format,
                            va_list arguments);
  // Appends the texts of all rows to `values`.
  int queryForListVarArgs(std::vector<std::string>& values, const char* format, ...);

  // Reads the first column of the first row. When there is no row, `value` stays as it is.
  int queryForSingleFixedArgs(std::string& value, const char* format, va_list arguments);
  // Reads the first column of the first row. When there is no row, `value` stays as it is.
  int queryForSingleVarArgs(std::string& value, const char* format, ...);
  // Reads the first column of the first row, which the caller frees. When there is no row, `*value`
  // becomes null.
  int queryForSingleFixedArgs(const char** value, const char* format, va_list arguments);
  // Reads the first column of the first row, which the caller frees. When there is no row, `*value`
  // becomes null.
  int queryForSingleVarArgs(const char** value, const char* format, ...);

  // Inserts a row with these texts for the named columns. It replaces a row that has the same key.
  virtual bool insertOrReplaceQuery(const dbcore::ColumnTexts& values, const std::string& table);
  // Inserts a row with these texts for the named columns.
  virtual bool insertQuery(const dbcore::ColumnTexts& values, const std::string& table);
  // Inserts a row with a text for each column, in the table's order. It replaces a row that has the
  // same key.
  virtual bool insertOrReplaceQuery(const std::vector<std::string>& values,
                                    const std::string& table);
  // Inserts a row with a text for each column, in the table's order.
  virtual bool insertQuery(const std::vector<std::string>& values, const std::string& table);
  // Lists the given columns of each row that meets all predicates, or of every row when there are
  // none. A predicate is a column's name and a text, which `op` compares, such as "=". The caller
  // frees each text and then the list.
  virtual bool getQueryResult(const std::string& columns, const dbcore::ColumnTexts& predicates,
                              const std::string& table, const char*** list, const std::string& op);
  // Appends the given columns of each row that meets all predicates, or of every row when there are
  // none. A predicate is a column's name and a text, which `op` compares, such as "=".
  virtual bool getQueryResult(const std::string& columns, const dbcore::ColumnTexts& predicates,
                              const std::string& table, std::vector<std::string>& values,
                              const std::string& op);
  // Deletes the rows that meet all predicates. A predicate is a column's name and a text, which
  // `op` compares, such as "=". Without predicates, deletes nothing and returns false.
  virtual bool deleteRecordquery(const dbcore::ColumnTexts& predicates, const std::string& table,
                                 const std::string& op);
  // Sets these values in the rows that meet all predicates. A predicate is a column's name and a
  // text, which `op` compares, such as "=". Without predicates, changes nothing and returns false.
  virtual bool updateQueryWithEqualPredicate(const dbcore::ColumnTexts& values,
                                             const dbcore::ColumnTexts& predicates,
                                             const std::string& table, const std::string& op);

 protected:
  // Runs a statement, and appends the texts of all rows to `out`. The values take the places of its
  // question marks.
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
