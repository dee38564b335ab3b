#include <set>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/UpdatablePanel.h"
#include "yelmutils/StringUtils.h"

// "Update all" asks once for all its products, and does nothing that it hasn't asked about.
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kCurrentVersions[] = "updateAllCurrentVersionClicked";
constexpr char kPreviousVersions[] = "updateAllPreviousVersionClicked";
constexpr char kOptions[] = "FullAppUpdateConfirmationWithAdvancedOptions";

// 1.0 of each product is installed already.
class UpdatesOfAll : public test::TroubledPanel {
 protected:
  // Starts the panel with these products on offer. The feature brings the dialogs about older
  // versions.
  void start(const std::string& products, const std::string& components = "",
             bool isFeatureOn = true) {
    desktop.state.catalogue =
        "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
        products + "</products></channel>" + test::channel("sti", components) + "</channels>";
    TroubledPanel::SetUp();
    if (isFeatureOn) {
      tell("UserContextData",
           "<feature-response><feature-entry state='ON' "
           "id='com.velto.yelm.dxv.v1.apps.QZ2015UpdateWorkflow'/></feature-response>");
    }
  }
  void SetUp() override {}

  static std::string version(const std::string& code, const std::string& number,
                             const YELMUtils::XmlFields& entries = {},
                             const std::string& elements = "<groups>2015</groups>",
                             const std::string& installer = "ZORB") {
    const std::string id = code + "-" + number;
    const std::string build =
        "packageType='" + installer + "' productCode='{" + id + "}' baseVersion='" + number + "'";
    return test::product(
        code, number, entries,
        test::platform("OSX10-64", test::languageSet(build, "en_US",
                                                     "<urls><manifestURL>/" + id +
                                                         "/manifest.xml</manifestURL></urls>")),
        elements);
  }
  // Installs 1.0 of the product. Returns the markup that offers it together with 2.0.
  std::string versions(const std::string& code, YELMUtils::XmlFields entries = {},
                       const std::string& installer = "ZORB") {
    test::addInstalled(desktop, "{" + code + "-1.0}", code + " 1.0");
    entries.emplace_back("updateVersion", "1.0");
    return version(code, "1.0") + version(code, "2.0", entries, "<groups>2015</groups>", installer);
  }

  // Returns all installed versions, such as "DRAW 1.0".
  std::set<std::string> installed() const {
    std::set<std::string> names;
    for (const auto& [code, application] : desktop.state.installed.all()) {
      names.insert(StringUtils::StringFindAndReplace(code.substr(1, code.size() - 2), "-", " "));
    }
    return names;
  }
  std::string titleOfNextDialog() {
    waitForDialog();
    return host::textAt(desktop.state.dialog.get(), "//title");
  }
  void answerOptions(const std::vector<bool>& boxes) {
    ASSERT_EQ(waitForDialog(), kOptions) << story();
    host::answerDialog(desktop, "tertiary");
    host::answerDialog(desktop, "primary", boxes);
  }
};

