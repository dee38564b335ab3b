/*
 * Sorts the host's incoming messages into those answered at once and those left to the worker, and
 * addresses what the manager sends out. Outgoing requests go to other applets through
 * sendSyncMessageToApplet(), or to the notification client as an XML document. Both directions
 * lean on ProcessMessageManager, which does the dispatching and sending once the choice or the new
 * address is made here.
 */
#include <memory>

#include "clients/CommunicationManager.h"
#include "clients/NECommunicator.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/manager/BLManager.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

// Who handles a message of the host, and the messages that the manager itself sends.
namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;

// On the queue path `output` isn't filled here, and `name` and `xmlData` aren't passed on: the
// worker gets only a copy of `message`. It must be a copy, since the caller's object may be gone
// when the worker gets to it.
bool ProductsAppBLManager::processMessage(const std::string& name, const std::string& xmlData,
                                          ProcessMessageOutput& output,
                                          const MessageObject& message) {
  // While `isAnswering` is false, even a message with a registered function goes to the queue.
  if (isAnswering && (mFunctionMapper.find(name) != nullptr ||
                      mFunctionMessageObjectMapper.find(name) != nullptr)) {
    return ProcessMessageManager::processMessage(name, xmlData, output, message);
  }
  return CommunicationManager::getInstance()->getGlobalMessageHandler()->addMessagetoQueue(
      std::make_unique<MessageObject>(message));
}

// Changes the caller's message in place, so the caller sees the new target and document
// afterwards.
std::string ProductsAppBLManager::sendMessage(MessageObject& message) {
  if (message.message == "PropertyChange") {
    message.targetType = "Applet";
    message.targetID = "HEX_UIX";
    message.targetVersion = "1.0";
    YELMUtils::XMLParser data;
    // If the document can't be parsed, it goes out as it came, but still to the new target.
    if (data.initWithXMLString(message.xmlData)) {
      data.setValueForXQuery("//appletID", "AppsPanel_UI");
      data.getXMLString(message.xmlData);
    }
  }
  return ProcessMessageManager::sendMessage(message);
}

std::string ProductsAppBLManager::sendDataToZarvikCommandCentre(const std::string& name,
                                                                const std::string& data) {
  return sendSyncMessageToApplet("CmdCntr_CoreExt", "1.0", name, data);
}

std::string ProductsAppBLManager::sendDatatoContainerBL(const std::string& name,
                                                        const std::string& data) {
  return sendSyncMessageToApplet("K7Container_BL", "1.0", name, data);
}

void ProductsAppBLManager::sendNotificationDataRequestToNE(const std::vector<std::string>& ids,
                                                           const std::string& requestContext,
                                                           const std::string& requestorNamespace) {
  XmlBuilder request("<NEMessage action=\"GetDataByID\"/>");
  request.add("request-context", requestContext)
      .add("requestor-namespace", requestorNamespace)
      .addList("notification-ids", "notification-id", ids);
  NECommunicator::getInstance()->sendMessageToWNSClient(NECommunicator::MESSAGE, request.text());
}

void ProductsAppBLManager::sendNotificationDataRequestToNE(const std::string& id,
                                                           const std::string& requestContext,
                                                           const std::string& requestorNamespace) {
  // `std::vector{id}` is a vector with one string, so this calls the overload for lists and not
  // itself.
  sendNotificationDataRequestToNE(std::vector{id}, requestContext, requestorNamespace);
}

}  // namespace velto::ProductsPanel
