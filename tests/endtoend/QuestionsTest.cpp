/*
 * Checks the dialogs that the panel puts between a user's click and the work: when they appear,
 * what each button does and what is installed, updated or removed in the end. A table pairs each
 * dialog with a wish, an installer and possibly an application in the way. The fixture turns such
 * a row into a catalogue, an earlier installation and a running obstacle, and then clicks. The
 * tests compare the list of changes, which must stay the same until somebody says yes. Further
 * tests cover questions that overlap, lose their window or aren't needed.
 */
#include <signal.h>

#include <filesystem>
#include <future>
#include <optional>
#include <ostream>
#include <string>
#include <vector>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/UpdatablePanel.h"
#include "tests/support/FakeProgram.h"
#include "yelmutils/StringUtils.h"

namespace {

constexpr char kConfirmation[] = "FullAppUpdateConfirmation";
constexpr char kOptions[] = "FullAppUpdateConfirmationWithAdvancedOptions";
constexpr char kPreferences[] = "UninstallPreferences";
constexpr char kConflict[] = "ConflictingProcess";

// What a user wants, and what comes of it.
struct Wish {
  // An empty text means that nothing is installed; SetUp looks at its first character.
  const char* installed;  // the version that is installed already, if any
  const char* asked;      // the version that the user clicks on
  const char* offer;      // the mode of that version's row before the click
  const char* action;
  // These come after the changes that SetUp has caused. For kNewVersion the whole list is thus
  // "Install 1.0", "Uninstall 1.0", "Install 2.0".
  std::vector<std::string> changes;  // what is installed, updated and removed then
  const char* firstQuestion = "";    // a dialog that always comes first
};
// The tests recognise kReturn and kUpdate by their addresses, so a question has to refer to these
// very objects and not to copies.
const Wish kInstall{"", "2.0", "install", "download", {"Install 2.0"}};
const Wish kNewVersion{"1.0", "2.0", "update", "update", {"Uninstall 1.0", "Install 2.0"}};
const Wish kAllNewVersions{
    "1.0",   "2.0", "update", "updateAllCurrentVersionClicked", {"Uninstall 1.0", "Install 2.0"},
    kOptions};
const Wish kUpdate{"2.0", "2.0", "update", "update", {"Update 2.0"}};
const Wish kRemoval{"2.0", "2.0", "uptodate", "Uninstall", {"Uninstall 2.0"}, kPreferences};
// The user goes back to the version without its patch. For the download manager, a patch is no
// version of its own.
const Wish kReturn{"1.0", "1.0", "uptodate", "download", {"Install 1.0"}};
// In a build for "Setup", 1.1 has the baseVersion 1.0, so it takes the place of 1.0 and that
// version has no row of its own before the click.
const Wish kReturnOfSetup{"1.1", "1.0", "no row", "download", {"Install 1.0"}};

enum class Installer { DOWNLOAD_MANAGER, SETUP };
using enum Installer;

// Who finds an application that must not run during the work: the panel, or the installer, which
// reports it.
enum class Obstacle { NONE, FOUND, REPORTED };
using enum Obstacle;

// A dialog that the user has to answer before his wish is granted.
struct Question {
  const char* style;
  Installer installer;
  const char* refusal;  // the button that leaves all as it was
  // A reference, so that copies of the question, which GoogleTest makes, still lead to the same
  // Wish.
  const Wish& wish;
  Obstacle obstacle = NONE;
};

// The button "primary" always grants the wish, so no row has it as its refusal. Where the panel
// itself finds the obstacle, "tertiary" opens the help, so those rows refuse with "secondary".
// Tests below pick the fifth and sixth rows by index; a new row above them would shift these.
const Question kQuestions[] = {
    {"PII", DOWNLOAD_MANAGER, "secondary", kInstall},
    {"PII", SETUP, "secondary", kInstall},
    {kConfirmation, DOWNLOAD_MANAGER, "tertiary", kNewVersion},
    {kConfirmation, SETUP, "tertiary", kNewVersion},
    {kOptions, DOWNLOAD_MANAGER, "secondary", kNewVersion},
    {kOptions, SETUP, "secondary", kNewVersion},
    {kOptions, DOWNLOAD_MANAGER, "secondary", kAllNewVersions},
    {kOptions, SETUP, "secondary", kAllNewVersions},
    {"PrevVersionConfirmation", DOWNLOAD_MANAGER, "tertiary", kReturn},
    {"PrevVersionConfirmation", SETUP, "tertiary", kReturnOfSetup},
    {kPreferences, DOWNLOAD_MANAGER, "tertiary", kRemoval},
    {kPreferences, SETUP, "tertiary", kRemoval},
    {kConflict, DOWNLOAD_MANAGER, "secondary", kInstall, FOUND},
    {kConflict, SETUP, "secondary", kInstall, FOUND},
    {kConflict, DOWNLOAD_MANAGER, "secondary", kAllNewVersions, FOUND},
    {kConflict, SETUP, "secondary", kAllNewVersions, FOUND},
    {kConflict, DOWNLOAD_MANAGER, "secondary", kUpdate, FOUND},
    {kConflict, SETUP, "secondary", kUpdate, FOUND},
    {kConflict, DOWNLOAD_MANAGER, "secondary", kRemoval, FOUND},
    {kConflict, SETUP, "secondary", kRemoval, FOUND},
    {kConflict, DOWNLOAD_MANAGER, "secondary", kInstall, REPORTED},
    {kConflict, SETUP, "tertiary", kInstall, REPORTED},
    {kConflict, DOWNLOAD_MANAGER, "tertiary", kUpdate, REPORTED},
    {kConflict, SETUP, "tertiary", kUpdate, REPORTED},
    {kConflict, DOWNLOAD_MANAGER, "secondary", kRemoval, REPORTED},
    {kConflict, SETUP, "tertiary", kRemoval, REPORTED},
};

std::string nameOf(const Question& question) {
  // The texts follow the order of the enumerators, because the obstacle's value is the index. A
  // conflict that the panel finds when "Setup" is to install gives
  // "ConflictingProcessFoundOfSetup_download". GoogleTest needs unique names, so two rows must
  // differ in at least one of the four parts.
  constexpr const char* kObstacles[] = {"", "Found", "Reported"};
  return std::string(question.style) + kObstacles[static_cast<int>(question.obstacle)] +
         (question.installer == SETUP ? "OfSetup" : "OfDownloadManager") + "_" +
         question.wish.action;
}

// GoogleTest finds this function through the namespace of its argument, so it has to stay next to
// Question. Without it, a failure would print the bytes of the structure.
void PrintTo(const Question& question, std::ostream* out) {
  *out << nameOf(question);
}

// --- The catalogue ---

// Returns what the catalogue says about a version, so that the dialog is shown.
YELMUtils::XmlFields entriesOf(const Question& question, const std::string& version) {
  YELMUtils::XmlFields entries;
  // "PII" is a literal, so its text is compared. The comparison with kConfirmation below can do
  // with pointers, because the table uses that same array.
  if (question.style == std::string("PII")) entries.emplace_back("showNotice", "true");
  // Only the step from 1.0 to 2.0 is an update to a new version. The entry uninstallVersions,
  // which just kConfirmation gets, is what separates the simple dialog from the one with options.
  if (version == "2.0" && question.wish.installed == std::string("1.0")) {
    entries.emplace_back("updateVersion", "1.0");
    if (question.style == kConfirmation) entries.emplace_back("uninstallVersions", "1.0,true");
  }
  return entries;
}

std::string build(Installer installer, const std::string& version) {
  if (installer == SETUP) {
    return test::languageSet("packageType='zvPackage' packageCode='DRAW-" + version +
                             "' baseVersion='" + version.substr(0, 1) + ".0' productVersion='" +
                             version + ".0.1'");
  }
  // patch() refers to the productCode of this form, such as {DRAW-1.0}.
  return test::languageSet(
      "packageType='ZORB' productCode='{DRAW-" + version + "}'", "en_US",
      "<urls><manifestURL>/DRAW/" + version + "/manifest.xml</manifestURL></urls>");
}

std::string catalogue(const Question& question, const YELMUtils::XmlFields& more) {
  std::string products;
  for (const std::string version : {"1.0", "1.1", "2.0"}) {
    // The version 1.1 is there only for the wish that starts from it; elsewhere it would add a
    // version that the other tests don't expect.
    if (version == "1.1" && version != question.wish.installed) continue;
    YELMUtils::XmlFields entries = entriesOf(question, version);
    // The additional entries go to each version, not just to the one that the user asks for.
    entries.insert(entries.end(), more.begin(), more.end());
    products += test::product("DRAW", version, entries,
                              test::platform("OSX10-64", build(question.installer, version)),
                              "<groups>2015</groups>");
  }
  return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
         products + "</products></channel></channels>";
}

// --- Setup ---

std::string said(const std::string& name, const std::string& data) {
  // The space in front separates the message from the name of the request that it follows, and the
  // line break ends the line of the script.
  return " <ZVSetupMsg><MsgName>" + name + "</MsgName><MsgData><sessionID>1</sessionID>" + data +
         "</MsgData></ZVSetupMsg>\n";
}

// Returns a script by which "Setup" finds an application in its way when this request comes.
std::string conflictAfter(const std::string& request) {
  // Yields two lines for the same request: first the response that reports success, then the
  // progress message that names Painter. The request is thus accepted before the conflict comes
  // up.
  return request + said(request + "Response", "<status>success</status>") + request +
         said("zvpimProgressCallback",
              "<progressType>16</progressType><errorCode>131</errorCode><genericProgressMessage>"
              "<errorData><conflictingProcesses><process>Painter</process></conflictingProcesses>"
              "</errorData></genericProgressMessage>");
}

class AskingPanel : public test::UsedPanel {
 protected:
  void switchOn(const std::string& feature, const std::string& data = "") {
    // Replaces the user's features instead of adding one, so a second call switches the earlier
    // feature off. The document is sent at once because the panel may already have read the old
    // one.
    desktop.state.user().features = {{"dxv.v1." + feature, {.data = data}}};
    tell("UserContextData", desktop.state.user().featureDocument());
  }

