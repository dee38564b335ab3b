/*
 * Checks what happens when the user changes preferences: what the session holds, what is stored
 * and which notifications follow. The helper send wraps the changes as a user action, sends them
 * and returns the notifications that came after it. The replies of the scripted host decide
 * whether a folder is accepted and whether the store can be read or written. A choice counts from
 * the moment it is made, even if saving it fails or the store delivers older values later.
 */
#include "global/PrefSaveNotificationCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/Analytics.h"
#include "global/LoadPreferencesCommands.h"
#include "tests/global/PreferenceStore.h"
#include "tests/global/UserAction.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Preferences = AppsProductSessionPreferences;

class PrefSaveNotificationCommandTest : public testing::Test {
 protected:
  PrefSaveNotificationCommandTest() {
    FacadeWrapper::getInstance()->registerCommand("PREF_SAVE_NOTIFICATION", &command);
    FacadeWrapper::getInstance()->registerCommand("PREFS_BROWSE_NOTIFICATION", &browse);
    // Marks the preferences as already read, so a save goes straight to SetValue. Tests about
    // unread preferences reset this first.
    preferences.isLoaded = true;
    panel.session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
  }

  // The notifications that follow from the change.
  std::vector<std::string> send(const std::string& changes,
                                const char* notification = "PREF_SAVE_NOTIFICATION") {
    const NotificationDataVO message = test::userAction(changes);
    const test::SentNotifications sent;
    test::send(notification, &message);
    return sent.followers();
  }

  // The document as it was written, so the tests look for single elements in it.
  std::string savedDocument() { return store.values[test::kPanelPreferences]; }

  test::Panel panel;
  test::PreferenceStore store{panel.host};
  GlobalPreference& global = panel.session.globalPreference;
  Preferences& preferences = panel.session.productSessionPreferences;
  PrefSaveNotificationCommand command;
  PrefBrowseNotificationCommand browse;
};

TEST_F(PrefSaveNotificationCommandTest, TheOldVersionChoiceIsReportedWhenItChanges) {
  std::vector<ETSInfoVO> events;
  // Copies the event, since the body belongs to the sender and may be gone after the notification.
  test::Command analytics(
      [&](const auto& notification) { events.push_back(*test::bodyAs<ETSInfoVO>(notification)); });
  FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  // The rows build on each other, so their order matters. The second "true" changes nothing and
  // isn't reported. An empty or unknown text gives OTHER, which isn't reported either, and "false"
  // after it is a change again.
  const struct {
    const char* text;
    Preferences::OldVersionPreferenceEnum choice;
    bool isReported;
  } cases[] = {
      {"true", Preferences::REMOVE, true},    {"true", Preferences::REMOVE, false},
      {"", Preferences::OTHER, false},        {"false", Preferences::RETAIN, true},
      {"perhaps", Preferences::OTHER, false},
  };
  for (const auto& [text, choice, isReported] : cases) {
    events.clear();
    const std::vector<std::string> sent =
        send("<removeOldVersions>" + std::string(text) + "</removeOldVersions>");
    EXPECT_EQ(preferences.oldVersionPreference, choice) << text;
    EXPECT_EQ(sent.back(), "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND");
    // The refresh is always the last to follow; a reported change adds the analytics command
    // before it.
    EXPECT_EQ(sent.size(), isReported ? 2 : 1) << text;
    ASSERT_EQ(events.size(), isReported ? 1 : 0) << text;
    if (!isReported) continue;
    EXPECT_EQ(events[0].eventName, "VORQ_APPS_INSTALL_UPDATE_PREFUPGRET");
    EXPECT_EQ(events[0].preferenceLocation, ETSInfoVO::PreferenceLocation::PREFERENCES_VIEW);
    EXPECT_EQ(events[0].retainOldVersions, choice == Preferences::RETAIN);
  }
}

