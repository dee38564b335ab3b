#pragma once

#include <stdbool.h>
#include <stdint.h>

// What a host and the plug-in share: two plain records and three functions, for hosts in C and C++.
// docs/hosting.md explains the messages.
//
// Texts are UTF-8 and never null. A record and its texts belong to the caller, and are read only
// during the call.

#ifdef __cplusplus
extern "C" {
#endif

// Frees the text that was returned together with this function. Don't pass any other text: the
// function can't notice that. The result can be ignored.
typedef bool (*ReleaseFn)(const void* text);

// One message, from the host to the plug-in or back. A flag is set when it isn't 0.
typedef struct MessageStruct {
  // The version of the layout of `MessageStruct`: 2. A record of version 1 lacks the members from
  // `requestID` on.
  uint32_t version;
  const char* targetType;
  const char* targetID;
  const char* targetVersion;
  const char* targetInstanceID;
  const char* sourceID;
  const char* sourceVersion;
  const char* sourceInstanceID;
  const char* message;  // the message's name
  const char* xmlData;  // the message's data; an empty text if it has none, never null
  uint8_t isAsync;
  uint8_t enableLog;
  uint8_t mainThread;
  const char* requestID;  // an id that only the host uses; missing in records of version 1
  uint8_t isMsgExternal;  // a flag that only the host uses; missing in records of version 1
} MessageStruct;

// The host's function that takes a message of the plug-in and returns the reply, null for none. Any
// thread may call it. It sets `*release` to the function that frees the reply, or to null when the
// reply stays valid for good.
typedef const char* (*SendMessageFn)(const MessageStruct* message, ReleaseFn* release);

// What the host passes to initialize(). The members `hostWord...` are the host's own: the plug-in
// copies them, but never reads them.
typedef struct InitializationStructure {
  const void* hostWord0;
  SendMessageFn sendMessageFn;
  // Takes a line of the plug-in's log. May be null. `level` goes from 10 for details to 50 for
  // errors, and is 60 for input that can't be used. `format` and what follows are as for printf().
  // The argument without a name is always an empty text, and `function` is empty in most lines.
  void (*logMessageFn)(int level, const char* module, const char* component, const char*,
                       const char* function, const char* format, ...);
  const void* hostWord3;
  const void* hostWord4;
} InitializationStructure;

// Starts the plug-in. `initXML` says where the panel's folder is: see docs/hosting.md. Returns 0
// when the plug-in has started, and 1 when it couldn't start. When an argument is null, does
// nothing and returns 0. Call this only once in a process, whether it succeeds or not: the plug-in
// can't start again, even after finalize().
int initialize(const char* initXML, InitializationStructure* init);
// Hands a message to the plug-in. Returns the reply, which is empty when the message was queued.
// When `*releaseFn` was set, the caller has to free the reply with it. When `releaseFn` itself is
// null, the reply is valid until the thread calls again.
const char* processMessage(const MessageStruct* msg, ReleaseFn* releaseFn);
// Stops the plug-in. Returns when all sessions are closed and the plug-in has stopped, or when that
// takes too long. Don't call it within sendMessageFn(): there it can't wait. `arg` may be any text;
// when it is null, nothing happens. Always returns 0.
int finalize(const char* arg);

#ifdef __cplusplus
}
#endif
