#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

// What the panel's preferences tab shows.
struct AppsPreferencesData {
  struct NotificationSetting {
    bool showOnTimeLine = false;
    bool showOSNotification = false;
  };
  // The bits of `prefFlags` that hold its state: LOADED, FOLDER_CHECKED or none.
  static constexpr std::uint32_t STATE_MASK = 3;
  // The state in `prefFlags` after the preferences were read.
  static constexpr std::uint32_t LOADED = 1;
  // The state in `prefFlags` after a folder that the user has chosen was checked.
  static constexpr std::uint32_t FOLDER_CHECKED = 2;
  // The bit of `prefFlags` that lets the user change something in the tab.
  static constexpr std::uint32_t ENABLED = 4;

  // Sets the state in `prefFlags`, and leaves ENABLED as it is.
  void setState(std::uint32_t state) { prefFlags = (prefFlags & ~STATE_MASK) | state; }

  std::uint32_t prefFlags = 0;
  std::array<NotificationSetting, 4> notificationSettings;
  std::vector<std::string> availableLanguages;
  // The place of the selected language in `availableLanguages`, -1 when it isn't offered.
  int selectedLanguageIndex = 0;
  // The folder to install into, as the tab shows it. Don't save it: it may be a text, such as
  // "Default location...".
  std::string installLocation;
  bool removeOldVersions = false;
  // What the interface layer says to the folder that the user has chosen last: "0" when it can be
  // used.
  std::string browseErrorCode;
  std::string browseErrorText;
  // The names of `availableLanguages`, in the same order.
  std::vector<std::string> languageDisplayNames;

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
