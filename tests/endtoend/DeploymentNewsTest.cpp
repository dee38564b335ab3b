/*
 * Drives installs, patches, returns to older versions, removals and late cancels through the
 * panel, and compares the events sent to other programs with what was really done. Most tests
 * publish a catalogue, bring the machine into a starting state, and call `news` once to skip the
 * messages of that preparation. Then they act, wait until the panel rests, and compare what `news`
 * returns next. That order matters, since `news` keeps its place in the record of messages. The
 * tests at the end do the same for installers that finish despite a cancel and for updates.
 */
#include <algorithm>
#include <functional>
#include <iterator>
#include <ostream>
#include <set>
#include <string>
#include <vector>

#include "host/Applications.h"
#include "host/Medium.h"
#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/UpdatablePanel.h"

// What other programs hear about installed products is what has happened to them.
namespace {

using test::kDraw;
using test::kFilm;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// DRAW has the versions 1.0 and 2.0, and 1.1 is a patch for 1.0.
constexpr char kOld[] = "DRAW_1.0";
constexpr char kPatch[] = "DRAW_1.1";

std::string versionOf(const std::string& number, const std::string& base,
                      const std::string& packageType = "zvPackage") {
  const std::string build = "packageType='" + packageType + "' productCode='{DRAW-" + number +
                            "}' packageCode='DRAW-" + number + "' baseVersion='" + base +
                            "' productVersion='" + number + ".1'";
  const std::string urls = "<urls><manifestURL>/" + number + "/manifest.xml</manifestURL></urls>";
  return test::product("DRAW", number, {},
                       test::platform("OSX10-64", test::languageSet(build, "en_US", urls) +
                                                      test::languageSet(build, "de_DE", urls)));
}

class DeploymentNews : public test::TroubledPanel {
 protected:
  DeploymentNews() {
    // With the service enabled the panel uploads the list of installed versions, from which `news`
    // makes its "now: " entries.
    desktop.replaceAnswer("isKPSServiceEnabled", [](const host::Message&) { return "true"; });
    offer(versionOf("1.0", "1.0"));
  }

