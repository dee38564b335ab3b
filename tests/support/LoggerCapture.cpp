/*
 * Formats what is logged and appends it to `lines`, behind the name of the function that was
 * called. No lock guards the list, so calls have to come one at a time.
 */
#include "tests/support/LoggerCapture.h"

#include <cstdio>
#include <cstdlib>

// This is a macro because va_start works only inside the variadic function itself.
#define ADD_LINE(operation)          \
  va_list arguments;                 \
  va_start(arguments, format);       \
  add(operation, format, arguments); \
  va_end(arguments)

namespace test {

void LoggerCapture::log(int, const char*, const char*, const char* format, ...) {
  ADD_LINE("log");
}

void LoggerCapture::logInfo(const char* format, ...) {
  ADD_LINE("logInfo");
}

void LoggerCapture::logWarning(const char*, const char* text) {
  // The text isn't a format, so percent signs stay as they are.
  lines.push_back(std::string("logWarning: ") + text);
}

void LoggerCapture::logMessage(const char*, const char* format, ...) {
  ADD_LINE("logMessage");
}

void LoggerCapture::logError(const char*, const char* format, ...) {
  ADD_LINE("logError");
}

void LoggerCapture::add(const char* operation, const char* format, va_list arguments) {
  char* text = nullptr;
  if (::vasprintf(&text, format, arguments) < 0) return;
  lines.push_back(std::string(operation) + ": " + text);
  std::free(text);
}

}  // namespace test
