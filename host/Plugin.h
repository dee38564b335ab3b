#pragma once

#include <string>

#include "core/host/HostRecords.h"
#include "host/Message.h"
#include "yelmutils/NativeLibrary.h"

namespace host {

// The plug-in as a host sees it: a shared library with three functions, null until it is loaded.
class Plugin {
 public:
  // The one view of the user interface. Every message names it as its sender.
  static constexpr char VIEW[] = "1";

  // Loads the library that was built beside this program, unless the functions are linked into it.
  // Empty, or what went wrong.
  std::string load();
  // The plug-in's reply, which is released.
  std::string send(const Message& message) const;

  decltype(&::initialize) initialize = nullptr;
  decltype(&::processMessage) processMessage = nullptr;
  decltype(&::finalize) finalize = nullptr;

 private:
  YELMUtils::NativeLibrary library;
};

// What the plug-in sent. A job for the interface layer goes by its operation.
Message toMessage(const MessageStruct& record);

}  // namespace host
