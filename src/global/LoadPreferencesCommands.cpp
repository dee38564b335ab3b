#include "global/LoadPreferencesCommands.h"

#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserPreferences.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "LoadPreferences";

void setDefaultPreferences(GlobalSessionProxy& session) {
  session.globalPreference.setDefaults();
  const auto* data = findProxy<GlobalDataProxy>();
  std::string language = "en_US";
  if (data != nullptr && !data->installLanguages.empty()) {
    language = data->installLanguages.front();
    PANEL_LOG(Info, kComponent,
              "User doesn't have any preferences. So, setting the default preferences for the "
              "current logged in user - (%s)",
              language.c_str());
  } else {
    PANEL_LOG(Info, kComponent,
              "User doesn't have any preferences and there is no best install language available "
              "to be set for this OS. So setting en_US as the default install language");
  }
  session.productSessionPreferences.setDefaultLanguage(language);
}

// False when the defaults of a new user could not be saved.
bool loadPreferences(GlobalSessionProxy& session) {
  GlobalPreference& global = session.globalPreference;
  AppsProductSessionPreferences& product = session.productSessionPreferences;
  const std::string saved =
      QZMGlobalCommonUtils::getUserPreferences(QZMGlobalCommonUtils::APPS_PANEL_PREF);
  const bool isNewUser = saved == QZMGlobalCommonUtils::NO_PREFERENCES;
  const bool isRead = !isNewUser && global.deserializePrefFromString(saved) &&
                      product.deserializePrefFromString(saved);
  if (!isRead && !isNewUser) {
    PANEL_LOG(Warning, kComponent, "The preferences can't be read: the next save asks again");
  }
  if (!isRead) setDefaultPreferences(session);
  product.isLoaded = isRead || isNewUser;

  const bool isToBeSaved = isNewUser && !isProductInstallMode();
  return !isToBeSaved || QZMGlobalCommonUtils::saveUserPreferences(
                             &global, &product, QZMGlobalCommonUtils::APPS_PANEL_PREF);
}

// On, unless the store says otherwise.
void loadSwitch(const char* key, YELMUtils::SharedText& setting) {
  std::string value;
  QZMGlobalCommonUtils::getNotificationsPref(key, value);
  setting.set(value.empty() ? "1" : value);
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
  const bool isDone = loadPreferences(*session);
  GlobalPreference& global = session->globalPreference;
  loadSwitch(QZMGlobalCommonUtils::TRAY_NOTIFICATIONS, global.showTrayNotifications);
  loadSwitch(QZMGlobalCommonUtils::TIMELINE_NOTIFICATIONS, global.showTimelineNotifications);
  if (!isDone) notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION);
}

}  // namespace velto::ProductsPanel
