#include <memory>

#include "clients/CommunicationManager.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/manager/BLManager.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"

// Answers to the host that need no queued work.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "APPS_PANEL";

}  // namespace

ProcessMessageOutput ProductsAppBLManager::Init(const MessageObject& message) {
  PANEL_LOG(Info, kComponent, "Init message received");
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(message.xmlData)) return "<error/>";
  PANEL_LOG(Info, kComponent, "UI Applet loaded");
  const std::string texts = initUI();
  PANEL_LOG(Info, kComponent, "Sending Init message to UI");
  sendSyncMessageToApplet("AppsPanel_UI", "1.0", "INIT", texts);

  // The filter waits for the view, so that no message of the worker comes between them.
  std::string reloadData;
  document.stringValueForXQuery("//reloadData", reloadData);
  if (reloadData == "true") handleReload();
  mUIChannel.addView(message.sourceInstanceID);
  sendQueuedMessagesToUI();
  return "Success";
}

ProcessMessageOutput ProductsAppBLManager::ShowView(const std::string& data) {
  if (YELMUtils::XMLParser document; !document.initWithXMLString(data)) return "<error/>";
  auto message = std::make_unique<MessageObject>();
  message->message = "TabSwitchNotification";
  message->xmlData = data;
  CommunicationManager::getInstance()->getGlobalMessageHandler()->addMessagetoQueue(
      std::move(message));
  return {};
}

ProcessMessageOutput ProductsAppBLManager::SwitchViewMode(const MessageObject& message) {
  mContainerUINative->getContainerClient()->sendMessageFromClient("SwitchViewMode", message.xmlData,
                                                                  false, true);
  return "Success";
}

ProcessMessageOutput ProductsAppBLManager::drovelLaunched(const std::string&) {
  return "<response><drovelLaunched>0</drovelLaunched></response>";
}

}  // namespace velto::ProductsPanel
