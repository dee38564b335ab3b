#pragma once

#include <functional>

namespace test {

// Runs the action once, just before the SQL engine opens the next file. Does so only as long as
// this object exists.
class EngineOpen {
 public:
  explicit EngineOpen(std::function<void()> action);
  ~EngineOpen();
  EngineOpen(const EngineOpen&) = delete;
  EngineOpen& operator=(const EngineOpen&) = delete;
};

}  // namespace test
