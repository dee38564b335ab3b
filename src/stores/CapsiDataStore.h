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

// The kinds of stores. `Payloads` is the payload store, `Media` are the media databases, and
// `Common` are all other stores. Stores of a kind have the same version number for their tables,
// but not the same tables.
enum class schemaType {
  Common = 0,
  Payloads = 1,
  Media = 2,
};

// The result of a query: the texts of all rows, one row after the other. A null stands for NULL.
// The texts belong to the `CapsiDataStore` object, and live as long as it.
struct StoreTable {
  std::size_t columnCount = 0;
  std::vector<const char*> cells;

  std::size_t rowCount() const { return cells.empty() ? 0 : cells.size() / columnCount; }
  const char* const* row(std::size_t index) const { return &cells[index * columnCount]; }
};

// One of the installer's databases, for one thread at a time. Opening can bring its tables up to
// date, which also makes them in a new file. The first change of data that works opens a
// transaction, which lasts until commit() or rollback(); closing the store undoes it.
//
// No store has a class of its own: what differs between them is given to the constructor.
//
// Functions that return an `int` return a number of StoreResult.h. dbcore::formatSql fills in the
// formats: a text that isn't the program's own has to be given as '%q'. Texts and lists that are
// handed out live as long as the object, even when it has closed its file.
class CapsiDataStore {
 public:
  // The SQL statements for a store's tables, as an array of lists: the first makes the tables, each
  // other one brings them to the next version. A null ends each list and the array.
  using Schemas = const char* const* const*;

  CapsiDataStore() = default;
  // Opens the store's file in this folder. A missing folder is made, which only root may.
  // `getState` tells whether that has worked. `openFlags` are `dbcore::OpenFlags`.
  //
  // - `schemas` has the SQL statements for the store's tables.
  // - `isShared` says whether everybody may write the store. Everybody may read it in any case. A
  //   new file gets these access rights at once. When root opens an older one, `capsiSetDbAccess`
  //   sets them again, where that is safe.
  // - `skipAccess` is true for a database that comes from an install medium. Then its access rights
  //   stay as they are, and what is in it isn't trusted (`dbcore::Connection`).
  // - `type` is the kind of the store, on which the newest version of its tables depends.
  // - `isVersioned` says whether to bring the tables up to date, and to make them in a new file. If
  //   older tables can't be changed, as in a file that is only read, they are used as they are.
  CapsiDataStore(const std::string& folder, const std::string& fileName, Schemas schemas,
                 bool isShared, bool skipAccess, schemaType type, bool isVersioned, int openFlags);

  // Returns whether the store is open, as a `StoreResult`: OK while it is. Otherwise the reason why
  // it couldn't be opened, or OPEN_FAILED before the first try and after it was closed.
  int getState() const { return state; }

  // Opens the store, and brings its tables up to date if the constructor got `isVersioned`. If the
  // store is open already, closes it first, which undoes what wasn't committed. `openFlags` are
  // `dbcore::OpenFlags`. Returns a `StoreResult`.
  int dbOpen(int openFlags);
  // Closes the store, and undoes what wasn't committed. Texts that were handed out stay valid.
  // Returns a `StoreResult`, which is OK for a closed store, too.
  int dbClose();
  // Brings the tables from the version before to this one, and commits that. Opening the store
  // calls this where it is necessary. The tables stay as they are when one of the SQL statements
  // for that fails. Returns a `StoreResult`, such as NO_SCHEMA when there is no such version.
  int loadSchema(int version);

  // Runs a query, and lists the texts of all rows, one row after the other, with a null at the end.
  // A column that is NULL also gives a null: where that can happen, use `queryTable`, which counts
  // the rows. The store owns the list. When there is no row, returns the `StoreResult` NOT_FOUND
  // and hands out an empty list.
  //
  // `format` is the SQL statement, filled in as by printf, with '%q' for texts.
  int queryList(const char*** list, const char* format, ...);
  // Runs a query, and hands out the first column of the first row, which is an empty text for NULL.
  // The store owns the text. When there is no row, returns the `StoreResult` NOT_FOUND and hands
  // out a null.
  //
  // `format` is the SQL statement, filled in as by printf, with '%q' for texts.
  int querySingle(const char** text, const char* format, ...);
  // Runs a statement that has no result, such as an insertion. A change of data is lost unless
  // `commit` is called later. Returns a `StoreResult`. `format` is the SQL statement, filled in as
  // by printf, with '%q' for texts.
  int queryNR(const char* format, ...);
  // Runs a query, and puts the texts of all rows that it finds into `table`, with a null pointer
  // for NULL. The store owns the texts. When there is no row, returns the `StoreResult` NOT_FOUND
  // and leaves `table` alone.
  //
  // `format` is the SQL statement, filled in as by printf, with '%q' for texts.
  int queryTable(StoreTable& table, const char* format, ...);
  // Runs an SQL statement that has no result, such as an insertion. Its question marks stand for
  // the values, in their order. A change of data is lost unless `commit` is called later. Returns a
  // `StoreResult`.
  int queryBound(const std::string& sql, const std::vector<std::string>& values = {});

  // Runs steps that read the store and then change it, in a transaction, so that nobody else
  // changes it in between. Returns the `StoreResult` that the steps return. When the store can't be
  // locked, the steps don't run, and the result says why, such as BUSY.
  //
  // After a success the transaction is still open: the caller ends it with `commit` or `rollback`.
  // After a failure the steps' changes have been undone.
  //
  // When the caller has a transaction open already, the steps become a part of it. Then a failure
  // undoes nothing, and the caller has to call `rollback`.
  int whileLocked(const std::function<int()>& steps);

  // Ends the transaction and keeps its changes. Returns a `StoreResult`, which is OK without a
  // transaction, too. After BUSY, the commit can be tried again. After any other failure, give the
  // changes up with `rollback`.
  int commit();
  // Ends the transaction and undoes its changes. Returns a `StoreResult`, which is OK without a
  // transaction, too.
  int rollback();

  // Returns zeroed memory that lives as long as this object, even when the store is closed.
  char* allocBuffer(std::size_t size) { return pool.allocate<char>(size); }

  // Returns a copy of the text that lives as long as this object, even when the store is closed.
  const char* copyText(std::string_view text) { return pool.copy(text); }

 private:
  int openConnection(int openFlags);
  int updateSchema();
  // Finds out which version the file's tables have. Returns the `StoreResult` OK if this program
  // can use them. Otherwise the result tells why it can't, such as NEWER_SCHEMA.
  int findVersion(int& version);
  int readVersion(const char* key, int& version);
  // Finds out whether the file has any tables. Returns a `StoreResult`.
  int findTables(bool& hasTables);
  // Returns the SQL statements that bring the tables from the version before to this one. Null when
  // `schemas` has no such version.
  const char* const* statementsOf(int version) const;
  // Makes sure that the store's triggers run. Called at the start of each transaction. If others
  // may have changed the file, the SQL engine ignores the triggers in it. Then this makes them anew
  // from `schemas`, as temporary ones that only this connection has. Returns a `StoreResult`.
  int bringTriggers();
  // Runs an SQL statement, with the values for its question marks. `read` has to call `step`, which
  // goes to the first row, and again for each further row that it wants. Returns a `StoreResult`,
  // which is OK without any row, too. After a failure, `read` may not have been called.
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

// Returns the `StoreResult` that stands for a result code of the SQL engine.
int capsiSQLiteErrorMap(int engineCode);

}  // namespace velto::ProductsPanel
