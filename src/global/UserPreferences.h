#pragma once

#include <string>

#include "global/Preferences.h"

namespace velto::ProductsPanel {

struct PrefsManagerClientInfo;

// In this header: functions for the user's preferences in the client's preference store.
namespace QZMGlobalCommonUtils {

// Keys in the preference store.

inline constexpr char APPS_PANEL_PREF[] = "Apps_Panel_Pref";
inline constexpr char TRAY_NOTIFICATIONS[] = "apps.general.showTrayNotifications";
inline constexpr char TIMELINE_NOTIFICATIONS[] = "apps.general.showTimelineNotifications";
// What getUserPreferences() returns, character for character, for a user who has no preferences.
inline constexpr char NO_PREFERENCES[] = "<qzmPreferences/>";

// Fills `info` with the ids of the panel and of the preference store, for requests about the
// signed-in user's preferences for the panel.
void populatePrefsManagerClientInfo(PrefsManagerClientInfo* info);
// Returns what the preference store has for the user under this key, such as `APPS_PANEL_PREF`: the
// panel's preferences as an XML document. `NO_PREFERENCES` when he has none, empty when the store
// doesn't answer.
std::string getUserPreferences(const std::string& key);
// Sets the install language to the default: the one that the operating system prefers among those
// in which products can be installed, or "en_US" if there are none. Keeps a language that the user
// has chosen since he signed in. Call this only if no preferences were loaded for him, since it
// replaces the language in them.
void setDefaultLanguage(AppsProductSessionPreferences& preferences);
// Loads the user's preferences from the preference store into `global` and `product`, unless they
// are loaded already. Neither may be null. `key` says where the store has them, such as
// `APPS_PANEL_PREF`. A user who has none there gets the defaults. If the store doesn't answer,
// `product->isLoaded` stays false, and nothing can be saved.
//
// Call this before you change one of the user's settings. If you change it first, the stored value
// may replace yours.
void completeUserPreferences(GlobalPreference* global, AppsProductSessionPreferences* product,
                             const std::string& key);
// Saves `global` and `product` together, as one entry of the preference store. Neither may be null.
// `key` names the entry, such as `APPS_PANEL_PREF`. First calls completeUserPreferences(), so that
// nothing is written over preferences that were never read. Returns false when they couldn't be
// saved.
[[nodiscard]] bool saveUserPreferences(GlobalPreference* global,
                                       AppsProductSessionPreferences* product,
                                       const std::string& key);
// Writes a setting for notifications to the preference store, as the preferences tab has said it.
// Doesn't change it in `GlobalPreference`. `key` is `TRAY_NOTIFICATIONS` or
// `TIMELINE_NOTIFICATIONS`. Returns false when it couldn't be saved.
[[nodiscard]] bool saveNotificationsPref(const std::string& key, const std::string& value);
// Reads one setting for notifications. `key` is `TRAY_NOTIFICATIONS` or `TIMELINE_NOTIFICATIONS`.
// `value` becomes "1" if the store has none, and empty if it doesn't answer. Always returns true.
bool getNotificationsPref(const std::string& key, std::string& value);
// Sets what the user wants done with older versions, and saves it. Returns false when it couldn't
// be saved, but shows no error: `reportSave` does.
[[nodiscard]] bool saveOldVersionPref(
    AppsProductSessionPreferences::OldVersionPreferenceEnum choice);
// Enables the preferences tab, or disables it, so that the user can't change anything there. A
// reset of all data disables it until the products are loaded again.
void setPreferenceEnableState(bool enabled);

}  // namespace QZMGlobalCommonUtils

// Whether a setting for notifications is on. The preferences tab says "1" or "true" for that.
bool isSwitchedOn(const std::string& setting);
// Writes the user's choices (`UserChoices`) to the preference store. Returns false when that fails:
// the choices still count until he signs out, and the next save tries again.
bool saveChoices();
// Called after a save of the user's choices. If it has failed, shows him an error. If it has
// succeeded, removes the error of an earlier failure. A new product list hides the error, too, so
// send that first.
void reportSave(bool isSaved);
// Writes the user's choices (`UserChoices`) to the preference store, and shows him an error if that
// fails. Returns whether they were saved.
bool savePreferences();
// Tells the user that his preferences couldn't be saved. This error doesn't stop a run. The panel
// shows it again after each run, until the user answers it, a save succeeds, or all data is reset.
void reportUnsavedPreferences();

}  // namespace velto::ProductsPanel
