#include "global/Preferences.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

std::vector<std::string> flagsOf(const GlobalPreference& preference) {
  return {preference.wasQZ2016BannerCancelClicked.get(),
          preference.wasQZ2015_1_BannerCancelClicked.get(),
          preference.wasCurVersionUnApplicableBannerCancelClicked.get(),
          preference.wasUpdateAllHidden.get()};
}

TEST(GlobalPreference, WritesEachSavedValueInItsElement) {
  GlobalPreference preference;
  preference.proxyUserName.set("user");
  preference.proxyPassword.set("secret");
  preference.wasQZ2016BannerCancelClicked.set("1");
  preference.wasQZ2015_1_BannerCancelClicked.set("2");
  preference.wasCurVersionUnApplicableBannerCancelClicked.set("3");
  preference.wasUpdateAllHidden.set("4");
  preference.lastVisitedCreativeField.set("Photo & Film");
  std::string xml;
  ASSERT_TRUE(preference.serializePrefIntoXml(xml));
  EXPECT_EQ(xml,
            "<globalPref><qzmVersion></qzmVersion>"
            "<wasQZ2016BannerCancelClicked>1</wasQZ2016BannerCancelClicked>"
            "<wasQZ2015_1_BannerCancelClicked>2</wasQZ2015_1_BannerCancelClicked>"
            "<wasCurVersionUnApplicableBannerCancelClicked>3"
            "</wasCurVersionUnApplicableBannerCancelClicked>"
            "<wasUpdateAllHidden>4</wasUpdateAllHidden>"
            "<lastVisitedCreativeField>Photo &amp; Film</lastVisitedCreativeField></globalPref>");

  GlobalPreference copy;
  ASSERT_TRUE(copy.deserializePrefFromString("<qzmPreferences>" + xml + "</qzmPreferences>"));
  EXPECT_THAT(flagsOf(copy), ElementsAre("1", "2", "3", "4"));
  EXPECT_EQ(copy.lastVisitedCreativeField.get(), "Photo & Film");
}

TEST(GlobalPreference, WhatIsMissingOrEmptyIsNotSet) {
  for (const char* document :
       {"<qzmPreferences/>", "<qzmPreferences><globalPref/></qzmPreferences>",
        "<qzmPreferences><globalPref><qzmVersion>9</qzmVersion><wasUpdateAllHidden/></globalPref>"
        "</qzmPreferences>"}) {
    GlobalPreference preference;
    preference.wasUpdateAllHidden.set("1");
    preference.lastVisitedCreativeField.set("Photo");
    EXPECT_TRUE(preference.deserializePrefFromString(document));
    EXPECT_THAT(flagsOf(preference), ElementsAre("0", "0", "0", "0")) << document;
    EXPECT_EQ(preference.lastVisitedCreativeField.get(), "");
    EXPECT_EQ(preference.qzmVersion.get(), "");
  }
}

TEST(AppsProductSessionPreferences, WritesAndReadsTheInstallSettings) {
  using Preferences = AppsProductSessionPreferences;
  const struct {
    Preferences::OldVersionPreferenceEnum choice;
    const char* text;
    Preferences::OldVersionPreferenceEnum readBack;
  } cases[] = {
      {Preferences::REMOVE, "true", Preferences::REMOVE},
      {Preferences::RETAIN, "false", Preferences::RETAIN},
      {Preferences::OTHER, "", Preferences::RETAIN},
  };
  for (const auto& [choice, text, readBack] : cases) {
    Preferences preferences;
    preferences.installLanguage.set("de_DE");
    preferences.installLocation.set("/Apps <1>");
    preferences.oldVersionPreference = choice;
    std::string xml;
    ASSERT_TRUE(preferences.serializePrefIntoXml(xml));
    EXPECT_EQ(xml,
              "<prodPref><installLanguage>de_DE</installLanguage>"
              "<installLocation>/Apps &lt;1&gt;</installLocation><removeOldVersions>" +
                  std::string(text) + "</removeOldVersions></prodPref>");

    Preferences copy;
    ASSERT_TRUE(copy.deserializePrefFromString("<qzmPreferences>" + xml + "</qzmPreferences>"));
    EXPECT_EQ(copy.installLanguage.get(), "de_DE");
    EXPECT_EQ(copy.installLocation.get(), "/Apps <1>");
    EXPECT_EQ(copy.oldVersionPreference, readBack);
  }
}

TEST(AppsProductSessionPreferences, TheLanguageIsNeverEmptyOnceRead) {
  AppsProductSessionPreferences preferences;
  preferences.installLanguage.set("de_DE");
  preferences.installLocation.set("/Apps");
  EXPECT_TRUE(preferences.deserializePrefFromString("<qzmPreferences></qzmPreferences>"));
  EXPECT_EQ(preferences.installLanguage.get(), "de_DE");
  EXPECT_EQ(preferences.installLocation.get(), "/Apps");

  EXPECT_TRUE(preferences.deserializePrefFromString(
      "<qzmPreferences><prodPref><installLanguage/></prodPref></qzmPreferences>"));
  EXPECT_EQ(preferences.installLanguage.get(), "en_US");

  preferences.resetPref();
  EXPECT_EQ(preferences.installLanguage.get(), "");
  EXPECT_EQ(preferences.installLocation.get(), "");
  EXPECT_TRUE(preferences.deserializePrefFromString("<qzmPreferences/>"));
  EXPECT_EQ(preferences.installLanguage.get(), "en_US");
}

// The store's own error document is no user's choice of defaults.
TEST(Preferences, AnythingElseThanPreferencesChangesNothing) {
  for (const char* text : {"", "Failure", "<qzmPreferences><prodPref>", "<output/>"}) {
    GlobalPreference global;
    global.wasUpdateAllHidden.set("1");
    EXPECT_FALSE(global.deserializePrefFromString(text)) << text;
    EXPECT_EQ(global.wasUpdateAllHidden.get(), "1");

    AppsProductSessionPreferences product;
    product.installLanguage.set("de_DE");
    product.oldVersionPreference = AppsProductSessionPreferences::REMOVE;
    EXPECT_FALSE(product.deserializePrefFromString(text)) << text;
    EXPECT_EQ(product.installLanguage.get(), "de_DE");
    EXPECT_EQ(product.oldVersionPreference, AppsProductSessionPreferences::REMOVE);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
