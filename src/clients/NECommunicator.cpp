#include "clients/NECommunicator.h"

#include "core/host/ProcessMessageManager.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;
using YELMUtils::XMLParser;

namespace {

constexpr char kPostNotification[] = "<NEMessage action=\"PostNotification\"/>";

void addUnlessEmpty(XMLParser& xml, const std::string& name, const std::string& text, void* node) {
  if (!text.empty()) xml.addChildToNode(name, text, node);
}

void addElements(XMLParser& xml, const NotificationEngineObjectVo& notification, void* node) {
  addUnlessEmpty(xml, "type", notification.type, node);
  addUnlessEmpty(xml, "sub-type", notification.subType, node);
  if (notification.priority >= 0) {
    xml.addChildToNode("priority", StringUtils::IntToNativeString(notification.priority), node);
  }
  addUnlessEmpty(xml, "state", notification.state, node);
  addUnlessEmpty(xml, "notification-id", notification.sourceContext, node);
  xml.addChildToNode("payload", notification.payload, node);
}

}  // namespace

void NotificationEngineObjectVo::createNotificationXmlForCurrentObject(std::string& xml) const {
  XmlBuilder notification("<notification/>");
  addElements(notification.document(), *this, notification.rootNode());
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
  XMLParser& xml = request.document();
  addElements(xml, notification, request.addGroup("notification"));
  void* information = request.addGroup("additional-info");
  addUnlessEmpty(xml, "request-context", notification.requestContext, information);
  addUnlessEmpty(xml, "ack-namespace", notification.ackNamespace, information);
  sendMessageToWNSClient(MESSAGE, request.text());
}

void NECommunicator::updateNotification(const NotificationEngineObjectVo& notification) {
  XmlBuilder request(kPostNotification);
  addElements(request.document(), notification, request.addGroup("notification"));
  sendMessageToWNSClient(MESSAGE, request.text());
}

}  // namespace velto::ProductsPanel
