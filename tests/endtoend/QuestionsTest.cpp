#include <filesystem>
#include <optional>
#include <ostream>
#include <string>
#include <vector>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/UsedPanel.h"
#include "tests/support/FakeProgram.h"

namespace {

enum class Installer { DOWNLOAD_MANAGER, SETUP };
using enum Installer;

// An application that must not run meanwhile: the panel finds it, or the installer tells of it.
enum class Obstacle { NONE, FOUND, REPORTED };
using enum Obstacle;

// A dialog that stands before an install or a removal.
struct Question {
  const char* style;
  Installer installer;
  const char* installed;  // the version that is there already, if any
  const char* asked;      // the version that the user clicks on
  const char* offer;      // what its row shows before
  const char* action;
  const char* refusal;               // the button that leaves all as it was
  std::vector<std::string> changes;  // what the primary button does to the machine
  Obstacle obstacle = NONE;
};

const Question kQuestions[] = {
    {"PII", DOWNLOAD_MANAGER, "", "2.0", "install", "download", "secondary", {"Install 2.0"}},
    {"PII", SETUP, "", "2.0", "install", "download", "secondary", {"Install 2.0"}},
    {"FullAppUpdateConfirmation",
     DOWNLOAD_MANAGER,
     "1.0",
     "2.0",
     "update",
     "update",
     "tertiary",
     {"Uninstall 1.0", "Install 2.0"}},
    {"FullAppUpdateConfirmation",
     SETUP,
     "1.0",
     "2.0",
     "update",
     "update",
     "tertiary",
     {"Uninstall 1.0", "Install 2.0"}},
    // The download manager has no versions of their own for patches.
    {"PrevVersionConfirmation",
     DOWNLOAD_MANAGER,
     "1.0",
     "1.0",
     "uptodate",
     "download",
     "tertiary",
     {"Install 1.0"}},
    {"PrevVersionConfirmation",
     SETUP,
     "1.1",
     "1.0",
     "no row",
     "download",
     "tertiary",
     {"Install 1.0"}},
    {"FullAppUpdateConfirmationWithAdvancedOptions",
     DOWNLOAD_MANAGER,
     "1.0",
     "2.0",
     "update",
     "update",
     "secondary",
     {"Uninstall 1.0", "Install 2.0"}},
    {"FullAppUpdateConfirmationWithAdvancedOptions",
     SETUP,
     "1.0",
     "2.0",
     "update",
     "update",
     "secondary",
     {"Uninstall 1.0", "Install 2.0"}},
    {"UninstallPreferences",
     DOWNLOAD_MANAGER,
     "2.0",
     "2.0",
     "uptodate",
     "Uninstall",
     "tertiary",
     {"Uninstall 2.0"}},
    {"UninstallPreferences",
     SETUP,
     "2.0",
     "2.0",
     "uptodate",
     "Uninstall",
     "tertiary",
     {"Uninstall 2.0"}},
    {"ConflictingProcess",
     DOWNLOAD_MANAGER,
     "",
     "2.0",
     "install",
     "download",
     "secondary",
     {"Install 2.0"},
     FOUND},
    {"ConflictingProcess",
     SETUP,
     "",
     "2.0",
     "install",
     "download",
     "secondary",
     {"Install 2.0"},
     FOUND},
    {"ConflictingProcess",
     DOWNLOAD_MANAGER,
     "2.0",
     "2.0",
     "uptodate",
     "Uninstall",
     "secondary",
     {"Uninstall 2.0"},
     FOUND},
    {"ConflictingProcess",
     SETUP,
     "2.0",
     "2.0",
     "uptodate",
     "Uninstall",
     "secondary",
     {"Uninstall 2.0"},
     FOUND},
    {"ConflictingProcess",
     DOWNLOAD_MANAGER,
     "",
     "2.0",
     "install",
     "download",
     "secondary",
     {"Install 2.0"},
     REPORTED},
    {"ConflictingProcess",
     SETUP,
     "",
     "2.0",
     "install",
     "download",
     "tertiary",
     {"Install 2.0"},
     REPORTED},
    {"ConflictingProcess",
     DOWNLOAD_MANAGER,
     "2.0",
     "2.0",
     "uptodate",
     "Uninstall",
     "secondary",
     {"Uninstall 2.0"},
     REPORTED},
    {"ConflictingProcess",
     SETUP,
     "2.0",
     "2.0",
     "uptodate",
     "Uninstall",
     "tertiary",
     {"Uninstall 2.0"},
     REPORTED},
};

std::string nameOf(const Question& question) {
  constexpr const char* kObstacles[] = {"", "Found", "Reported"};
  return std::string(question.style) + kObstacles[static_cast<int>(question.obstacle)] +
         (question.installer == SETUP ? "OfSetup" : "OfDownloadManager") +
         (question.obstacle == NONE ? "" : question.action);
}

void PrintTo(const Question& question, std::ostream* out) {
  *out << nameOf(question);
}

// What the catalogue says of a version so that the dialog is shown.
YELMUtils::XmlFields entriesOf(const std::string& style, const std::string& version) {
  if (style == "PII") return {{"showNotice", "true"}};
  if (version != "2.0") return {};
  if (style == "FullAppUpdateConfirmation") {
    return {{"updateVersion", "1.0"}, {"uninstallVersions", "1.0,true"}};
  }
  if (style == "FullAppUpdateConfirmationWithAdvancedOptions") return {{"updateVersion", "1.0"}};
  return {};
}

std::string product(const Question& question, const std::string& version) {
  const std::string build =
      question.installer == SETUP
          ? test::languageSet("packageType=\"zvPackage\" packageCode=\"DRAW-" + version +
                              "\" baseVersion=\"" + version.substr(0, 1) +
                              ".0\" productVersion=\"" + version + ".0.1\"")
          : test::languageSet(
                "packageType=\"ZORB\" productCode=\"{DRAW-" + version + "}\"", "en_US",
                "<urls><manifestURL>/DRAW/" + version + "/manifest.xml</manifestURL></urls>");
  return test::product("DRAW", version, entriesOf(question.style, version),
                       test::platform("OSX10-64", build), "<groups>2015</groups>");
}

class AskingPanel : public test::UsedPanel {
 protected:
  // How many messages of that name the panel has dealt with. Clicks overtake the others.
  std::size_t handled(const std::string& message) const {
    return logged("BLDataHandlerCommand: Message received - " + message).size();
  }
  // Hands the message in, and waits until the panel has dealt with it.
  void tell(const std::string& message, const std::string& data) {
    const std::size_t before = handled(message);
    desktop.ask(message, data);
    ASSERT_TRUE(waitUntil([&] { return handled(message) > before; })) << message;
  }
};

class Questions : public AskingPanel, public testing::WithParamInterface<Question> {
 protected:
  void SetUp() override {
    const Question& question = GetParam();
    const bool hasPatch = question.installed == std::string("1.1");
    desktop.state.catalogue =
        "<channels><channel name=\"qzm\"><cdn><secure>https://cdn.test</secure></cdn>"
        "<latestVersionGroup>2015</latestVersionGroup><products>" +
        product(question, "1.0") + (hasPatch ? product(question, "1.1") : "") +
        product(question, "2.0") + "</products></channel></channels>";
    desktop.replaceAnswer("isPatchApplied", [](const host::Message&) {
      return "<result><patchApplied>true</patchApplied></result>";
    });
    if (question.obstacle == FOUND) {
      desktop.state.conflictingProcesses =
          "<ConflictingProcessResponse><Build><ConflictingProcess>"
          "<RegularExpression>^Painter$</RegularExpression><RelativePath>" +
          machine.path +
          "</RelativePath></ConflictingProcess></Build></ConflictingProcessResponse>";
    }
    UsedPanel::SetUp();
    switchFeaturesOn();
    if (*question.installed) {
      click(std::string("DRAW_") + question.installed, "download");
      ASSERT_TRUE(waitUntil([this] { return !changes().empty(); })) << story();
      ASSERT_TRUE(waitForRest());
    }
    if (question.obstacle != NONE) startPainter();
  }

