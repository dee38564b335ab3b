/*
 * Checks how a user's preferences move between the session and the host's store, and how the
 * proxy's user and password come from the installer. The fixture's PreferenceStore answers
 * GetValue and SetValue from its values; a test puts other replies in their place with
 * panel.host.answer and brings the store back with store.answer. The commands and the save
 * functions work on the panel's session, which the tests read through global and product. Two
 * rules run through the tests: a document that couldn't be read is not overwritten with defaults,
 * and nothing of one user passes to the next.
 */
#include "global/LoadPreferencesCommands.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "global/UserPreferences.h"
#include "global/UserSignoutEventCommand.h"
#include "tests/global/PreferenceStore.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "ui/ProxyDialogueVo.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
namespace Utils = QZMGlobalCommonUtils;

// These two settings are stored as plain values under keys of their own, apart from the panel's
// document.
constexpr char kTray[] = "com.velto.dxv.notifications/apps.general.showTrayNotifications";
constexpr char kTimeline[] = "com.velto.dxv.notifications/apps.general.showTimelineNotifications";

// Builds the document as a save writes it, both to fill the store and to compare with it. An empty
// text gives a self-closing element, so an empty category becomes <lastVisitedCreativeField/>. The
// version and the banner fields are the same in all tests.
std::string document(const std::string& updateAllHidden, const std::string& category,
                     const std::string& language, const std::string& location,
                     const std::string& removal) {
  const auto element = [](const std::string& name, const std::string& text) {
    return text.empty() ? "<" + name + "/>" : "<" + name + ">" + text + "</" + name + ">";
  };
  return "<qzmPreferences><globalPref><qzmVersion/>"
         "<wasQZ2016BannerCancelClicked>0</wasQZ2016BannerCancelClicked>"
         "<wasQZ2015_1_BannerCancelClicked>0</wasQZ2015_1_BannerCancelClicked>"
         "<wasCurVersionUnApplicableBannerCancelClicked>0"
         "</wasCurVersionUnApplicableBannerCancelClicked>" +
         element("wasUpdateAllHidden", updateAllHidden) +
         element("lastVisitedCreativeField", category) + "</globalPref><prodPref>" +
         element("installLanguage", language) + element("installLocation", location) +
         element("removeOldVersions", removal) + "</prodPref></qzmPreferences>";
}

class LoadPreferencesTest : public testing::Test {
 protected:
  LoadPreferencesTest() {
    FacadeWrapper::getInstance()->registerCommand("LOAD_PREFERENCES_FOR_CURRENT", &load);
    FacadeWrapper::getInstance()->registerCommand("READ_GLOBAL_PREF_COMMAND", &readGlobal);
    FacadeWrapper::getInstance()->registerCommand("USER_SIGNOUT_COMMAND", &signOut);
    // The order counts: a user without a stored language gets the first of these.
    panel.data.installLanguages = {"fr_FR", "en_US"};
  }

  bool save() { return Utils::saveUserPreferences(&global, &product, Utils::APPS_PANEL_PREF); }
  // Reading a missing key this way yields an empty text and also creates the entry, so a test for
  // absence has to use contains.
  std::string stored() { return markup(store.values[test::kPanelPreferences]); }

  // Comes first because the store and the two references below are initialized from it.
  test::Panel panel;
  test::PreferenceStore store{panel.host};
  GlobalPreference& global = panel.session.globalPreference;
  AppsProductSessionPreferences& product = panel.session.productSessionPreferences;
  LoadPreferencesForCurrentUserCommand load;
  ReadGlobalPrefCommand readGlobal;
  UserSignoutEventCommand signOut;
};

