#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/Export.h"
#include "yelmutils/Log.h"

// What the host and the plug-in share: two plain records and three functions. Texts are UTF-8 and
// never null; a record and its texts belong to the caller and are read only during the call.
namespace velto::ProductsPanel {

// Frees the text that it was handed out with, and is called with that text.
using ReleaseFn = bool (*)(const void* text);

// One message. A flag is set when it isn't 0.
struct MessageStruct {
  std::uint32_t version;  // 2
  const char* targetType;
  const char* targetID;
  const char* targetVersion;
  const char* targetInstanceID;
  const char* sourceID;
  const char* sourceVersion;
  const char* sourceInstanceID;
  const char* message;
  const char* xmlData;
  std::uint8_t isAsync;
  std::uint8_t enableLog;
  std::uint8_t mainThread;
  const char* requestID;       // from version 2 on
  std::uint8_t isMsgExternal;  // from version 2 on
};
static_assert(sizeof(MessageStruct) == 104);
static_assert(offsetof(MessageStruct, requestID) == 88);
static_assert(offsetof(MessageStruct, isMsgExternal) == 96);

// Takes a message and gives the reply, null for none. The plug-in may call it on any thread. A
// reply stays valid until its release function is called, or for good when it has none.
using SendMessageFn = const char* (*)(const MessageStruct* message, ReleaseFn* release);

// What the host passes to initialize(). The plug-in keeps the host's own words and never reads
// them.
struct InitializationStructure {
  const void* hostWord0;
  SendMessageFn sendMessageFn;
  LogMessageFn logMessageFn;
  const void* hostWord3;
  const void* hostWord4;
};

}  // namespace velto::ProductsPanel

extern "C" {

// 0 when the plug-in started, 1 when it could not.
PANEL_EXPORT int initialize(const char* initXML,
                            velto::ProductsPanel::InitializationStructure* init);
// The reply, empty when the message was queued. It belongs to the caller when `releaseFn` was set.
PANEL_EXPORT const char* processMessage(const velto::ProductsPanel::MessageStruct* msg,
                                        velto::ProductsPanel::ReleaseFn* releaseFn);
// Returns when all sessions are closed and the plug-in has stopped.
PANEL_EXPORT int finalize(const char* arg);
}