  // Returns a process that the maker's service names, with a part of the process's path.
  static std::string conflict(const std::string& name, const std::string& path,
                              const std::string& attributes = "") {
    // The name is anchored at both ends, so "Worker" doesn't match "Worker2". It goes into the
    // expression as it is, so characters with a special meaning there would take effect.
    return "<ConflictingProcess " + attributes + "><RegularExpression>^" + name +
           "$</RegularExpression><RelativePath>" + path + "</RelativePath></ConflictingProcess>";
  }
  void setConflicts(const std::string& conflicts) {
    // Replaces the earlier answer, so several processes have to come in one call, as joined
    // results of conflict().
    desktop.state.conflictingProcesses =
        "<ConflictingProcessResponse><Build>" + conflicts + "</Build></ConflictingProcessResponse>";
  }
};

class Questions : public AskingPanel, public testing::WithParamInterface<Question> {
 protected:
  // GoogleTest provides the parameter before it constructs the fixture. This way the catalogue and
  // the conflicts are there before SetUp starts the panel.
  explicit Questions(const YELMUtils::XmlFields& entries = {}) {
    desktop.state.catalogue = catalogue(GetParam(), entries);
    if (GetParam().obstacle == FOUND) setConflicts(conflict("Painter", machine.path));
  }

  void SetUp() override {
    UsedPanel::SetUp();
    switchOn(kUpdateDialog);
    // The older version is installed through the panel itself, with a click and a wait for the
    // change, so the tests begin with "Install 1.0" or the like in the list.
    if (*wish.installed) {
      click(std::string("DRAW_") + wish.installed, "download");
      ASSERT_TRUE(waitUntil([this] { return !changes().empty(); })) << story();
      ASSERT_TRUE(waitForRest());
    }
    if (&wish == &kReturn) patch();
    if (&wish == &kUpdate) offerUpdate();
    // Painter comes last, as it would otherwise stand in the way of the installation above.
    if (GetParam().obstacle != NONE) startPainter();
  }

