#include <chrono>
#include <utility>

#include "clients/CommunicationManager.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/base/Notify.h"
#include "core/manager/BLManager.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "global/ShowPreferencesCommand.h"
#include "global/UserPreferences.h"
#include "operations/PanelRefresh.h"
#include "sessions/SessionRegistries.h"
#include "ui/ProductErrorVo.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

// The panel's tab in the client's preferences window. The user interface draws it.
namespace velto::ProductsPanel {

namespace {

using YELMUtils::XmlBuilder;
using YELMUtils::XmlNode;

constexpr char kComponent[] = "PrefSaveNotification";
constexpr std::chrono::seconds kWorkerWait(2);

// Why the interface layer refuses a folder.
constexpr struct {
  const char* code;
  const char* text;
} kFolderErrors[] = {
    {"1", "PreferenceErrors/rootPathErr"},          {"2", "PreferenceErrors/maxPathErr"},
    {"3", "PreferenceErrors/flashPathErr"},         {"4", "PreferenceErrors/networkPathErr"},
    {"5", "PreferenceErrors/caseSensitivePathErr"}, {"6", "PreferenceErrors/lockedPath"},
};

const char* folderErrorText(const std::string& code) {
  for (const auto& error : kFolderErrors) {
    if (code == error.code) return error.text;
  }
  return "PreferenceErrors/GenericErr";
}

void addNotificationChoices(XmlBuilder& view, const AppsPreferencesData& preferences) {
  const auto state = [](bool isOn) { return isOn ? "checked" : "unchecked"; };
  const auto& setting = preferences.notificationSettings.front();
  view.add("OSNotificationsPrefValue", state(setting.showOSNotification))
      .add("TimelineEventsPrefValue", state(setting.showOnTimeLine));
}

void addLanguages(XmlBuilder& view, const AppsPreferencesData& preferences) {
  const YELMUtils::XmlElement list = view.addGroup("appLanguages");
  for (std::size_t i = 0; i < preferences.availableLanguages.size(); ++i) {
    list.add("appLanguage", preferences.languageDisplayNames[i],
             {{"locleId", preferences.availableLanguages[i]}});
  }
}

void addInstallChoices(XmlBuilder& view, const AppsPreferencesData& preferences) {
  view.add("installLocationValue", preferences.installLocation)
      .add("selectedLocale", std::to_string(preferences.selectedLanguageIndex));
}

// Whether a user has signed out, and the settings of the next one aren't loaded yet. If the
// preferences tab got the defaults now, and reported them as changes, they would be saved for him.
bool isUserUnknown() {
  const auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr || ProductsAppConfiguration::installLangList().empty()) return false;
  return !session->productSessionPreferences.isLoadTried;
}

// Whether the user has changed something in the tab that the settings may still lack.
bool isTabChangePending() {
  const auto* worker = CommunicationManager::getInstance()->getGlobalMessageHandler();
  return worker->isMessagePending("HandlePrefMessagesFromUI");
}

// Has the worker call correctPreferencesTab() when it has handled the changes that wait now.
void checkPreferencesTabLater() {
  auto message = std::make_unique<MessageObject>();
  message->message = "PreferencesTabShown";
  CommunicationManager::getInstance()->getGlobalMessageHandler()->addMessagetoQueue(
      std::move(message));
}

// Takes over the settings by their position in the document, not by their names. Settings that the
// document lacks keep their values.
void readNotificationSettings(XmlNode prefData, AppsPreferencesData& preferences) {
  auto setting = preferences.notificationSettings.begin();
  for (const XmlNode node : prefData.items("notificationsPref", "notificationPref")) {
    if (setting == preferences.notificationSettings.end()) return;
    *setting++ = {.showOnTimeLine = isSwitchedOn(node.attribute("showOnTimeLine")),
                  .showOSNotification = isSwitchedOn(node.attribute("showOSNotification"))};
  }
}

// Notes that the client's dialog has brought a folder. If the panel didn't open the dialog, the
// folder belongs to the user who is signed in now.
void endFolderDialog() {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr || data->isFolderDialogOpen.exchange(false)) return;
  if (data->isSignedIn) data->folderDialogUser.set(data->currentUser.getProfile().userGuid);
}

// Whether the folder was chosen by a user who has signed out, and another one is signed in now.
bool isFolderOfAnother() {
  const auto* data = findProxy<GlobalDataProxy>();
  return data != nullptr && data->isSomebodyElse(data->folderDialogUser.get());
}

// Returns what the interface layer says about the folder: "0" if products can be installed there.
// Empty if it doesn't answer.
std::string checkFolder(const std::string& folder) {
  std::string reply;
  interfaceLayer().checkErrorInInstallLoc(folder, reply);
  return JobReply(reply).value("//result/browseErrorCode");
}

