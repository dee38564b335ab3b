#pragma once

#include <string>

namespace velto::ProductsPanel {

class ExternalGatewayBase;
class MessageObject;

// The panel's ids and version, which say who sends a message to the command centre.
struct CmdCntrClientInfo {
  std::string appletID;
  std::string appletVersion;
  std::string appletInstanceID;
};

// Talks to the command centre, which passes messages between the components of the desktop client,
// and knows the client's applications. The business-logic manager owns the only object.
class CmdCntrClient {
 public:
  // Sends all messages through the gateway, which isn't owned.
  CmdCntrClient(ExternalGatewayBase* gateway, const CmdCntrClientInfo& info)
      : gateway(gateway), info(info) {}

  // Sends a message to the component `targetID`, or to the command centre itself when that is
  // empty. Doesn't wait for an answer. Returns false only when the message has no name, and then
  // sends nothing.
  bool sendMessageToCmdCntr(const std::string& name, const std::string& payload,
                            const std::string& targetID, const std::string& targetVersion,
                            const std::string& targetInstanceID);
  // Sends a message to the client's file-sync component, "DRVL", without waiting for an answer.
  // `payload` is the message's data, as XML. Returns false only when the message has no name, and
  // then sends nothing.
  bool sendMessageToDrovel(const std::string& name, const std::string& payload);
  // Sends a message to the maker's process "MOLB", without waiting for an answer. `payload` is the
  // message's data, as XML. Returns false only when the message has no name, and then sends
  // nothing. The panel doesn't call this.
  bool sendMessageToQZLibrary(const std::string& name, const std::string& payload);
  // Sends a message to the maker's process "QZXP", without waiting for an answer. `payload` is the
  // message's data, as XML. Returns false only when the message has no name, and then sends
  // nothing. The panel doesn't call this.
  bool sendMessageToQZXProcess(const std::string& name, const std::string& payload);
  // Sends a message to every component that has registered for it, without waiting for answers.
  // `payload` is the message's data, as XML. Returns false only when the message has no name, and
  // then sends nothing.
  bool sendBroadcastMessage(const std::string& name, const std::string& payload);

  // Asks the command centre for the path of an application. `appID` is the command centre's own id
  // for it, and no product code. Empty when the id is empty. The panel doesn't call this.
  std::string getAppPath(const std::string& appID);
  // Has the command centre launch an application, and returns whether that has succeeded.
  // `specifier` says which one, in a form that only the command centre knows, and must not be
  // empty. With `focus`, the application comes to the front. With `isAsync`, returns true without
  // waiting for the launch. The panel doesn't call this.
  bool launchApp(const std::string& specifier, bool focus, const std::string& commandLine,
                 bool isAsync);
  // Whether the application is installed. False when the id is empty. The panel doesn't call this.
  bool isAppInstalled(const std::string& appID);
  // Whether the application is running. False when the id is empty. The panel doesn't call this.
  bool isAppRunning(const std::string& appID);
  // Returns the id of the application's process. 0 when there is none, or when `appID` is empty.
  // The panel doesn't call this.
  int getProcessId(const std::string& appID);

 private:
  std::string send(MessageObject& message);
  std::string ask(const std::string& question, const std::string& appID);

  ExternalGatewayBase* const gateway;
  const CmdCntrClientInfo info;
};

}  // namespace velto::ProductsPanel
