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
// Functions that return an `int` return the SQL engine's code: 0 for success. A result of -1 isn't
// the engine's: it means, for example, that no file is open. NULL is read as an empty text.
//
// dbcore::formatSql fills in the formats. Tables, columns and comparisons ("=") become part of the
// SQL text, so they have to be the program's own; values may be any text.
//
// A list holds the texts of all columns, row after row, and ends with a null. After a success the
// caller frees each text and then the list; after a failure there is nothing to free.
class SQLiteWrapper {
 public:
  SQLiteWrapper() = default;
  virtual ~SQLiteWrapper() = default;
  SQLiteWrapper(const SQLiteWrapper&) = delete;
  SQLiteWrapper& operator=(const SQLiteWrapper&) = delete;

  // Opens the file, and makes it when it is missing. Returns the SQL engine's code, 0 for success.
  int init(const std::string& path);
  // Closes the file, and undoes what wasn't committed. Returns false when that fails. The panel
  // doesn't call this.
  bool dbClose();
  // Returns the latest error text: why `init` has failed, or that no file was open for a query.
  // Failed queries leave no text. The panel doesn't call this.
  std::string getErrMsg() const;
  // Ends the transaction and keeps its changes. Returns the SQL engine's code: 0 for success, and
  // -1 when there is no transaction. The panel doesn't call this.
  int commit();

  // Runs a statement that has no result, such as an insertion. A change is lost unless `commit` is
  // called later. `format` is the SQL statement, filled in as by printf, with '%q' for texts.
  // Returns the SQL engine's code, 0 for success. The panel doesn't call this.
  int queryNoReturnFixedArgs(const char* format, va_list arguments);
  // Runs a statement that has no result, such as an insertion. A change is lost unless `commit` is
  // called later. `format` is the SQL statement, filled in as by printf, with '%q' for texts.
  // Returns the SQL engine's code, 0 for success. The panel doesn't call this.
  int queryNoReturnVarArgs(const char* format, ...);

  // Runs a query, and lists the texts of all rows, one row after the other, with a null at the end.
  // A column that is NULL gives an empty text. The caller frees each text and then the list; after
  // a failure there is nothing to free. `format` is the SQL statement, filled in as by printf, with
  // '%q' for texts. Returns the SQL engine's code, 0 for success. The panel doesn't call this.
  int queryForListFixedArgs(const char*** list, const char* format, va_list arguments);
  // Runs a query, and lists the texts of all rows, one row after the other, with a null at the end.
  // A column that is NULL gives an empty text. The caller frees each text and then the list; after
  // a failure there is nothing to free. `format` is the SQL statement, filled in as by printf, with
  // '%q' for texts. Returns the SQL engine's code, 0 for success. The panel doesn't call this.
  int queryForListVarArgs(const char*** list, const char* format, ...);
  // Runs a query, and appends the texts of all rows to `values`, one row after the other. `format`
  // is the SQL statement, filled in as by printf, with '%q' for texts. Returns the SQL engine's
  // code, 0 for success. The panel doesn't call this.
  int queryForListFixedArgs(std::vector<std::string>& values, const char* format,
                            va_list arguments);
  // Runs a query, and appends the texts of all rows to `values`, one row after the other. `format`
  // is the SQL statement, filled in as by printf, with '%q' for texts. Returns the SQL engine's
  // code, 0 for success. The panel doesn't call this.
  int queryForListVarArgs(std::vector<std::string>& values, const char* format, ...);

