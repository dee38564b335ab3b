/*
 * Installs one static function as the plug-in's logger, which formats each line and appends it to
 * the capture that `current` names. The readers work on a copy taken under the same lock, so other
 * threads may go on logging meanwhile.
 */
#include "tests/support/LogCapture.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

namespace test {

std::mutex LogCapture::mutex;
LogCapture* LogCapture::current = nullptr;

LogCapture::LogCapture() {
  {
    const std::lock_guard lock(mutex);
    current = this;
  }
  // `current` is set before this, so the first line that comes through the new logger already
  // finds its capture.
  YELMUtils::SetLogger(&log, nullptr);
  kLogMessageFnPtr = &log;
}

// `log` stays the plug-in's logger, since another thread may be about to call it.
LogCapture::~LogCapture() {
  const std::lock_guard lock(mutex);
  current = nullptr;
}

std::vector<LogCapture::Line> LogCapture::lines() const {
  const std::lock_guard lock(mutex);
  return collected;
}

std::vector<std::string> LogCapture::texts() const {
  std::vector<std::string> texts;
  for (const Line& line : lines()) texts.push_back(line.text);
  return texts;
}

bool LogCapture::has(int level, const std::string& text) const {
  // The mutex isn't recursive and lines() locks it, so this function must not hold it.
  const std::vector<Line> all = lines();
  return std::any_of(all.begin(), all.end(),
                     [&](const Line& line) { return line.level == level && line.text == text; });
}

void LogCapture::log(int level, const char* module, const char* component, const char*,
                     const char* function, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  char* text = nullptr;
  const int length = ::vasprintf(&text, format, arguments);
  va_end(arguments);
  if (length < 0) return;
  // Once no capture exists, lines still arrive here and are dropped.
  const std::lock_guard lock(mutex);
  if (current) current->collected.push_back({level, module, component, text, function});
  std::free(text);
}

}  // namespace test
