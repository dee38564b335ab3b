#include "host/Plugin.h"

#include <dlfcn.h>

#include "host/Documents.h"

namespace host {

std::string Plugin::load() {
  if (initialize != nullptr) return "";
  const std::string path = builtFile("libProductsAppsBL.so");
  if (!library.loadLibraryWithPath(path)) return ::dlerror();

  const auto find = [&](auto& function, const char* name) {
    void* const address = library.getMethodHandle(name);
    function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(address);
    return function != nullptr;
  };
  const bool isComplete = find(initialize, "initialize") &&
                          find(processMessage, "processMessage") && find(finalize, "finalize");
  return isComplete ? "" : path + " is no plug-in";
}

std::string Plugin::send(const Message& message) const {
  const MessageStruct record{.version = 2,
                             .targetType = "Applet",
                             .targetID = "AppdAvuve_DE",
                             .targetVersion = "1.0",
                             .targetInstanceID = "1",
                             .sourceID = "AppsPanel_UI",
                             .sourceVersion = "1.0",
                             .sourceInstanceID = VIEW,
                             .message = message.name.c_str(),
                             .xmlData = message.data.c_str(),
                             .isAsync = message.isAsync,
                             .enableLog = 1,
                             .mainThread = 0,
                             .requestID = "",
                             .isMsgExternal = 0};
  ReleaseFn release = nullptr;
  const char* const reply = processMessage(&record, &release);
  const std::string copy = reply != nullptr ? reply : "";
  if (release != nullptr) release(reply);
  return copy;
}

Message toMessage(const MessageStruct& record) {
  const std::string type = record.targetType;
  const std::string name = record.message;
  return {.name = name == "PerformSessionJob" ? textAt(record.xmlData, "/dlmargs/operation") : name,
          .data = record.xmlData,
          .receiver = type == "Applet" ? record.targetID : type,
          .isAsync = record.isAsync != 0};
}

}  // namespace host
