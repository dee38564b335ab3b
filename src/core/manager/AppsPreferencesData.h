#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

// What the panel's preferences tab shows.
struct AppsPreferencesData {
  // Whether notifications are shown, one answer for each place where they can appear.
  struct NotificationSetting {
    bool showOnTimeLine = false;      // whether notifications are shown in the client's home feed
    bool showOSNotification = false;  // whether notifications are shown on the desktop
  };
  // The lowest two bits of `prefFlags`. They say which of two things has happened last: the
  // settings were read (LOADED), or a folder that the user has chosen was checked (FOLDER_CHECKED).
  // 0 before either. Nobody reads these bits.
  static constexpr std::uint32_t STATE_MASK = 3;
  // `prefFlags & STATE_MASK` has this value after the user's settings were read.
  static constexpr std::uint32_t LOADED = 1;
  // `prefFlags & STATE_MASK` has this value after the interface layer has checked the folder that
  // the user has chosen. Whether products can be installed there is in `browseErrorCode`.
  static constexpr std::uint32_t FOLDER_CHECKED = 2;
  // A bit of `prefFlags`: the user may change the settings in the tab.
  static constexpr std::uint32_t ENABLED = 4;

  // Stores `state` in the lowest two bits of `prefFlags`. Nobody reads these bits. `state` is
  // LOADED after the user's settings were read, and FOLDER_CHECKED after the interface layer has
  // checked the folder that the user has chosen for installs. Leaves the bit ENABLED as it is.
  void setState(std::uint32_t state) { prefFlags = (prefFlags & ~STATE_MASK) | state; }

  // Has the bit ENABLED when the user may change the settings in the tab. Nobody reads the other
  // bits: see STATE_MASK.
  std::uint32_t prefFlags = 0;
  // Each entry says whether notifications are shown on the desktop, and whether in the client's
  // home feed. Only the first entry is used: it is for all notifications of the panel.
  std::array<NotificationSetting, 4> notificationSettings;
  std::vector<std::string> availableLanguages;
  // The place of the selected language in `availableLanguages`. -1 when it isn't among them.
  int selectedLanguageIndex = 0;
  // The folder to install products into, as the tab shows it. Don't save this text: it isn't always
  // a path, but may be "Default location...".
  std::string installLocation;
  // Whether the user has chosen that installs remove older versions. This is only stored: installs
  // don't follow it, and the tab doesn't show it.
  bool removeOldVersions = false;
  // The interface layer's answer for the folder that the user has chosen last: "0" when products
  // can be installed there, otherwise the number of the reason. This is only stored: the tab
  // doesn't get it, and an alert tells the user.
  std::string browseErrorCode;
  // Why the user can't use the folder that he has chosen last. Empty when he can. The panel only
  // stores this, and never reads it: an alert tells the user.
  std::string browseErrorText;
  // The languages in `availableLanguages` as the user reads them, in the same order.
  std::vector<std::string> languageDisplayNames;

  // Captions. They stay empty, since the panel doesn't call initPrefsLocalization(). The tab gets
  // its captions from `AppsPanelUIStrings`.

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
