/*
 * Exercises the preference helpers against a test host with a store behind it. The helpers send
 * GetValue and SetValue messages, and the tests look at the messages, at the stored document and
 * at the session's preferences. The fixture shares one panel among these, so a change made by a
 * helper shows up in its references.
 */
#include "global/UserPreferences.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

#include "core/host/ProcessMessageManager.h"
#include "tests/global/PreferenceStore.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using Preferences = AppsProductSessionPreferences;
namespace Utils = QZMGlobalCommonUtils;

class UserPreferencesTest : public testing::Test {
 protected:
  // Has to come first: the store and both references are initialised from it, and members are
  // built in the order of their declaration.
  test::Panel panel;
  test::PreferenceStore store{panel.host};
  GlobalPreference& global = panel.session.globalPreference;
  Preferences& preferences = panel.session.productSessionPreferences;
};

TEST_F(UserPreferencesTest, SendsEachRequest) {
  // Comes back as the message's sourceInstanceID.
  GetMessageManager()->appletInstanceID = "7";
  std::string value;
  // The first default is itself markup, so it travels as escaped text inside the document.
  const struct {
    std::function<void()> request;
    const char* message;
    const char* document;
  } cases[] = {
      {[&] { Utils::getUserPreferences("K"); }, "GetValue",
       "<k7prefs><appID>com.velto.vorq.apps</appID><key>K</key>"
       "<default>&lt;qzmPreferences/&gt;</default><encrypted>false</encrypted></k7prefs>"},
      {[&] { Utils::getNotificationsPref("K", value); }, "GetValue",
       "<k7prefs><appID>com.velto.dxv.notifications</appID><key>K</key><default>1</default>"
       "<encrypted>false</encrypted></k7prefs>"},
      {[&] { EXPECT_TRUE(Utils::saveNotificationsPref("K", "0")); }, "SetValue",
       "<k7prefs><appID>com.velto.dxv.notifications</appID><key>K</key><value>0</value>"
       "<encrypted>false</encrypted><persist>true</persist></k7prefs>"},
  };
  for (const auto& [request, name, document] : cases) {
    request();
    const MessageObject message = panel.host.messages().back();
    EXPECT_THAT((std::vector{message.targetType, message.targetID, message.targetVersion,
                             message.sourceID, message.sourceVersion, message.sourceInstanceID,
                             message.message, markup(message.xmlData)}),
                ElementsAre("Applet", "K7Prefs_CoreExt", "1.0", "AppdAvuve_DE", "1.0", "7", name,
                            document));
  }
}

TEST_F(UserPreferencesTest, SavesTheOldVersionChoice) {
  EXPECT_TRUE(Utils::saveOldVersionPref(Preferences::REMOVE));
  EXPECT_EQ(preferences.oldVersionPreference, Preferences::REMOVE);
  EXPECT_THAT(store.values[test::kPanelPreferences],
              testing::HasSubstr("<removeOldVersions>true</removeOldVersions>"));

  // From here the host refuses to store, and the helper has to pass that on as its result.
  panel.host.answer("SetValue", "Failure");
  EXPECT_FALSE(Utils::saveOldVersionPref(Preferences::RETAIN));
}

// To keep the old versions is also the default, which gives way to what the store tells late.
TEST_F(UserPreferencesTest, TheUsersChoiceCountsMoreThanTheStoredOne) {
  store.values[test::kPanelPreferences] =
      "<qzmPreferences><prodPref><installLanguage>de_DE</installLanguage>"
      "<removeOldVersions>true</removeOldVersions></prodPref></qzmPreferences>";
  // Takes the preferences back to their defaults, so the language checked below has to come from
  // the store.
  preferences.resetPref();
  // The save has to read the store as well: the language arrives from there, but its "true" for
  // removeOldVersions mustn't replace RETAIN.
  EXPECT_TRUE(Utils::saveOldVersionPref(Preferences::RETAIN));
  EXPECT_EQ(preferences.oldVersionPreference, Preferences::RETAIN);
  EXPECT_EQ(preferences.installLanguage.get(), "de_DE");
}

TEST_F(UserPreferencesTest, EnablesTheView) {
  Utils::setPreferenceEnableState(true);
  EXPECT_TRUE(panel.manager.arePreferencesEnabled);
  Utils::setPreferenceEnableState(false);
  EXPECT_FALSE(panel.manager.arePreferencesEnabled);
}

}  // namespace
}  // namespace velto::ProductsPanel
