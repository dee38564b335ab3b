#pragma once

namespace dbcore {

// Those of the engine's result codes that are looked at singly.
inline constexpr int kEngineOk = 0;
inline constexpr int kEngineError = 1;  // a statement that can't be prepared: no such table
inline constexpr int kEngineAbort = 4;
inline constexpr int kEngineBusy = 5;
inline constexpr int kEngineNotADatabase = 26;

// What a result code means to a caller. Each database interface has a status number of its own for
// every group.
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

EngineResult engineResult(int code);

}  // namespace dbcore
