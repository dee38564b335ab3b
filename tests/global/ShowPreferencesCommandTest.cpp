/*
 * Runs the show-preferences command on a test panel and compares the whole markup that reaches the
 * panel's manager with an expected text. That text follows the session and global preferences,
 * which the test sets directly. A second test shares one panel between two threads: one keeps
 * resetting and reloading the preferences while the other builds the markup and reads the language
 * from it.
 */
#include "global/ShowPreferencesCommand.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "global/ProductsAppConfiguration.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using Preferences = AppsProductSessionPreferences;

std::string offeredLanguages() {
  std::string markup;
  for (const std::string& language : ProductsAppConfiguration::installLangList()) {
    // The text is joined without escaping, so the comparison holds only for language codes free of
    // markup characters.
    markup += "<language>" + language + "</language>";
  }
  return markup;
}

TEST(ShowPreferencesCommand, DescribesThePreferencesForTheView) {
  test::Panel panel;
  ShowPreferencesCommand command;
  FacadeWrapper::getInstance()->registerCommand("SHOW_PREFERENCES", &command);
  ProductsAppConfiguration::initGlobalConfigurations();
  // Comes out as showOSNotification="0", while showOnTimeLine is expected to be "1" without being
  // set here.
  panel.session.globalPreference.showTrayNotifications.set("0");
  Preferences& preferences = panel.session.productSessionPreferences;
  preferences.installLocation.set("/Apps & more");

  // de_CH gives the same empty element as no language at all, and OTHER counts as removal like
  // REMOVE, so just RETAIN gives "false".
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
    notify(notifications::ShowPreferencesCommand::SHOW_PREFERENCES);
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

TEST(ShowPreferencesThreads, TheHostMayAskWhileTheWorkerLoads) {
  test::Panel panel;
  ProductsAppConfiguration::initGlobalConfigurations();
  panel.session.productSessionPreferences.resetPref();  // the host may be first
  std::atomic<bool> isDone = false;
  std::thread host([&] {
    for (int i = 0; i < 100; ++i) {
      YELMUtils::XMLParser view;
      std::string language;
      EXPECT_TRUE(view.initWithXMLString(buildPrefData()));
      EXPECT_TRUE(view.stringValueForXQuery("//selectedLanguage", language));
      // Between the reset and the reload the language is empty; other text would mean a value read
      // while it was being written.
      EXPECT_TRUE(language.empty() || language == "de_DE") << language;
    }
    isDone = true;
  });
  while (!isDone) {
    panel.session.globalPreference.setDefaults();
    panel.session.productSessionPreferences.resetPref();
    EXPECT_TRUE(panel.session.productSessionPreferences.deserializePrefFromString(
        "<qzmPreferences><prodPref><installLanguage>de_DE</installLanguage></prodPref>"
        "</qzmPreferences>"));
    ProductsAppConfiguration::initGlobalConfigurations();
  }
  // A std::thread that is still joinable when destroyed ends the program.
  host.join();
}

}  // namespace
}  // namespace velto::ProductsPanel
