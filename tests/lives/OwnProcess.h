#pragma once

#include <functional>
#include <string>

namespace test {

// Calls `part` in a process of its own, which begins as a copy of this one. Returns the text that
// `part` returns. If the process dies instead, returns what it has written to the standard output
// and error.
std::string inOwnProcess(const std::function<std::string()>& part);

}  // namespace test
