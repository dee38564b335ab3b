#include "core/host/ProcessMessageManager.h"

#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::ClassFunctionMapper;
using YELMUtils::FileUtils;
using YELMUtils::XMLParser;

namespace {

MessageObject messageTo(const char* targetType, const std::string& name, const std::string& data,
                        bool isAsync, const std::string& targetID = {},
                        const std::string& targetVersion = {}) {
  MessageObject message;
  message.targetType = targetType;
  message.targetID = targetID;
  message.targetVersion = targetVersion;
  message.message = name;
  message.xmlData = data;
  message.isAsync = isAsync;
  return message;
}

}  // namespace

std::map<std::string, std::unique_ptr<ProcessMessageManager>> ProcessMessageManager::mInstances;
ClassFunctionMapper<std::string> ProcessMessageManager::mFunctionMapper;
ClassFunctionMapper<MessageObject> ProcessMessageManager::mFunctionMessageObjectMapper;

int ProcessMessageManager::initialize(const char* initXML, InitializationStructure* init) {
  if (mGateway.registerHost(init)) YELMUtils::SetLogger(init->logMessageFn, nullptr);
  const struct {
    const char* query;
    std::string& text;
  } arguments[] = {
      {"//CommandLineArguments/appletID", appletID},
      {"//CommandLineArguments/appletVersion", appletVersion},
      {"//CommandLineArguments/appletInstanceID", appletInstanceID},
      {"//CommandLineArguments/appletDIR", appletDIR},
  };
  XMLParser startup;
  startup.initWithXMLString(initXML);
  for (const auto& [query, text] : arguments) startup.stringValueForXQuery(query, text);
  std::string highDPI;
  startup.stringValueForXQuery("//CommandLineArguments/isHighDPI", highDPI);
  isHighDPI = highDPI == "1";
  return 0;
}

// Doesn't write to an empty map, since another thread may be looking for an instance.
int ProcessMessageManager::finalize(const char*) {
  if (!mInstances.empty()) mInstances.clear();
  return 0;
}

bool ProcessMessageManager::processMessage(const std::string& name, const std::string& xmlData,
                                           ProcessMessageOutput& output,
                                           const MessageObject& message) {
  const auto answer = [&](const auto& handlers, const auto& argument) {
    const auto* entry = handlers.find(name);
    if (entry == nullptr) return false;
    ProcessMessageManager* object = entry->object != nullptr ? entry->object : this;
    output = (object->*entry->handler)(argument);
    return true;
  };
  if (answer(mFunctionMapper, xmlData) || answer(mFunctionMessageObjectMapper, message)) {
    return true;
  }
  PANEL_LOG(Detail, "ProcessMessageManager", "WARN: %s message is not defined", name.c_str());
  return false;
}

std::string ProcessMessageManager::sendMessage(MessageObject& message) {
  if (message.sourceID.empty()) message.sourceID = appletID;
  if (message.sourceVersion.empty()) message.sourceVersion = appletVersion;
  if (message.sourceInstanceID.empty()) message.sourceInstanceID = appletInstanceID;
  return mGateway.sendMessageToHost(message);
}

std::string ProcessMessageManager::sendSyncMessageToCore(const std::string& name,
                                                         const std::string& data) {
  return send(messageTo("Core", name, data, false));
}

std::string ProcessMessageManager::sendAsyncMessageToCore(const std::string& name,
                                                          const std::string& data) {
  return send(messageTo("Core", name, data, true));
}

std::string ProcessMessageManager::sendSyncMessageToContainer(const std::string& name,
                                                              const std::string& data) {
  return send(messageTo("Container", name, data, false));
}

std::string ProcessMessageManager::sendAsyncMessageToContainer(const std::string& name,
                                                               const std::string& data) {
  return send(messageTo("Container", name, data, true));
}

std::string ProcessMessageManager::sendSyncMessageToApplet(const std::string& targetID,
                                                           const std::string& targetVersion,
                                                           const std::string& name,
                                                           const std::string& data) {
  return send(messageTo("Applet", name, data, false, targetID, targetVersion));
}

std::string ProcessMessageManager::sendAsyncMessageToApplet(const std::string& targetID,
                                                            const std::string& targetVersion,
                                                            const std::string& name,
                                                            const std::string& data) {
  return send(messageTo("Applet", name, data, true, targetID, targetVersion));
}

std::string ProcessMessageManager::sendMessageToParent(const MessageObject& message) {
  if (relativeName.get().empty()) askForParent();
  MessageObject addressed = message;
  addressed.targetID = relativeName.get();
  addressed.targetVersion = relativeVersion.get();
  return sendMessage(addressed);
}

std::string ProcessMessageManager::sendMessageToParent(const std::string& name,
                                                       const std::string& data, bool isAsync) {
  return sendMessageToParent(messageTo("Applet", name, data, isAsync));
}

ProcessMessageManager* ProcessMessageManager::getInstance(const std::string& instanceID,
                                                          bool create) {
  const auto found = mInstances.find(instanceID);
  if (found != mInstances.end()) return found->second.get();
  auto instance = create ? GetMessageManager()->createNewInstance() : nullptr;
  if (instance == nullptr) return nullptr;
  std::string key = instanceID;
  if (key.empty()) StringUtils::GUIDString(key);
  if (key.empty()) key = std::to_string(mInstances.size());
  instance->appletInstanceID = key;
  return (mInstances[key] = std::move(instance)).get();
}

bool ProcessMessageManager::removeInstance(const std::string& instanceID) {
  return mInstances.erase(instanceID) > 0;
}

bool ProcessMessageManager::removeInstance(const ProcessMessageManager* manager) {
  return manager != nullptr && removeInstance(manager->appletInstanceID);
}

std::string ProcessMessageManager::getResourceDir() const {
  std::string name, interfaceBundle = appletDIR, folder = appletDIR;
  FileUtils::GetFileNameFromPath(appletDIR, name);
  FileUtils::AppendPath(interfaceBundle, name + "UI.bundle/Contents/Resources");
  if (FileUtils::PathExists(interfaceBundle)) return interfaceBundle;
  FileUtils::AppendPath(folder, "resource");
  return folder;
}

void ProcessMessageManager::askForParent() {
  XMLParser answer;
  void* root = nullptr;
  answer.initWithXMLString(sendSyncMessageToCore("GetAppletRelation", ""));
  if (!answer.getRootNode(root)) return;
  auto relation = answer.getMapFromNode(root);
  // The name is set last: a thread that finds it finds the version, too.
  relativeVersion.set(relation["relative_version"]);
  relativeName.set(relation["relative_name"]);
}

}  // namespace velto::ProductsPanel
