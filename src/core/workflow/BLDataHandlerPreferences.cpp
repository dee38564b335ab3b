#include <algorithm>
#include <iterator>

#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/workflow/BLDataHandlerCommand.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ShowPreferencesCommand.h"
#include "global/UserPreferences.h"
#include "operations/PanelRefresh.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "APPS_PANEL";

struct NotificationSwitch {
  const char* action;
  YELMUtils::SharedText GlobalPreference::*setting;
  const char* key;
};
constexpr NotificationSwitch kNotificationSwitches[] = {
    {"appsShowOSNotifications", &GlobalPreference::showTrayNotifications,
     QZMGlobalCommonUtils::TRAY_NOTIFICATIONS},
    {"appsShowTimelineEvents", &GlobalPreference::showTimelineNotifications,
     QZMGlobalCommonUtils::TIMELINE_NOTIFICATIONS},
};

// If the preference store hasn't answered, the preferences tab shows defaults, and may report them
// as if the user had chosen them. Returns whether this is such a report, which mustn't replace what
// is stored. After a save that was refused it isn't: the user may try to save the same value again.
// `isUnchanged` says whether the panel has the reported value already.
bool isReportedDefault(const UserChoices& choices, bool isUnchanged) {
  const AppsProductSessionPreferences& product = choices.productSessionPreferences;
  const bool isUnknown = product.isLoadTried && !product.isLoaded;
  return isUnknown && !choices.hasStoreRefused && isUnchanged;
}

}  // namespace

void BLDataHandlerCommand::HandlePrefMessagesFromUI(const HostMessage& message) {
  PANEL_LOG(Info, kComponent, "HandlePrefMessagesFromUI....%s", "");
  std::string action, value;
  if (!message.document.stringValueForXQuery("//UserAction", action) ||
      !message.document.stringValueForXQuery("//Value", value)) {
    return;
  }
  GlobalPreference& global = message.session.globalPreference;
  AppsProductSessionPreferences& product = message.session.productSessionPreferences;
  const std::string before = buildTabChoices();
  const bool isNewLanguage = action == "ChangeAppLanguage" && !value.empty();
  const auto* chosen =
      std::ranges::find(kNotificationSwitches, action, &NotificationSwitch::action);
  const bool isSwitch = chosen != std::end(kNotificationSwitches);
  if (isSwitch) {
    YELMUtils::SharedText& setting = global.*chosen->setting;
    const bool isUnchanged = isSwitchedOn(setting.get()) == isSwitchedOn(value);
    if (isReportedDefault(message.session, isUnchanged)) return;
    setting.set(value);
  } else if (isNewLanguage) {
    if (isReportedDefault(message.session, product.installLanguage.get() == value)) return;
    product.chooseLanguage(value);
  } else if (action == "ChangeInstallLocation") {
    // The folder comes later, as a message of its own.
    message.data.folderDialogUser.set(message.data.currentUser.getProfile().userGuid);
    message.data.isFolderDialogOpen = true;
    managerServices().getContainerUINative()->ShowFileOpenDialog();
  }
  managerServices().followPreferencesTab(before);
  // This may first load the user's other settings. What he has chosen here stays.
  const bool isSaved = saveChoices();
  // A failure is ignored here: saveChoices() has written to the same store, and its failure is
  // shown to the user.
  if (isSwitch) {
    static_cast<void>(QZMGlobalCommonUtils::saveNotificationsPref(chosen->key, value));
  }
  if (isNewLanguage) QZMGlobalCommonUtils::refresh({RefreshScope::PRODUCTS});
  reportSave(isSaved);
}

void BLDataHandlerCommand::correctPreferencesTab(const HostMessage&) {
  managerServices().correctPreferencesTab();
}

void BLDataHandlerCommand::handleContainerMenuItemClicked(const HostMessage& message) {
  std::string context;
  message.document.stringValueForXQuery("//context", context);
  if (context != "AppsRefresh") return;
  PANEL_LOG(Info, kComponent, "Refresh Apps Menu Item Clicked.");
  refreshAll(message, RefreshSource::MANUAL, true);
}

}  // namespace velto::ProductsPanel