// Refreshes the products after a change of the install folder. But if the client was launched to
// install one product, does nothing while a session is open.
void refershUIForAlreadyInstalledProducts() {
  const auto* sessions = findProxy<AllSessionsDataProxy>();
  const bool isBusy = sessions != nullptr && !sessions->areAllSessionsClosed();
  if (isBusy && isProductInstallMode()) return;
  QZMGlobalCommonUtils::refresh({RefreshScope::PRODUCTS});
}

}  // namespace

ProcessMessageOutput ProductsAppBLManager::GetPreferencesMetadata(const std::string&) {
  return "<PanelPreferencesMetadata><icon>Apps</icon><tabName>Apps</tabName>"
         "</PanelPreferencesMetadata>";
}

ProcessMessageOutput ProductsAppBLManager::CreatePrefsView(const std::string&) {
  {
    const std::lock_guard lock(textsMutex);
    if (!areTextsThere) {
      isPreferencesViewWaiting = true;
      return "Success";
    }
  }
  shownLanguages = ProductsAppConfiguration::installLangList().size();
  const std::string choices = buildTabChoices();
  const AppsPreferencesData preferences = getPrefXmlData();
  sentChoices.set(choices);
  shownChoices.set(choices);
  XmlBuilder view("<data/>");
  view.add("settings", mUIStrings.showHideNotifications)
      .add("appLanguage", mUIStrings.applanguageMac)
      .add("installLocation", mUIStrings.installLocationWin)
      .add("notifications", mUIStrings.showHideNotifications)
      .add("buttonChange", mUIStrings.change)
      .add("OSNotifications", mUIStrings.osNotificationsWin)
      .add("TimelineEvents", mUIStrings.timelineEvents);
  addNotificationChoices(view, preferences);
  addLanguages(view, preferences);
  addInstallChoices(view, preferences);
  sendToPreferencesView("CreatePrefView", view.text());
  EnablePreferences();
  checkPreferencesTabLater();
  return "Success";
}

ProcessMessageOutput ProductsAppBLManager::ShowingPreferences(const std::string&) {
  // The settings may change while the panel asks the host for texts.
  const std::string choices = buildTabChoices();
  const AppsPreferencesData preferences = getPrefXmlData();
  if (isUserUnknown()) {
    // The tab may still show the folder of the user who has signed out.
    sendInstallLocation(preferences.installLocation);
    drawPreferencesTabLater();
    return "Success";
  }
  if (isTabChangePending() || choices != buildTabChoices()) {
    // The settings would undo in the tab what the user has changed there.
    sentChoices.set("");
    checkPreferencesTabLater();
    return "Success";
  }
  sentChoices.set(choices);
  if (!shownChoices.get().empty()) shownChoices.set(choices);
  XmlBuilder view("<data/>");
  addNotificationChoices(view, preferences);
  addInstallChoices(view, preferences);
  sendToPreferencesView("ShowingPreferences", view.text());
  checkPreferencesTabLater();
  return "Success";
}

ProcessMessageOutput ProductsAppBLManager::ShowFileOpenDialog_Response(const std::string& folder) {
  endFolderDialog();
  if (folder.empty() || isFolderOfAnother()) return "Success";
  PANEL_LOG(Detail, kComponent, "Install Location is (%s)", folder.c_str());
  const std::string code = checkFolder(folder);
  if (isFolderOfAnother()) return "Success";  // the next user mustn't hear of the folder
  const bool isUsable = code == "0";
  if (isUsable) {
    setFolderCheck(code, "");
  } else if (!code.empty()) {
    refuseInstallLocation(code);
  }
  const auto take = [this, chosen = isUsable ? folder : ""] {
    if (!isFolderOfAnother()) takeInstallLocation(chosen);
  };
  CommunicationManager::getInstance()->getGlobalMessageHandler()->runOnWorker(take, kWorkerWait);
  return "Success";
}

void ProductsAppBLManager::takeInstallLocation(const std::string& folder) {
  auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return;
  const std::string before = buildTabChoices();
  if (!folder.empty()) session->productSessionPreferences.installLocation.set(folder);
  followPreferencesTab(before);
  if (sentChoices.get() == before) sentChoices.set(buildTabChoices());  // the folder is sent below
  const bool isSaved = saveChoices();
  if (!folder.empty()) sendInstallLocation(folder);
  refershUIForAlreadyInstalledProducts();
  reportSave(isSaved);
}

void ProductsAppBLManager::refuseInstallLocation(const std::string& code) {
  const std::string text = getLocalizedString(folderErrorText(code));
  setFolderCheck(code, text);
  ProductErrorVo error(nullptr);
  error.isModal = true;
  error.subTitleZstrID = text;
  error.errorData["nonTransparent"] = "true";
  error.primaryButtonText = getLocalizedString("Done");
  error.context = "PrefUpdate";
  ShowErrorDialog(error);
}

