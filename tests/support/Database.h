#pragma once

#include <fstream>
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

// Overwrites the first page of each table and index that the condition selects.
inline void damagePages(const std::string& path, const std::string& condition) {
  constexpr int kPageSize = 4096;
  const auto pages = Database(path).run("SELECT rootpage FROM sqlite_master WHERE " + condition);
  std::fstream file(path, std::ios::binary | std::ios::in | std::ios::out);
  for (const std::string& page : pages) {
    file.seekp((std::stoi(page) - 1) * kPageSize);
    file << std::string(kPageSize, '\xFF');
  }
}

}  // namespace test
