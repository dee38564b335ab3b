/*
 * Moves the user's choices between the session's two preference objects and the preference store,
 * where they are one XML entry. Saving passes through completeUserPreferences first, and
 * `isLoaded` then decides whether writing is allowed, so an entry that couldn't be read isn't
 * overwritten. Settings for notifications take a shorter way: they are single values under another
 * application id, without the session's objects. The functions at the end add the outcome for the
 * user, and keep in the session whether an error is still to be cleared.
 */
#include "global/UserPreferences.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/PrefsManagerWrapper.h"
#include "ui/ErrorKinds.h"
#include "ui/ErrorUtilsClass.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "QZMGlobalCommonUtils";

// The names under which the preference store keeps the panel's preferences, and those for
// notifications.
constexpr char kPanel[] = "com.velto.vorq.apps";
constexpr char kNotifications[] = "com.velto.dxv.notifications";

PrefsManagerWrapper storeOf(const char* appId) {
  PrefsManagerClientInfo client;
  QZMGlobalCommonUtils::populatePrefsManagerClientInfo(&client);
  // Has to follow the call above, which fills in the panel's id. Without this line, the settings
  // for notifications would go into the panel's own entries.
  client.appId = appId;
  return {GetMessageManager()->getExternalGateway(), client};
}

std::string load(const char* appId, const std::string& key, const char* standard) {
  std::string value;
  storeOf(appId).getValue(key, standard, value);
  return value;
}

// Whether the text is a document of the panel that was cut off or damaged, and not an error message
// of the preference store.
bool isDamaged(const std::string& saved) {
  constexpr std::string_view kRoot = "<qzmPreferences";
  // Skips an XML declaration by looking for the next "<" after it. If there is none, `root` is
  // npos, the next line cuts it to the text's length, and `begin` is empty. That counts as a
  // beginning of the root, so a text cut off within its declaration is damaged, too.
  const std::size_t root = saved.starts_with("<?") ? saved.find('<', 1) : 0;
  const std::string begin = saved.substr(std::min(root, saved.size()), kRoot.size());
  // Asks whether the root's name starts with the text, not the reverse, so that a short rest such
  // as "<qzmPre" is recognised. A text beginning with "<error" doesn't match. An empty text is no
  // damage: the store didn't answer, and its entry may be intact.
  return !saved.empty() && kRoot.starts_with(begin) &&
         !YELMUtils::XMLParser().initWithXMLString(saved);
}

bool save(const char* appId, const std::string& key, const std::string& value) {
  if (!storeOf(appId).setValue(key, value, true)) return false;
  PANEL_LOG(Detail, kComponent, "Preference saved.");
  return true;
}

}  // namespace

// Assigns the whole structure, so nothing that the caller had set in it before remains. Change
// single fields afterwards, as storeOf does.
void QZMGlobalCommonUtils::populatePrefsManagerClientInfo(PrefsManagerClientInfo* info) {
  *info = {.callerAppletId = "AppdAvuve_DE",
           .callerAppletVersion = "1.0",
           .callerInstanceId = GetMessageManager()->appletInstanceID,
           .prefsAppletId = "K7Prefs_CoreExt",
           .prefsAppletVersion = "1.0",
           .appId = kPanel};
}

std::string QZMGlobalCommonUtils::getUserPreferences(const std::string& key) {
  // The standard value is what completeUserPreferences compares with, so a user without an entry
  // can be told from a store that gave no answer.
  return load(kPanel, key, NO_PREFERENCES);
}

void QZMGlobalCommonUtils::setDefaultLanguage(AppsProductSessionPreferences& preferences) {
  constexpr char kLoading[] = "LoadPreferences";
  const auto* data = findProxy<GlobalDataProxy>();
  std::string language = "en_US";
  // The first language of the list wins: with "de_DE" before "fr_FR", the default is "de_DE".
  if (data != nullptr && !data->installLanguages.empty()) {
    language = data->installLanguages.front();
    PANEL_LOG(Info, kLoading,
              "User doesn't have any preferences. So, setting the default preferences for the "
              "current logged in user - (%s)",
              language.c_str());
  } else {
    PANEL_LOG(Info, kLoading,
              "User doesn't have any preferences and there is no best install language available "
              "to be set for this OS. So setting en_US as the default install language");
  }
  preferences.setDefaultLanguage(language);
}