  // Runs a query, and reads the first column of the first row. When there is no row, `value` stays
  // as it is. `format` is the SQL statement, filled in as by printf, with '%q' for texts. Returns
  // the SQL engine's code, 0 for success. The panel doesn't call this.
  int queryForSingleFixedArgs(std::string& value, const char* format, va_list arguments);
  // Runs a query, and reads the first column of the first row. When there is no row, `value` stays
  // as it is. `format` is the SQL statement, filled in as by printf, with '%q' for texts. Returns
  // the SQL engine's code, 0 for success. The panel doesn't call this.
  int queryForSingleVarArgs(std::string& value, const char* format, ...);
  // Runs a query, and reads the first column of the first row into a text that the caller frees. It
  // is empty for NULL. When there is no row, `*value` becomes null. After a failure there is
  // nothing to free. `format` is the SQL statement, filled in as by printf, with '%q' for texts.
  // Returns the SQL engine's code, 0 for success. The panel doesn't call this.
  int queryForSingleFixedArgs(const char** value, const char* format, va_list arguments);
  // Runs a query, and reads the first column of the first row into a text that the caller frees. It
  // is empty for NULL. When there is no row, `*value` becomes null. After a failure there is
  // nothing to free. `format` is the SQL statement, filled in as by printf, with '%q' for texts.
  // Returns the SQL engine's code, 0 for success. The panel doesn't call this.
  int queryForSingleVarArgs(const char** value, const char* format, ...);

  // Inserts a row into the table, from the texts for its columns. It replaces a row that has the
  // same key. The change is lost unless `commit` is called later. Returns false when that fails.
  // The panel doesn't call this.
  virtual bool insertOrReplaceQuery(const dbcore::ColumnTexts& values, const std::string& table);
  // Inserts a row into the table, from the texts for its columns. The change is lost unless
  // `commit` is called later. Returns false when that fails. The panel doesn't call this.
  virtual bool insertQuery(const dbcore::ColumnTexts& values, const std::string& table);
  // Inserts a row into the table, from a text for each column, in the table's order. It replaces a
  // row that has the same key. The change is lost unless `commit` is called later. Returns false
  // when that fails. The panel doesn't call this.
  virtual bool insertOrReplaceQuery(const std::vector<std::string>& values,
                                    const std::string& table);
  // Inserts a row into the table, from a text for each column, in the table's order. The change is
  // lost unless `commit` is called later. Returns false when that fails. The panel doesn't call
  // this.
  virtual bool insertQuery(const std::vector<std::string>& values, const std::string& table);
  // Reads some columns, such as "name, version", of the rows that meet all predicates, or of every
  // row when there are none. A predicate is a column's name and a text, which are compared by `op`,
  // such as "=". The list has the texts of all columns, one row after the other, and ends with a
  // null; the caller frees each text and then the list. Returns false when that fails: then there
  // is nothing to free. The panel doesn't call this.
  virtual bool getQueryResult(const std::string& columns, const dbcore::ColumnTexts& predicates,
                              const std::string& table, const char*** list, const std::string& op);
  // Reads some columns, such as "name, version", of the rows that meet all predicates, or of every
  // row when there are none. Appends their texts to `values`, one row after the other. A predicate
  // is a column's name and a text, which are compared by `op`, such as "=". Returns false when that
  // fails. The panel doesn't call this.
  virtual bool getQueryResult(const std::string& columns, const dbcore::ColumnTexts& predicates,
                              const std::string& table, std::vector<std::string>& values,
                              const std::string& op);
  // Deletes the table's rows that meet all predicates. The change is lost unless `commit` is called
  // later. A predicate is a column's name and a text, which are compared by `op`, such as "=".
  // Returns false when that fails, and when there are no predicates: then nothing is deleted. The
  // panel doesn't call this.
  virtual bool deleteRecordquery(const dbcore::ColumnTexts& predicates, const std::string& table,
                                 const std::string& op);
  // Sets these values in the table's rows that meet all predicates. The change is lost unless
  // `commit` is called later. A predicate is a column's name and a text, which are compared by
  // `op`, such as "=". Returns false when that fails, and when there are no predicates: then
  // nothing changes. The panel doesn't call this.
  virtual bool updateQueryWithEqualPredicate(const dbcore::ColumnTexts& values,
                                             const dbcore::ColumnTexts& predicates,
                                             const std::string& table, const std::string& op);

 protected:
  // Runs an SQL statement, and appends the texts of all rows to `out`, one row after the other. Its
  // question marks stand for the values, in their order. Returns the SQL engine's code, 0 for
  // success.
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
