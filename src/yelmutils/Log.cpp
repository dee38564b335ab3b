#include "yelmutils/Log.h"

std::atomic<LogMessageFn> kLogMessageFnPtr{nullptr};
const char* const kModuleName = "ProductsAppsBL";

namespace YELMUtils {

LogMessageFn yelmUtilsLogMessageFnPtr = nullptr;
YELMLogger* yelmUtilsLogger = nullptr;

bool SetLogger(LogMessageFn logFunction, YELMLogger* loggerObject) {
  yelmUtilsLogMessageFnPtr = logFunction;
  yelmUtilsLogger = loggerObject;
  return true;
}

}  // namespace YELMUtils
