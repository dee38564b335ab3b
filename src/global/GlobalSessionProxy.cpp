#include "global/GlobalSessionProxy.h"

#include <utility>

#include "catalog/ProductsContainer.h"
#include "catalog/UpdatesContainer.h"
#include "catalog/UpdatesPreference.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

GlobalSessionProxy::GlobalSessionProxy()
    : Proxy(NAME, nullptr),
      globalStateNames{
          {INITIALIZE_BUSINESS_STATE, "INITIALIZE_BUSINESS_STATE"},
          {INIT_ZSTRING_LIBRARY_STATE, "INIT_ZSTRING_LIBRARY_STATE"},
          {INIT_VIEW_STATE, "INIT_VIEW_STATE"},
          {INIT_INTERFACE_STATE, "INIT_INTERFACE_STATE"},
          {INIT_SESSIONS_STATE, "INIT_SESSIONS_STATE"},
          {PREPROCESS_APPLET_STATE, "PREPROCESS_APPLET_STATE"},
          {READ_GLOBAL_PREF_STATE, "READ_GLOBAL_PREF_STATE"},
          {READ_UPDATES_PREF_STATE, "READ_UPDATES_PREF_STATE"},
          {CHECK_FOR_NEW_VERSION_STATE, "CHECK_FOR_NEW_VERSION_STATE"},
          {TRIGGER_RUV_UPDATE_STATE, "TRIGGER_RUV_UPDATE_STATE"},
          {PRE_FETCH_ICONS_STATE, "PRE_FETCH_ICONS_STATE"},
          {SHOW_VELTO_LOG_IN, "SHOW_VELTO_LOG_IN"},
          {SHOW_POST_VELTO_LOG_IN_SCREEN, "SHOW_POST_VELTO_LOG_IN_SCREEN"},
          {LOAD_PREFERENCES, "LOAD_PREFERENCES"},
          {SHOW_EULA, "SHOW_EULA"},
          {PARSE_COMMAND_LINE_INPUT_STATE, "PARSE_COMMAND_LINE_INPUT_STATE"},
          {FETCH_ALL_UPDATES_INFORMATION_STATE, "FETCH_ALL_UPDATES_INFORMATION_STATE"},
          {PARSE_ALL_UPDATES_INFORMATION_STATE, "PARSE_ALL_UPDATES_INFORMATION_STATE"},
          {FETCH_ALL_PRODUCTS_INFORMATION_STATE, "FETCH_ALL_PRODUCTS_INFORMATION_STATE"},
          {RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE,
           "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE"},
          {DOWNLOAD_ZV_UPDATE_DESCRIPTIONS, "DOWNLOAD_ZV_UPDATE_DESCRIPTIONS"},
          {SHOW_ALL_PRODUCTS_INFO_STATE, "SHOW_ALL_PRODUCTS_INFO_STATE"},
          {ADD_CHANNELS_IN_UPDATER_PREFS, "ADD_CHANNELS_IN_UPDATER_PREFS"},
          {PROCESS_DOWNLOAD_REQUESTS_STATE, "PROCESS_DOWNLOAD_REQUESTS_STATE"},
          {DOWNLOADING_STATE, "DOWNLOADING_STATE"},
      },
      productsContainer(std::make_unique<ProductsContainer>()),
      updatesContainer(std::make_unique<UpdatesContainer>()),
      updatesPreference(std::make_unique<UpdatesPreference>()) {}

GlobalSessionProxy::~GlobalSessionProxy() = default;

void GlobalSessionProxy::resetQZMStates() {
  currentGlobalState = INITIALIZE_BUSINESS_STATE;
  currentStateStatus = SUCCEEDED;
  isGlobalWorkflowEnabled = true;
  currentRequest = {};
}

void GlobalSessionProxy::enterState(GlobalState state, const GlobalStateMachineVo* request) {
  currentGlobalState = state;
  notify(notifications::StateManager::EXECUTE_WORKFLOW, request);
}

