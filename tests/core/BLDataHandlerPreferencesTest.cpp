/*
 * Checks what becomes of a choice on the preferences tab. choose() wraps an action and its value
 * in XML and passes it to the message handler, after which the tests look at three places: the
 * preferences kept in the session, the values that reached the store behind the host, and the
 * names of the notifications sent. The session takes a choice even if saving it fails, while the
 * store gets nothing for a message that is incomplete or repeats a default.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/host/ProcessMessageManager.h"
#include "tests/core/HostMessages.h"
#include "tests/global/PreferenceStore.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class BLDataHandlerPreferencesTest : public test::HostMessages {
 protected:
  // The members are built before this body runs, so the manager gets the address of a finished
  // wrapper.
  BLDataHandlerPreferencesTest() {
    panel.manager.containerUINative = &native;
    session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
  }

  std::vector<std::string> choose(const std::string& action, const std::string& value) {
    return handle("HandlePrefMessagesFromUI",
                  YELMUtils::buildXml("data", {{"UserAction", action}, {"Value", value}}));
  }
  std::string savedDocument() { return store.values[test::kPanelPreferences]; }

  test::PreferenceStore store{panel.host};
  ContainerClientWrapper native{{}, GetMessageManager()->getExternalGateway()};
};

// The first choice must leave the other switch at its default of "1". Values are stored as they
// were sent, so "false" isn't turned into "0". Each switch has a key of its own, and the panel's
// document is saved as well.
TEST_F(BLDataHandlerPreferencesTest, NotificationsAreSwitchedOneByOne) {
  choose("appsShowOSNotifications", "false");
  EXPECT_EQ(session.globalPreference.showTrayNotifications.get(), "false");
  EXPECT_EQ(session.globalPreference.showTimelineNotifications.get(), "1");
  choose("appsShowTimelineEvents", "0");
  EXPECT_EQ(session.globalPreference.showTimelineNotifications.get(), "0");
  const std::string application = "com.velto.dxv.notifications/apps.general.";
  EXPECT_EQ(store.values[application + "showTrayNotifications"], "false");
  EXPECT_EQ(store.values[application + "showTimelineNotifications"], "0");
  EXPECT_THAT(savedDocument(), HasSubstr("<globalPref>"));
}

TEST_F(BLDataHandlerPreferencesTest, ANewLanguageResolvesTheProducts) {
  EXPECT_THAT(
      choose("ChangeAppLanguage", "de_DE"),
      ElementsAre("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
  EXPECT_EQ(session.productSessionPreferences.installLanguage.get(), "de_DE");
  EXPECT_THAT(savedDocument(), HasSubstr("<installLanguage>de_DE</installLanguage>"));

  // Emptied so that the document found below can only come from the empty choice: it changes no
  // language and notifies nobody, yet saves the document again.
  store.values.clear();
  EXPECT_THAT(choose("ChangeAppLanguage", ""), IsEmpty());
  EXPECT_EQ(session.productSessionPreferences.installLanguage.get(), "de_DE");
  EXPECT_THAT(savedDocument(), HasSubstr("<installLanguage>de_DE</installLanguage>"));
}

// The language chosen here is also the default, which gives way to what the store tells late.
TEST_F(BLDataHandlerPreferencesTest, AChoiceCountsMoreThanTheStoredOne) {
  store.values[test::kPanelPreferences] =
      "<qzmPreferences><prodPref><installLanguage>de_DE</installLanguage></prodPref>"
      "</qzmPreferences>";
  choose("ChangeAppLanguage", "en_US");
  EXPECT_THAT(savedDocument(), HasSubstr("<installLanguage>en_US</installLanguage>"));
}

TEST_F(BLDataHandlerPreferencesTest, TheClientAsksForTheFolder) {
  choose("ChangeInstallLocation", "");
  EXPECT_THAT(panel.host.messageNames(), testing::Contains("ShowFileOpenDialog"));
}

TEST_F(BLDataHandlerPreferencesTest, AnIncompleteChoiceSavesNothing) {
  // One message lacks the value, one the action, and one is no XML. An unknown action with a value
  // does save the document, so it is the missing part that stops the others.
  for (const char* message : {"<data><UserAction>appsShowOSNotifications</UserAction></data>",
                              "<data><Value>0</Value></data>", "appsShowOSNotifications"}) {
    handle("HandlePrefMessagesFromUI", message);
  }
  EXPECT_THAT(store.values, IsEmpty());
  choose("unknown", "0");
  EXPECT_THAT(savedDocument(), HasSubstr("<prodPref>"));
}

// The preference store hasn't answered, so the tab shows defaults, and may report them as choices.
TEST_F(BLDataHandlerPreferencesTest, AReportedDefaultReplacesNothing) {
  // The load counts as tried although no answer came. Both spellings of "on" equal the default and
  // are not stored; "false" differs from it and is.
  session.productSessionPreferences.isLoadTried = true;
  for (const char* on : {"1", "true"}) {
    choose("appsShowOSNotifications", on);
    EXPECT_THAT(store.values, IsEmpty()) << on;
  }
  choose("appsShowOSNotifications", "false");
  EXPECT_EQ(store.values["com.velto.dxv.notifications/apps.general.showTrayNotifications"],
            "false");
}

// What was chosen holds until the client quits, so the user has to know.
TEST_F(BLDataHandlerPreferencesTest, AChoiceThatCannotBeSavedIsReported) {
  // Each failed save adds one global error, hence 1 and then 2. The session keeps the new values,
  // and the new language still has the products resolved.
  panel.host.answer("SetValue", "Failure");
  EXPECT_THAT(choose("appsShowTimelineEvents", "0"), IsEmpty());
  EXPECT_EQ(panel.manager.globalErrors(), 1);
  EXPECT_EQ(session.globalPreference.showTimelineNotifications.get(), "0");
  EXPECT_THAT(
      choose("ChangeAppLanguage", "de_DE"),
      ElementsAre("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
  EXPECT_EQ(panel.manager.globalErrors(), 2);
  EXPECT_EQ(session.productSessionPreferences.installLanguage.get(), "de_DE");
}

}  // namespace
}  // namespace velto::ProductsPanel
