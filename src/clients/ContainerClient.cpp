#include "clients/ContainerClient.h"

#include "core/host/ExternalGateway.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;

std::string QWSJumpUrlData::toXmlString() const {
  return YELMUtils::buildXml("JumpUrlData", {{"clientId", clientId},
                                             {"redirectURI", redirectURI},
                                             {"scope", scope},
                                             {"responseType", responseType},
                                             {"proxyUserName", proxyUserName},
                                             {"proxyPassword", proxyPassword},
                                             {"errorHandlingEnabled", errorHandlingEnabled}});
}

std::string SelfUpdateData::toXmlString() const {
  XmlBuilder update("<SelfUpdateData/>");
  const YELMUtils::XmlElement list = update.addGroup("arguments");
  for (const auto& [key, value] : arguments) {
    list.addGroup("argument", {{"key", key}, {"value", value}});
  }
  return update.text();
}

bool ProxyCredentials::initWithXml(const std::string& xml) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(xml)) return false;
  document.stringValueForXQuery("/proxy-preferences/proxy-user", proxyUser);
  document.stringValueForXQuery("/proxy-preferences/proxy-password", proxyPassword);
  return true;
}

std::string ContainerClient::sendMessageFromClient(const std::string& message,
                                                   const std::string& payload,
                                                   const SendOptions& options) {
  MessageObject object;
  object.targetType = "Applet";
  object.targetID = clientInfo.targetID;
  object.targetVersion = clientInfo.targetVersion;
  object.sourceID = clientInfo.appletID;
  object.sourceVersion = clientInfo.appletVersion;
  object.sourceInstanceID = clientInfo.appletInstanceID;
  object.message = message;
  object.xmlData = payload;
  object.isAsync = options.isAsync;
  object.mainThread = options.mainThread;
  return gateway->sendMessageToHost(object);
}

void ContainerClient::fillClientInfo(ActionReceiverClientInfo& info) const {
  info = {clientInfo.appletID, clientInfo.appletVersion, clientInfo.appletInstanceID};
}

bool ContainerClient::tell(const std::string& message, const std::string& payload) {
  return sendMessageFromClient(message, payload, {.isAsync = true}) == "true";
}

bool ContainerClient::tellMainThread(const std::string& message, const std::string& payload) {
  return sendMessageFromClient(message, payload, {.isAsync = true, .mainThread = true}) == "true";
}

bool ContainerClient::ask(const std::string& message, const std::string& payload) {
  return reply(message, payload) == "true";
}

std::string ContainerClient::reply(const std::string& message, const std::string& payload) {
  return sendMessageFromClient(message, payload, {});
}

int ContainerClient::openQWSJumpUrl(const QWSJumpUrlData& address) {
  return StringUtils::NativeStringToInt(reply("OpenQWSJumpURL", address.toXmlString()));
}

bool ContainerClient::getProfileDataXml(std::string& profile) {
  profile = reply("GetUserProfileXml", "");
  return !profile.empty();
}

bool ContainerClient::getProxyCredentials(ProxyCredentials& credentials) {
  return credentials.initWithXml(reply("GetProxyCredentials"));
}

}  // namespace velto::ProductsPanel
