#include "clients/CmdCntrClient.h"

#include "core/host/ExternalGateway.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

std::string CmdCntrClient::send(MessageObject& message) {
  message.targetType = "CmdCtr";
  message.sourceID = info.appletID;
  message.sourceVersion = info.appletVersion;
  message.sourceInstanceID = info.appletInstanceID;
  return gateway->sendMessage(message);
}

bool CmdCntrClient::sendMessageToCmdCntr(const std::string& name, const std::string& payload,
                                         const std::string& targetID,
                                         const std::string& targetVersion,
                                         const std::string& targetInstanceID) {
  if (name.empty()) return false;
  MessageObject message;
  message.targetID = targetID;
  message.targetVersion = targetVersion;
  message.targetInstanceID = targetInstanceID;
  message.message = name;
  message.xmlData = payload;
  message.isAsync = true;
  send(message);
  return true;
}

bool CmdCntrClient::sendMessageToDrovel(const std::string& name, const std::string& payload) {
  return sendMessageToCmdCntr(name, payload, "DRVL", "", "");
}

bool CmdCntrClient::sendMessageToQZLibrary(const std::string& name, const std::string& payload) {
  return sendMessageToCmdCntr(name, payload, "MOLB", "", "");
}

bool CmdCntrClient::sendMessageToQZXProcess(const std::string& name, const std::string& payload) {
  return sendMessageToCmdCntr(name, payload, "QZXP", "", "");
}

bool CmdCntrClient::sendBroadcastMessage(const std::string& name, const std::string& payload) {
  return sendMessageToCmdCntr(name, payload, "Broadcast", "", "");
}

std::string CmdCntrClient::ask(const std::string& question, const std::string& appID) {
  if (appID.empty()) return {};
  MessageObject message;
  message.message = question;
  message.xmlData = appID;
  return send(message);
}

std::string CmdCntrClient::getAppPath(const std::string& appID) {
  return ask("getAppPath", appID);
}

bool CmdCntrClient::isAppInstalled(const std::string& appID) {
  return ask("isAppInstalled", appID) == "1";
}

bool CmdCntrClient::isAppRunning(const std::string& appID) {
  return ask("isAppRunning", appID) == "1";
}

int CmdCntrClient::getProcessId(const std::string& appID) {
  return StringUtils::NativeStringToInt(ask("getProcessId", appID));
}

bool CmdCntrClient::launchApp(const std::string& specifier, bool focus,
                              const std::string& commandLine, bool isAsync) {
  if (specifier.empty()) return false;
  MessageObject message;
  message.message = "launchApp";
  message.xmlData = YELMUtils::buildXml(
      "xmlData",
      {{"specifier", specifier}, {"focus", focus ? "1" : "0"}, {"cmdLine", commandLine}});
  message.isAsync = isAsync;
  const std::string reply = send(message);
  return isAsync || reply == "1";
}

}  // namespace velto::ProductsPanel
