#pragma once

#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <stdexcept>

namespace PanelMVC {

// Throws an E whose message is formatted like printf's, cut at 1023 characters.
template <typename E = std::runtime_error>
[[noreturn]] __attribute__((format(printf, 1, 2))) void throwException(const char* format, ...) {
  char message[1024] = {};
  va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(message, sizeof message, format, arguments);
  va_end(arguments);
  throw E(message);
}

// A line for the standard error stream.
inline void report(const char* reason) {
  std::fprintf(stderr, "%s\n", reason);
}

// For a system call that failed: the reason goes to the standard error stream, the exception says
// what could not be done.
[[noreturn]] inline void throwSystemError(int error, const char* message) {
  report(std::strerror(error));
  throw std::runtime_error(message);
}

}  // namespace PanelMVC
