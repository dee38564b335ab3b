#pragma once

#include <string>

#include "global/Preferences.h"

namespace velto::ProductsPanel {

struct PrefsManagerClientInfo;

// The user's preferences in the host's store.
namespace QZMGlobalCommonUtils {

inline constexpr char APPS_PANEL_PREF[] = "Apps_Panel_Pref";
inline constexpr char TRAY_NOTIFICATIONS[] = "apps.general.showTrayNotifications";
inline constexpr char TIMELINE_NOTIFICATIONS[] = "apps.general.showTimelineNotifications";
// What getUserPreferences() answers, to the letter, for a user who has none.
inline constexpr char NO_PREFERENCES[] = "<qzmPreferences/>";

void populatePrefsManagerClientInfo(PrefsManagerClientInfo* info);
// Empty when the store doesn't answer.
std::string getUserPreferences(const std::string& key);
// That of the system, as far as products are installed in it.
void setDefaultLanguage(AppsProductSessionPreferences& preferences);
// Takes over what the store didn't tell when the preferences were loaded, or the defaults for a
// user who has none there, or damaged ones, but for values that were changed since. So call it
// before a choice of the user's that may be the default. While the store still doesn't tell,
// `isLoaded` stays false, and nothing can be saved.
void completeUserPreferences(GlobalPreference* global, AppsProductSessionPreferences* product,
                             const std::string& key);
// Completes them first: nothing is written over preferences that were never read. False when they
// could not be saved.
[[nodiscard]] bool saveUserPreferences(GlobalPreference* global,
                                       AppsProductSessionPreferences* product,
                                       const std::string& key);
[[nodiscard]] bool saveNotificationsPref(const std::string& key, const std::string& value);
bool getNotificationsPref(const std::string& key, std::string& value);
[[nodiscard]] bool saveOldVersionPref(
    AppsProductSessionPreferences::OldVersionPreferenceEnum choice);
void setPreferenceEnableState(bool enabled);

}  // namespace QZMGlobalCommonUtils

// Saves those of the global session. What the store refuses counts until the user signs out, and
// the next save has it.
bool saveChoices();
// Tells the user how it went, after each save of his choices: a success ends the error of the one
// before. So does a new list, which has to come first.
void reportSave(bool isSaved);
// Does both.
bool savePreferences();
// Shows that error, and again after each updates run until the user answers or a save succeeds: the
// run's list takes its place. No run is to blame for it, so none is stopped.
void reportUnsavedPreferences();

}  // namespace velto::ProductsPanel
