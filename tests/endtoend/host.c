// A host in plain C, with one header of the plug-in and no other.

#include <stdio.h>

#include "HostRecords.h"

static const char* receive(const MessageStruct* message, ReleaseFn* release) {
  (void)message;
  (void)release;
  return "";
}

int main(void) {
  InitializationStructure functions = {.sendMessageFn = receive};
  if (initialize("<CommandLineArguments/>", &functions) != 0) return 1;
  const MessageStruct question = {2, "", "", "", "", "", "", "", "canQuit", "", 0, 0, 0, "", 0};
  ReleaseFn release = NULL;
  const char* const reply = processMessage(&question, &release);
  puts(reply);
  if (release != NULL) release(reply);
  return finalize("");
}
