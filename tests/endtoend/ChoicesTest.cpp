/*
 * Drives the panel from catalogue to disk and checks which versions are left once the user,
 * another program or an installer has decided about the older ones. The fixtures derive from
 * Choices, and most of them just put another catalogue() in place, which SetUp hands to the
 * desktop before the base class sets itself up. A test clicks rows or sends a request, answers the
 * dialog, waits for a row's mode and then for rest, and compares installed(), which reads the
 * folders on disk. The suite's parameter names the installers that the catalogue has builds for,
 * so the same story runs once for each way of installing.
 */
#include <filesystem>
#include <future>
#include <set>
#include <sstream>

#include "tests/endtoend/UpdatablePanel.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

// What the user has chosen for an install counts until the install has ended, and nothing is
// removed that he wasn't asked about.
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

constexpr char kDownloadManager[] = "ZORB";
constexpr char kSetup[] = "zvPackage";
constexpr char kOptions[] = "FullAppUpdateConfirmationWithAdvancedOptions";
constexpr auto FAILED = velto::ProductsPanel::ZVProgressType::FAILED;

// DRAW 2.0 can be installed beside 1.0, or replace it: the user is asked.
class Choices : public test::TroubledPanel, public testing::WithParamInterface<const char*> {
 protected:
  void SetUp() override {
    // The call is virtual and made here rather than in a constructor, so that the override of a
    // derived fixture is used. Catalogue and features have to be in place before
    // TroubledPanel::SetUp() runs.
    desktop.state.catalogue = catalogue();
    // The first feature brings the dialog about older versions. The second one has a retry install
    // the ZORB build of a product that "Setup" can't install.
    desktop.state.user().features = {
        {"dxv.v1.apps.QZ2015UpdateWorkflow", {}},
        {"dxv.v1.apps.zvErrorCodes",
         {.data = "<error-codes><error-code>104</error-code></error-codes>"}}};
    TroubledPanel::SetUp();
  }

  virtual std::string catalogue() const {
    return products(version("DRAW", "1.0") + version("DRAW", "2.0"));
  }
  static std::string products(const std::string& products) {
    return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup>"
           "<products>" +
           products + "</products></channel></channels>";
  }
  // Returns builds for each of the installers that the test's parameter names.
  static std::string builds(const std::string& code, const std::string& number) {
    // For DRAW and 2.0 this is "DRAW-2.0". It serves as package code and as folder of the
    // manifest, and in braces as the product code under which the tests look up installed builds.
    const std::string id = code + "-" + number;
    const std::string urls = "<urls><manifestURL>/" + id + "/manifest.xml</manifestURL></urls>";
    std::string builds;
    // The parameter is split at spaces: "ZORB" gives two language sets, and "zvPackage ZORB" gives
    // four, those of zvPackage first.
    std::istringstream installers(GetParam());
    for (std::string installer; installers >> installer;) {
      for (const char* language : {"en_US", "de_DE"}) {
        // The product version is the number with ".1" added, such as '1.0.1'.
        // FailedUpdate::offerUpdate() searches for exactly this text with its single quotes, so a
        // change here has to be made there too.
        builds += test::languageSet("packageType='" + installer + "' productCode='{" + id +
                                        "}' packageCode='" + id + "' baseVersion='" + number +
                                        "' productVersion='" + number + ".1'",
                                    language, urls);
      }
    }
    return builds;
  }
  static std::string version(const std::string& code, const std::string& number,
                             const std::string& elements = "") {
    YELMUtils::XmlFields entries;
    // Any number but 1.0 gets this entry, 3.0 as well, which makes 1.0 the version that the others
    // update.
    if (number != "1.0") entries.emplace_back("updateVersion", "1.0-");
    return test::product(code, number, entries, test::platform("OSX10-64", builds(code, number)),
                         "<groups>2015</groups>" + elements);
  }
  // Returns a catalogue in which the medium of DRAW 2.0 removes 1.0.
  static std::string upgrade() {
    // The additions are spliced into the finished text, each directly behind the text that is
    // searched for, which itself stays. The double quotes in version="2.0" keep the search away
    // from baseVersion='2.0', which builds() writes with single ones. {DRAW-1.0} is the product
    // code that builds() gives to 1.0.
    std::string newVersion = version("DRAW", "2.0");
    for (const auto& [text, more] :
         {std::pair("version=\"2.0\"", " upgradesOlderVersion=\"true\""),
          std::pair("</urls>",
                    "<upgradeProductCodes><productCode>{DRAW-1.0}</productCode>"
                    "</upgradeProductCodes>")}) {
      newVersion = StringUtils::StringFindAndReplace(newVersion, text, std::string(text) + more);
    }
    return products(version("DRAW", "1.0") + newVersion);
  }

