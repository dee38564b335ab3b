#pragma once

#include <string>

namespace velto::ProductsPanel {

class ExternalGatewayBase;
class MessageObject;

// This applet, as the sender of the messages.
struct CmdCntrClientInfo {
  std::string appletID;
  std::string appletVersion;
  std::string appletInstanceID;
};

// The way to the command centre, which relays messages between the components of the desktop client
// and knows about its applications. The business-logic manager owns the one there is.
class CmdCntrClient {
 public:
  // The gateway isn't owned.
  CmdCntrClient(ExternalGatewayBase* gateway, const CmdCntrClientInfo& info)
      : gateway(gateway), info(info) {}

  // Nobody answers these. False, and nothing sent, for an empty message name.
  bool sendMessageToCmdCntr(const std::string& name, const std::string& payload,
                            const std::string& targetID, const std::string& targetVersion,
                            const std::string& targetInstanceID);
  bool sendMessageToDrovel(const std::string& name, const std::string& payload);
  bool sendMessageToQZLibrary(const std::string& name, const std::string& payload);
  bool sendMessageToQZXProcess(const std::string& name, const std::string& payload);
  bool sendBroadcastMessage(const std::string& name, const std::string& payload);

  // Nothing is asked for an empty id: the answer is then empty, false or 0.
  std::string getAppPath(const std::string& appID);
  bool launchApp(const std::string& specifier, bool focus, const std::string& commandLine,
                 bool isAsync);
  bool isAppInstalled(const std::string& appID);
  bool isAppRunning(const std::string& appID);
  int getProcessId(const std::string& appID);

 private:
  std::string send(MessageObject& message);
  std::string ask(const std::string& question, const std::string& appID);

  ExternalGatewayBase* const gateway;
  const CmdCntrClientInfo info;
};

}  // namespace velto::ProductsPanel
