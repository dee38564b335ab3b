#include "catalog/UpdaterPreferenceCommands.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <utility>

#include "catalog/UpdatesPreference.h"
#include "core/base/NotificationDataVO.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

constexpr char kPreferences[] =
    "<Preferences><ChannelsEnabled><Channel ChannelID='X' enabled='1'/>"
    "<Channel ChannelID='Y' enabled='0'/><Channel ChannelID='Z'/><Channel enabled='0'/>"
    "<Channel ChannelID='' enabled='0'/><Channel ChannelID='V' enabled=''/>"
    "<Channel ChannelID='W' enabled='true'/></ChannelsEnabled></Preferences>";

TEST(UpdatesPreference, KnowsWhichChannelsAreOff) {
  UpdatesPreference preference;
  EXPECT_TRUE(preference.setPreference(kPreferences));
  EXPECT_THAT(preference.channelEnabled,
              ElementsAre(Pair("W", false), Pair("X", true), Pair("Y", false)));
  EXPECT_TRUE(preference.isChannelSuppressed("Y"));
  EXPECT_FALSE(preference.isChannelSuppressed("X"));
  EXPECT_FALSE(preference.isChannelSuppressed("Z"));

  EXPECT_TRUE(preference.setPreference(
      "<output><Preferences><ChannelsEnabled><Channel ChannelID='X' enabled='1'/>"
      "<Channel ChannelID='X' enabled='0'/></ChannelsEnabled></Preferences></output>"));
  EXPECT_TRUE(preference.isChannelSuppressed("X")) << "the last one counts";
  EXPECT_TRUE(preference.isChannelSuppressed("Y")) << "what isn't named stays";
  for (const char* text : {"", "no markup", "<Preferences>"}) {
    EXPECT_FALSE(preference.setPreference(text)) << text;
    EXPECT_EQ(preference.channelEnabled.size(), 3u);
  }
  preference.resetPrefData();
  EXPECT_FALSE(preference.isChannelSuppressed("Y"));
}

class UpdaterPreferenceCommandsTest : public testing::Test {
 protected:
  UpdaterPreferenceCommandsTest() {
    auto* facade = FacadeWrapper::getInstance();
    facade->registerCommand("READ_UPDATES_PREFERENCE", &read);
    facade->registerCommand("onGetPreferencesComplete", &read);
    facade->registerCommand("populateUpdaterPrefsSignal", &populate);
    panel.host.answer("createSession", "<output><SessionKey>U</SessionKey></output>");
  }
  // The documents that the interface layer got under that name.
  std::vector<std::string> requests(const std::string& name) const {
    std::vector<std::string> documents;
    for (const MessageObject& message : panel.host.messages()) {
      if (message.message == name) documents.push_back(test::markup(message.xmlData));
    }
    return documents;
  }

  test::Panel panel;
  ReadUpdatesPreferenceCommand read;
  PopulateUpdaterPrefs populate;
};

TEST_F(UpdaterPreferenceCommandsTest, AsksTheUpdaterInItsSession) {
  notify(notifications::ReadUpdatesPreferenceCommand::READ_UPDATES_PREFERENCE);
  EXPECT_THAT(requests("PerformSessionJob"),
              ElementsAre("<dlmargs><SessionKey>U</SessionKey><operation>getPreferences</operation>"
                          "</dlmargs>"));
  EXPECT_TRUE(panel.host.messages().back().isAsync);
}