  // Returns all installed versions, such as "DRAW 1.0".
  std::set<std::string> installed() const {
    // A set sorts by text, so expectations with ElementsAre must list names in that order; "DRAW
    // 10.0" would come before "DRAW 9.0".
    std::set<std::string> names;
    for (const auto& folder : std::filesystem::directory_iterator(machine / "Applications")) {
      const std::string name = folder.path().filename();
      // Keeps the first word and the last one, so that words between them don't matter. The name
      // needs at least one space: without it rfind() returns npos, and substr() throws.
      names.insert(name.substr(0, name.find(' ')) + name.substr(name.rfind(' ')));
    }
    return names;
  }
  // Answers with "tertiary" before "primary" because values for the boxes are passed; tests that
  // pass none send "primary" alone. After {true, true} the tests expect older versions to be gone,
  // after {false, false} to stay. A failed assertion leaves only this helper, and the test itself
  // goes on.
  void answerOptions(const std::vector<bool>& boxes) {
    ASSERT_EQ(waitForDialog(), kOptions) << story();
    host::answerDialog(desktop, "tertiary");
    host::answerDialog(desktop, "primary", boxes);
  }
};

// GoogleTest accepts only letters, digits and underscores in the names of parameters, so
// "zvPackage ZORB" becomes "zvPackageAndZORB".
constexpr auto kNameOfInstaller = [](const auto& info) {
  return StringUtils::StringFindAndReplace(info.param, " ", "And");
};

// 2.0 is chosen while 1.0 is still being installed. The test answers no dialog, so nobody has
// agreed to a removal, and 2.0 must not take 1.0 away when its turn comes.
TEST_P(Choices, VersionsThatTheUserInstallsStay) {
  click("DRAW_1.0", "download");
  ASSERT_TRUE(waitForMode("DRAW_1.0", "progress")) << story();
  click("DRAW_2.0", "download");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 1.0", "DRAW 2.0"));
}

// With an empty prefix the tests are called Choices.VersionsThatTheUserInstallsStay/ZORB and the
// same with /zvPackage.
INSTANTIATE_TEST_SUITE_P(, Choices, testing::Values(kDownloadManager, kSetup), kNameOfInstaller);

// An install of DRAW 2.0 also installs NOTE 2.0.
class ReferringProduct : public Choices {
 protected:
  std::string catalogue() const override {
    const std::string reference =
        "<referencedProducts><referencedProduct sequence='POST'><sapCode>NOTE</sapCode>"
        "<version>2.0</version></referencedProduct></referencedProducts>";
    // NOTE 1.0 is there so that a test can have an older NOTE on disk when DRAW 2.0 brings NOTE
    // 2.0 along.
    return products(version("DRAW", "1.0") + version("DRAW", "2.0", reference) +
                    version("NOTE", "1.0") + version("NOTE", "2.0"));
  }
};

// No older DRAW is installed, so the test meets no question about older versions. NOTE 1.0 would
// be removed without anybody having been asked.
TEST_P(ReferringProduct, LeavesOlderVersionsOfTheOtherOneAlone) {
  install("NOTE_1.0");
  install("DRAW_2.0");
  // This row was never clicked. Waiting for it, and not for DRAW_2.0, makes sure that the
  // referenced product has been installed as well.
  ASSERT_TRUE(waitForMode("NOTE_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 2.0", "NOTE 1.0", "NOTE 2.0"));
}

// The counterpart of the test above: DRAW 1.0 brings up the dialog, and the answer given for DRAW
// holds for the NOTE that comes along, so NOTE 1.0 goes too.
TEST_P(ReferringProduct, HandsOnWhatTheUserChose) {
  install("NOTE_1.0");
  install("DRAW_1.0");
  click("DRAW_2.0", "update");
  answerOptions({true, true});
  ASSERT_TRUE(waitForMode("NOTE_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 2.0", "NOTE 2.0"));
}

INSTANTIATE_TEST_SUITE_P(, ReferringProduct, testing::Values(kDownloadManager, kSetup),
                         kNameOfInstaller);

// --- An older version that replaces another one ---

