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
  YELMUtils::XMLParser& xml = view.document();

  const std::vector<std::string> languages = ProductsAppConfiguration::installLangList();
  const std::string selected = product.installLanguage.get();
  const bool isOffered = std::ranges::find(languages, selected) != languages.end();
  void *selection = view.addGroup("langSelectionList"), *available = nullptr;
  xml.addChildToNode("availableLangs", "", selection, available);
  for (const std::string& language : languages) {
    xml.addChildToNode("language", language, available);
  }
  xml.addChildToNode("selectedLanguage", isOffered ? selected : "", selection);

  const bool isRetained = product.oldVersionPreference == AppsProductSessionPreferences::RETAIN;
  view.add("installLocation", product.installLocation.get())
      .add("removeOldVersions", isRetained ? "false" : "true");

  void* notification = nullptr;
  xml.addChildToNode("notificationPref", "", view.addGroup("notificationsPref"), notification);
  xml.addAttributeToNode(notification, "name", "appsAppUpdated");
  xml.addAttributeToNode(notification, "showOSNotification", global.showTrayNotifications.get());
  xml.addAttributeToNode(notification, "showOnTimeLine", global.showTimelineNotifications.get());
  return view.text();
}

}  // namespace velto::ProductsPanel