TEST_F(LoadPreferencesTest, ANewUserGetsTheDefaults) {
  // The first available language becomes the default, and en_US if there is none. In the mode
  // wamProductInstall the session gets its defaults too, but nothing is stored.
  const struct {
    const char* launchMode;
    std::vector<std::string> languages;
    std::string saved;
  } cases[] = {
      {"", {"fr_FR", "en_US"}, document("0", "", "fr_FR", "", "false")},
      {"other", {}, document("0", "", "en_US", "", "false")},
      {"wamProductInstall", {"fr_FR"}, ""},
  };
  for (const auto& [launchMode, languages, saved] : cases) {
    store.values.clear();
    panel.manager.commandLine["mode"] = launchMode;
    panel.data.installLanguages = languages;
    product.resetPref();
    // A leftover that the load has to clear although the store holds nothing to put in its place.
    global.lastVisitedCreativeField.set("of the user before");
    notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
    EXPECT_EQ(stored(), saved) << launchMode;
    EXPECT_EQ(product.installLanguage.get(), languages.empty() ? "en_US" : "fr_FR");
    EXPECT_EQ(global.lastVisitedCreativeField.get(), "");
    EXPECT_EQ(global.wasUpdateAllHidden.get(), "0");
  }
}

TEST_F(LoadPreferencesTest, WhatIsSavedComesBack) {
  // The two separate settings come back as the text that was stored, "0" or "false", without
  // conversion. The removal flag is turned into a value of the enumeration.
  store.values = {{test::kPanelPreferences, document("1", "Photo", "de_DE", "/Apps", "true")},
                  {kTray, "0"},
                  {kTimeline, "false"}};
  notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
  EXPECT_EQ(global.wasUpdateAllHidden.get(), "1");
  EXPECT_EQ(global.lastVisitedCreativeField.get(), "Photo");
  EXPECT_EQ(global.showTrayNotifications.get(), "0");
  EXPECT_EQ(global.showTimelineNotifications.get(), "false");
  EXPECT_EQ(product.installLanguage.get(), "de_DE");
  EXPECT_EQ(product.installLocation.get(), "/Apps");
  EXPECT_EQ(product.oldVersionPreference, AppsProductSessionPreferences::REMOVE);
  // One read for the document and one for each separate setting. There is no SetValue: a document
  // that was found isn't written back by the load.
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("GetValue", "GetValue", "GetValue"));

  ASSERT_TRUE(save());
  EXPECT_EQ(stored(), document("1", "Photo", "de_DE", "/Apps", "true"));
}

TEST_F(LoadPreferencesTest, TheUserLearnsThatTheStoreRefuses) {
  // Without a document the load wants to store the defaults, and that is what fails here. It is
  // reported once, and the tray setting that could be read is kept.
  panel.host.answer("SetValue", "Failure");
  store.values[kTray] = "0";
  notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
  EXPECT_EQ(panel.manager.globalErrors(), 1);
  EXPECT_EQ(global.showTrayNotifications.get(), "0");
}

// Whatever the store has become, the next user gets nothing of it.
TEST_F(LoadPreferencesTest, WhatIsKnownOfAUserStaysUntilHeLeaves) {
  const std::string known = document("1", "Photo", "de_DE", "/Apps", "true");
  // The second load gets nothing, a document that is cut off, or one without content, in both
  // kinds of run.
  const struct {
    GlobalStateMachineVo::WorkflowType workflow;
    const char* answer;
  } cases[] = {
      {GlobalStateMachineVo::FULL_RUN, ""},
      {GlobalStateMachineVo::FULL_RUN, "<qzmPreferences><prodPref>"},
      {GlobalStateMachineVo::FULL_RUN, "<qzmPreferences/>"},
      {GlobalStateMachineVo::UPDATES_RUN, ""},
      {GlobalStateMachineVo::UPDATES_RUN, "<qzmPreferences><prodPref>"},
      {GlobalStateMachineVo::UPDATES_RUN, "<qzmPreferences/>"},
      {GlobalStateMachineVo::UPDATES_RUN, "<qzmPreferences><globalPref/></qzmPreferences>"},
  };
  for (const auto& [workflow, answer] : cases) {
    SCOPED_TRACE(std::to_string(workflow) + answer);
    // First a load that works, with the request reset so that it runs alike in each case.
    store.values = {{test::kPanelPreferences, known}, {kTray, "0"}, {kTimeline, "0"}};
    store.answer();
    panel.session.currentRequest = {};
    notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);

    // The case's answer goes to the request for the panel's document; the two separate settings
    // get an empty reply. SetValue still reaches the store, so the save below can work.
    panel.host.answer("GetValue", [&](const auto& request) {
      return request.xmlData.find("Apps_Panel_Pref") == std::string::npos ? "" : answer;
    });
    panel.session.currentRequest.workflowType = workflow;
    notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
    // Both settings keep their "0", joined here to "00". A fallback to defaults would give "11",
    // as it does after the sign-out below.
    EXPECT_EQ(global.showTrayNotifications.get() + global.showTimelineNotifications.get(), "00");
    ASSERT_TRUE(save());
    EXPECT_EQ(stored(), known);

    notify(notifications::UserSignoutEventCommand::USER_SIGNOUT_COMMAND);
    panel.session.currentRequest = {};
    // The next user's load gets no answer at all, so whatever the session then holds is either a
    // default or left from the user before.
    panel.host.answer("GetValue", "");
    notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
    EXPECT_EQ(global.showTrayNotifications.get() + global.showTimelineNotifications.get(), "11");
    // An empty store that answers again: the save can now write, and what it writes shows what the
    // session still knew.
    store.values.clear();
    store.answer();
    ASSERT_TRUE(save());
    EXPECT_EQ(stored(), document("0", "", "fr_FR", "", "false"));
  }
}

