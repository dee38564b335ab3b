#pragma once

#include <functional>

namespace test {

// While it lives, the action happens just before the SQL engine next opens a file, once.
class EngineOpen {
 public:
  explicit EngineOpen(std::function<void()> action);
  ~EngineOpen();
  EngineOpen(const EngineOpen&) = delete;
  EngineOpen& operator=(const EngineOpen&) = delete;
};

}  // namespace test
