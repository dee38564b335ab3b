#include "global/SendAvailableUpdatesNotificationCommand.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/NECommunicator.h"
#include "clients/NotificationPayloads.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

using Command = SendAvailableUpdatesNotificationCommand;

// What differs between updates and new versions, in the order of `UpdateType`.
constexpr struct {
  const char* subType;
  const char* doneSubType;
  const char* doneProperty;
  NotifiedRows GlobalDataProxy::*notifiedRows;
} kFamilies[] = {
    {"UPDATES_AVAILABLE_NOTIFICATIONS", "UPDATES_AVAILABLE_DONE_NOTIFICATION", "UpdatesRequestDone",
     &GlobalDataProxy::notifiedUpdates},
    {"NEWAPP_AVAILABLE_NOTIFICATIONS", "NEWAPP_AVAILABLE_DONE_NOTIFICATION", "NewAppsRequestDone",
     &GlobalDataProxy::notifiedNewVersions},
};

template <typename Payload>
Payload describeRow(const ProductSessionData& row) {
  Payload payload;
  payload.productName = row.baseProduct->displayName;
  payload.iconId = row.viewContext;
  payload.iconPath = row.baseProduct->iconPath;
  payload.updateContext = row.viewContext;
  return payload;
}

std::string documentOf(const auto& payload) {
  std::string xml;
  payload.createXmlForCurrentProdVo(xml);
  return xml;
}

std::string createUpdateAvailableNotificationXml(const ProductSessionData& row) {
  auto update = describeRow<ProdUpdateAvailableVo>(row);
  update.rebootRequired = row.updateData.needsReboot;
  update.isAppUpdate = row.isProdanAppUpdate();
  if (update.isAppUpdate) update.prodInfoURL = row.baseProduct->prodWhatsNewLink();
  if (row.isZVProduct()) {
    update.updatesInfo = {row.zvUpdateDescription.value_or("")};
  } else {
    row.updateData.getIncludedUpdatesInfo(update.updatesInfo);
  }
  return documentOf(update);
}

std::string createNewAppUpdateAvailableNotificationXml(const ProductSessionData& row) {
  auto version = describeRow<NewAppAvailableVo>(row);
  version.mode = "install";
  version.version = row.baseProduct->version;
  version.prodInfoURL = row.baseProduct->prodWhatsNewLink();
  return documentOf(version);
}

NotificationEngineObjectVo notificationAbout(const ProductSessionData& row,
                                             Command::UpdateType type, const char* state) {
  return makeNotification(kFamilies[type].subType, state,
                          type == Command::Updates
                              ? createUpdateAvailableNotificationXml(row)
                              : createNewAppUpdateAvailableNotificationXml(row));
}

void sendUpdateAvailableNotification(const ProductSessionData& row, Command::UpdateType type) {
  NECommunicator::getInstance()->sendNewNotification(notificationAbout(row, type, "NEW"));
}

// `row` is null when the notification came without a body.
void sendCompleteNotification(const ProductSessionData* row, Command::UpdateType type) {
  if (row == nullptr) return;
  NECommunicator::getInstance()->updateNotification(notificationAbout(*row, type, "COMPLETE"));
}

// Tells the panel's window and the desktop how many notifications are new.
void sendUpdateRequestDoneSignal(int count, Command::UpdateType type) {
  YELMUtils::XmlBuilder request("<updatesAvailableRequest/>");
  request.root().setAttribute("count", StringUtils::IntToNativeString(count));
  const std::string document = request.text();
  const char* property = kFamilies[type].doneProperty;
  managerServices().sendPropertyChangeEventToUI(
      property, std::move(request), {.name = property, .isWhole = true, .isForOneView = true});
  NECommunicator::getInstance()->sendNewNotification(
      makeNotification(kFamilies[type].doneSubType, "NEW", document));
}

// Whether nobody wants the row's update: the product is being removed, or a later patch includes
// it.
bool isObsolete(const ProductSessionData& row, const ProductsContainer& products) {
  return row.isUninstallStarted() || products.updateAvailableForZVProduct(&row);
}

// Whether a run will still ask what the update brings. The update is announced at the run's end.
bool isTextAwaited(const ProductSessionData& row) {
  return row.isZVProduct() && !row.zvUpdateDescription &&
         findProxy<GlobalSessionProxy>()->currentGlobalState <
             GlobalSessionProxy::SHOW_ALL_PRODUCTS_INFO_STATE;
}

// Whether the new version may turn out to be an update: it replaces a version that is just being
// installed, and that is found out when the install has ended.
bool mayBecomeUpdate(const ProductSessionData& row) {
  const ProductSessionData* older = row.getLatestPrevVersionforAppUpdate();
  return older != nullptr && older->isInstallStarted();
}

