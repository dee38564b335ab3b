#include <gmock/gmock.h>

#include "clients/ContainerAlerts.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/SingleProductSession.h"
#include "tests/core/HostedManager.h"
#include "tests/global/PreferenceStore.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using testing::_;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class BLManagerPreferencesTest : public test::AnsweringManager {
 protected:
  BLManagerPreferencesTest() {
    panel.session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
  }

  // What the view got, in order, without indentation.
  std::vector<std::string> documents(const std::string& name) const {
    std::vector<std::string> documents;
    for (const MessageObject& message : sent(name)) {
      EXPECT_EQ(message.targetID, "AppsPanel_UI");
      documents.push_back(test::markup(message.xmlData));
    }
    return documents;
  }

  AppsProductSessionPreferences& preferences = panel.session.productSessionPreferences;
  test::PreferenceStore store{host};
};

TEST_F(BLManagerPreferencesTest, DescribesThePanelsTab) {
  EXPECT_EQ(ask("GetPreferencesMetadata", "any"),
            "<PanelPreferencesMetadata><icon>Apps</icon><tabName>Apps</tabName>"
            "</PanelPreferencesMetadata>");
}

TEST_F(BLManagerPreferencesTest, FillsTheTab) {
  panel.session.globalPreference.showTrayNotifications.set("0");
  const std::string captions =
      "<data><settings>Notifications</settings><appLanguage>App Language</appLanguage>"
      "<installLocation>Install Location</installLocation>"
      "<notifications>Notifications</notifications><buttonChange>Change...</buttonChange>"
      "<OSNotifications>Show OS Notifications</OSNotifications>"
      "<TimelineEvents>Show in Home Feed</TimelineEvents>";
  const std::string notifications =
      "<OSNotificationsPrefValue>unchecked</OSNotificationsPrefValue>"
      "<TimelineEventsPrefValue>checked</TimelineEventsPrefValue>";
  const std::string noLanguage =
      "<installLocationValue>Default location...</installLocationValue>"
      "<selectedLocale>-1</selectedLocale></data>";
  EXPECT_EQ(ask("CreatePrefsView", ""), "Success");
  EXPECT_EQ(ask("ShowingPreferences", ""), "Success");
  EXPECT_THAT(documents("CreatePrefView"),
              ElementsAre(captions + notifications + "<appLanguages/>" + noLanguage));
  EXPECT_THAT(documents("ShowingPreferences"), ElementsAre("<data>" + notifications + noLanguage));

  ProductsAppConfiguration::initGlobalConfigurations();
  const std::vector<std::string> languages = ProductsAppConfiguration::installLangList();
  ASSERT_GT(languages.size(), 2u);
  preferences.installLanguage.set(languages[1]);
  preferences.installLocation.set("/Apps & more");
  std::string list;
  for (const std::string& language : languages) {
    list += "<appLanguage locleId=\"" + language + "\">" + language + "</appLanguage>";
  }
  ask("CreatePrefsView", "");
  EXPECT_EQ(documents("CreatePrefView").back(),
            captions + notifications + "<appLanguages>" + list +
                "</appLanguages><installLocationValue>/Apps &amp; more</installLocationValue>"
                "<selectedLocale>1</selectedLocale></data>");
}

// The settings are kept as the tab has said them.
TEST_F(BLManagerPreferencesTest, KnowsBothWordsOfTheTabForASwitchThatIsOn) {
  const std::pair<const char*, const char*> cases[] = {
      {"1", "checked"}, {"true", "checked"}, {"0", "unchecked"}, {"false", "unchecked"}};
  for (const auto& [setting, shown] : cases) {
    panel.session.globalPreference.showTrayNotifications.set(setting);
    panel.session.globalPreference.showTimelineNotifications.set(setting);
    ask("ShowingPreferences", "");
    EXPECT_THAT(documents("ShowingPreferences").back(),
                HasSubstr("<OSNotificationsPrefValue>" + std::string(shown) +
                          "</OSNotificationsPrefValue><TimelineEventsPrefValue>" + shown + "<"))
        << setting;
  }
}

TEST_F(BLManagerPreferencesTest, TellsWhetherTheUserMayChangeThem) {
  const std::string enabled = "<data><prefEnable>true</prefEnable></data>";
  const std::string disabled = "<data><prefEnable>false</prefEnable></data>";
  manager.updatePreferences("no XML");
  manager.updatePreferenceEnable(true);
  ask("ShowFileOpenDialog_Response", "/Apps");  // changes the other flags
  // More settings than the tab has.
  manager.updatePreferences(
      "<prefData><notificationsPref><notificationPref/><notificationPref/>"
      "<notificationPref/><notificationPref/><notificationPref/>"
      "<notificationPref/></notificationsPref></prefData>");
  manager.updatePreferenceEnable(false);
  ask("CreatePrefsView", "");
  EXPECT_THAT(documents("EnablePreferences"),
              ElementsAre(disabled, enabled, enabled, disabled, disabled, disabled));
}

TEST_F(BLManagerPreferencesTest, EnablesATabThatWasDrawnWhileThePanelFinishedLoading) {
  host.answer("CreatePrefView", [this](const MessageObject&) {
    host.answer("CreatePrefView", "");
    manager.updatePreferenceEnable(true);
    return "";
  });
  ask("CreatePrefsView", "");
  EXPECT_THAT(documents("EnablePreferences").back(), HasSubstr("true"));
}

