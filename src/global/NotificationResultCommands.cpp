/*
 * Handles XML messages that concern desktop notifications. One command withdraws an offer when the
 * user ignores it. The other two belong together: one registers two message types, and the other
 * tells arriving messages apart by those names and takes them to pieces. A null message is logged
 * and dropped.
 */
#include "global/NotificationResultCommands.h"

#include "clients/CmdCntrClient.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationDataVO.h"
#include "global/ProductsAppConfiguration.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

handleUpdateIgnoreEvent::handleUpdateIgnoreEvent() {
  using namespace notifications::handleUpdateIgnoreEvent;
  // Both notifications carry the same kind of message. Only the type of offer differs, so one
  // function serves both.
  on(UPDATE_IGNORE_COMMAND,
     [](const NotificationDataVO* message) { ignore(message, Offers::Updates); });
  on(NEWAPP_UPDATE_IGNORE_COMMAND,
     [](const NotificationDataVO* message) { ignore(message, Offers::NewVersions); });
}

void handleUpdateIgnoreEvent::ignore(const NotificationDataVO* message, Offers::UpdateType type) {
  if (message == nullptr) {
    PANEL_LOG(InvalidInput, "handleUpdateIgnoreEvent", "Invalid notification data");
    return;
  }
  YELMUtils::XMLParser action;
  // Stays empty when the message can't be parsed. Without a context there is no telling which
  // offer is meant, so nothing is withdrawn.
  std::string viewContext;
  if (action.initWithXMLString(message->messageData)) {
    action.stringValueForXQuery("/propertyChange/data/applet/CommandLineArguments/context",
                                viewContext);
  }
  if (viewContext.empty()) return;
  Offers::discardUpdateAvailableNotification(viewContext, type);
}

handleNotificationEngineResult::handleNotificationEngineResult() {
  on(notifications::handleNotificationEngineResult::NOTIFICATION_DATA_RESULT_COMMAND,
     &handleNotificationEngineResult::run);
}

void handleNotificationEngineResult::run(const NotificationDataVO* message) {
  if (message == nullptr) {
    PANEL_LOG(InvalidInput, "handleNotificationEngineResult", "Invalid notification data");
    return;
  }
  // A message with any other name is ignored without a log entry.
  if (message->messageName == ProductsAppConfiguration::appsPanelZCCMessageType) {
    handleStoredNotificationsInNE(message->messageData);
  } else if (message->messageName == ProductsAppConfiguration::appsPanelAckMessageType) {
    handleAckSignalFromNE(message->messageData);
  }
}

std::vector<ProdUpdateAvailableVo> handleNotificationEngineResult::handleStoredNotificationsInNE(
    const std::string& xml) {
  std::vector<ProdUpdateAvailableVo> products;
  YELMUtils::XMLParser answer;
  // An answer that can't be parsed gives an empty list, just like one without notifications. The
  // caller can't tell the two apart.
  if (!answer.initWithXMLString(xml)) return products;
  // Starts at 0, so the loop doesn't run unless the query reports some nodes.
  int count = 0;
  void* list = answer.getNodeListForXQuery("/notifications/notification", &count);
  for (int i = 0; i < count; ++i) {
    // There are two layers of XML. The element describes the notification, and its payload is a
    // document of its own that describes the product. Each element adds one entry to the list, so
    // three elements give three products.
    std::string element;
    answer.getXMLStringOfNode(answer.getNodeAtIndexFromNodeList(list, i), element);
    NotificationEngineObjectVo notification;
    notification.deserializeNotificationDataXml(element);
    products.emplace_back().deserializeFromXmlStr(notification.payload);
  }
  return products;
}

NotificationEngineObjectVo handleNotificationEngineResult::handleAckSignalFromNE(
    const std::string& xml) {
  // Returned with its initial values when the answer can't be parsed.
  NotificationEngineObjectVo notification;
  YELMUtils::XMLParser answer;
  if (answer.initWithXMLString(xml)) {
    answer.stringValueForXQuery("/NEMessage/request-context", notification.requestContext);
    answer.stringValueForXQuery("/NEMessage/notification-id", notification.notificationId);
  }
  return notification;
}

GetStoredNotificationsCommand::GetStoredNotificationsCommand() {
  on(notifications::GetStoredNotificationsCommand::GET_NOTIFICATION_DATA_COMMAND,
     &GetStoredNotificationsCommand::run);
}

void GetStoredNotificationsCommand::run() {
  YELMUtils::XmlBuilder types("<msgTypes/>");
  // These are the two names that handleNotificationEngineResult::run() compares with. A type added
  // here also needs a branch there.
  types.add("msgType", ProductsAppConfiguration::appsPanelZCCMessageType)
      .add("msgType", ProductsAppConfiguration::appsPanelAckMessageType);
  managerServices().getCmdCntrClient()->sendMessageToCmdCntr("VORQ.CmdCntr.registerMsg",
                                                             types.text(), "", "", "");
}

}  // namespace velto::ProductsPanel
