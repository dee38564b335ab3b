#pragma once

#include <cstdarg>
#include <string>
#include <vector>

struct sqlite3_stmt;

namespace dbcore {

class Connection;

// Fills the arguments into the format, as printf does. In addition, "%q" doubles the single quotes
// of a text that stands between such quotes.
std::string formatSql(const char* format, va_list arguments);

// Whether it inserts, updates or deletes rows, written the way this program writes that.
bool changesData(const std::string& sql);

// One statement from its text to its end. Values take the places of the question marks, in order.
// The connection, which has to live longer, keeps a statement that has some, and spares the next
// one with its text the preparation.
//
//   Statement statement(connection, "SELECT name FROM items WHERE kind == ?", {kind});
//   while (statement.step()) names.push_back(statement.text(0));
//   if (const int code = statement.finalize()) ...
//
// After a failure there are no rows, and finalize() tells the engine's code.
class Statement {
 public:
  Statement(Connection& connection, const std::string& sql,
            const std::vector<std::string>& values = {});
  ~Statement();
  Statement(const Statement&) = delete;
  Statement& operator=(const Statement&) = delete;

  // Whether there is a further row.
  bool step();

  // Of the current row. Texts live until the next step and are null for NULL.
  int columnCount() const;
  const char* text(int column) const;
  // As the table declares it, for a plain column.
  const char* name(int column) const;

  // The engine's code so far.
  int code() const;
  int finalize();

 private:
  void prepare(const std::string& sql);
  void refuseChange(const std::string& sql);
  void release();

  Connection& connection;
  const bool isKept;
  sqlite3_stmt* handle = nullptr;
  int result;
};

}  // namespace dbcore