TEST_F(PrefSaveNotificationCommandTest, ANewLanguageResolvesTheProducts) {
  const std::string change = "<selectedLanguage>de_DE</selectedLanguage><removeOldVersions/>";
  EXPECT_THAT(send(change), ElementsAre("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                                        "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
  EXPECT_EQ(preferences.installLanguage.get(), "de_DE");
  EXPECT_THAT(savedDocument(), HasSubstr("<installLanguage>de_DE</installLanguage>"));

  // While all products are being updated, the same change neither resolves the products nor
  // refreshes the list at once. The refresh is noted as waiting instead.
  panel.allSessions.setCurrentVersionUpdateAllSessionActive(true);
  EXPECT_THAT(send(change), ElementsAre("CLOSE_ERROR_STATE_SESSIONS_CMD"));
  EXPECT_TRUE(panel.data.refreshes.isWaiting(RefreshScope::PRODUCTS));
}

TEST_F(PrefSaveNotificationCommandTest, TakesOnlyAFolderThatCanBeInstalledInto) {
  // The code must be there and be 0. A reply without a code, with a failure or with nothing in it
  // counts as a refusal, not as 0.
  const std::pair<const char*, bool> cases[] = {
      {"<result><browseErrorCode>0</browseErrorCode></result>", true},
      {"<result><browseErrorCode>6</browseErrorCode></result>", false},
      {"<result/>", false},
      {"<output><result>failed</result></output>", false},
      {"", false},
  };
  for (const auto& [reply, isTaken] : cases) {
    panel.host.answer("checkErrorInInstallLoc", reply);
    preferences.installLocation.set("/old");
    // A folder that is refused has no consequences at all: no notification follows and the old
    // location stays.
    EXPECT_EQ(send("<currentInstallPath>/new</currentInstallPath>").size(), isTaken ? 2 : 0)
        << reply;
    EXPECT_EQ(preferences.installLocation.get(), isTaken ? "/new" : "/old") << reply;
  }
}

TEST_F(PrefSaveNotificationCommandTest, TakesOneNotificationSettingAtATime) {
  // With both settings in one message the first is taken and the timeline keeps its "1". An empty
  // element counts as no change, so the second message gets through to the timeline.
  EXPECT_THAT(send("<showOSNotification>0</showOSNotification><showOnTimeLine>0</showOnTimeLine>"),
              IsEmpty());
  EXPECT_EQ(global.showTrayNotifications.get(), "0");
  EXPECT_EQ(global.showTimelineNotifications.get(), "1");
  send("<showOSNotification/><showOnTimeLine>0</showOnTimeLine>");
  EXPECT_EQ(global.showTimelineNotifications.get(), "0");
  const std::string application = "com.velto.dxv.notifications/apps.general.";
  EXPECT_EQ(store.values[application + "showTrayNotifications"], "0");
  EXPECT_EQ(store.values[application + "showTimelineNotifications"], "0");
}

TEST_F(PrefSaveNotificationCommandTest, SavesEvenWhenNothingWasChanged) {
  // Unknown names and empty elements change nothing, and the empty path isn't sent to the host for
  // checking. The document is written all the same.
  EXPECT_THAT(send("<unknown>1</unknown><selectedLanguage/><currentInstallPath/>"), IsEmpty());
  EXPECT_THAT(savedDocument(), HasSubstr("<installLanguage>en_US</installLanguage>"));
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("SetValue"));
}

TEST_F(PrefSaveNotificationCommandTest, AChoiceCountsMoreThanWhatTheStoreTellsLate) {
  store.values[test::kPanelPreferences] =
      "<qzmPreferences><prodPref><installLanguage>de_DE</installLanguage>"
      "<removeOldVersions>true</removeOldVersions></prodPref></qzmPreferences>";
  // The session forgets what it read, so the save has to fetch the stored document first. The
  // removal chosen now, false, wins over the stored true, while the language, which wasn't chosen,
  // is taken from the store.
  preferences.resetPref();
  send("<removeOldVersions>false</removeOldVersions>");
  EXPECT_THAT(savedDocument(), HasSubstr("<removeOldVersions>false</removeOldVersions>"));
  EXPECT_THAT(savedDocument(), HasSubstr("<installLanguage>de_DE</installLanguage>"));
}

// Whatever the store tells later. The next save that works has it.
TEST_F(PrefSaveNotificationCommandTest, WhatCannotBeSavedIsChosenAllTheSame) {
  LoadPreferencesForCurrentUserCommand load;
  FacadeWrapper::getInstance()->registerCommand("LOAD_PREFERENCES_FOR_CURRENT", &load);
  // Two ways for a save to fail: the store can't be written, or it can't be read beforehand.
  for (const char* request : {"SetValue", "GetValue"}) {
    SCOPED_TRACE(request);
    // Drops the choices of the round before, which would otherwise hide that this round's are
    // kept.
    panel.session.UserChoices::operator=({});
    panel.manager.propertyChanges.clear();
    store.values[test::kPanelPreferences] =
        "<qzmPreferences><prodPref><installLanguage>de_DE</installLanguage>"
        "<installLocation>/old</installLocation></prodPref></qzmPreferences>";
    panel.host.answer("checkErrorInInstallLoc",
                      "<result><browseErrorCode>0</browseErrorCode></result>");
    panel.host.answer(request, "");
    // The same notifications follow as if the save had worked; the failure shows up as one global
    // error.
    EXPECT_THAT(
        send("<selectedLanguage>en_US</selectedLanguage>"
             "<currentInstallPath>/new</currentInstallPath>"),
        ElementsAre("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
    EXPECT_EQ(panel.manager.globalErrors(), 1);

    store.answer();
    // This load reads de_DE and /old from the store, yet the language and folder chosen before it
    // must stay.
    notify(notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT);
    EXPECT_EQ(preferences.installLanguage.get(), "en_US");
    EXPECT_EQ(preferences.installLocation.get(), "/new");
    // Changes nothing itself, but triggers a save. The store works again, so this one writes the
    // choices that failed before.
    send("");
    EXPECT_THAT(savedDocument(), AllOf(HasSubstr("<installLanguage>en_US</installLanguage>"),
                                       HasSubstr("<installLocation>/new</installLocation>")));
  }
}

TEST_F(PrefSaveNotificationCommandTest, BrowsingOnlyChecksTheFolder) {
  send("<currentInstallPath>/new</currentInstallPath>", "PREFS_BROWSE_NOTIFICATION");
  // One request to check the folder and no SetValue: neither the session nor the store takes the
  // path until the user saves.
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("checkErrorInInstallLoc"));
  EXPECT_EQ(preferences.installLocation.get(), "");
}

}  // namespace
}  // namespace velto::ProductsPanel
