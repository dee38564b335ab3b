#pragma once

#include <cstdlib>

namespace test {

// Returns the factor by which a test multiplies its repetitions: 1, or more with `./test --long`.
inline int patience() {
  const char* times = std::getenv("PANEL_PATIENCE");
  return times ? std::atoi(times) : 1;
}

}  // namespace test
