#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

// What the panel's preferences tab shows.
struct AppsPreferencesData {
  // Where the panel's notifications are shown to the user.
  struct NotificationSetting {
    bool showOnTimeLine = false;      // whether they are shown in the client's home feed
    bool showOSNotification = false;  // whether they are shown on the desktop
  };
  // The bits of `prefFlags` that hold its state: LOADED, FOLDER_CHECKED or none.
  static constexpr std::uint32_t STATE_MASK = 3;
  // The state in `prefFlags` after the preferences were read.
  static constexpr std::uint32_t LOADED = 1;
  // The state in `prefFlags` after a folder that the user has chosen was checked.
  static constexpr std::uint32_t FOLDER_CHECKED = 2;
  // The bit of `prefFlags` that says that the user may change the settings in the tab.
  static constexpr std::uint32_t ENABLED = 4;

  // Sets the state in `prefFlags`, and leaves ENABLED as it is.
  void setState(std::uint32_t state) { prefFlags = (prefFlags & ~STATE_MASK) | state; }

  // Whether the settings were read (see STATE_MASK), and whether the user may change them (see
  // ENABLED).
  std::uint32_t prefFlags = 0;
  // Where the panel's notifications are shown. The preferences tab offers only the first entry.
  std::array<NotificationSetting, 4> notificationSettings;
  std::vector<std::string> availableLanguages;
  // The place of the selected language in `availableLanguages`. -1 when it isn't among them.
  int selectedLanguageIndex = 0;
  // The folder to install products into, as the tab shows it. Don't save this text: it isn't always
  // a path, but may be "Default location...".
  std::string installLocation;
  // Whether an install removes the older versions of its product.
  bool removeOldVersions = false;
  // The interface layer's answer for the folder that the user has chosen last: "0" when products
  // can be installed there, otherwise the number of the reason.
  std::string browseErrorCode;
  // The text that tells the user why he can't use the folder that he has chosen last. Empty when he
  // can.
  std::string browseErrorText;
  // The languages in `availableLanguages` as the user reads them, in the same order.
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
