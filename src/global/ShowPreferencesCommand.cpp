/*
 * Turns the stored global and product preferences into XML, in two forms. The structured form goes
 * to the manager through the command; the flat one holds just four values. Both read the session
 * proxy afresh at each call and keep nothing, and without a proxy each returns its bare root
 * element.
 */
#include "global/ShowPreferencesCommand.h"

#include <algorithm>

#include "core/base/ManagerServices.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

ShowPreferencesCommand::ShowPreferencesCommand() {
  on(notifications::ShowPreferencesCommand::SHOW_PREFERENCES, &ShowPreferencesCommand::run);
}

void ShowPreferencesCommand::run() {
  managerServices().updatePreferences(buildPrefData());
}

std::string buildPrefData() {
  YELMUtils::XmlBuilder view("<prefData/>");
  const auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return view.text();
  const GlobalPreference& global = session->globalPreference;
  const AppsProductSessionPreferences& product = session->productSessionPreferences;

  const std::vector<std::string> languages = ProductsAppConfiguration::installLangList();
  const std::string selected = product.installLanguage.get();
  // A stored language that is not in the current list is sent as an empty selection. With "en_US"
  // and "de_DE" on offer, a stored "fr_FR" gives "".
  const bool isOffered = std::ranges::find(languages, selected) != languages.end();
  const YELMUtils::XmlElement selection = view.addGroup("langSelectionList");
  const YELMUtils::XmlElement available = selection.add("availableLangs");
  for (const std::string& language : languages) available.add("language", language);
  selection.add("selectedLanguage", isOffered ? selected : "");

  // The stored choice is about keeping old versions, the element about removing them, so the value
  // is inverted: `RETAIN` gives "false", and whatever else is stored gives "true".
  const bool isRetained = product.oldVersionPreference == AppsProductSessionPreferences::RETAIN;
  view.add("installLocation", product.installLocation.get())
      .add("removeOldVersions", isRetained ? "false" : "true");

  view.addGroup("notificationsPref")
      .add("notificationPref", "",
           {{"name", "appsAppUpdated"},
            {"showOSNotification", global.showTrayNotifications.get()},
            {"showOnTimeLine", global.showTimelineNotifications.get()}});
  return view.text();
}

std::string buildTabChoices() {
  const auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return "<data/>";
  const GlobalPreference& global = session->globalPreference;
  const AppsProductSessionPreferences& product = session->productSessionPreferences;
  // Takes the language as stored, without the check against the list, so the text changes with the
  // setting even if that language isn't offered.
  return YELMUtils::buildXml("data", {{"language", product.installLanguage.get()},
                                      {"folder", product.installLocation.get()},
                                      {"showOSNotification", global.showTrayNotifications.get()},
                                      {"showOnTimeLine", global.showTimelineNotifications.get()}});
}

}  // namespace velto::ProductsPanel
