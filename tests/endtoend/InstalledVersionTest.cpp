/*
 * Installs versions, publishes other catalogues afterwards, and checks which rows the panel then
 * has, what they offer, and what a click on them does. The functions at the top build the
 * catalogue's XML. publish() puts it into the simulated client and waits until the panel has
 * loaded it, so a test can read rows right after it. A test therefore publishes before it
 * installs, and publishes again to change what is on offer. Some tests change the machine or the
 * installer's answers behind the panel's back between these steps.
 */
#include <filesystem>
#include <future>
#include <ostream>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/TroubledPanel.h"

// The user can still start and remove what is installed, whatever the maker publishes.
namespace {

constexpr auto FAILED = velto::ProductsPanel::ZVProgressType::FAILED;

// Builds the product DRAW in one version. It is a patch when base differs from number:
// version("1.1", "1.0") has the package code DRAW-1.1, the base version 1.0 and the product
// version 1.1.1. With equal numbers it is the version itself.
std::string version(const std::string& number, const std::string& base,
                    const YELMUtils::XmlFields& entries = {}, const std::string& language = "en_US",
                    const std::vector<std::string>& platforms = {"OSX10-64"}) {
  const std::string build = "packageType='zvPackage' packageCode='DRAW-" + number +
                            "' baseVersion='" + base + "' productVersion='" + number + ".1'";
  const std::string urls = "<urls><manifestURL>/" + number + "/manifest.xml</manifestURL></urls>";
  std::string builds;
  for (const std::string& platform : platforms) {
    // The build is the same for each platform, so only the platform's name tells them apart.
    builds += test::platform(platform, test::languageSet(build, language, urls));
  }
  return test::product("DRAW", number, entries, builds, "<groups>2015</groups>");
}

// The product FILM 1.0, which is offered for all languages, whatever its medium has.
std::string filmForAllLanguages() {
  const std::string languages =
      test::languageSet("packageType='ZORB' productCode='{FILM}'", "mul",
                        "<urls><manifestURL>/FILM/manifest.xml</manifestURL></urls>");
  return test::product("FILM", "1.0", {}, test::platform("OSX10-64", languages));
}

// PLAY brings FILM and DRAW along. "Setup" installs FILM.
std::string playWithOthers() {
  const auto product = [](const std::string& code, const std::string& build,
                          const std::string& references = "") {
    const std::string urls = "<urls><manifestURL>/" + code + "/manifest.xml</manifestURL></urls>";
    // Both languages get the same build and manifest, so the product stays on offer when a test
    // changes the preferred language.
    return test::product(code, "1.0", {},
                         test::platform("OSX10-64", test::languageSet(build, "en_US", urls) +
                                                        test::languageSet(build, "de_DE", urls)),
                         references);
  };
  // The references in PLAY name version 1.0, which is the version that the function above gives to
  // all three products.
  return product("FILM", "packageType='zvPackage' baseVersion='1.0' productVersion='1.1'") +
         product("DRAW", "packageType='ZORB' productCode='{DRAW}'") +
         product("PLAY", "packageType='ZORB' productCode='{PLAY}'",
                 "<referencedProducts>"
                 "<referencedProduct><sapCode>FILM</sapCode><version>1.0</version>"
                 "</referencedProduct>"
                 "<referencedProduct><sapCode>DRAW</sapCode><version>1.0</version>"
                 "</referencedProduct></referencedProducts>");
}

class InstalledVersion : public test::TroubledPanel {
 protected:
  // Replaces the whole catalogue, so a version that isn't passed again counts as withdrawn.
  // Returns when one more run of the panel has loaded its list.
  void publish(const std::string& versions) {
    desktop.state.catalogue =
        "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
        versions + "</products></channel></channels>";
    // Counted before the refresh is requested. Otherwise a quick run could already be in the
    // count, and the wait would be for one that never comes.
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    // On a timeout this leaves only publish(), and the test goes on with the old list, so its next
    // checks may fail as well.
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
};

struct Succession {
  const char* name;
  const char* installed;
  // Published in addition to the installed version, once that is on the machine.
  std::string newer;

