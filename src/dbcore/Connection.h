#pragma once

#include <cstdint>
#include <map>
#include <string>

struct sqlite3;
struct sqlite3_stmt;

namespace dbcore {

// How to open a file. The numbers are the engine's: other programs pass them too.
enum OpenFlags : int {
  kOpenReadOnly = 1,
  kOpenReadWrite = 2,
  kOpenOrCreate = 6,
};

// Strangers have written what came from elsewhere, whoever owns it here.
enum class Origin { Here, Elsewhere };

// One connection to a database file, for one thread at a time. Results are the engine's primary
// codes (EngineCodes.h), 0 for success.
//
// A writer that is killed may leave a half-written file, which nobody can read. The next statement
// of any connection repairs it, if the process may write the file and its folder. If not,
// statements fail like those that write into a read-only file, until a process that may has used
// it.
//
// A full disk may undo a whole transaction. Changes are then refused, with the same result, until
// the caller ends it, and a commit fails too.
//
// While the process has a connection to a file, nothing else may open that file and close it again:
// the system would drop every lock that the process holds on it.
//
// Where strangers have written the file, or may write it or its folder, no link leads to it, and
// its views and triggers don't run. The file counts as damaged when a table or an index computes
// something, and when a statement goes on and on. EngineFiles.h tells what else keeps them from
// doing harm.
class Connection {
 public:
  Connection() = default;
  // Closes; an open transaction is undone.
  ~Connection();
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;

  // A failed open leaves a connection too, which only tells the reason and has to be closed. A
  // statement waits up to the time-out for other connections' locks.
  int open(const std::string& path, int flags, int busyTimeoutMs, Origin origin = Origin::Here);
  // Busy while a statement is still running; the connection then stays open.
  int close();

  // Copies what this connection sees into a file that is new or empty. Others may go on writing.
  int copyTo(const std::string& path);

  bool isOpen() const { return handle != nullptr; }
  // Whether the file's triggers run. Temporary ones always do.
  bool runsTriggers() const { return !isGuarded; }
  // Until the caller has ended it, even when it is undone.
  bool isInTransaction() const;
  bool isUndone() const { return undoneBy != 0; }
  // Whether the path still leads to the file that was opened.
  bool isFileInPlace() const;
  // What the engine says about the latest failure. Empty when that was no call of the engine's.
  std::string errorText() const;

 private:
  friend class Statement;

  // What may be done in a file of strangers, in steps of the engine: to read what tables there are,
  // and then for one statement. An honest clean-up after 50,000 payloads takes 60 million.
  static constexpr std::int64_t kSchemaEffort = 1'000'000;
  static constexpr std::int64_t kMostEffort = 2'000'000'000;

  // Whether the call that gave this result is worth another try. If not, tells why.
  bool undoKilledWriter(int& result);
  void guardAgainstStrangers();
  // Before the first statement.
  int refuseComputingTables();
  // The engine calls it now and then; other than 0 ends the statement.
  static int spendEffort(void* connection);
  void removeUselessJournal(int flags);
  void endKeptStatements();

  sqlite3* handle = nullptr;
  bool isGuarded = false;  // against strangers
  bool areTablesKnown = false;
  // By their texts: statements that take values, which come again with others. They rest, and end
  // with the connection.
  std::map<std::string, sqlite3_stmt*> keptStatements;
  int busyTimeout = 0;  // in milliseconds
  int undoneBy = 0;     // the failure that undid a transaction which isn't ended yet
  std::int64_t effortLeft = kSchemaEffort;
};

}  // namespace dbcore
