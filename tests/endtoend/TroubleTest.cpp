#include <filesystem>

#include "host/companions/SessionWork.h"
#include "platform/FileContent.h"
#include "tests/endtoend/UsedPanel.h"

namespace {

using namespace velto::ProductsPanel;
using testing::IsEmpty;
using testing::Values;

// One for each machine.
constexpr char kAlpha[] = "AAAA_1.0";
constexpr char kBeta[] = "BBBB_1.0";

struct Case {
  std::string name;
};
std::ostream& operator<<(std::ostream& out, const Case& that) {
  return out << that.name;
}
constexpr auto kNameOfCase = [](const auto& info) { return info.param.name; };

// A product's install gets into trouble, and the other one waits for its turn.
class Trouble : public test::UsedPanel {
 protected:
  void TearDown() override {
    desktop.quit();
    EXPECT_THAT(logged("Gave up waiting"), IsEmpty());
    EXPECT_THAT(desktop.state.sessions.all(), IsEmpty());
    EXPECT_TRUE(waitUntil([this] { return !isSetupRunning(); }));
    UsedPanel::TearDown();
  }

  bool waitForState(const std::string& state) {
    return waitUntil([&] { return std::ranges::count(sessionStates(), state) > 0; });
  }

  // See `Conversation`. Without lines "Setup" does what it is asked.
  void scriptSetup(const std::string& lines) const {
    platform::replaceFile(desktop.state.folder + "/ZVCore/Setup.script", lines);
  }
  bool isSetupRunning() const {
    return std::ranges::any_of(
        std::filesystem::directory_iterator("/proc"), [this](const auto& process) {
          return test::contentOf(process.path() / "cmdline").starts_with(desktop.state.folder);
        });
  }

