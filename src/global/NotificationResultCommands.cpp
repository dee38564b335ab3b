#include "global/NotificationResultCommands.h"

#include "clients/CmdCntrClient.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationDataVO.h"
#include "global/ProductsAppConfiguration.h"
#include "global/SendAvailableUpdatesNotificationCommand.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

void handleUpdateIgnoreEvent::execute(const INotification& notification) {
  const auto* message = bodyAs<NotificationDataVO>(notification);
  if (message == nullptr) {
    PANEL_LOG(InvalidInput, "handleUpdateIgnoreEvent", "Invalid notification data");
    return;
  }
  YELMUtils::XMLParser action;
  std::string viewContext;
  if (action.initWithXMLString(message->messageData)) {
    action.stringValueForXQuery("/propertyChange/data/applet/CommandLineArguments/context",
                                viewContext);
  }
  if (viewContext.empty()) return;
  using Offers = SendAvailableUpdatesNotificationCommand;
  const bool isUpdate =
      notification.getName() == notifications::handleUpdateIgnoreEvent::UPDATE_IGNORE_COMMAND;
  Offers::discardUpdateAvailableNotification(viewContext,
                                             isUpdate ? Offers::Updates : Offers::NewVersions);
}

void handleNotificationEngineResult::execute(const INotification& notification) {
  const auto* message = bodyAs<NotificationDataVO>(notification);
  if (message == nullptr) {
    PANEL_LOG(InvalidInput, "handleNotificationEngineResult", "Invalid notification data");
    return;
  }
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
  if (!answer.initWithXMLString(xml)) return products;
  int count = 0;
  void* list = answer.getNodeListForXQuery("/notifications/notification", &count);
  for (int i = 0; i < count; ++i) {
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
  NotificationEngineObjectVo notification;
  YELMUtils::XMLParser answer;
  if (answer.initWithXMLString(xml)) {
    answer.stringValueForXQuery("/NEMessage/request-context", notification.requestContext);
    answer.stringValueForXQuery("/NEMessage/notification-id", notification.notificationId);
  }
  return notification;
}

void GetStoredNotificationsCommand::execute(const INotification&) {
  YELMUtils::XmlBuilder types("<msgTypes/>");
  types.add("msgType", ProductsAppConfiguration::appsPanelZCCMessageType)
      .add("msgType", ProductsAppConfiguration::appsPanelAckMessageType);
  managerServices().getCmdCntrClient()->sendMessageToCmdCntr("VORQ.CmdCntr.registerMsg",
                                                             types.text(), "", "", "");
}

}  // namespace velto::ProductsPanel
