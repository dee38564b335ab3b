#pragma once

#include <cstdint>
#include <map>
#include <string>

struct sqlite3;
struct sqlite3_stmt;

namespace dbcore {

// How to open a database file: one of these values, never a combination. The numbers are those of
// the SQL engine, as other programs pass them too.
enum OpenFlags : int {
  kOpenReadOnly = 1,
  kOpenReadWrite = 2,  // for a file that exists
  kOpenOrCreate = 6,   // to read and write; makes the file when it is missing
};

// Where the content of a database file comes from: from programs of this machine, or from
// elsewhere, as on an install medium or in a copy of one. Content from elsewhere isn't trusted,
// whoever owns the file.
enum class Origin { Here, Elsewhere };

// A connection to a database file, for one thread at a time. Functions that return an `int` return
// the engine's primary result code (EngineCodes.h), 0 for success.
//
// While a process has a connection to a file, it must not open the file by other means, such as to
// copy it: closing it again would drop the locks of all its connections.
//
// When the disk is full, the engine may undo a whole transaction. All changes then fail until the
// caller has ended the transaction. ROLLBACK ends it, and so does COMMIT, which returns the
// failure.
//
// A file that a killed writer has left half written is repaired by the next statement. If this
// process may not write there, statements fail as if they wrote into a read-only file.
//
// A file isn't trusted if another user may have written it, or if `open` is told that it comes from
// elsewhere. Then its SQL views and triggers don't run, and it counts as damaged when a table or an
// index computes something, or when a statement takes too many steps. EngineFiles.h tells what else
// protects the process.
class Connection {
 public:
  Connection() = default;
  // Closes the connection, and undoes a transaction that is still open.
  ~Connection();
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;

  // Opens the file; `flags` are `OpenFlags`. Statements wait up to `busyTimeoutMs` for the locks of
  // other connections. `origin` says where the file's content comes from. Returns the engine's
  // result code, 0 for success. Whether the file is a database shows only at the first statement.
  // After a failure the connection can only tell its `errorText`, and has to be closed before
  // another try.
  int open(const std::string& path, int flags, int busyTimeoutMs, Origin origin = Origin::Here);
  // Closes the connection. Returns the engine's result code, 0 for success. As long as a
  // `Statement` on the connection isn't finalized, that is kEngineBusy, and the connection stays
  // open.
  int close();

  // Copies the database into the file at the path, which has to be new or empty. Other connections
  // can go on reading the database meanwhile, but have to wait with changes. Returns the engine's
  // result code, 0 for success. As long as this connection has changes that aren't committed, that
  // is kEngineBusy, and nothing is copied.
  int copyTo(const std::string& path);

  // Whether there is a connection to close. That can be so even after `open` has failed.
  bool isOpen() const { return handle != nullptr; }
  // Whether the triggers that are stored in the file run. They don't when the file isn't trusted.
  // Temporary triggers always run.
  bool runsTriggers() const { return !isGuarded; }

  // Whether a transaction is open. One that the engine has undone counts as open until the caller
  // ends it.
  bool isInTransaction() const;
  // Whether the engine has undone the open transaction by itself, as when the disk is full. The
  // caller still has to end it.
  bool isUndone() const { return undoneBy != 0; }

  // Whether the path still leads to the file that was opened. False when the file was removed or
  // replaced.
  bool isFileInPlace() const;
  // Returns the SQL engine's text about its latest call, if that has failed. Call this before the
  // next statement. Empty when the call has succeeded, or when the failure didn't come from the
  // engine.
  std::string errorText() const;

 private:
  friend class Statement;

  // How many steps the engine may take to prepare a statement, in a file that isn't trusted. For
  // the first statement, that includes reading what tables there are. After more steps the
  // statement fails, as in a damaged file.
  static constexpr std::int64_t kSchemaEffort = 1'000'000;
  // How many steps of the engine one statement may take, in a file that isn't trusted. For
  // comparison: to clean up after 50,000 payloads takes 60 million.
  static constexpr std::int64_t kMostEffort = 2'000'000'000;

  // Called after the engine has prepared or run a statement, with its result code. If that is a
  // failure because of a half-written file, which a killed writer has left, repairs the file.
  // Returns true when that has succeeded: the caller then repeats the call. Otherwise returns
  // false. If the repair has failed, `result` then tells why.
  bool undoKilledWriter(int& result);
  // Sets up the engine for a file that isn't trusted: no views, no triggers, and a limit for each
  // statement.
  void guardAgainstStrangers();
  // Checks a file that isn't trusted, before a statement is prepared. Returns 0 if the file may be
  // used. If a table or an index in it computes something, which could go on for ever, returns the
  // engine's result code for a damaged file. A file that has passed isn't checked again.
  int refuseComputingTables();
  // Counts the steps of the running statement. The engine calls it now and then, and ends the
  // statement when it returns another number than 0. The file then counts as damaged.
  static int spendEffort(void* connection);
  // Removes a journal with nothing to undo, which a killed writer has left. While it is there,
  // other users may be unable to write. `flags` are those that the file was opened with: if that
  // was only to read, another connection is opened to remove the journal.
  void removeUselessJournal(int flags);
  // Frees the prepared statements in `keptStatements`.
  void endKeptStatements();

  sqlite3* handle = nullptr;
  // Whether the SQL engine is restricted, since `open` has found that the file isn't trusted.
  bool isGuarded = false;
  // True once the file has passed the check by `refuseComputingTables`: no table or index in it
  // computes something, as a generated column does. The check isn't repeated until the connection
  // has been closed.
  bool areTablesKnown = false;
  // Prepared statements that take values, by their SQL texts. They are used again when the same
  // text comes with other values, and freed when the connection closes.
  std::map<std::string, sqlite3_stmt*> keptStatements;
  int busyTimeout = 0;  // how long to wait for the locks of other connections, in milliseconds
  int undoneBy = 0;     // the failure that has undone the open transaction, or 0
  // How many steps the engine may still take for the current statement. Counts only in a file that
  // isn't trusted.
  std::int64_t effortLeft = kSchemaEffort;
};

}  // namespace dbcore
