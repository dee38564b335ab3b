#include "dbcore/Connection.h"

#include <sqlite3.h>
#include <unistd.h>

#include "dbcore/Statement.h"

namespace dbcore {
namespace {

// A writer that was killed leaves a journal, and until its half-written transaction is undone
// nobody can read the file. That takes a connection that may write; any query makes it do so.
void undoKilledWriter(const std::string& path, int busyTimeoutMs) {
  if (::access((path + "-journal").c_str(), F_OK) != 0) return;
  Connection writer;
  if (writer.open(path, kOpenReadWrite, busyTimeoutMs) == SQLITE_OK) {
    Statement(writer, "SELECT 1 FROM sqlite_master").step();
  }
}

}  // namespace

static_assert(kOpenReadOnly == SQLITE_OPEN_READONLY && kOpenReadWrite == SQLITE_OPEN_READWRITE &&
              kOpenOrCreate == (SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE));

Connection::~Connection() {
  // Unlike the plain close, this one waits for a statement that is still running.
  sqlite3_close_v2(handle);
}

int Connection::open(const std::string& path, int flags, int busyTimeoutMs) {
  if (flags == kOpenReadOnly) undoKilledWriter(path, busyTimeoutMs);
  const int result = sqlite3_open_v2(path.c_str(), &handle, flags, nullptr);
  if (result == SQLITE_OK) sqlite3_busy_timeout(handle, busyTimeoutMs);
  return result;
}

int Connection::close() {
  const int result = sqlite3_close(handle);
  if (result == SQLITE_OK) handle = nullptr;
  return result;
}

int Connection::copyTo(const std::string& path) {
  Connection target;
  if (const int result = target.open(path, kOpenOrCreate, 0); result != SQLITE_OK) return result;
  sqlite3_backup* const copy = sqlite3_backup_init(target.handle, "main", handle, "main");
  if (copy == nullptr) return sqlite3_errcode(target.handle);
  const int result = sqlite3_backup_step(copy, -1);
  const int finalResult = sqlite3_backup_finish(copy);
  return result == SQLITE_DONE ? finalResult : result;
}

bool Connection::isRunningStatement() const {
  return handle != nullptr && sqlite3_next_stmt(handle, nullptr) != nullptr;
}

bool Connection::isInTransaction() const {
  return handle != nullptr && !sqlite3_get_autocommit(handle);
}

bool Connection::isFileInPlace() const {
  int hasMoved = 1;
  sqlite3_file_control(handle, nullptr, SQLITE_FCNTL_HAS_MOVED, &hasMoved);
  return !hasMoved;
}

std::string Connection::errorText() const {
  return handle ? sqlite3_errmsg(handle) : "";
}

}  // namespace dbcore
