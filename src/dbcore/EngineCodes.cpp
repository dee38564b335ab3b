/*
 * Sorts the SQL engine's primary result codes into groups by searching a fixed table, and checks
 * at compile time that the header's own numbers match the engine's.
 */
#include "dbcore/EngineCodes.h"

#include <sqlite3.h>

namespace dbcore {

// The header writes these numbers out without including sqlite3.h, so a mismatch has to stop the
// build here.
static_assert(kEngineOk == SQLITE_OK && kEngineError == SQLITE_ERROR &&
              kEngineAbort == SQLITE_ABORT && kEngineBusy == SQLITE_BUSY &&
              kEngineNotADatabase == SQLITE_NOTADB);

EngineResult engineResult(int code) {
  static constexpr struct {
    int code;
    EngineResult result;
  } kResults[] = {
      {SQLITE_OK, EngineResult::Success},
      {SQLITE_ROW, EngineResult::Success},
      {SQLITE_DONE, EngineResult::Success},
      {SQLITE_PERM, EngineResult::AccessDenied},
      {SQLITE_READONLY, EngineResult::AccessDenied},
      {SQLITE_CANTOPEN, EngineResult::AccessDenied},
      {SQLITE_AUTH, EngineResult::AccessDenied},
      {SQLITE_BUSY, EngineResult::Busy},
      {SQLITE_NOMEM, EngineResult::OutOfMemory},
      {SQLITE_IOERR, EngineResult::IoError},
      {SQLITE_FULL, EngineResult::IoError},
      {SQLITE_NOTADB, EngineResult::IoError},
      {SQLITE_CORRUPT, EngineResult::Corrupt},
      {SQLITE_NOTFOUND, EngineResult::NotFound},
      {SQLITE_EMPTY, EngineResult::NotFound},
      {SQLITE_CONSTRAINT, EngineResult::Constraint},
  };
  for (const auto& known : kResults) {
    if (known.code == code) return known.result;
  }
  // SQLITE_ERROR has no entry and ends here. So does an extended code such as
  // SQLITE_BUSY_SNAPSHOT, 517, although its low byte is 5, SQLITE_BUSY.
  return EngineResult::Other;
}

}  // namespace dbcore
