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

// Finds the handler of a message by the message's name. A handler is a member function of a
// manager. `Argument` is what it gets: the message's data, or the whole message.
template <typename Argument>
class ClassFunctionMapper {
 public:
  using Manager = velto::ProductsPanel::ProcessMessageManager;
  using Handler = velto::ProductsPanel::ProcessMessageOutput (Manager::*)(const Argument&);
  struct ClassData {
    Handler handler = nullptr;
    // The manager whose member function handles the message. Always null, which stands for the
    // panel's only manager.
    Manager* object = nullptr;
  };

  // Sets the handler for messages of this name.
  void add(const std::string& name, ClassData entry) { entries[name] = entry; }

  // Returns the handler for messages of this name. Null when there is none.
  const ClassData* find(const std::string& name) const {
    const auto found = entries.find(name);
    return found == entries.end() ? nullptr : &found->second;
  }

 private:
  std::map<std::string, ClassData> entries;
};

}  // namespace YELMUtils

namespace velto::ProductsPanel {

// The base class of the business-logic manager. It knows the panel's id, version and folder, calls
// the handlers of the host's messages, and sends messages to the client's components.
//
// All functions that send return the host's reply, and use the virtual sendMessage().
class ProcessMessageManager {
 public:
  virtual ~ProcessMessageManager() = default;
  // Registers the host, and reads the panel's id, version and folder from the start-up arguments in
  // `initXML`. `ProductsAppBLManager` overrides this to start the worker, too, and returns 1 when
  // that fails; this version always returns 0.
  virtual int initialize(const char* initXML, InitializationStructure* init);
  // Called when the host ends the plug-in. `ProductsAppBLManager` overrides this to end all work
  // and stop the worker; this version only deletes the managers of further instances of the panel.
  // `arg` isn't used. Always returns 0.
  virtual int finalize(const char* arg);
  // Calls the handler for messages of this name, and sets `output` to its reply. Returns false when
  // there is no such handler. `ProductsAppBLManager` overrides this: it queues such a message for
  // the worker, and returns true.
  virtual bool processMessage(const std::string& name, const std::string& xmlData,
                              ProcessMessageOutput& output, const MessageObject& message);
  virtual ExternalGatewayBase* getExternalGateway() { return &mGateway; }
  // Sends the message to the host, and returns the reply. Where the message names no sender, the
  // panel is the sender.
  virtual std::string sendMessage(MessageObject& message);
  // Sends a message to the host itself (the `targetType` "Core"), and waits for the reply.
  virtual std::string sendSyncMessageToCore(const std::string& name, const std::string& data);
  // Sends a message to the host itself (the `targetType` "Core"), without waiting for its work.
  // Returns what it replies at once. The panel doesn't call this.
  virtual std::string sendAsyncMessageToCore(const std::string& name, const std::string& data);
  // Sends a message to the container, and waits for the reply.
  virtual std::string sendSyncMessageToContainer(const std::string& name, const std::string& data);
  // Sends a message to the container without waiting for its work. Returns what the host replies at
  // once. The panel doesn't call this.
  virtual std::string sendAsyncMessageToContainer(const std::string& name, const std::string& data);
  // Sends a message to the component of the client with this id, such as "AppsPanel_UI", and waits
  // for the reply.
  virtual std::string sendSyncMessageToApplet(const std::string& targetID,
                                              const std::string& targetVersion,
                                              const std::string& name, const std::string& data);
  // Sends a message to the component of the client with this id, such as "AppsPanel_UI", without
  // waiting for its work. Returns what the host replies at once.
  virtual std::string sendAsyncMessageToApplet(const std::string& targetID,
                                               const std::string& targetVersion,
                                               const std::string& name, const std::string& data);
  // Sends the message to the component of the client to which the panel belongs, its parent. The
  // host is asked which one that is, but the message's `targetType` has to be "Applet" already.
  // Returns the reply. The panel doesn't call this.
  virtual std::string sendMessageToParent(const MessageObject& message);
  // Sends a message with this name and data to the component of the client to which the panel
  // belongs, its parent. The host is asked which one that is. With `isAsync`, doesn't wait for the
  // parent's work. Returns the host's reply. The panel doesn't call this.
  virtual std::string sendMessageToParent(const std::string& name, const std::string& data,
                                          bool isAsync);
  // Makes the manager for a further instance of the panel. Always returns null, since the panel has
  // only one instance. A subclass may override this.
  virtual std::unique_ptr<ProcessMessageManager> createNewInstance() const { return nullptr; }

  // Returns the manager of the further instance of the panel with this id. It lives until
  // removeInstance() or finalize() deletes it. Null when there is none. With `create`, it tries to
  // make a missing one with createNewInstance().
  static ProcessMessageManager* getInstance(const std::string& instanceID, bool create);
  // Deletes the manager for the instance of the panel with this id. Returns false when there is
  // none. The panel doesn't call this.
  static bool removeInstance(const std::string& instanceID);
  // Deletes the manager and returns true if it is that of a further instance of the panel.
  // Otherwise returns false. The panel doesn't call this.
  static bool removeInstance(const ProcessMessageManager* manager);

  // Returns the path of the folder with the user interface's resources. `LocalizationManager` has
  // the host look there for translations.
  std::string getResourceDir() const;

  // The members below are set during the start-up, and only read after that.

  // Whether the screen has a high resolution. The panel finds that out itself when it starts: what
  // the start-up arguments say doesn't count.
  bool isHighDPI = false;
  std::string appletID;
  std::string appletVersion;
  std::string appletInstanceID;
  std::string appletDIR;  // the path of the folder in which the plug-in is installed

 protected:
  ExternalGatewayBase mGateway;

  // The managers for further instances of the panel, by the instances' ids.
  static std::map<std::string, std::unique_ptr<ProcessMessageManager>> mInstances;
  // The handlers that get only the message's data. Filled before messages arrive, then only read.
  static YELMUtils::ClassFunctionMapper<std::string> mFunctionMapper;
  // The handlers that get the whole message. Filled before messages arrive, then only read.
  static YELMUtils::ClassFunctionMapper<MessageObject> mFunctionMessageObjectMapper;

 private:
  std::string send(MessageObject message) { return sendMessage(message); }
  // Asks the host which component of the client the panel belongs to. sendMessageToParent() calls
  // this when it has to.
  void askForParent();

  // The id of the panel's parent, an applet that only the host knows. sendMessageToParent() sends
  // to it. Empty until askForParent() has asked the host.
  YELMUtils::SharedText relativeName;
  // The version of the panel's parent, an applet that only the host knows. sendMessageToParent()
  // needs it for the address. Empty until askForParent() has asked the host.
  YELMUtils::SharedText relativeVersion;
};

// Returns the business-logic manager. The first call makes it, and it is never deleted.
ProcessMessageManager* GetMessageManager();

}  // namespace velto::ProductsPanel