// 10.0 replaces 9.0, and 9.0 replaces 8.0.
class OlderReplacement : public Choices {
 protected:
  // The calls reach this class's own version(), which hides the one in Choices and takes the
  // entries as they are instead of deriving them from the number.
  std::string catalogue() const override {
    return products(version("8.0", {}) + version("9.0", replacing("8.0")) +
                    version("10.0", replacing("9.0")));
  }

 private:
  // For "8.0" the entries are updateVersion 8.0 and uninstallVersions "8.0,true". Each version
  // names just the one before it, so 10.0 says nothing about 8.0.
  static YELMUtils::XmlFields replacing(const std::string& older) {
    return {{"updateVersion", older},
            {"uninstallVersions", older + ",true"},
            {"FullAppUpdateDialogData",
             "<FullAppUpdateDialogData><useCurrentVersionUpdateDialogData>true"
             "</useCurrentVersionUpdateDialogData></FullAppUpdateDialogData>"}};
  }
  static std::string version(const std::string& number, const YELMUtils::XmlFields& entries) {
    return test::product("DRAW", number, entries,
                         test::platform("OSX10-64", builds("DRAW", number)),
                         "<groups>2015</groups>");
  }
};

TEST_P(OlderReplacement, RemovesWhatTheUserWantsToGo) {
  // The row of the next version offers itself as an update of the installed one.
  click("DRAW_8.0", "download");
  // The mode of the row for 9.0 tells that 8.0 is installed. In the same way the row for 10.0
  // tells below that 9.0 is.
  ASSERT_TRUE(waitForMode("DRAW_9.0", "update")) << story();
  ASSERT_TRUE(waitForRest());
  click("DRAW_9.0", "download");
  // The dialog comes although "download" and not "update" was clicked, because 8.0 is installed.
  // The removal has to happen even though 9.0 isn't the latest version itself.
  answerOptions({true, true});
  ASSERT_TRUE(waitForMode("DRAW_10.0", "update")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 9.0"));
}

INSTANTIATE_TEST_SUITE_P(, OlderReplacement, testing::Values(kDownloadManager, kSetup),
                         kNameOfInstaller);

// --- A version before the latest, which another program wants ---

class RequestedVersion : public Choices {
 protected:
  // 2.0 lies between 1.0 and 3.0, so it updates the installed version without being the latest.
  // The search text is repeated in the replacement, which puts the new entry right behind the
  // opening tag.
  std::string catalogue() const override {
    std::string wanted = version("DRAW", "2.0");
    wanted = StringUtils::StringFindAndReplace(
        wanted, "<custom-data>",
        "<custom-data><custom-entry key='showInPrevVersion'><value>false</value></custom-entry>");
    return products(version("DRAW", "1.0") + wanted + version("DRAW", "3.0"));
  }
};

TEST_P(RequestedVersion, RemovesWhatTheUserWantsToGo) {
  install("DRAW_1.0");
  // The request names 2.0, so 3.0 must not be installed in its place. The user is asked about 1.0
  // just as after a click.
  tell("ProcessCommandLine",
       "<args relaunch=\"true\"><appMode>Install</appMode><sapCode>DRAW</sapCode>"
       "<productVersion>2.0</productVersion></args>");
  answerOptions({true, true});
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 2.0"));
}

INSTANTIATE_TEST_SUITE_P(, RequestedVersion, testing::Values(kDownloadManager, kSetup),
                         kNameOfInstaller);

// --- Another program has installed the older version, and the panel can't remove it ---

class ForeignVersion : public Choices {
 protected:
  void SetUp() override {
    // The product has to be there before the panel is set up. Its code has no braces, whereas
    // builds() writes {DRAW-1.0}, so no build in the catalogue has the code of this installed
    // product.
    test::addInstalled(desktop, "DRAW-1.0", "DRAW 1.0");
    Choices::SetUp();
  }
};

// The first option is shown and the second, about the older version, is hidden, since the panel
// could not keep that promise. The answer therefore carries no values for boxes.
TEST_P(ForeignVersion, IsNotPromisedToGo) {
  ASSERT_EQ(shown("DRAW_1.0", "manageoptions"), "UninstallUnavailable{|}0");
  click("DRAW_2.0", "update");
  ASSERT_EQ(waitForDialog(), kOptions) << story();
  EXPECT_EQ(host::textAt(desktop.state.dialog.get(), "//option[1]/@show"), "true");
  EXPECT_EQ(host::textAt(desktop.state.dialog.get(), "//option[2]/@show"), "false");
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
}

INSTANTIATE_TEST_SUITE_P(, ForeignVersion, testing::Values(kDownloadManager), kNameOfInstaller);

// --- The new version's own installer removes the older one ---

class UpgradingVersion : public Choices {
 protected:
  std::string catalogue() const override { return upgrade(); }
};

// So the user has no choice, and other programs are told of the removal.
TEST_P(UpgradingVersion, TellsThatTheOlderOneGoes) {
  install("DRAW_1.0");
  click("DRAW_2.0", "update");
  ASSERT_EQ(waitForDialog(), kOptions) << story();
  // The removal is the last option. It has to be ticked and fixed, because the medium removes 1.0
  // whatever the user says.
  const std::string box = "//option[last()]/@";
  EXPECT_EQ(host::textAt(desktop.state.dialog.get(), box + "checked"), "1");
  EXPECT_EQ(host::textAt(desktop.state.dialog.get(), box + "isEditable"), "false");
  host::answerDialog(desktop, "tertiary");
  // The second value is false, as if the user had refused the removal. 1.0 goes nevertheless, and
  // the announcements have to say so.
  host::answerDialog(desktop, "primary", {true, false});
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  // Exactly three changes are allowed, so the removal is told once, not again for the user's
  // choice. Their order is left open.
  EXPECT_THAT(changes(), UnorderedElementsAre("Install 1.0", "Uninstall 1.0", "Install 2.0"));
  EXPECT_THAT(installed(), ElementsAre("DRAW 2.0"));
}

INSTANTIATE_TEST_SUITE_P(, UpgradingVersion, testing::Values(kDownloadManager), kNameOfInstaller);

// 1.0 is installed in English, and the user installs 2.0 in German. PLAY brings 2.0 along.
class UpgradeInAnotherLanguage : public Choices {
 protected:
  std::string catalogue() const override {
    const std::string reference =
        "<referencedProducts><referencedProduct sequence='POST'><sapCode>DRAW</sapCode>"
        "<version>2.0</version></referencedProduct></referencedProducts>";
    // Here each language has a product code of its own, such as {DRAW-1.0-en_US}. 2.0 lists the
    // codes of both languages, so its German build removes the English 1.0 too.
    return products(version("PLAY", "1.0", reference) + inBothLanguages("1.0", "") +
                    StringUtils::StringFindAndReplace(
                        inBothLanguages("2.0",
                                        "<upgradeProductCodes><productCode>{DRAW-1.0-en_US}"
                                        "</productCode><productCode>{DRAW-1.0-de_DE}</productCode>"
                                        "</upgradeProductCodes>"),
                        "version=\"2.0\"", "version=\"2.0\" upgradesOlderVersion=\"true\""));
  }
  // Installs 1.0 in English, and begins to install 2.0 in German, or the product that brings it.
  void beginUpgrade(const std::string& row = "DRAW_2.0") {
    // 1.0 must be installed before the language changes, or it would not be the English one.
    install("DRAW_1.0");
    host::setPreference(desktop, "selectedLanguage", "de_DE");
    // The row offers "install" and not "update", since no German 1.0 is there. This also shows
    // that the panel has taken up the new language, so the wait is needed for the row of PLAY as
    // well.
    ASSERT_TRUE(waitForMode("DRAW_2.0", "install")) << story();
    click(row, "download");
  }
  // Whether DRAW 2.0 was told whether to take over the settings of an older version.
  static bool isToldAboutSettings() {
    std::string folder;
    YELMUtils::FileUtils::GetDirectoryPath(YELMUtils::FileUtils::UserVelto, folder);
    // Only the existence of the entry counts; what it says isn't read.
    return std::filesystem::exists(folder + "/YELM/com.velto.vorq.apps/QZPrefMigration/DRAW_2.0");
  }

 private:
  // Writes ZORB builds whatever the parameter is, so this suite is instantiated with the download
  // manager alone.
  static std::string inBothLanguages(const std::string& number, const std::string& elements) {
    std::string builds;
    for (const std::string language : {"en_US", "de_DE"}) {
      const std::string id = "DRAW-" + number + "-" + language;
      builds += test::languageSet(
          "packageType='ZORB' productCode='{" + id + "}'", language,
          "<urls><manifestURL>/" + id + "/manifest.xml</manifestURL></urls>" + elements);
    }
    return test::product("DRAW", number, {{"updateVersion", "1.0-"}},
                         test::platform("OSX10-64", builds), "<groups>2015</groups>");
  }
};

// The dialog comes with a feature.
TEST_P(UpgradeInAnotherLanguage, SaysNothingAboutSettingsIfNobodyWasAsked) {
  // SetUp has already run with the feature on, so the change has to be passed on with
  // tellFeatures() before the upgrade begins.
  desktop.state.user().features["dxv.v1.apps.QZ2015UpdateWorkflow"].isOn = false;
  desktop.tellFeatures();
  beginUpgrade();
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 2.0"));
  EXPECT_FALSE(isToldAboutSettings());
}

TEST_P(UpgradeInAnotherLanguage, SaysNothingAboutSettingsWhenAnotherProductBringsIt) {
  desktop.state.user().features["dxv.v1.apps.QZ2015UpdateWorkflow"].isOn = false;
  desktop.tellFeatures();
  // PLAY is clicked, and DRAW 2.0 arrives only as its referenced product. The medium still removes
  // DRAW 1.0, but no choice about settings was made, so none may be recorded.
  beginUpgrade("PLAY_1.0");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 2.0", "PLAY 1.0"));
  EXPECT_FALSE(isToldAboutSettings());
}

TEST_P(UpgradeInAnotherLanguage, TellsThatTheOlderOneGoes) {
  beginUpgrade();
  ASSERT_EQ(waitForDialog(), kOptions) << story();
  EXPECT_EQ(host::textAt(desktop.state.dialog.get(), "//option[last()]/@isEditable"), "false");
  // This answer makes the difference to the two tests above: now the user has been asked, and the
  // entry about settings must exist.
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_TRUE(isToldAboutSettings());
  EXPECT_THAT(changes(), UnorderedElementsAre("Install 1.0", "Uninstall 1.0", "Install 2.0"));
  // The removal has to be announced with the language of the version that goes, en_US, and not
  // with de_DE, in which the new one is installed.
  EXPECT_THAT(
      desktop.received(),
      testing::Contains(testing::Field(
          &host::Message::data, testing::AllOf(testing::HasSubstr("<eventType>Uninstall<"),
                                               testing::HasSubstr("<productLanguage>en_US<")))));
}

INSTANTIATE_TEST_SUITE_P(, UpgradeInAnotherLanguage, testing::Values(kDownloadManager),
                         kNameOfInstaller);

// --- While the update waits, the user chooses another language ---

class WaitingUpdate : public Choices {
 protected:
  WaitingUpdate() { desktop.state.isLanguageHeeded = true; }
  std::string catalogue() const override {
    // NOTE gets ZORB builds for either parameter: with zvPackage the name is replaced, with ZORB
    // nothing is found and the text stays. The test depends on this, as it blocks NOTE at
    // "startDownload".
    const std::string other =
        StringUtils::StringFindAndReplace(version("NOTE", "1.0"), kSetup, kDownloadManager);
    return products(version("DRAW", "1.0") + version("DRAW", "2.0") + version("DRAW", "3.0") +
                    other);
  }
};

TEST_P(WaitingUpdate, RemovesAllThatTheUserWantsToGo) {
  // The newer one comes first. In the other order 2.0 would find 1.0 installed, and the dialog
  // about older versions could come up.
  for (const char* older : {"DRAW_2.0", "DRAW_1.0"}) {
    click(older, "download");
    ASSERT_TRUE(waitForRest());
  }
  const test::Fault busyServer{"", "NOTE_1.0", "startDownload"};
  cause(busyServer);
  click("NOTE_1.0", "download");
  // The update of DRAW may be clicked only when NOTE is already stuck at its download; otherwise
  // DRAW might go first and wouldn't have to wait. The check for an empty list must precede
  // back().
  ASSERT_TRUE(waitUntil([this] {
    return !sentTo("AppsPanel_IL").empty() && sentTo("AppsPanel_IL").back().name == "startDownload";
  }));
  click("DRAW_3.0", "update");
  answerOptions({true, true});
  ASSERT_TRUE(waitForMode("DRAW_3.0", "progress")) << story();
  // The order matters: the user has answered, the update is still waiting, and now the language
  // changes. What he chose for the English versions must survive that.
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  // Mending the fault and cancelling NOTE clears the way for the waiting update.
  repair(busyServer);
  click("NOTE_1.0", "cancel");
  // The folder of 3.0 may appear before both older versions are gone, so the list is compared only
  // after waitForRest().
  ASSERT_TRUE(waitUntil([this] { return installed().contains("DRAW 3.0"); })) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 3.0"));
}

INSTANTIATE_TEST_SUITE_P(, WaitingUpdate, testing::Values(kDownloadManager, kSetup),
                         kNameOfInstaller);

// --- An update of the older version has failed ---

class FailedUpdate : public Choices {
 protected:
  FailedUpdate() { desktop.state.updates = test::updates({"DRAW/1.1"}); }

  // Offers an update of DRAW 1.0: to the download manager in the updater's document, to "Setup" as
  // a newer build in the catalogue.
  void offerUpdate() {
    // With the quotes, only the builds of 1.0 match; '2.0.1' stays as it is. The text in the
    // desktop's state is edited, not catalogue(), so this works for derived fixtures too.
    desktop.state.catalogue =
        StringUtils::StringFindAndReplace(desktop.state.catalogue.text(), "'1.0.1'", "'1.0.2'");
    // Counted before the refresh is asked for, since a run that ended in between would otherwise
    // be missed and the wait would want one more.
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
    ASSERT_TRUE(waitForMode("DRAW_1.0", "update")) << story();
  }

  void expectToGiveWay() {
    // The conversion to std::string makes this compare text; two const char* would be compared as
    // pointers. Each installer fails at its own step of an update. The code is 105 because SetUp
    // lists 104 as one that brings the ZORB build on a retry, which isn't wanted here.
    const test::Fault fault =
        GetParam() == std::string(kSetup)
            ? test::Fault{"", "DRAW_1.0", test::failure("zvpimInstallProduct", FAILED, 105)}
            : test::Fault{"",
                          "DRAW_1.0",
                          "installUpdates",
                          "",
                          "UpdaterInstallError",
                          {{"errorType", "UpdateInstallFailed"}, {"errorCode", "30"}}};
    // Works in this order: 1.0 is installed, then its update is offered and fails, and the fault
    // is mended before 2.0 is chosen. The row with the error is still there when the removal of
    // 1.0 begins.
    click("DRAW_1.0", "download");
    ASSERT_TRUE(waitUntil([this] { return announcements().size() == 1; })) << story();
    ASSERT_TRUE(waitForRest());
    offerUpdate();
    cause(fault);
    click("DRAW_1.0", "update");
    ASSERT_TRUE(waitForMode("DRAW_1.0", "error")) << story();
    repair(fault);
    click("DRAW_2.0", "update");
    answerOptions({true, true});
    ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
    ASSERT_TRUE(waitForRest());
    EXPECT_EQ(desktop.state.dialog.get(), "");
    // The failed row has to vanish along with its product instead of offering a retry for
    // something that is gone.
    EXPECT_EQ(shown("DRAW_1.0", "mode"), "no row");
    // One announcement is right even if the user's choice and the medium both ask for the removal,
    // as in FailedUpdateBeforeAnUpgrade.
    EXPECT_EQ(std::ranges::count(changes(), "Uninstall 1.0"), 1);
    EXPECT_THAT(installed(), ElementsAre("DRAW 2.0"));
  }
};

TEST_P(FailedUpdate, GivesWayToTheRemovalThatTheUserChose) {
  expectToGiveWay();
}

INSTANTIATE_TEST_SUITE_P(, FailedUpdate, testing::Values(kDownloadManager, kSetup),
                         kNameOfInstaller);

// Repeats the story with a 2.0 whose medium removes 1.0, so the failed row must also give way when
// the panel doesn't do the removal itself.
class FailedUpdateBeforeAnUpgrade : public FailedUpdate {
 protected:
  std::string catalogue() const override { return upgrade(); }
};

TEST_P(FailedUpdateBeforeAnUpgrade, GivesWayToTheMedium) {
  expectToGiveWay();
}

INSTANTIATE_TEST_SUITE_P(, FailedUpdateBeforeAnUpgrade, testing::Values(kDownloadManager),
                         kNameOfInstaller);

// --- "Setup" fails for good ---

class ChoicesAfterAFailure : public Choices {
 protected:
  // Another program asks for an install, with actions to be done after it.
  void request(const std::string& actionList) {
    // The action list travels in a file, and the command line carries only its path.
    const std::string file = machine.write(
        "request.xml", YELMUtils::buildXml("productInfo", {{"SAPCode", "DRAW"},
                                                           {"productVersion", "2.0"},
                                                           {"actionList", actionList}}));
    tell("ProcessCommandLine",
         "<args relaunch=\"true\"><inputXmlPath>" + file + "</inputXmlPath></args>");
  }
  // Other phases are asked for under the same message name, so only PostInstall is counted; that
  // way a list appears once for each time it is done.
  std::vector<std::string> listsDone() const {
    std::vector<std::string> lists;
    for (const host::Message& message : sentTo("K7Container_BL")) {
      if (message.name == "GetActionsForId" &&
          host::textAt(message.data, "//phase") == "PostInstall") {
        lists.push_back(host::textAt(message.data, "//actionListID"));
      }
    }
    return lists;
  }

  // 104 is the code that SetUp names in zvErrorCodes, so a retry may turn to the ZORB build if the
  // catalogue has one.
  const test::Fault kFailure{"", "", test::failure("zvpimInstallProduct", FAILED, 104)};
};

TEST_P(ChoicesAfterAFailure, HoldForTheRetry) {
  install("DRAW_1.0");
  cause(kFailure);
  click("DRAW_2.0", "update");
  // The user keeps 1.0. The retry below gets no answer to a dialog, so a second question would
  // leave the row short of "uptodate".
  answerOptions({false, false});
  ASSERT_TRUE(waitForMode("DRAW_2.0", "error")) << story();
  repair(kFailure);
  click("DRAW_2.0", "retry");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << "it was asked before: " << story();
  ASSERT_TRUE(waitForRest());
  // {DRAW-2.0} is recorded as installed only when the ZORB build was used. With zvPackage alone
  // there is no such build and the entry must be empty; with "zvPackage ZORB" the retry must have
  // switched, and it isn't.
  EXPECT_EQ(desktop.state.installed.get("{DRAW-2.0}").empty(), GetParam() == std::string(kSetup))
      << "the other build";
  EXPECT_THAT(installed(), ElementsAre("DRAW 1.0", "DRAW 2.0"));
}

TEST_P(ChoicesAfterAFailure, ServeAllThatHaveAsked) {
  cause(kFailure);
  request("first");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "error")) << story();
  // The second request arrives while the first one's install stands at its error. The single retry
  // has to complete both, and neither list may be lost or done twice.
  request("second");
  repair(kFailure);
  click("DRAW_2.0", "retry");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(listsDone(), UnorderedElementsAre("first", "second"));
}