  // Another installer has applied a patch.
  void patch() {
    // Changes the installed product behind the panel's back; the message on the next line makes
    // the panel look again.
    ASSERT_TRUE(desktop.state.patched.set("{DRAW-1.0}", "1.0.1"));
    tell("vorq.localapps.panel.refresh.deployment", "");
  }

  // Offers an update: to the download manager in the updater's document, to "Setup" as a newer
  // build in the catalogue.
  void offerUpdate() {
    desktop.state.updates = test::updates({"DRAW/2.0.1"});
    desktop.state.catalogue =
        StringUtils::StringFindAndReplace(desktop.state.catalogue.text(), "2.0.0.1", "2.0.0.2");
    // Counts before the refresh is requested, so that a run that ends quickly isn't missed.
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }

  void startPainter() {
    // There must be an obstacle, as the last branch takes whatever remains. A found one is a real
    // process at the place that the conflicts name. A reported one exists only in what the
    // download manager or "Setup" says, so the panel's own search finds nothing.
    if (GetParam().obstacle == FOUND) {
      painter.emplace(machine / "Painter");
    } else if (GetParam().installer == DOWNLOAD_MANAGER) {
      desktop.state.blockingProcesses.set("block:Painter");
    } else {
      // The same script covers installing and removing, because the wishes for "Setup" need the
      // one or the other.
      machine.write(kScript,
                    conflictAfter("zvpimInstallProduct") + conflictAfter("zvpimUnInstallProduct"));
    }
  }
  void endPainter() {
    // Undoes the three kinds of obstacle without asking which one there was. An empty optional and
    // a missing script do no harm, so tests without an obstacle may call this too.
    painter.reset();
    desktop.state.blockingProcesses.set("");
    std::filesystem::remove(machine / kScript);
  }

