#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "dbcore/Connection.h"
#include "dbcore/StringPool.h"
#include "stores/StoreResult.h"

namespace dbcore {
class Statement;
}

namespace velto::ProductsPanel {

using CapsiPool = dbcore::StringPool;

// The kind of a store, which says what versions its tables can have.
enum class schemaType {
  Common = 0,
  Payloads = 1,
  Media = 2,
};

// The result of a query: the texts of all rows, one row after the other. NULL is a null. The texts
// live as long as the store.
struct StoreTable {
  std::size_t columnCount = 0;
  std::vector<const char*> cells;

  std::size_t rowCount() const { return cells.empty() ? 0 : cells.size() / columnCount; }
  const char* const* row(std::size_t index) const { return &cells[index * columnCount]; }
};

// One of the installer's databases, for one thread at a time. Opening brings its tables up to date,
// and makes them in a new file. The first change of data that works opens a transaction, which
// lasts until commit() or rollback(); closing the store undoes it.
//
// Functions that return an `int` return a number of StoreResult.h. dbcore::formatSql fills in the
// formats: a text that isn't the program's own has to be given as '%q'. Texts and lists that are
// handed out live as long as the store.
class CapsiDataStore {
 public:
  // An array of lists of SQL statements, one list for each version of the tables. Each list ends
  // with a null, and so does the array.
  using Schemas = const char* const* const*;

  CapsiDataStore() = default;
  // Opens the store; `getState` tells the result. The tables are brought up to date only when
  // `isVersioned`.
  //
  // When this makes the file, or when root opens one in root's own folders, everybody gets the
  // right to read it, and with `isShared` to write it too. With `skipAccess` the file is a
  // medium's: it keeps its rights and isn't trusted.
  CapsiDataStore(const std::string& folder, const std::string& fileName, Schemas schemas,
                 bool isShared, bool skipAccess, schemaType type, bool isVersioned, int openFlags);

  // Returns 0 while the store is open, 1 before it was opened or after it was closed, or the reason
  // why it couldn't be opened.
  int getState() const { return state; }

  // Opens the store. If it is open already, closes it first.
  int dbOpen(int openFlags);
  int dbClose();
  // Runs the statements that bring the tables to this version, either all or none.
  int loadSchema(int version);

  // Lists the texts of all rows, one row after the other, with a null at the end. NULL is a null in
  // the list, too. When there is no row, returns NOT_FOUND and hands out an empty list.
  int queryList(const char*** list, const char* format, ...);
  // Reads the first column of the first row, which is an empty text for NULL. When there is no row,
  // returns NOT_FOUND and hands out a null.
  int querySingle(const char** text, const char* format, ...);
  // Runs a statement without reading rows.
  int queryNR(const char* format, ...);
  // Reads all rows. Returns NOT_FOUND when there is none, and then leaves `table` alone.
  int queryTable(StoreTable& table, const char* format, ...);
  // Runs a statement without reading rows. The values take the places of its question marks.
  int queryBound(const std::string& sql, const std::vector<std::string>& values = {});

  // Runs steps that read the store and then change it. Nobody else can change the store from the
  // first step until the transaction ends. The steps return a StoreResult. When they fail and no
  // transaction was open before, their changes are undone.
  int whileLocked(const std::function<int()>& steps);

  // Ends the transaction and keeps its changes. When a full disk has undone the transaction, the
  // commit fails. So do all changes before it, until `commit` or `rollback` ends the transaction.
  int commit();
  // Ends the transaction and undoes its changes.
  int rollback();

  // Returns zeroed memory that lives as long as the store.
  char* allocBuffer(std::size_t size) { return pool.allocate<char>(size); }
  // Returns a copy of the text that lives as long as the store.
  const char* copyText(std::string_view text) { return pool.copy(text); }

 private:
  int openConnection(int openFlags);
  int updateSchema();
  // Finds out which version the file's tables have. Otherwise returns why the file can't be used.
  int findVersion(int& version);
  int readVersion(const char* key, int& version);
  // Finds out whether the file has any tables.
  int findTables(bool& hasTables);
  // Returns the statements that lead to this version of the tables, or null when `schemas` doesn't
  // go that far.
  const char* const* statementsOf(int version) const;
  // Makes the triggers of `schemas` for this connection alone, where the engine doesn't run those
  // in the file because other users may have written them.
  int bringTriggers();
  // Runs a statement, and calls `read` to take the rows that it wants. All statements are run by
  // this.
  int run(const std::string& sql, const std::vector<std::string>& values,
          const std::function<void(dbcore::Statement&)>& read);
  int readTable(StoreTable& table, const std::string& sql);

  int state = StoreResult::OPEN_FAILED;
  dbcore::Connection connection;
  CapsiPool pool;
  std::string folder;
  std::string fileName;
  Schemas schemas = nullptr;
  bool isShared = false;
  bool skipAccess = false;
  bool isVersioned = false;
  schemaType type = schemaType::Common;
};

// Returns the StoreResult for a result code of the SQL engine.
int capsiSQLiteErrorMap(int engineCode);

}  // namespace velto::ProductsPanel
