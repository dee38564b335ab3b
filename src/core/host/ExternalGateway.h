#pragma once

#include <string>

#include "core/host/HostRecords.h"
#include "core/host/MessageObject.h"
#include "platform/Export.h"

namespace velto::ProductsPanel {

// The one door through which messages leave the plug-in. Any thread may send, but no message object
// may be sent on two at once.
class ExternalGatewayBase {
 public:
  // False for null. To be called before a second thread runs.
  bool registerHost(const InitializationStructure* init);

  // The host's reply, empty without a host.
  std::string sendMessage(const MessageObject& message);
  std::string sendMessageToHost(const MessageObject& message) { return sendMessage(message); }
  // These two first address the message.
  std::string sendMessageToCore(MessageObject& message);
  std::string sendMessageToProcContainer(MessageObject& message);

 private:
  InitializationStructure host{};
};

// For other components, which hand the plug-in messages to send on to the host.
class ExternalGateway {
 public:
  // The host's reply, null for none. The caller releases it, as that of processMessage().
  PANEL_EXPORT static const char* processMessageFromOutside(const MessageStruct* msg,
                                                            ReleaseFn* releaseFn);
  // The older form, a plain text, isn't handled any more: null.
  PANEL_EXPORT static const char* processOldMessageFromOutside(const char* text);
};

}  // namespace velto::ProductsPanel