// An unread document isn't replaced, neither by the load nor by the click that follows it.
TEST_F(LoadPreferencesTest, NothingIsWrittenOverPreferencesThatCouldNotBeRead) {
  const std::string before = document("0", "Photo", "de_DE", "/Apps", "true");
  // Four ways to fail: an empty reply, a bare word, a reported failure and markup that breaks off.
  for (const char* answer :
       {"", "Failure", "<output><result>failed</result></output>", "<output><qzmPreferences>"}) {
    store.values[test::kPanelPreferences] = before;
    panel.host.answer("GetValue", answer);
    product.resetPref();
    global.setDefaults();
    notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
    // The session works with defaults meanwhile, so they must not be mistaken for the user's
    // choices when saving.
    EXPECT_EQ(product.installLanguage.get(), "fr_FR") << answer;
    EXPECT_EQ(global.wasUpdateAllHidden.get(), "0");

    global.wasUpdateAllHidden.set("1");
    // The user's click sets the flag in the session, but the save refuses as long as the stored
    // document is unknown.
    EXPECT_FALSE(save()) << answer;
    EXPECT_EQ(stored(), before) << answer;

    store.answer();
    // Now the save can read first and merge: the flag "1" comes from the click, while Photo,
    // de_DE, /Apps and the removal come from the store. The session takes over the stored values
    // too.
    EXPECT_TRUE(save());
    EXPECT_EQ(stored(), document("1", "Photo", "de_DE", "/Apps", "true")) << answer;
    EXPECT_EQ(product.installLanguage.get(), "de_DE");
  }
}

// The store may answer so late that they would be the next user's.
TEST_F(LoadPreferencesTest, NoDefaultsAreStoredForAUserWhoLeaves) {
  // Quitting all sessions is under way, so the load must not store the defaults it would otherwise
  // write for a missing document.
  panel.productSessions.isQuittingAll = true;
  notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
  EXPECT_FALSE(store.values.contains(test::kPanelPreferences));
}

// Else the user could never again store one.
TEST_F(LoadPreferencesTest, PreferencesThatWereCutOffStayUntilTheNextChoice) {
  // Set by hand, since no load has run in this test.
  product.isLoaded = true;
  ASSERT_TRUE(save());
  const std::string written = store.values[test::kPanelPreferences];
  std::vector<std::string> damaged = {"<qzmPreferences><prodPref>"};
  // Cuts a real document after 1, 6, 11 and so on characters. The limit lies before the last '>',
  // so the root element is closed in none of them.
  for (std::size_t length = 1; length < written.rfind('>'); length += 5) {
    damaged.push_back(written.substr(0, length));
  }
  for (const std::string& left : damaged) {
    store.values[test::kPanelPreferences] = left;
    product.resetPref();
    notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
    // The load alone leaves the damaged text where it is and uses defaults in the session.
    EXPECT_EQ(store.values[test::kPanelPreferences], left);
    EXPECT_EQ(product.installLanguage.get(), "fr_FR") << left;

    // Here the store did answer, but nothing usable is left in it, so a choice may replace it. The
    // new document has the removal just chosen and defaults for the rest.
    EXPECT_TRUE(Utils::saveOldVersionPref(AppsProductSessionPreferences::REMOVE)) << left;
    EXPECT_EQ(stored(), document("0", "", "fr_FR", "", "true")) << left;
  }
}

