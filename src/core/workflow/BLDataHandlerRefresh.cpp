/*
 * Turns messages from the server and the host into refreshes of the panel.
 * handleTriggerNotification() walks a list of notifications and puts the time found in each into
 * the shared GlobalDataProxy::triggerTimestamp, from which the handler for the sub-type takes it,
 * so reading must come before handling. A handler drops a message that isn't newer than its last
 * refresh, postpones the refresh while the panel is busy, or requests it at once. The methods for
 * deployments, updates and full refreshes check that the run is in DOWNLOADING_STATE, since in
 * other states it may still be loading.
 */
#include <json/json.h>

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "catalog/FFCRelatedCommand.h"
#include "core/base/NotificationBodies.h"
#include "core/manager/BLManager.h"
#include "core/workflow/BLDataHandlerCommand.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/DeploymentEvents.h"
#include "operations/FeatureRefresh.h"
#include "operations/PanelRefresh.h"
#include "platform/Clock.h"
#include "sessions/SessionRegistries.h"
#include "ui/PanelView.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlNode.h"

// Messages from outside that say that the panel's products have changed. Open sessions are never
// disturbed: the refresh waits until the last one closes.
namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

constexpr char kComponent[] = "BLDataHandlerCommand";
constexpr char kTriggerComponent[] = "handleTriggerNotification";
constexpr char kTriggerAnswer[] = "vorq.apps.BL.checkAndTriggerAppsNotification";

bool areAllSessionsClosed() {
  return findProxy<AllSessionsDataProxy>()->areAllSessionsClosed();
}

bool parseJson(const std::string& text, Json::Value& root) {
  const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
  try {
    return reader->parse(text.data(), text.data() + text.size(), &root, nullptr);
  } catch (const Json::Exception&) {
    return false;  // nested too deeply
  }
}

// Reads the time of the server's message that something new is on offer. A time that isn't a text
// is ignored.
void readTriggerTime(const std::string& payload, GlobalDataProxy& data) {
  Json::Value root;
  if (!parseJson(payload, root)) {
    PANEL_LOG(Warning, kTriggerComponent, "Cannot process request. Not able to parse json payload");
    return;
  }
  // `value` points to const, so looking up a missing name yields a null value and doesn't add the
  // name to `root`. A payload whose "filter-info" lacks "additional-info" thus ends at a null
  // value, and nothing is stored.
  const Json::Value* value = &root;
  for (const char* name : {"filter-info", "additional-info", "start-timestamp"}) {
    if (!value->isObject()) break;
    value = &(*value)[name];
  }
  if (value->isString()) data.triggerTimestamp = value->asString();
}

// Whether the server's message is newer than `lastTriggerTime`. Forgets the message's time, which
// would otherwise count for the next message if that has none.
bool isNewerThan(std::int64_t lastTriggerTime, GlobalDataProxy& data) {
  const std::string milliseconds = std::exchange(data.triggerTimestamp, {});
  // The message counts milliseconds and `lastTriggerTime` seconds, and the division drops the
  // rest. A message time of 1700000000999 counts as 1700000000, which is newer than 1699999999 but
  // not than 1700000000.
  return StringUtils::NativeStringToLong(milliseconds) / 1000 > lastTriggerTime;
}

// Returns true when the refresh has to wait, since the panel is frozen or a session is open. The
// refresh is then noted.
bool postponeIfBusy(const RefreshRequest& request, GlobalDataProxy& data) {
  const bool isFrozen = data.IsPanelInFreezeState();
  if (areAllSessionsClosed() && !isFrozen) return false;
  PANEL_LOG(Info, kComponent, "apps panel busy. marking refresh pending");
  if (isFrozen) {
    data.refreshes.holdBack(request);
    notify(notifications::SessionRelatedEventCommand::CLOSE_ERROR_STATE_SESSIONS_CMD, &request);
  } else {
    // The panel isn't frozen here, so an open session is the reason. The request has been passed
    // on with this call, and the caller must not send it a second time.
    QZMGlobalCommonUtils::refresh(request);
  }
  return true;
}

