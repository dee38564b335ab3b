#pragma once

#include <functional>
#include <string>

namespace test {

// Plays a part in a process of its own, which begins as a copy of this one. Returns the text that
// the part returns; when it died instead, what it last wrote to the standard error.
std::string inOwnProcess(const std::function<std::string()>& part);

}  // namespace test