void ProductsAppBLManager::setFolderCheck(const std::string& code, const std::string& text) {
  const std::lock_guard lock(preferencesMutex);
  mPreferencesData.browseErrorCode = code;
  mPreferencesData.browseErrorText = text;
  mPreferencesData.setState(AppsPreferencesData::FOLDER_CHECKED);
}

AppsPreferencesData ProductsAppBLManager::getPrefXmlData() {
  updatePreferences(buildPrefData());
  const std::lock_guard lock(preferencesMutex);
  return mPreferencesData;
}

ProcessMessageOutput ProductsAppBLManager::updatePreferences(const std::string& prefXml) {
  YELMUtils::XMLParser document;
  document.initWithXMLString(prefXml);
  const XmlNode prefData(document, "prefData");

  // getLocalizedString() asks the host, so no lock may be held here.
  const std::string defaultLocation =
      getLocalizedString("UsingDefaultInstallLocation=Default location...");
  const XmlNode selection = prefData.child("langSelectionList");
  const std::string selectedLanguage = selection.child("selectedLanguage").text();
  std::vector<std::string> languages, names;
  int selectedIndex = -1;
  for (const XmlNode node : selection.items("availableLangs", "language")) {
    const std::string language = node.text();
    if (language == selectedLanguage) selectedIndex = static_cast<int>(languages.size());
    names.push_back(getLocalizedString("isoToLanguage/" + language + "=" + language));
    languages.push_back(language);
  }

  {
    const std::lock_guard lock(preferencesMutex);
    AppsPreferencesData& data = mPreferencesData;
    data.availableLanguages = std::move(languages);
    data.languageDisplayNames = std::move(names);
    data.selectedLanguageIndex = selectedIndex;
    const XmlNode location = prefData.child("installLocation");
    if (location) data.installLocation = location.text();
    if (data.installLocation.empty()) data.installLocation = defaultLocation;
    data.removeOldVersions = prefData.child("removeOldVersions").text() == "true";
    readNotificationSettings(prefData, data);
    data.setState(AppsPreferencesData::LOADED);
  }
  EnablePreferences();
  return {};
}

void ProductsAppBLManager::updatePreferenceEnable(bool isEnabled) {
  // The tab may have been opened by another user, or while the panel was loading and didn't even
  // know the languages. Then it is filled again.
  const std::string shown = shownChoices.get();
  if (isEnabled && !shown.empty() &&
      (shown != buildTabChoices() ||
       shownLanguages != ProductsAppConfiguration::installLangList().size())) {
    CreatePrefsView("");
  }
  {
    const std::lock_guard lock(preferencesMutex);
    mPreferencesData.prefFlags &= ~AppsPreferencesData::ENABLED;
    if (isEnabled) mPreferencesData.prefFlags |= AppsPreferencesData::ENABLED;
  }
  EnablePreferences();
}

void ProductsAppBLManager::followPreferencesTab(const std::string& before) {
  const std::string shown = shownChoices.get();
  const std::string now = buildTabChoices();
  if (shown == before) {
    shownChoices.set(now);
  } else if (shown != now) {
    drawPreferencesTabLater();  // something else in it was outdated, and still is
  }
}

void ProductsAppBLManager::correctPreferencesTab() {
  // Without a user nothing is known to be right. The next one's settings come with the list.
  if (!findProxy<GlobalDataProxy>()->isSignedIn) return drawPreferencesTabLater();
  if (sentChoices.get() != buildTabChoices()) ShowingPreferences("");
}

void ProductsAppBLManager::drawPreferencesTabLater() {
  if (!shownChoices.get().empty()) shownChoices.set("outdated");
}

void ProductsAppBLManager::EnablePreferences() {
  bool isEnabled = false;
  {
    const std::lock_guard lock(preferencesMutex);
    isEnabled = mPreferencesData.prefFlags & AppsPreferencesData::ENABLED;
  }
  sendToPreferencesView(
      "EnablePreferences",
      YELMUtils::buildXml("data", {{"prefEnable", isEnabled ? "true" : "false"}}));
}

void ProductsAppBLManager::sendInstallLocation(const std::string& folder) {
  sendToPreferencesView("ChangeInstallLocationInPrefUI",
                        YELMUtils::buildXml("data", {{"installLoc", folder}}));
}

void ProductsAppBLManager::sendToPreferencesView(const std::string& name,
                                                 const std::string& document) {
  sendSyncMessageToApplet("AppsPanel_UI", "1.0", name, document);
}

}  // namespace velto::ProductsPanel