// Whether the row's notification has to stay, since nobody can say yet that the offer has ended: a
// run is still finding out what is on offer, or the row is hidden while a newer version is being
// installed.
bool isOutOfSight(const std::string& viewContext) {
  if (!findProxy<GlobalDataProxy>()->isSignedIn) return false;
  if (!findProxy<GlobalSessionProxy>()->isOfferKnown) return true;
  const ProductSessionData* row = productsContainer().getProdSessionForContext(viewContext);
  return row != nullptr && row->isHiddenPreviousVersion();
}

// Remembers the rows that have a notification now, and takes back the notifications of all others.
void finishPass(NotifiedRows current, int newCount, Command::UpdateType type) {
  NotifiedRows& notified = findProxy<GlobalDataProxy>()->*kFamilies[type].notifiedRows;
  std::ranges::copy_if(notified, std::inserter(current, current.end()),
                       [](const auto& row) { return isOutOfSight(row.first); });
  const NotifiedRows previous = std::exchange(notified, current);
  for (const auto& [viewContext, isPostedSince] : previous) {
    if (!current.contains(viewContext)) {
      Command::discardUpdateAvailableNotification(viewContext, type);
    }
  }
  sendUpdateRequestDoneSignal(newCount, type);
}

}  // namespace

SendAvailableUpdatesNotificationCommand::SendAvailableUpdatesNotificationCommand() {
  using namespace notifications::SendAvailableUpdatesNotificationCommand;
  on(SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND,
     &SendAvailableUpdatesNotificationCommand::SendUpdatesNotification);
  on(SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND,
     &SendAvailableUpdatesNotificationCommand::SendNewVersionsNotification);
  on(SEND_UPDATE_COMPLETE_NOTIFICATION,
     &SendAvailableUpdatesNotificationCommand::sendUpdateCompleteNotification);
  on(SEND_APP_UPATE_COMPLATE_NOTIFICATION,
     &SendAvailableUpdatesNotificationCommand::sendAppUpdateCompleteNotification);
}

// A row on which somebody works keeps its notification, but gets no new one until the work has
// ended.
void SendAvailableUpdatesNotificationCommand::SendUpdatesNotification() {
  const auto& data = *findProxy<GlobalDataProxy>();
  const ProductsContainer& products = productsContainer();
  std::vector<ProductSessionData*> rows;
  if (data.isSignedIn) products.getUpdateModeProdSessions(rows, false);

  NotifiedRows current;
  int newCount = 0;
  for (const ProductSessionData* row : rows) {
    if (isObsolete(*row, products)) continue;
    const bool isBusy = row->isWorkflowActive() || row->isUpdateCompleted;
    const auto known = data.notifiedUpdates.find(row->viewContext);
    if (known != data.notifiedUpdates.end() && (isBusy || known->second)) {
      current.insert(*known);
    } else if (!isBusy && !isTextAwaited(*row)) {
      sendUpdateAvailableNotification(*row, Updates);
      current[row->viewContext] = true;
      ++newCount;
    }
  }
  finishPass(std::move(current), newCount, Updates);
}

// A row on which somebody works counts as notified.
void SendAvailableUpdatesNotificationCommand::SendNewVersionsNotification() {
  const auto& data = *findProxy<GlobalDataProxy>();
  std::vector<ProductSessionData*> rows;
  if (data.isSignedIn) productsContainer().getNewVersionModeProdSessions(rows);

  NotifiedRows current;
  int newCount = 0;
  for (const ProductSessionData* row : rows) {
    const auto known = data.notifiedNewVersions.find(row->viewContext);
    const bool isKnown = known != data.notifiedNewVersions.end() && known->second;
    if (!isKnown && mayBecomeUpdate(*row)) continue;
    current[row->viewContext] = true;
    if (row->isWorkflowActive() || isKnown) continue;
    sendUpdateAvailableNotification(*row, NewVersions);
    ++newCount;
  }
  finishPass(std::move(current), newCount, NewVersions);
}

void SendAvailableUpdatesNotificationCommand::sendUpdateCompleteNotification(
    const ProductSessionData* row) {
  sendCompleteNotification(row, Updates);
}

void SendAvailableUpdatesNotificationCommand::sendAppUpdateCompleteNotification(
    const ProductSessionData* row) {
  sendCompleteNotification(row, NewVersions);
}

void SendAvailableUpdatesNotificationCommand::discardUpdateAvailableNotification(
    const std::string& viewContext, UpdateType type) {
  ProdUpdateAvailableVo update;
  NewAppAvailableVo version;
  update.updateContext = version.updateContext = viewContext;
  NECommunicator::getInstance()->sendNewNotification(
      makeNotification(kFamilies[type].subType, "EXPIRED",
                       type == Updates ? documentOf(update) : documentOf(version)));
}

}  // namespace velto::ProductsPanel