  // Clicks, and waits for the question's dialog.
  void ask() {
    ASSERT_TRUE(waitForMode(row, wish.offer)) << testing::PrintToString(rows());
    click(row, wish.action);
    // Without an obstacle, the first dialog is itself the question of the row. With one, it has to
    // be granted to get to the conflict: a removal shows UninstallPreferences, then after
    // "primary" ConflictingProcess.
    if (*wish.firstQuestion && GetParam().obstacle != NONE) {
      ASSERT_EQ(waitForDialog(), wish.firstQuestion);
      host::answerDialog(desktop, "primary");
    }
    ASSERT_EQ(waitForDialog(), GetParam().style) << story();
  }

  // Asks for a refresh, which has to wait for the user's answer.
  void refresh() {
    const std::size_t before = handled("DoFullRefresh");
    desktop.deliver("DoFullRefresh", "Manual");
    // Waits only until the panel has taken the message. Waiting for the run would never end here,
    // because the refresh stands behind the open question.
    ASSERT_TRUE(waitUntil([&] { return handled("DoFullRefresh") > before; }));
  }

  static constexpr char kUpdateDialog[] = "apps.QZ2015UpdateWorkflow";
  // Must stay declared before `row`, which is built from it. For kInstall the row is "DRAW_2.0".
  const Wish& wish = GetParam().wish;
  const std::string row = std::string("DRAW_") + wish.asked;