std::string GlobalSessionProxy::getCurrentStateName() const {
  const auto name = globalStateNames.find(currentGlobalState);
  return name == globalStateNames.end() ? "" : name->second;
}

void GlobalSessionProxy::exitGlobalStateMachine() {
  ++runNumber;
  interfaceLayer().sendMessageSync("closeUpdaterCore", "");
  globalSessionData.closeGlobalSessionInfoForUpdates();
  ContainerClientWrapper* container = managerServices().getContainerBL();
  container->enableQuit();
  container->enableSignOut();
  findProxy<GlobalDataProxy>()->isTriggerRefresh = false;
  isGlobalWorkflowEnabled = true;
  if (isUpdatesRun()) {
    onExitRefreshUpdatesWorkflow();
  } else {
    OnExitGlobalStartupWorkflow();
  }
}

void GlobalSessionProxy::OnExitGlobalStartupWorkflow() {
  if (currentGlobalState != DOWNLOADING_STATE) return;
  auto* data = findProxy<GlobalDataProxy>();
  data->refreshTrigger = GlobalDataProxy::NO_TRIGGER;
  data->resetDownloadError();
}

void GlobalSessionProxy::onExitRefreshUpdatesWorkflow() {
  currentGlobalState = DOWNLOADING_STATE;
  currentStateStatus = SUCCEEDED;
  const GlobalStateMachineVo request = std::exchange(currentRequest, {});
  notify(request.completion);
}

void GlobalSessionProxy::forgetRequester(const void* session) {
  if (currentRequest.completion.body() == session) currentRequest.completion = {};
}

void GlobalSessionProxy::addProductToWaiting(const std::string& answerName, void* product,
                                             int productType) {
  waitingProducts[answerName].push_back({productType, product});
}

void GlobalSessionProxy::sendNotificationOnWaitingProducts(const std::string& answerName,
                                                           const std::string& messageData) {
  const auto waiting = waitingProducts.extract(answerName);
  if (!waiting || waiting.mapped().empty() || answerName != "piiContinueClicked") return;
  const WaitingProductsAnswer answer{waiting.mapped(), messageData};
  notify(notifications::ProductUtilitiesCommand::SHOW_PII_COMMAND_RESPOSE, &answer);
}

void GlobalSessionProxy::parsePrimaryFFCChannel(const std::string& catalogueUrl) {
  std::vector<std::string> address, fields;
  if (StringUtils::SplitStrings(address, catalogueUrl, "?") < 2) return;
  StringUtils::SplitStrings(fields, address[1], "&");
  for (const std::string& field : fields) {
    std::vector<std::string> parts;
    if (StringUtils::SplitStrings(parts, field, "=") < 2 || parts[0] != "channel") continue;
    primaryFFCChannel = parts[1].substr(0, parts[1].find(','));
    return;
  }
}

const channelSpecificInfo* GlobalSessionProxy::getPrimaryChannelInfo() const {
  auto channel = catalogueChannels.find(primaryFFCChannel);
  if (channel == catalogueChannels.end()) channel = catalogueChannels.begin();
  return channel == catalogueChannels.end() ? nullptr : &channel->second;
}

std::string GlobalSessionProxy::getLatestVersionGroupName() const {
  const channelSpecificInfo* channel = getPrimaryChannelInfo();
  return channel ? channel->latestVersionGroup : "";
}

CurrentVersionDialogData GlobalSessionProxy::getCurrVersionUpdateDialogDataForUpdateAll() const {
  const channelSpecificInfo* channel = getPrimaryChannelInfo();
  return channel ? channel->currentVersionDialogData : CurrentVersionDialogData();
}

void GlobalSessionProxy::resetProxyData() {
  productSessionPreferences.resetPref();
  isUpdatesPreferenceRead = false;
  productsContainer->resetProductData();
  globalSessionData.resetProxyData();
  updatesContainer->resetUpdatesData();
  updatesPreference->resetPrefData();
  reportedUpdateSuccesses.clear();
  waitingProducts.clear();
  catalogueChannels.clear();
  primaryFFCChannel.clear();
}

}  // namespace velto::ProductsPanel
