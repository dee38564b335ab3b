#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

// What the preferences view shows.
struct AppsPreferencesData {
  struct NotificationSetting {
    bool showOnTimeLine = false;
    bool showOSNotification = false;
  };
  // In `prefFlags`.
  static constexpr std::uint32_t STATE_MASK = 3;
  static constexpr std::uint32_t LOADED = 1;
  static constexpr std::uint32_t FOLDER_CHECKED = 2;
  static constexpr std::uint32_t ENABLED = 4;

  void setState(std::uint32_t state) { prefFlags = (prefFlags & ~STATE_MASK) | state; }

  std::uint32_t prefFlags = 0;
  std::array<NotificationSetting, 4> notificationSettings;
  std::vector<std::string> availableLanguages;
  int selectedLanguageIndex = 0;  // -1: the selected language isn't offered
  std::string installLocation;    // for display, never to be saved
  bool removeOldVersions = false;
  std::string browseErrorCode;
  std::string browseErrorText;
  std::vector<std::string> languageDisplayNames;  // beside `availableLanguages`

  // Captions.
  std::string settingsText;
  std::string appLanguageText;
  std::string installLocationText;
  std::string chooseText;
  std::string notificationsText;
  std::string selectAllText;
  std::string timelineEventsText;
  std::string osNotificationsText;
  std::string keepLatestVersionsText;
  std::string keepLatestVersionsDescriptionText;
  std::string appHasBeenUpdatedText;
  std::string appUpdateAvailableText;
  std::string appInstalledText;
  std::string newAppAvailableText;
};

}  // namespace velto::ProductsPanel
