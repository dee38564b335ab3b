#pragma once

namespace dbcore {

// Result codes of the SQL engine that callers compare with. `engineResult` knows what the others
// mean.

inline constexpr int kEngineOk = 0;
// The result for a statement that can't be prepared, as when its table is missing.
inline constexpr int kEngineError = 1;
// The result for a query that its caller has ended early.
inline constexpr int kEngineAbort = 4;
// The result when another connection has locked the file, or when a connection is to be closed
// before its statements are finalized.
inline constexpr int kEngineBusy = 5;
inline constexpr int kEngineNotADatabase = 26;

// Groups of the engine's result codes, by what they mean to a caller. Tables turn them into a
// `PIMDBWrapperStatus` or a `StoreResult`.
enum class EngineResult {
  Success,
  AccessDenied,
  Busy,
  OutOfMemory,
  IoError,
  Corrupt,
  NotFound,
  Constraint,
  Other,
};

// Returns the group of one of the engine's primary result codes. An extended code isn't recognised,
// and gives `Other`.
EngineResult engineResult(int code);

}  // namespace dbcore
