// The texts that the manager asks for while it starts, and the payload of "INIT" that they go into.

#include <utility>

#include "core/manager/BLManager.h"
#include "localisation/LocalizationRequest.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {
namespace {

LocalizationRequest startupRequest(const std::string& dictionaryPath) {
  return {"AppdAvuve_DE", "1.0", dictionaryPath};
}

}  // namespace

void ProductsAppBLManager::initLocalization() {
  std::string dictionaryPath = appletDIR;
  YELMUtils::FileUtils::GetParentDirectory(dictionaryPath);
  dictionaryPath += "/resource/Dictionary";
  getAllLocalizedStrings(dictionaryPath);
  mUIStrings.fill(
      [&](const std::string& literal) { return getLocalizedString(literal, dictionaryPath); });
}

void ProductsAppBLManager::getAllLocalizedStrings(const std::string& dictionaryPath) {
  for (const auto& [literal, text] :
       startupRequest(dictionaryPath).ask(*this, AppsPanelUIStrings::batchedLiterals())) {
    localizedStringsCache[literal] = text;
  }
}

std::string ProductsAppBLManager::getLocalizedString(const std::string& literal,
                                                     const std::string& dictionaryPath) {
  const auto found = localizedStringsCache.find(literal);
  if (found != localizedStringsCache.end()) return found->second;
  return startupRequest(dictionaryPath).ask(*this, literal);
}

std::string ProductsAppBLManager::getLocalizedString(const std::string& key) {
  return mLocalizationManager.LocalizeString(key);
}

bool ProductsAppBLManager::initPrefsLocalization() {
  constexpr struct {
    const char* literal;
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
    std::string caption = getLocalizedString(literal);
    const std::lock_guard lock(preferencesMutex);
    mPreferencesData.*text = std::move(caption);
  }
  return true;
}

std::string ProductsAppBLManager::initUI() const {
  PANEL_LOG(Info, "APPS_PANEL", "Sending INIT message to UI");
  return mUIStrings.initPayload();
}

}  // namespace velto::ProductsPanel
