#pragma once

#include <stdbool.h>
#include <stdint.h>

// What a host and the plug-in share: two plain records and three functions, also for a host in
// plain C. docs/hosting.md tells what is said with them.
//
// Texts are UTF-8 and never null; a record and its texts belong to the caller and are read only
// during the call.

#ifdef __cplusplus
extern "C" {
#endif

// Frees the text that it was handed out with, and is called with that text.
typedef bool (*ReleaseFn)(const void* text);

// One message. A flag is set when it isn't 0.
typedef struct MessageStruct {
  uint32_t version;  // 2
  const char* targetType;
  const char* targetID;
  const char* targetVersion;
  const char* targetInstanceID;
  const char* sourceID;
  const char* sourceVersion;
  const char* sourceInstanceID;
  const char* message;
  const char* xmlData;
  uint8_t isAsync;
  uint8_t enableLog;
  uint8_t mainThread;
  const char* requestID;  // from version 2 on
  uint8_t isMsgExternal;  // from version 2 on
} MessageStruct;

// Takes a message and gives the reply, null for none. The plug-in may call it on any thread. A
// reply stays valid until its release function is called, or for good when it has none.
typedef const char* (*SendMessageFn)(const MessageStruct* message, ReleaseFn* release);

// What the host passes to initialize(). The plug-in keeps the host's own words and never reads
// them.
typedef struct InitializationStructure {
  const void* hostWord0;
  SendMessageFn sendMessageFn;
  // Takes a line of the plug-in's log, or is null. The format is that of printf. The text before
  // the function is always empty, and so is the function in most lines.
  void (*logMessageFn)(int level, const char* module, const char* component, const char*,
                       const char* function, const char* format, ...);
  const void* hostWord3;
  const void* hostWord4;
} InitializationStructure;

// 0 when the plug-in started, 1 when it could not. After finalize() it can't: a process has one
// life of it. Where an argument is null it does nothing, and says 0 all the same.
int initialize(const char* initXML, InitializationStructure* init);
// The reply, empty when the message was queued. It belongs to the caller when `*releaseFn` was set.
// Where `releaseFn` is null, the reply is valid until the thread calls again.
const char* processMessage(const MessageStruct* msg, ReleaseFn* releaseFn);
// Returns when all sessions are closed and the plug-in has stopped. Not to be called within
// sendMessageFn(), where it can't wait for that.
int finalize(const char* arg);

#ifdef __cplusplus
}
#endif
