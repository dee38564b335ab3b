#pragma once

#include <cstdarg>
#include <string>
#include <vector>

#include "yelmutils/Log.h"

namespace test {

// A logger such as other programs pass to the library. Each line that it keeps begins with the name
// of the function that was called, as in "logInfo: PIM Database is Up To Date".
class LoggerCapture : public YELMUtils::YELMLogger {
 public:
  void log(int level, const char* module, const char* component, const char* format, ...) override;
  void logInfo(const char* format, ...) override;
  void logWarning(const char* component, const char* text) override;
  void logMessage(const char* component, const char* format, ...) override;
  void logError(const char* component, const char* format, ...) override;

  std::vector<std::string> lines;

 private:
  void add(const char* operation, const char* format, va_list arguments);
};

}  // namespace test
