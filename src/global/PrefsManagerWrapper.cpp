#include "global/PrefsManagerWrapper.h"

#include "core/host/ExternalGateway.h"

namespace velto::ProductsPanel {

namespace {

const char* flag(bool value) {
  return value ? "true" : "false";
}

}  // namespace

PrefsManagerWrapper::PrefsManagerWrapper(ExternalGatewayBase* gateway,
                                         const PrefsManagerClientInfo& clientInfo)
    : gateway(gateway), clientInfo(clientInfo) {}

bool PrefsManagerWrapper::getValue(const std::string& key, const std::string& defaultValue,
                                   std::string& value, bool isGlobal) {
  value = sendMessageFromClient(
      "GetValue",
      {{"key", key}, {"default", defaultValue}, {"encrypted", flag(clientInfo.isEncrypted)}},
      isGlobal);
  return true;
}

bool PrefsManagerWrapper::setValue(const std::string& key, const std::string& value, bool persist,
                                   bool isGlobal) {
  return sendMessageFromClient("SetValue",
                               {{"key", key},
                                {"value", value},
                                {"encrypted", flag(clientInfo.isEncrypted)},
                                {"persist", flag(persist)}},
                               isGlobal) == "Success";
}

bool PrefsManagerWrapper::save() {
  return sendMessageFromClient("Save", {}) == "Success";
}

bool PrefsManagerWrapper::clearPrefCache(bool isGlobal) {
  sendMessageFromClient("ClearPrefCache", {{"encrypted", flag(clientInfo.isEncrypted)}}, isGlobal);
  return true;
}

bool PrefsManagerWrapper::getVORQConfigXmlPath(std::string& reply) {
  reply = sendMessageFromClient("GetLocalConfigXmlPath", {});
  return true;
}

std::string PrefsManagerWrapper::sendMessageFromClient(const std::string& name,
                                                       const YELMUtils::XmlFields& fields,
                                                       bool isGlobal) {
  YELMUtils::XmlFields request = {{"appID", clientInfo.appId}};
  request.insert(request.end(), fields.begin(), fields.end());
  if (isGlobal) request.emplace_back("global", "true");

  MessageObject message;
  message.targetType = "Applet";
  message.targetID = clientInfo.prefsAppletId;
  message.targetVersion = clientInfo.prefsAppletVersion;
  message.sourceID = clientInfo.callerAppletId;
  message.sourceVersion = clientInfo.callerAppletVersion;
  message.sourceInstanceID = clientInfo.callerInstanceId;
  message.message = name;
  message.xmlData = YELMUtils::buildXml("k7prefs", request);
  return gateway->sendMessageToHost(message);
}

}  // namespace velto::ProductsPanel
