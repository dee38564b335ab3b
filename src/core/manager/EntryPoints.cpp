#include "core/host/Guarded.h"
#include "core/host/HostRecords.h"
#include "core/host/ProcessMessageManager.h"
#include "platform/Export.h"
#include "yelmutils/Log.h"

using namespace velto::ProductsPanel;

PANEL_EXPORT int initialize(const char* initXML, InitializationStructure* init) {
  if (initXML == nullptr || init == nullptr) return 0;
  int result = 1;
  guarded("initialize", [&] {
    kLogMessageFnPtr = init->logMessageFn;
    PANEL_LOG(Info, "", "Initialize called: %s", initXML);
    result = GetMessageManager()->initialize(initXML, init);
  });
  return result;
}

PANEL_EXPORT const char* processMessage(const MessageStruct* msg, ReleaseFn* releaseFn) {
  if (releaseFn == nullptr) return keepReply(processMessage, msg);
  *releaseFn = nullptr;
  if (!MessageObject::IsValidMessageStruct(msg)) return "InvalidArguments";
  const char* reply = "";
  guarded("processMessage", [&] {
    const MessageObject message(*msg);
    ProcessMessageOutput output;
    ProcessMessageManager* manager =
        ProcessMessageManager::getInstance(message.targetInstanceID, false);
    if (manager == nullptr) manager = GetMessageManager();
    manager->processMessage(message.message, message.xmlData, output, message);
    reply = output.GetOutput(releaseFn);
  });
  return reply;
}

PANEL_EXPORT int finalize(const char* arg) {
  if (arg == nullptr) return 0;
  guarded("finalize", [&] {
    PANEL_LOG(Info, "", "Finalize called: %s", arg);
    GetMessageManager()->finalize(arg);
  });
  return 0;
}