INSTANTIATE_TEST_SUITE_P(, ChoicesAfterAFailure, testing::Values(kSetup, "zvPackage ZORB"),
                         kNameOfInstaller);

// --- Another program asks for a product while its removal, or a cancelled install, hasn't ended
// ---

class CrossingRequest : public Choices {
 protected:
  void requestInstall() {
    tell("ProcessCommandLine",
         "<args relaunch=\"true\"><appMode>Install</appMode><sapCode>DRAW</sapCode>"
         "<productVersion>1.0</productVersion></args>");
  }
};

TEST_P(CrossingRequest, AnInstallWaitsForTheRemoval) {
  install("DRAW_1.0");
  click("DRAW_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  // Sent while the question about the removal is open, when 1.0 is still installed. If the request
  // were judged at once, it would be dropped as already fulfilled, and the third announcement
  // would never come.
  requestInstall();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitUntil([this] { return announcements().size() == 3; })) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(announcements(), ElementsAre("Install DRAW", "Uninstall DRAW", "Install DRAW"));
  EXPECT_THAT(installed(), ElementsAre("DRAW 1.0"));
}

TEST_P(CrossingRequest, AnInstallWaitsForTheEndOfACancelledOne) {
  // Has to be set up before the click, so that the message can't slip through.
  std::future<host::Message> closing = holdBack("closeSessionAsync");
  click("DRAW_1.0", "download");
  ASSERT_TRUE(waitForMode("DRAW_1.0", "progress")) << story();
  click("DRAW_1.0", "cancel");
  // Blocks until the panel asks to close the session. From here until the answer the cancelled
  // install hasn't ended, and the request falls into exactly that gap.
  const host::Message job = closing.get();
  requestInstall();
  desktop.answer(job);
  EXPECT_TRUE(waitForMode("DRAW_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
}

INSTANTIATE_TEST_SUITE_P(, CrossingRequest, testing::Values(kDownloadManager, kSetup),
                         kNameOfInstaller);

}  // namespace
