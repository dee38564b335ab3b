#include "ui/ProductSessionUIEventsHandler.h"

#include <span>
#include <string>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationDataVO.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserPreferences.h"
#include "localisation/AppsPanelUIStrings.h"
#include "operations/PanelRefresh.h"
#include "ui/BaseProdViewMode.h"
#include "ui/ProductErrorVo.h"
#include "ui/RowActions.h"
#include "ui/WebLinks.h"
#include "yelmutils/Log.h"
#include "yelmutils/ProcessUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

namespace {

using YELMUtils::XmlNode;

constexpr char kComponent[] = "ProductSessionUIEventsHandler";

// What the user did, as the user interface tells it.
struct UserAction {
  const NotificationDataVO& message;
  XmlNode arguments;

  // Returns the argument's text. Empty when it wasn't sent.
  std::string argument(const char* name) const { return arguments.child(name).text(); }
  std::string context() const { return argument("context"); }
  // Returns the row in which the user did something. Null when there is none.
  ProductSessionData* row() const {
    return productsContainer().getProdSessionForContext(context());
  }
};

constexpr bool kBeginsWork = true;

struct Reaction {
  const char* name;
  void (*run)(const UserAction& action);
  bool beginsWork = false;
};

// Runs the reaction to the name. Returns false when the table has none.
bool react(std::span<const Reaction> reactions, const std::string& name, const UserAction& action) {
  for (const Reaction& reaction : reactions) {
    if (name != reaction.name) continue;
    // A closing window ends all work that was begun in it. So none is begun any more: the user
    // might be asked for an administrator's password, and for nothing.
    const bool isInVain = reaction.beginsWork && findProxy<GlobalDataProxy>()->closingViews > 0;
    if (!isInVain) reaction.run(action);
    return true;
  }
  return false;
}

const AppsPanelUIStrings& texts() {
  return managerServices().getUIStrings();
}

void setPreference(YELMUtils::SharedText GlobalPreference::*flag) {
  (findProxy<GlobalSessionProxy>()->globalPreference.*flag).set("1");
}

void report(const char* eventName, std::string ETSInfoVO::*field, const char* action) {
  ETSInfoVO event;
  event.eventName = eventName;
  event.*field = action;
  sendAnalyticsEvent(event);
}

// The banner for a release. Two releases use the same ids.

void reportBanner(const char* action) {
  constexpr char kSource[] = "VORQ_APPS_PANEL_QZBANNER_SOURCE";
  const auto* data = findProxy<GlobalDataProxy>();
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_QZBANNER";
  event.bannerAction = action;
  if (data->showAppsBanner2016) {
    event.extraAttributes[kSource] = "JUN2016";
  } else if (data->showAppsBanner2015_1) {
    event.extraAttributes[kSource] = "NOV2015";
  }
  sendAnalyticsEvent(event);
}

void openBanner(const UserAction&) {
  const bool is2016 = findProxy<GlobalDataProxy>()->showAppsBanner2016;
  openURL(is2016 ? texts().qz2016BannerLinkURL : texts().curVersionWhatsNew);
  reportBanner("WhatsNew");
}

void closeBanner(const UserAction&) {
  const auto* data = findProxy<GlobalDataProxy>();
  if (data->showAppsBanner2016) setPreference(&GlobalPreference::wasQZ2016BannerCancelClicked);
  if (data->showAppsBanner2016 || data->showAppsBanner2015_1) {
    setPreference(&GlobalPreference::wasQZ2015_1_BannerCancelClicked);
  }
  if (!savePreferences()) {
    PANEL_LOG(Error, kComponent, "Failed to Save 2015_1 banner clicked data");
  }
  reportBanner("Close");
}

// The banner of a system that is too old for the current versions.

void openSystemHelp(const UserAction&) {
  openURL(texts().curVersionOSSupport);
  report("VORQ_APPS_PANEL_OLDMACMSG", &ETSInfoVO::oldMacMessageAction, "LearnMore");
}

void closeSystemBanner(const UserAction&) {
  setPreference(&GlobalPreference::wasCurVersionUnApplicableBannerCancelClicked);
  savePreferences();
  report("VORQ_APPS_PANEL_OLDMACMSG", &ETSInfoVO::oldMacMessageAction, "Close");
}

// The update-all row, and what else stands above the list.

void hideUpdateAll() {
  setPreference(&GlobalPreference::wasUpdateAllHidden);
  savePreferences();
}

void updateCurrentVersions(const UserAction&) {
  hideUpdateAll();
  notify(notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND);
}

void reportAndUpdateCurrentVersions(const UserAction&) {
  hideUpdateAll();
  report("VORQ_APPS_PANEL_QZUPDATEALL", &ETSInfoVO::updateAllAction, "UpdateAll");
  notify(notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND);
}

void updatePreviousVersions(const UserAction&) {
  notify(notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_PREVIOUS_VERSIONS_COMMAND);
}

void openUpdatesHelp(const UserAction&) {
  openURL(texts().curVersionUpdatesHelp);
  report("VORQ_APPS_PANEL_QZUPDATEALL", &ETSInfoVO::updateAllAction, "LearnMore");
}

void openMobileApps(const UserAction&) {
  openURL(texts().mobileAppsLink);
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_ViewMobileApps";
  sendAnalyticsEvent(event);
}

void search(const UserAction& action) {
  handleFotaraSearchTriggered(action.argument("searchText"));
}

void chooseCategory(const UserAction& action) {
  auto* session = findProxy<GlobalSessionProxy>();
  GlobalPreference& preferences = session->globalPreference;
  // The user's last category may not have been read yet. If it were read later, it would replace an
  // empty new one.
  QZMGlobalCommonUtils::completeUserPreferences(&preferences, &session->productSessionPreferences,
                                                QZMGlobalCommonUtils::APPS_PANEL_PREF);
  const std::string category = action.argument("category");
  const std::string previous = preferences.lastVisitedCreativeField.get();
  preferences.lastVisitedCreativeField.set(category);
  savePreferences();

  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_FILTER";
  event.filterOrigin = action.argument("isViaWithinPanel") == "true" ? "WithinPanel" : "Filter";
  event.filterValue = (previous.empty() ? "All Apps" : previous) + " , " + category;
  sendAnalyticsEvent(event);
}

// Actions that other commands handle.

void ignoreUpdate(const UserAction& action) {
  notify(notifications::handleUpdateIgnoreEvent::UPDATE_IGNORE_COMMAND, &action.message);
  PANEL_LOG(Detail, kComponent, "update ignore event has come from home panel");
}

void ignoreNewVersion(const UserAction& action) {
  notify(notifications::handleUpdateIgnoreEvent::NEWAPP_UPDATE_IGNORE_COMMAND, &action.message);
  PANEL_LOG(Detail, kComponent, "New App update ignore event has come from home panel");
}

void changePreferences(const UserAction& action) {
  notify(notifications::PrefSaveNotificationCommand::PREF_SAVE_NOTIFICATION, &action.message);
}

void answerPopup(const UserAction& action) {
  constexpr auto& kAnswer = notifications::PopupManager::RECEIVE_POPUP_EVENT_FROM_UI;
  const NotificationDataVO answer{kAnswer.name, action.message.messageData};
  notify(kAnswer, &answer);
}

// Errors.

void answerGlobalError(const UserAction& action) {
  if (action.argument("isRecoverable") == "true") {
    notify(notifications::GlobalErrorRetryHandler::GLOBAL_ERROR_RETRY_HANDLER_CMD);
  } else {
    YELMUtils::ProcessUtils::OpenURL(texts().commonRuvDownloadLink);
  }
}

void openSupport(const UserAction&) {
  YELMUtils::ProcessUtils::OpenURL(texts().commonGoSupportLink);
}

void explainError(const UserAction& action) {
  const ProductSessionData* row = action.row();
  if (row == nullptr || !row->isErrorShown()) return;
  ProductErrorVo error(&managerServices().getLocalizationManager());
  if (error.initWithErrorString(row->currentView->rowXml)) managerServices().ShowErrorDialog(error);
}

// Clicks in the list.

template <void (*click)(ProductSessionData* row)>
void inRow(const UserAction& action) {
  click(action.row());
}

template <void (*click)()>
void inList(const UserAction&) {
  click();
}

constexpr Reaction kComponentModes[] = {
    {"download", inRow<handleInstallClickAction>, kBeginsWork},
    {"update", inRow<handleUpdateClickAction>, kBeginsWork},
    {"cancel", inRow<handleCancelClickAction>},
    {"retry", inRow<handleRetryClickAction>, kBeginsWork},
    {"launchApp", inRow<handleLaunchAppClickAction>},
    {"updateAll", inList<handleUpdateAllClickAction>, kBeginsWork},
    {"installAll", inList<handleInstallAllClickAction>, kBeginsWork},
    {"cancelUpdateAll", inList<handlecancelUpdateAllClickAction>},
    {"moreInfoLink",
     [](const UserAction& action) { invokeUrlFromSessionContext(action.context()); }},
    {"link", [](const UserAction&) {}},
    {"Uninstall", inRow<handleUninstallClickAction>, kBeginsWork},
};

bool isClick(const UserAction& action) {
  return action.argument("event") == "click";
}

void clickInMenu(const UserAction& action) {
  if (isClick(action) && action.argument("componentMode") == "Uninstall") {
    handleUninstallClickAction(action.row());
  }
}

void clickInList(const UserAction& action) {
  const auto& popups = findProxy<GlobalSessionProxy>()->globalSessionData.popupsByContext;
  if (popups.contains(action.context())) answerPopup(action);
  if (!isClick(action)) return;
  const std::string mode = action.argument("componentMode");
  if (!react(kComponentModes, mode, action)) {
    PANEL_LOG(Warning, kComponent, "Invalid component mode in click event = %s", mode.c_str());
  }
}

// What each id means. Any other id is a click in the list.
constexpr Reaction kPropertyIds[] = {
    {"userActionIgnoreUpdate", ignoreUpdate},
    {"fotaraPanelSearchTriggered", search},
    {"QZ2015_1_BannerClicked", openBanner},
    {"currentVersionUnApplicableBannerClicked", openSystemHelp},
    {"QZ2015_1_BannerCancelClicked", closeBanner},
    {"currentVersionUnApplicableBannerCancelClicked", closeSystemBanner},
    {"updateAllCurrentVersionButtonClicked", reportAndUpdateCurrentVersions, kBeginsWork},
    {"updateAllCurrentVersionLearnMoreClicked", openUpdatesHelp},
    {"updateAllCurrentVersionClicked", updateCurrentVersions, kBeginsWork},
    {"updateAllPreviousVersionClicked", updatePreviousVersions, kBeginsWork},
    {"mobileAppsLinkClicked", openMobileApps},
    {"categoryListClicked", chooseCategory},
    {"userActionManageApp", clickInMenu, kBeginsWork},
    {"userActionIgnoreNewAppUpdate", ignoreNewVersion},
    {"userActionUpdatePref", changePreferences},
    {"userActionAppsPopup", answerPopup},
    {"productsAppErrorGlobalUserAction", answerGlobalError},
    {"userActionCustomerSupportLinkClick", openSupport},
    {"learnMoreLinkClick", explainError},
};

}  // namespace

ProductSessionUIEventsHandler::ProductSessionUIEventsHandler() {
  on(notifications::ProductSessionUIEventsHandler::HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND,
     &ProductSessionUIEventsHandler::run);
}

void ProductSessionUIEventsHandler::run(const NotificationDataVO* message) {
  if (message == nullptr) {
    PANEL_LOG(InvalidInput, kComponent, "Invalid notification data");
    return;
  }
  if (findProxy<GlobalDataProxy>()->IsPanelInFreezeState()) {
    PANEL_LOG(Warning, kComponent,
              "This should not happen that Container said us to freeze and still we got ui events");
  }
  YELMUtils::XMLParser document;
  document.initWithXMLString(message->messageData);
  const XmlNode change(document, "propertyChange");
  const UserAction action{*message,
                          change.child("data").child("applet").child("CommandLineArguments")};
  if (!react(kPropertyIds, change.child("propertyID").text(), action)) clickInList(action);

  // A full refresh waits for clicks like this one.
  if (findProxy<GlobalDataProxy>()->refreshes.isWaiting(RefreshScope::ALL)) {
    QZMGlobalCommonUtils::startPostponedRefresh();
  }
}

}  // namespace velto::ProductsPanel