// BOOK 2.0 can be installed beside 1.0. DRAW 2.0 replaces 1.0, FILM 2.0 leaves the user no choice,
// and the medium of PLAY 2.0 removes 1.0.
TEST_F(UpdatesOfAll, RemovesNoOlderVersionThatTheUserKeeps) {
  std::string upgrading = versions("PLAY");
  for (const auto& [text, more] :
       {std::pair("id=\"PLAY\" version=\"2.0\"", " upgradesOlderVersion=\"true\""),
        std::pair("/PLAY-2.0/manifest.xml</manifestURL></urls>",
                  "<upgradeProductCodes><productCode>{PLAY-1.0}</productCode>"
                  "</upgradeProductCodes>")}) {
    upgrading = StringUtils::StringFindAndReplace(upgrading, text, std::string(text) + more);
  }
  start(versions("BOOK") + versions("DRAW", {{"uninstallVersions", "1.0,true"}}) +
        versions("FILM", {{"CurrentVersionUpdateDialogData",
                           "<dialog><options><option><name>removeOld</name>"
                           "<isEditable>false</isEditable></option></options></dialog>"}}) +
        upgrading);
  click("", kCurrentVersions);
  answerOptions({true, false});
  ASSERT_TRUE(waitForMode("BOOK_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("BOOK 1.0", "BOOK 2.0", "DRAW 1.0", "FILM 1.0", "PLAY 1.0"));
  // The updates of these products ask the user themselves.
  for (const char* row : {"DRAW_2.0", "FILM_2.0", "PLAY_2.0"}) {
    EXPECT_EQ(shown(row, "mode"), "update") << row;
    click(row, "update");
    EXPECT_NE(waitForDialog(), "") << row;
    host::answerDialog(desktop, row == std::string("DRAW_2.0") ? "tertiary" : "secondary");
    EXPECT_TRUE(waitForRest());
  }
}

TEST_F(UpdatesOfAll, AsksOnceThoughTheUserClicksTwice) {
  start(versions("DRAW"));
  for (int i = 0; i < 2; ++i) click("", kCurrentVersions);
  // The answer could overtake a click that still waits.
  ASSERT_TRUE(waitUntil([this] { return handled("UserAction") == 2; })) << story();
  ASSERT_EQ(waitForDialog(), kOptions) << story();
  host::answerDialog(desktop, "secondary");
  ASSERT_TRUE(waitForRest()) << "another dialog is open";

  click("", kCurrentVersions);
  ASSERT_EQ(waitForDialog(), kOptions) << story();
  desktop.closeView();
  desktop.openView();
  click("", kCurrentVersions);
  EXPECT_EQ(waitForDialog(), kOptions) << "nobody has answered in the first window";
  host::answerDialog(desktop, "secondary");
  EXPECT_TRUE(waitForRest());
}

// A product of the current group may be listed among the previous versions.
TEST_F(UpdatesOfAll, AsksForEachPreviousVersionThatIsToGo) {
  start(versions("DRAW", {{"showInNewApps", "false"}}));
  click("", kPreviousVersions);
  answerOptions({true, false});
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 1.0", "DRAW 2.0"));
}

// The removal goes on while the "update all" waits for the user's answer.
TEST_F(UpdatesOfAll, InstallsNothingInPlaceOfWhatTheUserHasRemoved) {
  start(versions("DRAW") + versions("FILM"));
  click("DRAW_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  click("", kCurrentVersions);
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "install")) << story();
  answerOptions({true, true});
  ASSERT_TRUE(waitForMode("FILM_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("FILM 2.0"));
}

// A version needs no update before it is removed. But only a newer version that comes with the same
// click removes it.
class UpdateOfOlderVersion : public UpdatesOfAll {
 protected:
  UpdateOfOlderVersion() { desktop.state.updates = test::updates({"DRAW/1.1"}); }
  void expectUpdated() {
    EXPECT_TRUE(waitUntil([this] { return !announcements().empty(); })) << story();
    EXPECT_THAT(announcements(), ElementsAre("Update DRAW"));
    EXPECT_THAT(installed(), ElementsAre("DRAW 1.0"));
  }
  const YELMUtils::XmlFields kReplacing{{"uninstallVersions", "1.0,true"}};
};

// The patch can be installed only after 2.0.
TEST_F(UpdateOfOlderVersion, ComesWhereTheNewerOneHasAPatch) {
  std::string patch = version("DRAW", "2.1", {}, "<groups>2015</groups>", "zvPackage");
  patch = StringUtils::StringFindAndReplace(patch, "baseVersion='2.1'", "baseVersion='2.0'");
  start(versions("DRAW", kReplacing, "zvPackage") + patch);
  click("", "updateAll");
  expectUpdated();
}

TEST_F(UpdateOfOlderVersion, ComesWhereTheInstallOfTheNewerOneHasFailed) {
  const test::Fault fault{.name = "", .row = "", .installerError = 30};
  // So DRAW is listed among the previous versions.
  start(StringUtils::StringFindAndReplace(versions("DRAW", kReplacing), "<groups>2015</groups>",
                                          "<groups>2014</groups>"));
  cause(fault);
  click("DRAW_2.0", "update");
  ASSERT_EQ(waitForDialog(), "FullAppUpdateConfirmation") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "error")) << story();
  repair(fault);
  click("", kPreviousVersions);
  expectUpdated();
}

TEST_F(UpdateOfOlderVersion, ComesWhereTheUserKeepsItBesideTheNewerOne) {
  const test::Fault silence{"", "", "startDownload"};
  const std::pair<std::string, std::string> amongPrevious{"showInNewApps", "false"};
  test::addInstalled(desktop, "{DRAW-1.0}", "DRAW 1.0");
  start(version("DRAW", "1.0", {amongPrevious}) +
        version("DRAW", "2.0", {{"updateVersion", "1.0"}, amongPrevious}));
  cause(silence);
  click("DRAW_2.0", "update");
  answerOptions({true, false});
  ASSERT_TRUE(waitForState("FILE_DOWNLOADING_STATE")) << story();
  click("", kPreviousVersions);
  ASSERT_TRUE(waitForMode("DRAW_1.0", "progress")) << story();
  repair(silence);
  click("DRAW_2.0", "cancel");
  expectUpdated();
}

// Without a row, the user can't see the progress or try again.
TEST_F(UpdatesOfAll, LeavesAloneWhatHasNoRow) {
  test::addInstalled(desktop, "{CORE-1.0}", "CORE 1.0");
  const std::string invisible = "<dependencyType>invisible</dependencyType>";
  start(version("DRAW", "1.0"),
        version("CORE", "1.0", {}, invisible) +
            version("CORE", "2.0", {{"updateVersion", "1.0"}, {"uninstallVersions", "1.0,true"}},
                    invisible));
  click("", kPreviousVersions);
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(desktop.state.dialog.get(), "");
  EXPECT_THAT(installed(), ElementsAre("CORE 1.0"));
}

// The new version needs a newer build of the installed one.
class IncompatibleVersions : public UpdatesOfAll {
 protected:
  const YELMUtils::XmlFields kIncompatible{
      {"baseCompatibleVersion",
       "<platforms><platform id='OSX10-64'><BaseVersions><BaseVersion id='1.0'>"
       "<value>1.0.5</value></BaseVersion></BaseVersions></platform></platforms>"}};
};

TEST_F(IncompatibleVersions, DontKeepANewOneFromItsUpdate) {
  desktop.state.updates = test::updates({"DRAW/2.1"});
  test::addInstalled(desktop, "{DRAW-2.0}", "DRAW 2.0");
  start(versions("DRAW", kIncompatible));
  ASSERT_TRUE(waitForMode("DRAW_2.0", "update"));
  click("", kCurrentVersions);
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << desktop.state.dialog.get();
}

// There is no dialog to which the user could go back.
TEST_F(IncompatibleVersions, EndARunWhenTheUserGoesBack) {
  start(versions("DRAW", kIncompatible) + versions("FILM"), "", false);
  click("", kCurrentVersions);
  ASSERT_EQ(titleOfNextDialog(), "DRAW 2.0 cannot be installed");
  host::answerDialog(desktop, "secondary");
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(desktop.state.dialog.get(), "");
  EXPECT_TRUE(desktop.state.isSignOutEnabled);
  EXPECT_THAT(installed(), ElementsAre("DRAW 1.0", "FILM 1.0"));
}

// The products of each installer wait for their turn, and so do updates.
TEST_F(UpdatesOfAll, CanBeCancelledForEachProductThatWaits) {
  const test::Fault silence{"", "", "startDownload"};
  desktop.state.updates = test::updates({"NOTE/1.1"});
  test::addInstalled(desktop, "{NOTE-1.0}", "NOTE 1.0");
  start(versions("DRAW") + versions("FILM") + versions("GRID", {}, "zvPackage") +
        version("NOTE", "1.0"));
  cause(silence);
  click("", kCurrentVersions);
  answerOptions({true, false});
  ASSERT_TRUE(waitForState("FILE_DOWNLOADING_STATE")) << story();
  for (const char* row : {"FILM_2.0", "GRID_2.0", "NOTE_1.0"}) {
    ASSERT_TRUE(waitUntil([&] { return shown(row, "isCanceledEnabled") == "true"; })) << row;
    click(row, "cancel");
    EXPECT_TRUE(waitForMode(row, "update")) << row;
  }
  repair(silence);
  click("DRAW_2.0", "cancel");
  EXPECT_TRUE(waitForRest());
  EXPECT_THAT(installed(), ElementsAre("DRAW 1.0", "FILM 1.0", "GRID 1.0", "NOTE 1.0"));
  EXPECT_THAT(announcements(), IsEmpty());
}

}  // namespace
