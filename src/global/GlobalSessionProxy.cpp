/*
 * Ends runs, and clears what they and the user have left behind. exitGlobalStateMachine() is the
 * common end of both kinds of run: it releases what the run has used, lets the method for that
 * kind settle the state, and then starts whatever has waited. The two resets differ in scope:
 * resetProxyData() drops what runs have found out, while forgetUser() drops the user's choices and
 * clicks and puts the state machine back to its start.
 */
#include "global/GlobalSessionProxy.h"

#include <functional>
#include <utility>

#include "catalog/ProductsContainer.h"
#include "catalog/UpdatesContainer.h"
#include "catalog/UpdatesPreference.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/UserPreferences.h"
#include "operations/PanelRefresh.h"
#include "updates/UpdaterUse.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

GlobalSessionProxy::GlobalSessionProxy()
    : Proxy(NAME, nullptr),
      productsContainer(std::make_unique<ProductsContainer>()),
      updatesContainer(std::make_unique<UpdatesContainer>()),
      updatesPreference(std::make_unique<UpdatesPreference>()) {}

GlobalSessionProxy::~GlobalSessionProxy() = default;

void GlobalSessionProxy::exitGlobalStateMachine() {
  // Must be worked out before onExitRefreshUpdatesWorkflow(), which sets the status to SUCCEEDED
  // and empties `currentRequest`.
  const bool areProductsDue =
      isUpdatesRun() && currentStateStatus == FAILED && currentRequest.isForProducts;
  ++runNumber;
  closeUnusedUpdater();
  globalSessionData.closeGlobalSessionInfoForUpdates();
  managerServices().getContainerBL()->enableSignOut();
  if (isUpdatesRun()) {
    onExitRefreshUpdatesWorkflow();
  } else {
    OnExitGlobalStartupWorkflow();
  }
  if (areProductsDue) findProxy<GlobalDataProxy>()->refreshes.add({RefreshScope::PRODUCTS});
  startWaitingRun();
  QZMGlobalCommonUtils::startPostponedRefresh();
  // The state is tested at this point because startWaitingRun() may have begun another run. The
  // error is then left for the end of that one.
  if (hasUnsavedPreferences && currentGlobalState == DOWNLOADING_STATE) reportUnsavedPreferences();
  // Some requests for products may have come too late for this run, or while it couldn't start
  // them.
  if (globalSessionData.inputDownloadRequests.empty()) return;
  notify(
      notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
}

void GlobalSessionProxy::OnExitGlobalStartupWorkflow() {
  // A full run that an error has stopped is still in an earlier state. Its refreshes and its
  // download error are kept.
  if (currentGlobalState != DOWNLOADING_STATE) return;
  auto* data = findProxy<GlobalDataProxy>();
  data->refreshes.completeFullRun();
  data->resetDownloadError();
}

void GlobalSessionProxy::onExitRefreshUpdatesWorkflow() {
  // This updates run may have followed a full run that has failed and has left the preferences tab
  // disabled.
  if (currentStateStatus == FAILED) QZMGlobalCommonUtils::setPreferenceEnableState(true);
  // The state is set before the status. In the other order, a thread that calls isAtRest() in
  // between could take a failed run for one under way.
  currentGlobalState = DOWNLOADING_STATE;
  currentStateStatus = SUCCEEDED;
  // The request is emptied before the notification, because its receiver may begin a new run,
  // whose request must not be wiped afterwards.
  const GlobalStateMachineVo request = std::exchange(currentRequest, {});
  notify(request.completion);
}

void GlobalSessionProxy::addProductToWaiting(const std::string& answerName, void* product,
                                             int productType) {
  waitingProducts[answerName].push_back({productType, product});
}

void GlobalSessionProxy::sendNotificationOnWaitingProducts(const std::string& answerName,
                                                           const std::string& messageData) {
  // Takes the entry out of the map, so an answer counts once. `waiting` must live until notify()
  // returns, since the notification's body only refers to its list.
  const auto waiting = waitingProducts.extract(answerName);
  if (!waiting || waiting.mapped().empty() || answerName != "piiContinueClicked") return;
  const WaitingProductsAnswer answer{waiting.mapped(), messageData};
  notify(notifications::ProductUtilitiesCommand::SHOW_PII_COMMAND_RESPOSE, &answer);
}

// From the parameters "v=1&channel=a,b" this stores "a": the field "v=1" is skipped, and "a,b" is
// cut at the comma. Without a comma, the whole value is taken.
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
  // The substitute is the first channel in the order of names. In an empty map, begin() equals
  // end(), which gives null below.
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
  // Replaces all findings at once, so a field added to `RunFindings` is reset, too. Pointers from
  // getPrimaryChannelInfo() become invalid.
  RunFindings::operator=({});
  productsContainer->resetProductData();
  globalSessionData.resetProxyData();
  updatesContainer->resetUpdatesData();
  updatesPreference->resetPrefData();
}

void GlobalSessionProxy::forgetUser() {
  UserChoices::operator=({});
  resetQZMStates();
  // Clicks go first, so that only requests of other programs get an owner below.
  globalSessionData.forgetRequests(std::mem_fn(&QZMInputParams::isClick));
  if (isProductInstallMode()) return;
  const auto* data = findProxy<GlobalDataProxy>();
  for (QZMInputParams& request : globalSessionData.inputDownloadRequests) {
    // An owner noted at an earlier sign-out stays: a request that belongs to A isn't passed on to
    // B when B signs out.
    if (request.owner.empty()) request.owner = data->lastUserGuid;
  }
  if (!data->isExplicitSignOut) return;
  // These requests can't wait for their user, since the client hasn't named him.
  globalSessionData.forgetRequests(
      [](const QZMInputParams& request) { return request.owner.empty(); });
}

}  // namespace velto::ProductsPanel
