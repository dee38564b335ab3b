#pragma once

#include <cstdlib>
#include <initializer_list>
#include <string>

namespace platform {

// Returns the value of the first of these environment variables that is set and not empty. An empty
// text when none is.
inline std::string environment(std::initializer_list<const char*> names) {
  for (const char* name : names) {
    const char* value = std::getenv(name);
    if (value != nullptr && *value != '\0') return value;
  }
  return {};
}

}  // namespace platform