  void offer(const std::string& versions) {
    desktop.state.catalogue =
        "<channels><channel name='qzm'><products>" + versions + "</products></channel></channels>";
  }
  // The panel takes up a new catalogue when it refreshes. The runs are counted before the request,
  // so that the one it causes can't be missed.
  void publish(const std::string& versions) {
    offer(versions);
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
  // Plays another program that calls the client with a command line. The product is DRAW in each
  // case; the version may be one that isn't installed or offered.
  void request(const std::string& action, const std::string& version) {
    desktop.deliver("ProcessCommandLine", "<args relaunch=\"true\"><appMode>" + action +
                                              "</appMode><sapCode>DRAW</sapCode><productVersion>" +
                                              version + "</productVersion></args>");
  }

  // Another program asks for the version's removal. Before the user agrees to that, he clicks on
  // the update to the patch, which comes too late.
  void removeDuringUpdateClick(const std::string& version, const std::string& patch) {
    // The events before this point must have been read already, because the final check expects
    // the removal and nothing else.
    request("Uninstall", version);
    ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
    // The click falls between the question and the answer to it. Once the removal is agreed to,
    // the patch has nothing left to update, so its row must end at "install" and no update may be
    // announced.
    click(patch, "update");
    host::answerDialog(desktop, "primary");
    ASSERT_TRUE(waitForMode(patch, "install")) << story();
    ASSERT_TRUE(waitForRest());
    EXPECT_THAT(news(), ElementsAre("Uninstall DRAW " + version, "now: "));
  }

  // Returns what other programs were told since the last call, such as "Install DRAW 1.0", and
  // after each event what was installed by then.
  std::vector<std::string> news() {
    std::vector<std::string> news;
    const std::vector<host::Message> messages = desktop.received();
    // The loop goes on where the last call stopped, so each message is reported at most once.
    for (; read < messages.size(); ++read) {
      const host::Message& message = messages[read];
      if (message.name == "any.vorq.app.ProductDeploymentEvent") {
        news.push_back(host::textAt(message.data, "//eventType") + " " +
                       host::textAt(message.data, "//productCode") + " " +
                       host::textAt(message.data, "//productVersion"));
      } else if (message.name == "UploadDataToKPS" && !news.empty()) {
        // An upload counts if an event came before it in the same call. Those that precede the
        // first event, for example from a refresh, are passed over. If nothing is installed any
        // more, the entry is "now: " with nothing after it.
        news.push_back("now: " +
                       StringUtils::CombineStrings(host::textsAt(message.data, "//version"), ", "));
      }
    }
    return news;
  }

 private:
  // Index of the first message that `news` hasn't looked at yet. It refers to the whole record
  // since the start of the test.
  std::size_t read = 0;
};

TEST_F(DeploymentNews, OfAPatchAndOfTheWayBack) {
  install(kOld);
  EXPECT_THAT(news(), ElementsAre("Install DRAW 1.0", "now: 1.0"));
  publish(versionOf("1.0", "1.0") + versionOf("1.1", "1.0"));
  // Skips whatever the refresh has sent.
  news();
  click(kPatch, "update");
  ASSERT_TRUE(waitForMode(kPatch, "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Update DRAW 1.1", "now: 1.1"));

  // Going back from 1.1 to 1.0 needs the user's consent and is told as an install of 1.0, not as
  // an update or a removal. Afterwards the patch is on offer again.
  click(kOld, "download");
  ASSERT_EQ(waitForDialog(), "PrevVersionConfirmation") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode(kPatch, "update")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Install DRAW 1.0", "now: 1.0"));
}

// The maker has withdrawn the patch. The row of the version under it stands for it.
TEST_F(DeploymentNews, OfTheWayBackFromAWithdrawnPatchForAProgramThatNamesTheVersion) {
  // The patch is offered alone just long enough to be installed. The next catalogue has 1.0 and no
  // patch, though 1.1 is still on the machine.
  publish(versionOf("1.1", "1.0"));
  install(kPatch);
  publish(versionOf("1.0", "1.0"));
  news();
  // 1.1 is installed, so this request must end without a question, even though the catalogue no
  // longer has that version. The request for 1.0 below is a real step back and does ask.
  request("Install", "1.1");
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(desktop.state.dialog.get(), "") << "it is there";
  request("Install", "1.0");
  ASSERT_EQ(waitForDialog(), "PrevVersionConfirmation") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Install DRAW 1.0", "now: 1.0"));
}

// The patch then is in the menu of older versions.
TEST_F(DeploymentNews, OfAPatchWhoseVersionIsntTheNewest) {
  install(kOld);
  // Because of 2.0 the patch isn't the newest version. It is clicked with "download" and told as
  // an install, whereas the same patch counts as an update in the first test.
  publish(versionOf("1.0", "1.0") + versionOf("1.1", "1.0") + versionOf("2.0", "2.0"));
  news();
  // Keeps the notifications about the installation of 1.0 out of the check below.
  const std::size_t sentBefore = desktop.received().size();
  click(kPatch, "download");
  ASSERT_TRUE(waitForMode(kPatch, "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Install DRAW 1.1", "now: 1.1"));
  std::vector<std::string> kinds;
  const std::vector<host::Message> messages = desktop.received();
  for (std::size_t i = sentBefore; i < messages.size(); ++i) {
    const std::string kind = host::textAt(messages[i].data, "//notification/sub-type");
    // The ending fits any kind of install notification. The check thus also fails if the panel
    // sends a second one or one with another beginning.
    if (kind.ends_with("INSTALL_NOTIFICATIONS")) kinds.push_back(kind);
  }
  EXPECT_THAT(kinds, ElementsAre("APP_INSTALL_NOTIFICATIONS"));
}

// The patch's row also stands for the installed version.
TEST_F(DeploymentNews, OfTheRemovalOfAVersionThatHasAPatch) {
  install(kOld);
  // In the first round 1.0 is still offered beside its patch, in the second it has been withdrawn.
  // The title of the dialog then changes from "DRAW 1.0" to "DRAW 1.1", but the event must name
  // 1.0 both times, as that is what was installed.
  for (const std::string& offered : {versionOf("1.0", "1.0"), std::string()}) {
    publish(offered + versionOf("1.1", "1.0"));
    news();
    click(kPatch, "Uninstall");
    ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
    EXPECT_THAT(host::textAt(desktop.state.dialog.get(), "//title"),
                HasSubstr(offered.empty() ? "DRAW 1.1" : "DRAW 1.0"));
    host::answerDialog(desktop, "primary");
    ASSERT_TRUE(waitForMode(kPatch, "install")) << story();
    ASSERT_TRUE(waitForRest());
    EXPECT_THAT(news(), ElementsAre("Uninstall DRAW 1.0", "now: "));
    if (offered.empty()) continue;
    // The first round has removed 1.0. It is offered alone and installed again, so that the second
    // round starts from the same state.
    publish(offered);
    install(kOld);
  }
}

// The interface layer has installed the version, and "Setup" the patch. They don't replace each
// other.
TEST_F(DeploymentNews, OfTheRemovalOfAVersionBesideThePatchOfAnotherInstaller) {
  publish(versionOf("1.1", "1.0"));
  install(kPatch);
  // Enters 1.0 directly among the installed products, past the panel, so that it stands beside the
  // patch.
  test::addInstalled(desktop, "{DRAW-1.0}", "DRAW");
  publish(versionOf("1.0", "1.0", "ZORB") + versionOf("1.1", "1.0"));
  news();
  click(kOld, "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  // Waits for the desktop's own record, as the installed patch remains and the check is about 1.0
  // alone.
  ASSERT_TRUE(waitUntil([this] { return desktop.state.installed.get("{DRAW-1.0}").empty(); }));
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Uninstall DRAW 1.0", "now: 1.1"));
}

// The second patch is made for the first.
TEST_F(DeploymentNews, OfAPatchThatHasAPatchItself) {
  publish(versionOf("1.0", "1.0") + versionOf("1.1", "1.0") + versionOf("1.2", "1.1"));
  news();
  // Nothing is installed yet, and the user picks the patch in the middle. Just 1.1 may be
  // announced, and 1.2 then is an update for it. The removal below treats 1.1 as the version and
  // 1.2 as its patch.
  click(kPatch, "download");
  ASSERT_TRUE(waitForMode("DRAW_1.2", "update")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Install DRAW 1.1", "now: 1.1"));
  removeDuringUpdateClick("1.1", "DRAW_1.2");
}

TEST_F(DeploymentNews, OfARemovalThatAnUpdateComesTooLateFor) {
  install(kOld);
  publish(versionOf("1.0", "1.0") + versionOf("1.1", "1.0"));
  news();
  removeDuringUpdateClick("1.0", kPatch);
}

TEST_F(DeploymentNews, OfWhatAnotherProgramWantsToGo) {
  publish(versionOf("1.0", "1.0") + versionOf("1.1", "1.0"));
  news();
  // Nothing is installed, so no row or dialog will change. The log is the one sign that the
  // request has been dealt with.
  request("Uninstall", "1.1");
  ASSERT_TRUE(waitUntil([this] { return !logged("isn't installed").empty(); })) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(desktop.state.dialog.get(), "");
  EXPECT_THAT(news(), IsEmpty());

  install(kPatch);
  news();
  // The request names 1.0, but the patch has taken its place. The panel removes the patch, and the
  // event names 1.1, which is what really went.
  request("Uninstall", "1.0");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode(kPatch, "install")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Uninstall DRAW 1.1", "now: "));
}

// 1.0 is installed in English, so the German list only offers to install the patch.
TEST_F(DeploymentNews, OfARemovalThatNamesThePatchInAnotherLanguage) {
  install(kOld);
  publish(versionOf("1.0", "1.0") + versionOf("1.1", "1.0"));
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  // The row of the patch turns to "install" when the German list is in use. A request sent sooner
  // could still be handled with the English one.
  ASSERT_TRUE(waitForMode(kPatch, "install")) << story();
  news();
  // The request names the patch, while the English 1.0 is what is installed. The event has to name
  // 1.0.
  request("Uninstall", "1.1");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Uninstall DRAW 1.0", "now: "));
}

// Nobody could remove the English 1.0 through the German row of the patch.
TEST_F(DeploymentNews, IsNotAskedForIfTheVersionInAnotherLanguageWasWithdrawn) {
  install(kOld);
  publish(versionOf("1.1", "1.0"));
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  ASSERT_TRUE(waitForMode(kPatch, "install")) << story();
  request("Uninstall", "1.1");
  // A dialog ends the wait too, so that a question that shouldn't be asked is reported by the
  // check below and not by a timeout.
  ASSERT_TRUE(waitUntil([this] {
    return !logged("Ignoring it").empty() || !desktop.state.dialog.get().empty();
  })) << story();
  EXPECT_EQ(desktop.state.dialog.get(), "");
}

// --- The medium of another product has the version removed first ---

struct Exclusion {
  const char* name;
  std::string code;  // that the medium names
  // Handed to the desktop before anything is installed. It makes no difference to the expected
  // events.
  bool areExtrasKept;

  friend void PrintTo(const Exclusion& exclusion, std::ostream* output) {
    *output << exclusion.name;
  }
};

const Exclusion kExclusions[] = {
    {"ByItsOwnCode", "{DRAW-1.0}", false},
    {"ThatLeavesItsExtras", "{DRAW-1.0}", true},
    {"ByTheCodeOfItsExtras", host::extrasOf("{DRAW-1.0}"), false},
};

class Exclusions : public DeploymentNews, public testing::WithParamInterface<Exclusion> {};

// FILM's entry excludes a product code of DRAW, so DRAW has to go before FILM is installed. Other
// programs must hear of that removal, in this place, whichever code was named.
TEST_P(Exclusions, IsTold) {
  desktop.state.areExtrasKept = GetParam().areExtrasKept;
  std::string film = test::product(
      "FILM", "3.0", {},
      test::platform(
          "OSX10-64",
          test::languageSet("packageType='ZORB' productCode='{FILM}'", "en_US",
                            "<urls><manifestURL>/FILM/manifest.xml</manifestURL></urls>"
                            "<excludedProductCodes><productCode>" +
                                GetParam().code + "</productCode></excludedProductCodes>")));
  // `test::product` is given no such attribute, so it is put into the finished text, at the first
  // product element.
  StringUtils::ReplaceFirst(film, "<product ", "<product removeConflicts='true' ");
  publish(versionOf("1.0", "1.0", "ZORB") + film);
  install(kOld);
  install("FILM_3.0");
  EXPECT_THAT(announcements(), ElementsAre("Install DRAW", "Uninstall DRAW", "Install FILM"));
  EXPECT_EQ(shown(kOld, "mode"), "install");
}

INSTANTIATE_TEST_SUITE_P(, Exclusions, testing::ValuesIn(kExclusions),
                         [](const auto& test) { return test.param.name; });

// --- The installer is done before it hears of the cancel ---

class LateCancel : public DeploymentNews {
 protected:
  // The interface layer's installer does its work without reporting that. Then `next` happens.
  void installWith(const std::function<void()>& next) {
    publish(versionOf("1.0", "1.0", "ZORB"));
    news();
    // The answer may run after this function has returned, so `next` is captured as a copy and not
    // through the reference.
    desktop.replaceAnswer("startInstallation", [=, this](const host::Message&) {
      const std::string application = host::applicationIn(host::productFolder("", "DRAW"), "DRAW");
      // The application on the disk and the entry in the record together make a finished install.
      // Both are there before `next` runs, so a cancel in it comes too late.
      EXPECT_TRUE(host::writeApplication(application));
      EXPECT_TRUE(desktop.state.installed.set("{DRAW-1.0}", application));
      next();
      return "";
    });
    click(kOld, "download");
  }
};

// "Setup" goes on with its work all the same.
TEST_F(LateCancel, OfAnInstallThroughSetup) {
  // The fault hits the request for control over the running Setup, so the cancel doesn't stop the
  // work. The wait for the state below makes sure that Setup has begun before the cancel.
  cause({.name = "", .row = "", .request = "zvpimControlProgress"});
  click(kOld, "download");
  ASSERT_TRUE(waitForState("ZV_PERFORMING_PRODUCT_OPERATIONS_STATE")) << story();
  click(kOld, "cancel");
  EXPECT_TRUE(waitForMode(kOld, "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(news(), ElementsAre("Install DRAW 1.0", "now: 1.0"));
}

TEST_F(LateCancel, OfAnInstallThroughTheDownloadManager) {
  // The cancel is clicked from within the installer's answer, when the product is already in
  // place.
  installWith([this] { click(kOld, "cancel"); });
  EXPECT_TRUE(waitForMode(kOld, "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  // The panel looks for updates after the install, and tells at the end of that, too, what is
  // installed.
  EXPECT_THAT(news(), ElementsAre("Install DRAW 1.0", "now: 1.0", "now: 1.0"));
}

// Nobody cancels here. The client quits while its state still says that it is installing, and it
// must announce the finished install before it is gone.
TEST_F(LateCancel, ByTheEndOfTheClient) {
  installWith([] {});
  ASSERT_TRUE(waitForState("PRODUCT_INSTALLING_STATE")) << story();
  expectQuit();
  EXPECT_THAT(news(), ElementsAre("Install DRAW 1.0", "now: 1.0"));
}

// --- Updates by the interface layer ---

class UpdateNews : public test::UpdatablePanel {};

// DRAW has two updates, which are installed one after the other.
TEST_F(UpdateNews, NamesEachUpdateUntilAllAreInstalled) {
  // Read before the update starts, as the row's text might change during the work.
  const std::string offered = shown(kDraw, "updatesInfoText");
  update(kDraw);
  EXPECT_TRUE(waitForRest());
  // Progress is reported again and again. The set drops the repetitions, so a single element means
  // that the text was the same in all the reports, also between the two updates.
  std::set<std::string> named;
  std::vector<std::string> completed;
  for (const host::Message& message : sent()) {
    const std::string work = "//object[context='DRAW_1.0' and mode='progress']/updatesInfoText";
    for (const std::string& text : host::textsAt(message.data, work)) named.insert(text);
    if (host::textAt(message.data, "//notification/state") != "COMPLETE") continue;
    // The payload is XML inside the text of an element, so it is taken out first and then searched
    // as a document of its own.
    const std::string payload = host::textAt(message.data, "//notification/payload");
    // Each completed notification adds its context and then its updates. The expected list has one
    // context followed by two updates, so a notice after each single update would fail the test.
    completed.push_back(host::textAt(payload, "//updateContext"));
    std::ranges::copy(host::textsAt(payload, "//info"), std::back_inserter(completed));
  }
  EXPECT_THAT(named, ElementsAre(offered));
  EXPECT_THAT(completed, ElementsAre(kDraw, "DRAW/1.10: Fixes", "DRAW/1.9: Fixes"));
}

// The parameter is the exit code of the installer.
class LateCancelOfAnUpdate : public UpdateNews, public testing::WithParamInterface<int> {};

TEST_P(LateCancelOfAnUpdate, IsToldAsAnUpdate) {
  desktop.state.installerError = GetParam();
  desktop.replaceAnswer("installUpdates", [this](const host::Message& request) {
    // Puts the usual answer back, so that `desktop.answer` below performs the update and doesn't
    // come back to this function. The cancel is clicked before that, but the installer carries on.
    desktop.replaceAnswer("installUpdates", {});
    click(kFilm, "cancel");
    return desktop.answer(request);
  });
  click(kFilm, "update");
  EXPECT_TRUE(waitForMode(kFilm, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_THAT(announcements(), ElementsAre("Update FILM"));
}

// The two exit codes must lead to the same end: the row is up to date, and one update is
// announced.
INSTANTIATE_TEST_SUITE_P(, LateCancelOfAnUpdate, testing::Values(0, host::State::kLacksComponents));

}  // namespace
