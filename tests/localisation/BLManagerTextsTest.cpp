#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "core/manager/BLManager.h"
#include "tests/localisation/EnglishService.h"
#include "tests/localisation/StartupDocuments.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr char kStartup[] =
    "<CommandLineArguments><appletID>AppdAvuve_DE</appletID><appletVersion>1.0</appletVersion>"
    "<appletDIR>/applets/Apps</appletDIR></CommandLineArguments>";

class BLManagerTextsTest : public testing::Test {
 protected:
  ~BLManagerTextsTest() override { manager.finalize(""); }

  int start() { return manager.initialize(kStartup, &host.record); }

  // The requests that look into a folder of dictionaries. The worker's own look into another.
  std::vector<std::string> requests(const std::string& folder) const {
    std::vector<std::string> documents;
    for (const MessageObject& message : host.messages()) {
      const bool isThere = message.xmlData.find("<path>" + folder + "</path>") != std::string::npos;
      if (message.message == "LocalizeData" && isThere) documents.push_back(message.xmlData);
    }
    return documents;
  }

  test::ScriptedHost host;
  ProductsAppBLManager& manager = *ProductsAppBLManager::GetInstance();
};

TEST_F(BLManagerTextsTest, AsksForMostTextsAtOnce) {
  host.answer("LocalizeData", test::answerInEnglish);
  EXPECT_EQ(start(), 0);
  EXPECT_THAT(
      requests("/applets/resource/Dictionary"),
      ElementsAre(test::kBatchedRequest, HasSubstr("/Processing="),
                  HasSubstr("/QZ2015_1Banner/HeaderText="), HasSubstr("/QZ2015_1Banner/BodyText="),
                  HasSubstr("/QZ2015_1Banner/LinkText="), HasSubstr("/QZ2016Banner/HeaderText="),
                  HasSubstr("/QZ2016Banner/BodyText="), HasSubstr("/QZ2016Banner/LinkText="),
                  HasSubstr("/QZ2016Banner/LinkURL="), HasSubstr("/FotaraBanner/InputPlaceHolder="),
                  HasSubstr("/FotaraBanner/ActionButton=")));

  const AppsPanelUIStrings& strings = manager.getUIStrings();
  EXPECT_EQ(strings.initPayload(), test::kEnglishInit);
  // The texts that "INIT" doesn't tell.
  const std::pair<std::string, const char*> others[] = {
      {strings.commonRuvDownloadLink, "http://www.velto.invalid/go/veltolumoraapp"},
      {strings.commonGoSupportLink, "http://www.velto.invalid/go/customer_support"},
      {strings.qz2015BannerHeaderText, "The 2015 release of Lumora is here."},
      {strings.qz2015BannerBodyText, "Look for the new \"QZ (2015)\" apps below."},
      {strings.qz2015BannerLinkText, "See what's new"},
      {strings.qz2015_1BannerHeaderText, "The latest release of Lumora is here."},
      {strings.qz2015_1BannerBodyText, "Update your apps below. Now integrated with Velto Fotara"},
      {strings.qz2015_1BannerLinkText, "See what's new"},
      {strings.qz2016BannerHeaderText, "We've got something new for you."},
      {strings.qz2016BannerBodyText,
       "The latest release of Lumora is here. Update your apps to get all the new features."},
      {strings.qz2016BannerLinkText, "See what's new"},
      {strings.qz2016BannerLinkURL, "http://www.velto.invalid/go/apps_qz2015_2_whatsnew_help"},
      {strings.curVersionUnApplicableBannerBodyText,
       "Lumora (2015) requires Mac OS X 10.9 or higher. Please update your operating system before "
       "installing the 2015 release of the Lumora applications."},
      {strings.curVersionUnApplicableBannerLinkText, "Learn More"},
      {strings.updateAllTitleText, "Update all my apps to QZ ({0})"},
      {strings.updateAllButtonText, "Update All"},
      {strings.updateAllLinkText, "Learn More About Updating"},
      {strings.curVersionWhatsNew, "http://www.velto.invalid/go/apps_qz2015_whatsnew_help"},
      {strings.curVersionOSSupport, "http://www.velto.invalid/go/apps_qz2015_os_support_help"},
      {strings.curVersionUpdatesHelp, "http://www.velto.invalid/go/apps_qz2015_updates_help"},
      {strings.mobileAppsLink, "http://www.velto.invalid/go/apps_qz2015_mobileapps_list"},
  };
  for (const auto& [text, expected] : others) EXPECT_EQ(text, expected);
}

TEST_F(BLManagerTextsTest, StartsWithoutTextsWhenNothingAnswers) {
  EXPECT_EQ(start(), 0);
  EXPECT_EQ(requests("/applets/resource/Dictionary").size(), 194u);
  const AppsPanelUIStrings& strings = manager.getUIStrings();
#define UI_STRING(member, request, element, literal) EXPECT_EQ(strings.member, "");
#include "localisation/UIStringTable.def"
}

TEST_F(BLManagerTextsTest, KeepsWhatTheFirstReplyAnswers) {
  host.answer("LocalizeData",
              "<localizedData><data toLocalize=\"A=a\">first</data>"
              "<data toLocalize=\"A=a\">second</data><data toLocalize=\"B=b\"/>"
              "<data>nameless</data></localizedData>");
  start();
  const struct {
    const char* literal;
    const char* text;
    std::size_t requests;
  } cases[] = {
      {"A=a", "second", 0}, {"B=b", "", 0}, {"", "nameless", 0},
      {"A =a", "first", 1},  // that of the first answer, whatever it says it is for
      {"A =a", "first", 2},  // not kept
  };
  for (const auto& [literal, text, count] : cases) {
    EXPECT_EQ(manager.getLocalizedString(literal, "/Other"), text) << literal;
    EXPECT_EQ(requests("/Other").size(), count) << literal;
  }
}

TEST_F(BLManagerTextsTest, AsksForTheAppletsLanguage) {
  start();
  EXPECT_EQ(manager.getLocaleForApplet(), "en_US") << "nobody answers";
  std::string question;
  host.answer("GetLocaleForApplet", [&](const MessageObject& message) {
    question = message.targetID + test::markup(message.xmlData);
    return "de_DE";
  });
  EXPECT_EQ(manager.getLocaleForApplet(), "de_DE");
  EXPECT_EQ(question,
            "LocManager_CoreExt<localize><appletID>AppdAvuve_DE</appletID><appletVersion>1.0"
            "</appletVersion><path>/applets/resource/Dictionary</path></localize>");
}

TEST(BLManagerCaptionsTest, AreAskedForWithThePanelsPrefix) {
  const test::ScriptedHost host;
  EXPECT_TRUE(ProductsAppBLManager::GetInstance()->initPrefsLocalization());
  std::vector<std::string> keys;
  for (const MessageObject& message : host.messages()) {
    keys.push_back(test::textsToLocalize(message).at(0));
  }
  const std::string prefix = "$$$/VORQ/AppsPanel/";
  EXPECT_THAT(
      keys,
      ElementsAre(prefix + "Settings", prefix + "applanguageMac", prefix + "installLocationMac",
                  prefix + "Choose", prefix + "ShowHideNotifications", prefix + "SelectAll",
                  prefix + "TimelineEvents", prefix + "OSNotificationsMac",
                  prefix + "KeepLatestVersionsMac", prefix + "KeepLatestVersionsDescriptionMac",
                  prefix + "AppHasBeenUpdated", prefix + "AppUpdateAvailableMac",
                  prefix + "AppInstalledMac", prefix + "NewAppAvailable"));
}

}  // namespace
}  // namespace velto::ProductsPanel