// It was opened before all was known, or by another user.
TEST_F(BLManagerPreferencesTest, FillsATabAgainThatShowsWhatHoldsNoMore) {
  manager.updatePreferenceEnable(true);
  EXPECT_THAT(documents("CreatePrefView"), IsEmpty()) << "nobody has opened it";
  ask("CreatePrefsView", "");
  for (const char* folder : {"/Hers", "/His", "/His"}) {
    preferences.installLocation.set(folder);
    manager.updatePreferenceEnable(false);
    manager.updatePreferenceEnable(true);
  }
  EXPECT_THAT(documents("CreatePrefView"), ElementsAre(_, HasSubstr("/Hers"), HasSubstr("/His")));
}

TEST_F(BLManagerPreferencesTest, TakesAFolderThatCanBeUsed) {
  host.answer("checkErrorInInstallLoc", "<result><browseErrorCode>0</browseErrorCode></result>");
  EXPECT_EQ(ask("ShowFileOpenDialog_Response", ""), "Success");
  EXPECT_THAT(sent("checkErrorInInstallLoc"), IsEmpty());

  EXPECT_EQ(ask("ShowFileOpenDialog_Response", "/Apps & more"), "Success");
  EXPECT_EQ(preferences.installLocation.get(), "/Apps & more");
  EXPECT_THAT(documents("ChangeInstallLocationInPrefUI"),
              ElementsAre("<data><installLoc>/Apps &amp; more</installLoc></data>"));
  EXPECT_THAT(store.values[test::kPanelPreferences], HasSubstr("/Apps &amp; more"));
  EXPECT_THAT(sent("ShowAlertWithList"), IsEmpty());
  EXPECT_TRUE(log.has(10, "sendNotification: RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"));
}

TEST_F(BLManagerPreferencesTest, SaysWhyAFolderCannotBeUsed) {
  preferences.installLocation.set("/Before");
  const std::pair<const char*, const char*> cases[] = {
      {"1", "Cannot install to root path."},
      {"2", "Installation path is too long. Please modify."},
      {"3", "Unable to install to a removable drive."},
      {"4", "Unable to install to a network drive."},
      {"6", "Installation to a locked location is not supported."},
      {"7", "Unable to install at this location."},
      {"5", "Unable to install on case sensitive drive."},
      {"abc", "Unable to install at this location."},
  };
  for (const auto& [code, text] : cases) {
    host.answer("checkErrorInInstallLoc",
                "<result><browseErrorCode>" + std::string(code) + "</browseErrorCode></result>");
    store.values.clear();
    EXPECT_EQ(ask("ShowFileOpenDialog_Response", "/Apps"), "Success");
    const AlertWithListData alert(sent("ShowAlertWithList").back().xmlData);
    EXPECT_EQ(alert.subHeading, text) << code;
    EXPECT_EQ(alert.type, AlertWithListData::AlertType::MODAL);
    EXPECT_EQ(alert.okText, "Done");
    EXPECT_EQ(alert.context, "PrefUpdate");
    EXPECT_THAT(store.values[test::kPanelPreferences], HasSubstr("/Before"));
  }
  EXPECT_EQ(sent("ShowAlertWithList").size(), std::size(cases));
  EXPECT_THAT(sent("ChangeInstallLocationInPrefUI"), IsEmpty());
}

TEST_F(BLManagerPreferencesTest, RefreshesTheListOnceNothingIsBusy) {
  ProductSessionData* const row = panel.addRow("DRAW", "2.0");
  panel.productSessions.addProductSessionAndProductProxy(
      "K", std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW));
  const std::pair<const char*, bool> cases[] = {{"wamProductInstall", false}, {"nxgUpdater", true}};
  for (const auto& [mode, isPending] : cases) {
    panel.commandLine.parseCommandLine("<args><mode>" + std::string(mode) + "</mode></args>", true);
    ask("ShowFileOpenDialog_Response", "/Apps");
    EXPECT_EQ(panel.data.refreshes.isWaiting(RefreshScope::PRODUCTS), isPending) << mode;
  }
  EXPECT_FALSE(log.has(10, "sendNotification: RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"));
}

TEST_F(BLManagerPreferencesTest, SaysThatAFolderCouldNotBeSaved) {
  host.answer("checkErrorInInstallLoc", "<result><browseErrorCode>0</browseErrorCode></result>");
  host.answer("SetValue", "Failure");
  preferences.isLoaded = true;
  preferences.installLocation.set("/Before");
  EXPECT_EQ(ask("ShowFileOpenDialog_Response", "/Apps"), "Success");
  EXPECT_TRUE(panel.session.hasUnsavedPreferences);
  EXPECT_EQ(preferences.installLocation.get(), "/Apps");
  EXPECT_THAT(documents("ChangeInstallLocationInPrefUI"),
              ElementsAre("<data><installLoc>/Apps</installLoc></data>"));
  EXPECT_TRUE(log.has(10, "sendNotification: RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"));
}

// Nobody can tell whether the folder is any good.
TEST_F(BLManagerPreferencesTest, KeepsTheFolderWithoutAnAnswer) {
  for (const char* reply : {"", "<output><result>failed</result></output>", "<result/>"}) {
    host.answer("checkErrorInInstallLoc", reply);
    store.values.clear();
    EXPECT_EQ(ask("ShowFileOpenDialog_Response", "/Apps"), "Success");
    EXPECT_EQ(preferences.installLocation.get(), "");
    EXPECT_TRUE(store.values.contains(test::kPanelPreferences));
  }
  EXPECT_THAT(sent("ShowAlertWithList"), IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
