#pragma once

#include <atomic>

// How the plug-in writes log lines. Every line has a level, the component that writes it, and a
// format with arguments, which the compiler checks as it does for printf. The format is always a
// text in the code, never one that comes from elsewhere.
//
//   YELM_LOG(logger, Warning, "FileUtils", "Failed to remove file. Error: %s", reason);
//   PANEL_LOG(Info, "", "Finalize called: %s", argument);
//
// The utility library uses YELM_LOG, and everything above it PANEL_LOG, except for functions that
// get a logger from other programs.

// The type of the host's logging function. The argument without a name is always an empty text, and
// in most lines so is `function`.
using LogMessageFn = void (*)(int level, const char* module, const char* component, const char*,
                              const char* function, const char* format, ...);

// The host's logging function, which PANEL_LOG calls. Null until the host has given it; until then
// the lines of PANEL_LOG are lost. The utility library calls `yelmUtilsLogMessageFnPtr` instead.
extern std::atomic<LogMessageFn> kLogMessageFnPtr;
// The name of the plug-in in its log lines.
extern const char* const kModuleName;

namespace YELMUtils {

// How important a log line is. The numbers are the host's.
enum class LogLevel {
  Trace = 10,   // single steps, such as a command that has arrived or a message that is sent
  Detail = 20,  // details, and failures that callers expect, such as a query without a match
  Info = 30,
  Warning = 40,  // something has failed or is missing; the rest may go on
  Error = 50,    // a whole operation has failed
  InvalidInput = 60,
};

// A logger that other programs can hand in, to receive the log lines of their own calls. They
// implement this class, so its functions have to keep their order.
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

// Sets who gets the log lines of the utility library when a call has no logger of its own: the
// function or, when that is null, the object. The caller still owns the object, which has to exist
// until another one is set. Has to be called before a second thread runs. Always returns true.
bool SetLogger(LogMessageFn logFunction, YELMLogger* loggerObject);

// The function that gets the log lines of the utility library when a call has no logger of its own.
// Set by `SetLogger`, and null before.
extern LogMessageFn yelmUtilsLogMessageFnPtr;
// The object that gets the log lines of the utility library when a call has no logger of its own
// and `yelmUtilsLogMessageFnPtr` is null. Set by `SetLogger`, and null before.
extern YELMLogger* yelmUtilsLogger;

// The macros below have checked the format.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-security"
// Writes a line of the utility library. Only YELM_LOG and YELM_LOG_FROM call this, after they have
// checked the format.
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

// Writes a line of the plug-in to the host's log. PANEL_LOG calls this after it has checked the
// format.
template <typename... Arguments>
void logPanelLine(LogLevel level, const char* component, const char* format,
                  Arguments... arguments) {
  if (const LogMessageFn log = kLogMessageFnPtr.load()) {
    log(static_cast<int>(level), kModuleName, component, "", "", format, arguments...);
  }
}

// Is never called. The macros name it so that the compiler compares the format with its arguments.
int checkFormat(const char* format, ...) __attribute__((format(printf, 1, 2)));

}  // namespace YELMUtils

// Writes a line of the utility library to the logger. If that is null, `SetLogger` has said where.
#define YELM_LOG(logger, level, component, ...) \
  YELM_LOG_FROM("", logger, level, component, __VA_ARGS__)

// Does the same as YELM_LOG, and names the function that writes the line.
#define YELM_LOG_FROM(function, logger, level, component, ...)                             \
  do {                                                                                     \
    if (false) ::YELMUtils::checkFormat(__VA_ARGS__);                                      \
    ::YELMUtils::logLibraryLine(logger, ::YELMUtils::LogLevel::level, component, function, \
                                __VA_ARGS__);                                              \
  } while (false)

// Writes a line of the plug-in to the host's log.
#define PANEL_LOG(level, component, ...)                                             \
  do {                                                                               \
    if (false) ::YELMUtils::checkFormat(__VA_ARGS__);                                \
    ::YELMUtils::logPanelLine(::YELMUtils::LogLevel::level, component, __VA_ARGS__); \
  } while (false)