  // The error is shown. The user tries again, or doesn't; the other product is installed anyway.
  void tryAgain(const std::string& failed, bool keepsTurn) {
    const std::string next = failed == kAlpha ? kBeta : kAlpha;
    click(next, "download");
    EXPECT_TRUE(keepsTurn || waitForMode(next, "uptodate"));
    click(failed, "retry");
    EXPECT_TRUE(waitForMode(failed, "uptodate"));
    EXPECT_TRUE(waitForMode(next, "uptodate"));
    EXPECT_TRUE(waitForRest());
  }
  void giveUp(const std::string& failed) {
    const std::string next = failed == kAlpha ? kBeta : kAlpha;
    click(failed, "cancel");
    EXPECT_TRUE(waitForMode(failed, "install"));
    click(next, "download");
    EXPECT_TRUE(waitForMode(next, "uptodate"));
    EXPECT_TRUE(waitForRest());
  }
};

// What "Setup" says.
std::string response(const std::string& request, const std::string& result) {
  return request + " <ZVSetupMsg><MsgName>" + request +
         "Response</MsgName><MsgData><sessionID>1</sessionID>" + result +
         "</MsgData></ZVSetupMsg>\n";
}
const std::string kSuccess = "<status>success</status>";
const std::string kRefusal = "<status>failed</status><errorCode>105</errorCode>";

// 8: for good. 16: it may be tried again.
std::string failure(const std::string& request, int type, int code) {
  return response(request, kSuccess) + request +
         " <ZVSetupMsg><MsgName>zvpimProgressCallback</MsgName><MsgData><sessionID>1</sessionID>"
         "<progressType>" +
         std::to_string(type) + "</progressType><errorCode>" + std::to_string(code) +
         "</errorCode></MsgData></ZVSetupMsg>\n";
}

// --- A peer falls silent ---

struct Silence : Case {
  std::string row;
  std::string request;  // which stays without an answer
  std::string state;    // in which the install then stands still
};

class SilentPeer : public Trouble, public testing::WithParamInterface<Silence> {
 protected:
  void installUntilSilence() {
    const Silence& silence = GetParam();
    if (silence.row == kAlpha) {
      desktop.replaceAnswer(silence.request, [](const host::Message&) { return ""; });
    } else {
      scriptSetup(silence.request);
    }
    click(silence.row, "download");
    ASSERT_TRUE(waitForState(silence.state));
  }
};

TEST_P(SilentPeer, IsGivenUpByTheUser) {
  installUntilSilence();
  const std::string next = GetParam().row == kAlpha ? kBeta : kAlpha;
  click(next, "download");
  click(GetParam().row, "cancel");
  desktop.replaceAnswer(GetParam().request, {});
  EXPECT_TRUE(waitForMode(next, "uptodate"));
  EXPECT_TRUE(waitForMode(GetParam().row, "install"));
  EXPECT_TRUE(waitForRest());
}

TEST_P(SilentPeer, LetsTheClientQuit) {
  installUntilSilence();
}

INSTANTIATE_TEST_SUITE_P(
    DownloadManager, SilentPeer,
    Values(Silence{"Preparing", kAlpha, "prepareNewDownload", nameOf(INIT_DOWNLOAD_STATE)},
           Silence{"Downloading", kAlpha, "startDownload", nameOf(FILE_DOWNLOADING_STATE)},
           Silence{"Extracting", kAlpha, "performPostDownloadAction",
                   nameOf(DOWNLOAD_EXTRACT_STATE)},
           Silence{"Locking", kAlpha, "acquireDeployementLock", nameOf(WAIT_INSTALL_STATE)},
           Silence{"Installing", kAlpha, "startInstallation", nameOf(PRODUCT_INSTALLING_STATE)}),
    kNameOfCase);

INSTANTIATE_TEST_SUITE_P(Setup, SilentPeer,
                         Values(Silence{"Connecting", kBeta, "zvpimCreateSession",
                                        nameOf(ZV_CREATING_PIM_SESSION_STATE)},
                                Silence{"Beginning", kBeta, "zvpimInstallProduct",
                                        nameOf(ZV_START_PRODUCT_OPERATIONS_STATE)},
                                Silence{"Installing", kBeta,
                                        response("zvpimInstallProduct", kSuccess),
                                        nameOf(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE)}),
                         kNameOfCase);

// A result that was on its way when the user cancelled changes nothing any more.
class LateResult : public Trouble, public testing::WithParamInterface<const char*> {};

TEST_P(LateResult, LeavesTheInstallCancelled) {
  desktop.replaceAnswer(GetParam(), [this](const host::Message& message) {
    desktop.replaceAnswer(GetParam(), {});
    click(kAlpha, "cancel");
    return desktop.answer(message);
  });
  click(kAlpha, "download");
  ASSERT_TRUE(waitForState(nameOf(CLOSING_QZM_SESSION_STATE)));
  EXPECT_TRUE(waitForMode(kAlpha, "install"));
  EXPECT_TRUE(waitForRest());
}

INSTANTIATE_TEST_SUITE_P(, LateResult,
                         Values("prepareNewDownload", "startDownload", "performPostDownloadAction",
                                "acquireDeployementLock", "startInstallation"),
                         [](const auto& info) { return std::string(info.param); });

// --- A peer fails ---

struct Failure : Case {
  std::string request;
  std::string reply;
  const char* result = nullptr;  // the message that tells of the failure, if the reply doesn't
  YELMUtils::XmlFields details = {};
  bool keepsTurn = false;
};

class FailingInterfaceLayer : public Trouble, public testing::WithParamInterface<Failure> {
 protected:
  void installUntilFailure() {
    desktop.replaceAnswer(GetParam().request, [this](const host::Message& message) {
      if (GetParam().result != nullptr) {
        host::report(desktop, host::sessionOf(message), GetParam().result, GetParam().details);
      }
      return GetParam().reply;
    });
    click(kAlpha, "download");
    ASSERT_TRUE(waitForMode(kAlpha, "error"));
    desktop.replaceAnswer(GetParam().request, {});
  }
};

TEST_P(FailingInterfaceLayer, IsTriedAgain) {
  installUntilFailure();
  tryAgain(kAlpha, GetParam().keepsTurn);
}
TEST_P(FailingInterfaceLayer, IsGivenUp) {
  installUntilFailure();
  giveUp(kAlpha);
}

INSTANTIATE_TEST_SUITE_P(
    , FailingInterfaceLayer,
    Values(
        Failure{"NoRights", "LaunchLumoraHelper",
                "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"},
        Failure{"NoServer",
                "prepareNewDownload",
                "",
                "DownloadError",
                {{"errorType", "ServerUnresponsive"}},
                true},
        Failure{"NoFile", "prepareNewDownload", "", "DownloadError", {{"errorType", "InvalidUrl"}}},
        Failure{"NoNetwork",
                "startDownload",
                "",
                "DownloadError",
                {{"errorType", "networkDisconnect"}},
                true},
        Failure{"FullDisk", "startDownload", "", "DownloadError", {{"errorType", "DiskFullError"}}},
        Failure{"DamagedArchive",
                "performPostDownloadAction",
                "",
                "ExtractionError",
                {{"errorType", "GenericExtractionError"}}},
        Failure{"DamagedMedium", "fetchMediaInformation",
                "<output><result>failed</result><errorType>mediaCorrupt</errorType></output>"},
        Failure{"NoReply", "fetchMediaInformation", ""},
        Failure{"FailedInstall",
                "startInstallation",
                "",
                "InstallProgress",
                {{"isComplete", "true"}, {"errorType", "DECode"}, {"exitCode", "30"}}}),
    kNameOfCase);

struct SetupFailure : Case {
  std::string script;
  bool keepsTurn = false;
};

class FailingSetup : public Trouble, public testing::WithParamInterface<SetupFailure> {
 protected:
  void installUntilFailure() {
    scriptSetup(GetParam().script);
    click(kBeta, "download");
    ASSERT_TRUE(waitForMode(kBeta, "error"));
    scriptSetup("");
  }
};

TEST_P(FailingSetup, IsTriedAgain) {
  installUntilFailure();
  tryAgain(kBeta, GetParam().keepsTurn);
}
TEST_P(FailingSetup, IsGivenUp) {
  installUntilFailure();
  giveUp(kBeta);
}

INSTANTIATE_TEST_SUITE_P(
    , FailingSetup,
    Values(  // Whoever has never said a word is missed later.
        SetupFailure{"DiesAtOnce", "zvpimCreateSession <Hello/>\nzvpimCreateSession exit"},
        SetupFailure{"DiesBeforeTheInstall", "zvpimInstallProduct exit"},
        SetupFailure{"DiesInstalling",
                     response("zvpimInstallProduct", kSuccess) + "zvpimInstallProduct exit"},
        SetupFailure{"RefusesTheSession", response("zvpimCreateSession", kRefusal)},
        SetupFailure{"RefusesTheInstall", response("zvpimInstallProduct", kRefusal)},
        SetupFailure{"FailsForGood", failure("zvpimInstallProduct", 8, 104)},
        SetupFailure{"Fails", failure("zvpimInstallProduct", 16, 104)},
        SetupFailure{"HasNoNetwork", failure("zvpimInstallProduct", 16, 118), true}),
    kNameOfCase);

// --- More than one ---

TEST_F(Trouble, OfSeveralInstallsLetsTheClientQuit) {
  scriptSetup("zvpimInstallProduct exit");
  desktop.replaceAnswer("fetchMediaInformation", [](const host::Message&) { return ""; });
  for (const char* row : {kAlpha, kBeta}) {
    click(row, "download");
    EXPECT_TRUE(waitForMode(row, "error"));
  }
  click("CCCC_1.0", "download");
  click("DDDD_1.0", "download");
  EXPECT_TRUE(waitForMode("CCCC_1.0", "progress"));
}

}  // namespace
