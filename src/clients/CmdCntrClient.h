#pragma once

#include <string>

namespace velto::ProductsPanel {

class ExternalGatewayBase;
class MessageObject;

// The panel's id and version, as the sender of messages to the command centre.
struct CmdCntrClientInfo {
  std::string appletID;
  std::string appletVersion;
  std::string appletInstanceID;
};

// Talks to the command centre, which passes messages between the components of the desktop client,
// and knows the client's applications. The business-logic manager owns the only object. Some
// functions have no caller in the panel.
class CmdCntrClient {
 public:
  // Sends all messages through the gateway, which isn't owned.
  CmdCntrClient(ExternalGatewayBase* gateway, const CmdCntrClientInfo& info)
      : gateway(gateway), info(info) {}

  // Sends a message without waiting for an answer. It goes to the component `targetID`, or to the
  // command centre itself when that is empty. False, and nothing is sent, when the message has no
  // name.
  bool sendMessageToCmdCntr(const std::string& name, const std::string& payload,
                            const std::string& targetID, const std::string& targetVersion,
                            const std::string& targetInstanceID);
  // Sends a message to the component "DRVL", without waiting. False when the message has no name.
  bool sendMessageToDrovel(const std::string& name, const std::string& payload);
  // Sends a message to the component "MOLB", without waiting. False when the message has no name.
  bool sendMessageToQZLibrary(const std::string& name, const std::string& payload);
  // Sends a message to the component "QZXP", without waiting. False when the message has no name.
  bool sendMessageToQZXProcess(const std::string& name, const std::string& payload);
  // Sends a message to every component that wants it, without waiting. False when the message has
  // no name.
  bool sendBroadcastMessage(const std::string& name, const std::string& payload);

  // Returns the path of the application. Empty when the id is empty.
  std::string getAppPath(const std::string& appID);
  // Launches an application. Returns whether that has succeeded, or true when `isAsync` says not to
  // wait. False for an empty specifier.
  bool launchApp(const std::string& specifier, bool focus, const std::string& commandLine,
                 bool isAsync);
  // Whether the application is installed. False when the id is empty.
  bool isAppInstalled(const std::string& appID);
  // Whether the application is running. False when the id is empty.
  bool isAppRunning(const std::string& appID);
  // Returns the id of the application's process. 0 when there is none, or when `appID` is empty.
  int getProcessId(const std::string& appID);

 private:
  std::string send(MessageObject& message);
  std::string ask(const std::string& question, const std::string& appID);

  ExternalGatewayBase* const gateway;
  const CmdCntrClientInfo info;
};

}  // namespace velto::ProductsPanel
