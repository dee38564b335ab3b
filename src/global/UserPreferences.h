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

// Fills `info` for requests to the preference store about the panel's own preferences.
void populatePrefsManagerClientInfo(PrefsManagerClientInfo* info);
// Returns what the preference store has for the user under this key, such as `APPS_PANEL_PREF`: the
// panel's preferences as an XML document. `NO_PREFERENCES` when he has none, empty when the store
// doesn't answer.
std::string getUserPreferences(const std::string& key);
// Sets the install language to the one that the operating system prefers among those that products
// can be installed in. Does nothing if the user has chosen one himself.
void setDefaultLanguage(AppsProductSessionPreferences& preferences);
// Asks the preference store for the user's preferences if it hasn't told them yet, and replaces
// each setting that still has its default by the stored one. `key` says where the store has them,
// such as `APPS_PANEL_PREF`. A user who has none there, or damaged ones, gets the defaults.
//
// Call it before you set something that the user has chosen: his choice may be the default, and
// would be overwritten later. If the store still doesn't answer, `isLoaded` stays false, and
// nothing can be saved.
void completeUserPreferences(GlobalPreference* global, AppsProductSessionPreferences* product,
                             const std::string& key);
// Saves the preferences under this key, such as `APPS_PANEL_PREF`. Calls completeUserPreferences()
// first, so that nothing is written over preferences that were never read. False when they couldn't
// be saved.
[[nodiscard]] bool saveUserPreferences(GlobalPreference* global,
                                       AppsProductSessionPreferences* product,
                                       const std::string& key);
// Saves one setting for notifications, "1" or "0". `key` is `TRAY_NOTIFICATIONS` or
// `TIMELINE_NOTIFICATIONS`. False when it couldn't be saved.
[[nodiscard]] bool saveNotificationsPref(const std::string& key, const std::string& value);
// Reads one setting for notifications. `key` is `TRAY_NOTIFICATIONS` or `TIMELINE_NOTIFICATIONS`.
// `value` becomes "1" if the store has none, and empty if it doesn't answer. Always true.
bool getNotificationsPref(const std::string& key, std::string& value);
// Sets and saves what the user wants done with older versions. False when it couldn't be saved.
[[nodiscard]] bool saveOldVersionPref(
    AppsProductSessionPreferences::OldVersionPreferenceEnum choice);
// Allows the user to change something in the preferences tab, or forbids it.
void setPreferenceEnableState(bool enabled);

}  // namespace QZMGlobalCommonUtils

// Saves the user's choices in `GlobalSessionProxy`. False when that fails. Then they still count
// until he signs out, and the next save tries again.
bool saveChoices();
// Tells the user whether his choices were saved. After a failure this shows an error; after a
// success it takes away the error of an earlier failure. A new product list hides the error, too,
// so send that first.
void reportSave(bool isSaved);
// Saves the user's choices in `GlobalSessionProxy`, and shows him an error if that fails. Returns
// whether they were saved.
bool savePreferences();
// Shows the error that the user's preferences couldn't be saved. The list of the next run hides it,
// so it is shown again afterwards, until the user answers or a save succeeds. Unlike the other
// errors for the whole panel it doesn't stop a run.
void reportUnsavedPreferences();

}  // namespace velto::ProductsPanel