TEST_F(LoadPreferencesTest, TheProxysUserAndPasswordComeFromTheInstaller) {
  // An element that is missing leaves the old value, while an empty one clears it. Entities are
  // decoded, so u&amp;1 arrives as u&1. A reply that reports failure or isn't markup changes
  // neither value.
  const struct {
    const char* reply;
    const char* user;
    const char* password;
  } cases[] = {
      {"<output><proxyUserName>u&amp;1</proxyUserName><proxyPassword>p</proxyPassword></output>",
       "u&1", "p"},
      {"<output><result>success</result><proxyUserName>u</proxyUserName></output>", "u", "old"},
      {"<output><proxyUserName/><proxyPassword/></output>", "", ""},
      {"<output><result>failed</result></output>", "old", "old"},
      {"no markup", "old", "old"},
      {"", "old", "old"},
  };
  for (const auto& [reply, user, password] : cases) {
    // Set anew for each reply, so that a value left untouched can be told from one that was
    // cleared.
    global.proxyUserName.set("old");
    global.proxyPassword.set("old");
    panel.host.answer("readGlobalQZMPref", reply);
    const test::SentNotifications sent;
    notify(notifications::ReadGlobalPrefCommand::READ_GLOBAL_PREF_COMMAND);
    EXPECT_EQ(global.proxyUserName.get(), user) << reply;
    EXPECT_EQ(global.proxyPassword.get(), password) << reply;
    EXPECT_THAT(sent.names(), ElementsAre("READ_GLOBAL_PREF_COMMAND")) << "nothing else";
  }
  EXPECT_EQ(panel.host.messages().back().xmlData, "<dlmargs></dlmargs>");
}

TEST_F(LoadPreferencesTest, TheProxysUserAndPasswordAreNeitherLoggedNorStored) {
  panel.host.answer("readGlobalQZMPref",
                    "<output><proxyUserName>Alice</proxyUserName>"
                    "<proxyPassword>Rabbit</proxyPassword></output>");
  const test::LogCapture log;
  notify(notifications::ReadGlobalPrefCommand::READ_GLOBAL_PREF_COMMAND);
  notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
  // The first end completes the markup, the second brings in an undefined entity and the third
  // leaves the password element open. A parser's complaint may quote its input, so the broken ones
  // must not get into the log either.
  for (const char* end : {"</proxy-password>", "&hole;</proxy-password>", ""}) {
    Utils::saveProxyCredentials(
        "<proxy-preferences><proxy-user>Alice</proxy-user><proxy-password>Rabbit" +
        std::string(end) + "</proxy-preferences>");
  }
  // The installer's refusal repeats the password, so its text must not be logged as it comes.
  panel.host.answer("setProxyCredentials", "<output><result>Rabbit refused</result></output>");
  Utils::saveProxyCredentials(
      "<proxy-preferences><proxy-user>Alice</proxy-user>"
      "<proxy-password>Rabbit</proxy-password></proxy-preferences>");
  EXPECT_TRUE(save());
  notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);

  // Without these two the loop below could pass for the wrong reason, with no password loaded or
  // nothing logged.
  ASSERT_EQ(global.proxyPassword.get(), "Rabbit");
  ASSERT_TRUE(log.has(20, "Preference saved."));
  for (const char* secret : {"Alice", "Rabbit", "hole"}) {
    EXPECT_THAT(log.texts(), Not(Contains(HasSubstr(secret))));
    EXPECT_THAT(stored(), Not(HasSubstr(secret)));
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