  void startPainter() {
    if (GetParam().obstacle == FOUND) {
      painter.emplace(machine / "Painter");
    } else if (GetParam().installer == DOWNLOAD_MANAGER) {
      desktop.state.blockingProcesses.set("block:Painter");
    } else {
      const std::string progress =
          "<ZVSetupMsg><MsgName>zvpimProgressCallback</MsgName><MsgData><sessionID>1</sessionID>"
          "<progressType>16</progressType><errorCode>131</errorCode><genericProgressMessage>"
          "<errorData><conflictingProcesses><process>Painter</process></conflictingProcesses>"
          "</errorData></genericProgressMessage></MsgData></ZVSetupMsg>\n";
      const auto script = [&](const std::string& request) {
        return request + " <ZVSetupMsg><MsgName>" + request +
               "Response</MsgName><MsgData><sessionID>1</sessionID><status>success</status>"
               "</MsgData></ZVSetupMsg>\n" +
               request + " " + progress;
      };
      machine.write(kScript, script("zvpimInstallProduct") + script("zvpimUnInstallProduct"));
    }
  }
  void endPainter() {
    painter.reset();
    desktop.state.blockingProcesses.set("");
    std::filesystem::remove(machine / kScript);
  }

  // Clicks, and waits for the dialog.
  void ask() {
    const Question& question = GetParam();
    ASSERT_TRUE(waitForMode(row, question.offer)) << testing::PrintToString(rows());
    click(row, question.action);
    if (question.obstacle != NONE && question.action == std::string("Uninstall")) {
      ASSERT_EQ(waitForDialog(), "UninstallPreferences");
      host::answerDialog(desktop, "primary");
    }
    ASSERT_EQ(waitForDialog(), question.style) << story();
  }