void handleNewUpdates(GlobalDataProxy& data, GlobalSessionProxy& session) {
  constexpr RefreshRequest kRequest{RefreshScope::ALL, RefreshSource::BROADCAST};
  // The order matters: isNewerThan() uses up the message's time, and an old message must be
  // dropped before postponeIfBusy() could note a refresh for it.
  if (!isNewerThan(data.lastUpdateTriggerTime, data) || postponeIfBusy(kRequest, data)) return;
  // No session is open here, but a run may still be loading. The message is then dropped, not
  // noted, and `lastUpdateTriggerTime` stays as it was.
  if (session.currentGlobalState != GlobalSessionProxy::DOWNLOADING_STATE) {
    PANEL_LOG(Info, kComponent,
              "ignoring new Update Notification as Apps panel is already doing CFU");
    return;
  }
  PANEL_LOG(Info, kComponent, "handling new update Notification from Server");
  refreshFESData();
  // This is the clock of this machine, not the time in the message. After a refresh at second
  // 5000, a message stamped with second 4990 is dropped, even if it arrives for the first time.
  data.lastUpdateTriggerTime = platform::nowInSeconds();
  QZMGlobalCommonUtils::refresh(kRequest);
}

// Unlike handleNewUpdates(), this also replaces a run that is under way: it may have read the old
// catalogue.
void handleNewVersion(GlobalDataProxy& data, GlobalSessionProxy&) {
  constexpr RefreshRequest kRequest{RefreshScope::ALL, RefreshSource::BROADCAST, true};
  if (!isNewerThan(data.lastVersionTriggerTime, data)) return;
  // This comes before the check for a busy panel, so that it also takes effect when the refresh is
  // postponed.
  outdateHostCatalogue();
  if (postponeIfBusy(kRequest, data)) return;
  PANEL_LOG(Info, kComponent, "handling new product Notification from Server");
  refreshFESData();
  data.lastVersionTriggerTime = platform::nowInSeconds();
  QZMGlobalCommonUtils::refresh(kRequest);
}

// Maps the sub-type of a notification to its handler. The handlers share one signature, which is
// why handleNewVersion() takes a session that it doesn't use. A sub-type that isn't listed here
// has no effect.
constexpr struct {
  const char* subType;
  void (*handle)(GlobalDataProxy& data, GlobalSessionProxy& session);
} kTriggers[] = {
    {"action.new.product.update", handleNewUpdates},
    {"action.new.product.version", handleNewVersion},
};

bool isLocalRefreshEnabled(const GlobalDataProxy& data) {
  return data.featureContainer.GetFeatureState(FeatureContainer::APPS_LOCAL_REFRESH) !=
         FeatureContainer::DISABLED;
}

}  // namespace

void BLDataHandlerCommand::fetchNotificationData(const HostMessage& message) {
  std::vector<std::string> ids;
  if (!message.document.stringValueListForXQuery("//notification-ids/notification-id", ids,
                                                 nullptr)) {
    PANEL_LOG(Warning, kComponent,
              "Cannot process apps trigger notification. Input XML is not valid!!");
    return;
  }
  ProductsAppBLManager::GetInstance()->sendNotificationDataRequestToNE(ids, "test", kTriggerAnswer);
}

