#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/host/ExternalGateway.h"
#include "core/host/MessageObject.h"
#include "core/host/ProcessMessageOutput.h"
#include "yelmutils/SharedText.h"

namespace velto::ProductsPanel {
class ProcessMessageManager;
}

namespace YELMUtils {

// Message names and their handlers, which are operations of a manager class.
template <typename Argument>
class ClassFunctionMapper {
 public:
  using Manager = velto::ProductsPanel::ProcessMessageManager;
  using Handler = velto::ProductsPanel::ProcessMessageOutput (Manager::*)(const Argument&);
  struct ClassData {
    Handler handler = nullptr;
    Manager* object = nullptr;  // null: the manager that received the message
  };

  void add(const std::string& name, ClassData entry) { entries[name] = entry; }
  const ClassData* find(const std::string& name) const {
    const auto found = entries.find(name);
    return found == entries.end() ? nullptr : &found->second;
  }

 private:
  std::map<std::string, ClassData> entries;
};

}  // namespace YELMUtils

namespace velto::ProductsPanel {

// The base of the business-logic manager. It knows the applet's identity and folder, answers the
// messages that have a handler, and sends messages to the host's components.
//
// Every send operation returns the host's reply and goes through the virtual sendMessage().
class ProcessMessageManager {
 public:
  virtual ~ProcessMessageManager() = default;
  // Always 0 here.
  virtual int initialize(const char* initXML, InitializationStructure* init);
  virtual int finalize(const char* arg);
  // False when no handler knows the name.
  virtual bool processMessage(const std::string& name, const std::string& xmlData,
                              ProcessMessageOutput& output, const MessageObject& message);
  virtual ExternalGatewayBase* getExternalGateway() { return &mGateway; }
  // Fills in this applet where the message names no sender.
  virtual std::string sendMessage(MessageObject& message);
  virtual std::string sendSyncMessageToCore(const std::string& name, const std::string& data);
  virtual std::string sendAsyncMessageToCore(const std::string& name, const std::string& data);
  virtual std::string sendSyncMessageToContainer(const std::string& name, const std::string& data);
  virtual std::string sendAsyncMessageToContainer(const std::string& name, const std::string& data);
  virtual std::string sendSyncMessageToApplet(const std::string& targetID,
                                              const std::string& targetVersion,
                                              const std::string& name, const std::string& data);
  virtual std::string sendAsyncMessageToApplet(const std::string& targetID,
                                               const std::string& targetVersion,
                                               const std::string& name, const std::string& data);
  virtual std::string sendMessageToParent(const MessageObject& message);
  virtual std::string sendMessageToParent(const std::string& name, const std::string& data,
                                          bool isAsync);
  // Null: this manager has no further instances.
  virtual std::unique_ptr<ProcessMessageManager> createNewInstance() const { return nullptr; }

  // The manager of an instance id, null when there is none and none can be made.
  static ProcessMessageManager* getInstance(const std::string& instanceID, bool create);
  static bool removeInstance(const std::string& instanceID);
  static bool removeInstance(const ProcessMessageManager* manager);

  // Where the user interface keeps its resources.
  std::string getResourceDir() const;

  // The start-up text's. Written by initialize() only.
  bool isHighDPI = false;
  std::string appletID;
  std::string appletVersion;
  std::string appletInstanceID;
  std::string appletDIR;

 protected:
  ExternalGatewayBase mGateway;

  static std::map<std::string, std::unique_ptr<ProcessMessageManager>> mInstances;
  // Filled before messages arrive, then only read.
  static YELMUtils::ClassFunctionMapper<std::string> mFunctionMapper;  // handlers of the payload
  static YELMUtils::ClassFunctionMapper<MessageObject> mFunctionMessageObjectMapper;

 private:
  std::string send(MessageObject message) { return sendMessage(message); }
  void askForParent();

  // The parent applet, empty until it was asked for.
  YELMUtils::SharedText relativeName;
  YELMUtils::SharedText relativeVersion;
};

// The process-wide manager, made by the first call.
ProcessMessageManager* GetMessageManager();

}  // namespace velto::ProductsPanel
