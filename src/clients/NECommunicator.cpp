#include "clients/NECommunicator.h"

#include "core/host/ProcessMessageManager.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;
using YELMUtils::XmlElement;
using YELMUtils::XMLParser;

namespace {

constexpr char kPostNotification[] = "<NEMessage action=\"PostNotification\"/>";

void addUnlessEmpty(const XmlElement& parent, const std::string& name, const std::string& text) {
  if (!text.empty()) parent.add(name, text);
}

void addElements(const XmlElement& parent, const NotificationEngineObjectVo& notification) {
  addUnlessEmpty(parent, "type", notification.type);
  addUnlessEmpty(parent, "sub-type", notification.subType);
  if (notification.priority >= 0) {
    parent.add("priority", StringUtils::IntToNativeString(notification.priority));
  }
  addUnlessEmpty(parent, "state", notification.state);
  addUnlessEmpty(parent, "notification-id", notification.sourceContext);
  parent.add("payload", notification.payload);
}

}  // namespace

void NotificationEngineObjectVo::createNotificationXmlForCurrentObject(std::string& xml) const {
  XmlBuilder notification("<notification/>");
  addElements(notification.root(), *this);
  xml = notification.text();
}

void NotificationEngineObjectVo::deserializeNotificationDataXml(const std::string& xml) {
  XMLParser document;
  if (!document.initWithXMLString(xml)) {
    PANEL_LOG(Warning, "NotificationEngineObjectVo",
              "Failed to initialize the notification engine data xml - %s.", xml.c_str());
    return;
  }
  document.stringValueForXQuery("//notification/notification-id", notificationId);
  document.stringValueForXQuery("//notification/type", type);
  document.stringValueForXQuery("//notification/sub-type", subType);
  document.stringValueForXQuery("//notification/source-context", sourceContext);
  document.stringValueForXQuery("//notification/state", state);
  document.stringValueForXQuery("//notification/payload", payload);
}

NECommunicator* NECommunicator::getInstance() {
  static NECommunicator communicator;
  return &communicator;
}

bool NECommunicator::sendMessageToWNSClient(const std::string& name, const std::string& xml) {
  if (name.empty()) return false;
  GetMessageManager()->sendAsyncMessageToApplet("WNSClient_CoreExt", "1.0", name, xml);
  return true;
}

void NECommunicator::sendNewNotification(const NotificationEngineObjectVo& notification) {
  XmlBuilder request(kPostNotification);
  addElements(request.addGroup("notification"), notification);
  const XmlElement information = request.addGroup("additional-info");
  addUnlessEmpty(information, "request-context", notification.requestContext);
  addUnlessEmpty(information, "ack-namespace", notification.ackNamespace);
  sendMessageToWNSClient(MESSAGE, request.text());
}

void NECommunicator::updateNotification(const NotificationEngineObjectVo& notification) {
  XmlBuilder request(kPostNotification);
  addElements(request.addGroup("notification"), notification);
  sendMessageToWNSClient(MESSAGE, request.text());
}

}  // namespace velto::ProductsPanel
