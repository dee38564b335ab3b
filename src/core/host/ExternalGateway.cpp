/*
 * Carries messages to the host through the function that registerHost() has stored. Messages of
 * other components enter at processMessageFromOutside(), which copies the record into a
 * `MessageObject` and gives it to the message manager. Replies are copied at both borders, so that
 * each side frees only its own memory.
 */
#include "core/host/ExternalGateway.h"

#include <cstring>

#include "core/host/Guarded.h"
#include "core/host/ProcessMessageManager.h"
#include "core/host/ProcessMessageOutput.h"

namespace velto::ProductsPanel {

bool ExternalGatewayBase::registerHost(const InitializationStructure* init) {
  if (init == nullptr) return false;
  host = *init;
  return true;
}

std::string ExternalGatewayBase::sendMessage(const MessageObject& message) {
  if (host.sendMessageFn == nullptr) return {};
  ReleaseFn release = nullptr;
  const char* reply = host.sendMessageFn(message.convertToMessageStruct(), &release);
  if (reply == nullptr) return {};
  // The copy has to be made before release(), after which the host's text is no longer valid.
  std::string copy = reply;
  if (release != nullptr) release(reply);
  return copy;
}

std::string ExternalGatewayBase::sendMessageToCore(MessageObject& message) {
  message.targetType = "Core";
  return sendMessage(message);
}

std::string ExternalGatewayBase::sendMessageToProcContainer(MessageObject& message) {
  message.targetType = "ProcessExe";
  return sendMessage(message);
}

const char* ExternalGateway::processMessageFromOutside(const MessageStruct* msg,
                                                       ReleaseFn* releaseFn) {
  if (releaseFn == nullptr) return keepReply(processMessageFromOutside, msg);
  *releaseFn = nullptr;
  if (!MessageObject::IsValidMessageStruct(msg)) return nullptr;
  // Stays null when the reply is empty, the copy fails or an exception is caught. `*releaseFn` is
  // then null too, so the caller has nothing to free.
  const char* copy = nullptr;
  guarded("a message from outside", [&] {
    MessageObject message(*msg);
    const std::string reply = GetMessageManager()->sendMessage(message);
    if (!reply.empty()) copy = ::strdup(reply.c_str());
    // Set only together with a copy, since this function must get no other text.
    if (copy != nullptr) *releaseFn = freeMemory;
  });
  return copy;
}

const char* ExternalGateway::processOldMessageFromOutside(const char*) {
  return nullptr;
}

}  // namespace velto::ProductsPanel
