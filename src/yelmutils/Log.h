#pragma once

#include <atomic>

// How the plug-in writes log lines. Every line has a level, the component that speaks, and a format
// with arguments, which the compiler checks like printf's. Text never stands in for the format.
//
//   YELM_LOG(logger, Warning, "FileUtils", "Failed to remove file. Error: %s", reason);
//   PANEL_LOG(Info, "", "Finalize called: %s", argument);
//
// The utility library uses YELM_LOG, everything above it PANEL_LOG.

// The host's logging callback. The text before the function is always empty, and so is the function
// in most lines.
using LogMessageFn = void (*)(int level, const char* module, const char* component, const char*,
                              const char* function, const char* format, ...);

// Null until the host gave one; without it the plug-in's lines are dropped.
extern std::atomic<LogMessageFn> kLogMessageFnPtr;
extern const char* const kModuleName;

namespace YELMUtils {

// The host's scale.
enum class LogLevel {
  Trace = 10,         // commands received
  Detail = 20,        // also what a caller may well expect, such as a query without a match
  Info = 30,          //
  Warning = 40,       // one item failed
  Error = 50,         // an operation failed
  InvalidInput = 60,  //
};

// What callers of the exported functions may supply to receive the lines of their own calls. The
// order of the operations is fixed: other programs implement them.
class YELMLogger {
 public:
  virtual ~YELMLogger() = default;
  virtual void log(int level, const char* function, const char* component, const char* format, ...)
      __attribute__((format(printf, 5, 6))) = 0;
  virtual void logInfo(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void logWarning(const char* component, const char* text) = 0;
  virtual void logMessage(const char* component, const char* format, ...)
      __attribute__((format(printf, 3, 4))) = 0;
  virtual void logError(const char* component, const char* format, ...)
      __attribute__((format(printf, 3, 4))) = 0;
};

// Where the library's lines go that have no logger of their own: to the function, else to the
// object. To be called before a second thread runs.
bool SetLogger(LogMessageFn logFunction, YELMLogger* loggerObject);

extern LogMessageFn yelmUtilsLogMessageFnPtr;
extern YELMLogger* yelmUtilsLogger;

// The macros below have checked the format.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-security"
template <typename... Arguments>
void logLibraryLine(YELMLogger* logger, LogLevel level, const char* component, const char* function,
                    const char* format, Arguments... arguments) {
  if (logger == nullptr && yelmUtilsLogMessageFnPtr != nullptr) {
    yelmUtilsLogMessageFnPtr(static_cast<int>(level), "YELMUtils", component, "", function, format,
                             arguments...);
    return;
  }
  if (logger == nullptr) logger = yelmUtilsLogger;
  if (logger == nullptr) return;
  logger->log(static_cast<int>(level), function, component, format, arguments...);
}
#pragma GCC diagnostic pop

template <typename... Arguments>
void logPanelLine(LogLevel level, const char* component, const char* format,
                  Arguments... arguments) {
  if (const LogMessageFn log = kLogMessageFnPtr.load()) {
    log(static_cast<int>(level), kModuleName, component, "", "", format, arguments...);
  }
}

// Never called: it only lets the compiler see a format beside its arguments.
int checkFormat(const char* format, ...) __attribute__((format(printf, 1, 2)));

}  // namespace YELMUtils

#define YELM_LOG(logger, level, component, ...) \
  YELM_LOG_FROM("", logger, level, component, __VA_ARGS__)

// A line that names the function which writes it.
#define YELM_LOG_FROM(function, logger, level, component, ...)                             \
  do {                                                                                     \
    if (false) ::YELMUtils::checkFormat(__VA_ARGS__);                                      \
    ::YELMUtils::logLibraryLine(logger, ::YELMUtils::LogLevel::level, component, function, \
                                __VA_ARGS__);                                              \
  } while (false)

#define PANEL_LOG(level, component, ...)                                             \
  do {                                                                               \
    if (false) ::YELMUtils::checkFormat(__VA_ARGS__);                                \
    ::YELMUtils::logPanelLine(::YELMUtils::LogLevel::level, component, __VA_ARGS__); \
  } while (false)