 private:
  static constexpr char kScript[] = "Client/ZVCore/Setup.script";
  // The process lives as long as this holds a value, so endPainter() ends it with reset().
  std::optional<test::FakeProgram> painter;
};

TEST_P(Questions, AreAskedAgainUntilTheAnswerIsYes) {
  std::vector<std::string> expected = changes();
  ask();
  // The help button closes the dialog but decides nothing, so the same question has to come back.
  if (GetParam().obstacle == FOUND) {
    host::answerDialog(desktop, "tertiary");
    ASSERT_EQ(waitForDialog(), GetParam().style) << "its help has closed it";
  }
  host::answerDialog(desktop, GetParam().refusal);
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(changes(), expected);

  ask();
  refresh();
  // Painter has to be gone before the answer, or "primary" would only lead to the same conflict
  // again.
  endPainter();
  host::answerDialog(desktop, "primary");
  // The refusal has added nothing, so the list is what SetUp did followed by the changes of the
  // wish.
  expected.insert(expected.end(), wish.changes.begin(), wish.changes.end());
  EXPECT_TRUE(waitUntil([&] { return changes() == expected; }))
      << testing::PrintToString(changes());
  EXPECT_TRUE(waitForRest());
}

// A question that nobody can answer any more ends the work.
TEST_P(Questions, EndWithTheView) {
  const std::vector<std::string> before = changes();
  ask();
  desktop.ask("OnRenderProcessTerminated");
  EXPECT_TRUE(waitForRest());
  desktop.openView();
  // This answer comes too late: the question ended with its view, so a "primary" in the new view
  // must not start the work.
  host::answerDialog(desktop, "primary");

  ask();
  EXPECT_EQ(desktop.ask("SigningOut", "<xmlData><guid>1</guid><explicit>1</explicit></xmlData>"),
            "Success");
  // Clears the old question, so that the next ask() doesn't take it for a new one.
  desktop.state.dialog.set("");
  desktop.ask("SignedOut");
  desktop.openView();
  // Earlier runs are in the log too, so the next user's run is one more than these.
  const std::size_t runs = logged("Apps Loaded.").size();
  desktop.signIn();
  ASSERT_TRUE(waitForRuns(runs + 1));

  ask();
  desktop.quit();
  // The question has ended with the view, with the sign-out and with the quit, and none of the
  // three may count as consent.
  EXPECT_EQ(changes(), before) << "nobody has said yes";
}

constexpr auto kNameOfQuestion = [](const auto& info) { return nameOf(info.param); };

INSTANTIATE_TEST_SUITE_P(Each, Questions, testing::ValuesIn(kQuestions), kNameOfQuestion);

// --- An update to the current version ---

class UpdateOptions : public Questions {};

TEST_P(UpdateOptions, KeepTheOlderVersion) {
  ask();
  // Here "tertiary" is no refusal but leads on to the options, which the second answer settles.
  // The list below therefore lacks "Uninstall 1.0".
  host::answerDialog(desktop, "tertiary");
  host::answerDialog(desktop, "primary", {true, false});
  ASSERT_TRUE(waitForMode(row, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  // Other programs are told of the install last.
  const std::vector<std::string> expected = {"Install 1.0", "Install 2.0"};
  EXPECT_TRUE(waitUntil([&] { return changes() == expected; }))
      << testing::PrintToString(changes());
}

// The two rows with kOptions and kNewVersion, one for each installer.
INSTANTIATE_TEST_SUITE_P(, UpdateOptions, testing::Values(kQuestions[4], kQuestions[5]),
                         kNameOfQuestion);

// The new version needs a newer build of the installed one.
class BlockedUpdate : public Questions {
 protected:
  BlockedUpdate()
      : Questions({{"baseCompatibleVersion",
                    "<platforms><platform id='OSX10-64'><BaseVersions><BaseVersion id='1.0'>"
                    "<value>1.0.5</value></BaseVersion></BaseVersions></platform></platforms>"}}) {}

  std::string titleOfNextDialog() {
    // The style isn't compared, as the title tells the two dialogs of this test apart.
    waitForDialog();
    return host::textAt(desktop.state.dialog.get(), "//title");
  }
};

TEST_P(BlockedUpdate, LeadsBackOrEnds) {
  ask();
  // On the second dialog, "secondary" goes back to the update question, which the next pass
  // expects again, and "primary" ends the matter. The user thus sees both dialogs twice and
  // nothing changes.
  for (const char* button : {"secondary", "primary"}) {
    EXPECT_EQ(titleOfNextDialog(), "Update to DRAW 2.0?");
    host::answerDialog(desktop, "primary");
    EXPECT_EQ(titleOfNextDialog(), "DRAW 2.0 cannot be installed");
    host::answerDialog(desktop, button);
  }
  EXPECT_TRUE(waitForRest());
  EXPECT_TRUE(waitForMode(row, wish.offer));
  EXPECT_EQ(changes(), std::vector<std::string>{"Install 1.0"});
}

INSTANTIATE_TEST_SUITE_P(, BlockedUpdate, testing::Values(kQuestions[4], kQuestions[5]),
                         kNameOfQuestion);

// --- Removals ---

TEST_F(AskingPanel, RemovesPreferencesWhenTold) {
  for (const auto& [button, isRemoved] : {std::pair("primary", "0"), {"secondary", "1"}}) {
    install("AAAA_1.0");
    click("AAAA_1.0", "Uninstall");
    ASSERT_EQ(waitForDialog(), kPreferences);
    host::answerDialog(desktop, button);
    ASSERT_TRUE(waitForMode("AAAA_1.0", "install"));
    ASSERT_TRUE(waitForRest());
    std::string removal;
    // Goes on to the end on purpose. The messages include the installation and, in the second
    // pass, the earlier removal, so only the last startInstallation belongs to this click.
    for (const host::Message& message : desktop.received()) {
      if (message.name == "startInstallation") removal = message.data;
    }
    EXPECT_EQ(host::textAt(removal, "//Property[@name='removeUserPrefs']"), isRemoved);
  }
}

TEST_F(AskingPanel, AsksAgainWhileTheCancelledRemovalStillCloses) {
  install("AAAA_1.0");

  // The interface layer doesn't close the native session yet.
  std::future<host::Message> closing = holdBack("closeSessionAsync");
  click("AAAA_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), kPreferences);
  host::answerDialog(desktop, "tertiary");
  // Blocks until the panel has asked for the session to be closed, so that the second click surely
  // falls into the time before the answer.
  const host::Message job = closing.get();

  click("AAAA_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), kPreferences);
  const std::size_t closed = handled("CloseSessionResult");
  desktop.answer(job);
  // The late result belongs to the cancelled removal. The test lets the panel handle it while the
  // new question is open, and the answer after it still has to lead to the removal.
  ASSERT_TRUE(waitUntil([&] { return handled("CloseSessionResult") > closed; }));
  host::answerDialog(desktop, "primary");
  EXPECT_TRUE(waitForMode("AAAA_1.0", "install"));
  EXPECT_TRUE(waitForRest());
}

TEST_F(AskingPanel, AsksOneThingAtATime) {
  // Counts the commands to show a dialog, including those that still wait. This tells the test
  // that a question has reached the queue although the screen doesn't change.
  const auto waitForQuestions = [this](std::size_t count) {
    return waitUntil([&] { return logged("SHOW_POPUP_DIALOG command received.").size() == count; });
  };
  install("AAAA_1.0");
  install("BBBB_1.0");
  click("AAAA_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), kPreferences);
  const std::string first = desktop.state.dialog.get();
  click("BBBB_1.0", "Uninstall");
  ASSERT_TRUE(waitForQuestions(2));
  EXPECT_EQ(desktop.state.dialog.get(), first);
  // The first question's end is what brings up the second. Both have the same style, so the
  // documents are kept to tell them apart.
  host::answerDialog(desktop, "tertiary");
  EXPECT_EQ(waitForDialog(), kPreferences);
  const std::string second = desktop.state.dialog.get();

  // The question that still waits isn't asked when the window has closed.
  ASSERT_TRUE(waitForMode("AAAA_1.0", "uptodate"));
  click("AAAA_1.0", "Uninstall");
  ASSERT_TRUE(waitForQuestions(3));
  EXPECT_EQ(desktop.state.dialog.get(), second);
  // The second question is on the screen and the third waits. Both have to go, and both
  // applications stay installed.
  desktop.killView();
  EXPECT_TRUE(waitForRest());
  desktop.openView();
  EXPECT_EQ(desktop.state.dialog.get(), "");
  EXPECT_TRUE(waitForMode("AAAA_1.0", "uptodate"));
  EXPECT_TRUE(waitForMode("BBBB_1.0", "uptodate"));
}

// The user closes the window while the panel waits for administrator rights, and opens it again.
TEST_F(AskingPanel, AsksNothingInTheNameOfAClosedWindow) {
  install("AAAA_1.0");
  for (const bool isOpenedAtOnce : {false, true}) {
    desktop.replaceAnswer("LaunchLumoraHelper", [&](const host::Message&) {
      // Closes the window in the middle of the request for rights, so the panel gets its answer
      // when the window that asked is gone, or already replaced by a new one.
      desktop.ask("OnUIQuit", host::Plugin::VIEW);
      if (isOpenedAtOnce) desktop.openView();
      return "<output/>";
    });
    const std::size_t before = handled("OnUIQuit");
    click("AAAA_1.0", "Uninstall");
    ASSERT_TRUE(waitUntil([&] { return handled("OnUIQuit") > before; }));
    EXPECT_TRUE(waitForRest());
    if (!isOpenedAtOnce) desktop.openView();
    // A new window must not inherit the question, even if it was open before the rights arrived.
    EXPECT_EQ(desktop.state.dialog.get(), "") << isOpenedAtOnce;
    EXPECT_TRUE(waitForMode("AAAA_1.0", "uptodate"));
  }
}

// The client shows its window for a question. But the user closes the window, or signs out, before
// the panel shows in it.
TEST_F(AskingPanel, ForgetsTheQuestionThatNoWindowHasShown) {
  install("AAAA_1.0");
  const auto closeWindow = [this] {
    // Waits until the panel itself has handled the closing; without that, the click could still
    // count for the old window.
    const std::size_t before = handled("OnUIQuit");
    desktop.ask("OnUIQuit", host::Plugin::VIEW);
    return waitUntil([&] { return handled("OnUIQuit") > before; });
  };
  for (const bool signsOut : {false, true}) {
    SCOPED_TRACE(signsOut);
    ASSERT_TRUE(closeWindow());
    const std::size_t asked = logged("SEND_POPUP_TO_UI command received.").size();
    click("AAAA_1.0", "Uninstall");
    // The log line marks the moment between the panel's request for a window and the question in
    // it. Closing or signing out has to fall right there.
    ASSERT_TRUE(
        waitUntil([&] { return logged("SEND_POPUP_TO_UI command received.").size() > asked; }));
    if (signsOut) {
      desktop.ask("SigningOut", "<xmlData/>");
    } else {
      ASSERT_TRUE(closeWindow());
      EXPECT_TRUE(waitForRest());
    }
    desktop.openView();
    EXPECT_EQ(desktop.state.dialog.get(), "");
  }
}

// --- The maker's own background programs ---

class Helpers : public AskingPanel {
 protected:
  Helpers() {
    // With these attributes the panel may end the processes by itself. Painter, whose entry has
    // none, leads to a question instead.
    const std::string isOwn = "headless='true' forceKillAllowed='true' veltoOwned='true'";
    setConflicts(conflict("Worker", machine / "Helpers", isOwn) +
                 conflict("Stubborn", machine / "Helpers", isOwn));
  }
};

TEST_F(Helpers, EndWithoutAQuestionWhereTheServiceNamesThem) {
  switchOn("conflictingProcess.quitTimeOutSec", "1");
  // Only the first two match in both name and folder. Neighbour has the right folder but another
  // name, and the namesake has the right name but another folder, so a check of just one of them
  // would end too much.
  const test::FakeProgram worker(machine / "Helpers/Worker");
  const test::FakeProgram stubborn(machine / "Helpers/Stubborn");
  const test::FakeProgram neighbour(machine / "Helpers/Neighbour");
  const test::FakeProgram namesake(machine / "Others/Worker");
  ::kill(stubborn.id, SIGSTOP);  // then it doesn't react to the request to quit

  // A stopped process can't act on a polite request, but the system can still kill it. Stubborn
  // therefore ends only by force, after the wait that was set to 1 above, while the installation
  // has to go through without a dialog.
  install("AAAA_1.0");
  EXPECT_FALSE(worker.isRunning());
  EXPECT_FALSE(stubborn.isRunning());
  EXPECT_TRUE(neighbour.isRunning());
  EXPECT_TRUE(namesake.isRunning());
  EXPECT_EQ(desktop.state.dialog.get(), "");
}

}  // namespace
