#pragma once

#include <string>

#include "global/Preferences.h"

namespace velto::ProductsPanel {

struct PrefsManagerClientInfo;

// Functions for the user's preferences in the client's preference store.
namespace QZMGlobalCommonUtils {

// Keys in the preference store.

inline constexpr char APPS_PANEL_PREF[] = "Apps_Panel_Pref";
inline constexpr char TRAY_NOTIFICATIONS[] = "apps.general.showTrayNotifications";
inline constexpr char TIMELINE_NOTIFICATIONS[] = "apps.general.showTimelineNotifications";
// What getUserPreferences() returns, character for character, for a user who has no preferences.
inline constexpr char NO_PREFERENCES[] = "<qzmPreferences/>";

// Fills in that the panel asks, and that it asks for its own preferences.
void populatePrefsManagerClientInfo(PrefsManagerClientInfo* info);
// Returns the user's preferences for the panel as the store has them. Empty when it doesn't answer.
std::string getUserPreferences(const std::string& key);
// Sets the install language to the first one in the operating system's order of preference, unless
// the user has chosen one himself.
void setDefaultLanguage(AppsProductSessionPreferences& preferences);
// Asks the preference store again if it hasn't told the user's preferences yet. Takes the stored
// value of each setting that still has its default here. A user who has none there, or damaged
// ones, gets the defaults.
//
// Call it before you set something that the user has chosen: his choice may be the default, and
// would be overwritten later. If the store still doesn't answer, `isLoaded` stays false, and
// nothing can be saved.
void completeUserPreferences(GlobalPreference* global, AppsProductSessionPreferences* product,
                             const std::string& key);
// Saves the preferences. Calls completeUserPreferences() first, so that nothing is written over
// preferences that were never read. False when they couldn't be saved.
[[nodiscard]] bool saveUserPreferences(GlobalPreference* global,
                                       AppsProductSessionPreferences* product,
                                       const std::string& key);
// Saves one setting for notifications.
[[nodiscard]] bool saveNotificationsPref(const std::string& key, const std::string& value);
// Reads one setting for notifications: "1" if the store has none, empty if it doesn't answer.
// Always true.
bool getNotificationsPref(const std::string& key, std::string& value);
// Takes over and saves what the user wants done with older versions.
[[nodiscard]] bool saveOldVersionPref(
    AppsProductSessionPreferences::OldVersionPreferenceEnum choice);
// Allows the user to change something in the preferences tab, or forbids it.
void setPreferenceEnableState(bool enabled);

}  // namespace QZMGlobalCommonUtils

// Saves the choices in `GlobalSessionProxy`. False when the preference store refuses. Then they
// count until the user signs out, and the next save tries again.
bool saveChoices();
// Tells the user whether his choices were saved. After a failure it shows an error; after a success
// it takes the error of an earlier failure away. A new product list hides the error, too, so send
// that first.
void reportSave(bool isSaved);
// Saves the choices in `GlobalSessionProxy`, and tells the user if that fails. Does what
// saveChoices() and reportSave() do.
bool savePreferences();
// Shows the error that the user's preferences couldn't be saved. Since the list of each run hides
// the error, it is shown again afterwards, until the user answers or a save succeeds. Unlike the
// other errors for the whole panel it doesn't stop a run.
void reportUnsavedPreferences();

}  // namespace velto::ProductsPanel