// Handles the notifications in their order. One without a sub-type or a payload ends the loop:
// those before it have been handled, those after it are skipped.
void BLDataHandlerCommand::handleTriggerNotification(const HostMessage& message) {
  if (!message.document.isInitialized()) {
    PANEL_LOG(Warning, kTriggerComponent,
              "Cannot process apps trigger notification. Data XML is not valid!!");
    return;
  }
  PANEL_LOG(Info, kTriggerComponent, "Received Trigger Notification from Server");
  int count = 0;
  void* list = message.document.getNodeListForXQuery("/notifications/notification", &count);
  PANEL_LOG(Trace, kTriggerComponent, "Got %d Notifications to handle", count);

  std::string subType;
  for (int i = 0; i < count; ++i) {
    const XmlNode notification(message.document.getNodeAtIndexFromNodeList(list, i));
    if (!notification.child("sub-type")) {
      PANEL_LOG(Warning, kTriggerComponent, "\"%s\" field absent. Cannot apps trigger request",
                subType.c_str());
      return;
    }
    subType = notification.child("sub-type").text();
    if (!notification.child("payload")) {
      PANEL_LOG(Warning, kTriggerComponent,
                "Cannot process request. Payload tag is missing in the notification xml");
      return;
    }
    // The handlers below take the time from `message.data`, so it has to be stored first.
    readTriggerTime(notification.child("payload").text(), message.data);
    if (message.data.isAppClosing) {
      PANEL_LOG(Info, kComponent, "ignoring trigger Notification as user clicked on Quit");
      return;
    }
    for (const auto& trigger : kTriggers) {
      if (subType == trigger.subType) trigger.handle(message.data, message.session);
    }
  }
}

bool BLDataHandlerCommand::isLocalRefreshPossible(const HostMessage& message) {
  return isLocalRefreshEnabled(message.data) &&
         message.session.currentGlobalState == GlobalSessionProxy::DOWNLOADING_STATE;
}

void BLDataHandlerCommand::refreshAfterDeployment(const HostMessage& message) {
  // An updates run shows the change, too. `isForProducts` has it do so even if it fails.
  if (message.session.isUpdatesRun() && isLocalRefreshEnabled(message.data)) {
    message.session.currentRequest.isForProducts = true;
  }
  if (!isLocalRefreshPossible(message)) return;
  // The rows are resolved before the list is refreshed, so that the list can show the result.
  // notify() gets a pointer to this local object, which lives until the method ends.
  const ResolveAllProductsOptions options{.forceResolve = true, .skipStandAlonePatches = true};
  notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND,
         &options);
  // An open session doesn't stop the work here: the notifications for the rows and the list are
  // sent all the same, and a refresh of the products is requested on top.
  if (!areAllSessionsClosed()) QZMGlobalCommonUtils::refresh({RefreshScope::PRODUCTS});
  const ProductListRefreshBody refresh{.isFullRefresh = true, .notifyAvailableUpdates = true};
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND,
         &refresh);
  PANEL_LOG(Trace, "StateManagerLog",
            "External event for Local Refresh. Sending Data to KPS if enabled...");
  QZMGlobalCommonUtils::sendAppStateChangedNotificationDataToKPS();
}

void BLDataHandlerCommand::refreshUpdates(const HostMessage& message) {
  if (isLocalRefreshPossible(message)) QZMGlobalCommonUtils::refresh({RefreshScope::UPDATES});
}

// The message's data is only the name of a `RefreshSource`, not a document.
void BLDataHandlerCommand::triggerAppsFullRefresh(const HostMessage& message) {
  PANEL_LOG(Info, kComponent, "Inside DO_FULL_REFRESH");
  // An unknown name starts nothing. The feature data isn't refreshed here, unlike after a click on
  // the menu item.
  if (const auto source = refreshSourceOf(message.record.messageData)) {
    refreshAll(message, *source, false);
  } else {
    PANEL_LOG(Warning, "triggerAppsFullRefresh", "Input workflow type is not supported!!");
  }
}

void BLDataHandlerCommand::refreshAll(const HostMessage& message, RefreshSource source,
                                      bool refreshFeatureData) {
  // The tab is shown even if a run is still loading. A full refresh isn't requested then.
  QZMGlobalCommonUtils::showSelfTab();
  if (message.session.currentGlobalState != GlobalSessionProxy::DOWNLOADING_STATE) return;
  QZMGlobalCommonUtils::doFullRefresh(refreshFeatureData, source);
}

}  // namespace velto::ProductsPanel
