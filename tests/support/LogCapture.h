#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "yelmutils/Log.h"

namespace test {

// Collects all lines that the plug-in logs as long as this object exists.
class LogCapture {
 public:
  struct Line {
    int level;
    std::string module;
    std::string component;
    std::string text;
    std::string function;  // empty in most lines
  };

  LogCapture();
  ~LogCapture();
  LogCapture(const LogCapture&) = delete;
  LogCapture& operator=(const LogCapture&) = delete;

  std::vector<Line> lines() const;
  // Returns the lines' texts, without level, module and component.
  std::vector<std::string> texts() const;
  bool has(int level, const std::string& text) const;

 private:
  static void log(int level, const char* module, const char* component, const char*,
                  const char* function, const char* format, ...);

  static std::mutex mutex;  // guards `current` and `collected`
  static LogCapture* current;
  std::vector<Line> collected;
};

}  // namespace test