void QZMGlobalCommonUtils::completeUserPreferences(GlobalPreference* global,
                                                   AppsProductSessionPreferences* product,
                                                   const std::string& key) {
  if (product->isLoaded) return;
  const std::string saved = getUserPreferences(key);
  // Reads into temporary objects, so that a document of which just one half can be read changes
  // neither `global` nor `product`.
  GlobalPreference savedGlobal;
  AppsProductSessionPreferences savedProduct;
  // A damaged document is treated like none: the defaults count as loaded, and the next save
  // replaces it. Any other text that can't be read takes the branch below.
  if (saved == NO_PREFERENCES || isDamaged(saved)) {
    savedGlobal.setDefaults();
    setDefaultLanguage(savedProduct);
  } else if (!savedGlobal.deserializePrefFromString(saved) ||
             !savedProduct.deserializePrefFromString(saved)) {
    PANEL_LOG(Error, kComponent, "The stored preferences can't be read, so nothing replaces them");
    // The panel still gets a language to work with. `isLoaded` stays false, so a later call asks
    // the store again.
    setDefaultLanguage(*product);
    return;
  }
  global->completeFrom(savedGlobal);
  product->completeFrom(savedProduct);
  product->isLoaded = true;
}

bool QZMGlobalCommonUtils::saveUserPreferences(GlobalPreference* global,
                                               AppsProductSessionPreferences* product,
                                               const std::string& key) {
  completeUserPreferences(global, product, key);
  if (!product->isLoaded) return false;
  // The text for "no preferences" is also the empty root element. The two parts are put into it,
  // and a part that can't be serialized is left out.
  YELMUtils::XmlBuilder preferences(NO_PREFERENCES);
  std::string part;
  if (global->serializePrefIntoXml(part)) preferences.addDocument(part);
  if (product->serializePrefIntoXml(part)) preferences.addDocument(part);
  return save(kPanel, key, preferences.text());
}

bool QZMGlobalCommonUtils::saveNotificationsPref(const std::string& key, const std::string& value) {
  return save(kNotifications, key, value);
}

bool QZMGlobalCommonUtils::getNotificationsPref(const std::string& key, std::string& value) {
  // "1" means on for isSwitchedOn, so a notification that the user has never set is switched on.
  value = load(kNotifications, key, "1");
  return true;
}

bool QZMGlobalCommonUtils::saveOldVersionPref(
    AppsProductSessionPreferences::OldVersionPreferenceEnum choice) {
  auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return false;
  GlobalPreference* global = &session->globalPreference;
  AppsProductSessionPreferences* product = &session->productSessionPreferences;
  // Loads before the choice is set. In the other order, the stored choice might replace the new
  // one when saveChoices loads the preferences.
  completeUserPreferences(global, product, APPS_PANEL_PREF);
  product->oldVersionPreference = choice;
  return saveChoices();
}

void QZMGlobalCommonUtils::setPreferenceEnableState(bool enabled) {
  managerServices().updatePreferenceEnable(enabled);
}

bool isSwitchedOn(const std::string& setting) {
  // Compares exactly, so "0", "TRUE" and an empty text all mean off.
  return setting == "1" || setting == "true";
}

bool saveChoices() {
  auto* session = findProxy<GlobalSessionProxy>();
  // The flag is set anew by each save, so a success clears an earlier refusal. The session has to
  // exist by now.
  session->hasStoreRefused = !QZMGlobalCommonUtils::saveUserPreferences(
      &session->globalPreference, &session->productSessionPreferences,
      QZMGlobalCommonUtils::APPS_PANEL_PREF);
  return !session->hasStoreRefused;
}

bool savePreferences() {
  const bool isSaved = saveChoices();
  reportSave(isSaved);
  return isSaved;
}

void reportSave(bool isSaved) {
  if (!isSaved) return reportUnsavedPreferences();
  // Reads the flag and clears it in one step. After a failure, the first successful save refreshes
  // the list, and a second one returns here.
  if (!std::exchange(findProxy<GlobalSessionProxy>()->hasUnsavedPreferences, false)) return;
  // The list replaces the error.
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
}

void reportUnsavedPreferences() {
  // This flag lets reportSave know later that there is an error to remove.
  findProxy<GlobalSessionProxy>()->hasUnsavedPreferences = true;
  GenericFatalErrorVo error;
  error.initGenericFatalError("", "GlobalErrorType");
  ErrorUtilsClass::showGlobalError(&error);
}

}  // namespace velto::ProductsPanel
