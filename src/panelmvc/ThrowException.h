#pragma once

#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <stdexcept>

namespace PanelMVC {

// Throws an exception of the type `E`, and prints nothing. The exception's message is made from the
// format and the arguments, and cut off after 1023 characters.
template <typename E = std::runtime_error>
[[noreturn]] __attribute__((format(printf, 1, 2))) void throwException(const char* format, ...) {
  char message[1024] = {};
  va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(message, sizeof message, format, arguments);
  va_end(arguments);
  throw E(message);
}

// Prints why something has failed, as a line on the standard error stream.
inline void report(const char* reason) {
  std::fprintf(stderr, "%s\n", reason);
}

// Reports a system call that has failed. Prints what the number `error` means on the standard error
// stream, and throws a std::runtime_error with the message, which says what couldn't be done.
[[noreturn]] inline void throwSystemError(int error, const char* message) {
  report(std::strerror(error));
  throw std::runtime_error(message);
}

}  // namespace PanelMVC
