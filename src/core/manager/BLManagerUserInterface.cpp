#include <utility>

#include "clients/ContainerAlerts.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/Notify.h"
#include "core/manager/BLManager.h"
#include "global/CommandLineProxy.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"
#include "ui/PanelView.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

// How the manager sends messages to the panel's window, and what it tells the code below it about
// the panel's state.
namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;

namespace {

constexpr char kComponent[] = "ProductsAppBLManager";

// Returns the context of the first row in a product list. Empty when the list has no row.
std::string firstRowContext(YELMUtils::XMLParser& productsInfo) {
  std::string context;
  productsInfo.stringValueForXQuery(
      "//productsInfo/objects/*[1]/descendant-or-self::object/context", context);
  return context;
}

Messageinfo filterChange(const std::string& filterName) {
  return {"ChangeFilter",
          YELMUtils::buildXml("data", {{"filterName", filterName}}),
          {.name = "filter", .isWhole = true, .isForOneView = true}};
}

}  // namespace

bool ProductsAppBLManager::ShouldCommunicationWithContainer() {
  const auto* data = findProxy<GlobalDataProxy>();
  return data == nullptr || !data->isAppClosing;
}

ProcessMessageOutput ProductsAppBLManager::sendMessageToUI(const std::string& name,
                                                           const std::string& payload,
                                                           const ViewSubject& subject) {
  if (!ShouldCommunicationWithContainer()) return "Success";
  if (keepForView({name, payload, subject})) return "Failure";
  return sendToView(name, XmlBuilder(payload));
}

bool ProductsAppBLManager::keepForView(Messageinfo message) {
  if (!mUIChannel.keep(std::move(message))) return false;
  PANEL_LOG(Warning, kComponent, "UI View is not created yet, Adding msg to queue");
  return true;
}

bool ProductsAppBLManager::isContainerTheView() {
  const std::string mode = getCommandLineValForKey(CommandLineProxy::QZM_LAUNCH_MODE);
  return mode == "wamProductInstall" || mode == "nxgUpdater";
}

MessageObject ProductsAppBLManager::ownMessage(const std::string& name) const {
  MessageObject message;
  message.sourceID = "AppdAvuve_DE";
  message.sourceVersion = "1.0";
  message.sourceInstanceID = appletInstanceID;
  message.message = name;
  return message;
}

std::string ProductsAppBLManager::sendToView(const std::string& name, XmlBuilder&& payload) {
  MessageObject message = ownMessage(name);
  if (isContainerTheView()) {
    message.targetType = "Container";
  } else {
    message.targetType = "Applet";
    message.targetID = "AppsPanel_UI";
    message.targetVersion = "1.0";
  }
  message.isAsync = true;

  XmlBuilder wrapper("<xmldata/>");
  wrapper.root().addDocument(std::move(payload));
  message.xmlData = wrapper.text();
  return mGateway.sendMessageToHost(message);
}

void ProductsAppBLManager::sendQueuedMessagesToUI() {
  mUIChannel.drain([this](const Messageinfo& message) {
    if (ShouldCommunicationWithContainer()) sendToView(message.name, XmlBuilder(message.payload));
  });
}

void ProductsAppBLManager::repeatToUI() {
  mUIChannel.repeat();
  sendQueuedMessagesToUI();
}

bool ProductsAppBLManager::isViewCreatedForInstance(const std::string& instanceID) const {
  return mUIChannel.hasView(instanceID);
}

void ProductsAppBLManager::removeInstanceReferenceFromViewList(const std::string& instanceID) {
  mUIChannel.removeView(instanceID);
}

void ProductsAppBLManager::sendPropertyChangeEventToUI(const std::string& propertyID,
                                                       XmlBuilder&& data,
                                                       const ViewSubject& subject,
                                                       bool checkNetworkScrim) {
  if (!ShouldCommunicationWithContainer() || propertyID.empty()) return;
  const std::string scrimContext = checkNetworkScrim ? firstRowContext(data.document()) : "";
  XmlBuilder change("<propertyChange/>");
  change.add("propertyID", propertyID);
  if (!change.addGroup("data").addDocument(std::move(data))) return;

  MessageObject message = ownMessage("PropertyChange");
  message.targetType = "Core";
  message.targetID = "core";
  message.targetVersion = "1.0";
  message.isAsync = true;
  message.mainThread = true;
  message.xmlData = change.text();
  mGateway.sendMessageToHost(message);

  if (propertyID == "productsAppPopup") {
    productsAppPopup(message.xmlData);
  } else if (ShouldCommunicationWithContainer() &&
             !keepForView({"UpdateUI", message.xmlData, subject})) {
    sendToView("UpdateUI", std::move(change));
  }
  if (checkNetworkScrim) ShowNtwrkErrorScrim(scrimContext);
}

void ProductsAppBLManager::SendFilterChangeToUI(const std::string& filterName) {
  const Messageinfo change = filterChange(filterName);
  sendMessageToUI(change.name, change.payload, change.subject);
}

void ProductsAppBLManager::ShowNtwrkErrorScrim(const std::string& context) {
  AlertData alert;
  alert.visibilityState = AlertData::ScrimType::NO_NETWORK;
  alert.onActionMessage = "OnSkimErrorClose";
  alert.context = context;
  mContainerBL->getContainerClient()->showAlert(alert);
}

void ProductsAppBLManager::showSpinner() {
  QZMGlobalCommonUtils::showSpinner();
}

void ProductsAppBLManager::handleReload() {
  const auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return;
  const std::string filter = session->globalPreference.lastVisitedCreativeField.get();
  if (!filter.empty()) mUIChannel.keepFirst(filterChange(filter));
}

bool ProductsAppBLManager::hasCommandLine() {
  return findProxy<CommandLineProxy>() != nullptr;
}

std::string ProductsAppBLManager::getCommandLineValForKey(const std::string& key) {
  const auto* commandLine = findProxy<CommandLineProxy>();
  return commandLine == nullptr ? "" : commandLine->getCommandLineValForKey(key);
}

bool ProductsAppBLManager::anyNonErrorSessionOpen() {
  const auto* sessions = findProxy<AllSessionsDataProxy>();
  return sessions == nullptr || sessions->anyNonErrorSessionOpen();
}

std::string ProductsAppBLManager::getUpdatesSessionKey() {
  auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return "";
  return session->globalSessionData.createAndGetGlobalSessionInfoForUpdates().sessionKey;
}

}  // namespace velto::ProductsPanel
