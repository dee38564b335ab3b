// The texts that the manager asks for while it starts, and the message "INIT" that sends them to
// the panel's window.

#include <utility>

#include "core/manager/BLManager.h"
#include "localisation/LocalizationRequest.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

constexpr char kComponent[] = "APPS_PANEL";

// The dictionary is in a folder beside the plug-in's own.
std::string dictionaryPathFor(std::string appletDIR) {
  // Shortens its argument in place. The parameter is taken by value so that the manager's own
  // `appletDIR` stays whole.
  YELMUtils::FileUtils::GetParentDirectory(appletDIR);
  return appletDIR + "/resource/Dictionary";
}

LocalizationRequest startupRequest(const std::string& dictionaryPath) {
  return {"AppdAvuve_DE", "1.0", dictionaryPath};
}

}  // namespace

// The order matters: the batch fills the cache first, so that fill() asks the host singly only for
// literals that the batch didn't bring. Views are greeted last, because what they get is built
// from `mUIStrings`.
void ProductsAppBLManager::initLocalization() {
  const std::string dictionaryPath = dictionaryPathFor(appletDIR);
  getAllLocalizedStrings(dictionaryPath);
  mUIStrings.fill(
      [&](const std::string& literal) { return getLocalizedString(literal, dictionaryPath); });
  greetEarlyViews();
}

// Catches up on what had to wait for the texts: windows that were there too early, and a
// preferences tab that CreatePrefsView() put off.
void ProductsAppBLManager::greetEarlyViews() {
  bool wantsPreferences = false;
  {
    // CreatePrefsView() tests `areTextsThere` and sets `isPreferencesViewWaiting` under this same
    // lock. So a request either finds the texts there or leaves its mark before this block reads
    // it. Without the shared lock, a request could fall between the two and the tab would stay
    // empty.
    const std::lock_guard lock(textsMutex);
    areTextsThere = true;
    // Reads the mark and clears it in one step, so that one early request is made up for once.
    wantsPreferences = std::exchange(isPreferencesViewWaiting, false);
  }
  if (mUIChannel.hasViews()) {
    // The texts go before the queued messages, so the window has its captions when those arrive.
    sendTexts();
    sendQueuedMessagesToUI();
  }
  // CreatePrefsView() locks `textsMutex` itself, so it is called after the block above has
  // released it.
  if (wantsPreferences) CreatePrefsView("");
}

void ProductsAppBLManager::getAllLocalizedStrings(const std::string& dictionaryPath) {
  for (const auto& [literal, text] :
       startupRequest(dictionaryPath).ask(*this, AppsPanelUIStrings::batchedLiterals())) {
    localizedStringsCache[literal] = text;
  }
}

// The cache is searched by the literal alone; `dictionaryPath` matters only on a miss. A text
// fetched on a miss isn't added to the cache, so the next call for it asks again.
std::string ProductsAppBLManager::getLocalizedString(const std::string& literal,
                                                     const std::string& dictionaryPath) {
  const auto found = localizedStringsCache.find(literal);
  if (found != localizedStringsCache.end()) return found->second;
  return startupRequest(dictionaryPath).ask(*this, literal);
}

// Unlike the overload with a path, this one doesn't look into `localizedStringsCache`.
std::string ProductsAppBLManager::getLocalizedString(const std::string& key) {
  return mLocalizationManager.LocalizeString(key);
}

std::string ProductsAppBLManager::getLocaleForApplet() {
  PANEL_LOG(Trace, kComponent, "Inside getLocaleForApplet");
  MessageObject question;
  question.targetType = "Applet";
  question.targetID = "LocManager_CoreExt";
  question.targetVersion = "1.0";
  question.message = "GetLocaleForApplet";
  question.xmlData = YELMUtils::buildXml("localize", {{"appletID", "AppdAvuve_DE"},
                                                      {"appletVersion", "1.0"},
                                                      {"path", dictionaryPathFor(appletDIR)}});
  const std::string locale = mGateway.sendMessageToHost(question);
  PANEL_LOG(Info, kComponent, "Locale Used for applet: %s", locale.c_str());
  // An empty answer, which the log line above shows as it is, becomes "en_US", so callers never
  // get an empty locale.
  return locale.empty() ? "en_US" : locale;
}

bool ProductsAppBLManager::initPrefsLocalization() {
  constexpr struct {
    const char* literal;
    // A pointer to a member lets one loop fill different fields. The row "applanguageMac=App
    // Language", for example, has its text written to `appLanguageText`.
    std::string AppsPreferencesData::*text;
  } kCaptions[] = {
      {"$$$/VORQ/AppsPanel/Settings=Settings", &AppsPreferencesData::settingsText},
      {"applanguageMac=App Language", &AppsPreferencesData::appLanguageText},
      {"installLocationMac=Install Location", &AppsPreferencesData::installLocationText},
      {"$$$/VORQ/AppsPanel/Choose=Choose...", &AppsPreferencesData::chooseText},
      {"$$$/VORQ/AppsPanel/ShowHideNotifications=Notifications",
       &AppsPreferencesData::notificationsText},
      {"$$$/VORQ/AppsPanel/SelectAll=Select All", &AppsPreferencesData::selectAllText},
      {"$$$/VORQ/AppsPanel/TimelineEvents=Show in Home Feed",
       &AppsPreferencesData::timelineEventsText},
      {"OSNotificationsMac=OS Notifications", &AppsPreferencesData::osNotificationsText},
      {"KeepLatestVersionsMac", &AppsPreferencesData::keepLatestVersionsText},
      {"KeepLatestVersionsDescriptionMac", &AppsPreferencesData::keepLatestVersionsDescriptionText},
      {"AppHasBeenUpdated=Enable notifications for", &AppsPreferencesData::appHasBeenUpdatedText},
      {"AppUpdateAvailableMac=App update is available",
       &AppsPreferencesData::appUpdateAvailableText},
      {"AppInstalledMac=App installed", &AppsPreferencesData::appInstalledText},
      {"NewAppAvailable=New app available", &AppsPreferencesData::newAppAvailableText},
  };
  for (const auto& [literal, text] : kCaptions) {
    // Fetched before the lock is taken, since the lookup may ask the host and `preferencesMutex`
    // mustn't be held meanwhile. The lock then covers just the move, and is released between
    // captions, so a reader may see some captions set and others not yet.
    std::string caption = getLocalizedString(literal);
    const std::lock_guard lock(preferencesMutex);
    mPreferencesData.*text = std::move(caption);
  }
  return true;
}

// Needs `mUIStrings` to be filled, which initLocalization() does before it greets the views.
void ProductsAppBLManager::sendTexts() {
  const std::string texts = initUI();
  PANEL_LOG(Info, kComponent, "Sending Init message to UI");
  sendSyncMessageToApplet("AppsPanel_UI", "1.0", "INIT", texts);
}

std::string ProductsAppBLManager::initUI() const {
  PANEL_LOG(Info, kComponent, "Sending INIT message to UI");
  return mUIStrings.initPayload();
}

}  // namespace velto::ProductsPanel
