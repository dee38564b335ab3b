#pragma once

#include <string>

#include "core/host/HostRecords.h"
#include "core/host/MessageObject.h"
#include "platform/Export.h"

namespace velto::ProductsPanel {

// Sends messages to the host. All messages of the plug-in leave it in this way, except those to
// "Setup", which go over pipes. Any thread may send, but two threads must not send the same message
// object at once.
class ExternalGatewayBase {
 public:
  // Copies the record with the host's functions, by which messages are sent. Returns false for
  // null. Call this before a second thread runs.
  bool registerHost(const InitializationStructure* init);

  // Sends the message to the host, and returns the reply. Empty when there is no host.
  std::string sendMessage(const MessageObject& message);
  std::string sendMessageToHost(const MessageObject& message) { return sendMessage(message); }
  // Sends the message to the host itself, and returns the reply. For that, changes the message's
  // `targetType` to "Core". The panel doesn't call this.
  std::string sendMessageToCore(MessageObject& message);
  // Sends the message to "ProcessExe", a receiver that only the host knows, and returns the reply.
  // For that, changes the message's `targetType`. The panel doesn't call this.
  std::string sendMessageToProcContainer(MessageObject& message);

 private:
  InitializationStructure host{};
};

// Sends messages of other components on to the host. They call it through the loaded library.
class ExternalGateway {
 public:
  // Called by other components of the client, through the loaded library, to send a message to the
  // host. Passes it on, and returns the host's reply, or null when that is empty. The panel sends
  // its own messages with `ExternalGatewayBase`.
  //
  // The caller frees the reply with `*releaseFn`. When `releaseFn` is null, the reply is valid
  // until the thread calls again.
  PANEL_EXPORT static const char* processMessageFromOutside(const MessageStruct* msg,
                                                            ReleaseFn* releaseFn);
  // Called by other components of the client, through the loaded library. Always returns null:
  // their messages in the older form, a plain text, are no longer handled.
  PANEL_EXPORT static const char* processOldMessageFromOutside(const char* text);
};

}  // namespace velto::ProductsPanel
