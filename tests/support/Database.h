#pragma once

#include <fstream>
#include <string>
#include <vector>

#include "dbcore/Connection.h"
#include "dbcore/Statement.h"
#include "tests/support/TemporaryFolder.h"

namespace test {

// A connection of its own to a database file, as another program would have it.
class Database {
 public:
  explicit Database(const std::string& path) { connection.open(path, dbcore::kOpenOrCreate, 0); }

  // Returns the rows, with "|" between the columns. A statement that fails returns a single row
  // with the SQL engine's code.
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

// Damages the table so that a search in it practically never ends: on the way to its rows lie pages
// that each lead to the next one hundreds of times.
inline void makeEndless(const std::string& path, const std::string& table) {
  constexpr std::size_t kPageSize = 4096, kFileHeader = 100, kPageCount = 28;
  constexpr int kWays = 600, kLevels = 8;
  const auto number = [](std::size_t value, int size) {
    std::string bytes;
    while (size-- > 0) bytes += static_cast<char>(value >> 8 * size);
    return bytes;
  };
  const auto crossing = [&](std::size_t next) {
    const std::string way = number(next, 4) + "\1", place = number(kPageSize - way.size(), 2);
    std::string page = "\5" + number(kWays, 4) + place + number(next, 5);
    for (int i = 0; i < kWays; ++i) page += place;
    return page + std::string(kPageSize - page.size() - way.size(), '\0') + way;
  };

  const std::string query = "SELECT rootpage FROM sqlite_master WHERE name = '" + table + "'";
  const std::size_t root =
      table == "sqlite_master" ? 0 : std::stoul(Database(path).run(query)[0]) - 1;
  const std::size_t start = root == 0 ? kFileHeader : 0;
  std::string content = contentOf(path);
  std::string rows = content.substr(root * kPageSize, kPageSize);
  rows.erase(0, start).insert(kPageSize / 2, start, '\0');  // no row may move

  std::size_t pageCount = content.size() / kPageSize;
  std::string entrance = crossing(pageCount + 1);
  entrance.erase(kPageSize / 2, start);
  content.replace(root * kPageSize + start, entrance.size(), entrance);
  for (int i = 0; i < kLevels; ++i) content += crossing(++pageCount + 1);
  content += rows;
  content.replace(kPageCount, 4, number(pageCount + 1, 4));
  std::ofstream(path, std::ios::binary) << content;
}

}  // namespace test