  friend void PrintTo(const Succession& succession, std::ostream* output) {
    *output << succession.name;
  }
};

const Succession kSuccessions[] = {
    {"ThatAPatchedVersionReplaces", "9.0",
     version("10.0", "10.0", {{"updateVersion", "9.0-"}, {"uninstallVersions", "9.0"}}) +
         version("10.1", "10.0")},
    {"WhosePatchIsReplaced", "10.0",
     version("10.1", "10.0") +
         version("11.0", "11.0", {{"updateVersion", "10.0-"}, {"uninstallVersions", "10.1"}})},
    {"WhoseLastPatchIsReplaced", "9.0",
     version("9.1", "9.0") + version("9.2", "9.0") +
         version("10.0", "10.0", {{"updateVersion", "9.0-"}, {"uninstallVersions", "9.2"}})},
};

class OutdatedVersion : public InstalledVersion, public testing::WithParamInterface<Succession> {};

// A newer version is listed instead of an installed one only if it has a row itself.
TEST_P(OutdatedVersion, CanBeLaunchedAndRemoved) {
  const std::string installed = version(GetParam().installed, GetParam().installed);
  const std::string row = std::string("DRAW_") + GetParam().installed;
  publish(installed);
  // Installed while nothing newer is published, so that the newer versions can't influence it.
  install(row);
  publish(installed + GetParam().newer);
  // Stops the test if the row is gone, since the click below needs it.
  ASSERT_EQ(shown(row, "mode"), "uptodate") << testing::PrintToString(rows());
  EXPECT_EQ(shown(row, "isLaunchable"), "True");
  click(row, "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  // Looks at the disk and not at the row, so a removal that is only displayed doesn't pass.
  EXPECT_TRUE(waitUntil([this] { return std::filesystem::is_empty(machine / "Applications"); }));
  EXPECT_TRUE(waitForRest());
}

INSTANTIATE_TEST_SUITE_P(, OutdatedVersion, testing::ValuesIn(kSuccessions),
                         [](const auto& test) { return test.param.name; });

// 15.0 replaces the one application that is there, which is found as 13.0, too.
TEST_F(InstalledVersion, NeedsNoRowUnderAFormerNumber) {
  // Puts the application there without the panel, under the bundle ID that 13.0 and 14.0 share.
  test::addInstalled(desktop, "test.draw", "DRAW");
  std::string products;
  for (const std::string number : {"13.0", "14.0", "15.0"}) {
    const YELMUtils::XmlFields replaces{{"updateVersion", "14.0"}, {"uninstallVersions", "14.0"}};
    // Only 15.0 has a bundle ID of its own, so it can be offered as an update but isn't found as
    // installed.
    const std::string bundle = number == "15.0" ? "test.draw15" : "test.draw";
    products += test::product(
        "DRAW", number, number == "15.0" ? replaces : YELMUtils::XmlFields(),
        test::platform("OSX10-64",
                       test::languageSet("packageType='application' bundleId='" + bundle + "'")));
  }
  publish(products);
  // Demands exactly one row, so a row for 13.0 or 14.0 fails the test.
  EXPECT_THAT(rows(), testing::ElementsAre("DRAW_15.0 update"));
}

// The maker has released the version again since, under another code.
TEST_F(InstalledVersion, IsKnownByItsFormerCode) {
  // The product code in the catalogue is {DRAW}, so the match can come only from the additional
  // code {FORMER}.
  test::addInstalled(desktop, "{FORMER}", "DRAW");
  publish(test::product(
      "DRAW", "1.0", {},
      test::platform("OSX10-64",
                     test::languageSet("packageType='ZORB' productCode='{DRAW}'", "en_US",
                                       test::additionalProductCode("{FORMER}")))));
  EXPECT_EQ(shown("DRAW_1.0", "mode"), "uptodate") << story();
  EXPECT_EQ(shown("DRAW_1.0", "isLaunchable"), "True");
}

TEST_F(InstalledVersion, IsThereInEachLanguageThatItSpeaks) {
  const std::string installed = version("1.0", "1.0", {}, "mul");
  publish(installed);
  install("DRAW_1.0");
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  publish(installed + version("1.1", "1.0", {}, "mul"));
  // The language was changed after the installation. If 1.0 no longer counted as installed, its
  // patch would not be shown as an update.
  EXPECT_EQ(shown("DRAW_1.1", "mode"), "update") << testing::PrintToString(rows());
  EXPECT_EQ(shown("DRAW_1.1", "isLaunchable"), "True");
}

// The interface layer's installer remembers the language in which a product was installed. NOTE is
// also found by its package code, which says nothing about the language.
TEST_F(InstalledVersion, IsNotThereInALanguageThatItLacks) {
  desktop.state.isLanguageHeeded = true;
  // NOTE's medium has both languages. All of this is set before the installations, in which the
  // languages are recorded.
  desktop.state.mediumLanguages["NOTE-1.0"] = {"en_US", "de_DE"};
  std::string products;
  for (const std::string code : {"DRAW", "FILM", "NOTE"}) {
    // Only NOTE gets a package code beside its product code, which gives it the second way to be
    // found.
    const std::string build = "packageType='ZORB' productCode='{" + code + "}'" +
                              (code == "NOTE" ? " packageCode='NOTE'" : "");
    const std::string urls = "<urls><manifestURL>/" + code + "/manifest.xml</manifestURL></urls>";
    // DRAW has a separate set for each language, while FILM and NOTE have a single one for all.
    // This difference decides the outcome after the switch to German.
    const std::string builds = code != "DRAW" ? test::languageSet(build, "mul", urls)
                                              : test::languageSet(build, "en_US", urls) +
                                                    test::languageSet(build, "de_DE", urls);
    products += test::product(code, "1.0", {}, test::platform("OSX10-64", builds));
  }
  publish(products);
  for (const char* row : {"DRAW_1.0", "FILM_1.0", "NOTE_1.0"}) install(row);
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  // Only the English set of DRAW was installed, so the German one is offered for installation.
  EXPECT_TRUE(waitForMode("DRAW_1.0", "install")) << testing::PrintToString(rows());
  for (const char* row : {"FILM_1.0", "NOTE_1.0"}) {
    EXPECT_EQ(shown(row, "mode"), "uptodate") << row << " speaks all";
    EXPECT_EQ(shown(row, "manageoptions"), "Uninstall{|}1") << row;
  }
  host::setPreference(desktop, "selectedLanguage", "en_US");
  // Nothing was installed in between: the English version was there all the time and counts again
  // with its language.
  EXPECT_TRUE(waitForMode("DRAW_1.0", "uptodate")) << testing::PrintToString(rows());
}

TEST_F(InstalledVersion, ComesAgainInTheLanguageOfAProductThatBringsIt) {
  publish(playWithOthers());
  install("FILM_1.0");
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  // Makes sure that FILM is missing in German first. Otherwise the check at the end would prove
  // nothing about PLAY, which brings it.
  ASSERT_TRUE(waitForMode("FILM_1.0", "install")) << story();
  install("PLAY_1.0");
  EXPECT_EQ(shown("FILM_1.0", "mode"), "uptodate") << story();
}

// Other programs install FILM and DRAW after the list was made. For FILM, this only puts back the
// database that has it.
TEST_F(InstalledVersion, IsFoundBeforeAnotherProductBringsItAgain) {
  publish(playWithOthers());
  install("FILM_1.0");
  const std::string database = machine / "Library/Application Support/Velto/caps/zvpim.db";
  // Hides the database from the next run, so that the panel makes its list without FILM. Its
  // content is kept for later.
  std::filesystem::rename(database, machine / "later");
  publish(playWithOthers());
  ASSERT_EQ(shown("FILM_1.0", "mode"), "install") << story();
  // From here on the machine has both products, but the panel's list is still the old one. No
  // publish() may follow before PLAY is installed, or the list would be made anew.
  std::filesystem::rename(machine / "later", database);
  // A fatal failure in the helper would end only the helper. The macro ends the test as well.
  ASSERT_NO_FATAL_FAILURE(test::addInstalled(desktop, "{DRAW}", "DRAW"));
  install("PLAY_1.0");
  // FILM is announced once, for its own installation at the start, and DRAW not at all. So PLAY
  // has brought neither of them again.
  EXPECT_THAT(announcements(), testing::ElementsAre("Install FILM", "Install PLAY"));
}

// The medium has no German.
TEST_F(InstalledVersion, IsToldInTheLanguageThatWasInstalled) {
  desktop.state.isLanguageHeeded = true;
  desktop.state.mediumLanguages["FILM-1.0"] = {"en_US"};
  publish(filmForAllLanguages());
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  install("FILM_1.0");
  // Both texts must be in the same message, which is why they are combined for one field. The
  // preference is German, but the event has to name the language that the medium really had.
  EXPECT_THAT(
      desktop.received(),
      testing::Contains(testing::Field(
          &host::Message::data, testing::AllOf(testing::HasSubstr("<eventType>Install<"),
                                               testing::HasSubstr("<productLanguage>en_US<")))));
}

// The medium has only German.
TEST_F(InstalledVersion, IsNotThereWhenItsMediumLacksTheLanguage) {
  desktop.state.mediumLanguages["FILM-1.0"] = {"de_DE"};
  publish(filmForAllLanguages());
  click("FILM_1.0", "download");
  EXPECT_TRUE(waitForMode("FILM_1.0", "error")) << story();
  // A failed installation must not be announced as if it had succeeded.
  EXPECT_THAT(announcements(), testing::IsEmpty());
}

// A language set is named after one of its languages, and may serve others, too.
TEST_F(InstalledVersion, IsThereInALanguageThatSharesItsMedium) {
  const std::string english =
      test::languageSet("packageType='ZORB' productCode='{FILM}'", "en_US",
                        "<urls><manifestURL>/FILM/manifest.xml</manifestURL></urls>");
  // Adds German to the locales inside the set, whose own name stays en_US. A search by the set's
  // name alone would not find it.
  const std::string both =
      StringUtils::StringFindAndReplace(english, "</locales>", "<locale name='de_DE'/></locales>");
  publish(test::product("FILM", "1.0", {}, test::platform("OSX10-64", both)));
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  install("FILM_1.0");
  EXPECT_THAT(announcements(), testing::ElementsAre("Install FILM"));
}

// The database still has the version when the user has thrown its folder away.
TEST_F(InstalledVersion, HasNoApplicationOnceItIsThrownAway) {
  publish(version("1.0", "1.0"));
  install("DRAW_1.0");
  // Checks the version on each call and returns the path. The second call thereby shows that the
  // version is still known while its application is gone.
  const auto application = [this] {
    const std::string answer =
        desktop.ask("GetProductInfo", "<productInfo><sapCode>DRAW</sapCode></productInfo>");
    EXPECT_EQ(host::textAt(answer, "//version"), "1.0") << answer;
    return host::textAt(answer, "//appLaunchPath");
  };
  const std::string folder = machine / "Applications/DRAW 1.0";
  EXPECT_EQ(application(), folder + "/DRAW.app/Contents/MacOS/DRAW");
  // Deletes the files without the panel or the installer, so the database keeps its entry.
  std::filesystem::remove_all(folder);
  EXPECT_EQ(application(), "");
}

// An older client has installed the version for an older platform. Its patch has to be for the same
// one, and so has the version itself when the user goes back to it.
TEST_F(InstalledVersion, StaysOnItsPlatform) {
  // The first catalogue has only the older platform, which forces the installation onto it. From
  // the second one on, both versions exist for both, and there is a choice that could go wrong.
  const std::vector<std::string> platforms{"OSX10", "OSX10-64"};
  publish(version("1.0", "1.0", {}, "en_US", {"OSX10"}));
  install("DRAW_1.0");
  publish(version("1.0", "1.0", {}, "en_US", platforms) +
          version("1.1", "1.0", {}, "en_US", platforms));
  ASSERT_THAT(rows(), testing::ElementsAre("DRAW_1.1 update"));
  click("DRAW_1.1", "update");
  ASSERT_TRUE(waitForMode("DRAW_1.1", "uptodate")) << story();
  // The session of the update has to be over before the user goes back, so that the changes come
  // one after the other.
  ASSERT_TRUE(waitForRest());
  // The list has shown a single row, that of 1.1, but the click can name 1.0 all the same.
  click("DRAW_1.0", "download");
  ASSERT_EQ(waitForDialog(), "PrevVersionConfirmation") << story();
  host::answerDialog(desktop, "primary");
  // With 1.0 back in place, its patch is on offer again.
  ASSERT_TRUE(waitForMode("DRAW_1.1", "update")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(changes(), testing::ElementsAre("Install 1.0", "Update 1.1", "Install 1.0"));
}

// The patch is installed for the newer platform, and the version itself exists only for the older.
TEST_F(InstalledVersion, HasARowBesideAPatchForAnotherPlatform) {
  // Only the patch exists for the newer platform. Going back to 1.0 therefore doesn't replace the
  // patch, and both rows end as up to date.
  publish(version("1.0", "1.0", {}, "en_US", {"OSX10"}) +
          version("1.1", "1.0", {}, "en_US", {"OSX10", "OSX10-64"}));
  install("DRAW_1.1");
  click("DRAW_1.0", "download");
  ASSERT_EQ(waitForDialog(), "PrevVersionConfirmation") << story();
  host::answerDialog(desktop, "primary");
  EXPECT_TRUE(waitForMode("DRAW_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown("DRAW_1.1", "mode"), "uptodate");
}

// The client is slow to close the session of the patch, and the list is sent again meanwhile.
TEST_F(InstalledVersion, HasNoRowBesideThePatchThatHasReplacedIt) {
  publish(version("1.0", "1.0"));
  install("DRAW_1.0");
  publish(version("1.0", "1.0") + version("1.1", "1.0"));
  // Has to be set up before the click that leads to the request. The request then stays open until
  // the test answers it.
  std::future<host::Message> closing = holdBack("closeSessionAsync");
  click("DRAW_1.1", "update");
  // Blocks until the plug-in asks to close the session, so the patch is already installed when the
  // list is sent again.
  const host::Message job = closing.get();
  host::setPreference(desktop, "removeOldVersions", "true");
  tell("TabSwitchNotification", "<data><isvisible>0</isvisible></data>");
  EXPECT_THAT(rows(), testing::ElementsAre("DRAW_1.1 progress"));
  // Answers the request late. Until then the session can't close and the panel doesn't come to
  // rest.
  desktop.answer(job);
  EXPECT_TRUE(waitForRest());
}

// 1.0 is there from the download manager, and beside it a patch from "Setup". The user installs a
// version that replaces 1.0 alone.
struct PatchBeside {
  const char* name;
  const char* patch;
  const char* newer;  // the version that replaces 1.0
  const char* base;   // of that version
  // In the order in which they appear. Each is confirmed before the next is awaited.
  std::vector<std::string> dialogs;
  // Compared without regard to order.
  std::vector<std::string> changes;

  friend void PrintTo(const PatchBeside& patch, std::ostream* output) { *output << patch.name; }
};

// In the first case 2.0 is a version of its own. In the second, 1.1 is a patch like the installed
// 1.2 but older, so the user is also asked about going back to a previous version.
const PatchBeside kPatchesBeside[] = {
    {"ForANewVersion",
     "1.1",
     "2.0",
     "2.0",
     {"FullAppUpdateConfirmation"},
     {"Install 1.1", "Uninstall 1.0", "Install 2.0"}},
    {"ForAnEarlierPatch",
     "1.2",
     "1.1",
     "1.0",
     {"FullAppUpdateConfirmation", "PrevVersionConfirmation"},
     {"Install 1.2", "Uninstall 1.0", "Install 1.1"}},
};

class VersionBesideAPatch : public InstalledVersion,
                            public testing::WithParamInterface<PatchBeside> {};

TEST_P(VersionBesideAPatch, GoesAlone) {
  const PatchBeside& patch = GetParam();
  // 1.0 is found by its product code, and the patch by a package code. So the two can be on the
  // machine independently of each other.
  const std::string versions =
      test::product(
          "DRAW", "1.0", {},
          test::platform("OSX10-64", test::languageSet("packageType='ZORB' productCode='{DRAW}'")),
          "<groups>2015</groups>") +
      version(patch.patch, "1.0");
  publish(versions);
  install(std::string("DRAW_") + patch.patch);
  // Comes after the patch is installed, and without the panel, so that 1.0 and the patch stand
  // side by side as two separate installations.
  ASSERT_NO_FATAL_FAILURE(test::addInstalled(desktop, "{DRAW}", "DRAW"));
  publish(versions + version(patch.newer, patch.base,
                             {{"updateVersion", "1.0"}, {"uninstallVersions", "1.0,true"}}));
  const std::string row = std::string("DRAW_") + patch.newer;
  // The button depends on how the panel rates the version, and the click must name the one that
  // the row offers.
  click(row, shown(row, "mode") == "update" ? "update" : "download");
  for (const std::string& dialog : patch.dialogs) {
    ASSERT_EQ(waitForDialog(), dialog) << story();
    host::answerDialog(desktop, "primary");
  }
  // Waits for at least the expected number. The wait for rest then gives a surplus change time to
  // arrive, and the exact comparison below would find it.
  EXPECT_TRUE(waitUntil([&] { return changes().size() >= patch.changes.size(); })) << story();
  EXPECT_TRUE(waitForRest()) << story();
  EXPECT_THAT(changes(), testing::UnorderedElementsAreArray(patch.changes));
}

INSTANTIATE_TEST_SUITE_P(, VersionBesideAPatch, testing::ValuesIn(kPatchesBeside),
                         [](const auto& test) { return test.param.name; });

// "Setup" says that it has installed the patch, but the database has only the version itself.
TEST_F(InstalledVersion, IsNotTakenForAPatchThatIsMissing) {
  publish(version("1.0", "1.0"));
  install("DRAW_1.0");
  publish(version("1.0", "1.0") + version("1.1", "1.0"));
  // Replaces the installer's reaction by an acceptance and a report of completion, without
  // anything being installed.
  cause({"", "",
         test::acceptance("zvpimInstallProduct") +
             test::progress("zvpimInstallProduct", velto::ProductsPanel::ZVProgressType::COMPLETE,
                            "")});
  click("DRAW_1.1", "update");
  ASSERT_TRUE(waitForRest()) << story();
  // The row must follow what the database has, not what the installer has reported.
  EXPECT_EQ(shown("DRAW_1.1", "mode"), "update") << story();
  // The user must not be told of an update that didn't take place.
  EXPECT_THAT(desktop.received(),
              testing::Not(testing::Contains(testing::Field(
                  &host::Message::data, testing::HasSubstr("UPDATE_INSTALL_NOTIFICATIONS")))));
}

// The maker has withdrawn 1.1. The user removes it in the row of its patch.
TEST_F(InstalledVersion, IsCalledByTheRowThatWasClickedWhenItIsWithdrawn) {
  publish(version("1.1", "1.0"));
  install("DRAW_1.1");
  // 1.1 is no longer published, so the row of 1.2, a patch for the same base, stands for the
  // installed version.
  publish(version("1.0", "1.0") + version("1.2", "1.0"));
  click("DRAW_1.2", "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  // The dialog names the version of the clicked row, although 1.1 is what will be removed.
  EXPECT_THAT(host::textAt(desktop.state.dialog.get(), "//title"), testing::HasSubstr("DRAW 1.2"));
  host::answerDialog(desktop, "primary");
  // With 1.1 gone, the same row offers 1.2 for a new installation.
  EXPECT_TRUE(waitForMode("DRAW_1.2", "install")) << story();
  EXPECT_TRUE(waitForRest());
}

// 2.0 is offered beside 1.0, whose removal fails twice.
TEST_F(InstalledVersion, LeavesTheNewOneItsPlaceWhileItIsRemoved) {
  publish(version("1.0", "1.0"));
  install("DRAW_1.0");
  // 2.0 names 1.0 as a version that it updates but lists none to uninstall, so both have rows.
  publish(version("1.0", "1.0") + version("2.0", "2.0", {{"updateVersion", "1.0-"}}));
  ASSERT_EQ(shown("DRAW_2.0", "section"), "current-version") << testing::PrintToString(rows());
  // Set once and still in force for the second attempt, which therefore fails in the same way.
  cause({"", "", test::failure("zvpimUnInstallProduct", FAILED, 135)});
  click("DRAW_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_1.0", "error")) << story();
  click("DRAW_1.0", "retry");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_1.0", "error")) << story();
  // Goes through all messages to the interface and not just the last state, so a row that moved
  // only for a moment is noticed too.
  for (const host::Message& message : sentTo("AppsPanel_UI")) {
    // The text is empty for messages that don't mention the row of 2.0 or its section.
    EXPECT_THAT(host::textAt(message.data, "//object[context='DRAW_2.0']/section"),
                testing::AnyOf("", "current-version"));
  }
  EXPECT_EQ(shown("DRAW_2.0", "mode"), "update");
}

// "Update all" brings neither of the two patches for it, and needs no rights for that.
TEST_F(InstalledVersion, IsLeftAloneByAnUpdateOfAllWhileItsFailedRemovalIsShown) {
  publish(version("1.0", "1.0"));
  install("DRAW_1.0");
  publish(version("1.0", "1.0") + version("1.1", "1.0") + version("1.2", "1.0"));
  // The removal has to fail, so that the row of 1.2 shows an error while 1.0 remains installed.
  cause({"", "", test::failure("zvpimUnInstallProduct", FAILED, 135)});
  click("DRAW_1.2", "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_1.2", "error")) << story();
  // The empty row name makes this a click on the panel's own button.
  click("", "updateAll");
  EXPECT_TRUE(waitUntil([this] {
    // Nothing changes in the rows when there is nothing to update, so the log is the only sign to
    // wait for.
    return !logged("No product has available pending updates").empty();
  })) << story();
}

// The patch for 9.0 would also replace 7.0. While its row shows an error, both installed versions
// need rows of their own.
TEST_F(InstalledVersion, IsThereWhileAPatchHasFailed) {
  // Both versions are installed before the patch is published, since the patch names 7.0 for
  // removal.
  const std::string installed = version("7.0", "7.0") + version("9.0", "9.0");
  publish(installed);
  install("DRAW_7.0");
  install("DRAW_9.0");
  publish(installed + version("10.0", "10.0") +
          version("9.1", "9.0", {{"updateVersion", "7.0-"}, {"uninstallVersions", "7.0"}}));
  // Lets the installation of the patch fail, so neither 7.0 is removed nor 9.0 patched.
  cause({"", "", test::failure("zvpimInstallProduct", FAILED, 105)});
  click("DRAW_9.1", "download");
  ASSERT_TRUE(waitForMode("DRAW_9.1", "error")) << story();
  for (const char* row : {"DRAW_7.0", "DRAW_9.0"}) {
    // Waits for each row, since they may appear only after the error is shown.
    EXPECT_TRUE(waitForMode(row, "uptodate")) << row << testing::PrintToString(rows());
  }
}

}  // namespace
