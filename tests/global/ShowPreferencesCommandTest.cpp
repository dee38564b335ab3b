#include "global/ShowPreferencesCommand.h"

#include <gtest/gtest.h>

#include "global/ProductsAppConfiguration.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using Preferences = AppsProductSessionPreferences;

std::string offeredLanguages() {
  std::string markup;
  for (const std::string& language : ProductsAppConfiguration::installLangList()) {
    markup += "<language>" + language + "</language>";
  }
  return markup;
}

TEST(ShowPreferencesCommand, DescribesThePreferencesForTheView) {
  test::Panel panel;
  ShowPreferencesCommand command;
  FacadeWrapper::getInstance()->registerCommand("SHOW_PREFERENCES", &command);
  ProductsAppConfiguration::initGlobalConfigurations();
  panel.session.globalPreference.showTrayNotifications.set("0");
  Preferences& preferences = panel.session.productSessionPreferences;
  preferences.installLocation.set("/Apps & more");

  const struct {
    const char* language;
    Preferences::OldVersionPreferenceEnum choice;
    const char* selected;
    const char* removal;
  } cases[] = {
      {"de_DE", Preferences::REMOVE, "<selectedLanguage>de_DE</selectedLanguage>", "true"},
      {"de_CH", Preferences::RETAIN, "<selectedLanguage/>", "false"},
      {"", Preferences::OTHER, "<selectedLanguage/>", "true"},
  };
  for (const auto& [language, choice, selected, removal] : cases) {
    preferences.installLanguage.set(language);
    preferences.oldVersionPreference = choice;
    notify("SHOW_PREFERENCES");
    EXPECT_EQ(
        test::markup(panel.manager.preferences),
        "<prefData><langSelectionList><availableLangs>" + offeredLanguages() + "</availableLangs>" +
            selected +
            "</langSelectionList><installLocation>/Apps &amp; more</installLocation>"
            "<removeOldVersions>" +
            removal +
            "</removeOldVersions><notificationsPref><notificationPref name=\"appsAppUpdated\""
            " showOSNotification=\"0\" showOnTimeLine=\"1\"/></notificationsPref></prefData>");
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
