/*
 * Fills the preferences that `GlobalSessionProxy` holds for the whole panel. One command takes the
 * proxy name and password from the interface layer. The other takes the remaining settings from
 * the preference store, and either replaces what the panel has or only completes it. Neither
 * stores anything when there is no session proxy.
 */
#include "global/LoadPreferencesCommands.h"

#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserPreferences.h"
#include "sessions/SessionRegistries.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

void loadPreferences(GlobalPreference& global, AppsProductSessionPreferences& product) {
  const bool isKnown = product.isLoaded;
  // On the first load the defaults go in before the store is asked, so they stand if its answer is
  // missing or unreadable. Later loads skip this, which keeps the values loaded before.
  if (!isKnown) global.setDefaults();
  const std::string saved =
      QZMGlobalCommonUtils::getUserPreferences(QZMGlobalCommonUtils::APPS_PANEL_PREF);
  const bool isNewUser = saved == QZMGlobalCommonUtils::NO_PREFERENCES;
  // Both calls read the same text and check it for the same root element, so an unreadable
  // document changes neither object.
  const bool isRead = !isNewUser && global.deserializePrefFromString(saved) &&
                      product.deserializePrefFromString(saved);
  if (!isRead && !isNewUser) {
    PANEL_LOG(Warning, "LoadPreferences", "The preferences can't be read");
  }
  // Covers a new user as well as an unreadable answer, but only on the first load. Later the panel
  // keeps the language that it has.
  if (!isRead && !isKnown) QZMGlobalCommonUtils::setDefaultLanguage(product);
  // Stays false only if the first load meets an unreadable answer. If `isKnown` is true, the same
  // answer leaves it true.
  product.isLoaded = isKnown || isRead || isNewUser;
  if (!isNewUser || isProductInstallMode() || isUserLeaving()) return;
  // Only defaults are saved here. So a success must not end the error about choices of the user
  // that couldn't be saved.
  const bool isSaved = QZMGlobalCommonUtils::saveUserPreferences(
      &global, &product, QZMGlobalCommonUtils::APPS_PANEL_PREF);
  if (!isSaved) reportUnsavedPreferences();
}

// Leaves the setting as it is when the preference store doesn't answer.
void loadSwitch(const char* key, YELMUtils::SharedText& setting) {
  std::string value;
  QZMGlobalCommonUtils::getNotificationsPref(key, value);
  if (!value.empty()) setting.set(value);
}

}  // namespace

ReadGlobalPrefCommand::ReadGlobalPrefCommand() {
  on(notifications::ReadGlobalPrefCommand::READ_GLOBAL_PREF_COMMAND, &ReadGlobalPrefCommand::run);
}

void ReadGlobalPrefCommand::run() {
  JobReply reply(interfaceLayer().sendMessageSync("readGlobalQZMPref", "<dlmargs></dlmargs>"));
  auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return;
  GlobalPreference& global = session->globalPreference;
  for (const auto& [query, text] : {std::pair{"/output/proxyUserName", &global.proxyUserName},
                                    std::pair{"/output/proxyPassword", &global.proxyPassword}}) {
    if (reply.has(query)) text->set(reply.value(query));
  }
}

LoadPreferencesForCurrentUserCommand::LoadPreferencesForCurrentUserCommand() {
  on(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT,
     &LoadPreferencesForCurrentUserCommand::run);
}

void LoadPreferencesForCurrentUserCommand::run() {
  auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return;
  GlobalPreference& global = session->globalPreference;
  AppsProductSessionPreferences& product = session->productSessionPreferences;
  // Here the panel may hold newer choices than the store, so the stored ones must not simply
  // replace them.
  if (session->isUpdatesRun() || session->hasStoreRefused) {
    QZMGlobalCommonUtils::completeUserPreferences(&global, &product,
                                                  QZMGlobalCommonUtils::APPS_PANEL_PREF);
  } else {
    loadPreferences(global, product);
  }
  // Has to follow loadPreferences(), which on a first load sets both switches to "1". They have
  // keys of their own, so they are read in either case.
  loadSwitch(QZMGlobalCommonUtils::TRAY_NOTIFICATIONS, global.showTrayNotifications);
  loadSwitch(QZMGlobalCommonUtils::TIMELINE_NOTIFICATIONS, global.showTimelineNotifications);
  product.isLoadTried = true;
}

}  // namespace velto::ProductsPanel
