#pragma once

#include <string>
#include <vector>

#include "dbcore/Connection.h"
#include "dbcore/Statement.h"

namespace test {

// A connection of its own to a database file, as another program would have it.
class Database {
 public:
  explicit Database(const std::string& path) { connection.open(path, dbcore::kOpenOrCreate, 0); }

  // The rows, with "|" between the columns; what fails gives one row with the engine's code.
  std::vector<std::string> run(const std::string& sql) {
    std::vector<std::string> rows;
    dbcore::Statement statement(connection, sql);
    while (statement.step()) {
      std::string& row = rows.emplace_back();
      for (int i = 0; i < statement.columnCount(); ++i) {
        if (i > 0) row += "|";
        row += statement.text(i) ? statement.text(i) : "NULL";
      }
    }
    const int code = statement.finalize();
    if (code != 0) rows = {"error " + std::to_string(code)};
    return rows;
  }

 private:
  dbcore::Connection connection;
};

}  // namespace test
