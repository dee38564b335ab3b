#pragma once

#include <cstdarg>
#include <string>
#include <vector>

struct sqlite3_stmt;

namespace dbcore {

class Connection;

// Returns an SQL statement: the format with the arguments filled in, as by printf. In the format,
// write '%q' where a text is to stand: it doubles the single quotes in the text.
std::string formatSql(const char* format, va_list arguments);

// Whether the SQL statement inserts, updates or deletes rows. Recognises only statements that begin
// with that word in capital letters, as all of this program do.
bool changesData(const std::string& sql);

// Runs one SQL statement on a connection, which has to live longer. Only step() runs it, also when
// it has no result, such as an INSERT. The values take the places of the question marks, in order.
//
//   Statement statement(connection, "SELECT name FROM items WHERE kind == ?", {kind});
//   while (statement.step()) names.push_back(statement.text(0));
//   if (const int code = statement.finalize()) ...
//
// After a failure there are no more rows, and finalize() returns the engine's code. The connection
// keeps a statement that has values, so that the next one with the same text is prepared already.
class Statement {
 public:
  Statement(Connection& connection, const std::string& sql,
            const std::vector<std::string>& values = {});
  ~Statement();
  Statement(const Statement&) = delete;
  Statement& operator=(const Statement&) = delete;

  // Goes to the next row of the result; the first call goes to the first row. Returns true when
  // there is a row, and false after the last one or a failure. A statement without a result, such
  // as an INSERT, does its work in the first call.
  bool step();

  // Returns the number of columns in the result.
  int columnCount() const;
  // Returns the current row's text in this column, or null for NULL. It is valid until the next
  // call of `step` or `finalize`.
  const char* text(int column) const;
  // Returns the column's name: the one after AS in the query or, for a column of a table without
  // AS, the one that the table declares. It is valid until the next call of `step` or `finalize`.
  const char* name(int column) const;

  // Returns the engine's result code: kEngineOk unless the statement has failed.
  int code() const;
  // Ends the statement. Returns the engine's result code: kEngineOk unless the statement has
  // failed. A statement for which `step` was never called hasn't been run.
  int finalize();

 private:
  void prepare(const std::string& sql);
  // Called for a new statement after the engine has undone the open transaction, as on a full disk.
  // Makes the statement fail if it would change something. Otherwise that change would be stored
  // without the transaction's earlier ones. COMMIT fails, too. After COMMIT or ROLLBACK, changes
  // are possible again.
  void refuseChange(const std::string& sql);
  // Gives the prepared statement back to the connection if that keeps it for later, and frees it
  // otherwise.
  void release();

  Connection& connection;
  const bool isKept;  // whether the connection keeps the prepared statement for later
  sqlite3_stmt* handle = nullptr;
  int result;
};

}  // namespace dbcore