  void switchFeaturesOn() {
    tell("UserContextData",
         "<feature-response><feature-entry "
         "id=\"com.velto.yelm.dxv.v1.apps.QZ2015UpdateWorkflow\" state=\"ON\"/>"
         "</feature-response>");
  }

  // What the rest of the client heard of the machine, such as "Install 1.0". An older version has
  // no row that could tell.
  std::vector<std::string> changes() const {
    std::vector<std::string> changes;
    for (const host::Message& message : desktop.received()) {
      if (message.name == "any.vorq.app.ProductDeploymentEvent") {
        changes.push_back(host::textAt(message.data, "//eventType") + " " +
                          host::textAt(message.data, "//productVersion"));
      }
    }
    return changes;
  }

  const std::string row = std::string("DRAW_") + GetParam().asked;

 private:
  static constexpr char kScript[] = "Client/ZVCore/Setup.script";
  std::optional<test::FakeProgram> painter;
};

TEST_P(Questions, AreAskedAgainUntilTheAnswerIsYes) {
  const Question& question = GetParam();
  std::vector<std::string> expected = changes();
  ask();
  host::answerDialog(desktop, question.refusal);
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(changes(), expected);

  ask();
  endPainter();
  host::answerDialog(desktop, "primary");
  expected.insert(expected.end(), question.changes.begin(), question.changes.end());
  EXPECT_TRUE(waitUntil([&] { return changes() == expected; }))
      << testing::PrintToString(changes());
  EXPECT_TRUE(waitForRest());
}

// Nobody can answer any more.
TEST_P(Questions, EndWithTheView) {
  const std::vector<std::string> before = changes();
  ask();
  desktop.ask("OnRenderProcessTerminated");
  EXPECT_TRUE(waitForRest());
  desktop.openView();
  host::answerDialog(desktop, "primary");

  ask();
  EXPECT_EQ(desktop.ask("SigningOut", "<xmlData><guid>1</guid><explicit>1</explicit></xmlData>"),
            "Success");
  desktop.state.dialog.set("");
  desktop.ask("SignedOut");
  desktop.openView();
  const std::size_t runs = logged("Apps Loaded.").size();
  desktop.signIn();
  ASSERT_TRUE(waitForRuns(runs + 1));
  switchFeaturesOn();

  ask();
  desktop.quit();
  EXPECT_EQ(changes(), before) << "nobody has said yes";
}

INSTANTIATE_TEST_SUITE_P(Each, Questions, testing::ValuesIn(kQuestions),
                         [](const auto& info) { return nameOf(info.param); });

TEST_F(AskingPanel, AsksAgainWhileTheCancelledRemovalStillCloses) {
  install("AAAA_1.0");

  // The interface layer takes its time.
  desktop.replaceAnswer("closeSessionAsync", [](const host::Message&) { return ""; });
  click("AAAA_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences");
  host::answerDialog(desktop, "tertiary");
  ASSERT_TRUE(
      waitUntil([this] { return sentTo("AppsPanel_IL").back().name == "closeSessionAsync"; }));
  const host::Message closing = sentTo("AppsPanel_IL").back();
  desktop.replaceAnswer("closeSessionAsync", {});

  click("AAAA_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences");
  const std::size_t closed = handled("CloseSessionResult");
  desktop.answer(closing);
  ASSERT_TRUE(waitUntil([&] { return handled("CloseSessionResult") > closed; }));
  host::answerDialog(desktop, "primary");
  EXPECT_TRUE(waitForMode("AAAA_1.0", "install"));
  EXPECT_TRUE(waitForRest());
}

}  // namespace
