#pragma once

#include <string>

#include "core/host/HostRecords.h"
#include "host/Message.h"
#include "yelmutils/NativeLibrary.h"

namespace host {

// The plug-in as a host sees it: a shared library with three functions. They are null until it is
// loaded.
class Plugin {
 public:
  // The id of the panel's only window. Every message names it as its sender.
  static constexpr char VIEW[] = "1";

  // Loads the library that was built beside this program, unless the functions are set already.
  // Returns what went wrong, or an empty text.
  std::string load();
  // Hands a message to the plug-in, and returns a copy of the reply.
  std::string send(const Message& message) const;

  decltype(&::initialize) initialize = nullptr;
  decltype(&::processMessage) processMessage = nullptr;
  decltype(&::finalize) finalize = nullptr;

 private:
  YELMUtils::NativeLibrary library;
};

// Copies a message that the plug-in has sent. A request to the interface layer gets the name of its
// operation, such as "startDownload", as the message's name.
Message toMessage(const MessageStruct& record);

}  // namespace host