TEST_F(UpdaterPreferenceCommandsTest, TakesTheUpdatersAnswer) {
  const struct {
    std::string reply;
    const char* next;
    bool isSuppressed;
    bool isYOff;
  } cases[] = {
      {YELMUtils::buildXml("output", {{"preferenceData", kPreferences}}),
       "UPDATES_PREFERENCES_READ_COMPLETE", false, true},
      {"<output><preferenceData/></output>", "UPDATES_PREFERENCES_READ_COMPLETE", false, false},
      {"<output><preferenceData>no markup</preferenceData></output>",
       "UPDATES_PREFERENCES_READ_COMPLETE", false, false},
      {"<output><errorCode>23</errorCode></output>", "UPDATES_PREFERENCES_READ_COMPLETE", true,
       false},
      {"<output><errorCode>22</errorCode></output>", "GLOBAL_ERROR_HANDLER", false, false},
      {"<output>", "GLOBAL_ERROR_HANDLER", false, false},
      {"", "GLOBAL_ERROR_HANDLER", false, false},
  };
  std::string error;
  test::Command errorHandler(
      [&](const auto& notification) { error = static_cast<const char*>(notification.getBody()); });
  FacadeWrapper::getInstance()->registerCommand("GLOBAL_ERROR_HANDLER", &errorHandler);
  for (const auto& [reply, next, isSuppressed, isYOff] : cases) {
    SCOPED_TRACE(reply);
    panel.session.resetProxyData();
    panel.session.globalSessionData.createAndGetGlobalSessionInfoForUpdates();
    const test::SentNotifications sent;
    const NotificationDataVO answer{"onGetPreferencesComplete", reply};
    notify(notifications::ReadUpdatesPreferenceCommand::ON_GET_PREFERENCES_COMPLETE, &answer);
    EXPECT_THAT(sent.followers(), ElementsAre(next));
    EXPECT_EQ(panel.session.isUpdatesPreferenceRead, isSuppressed);
    EXPECT_EQ(panel.session.globalSessionData.updatesSessionInfo.sessionKey.empty(), isSuppressed)
        << "nobody needs the session any more";
    EXPECT_EQ(panel.session.updatesPreference->isChannelSuppressed("Y"), isYOff);
    const bool isError = std::string(next) == "GLOBAL_ERROR_HANDLER";
    EXPECT_EQ(std::exchange(error, ""), isError ? reply : "");
    EXPECT_EQ(sent.log.has(50, "Failed to read the updates preferences on the current platform"),
              isError);
  }
}

TEST_F(UpdaterPreferenceCommandsTest, RegistersTheChannelsOfWhatIsInstalled) {
  panel.host.answer("getChannelIDFromVeltoCode", [](const MessageObject& request) -> std::string {
    if (test::asksAbout(request, "{NONE}")) return "<output/>";
    return "<output><ChannelID>SUITE</ChannelID></output>";
  });
  panel.manager.updatesSessionKey = "U";
  const auto add = [&](const char* sapCode, ProductMode mode,
                       const std::vector<std::string>& codes) {
    ProductSessionData* row = panel.addRow(sapCode, "1.0");
    row->productMode = mode;
    row->installedCodes = codes;
  };
  add("DRAW", ProductMode::INSTALLED, {"{DRAW}", "{NONE}"});
  add("FILM", ProductMode::UPDATE, {"{FILM}"});
  add("NOTE", ProductMode::INSTALL, {"{NOTE}"});
  add("PLAN", ProductMode::NOT_APPLICABLE, {"{PLAN}"});
  notify(notifications::PopulateUpdaterPrefs::POPULATE_UPDATER_PREFS);
  EXPECT_THAT(requests("getChannelIDFromVeltoCode"),
              ElementsAre("<dlmargs><veltoCode>{DRAW}</veltoCode></dlmargs>",
                          "<dlmargs><veltoCode>{NONE}</veltoCode></dlmargs>",
                          "<dlmargs><veltoCode>{FILM}</veltoCode></dlmargs>"));
  EXPECT_THAT(requests("PerformSessionJob"),
              ElementsAre("<dlmargs><SessionKey>U</SessionKey><operation>addQZMUpdatePreferences"
                          "</operation><preferenceXml><QZMChannels><ChannelID>SUITE</ChannelID>"
                          "<ChannelID>SUITE</ChannelID></QZMChannels></preferenceXml></dlmargs>"));
}

TEST_F(UpdaterPreferenceCommandsTest, RegistersAnEmptyListToo) {
  const test::SentNotifications sent;
  panel.manager.updatesSessionKey = "U";
  panel.host.answer("PerformSessionJob", "<output><result>failed</result></output>");
  notify(notifications::PopulateUpdaterPrefs::POPULATE_UPDATER_PREFS);
  EXPECT_THAT(requests("PerformSessionJob"), testing::SizeIs(1));
  EXPECT_TRUE(sent.log.has(40, "addQZMProductsInUpdaterPref failed!"));
  EXPECT_THAT(sent.followers(), IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
