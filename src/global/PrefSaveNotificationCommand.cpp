/*
 * Applies a change from the preferences tab to the panel's preferences, saves it, and refreshes
 * the product list as far as needed. The message is parsed into a node of values, and small
 * helpers each take their own value from it; a value that is absent leaves its setting alone. What
 * the helpers return decides on the kind of refresh.
 */
#include "global/PrefSaveNotificationCommand.h"

#include "clients/Analytics.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/NotificationDataVO.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserPreferences.h"
#include "operations/PanelRefresh.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

namespace {

using YELMUtils::XmlNode;
using Preferences = AppsProductSessionPreferences;

constexpr char kComponent[] = "PrefSaveNotification";

// Ties an element of the message to the setting in memory and to its key in the store. A setting
// added here also has to be loaded in `LoadPreferencesForCurrentUserCommand`, or the next start
// won't know it.
constexpr struct {
  const char* element;
  YELMUtils::SharedText GlobalPreference::*setting;
  const char* key;
} kNotificationSettings[] = {
    {"showOSNotification", &GlobalPreference::showTrayNotifications,
     QZMGlobalCommonUtils::TRAY_NOTIFICATIONS},
    {"showOnTimeLine", &GlobalPreference::showTimelineNotifications,
     QZMGlobalCommonUtils::TIMELINE_NOTIFICATIONS},
};

// Returns the node whose children are the values that the preferences tab has sent.
XmlNode readChanges(YELMUtils::XMLParser& document, const NotificationDataVO& message) {
  // The caller provides the parser, so that the document outlives the node returned from here.
  document.initWithXMLString(message.messageData);
  return XmlNode(document)
      .descendant("propertyChange")
      .child("data")
      .child("applet")
      .child("CommandLineArguments");
}

// False also when the interface layer doesn't answer.
bool canInstallInto(const std::string& folder) {
  std::string reply;
  // The call has to succeed and the reply has to contain the code "0". A reply without a code
  // counts as a refusal.
  return interfaceLayer().checkErrorInInstallLoc(folder, reply) &&
         JobReply(reply).value("//result/browseErrorCode") == "0";
}

// Returns true when the products have to be resolved again.
bool takeInstallLocation(const std::string& folder, Preferences& preferences) {
  if (folder.empty()) return false;
  PANEL_LOG(Detail, kComponent, "Install Location is (%s)", folder.c_str());
  // A refused folder leaves the previous one in place and causes no refresh.
  if (!canInstallInto(folder)) return false;
  preferences.installLocation.set(folder);
  return true;
}

// Returns true when the products have to be resolved again.
bool takeLanguage(const std::string& language, Preferences& preferences) {
  if (language.empty()) return false;
  PANEL_LOG(Detail, kComponent, "selected Lang is (%s)", language.c_str());
  preferences.chooseLanguage(language);
  return true;
}

void takeOldVersionChoice(const std::string& removal, Preferences& preferences) {
  PANEL_LOG(Detail, kComponent, "removeOldVersion preference value is (%s)", removal.c_str());
  // Any other text, such as an empty one, becomes OTHER, which is stored but not reported to
  // analytics.
  const auto choice = removal == "true"    ? Preferences::REMOVE
                      : removal == "false" ? Preferences::RETAIN
                                           : Preferences::OTHER;
  // exchange() stores the choice and returns the previous one in a single step. If RETAIN was set,
  // "true" stores REMOVE and sends the event; a second "true" finds REMOVE already there and sends
  // nothing.
  const bool isChanged = preferences.oldVersionPreference.exchange(choice) != choice;
  if (!isChanged || choice == Preferences::OTHER) return;
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_INSTALL_UPDATE_PREFUPGRET";
  event.preferenceLocation = ETSInfoVO::PreferenceLocation::PREFERENCES_VIEW;
  event.retainOldVersions = choice == Preferences::RETAIN;
  sendAnalyticsEvent(event);
}

// Takes a single setting, since the preferences tab sends each one when it is changed.
void takeNotificationSetting(XmlNode changes, GlobalPreference& preferences) {
  // Stops at the first element with a value. If a message had both, only `showOSNotification`
  // would count.
  for (const auto& [element, setting, key] : kNotificationSettings) {
    const std::string value = changes.child(element).text();
    if (value.empty()) continue;
    (preferences.*setting).set(value);
    // A failure is ignored here: saveChoices(), which comes next, writes to the same store, and its
    // failure is shown to the user.
    static_cast<void>(QZMGlobalCommonUtils::saveNotificationsPref(key, value));
    return;
  }
}

}  // namespace

PrefSaveNotificationCommand::PrefSaveNotificationCommand() {
  on(notifications::PrefSaveNotificationCommand::PREF_SAVE_NOTIFICATION,
     &PrefSaveNotificationCommand::run);
}

void PrefSaveNotificationCommand::run(const NotificationDataVO* message) {
  auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return;
  GlobalPreference& global = session->globalPreference;
  Preferences& product = session->productSessionPreferences;
  // Has to come before the changes are taken. If the preferences weren't loaded yet, the save
  // below would otherwise write defaults over the user's stored settings.
  QZMGlobalCommonUtils::completeUserPreferences(&global, &product,
                                                QZMGlobalCommonUtils::APPS_PANEL_PREF);

  YELMUtils::XMLParser document;
  const XmlNode changes = readChanges(document, *message);
  // Both results are computed before they are tested. If the two calls were joined by `||`, a new
  // folder would keep a new language from being taken over.
  const bool hasNewLocation =
      takeInstallLocation(changes.child("currentInstallPath").text(), product);
  const bool hasNewLanguage = takeLanguage(changes.child("selectedLanguage").text(), product);
  const XmlNode removal = changes.child("removeOldVersions");
  // Tests whether the element is there, not whether it has text, since an empty one is a valid
  // message here and means OTHER.
  if (removal) takeOldVersionChoice(removal.text(), product);
  takeNotificationSetting(changes, global);

  // Saved before any refresh, because a full run loads the stored language and would bring back
  // the old one.
  const bool isSaved = saveChoices();
  // A new folder or language needs the products resolved again. A choice about older versions
  // alone only needs the list refreshed, and a notification setting alone needs neither.
  if (hasNewLocation || hasNewLanguage) {
    QZMGlobalCommonUtils::refresh({RefreshScope::PRODUCTS});
  } else if (removal) {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }
  reportSave(isSaved);
}

PrefBrowseNotificationCommand::PrefBrowseNotificationCommand() {
  on(notifications::PrefBrowseNotificationCommand::PREFS_BROWSE_NOTIFICATION,
     &PrefBrowseNotificationCommand::run);
}

void PrefBrowseNotificationCommand::run(const NotificationDataVO* message) {
  YELMUtils::XMLParser document;
  const std::string folder = readChanges(document, *message).child("currentInstallPath").text();
  if (!folder.empty()) canInstallInto(folder);
}

PrefCancelNotificationCommand::PrefCancelNotificationCommand() {
  on(notifications::PrefCancelNotificationCommand::PREF_CANCEL_NOTIFICATION, [] {});
}

}  // namespace velto::ProductsPanel
