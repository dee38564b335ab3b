#include <memory>

#include "catalog/ProductsContainer.h"
#include "clients/CommunicationManager.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/base/Notify.h"
#include "core/manager/BLManager.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

// The handlers of host messages that are answered at once, on the host's thread.
namespace velto::ProductsPanel {

namespace {

using InstalledProducts = std::vector<BaseProduct::InstalledProdInfo>;

constexpr char kComponent[] = "APPS_PANEL";

std::string noProductInfo(const char* reason) {
  return YELMUtils::buildXml("output", {{"status", "failed"}, {"reason", reason}});
}

std::string productInfo(const std::string& sapCode, const InstalledProducts& products) {
  YELMUtils::XmlBuilder reply("<output/>");
  reply.add("status", "success").add("sapCode", sapCode);
  const YELMUtils::XmlElement list = reply.addGroup("appInfoList");
  for (const BaseProduct::InstalledProdInfo& product : products) {
    const auto& additionalInfo = product.additionalInfo;
    const YELMUtils::XmlElement info =
        list.addGroup("appInfo", {additionalInfo.begin(), additionalInfo.end()});
    info.add("version", product.version);
    info.add("appLaunchPath", product.appLaunchPath);
    if (!product.isActive.empty()) info.add("isActive", product.isActive);
  }
  return reply.text();
}

}  // namespace

ProcessMessageOutput ProductsAppBLManager::Init(const MessageObject& message) {
  PANEL_LOG(Info, kComponent, "Init message received");
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(message.xmlData)) return "<error/>";
  PANEL_LOG(Info, kComponent, "UI Applet loaded");
  {
    const std::lock_guard lock(textsMutex);
    if (!areTextsThere) {  // greetEarlyViews() sends them later
      mUIChannel.addView(message.sourceInstanceID);
      return "Success";
    }
  }
  sendTexts();

  // Queue the filter before the window counts as open. Otherwise the worker could send a message
  // before it.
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
                                                                  {.mainThread = true});
  return "Success";
}

ProcessMessageOutput ProductsAppBLManager::drovelLaunched(const std::string&) {
  return "<response><drovelLaunched>0</drovelLaunched></response>";
}

// Names no products while quitting is disabled: a dialog is open then, or a session is changing
// what is installed.
ProcessMessageOutput ProductsAppBLManager::GetProductInfo(const std::string& data) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(data)) return noProductInfo("InvalidInput");
  std::string sapCode;
  document.stringValueForXQuery("/productInfo/sapCode", sapCode);
  const auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr || !mQuitEnabled || session->productsContainer->isEmpty()) {
    return noProductInfo("NotInitalized");
  }
  InstalledProducts products;
  if (session->productsContainer->getInstalledProductInfo(sapCode, products) < 1) {
    return noProductInfo("NoProductFound");
  }
  return productInfo(sapCode, products);
}

ProcessMessageOutput ProductsAppBLManager::UpdateAccessToken(const std::string&) {
  if (auto* data = findProxy<GlobalDataProxy>()) data->currentUser.fetchAccessToken();
  return "0";
}

bool ProductsAppBLManager::canRefresh() {
  const auto* session = findProxy<GlobalSessionProxy>();
  const auto* data = findProxy<GlobalDataProxy>();
  return session != nullptr &&
         session->currentGlobalState == GlobalSessionProxy::DOWNLOADING_STATE && data != nullptr &&
         !data->refreshes.isWaiting(RefreshScope::ALL) && !anyNonErrorSessionOpen() &&
         sendSyncMessageToCore("IsOnline", "<valid/>") == "true";
}

ProcessMessageOutput ProductsAppBLManager::GetMenuList(const std::string&) {
  YELMUtils::XmlBuilder menu("<menuItemList/>");
  menu.addGroup("menuitem", {{"context", "AppsRefresh"},
                             {"enabled", canRefresh() ? "true" : "false"},
                             {"displayText", getLocalizedString("$$$/VORQ/AppsPanel/MenuRefresh")},
                             {"order", "20"}});
  return menu.text();
}

}  // namespace velto::ProductsPanel
