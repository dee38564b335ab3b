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

// Which versions of its tables a store can have.
enum class schemaType {
  Common = 0,
  Payloads = 1,
  Media = 2,
};

// What a query finds, row after row. The texts live as long as the store; NULL is a null.
struct StoreTable {
  std::size_t columnCount = 0;
  std::vector<const char*> cells;

  std::size_t rowCount() const { return cells.empty() ? 0 : cells.size() / columnCount; }
  const char* const* row(std::size_t index) const { return &cells[index * columnCount]; }
};

// One of the installer's databases, for one thread at a time. Opening brings its tables up to date,
// and makes them in a new file. The first change of data that works opens a transaction, which only
// commit() and rollback() end; the close undoes it.
//
// Results are those of StoreResult.h. Formats are filled in by dbcore::formatSql: a text that isn't
// the program's own is given as '%q'. What is handed out lives as long as the store.
class CapsiDataStore {
 public:
  // Lists of statements, one list for each version; each ends with a null, and so do they all.
  using Schemas = const char* const* const*;

  CapsiDataStore() = default;
  // Opens at once; getState() tells the result. Everybody may read a file that this makes, or that
  // root opens in its own folders, and with `isShared` write it too. With `skipAccess` it is a
  // medium's instead, and keeps its rights.
  CapsiDataStore(const std::string& folder, const std::string& fileName, Schemas schemas,
                 bool isShared, bool skipAccess, schemaType type, bool isVersioned, int openFlags);

  // 0 while the store is open, 1 before and after that, or why it couldn't be opened.
  int getState() const { return state; }

  int dbOpen(int openFlags);
  int dbClose();
  // Runs the statements of one version, all or none.
  int loadSchema(int version);

  // The cells of all rows up to a null, which may also be a NULL. No row gives NOT_FOUND and an
  // empty list.
  int queryList(const char*** list, const char* format, ...);
  // The first column of the first row, empty for NULL. No row gives NOT_FOUND and a null.
  int querySingle(const char** text, const char* format, ...);
  // For statements whose rows aren't wanted.
  int queryNR(const char* format, ...);
  // No row gives NOT_FOUND.
  int queryTable(StoreTable& table, const char* format, ...);
  // The values take the places of the question marks; rows aren't wanted.
  int queryBound(const std::string& sql, const std::vector<std::string>& values = {});

  // Runs steps that look at the store and then change it: nobody else can change it from before the
  // look until the transaction ends. The steps answer a result. When the first in a transaction
  // fail, it ends, unless a full disk has undone it.
  int whileLocked(const std::function<int()>& steps);

  // When a full disk has undone the transaction, changes are refused until one of these is called,
  // and the commit fails.
  int commit();
  int rollback();

  // Zeroed memory, and a copy of the text.
  char* allocBuffer(std::size_t size) { return pool.allocate<char>(size); }
  const char* copyText(std::string_view text) { return pool.copy(text); }

 private:
  int openConnection(int openFlags);
  int updateSchema();
  // Which version the file has, or why it can't be used.
  int findVersion(int& version);
  int readVersion(const char* key, int& version);
  // Whether the file has tables, or why that can't be told.
  int findTables(bool& hasTables);
  // Null when there are none for this version or an earlier one.
  const char* const* statementsOf(int version) const;
  // The engine runs no triggers of a file that others have written or may write, so those of the
  // schemas come with the transaction that needs them.
  int bringTriggers();
  // Every statement passes here. `read` takes the rows that it wants.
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

// What the SQL engine's result code means for a store.
int capsiSQLiteErrorMap(int engineCode);

}  // namespace velto::ProductsPanel
