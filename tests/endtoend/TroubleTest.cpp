/*
 * Lets an install run into a fault and checks that it can be cancelled, retried or left by
 * quitting, and that other products still get their turn. The usual course is to cause the fault,
 * click "download", wait for a state or mode which shows that the fault has struck, and repair it
 * before a retry. kAlpha is installed through the download manager and kBeta by a "Setup" of its
 * own, so the two meet different faults.
 */
#include <functional>
#include <future>

#include "global/ProductsAppConfiguration.h"
#include "host/Applications.h"
#include "host/companions/Installed.h"
#include "tests/endtoend/TroubledPanel.h"

// An install gets into trouble, while another product waits for its turn or comes later.
namespace {

using namespace velto::ProductsPanel;
using test::acceptance;
using test::failure;
using test::Fault;
using test::kAlpha;
using test::kBeta;
using test::kNameOfFault;
using test::lateProgress;
using test::refusal;
using testing::ElementsAre;
using testing::Values;
using enum ZVProgressType;

class Trouble : public test::TroubledPanel {
 protected:
  // Gives the product that is installed the other way. Any row but kAlpha gives kAlpha, so it is
  // meant for these two only.
  static std::string other(const std::string& row) { return row == kAlpha ? kBeta : kAlpha; }

  void expectInstalled(const std::string& row) {
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  }
  void expectNotInstalled(const std::string& row) {
    EXPECT_TRUE(waitForMode(row, "install")) << story();
  }
};

// --- A companion falls silent ---

struct Silence : Fault {
  std::string state;  // in which the install then stays

  // Sets only the name, the row and the request. The other members of Fault keep their defaults,
  // which is what makes the companion silent.
  Silence(const char* name, const char* row, const std::string& request, std::string state)
      : Fault{name, row, request}, state(std::move(state)) {}
};

class SilentPeer : public Trouble, public testing::WithParamInterface<Silence> {
 protected:
  // Waits for a state and not for the row's mode, because the parameter names the very step in
  // which the install has to hang.
  void installUntilSilence() {
    cause(GetParam());
    click(GetParam().row, "download");
    ASSERT_TRUE(waitForState(GetParam().state)) << story();
  }
};

TEST_P(SilentPeer, IsGivenUp) {
  installUntilSilence();
  const std::string next = other(GetParam().row);
  // Clicked before the cancel, so it is already waiting when the turn becomes free. The fault
  // stays in force, but this product is installed the other way and doesn't meet it.
  click(next, "download");
  click(GetParam().row, "cancel");
  expectInstalled(next);
  expectNotInstalled(GetParam().row);
  EXPECT_TRUE(waitForRest());
}

TEST_P(SilentPeer, LetsTheClientQuit) {
  installUntilSilence();
  expectQuit();
}

// The parameters follow the steps of an install, first those of the download manager, then those
// of "Setup". "SetupInstalling" hangs one state later than "SetupBeginning", because there "Setup"
// has accepted the install before it falls silent.
INSTANTIATE_TEST_SUITE_P(
    , SilentPeer,
    Values(Silence("Preparing", kAlpha, "prepareNewDownload", nameOf(INIT_DOWNLOAD_STATE)),
           Silence("Downloading", kAlpha, "startDownload", nameOf(FILE_DOWNLOADING_STATE)),
           Silence("Extracting", kAlpha, "performPostDownloadAction",
                   nameOf(DOWNLOAD_EXTRACT_STATE)),
           Silence("Locking", kAlpha, "acquireDeployementLock", nameOf(WAIT_INSTALL_STATE)),
           Silence("Installing", kAlpha, "startInstallation", nameOf(PRODUCT_INSTALLING_STATE)),
           Silence("SetupConnecting", kBeta, "zvpimCreateSession",
                   nameOf(ZV_CREATING_PIM_SESSION_STATE)),
           Silence("SetupBeginning", kBeta, "zvpimInstallProduct",
                   nameOf(ZV_START_PRODUCT_OPERATIONS_STATE)),
           Silence("SetupInstalling", kBeta, acceptance("zvpimInstallProduct"),
                   nameOf(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE))),
    kNameOfFault);

// --- A result was on its way when the user cancelled ---

class LateResult : public Trouble, public testing::WithParamInterface<const char*> {};

TEST_P(LateResult, ChangesNothing) {
  // Cancels while the plug-in still waits for this answer, and only then gives it. So the result
  // always arrives after the click.
  desktop.replaceAnswer(GetParam(), [this](const host::Message& message) {
    desktop.replaceAnswer(GetParam(), {});
    click(kAlpha, "cancel");
    return desktop.answer(message);
  });
  click(kAlpha, "download");
  // The row offers "install" before the click on "download", too. Without this wait the next check
  // could pass before anything has happened.
  ASSERT_TRUE(waitForState(nameOf(CLOSING_QZM_SESSION_STATE))) << story();
  expectNotInstalled(kAlpha);
  EXPECT_TRUE(waitForRest());
}

// The requests serve as test names as they are, since they consist of letters only.
INSTANTIATE_TEST_SUITE_P(, LateResult,
                         Values("prepareNewDownload", "startDownload", "performPostDownloadAction",
                                "acquireDeployementLock", "startInstallation"),
                         [](const auto& info) { return std::string(info.param); });

// --- A companion fails ---

class FailingPeer : public Trouble, public testing::WithParamInterface<Fault> {
 protected:
  void installUntilFailure() {
    cause(GetParam());
    click(GetParam().row, "download");
    ASSERT_TRUE(waitForMode(GetParam().row, "error")) << story();
    repair(GetParam());
  }
};

TEST_P(FailingPeer, IsTriedAgain) {
  installUntilFailure();
  const std::string next = other(GetParam().row);
  click(next, "download");
  // An install that keeps its turn blocks the next one until it is retried, so waiting here would
  // run into the time limit. In the other cases the next product has to be finished before the
  // retry.
  if (!GetParam().keepsTurn) expectInstalled(next);
  click(GetParam().row, "retry");
  expectInstalled(GetParam().row);
  expectInstalled(next);
  EXPECT_TRUE(waitForRest());
}

TEST_P(FailingPeer, IsGivenUp) {
  installUntilFailure();
  // The fault is repaired by now, so an install that went on in spite of the cancel would succeed
  // and be noticed.
  click(GetParam().row, "cancel");
  expectNotInstalled(GetParam().row);
  EXPECT_TRUE(waitForRest());
}

// The kind of error decides about the turn: "NoServer" and "NoFile" fail in the same request, but
// only the first keeps its turn. "NoReply" looks like a silence, yet belongs here, because a
// missing reply to fetchMediaInformation ends in an error.
INSTANTIATE_TEST_SUITE_P(
    DownloadManager, FailingPeer,
    Values(Fault{"NoRights", kAlpha, "LaunchLumoraHelper",
                 "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"},
           Fault{"NoServer",
                 kAlpha,
                 "prepareNewDownload",
                 "",
                 "DownloadError",
                 {{"errorType", "ServerUnresponsive"}},
                 true},
           Fault{"NoFile",
                 kAlpha,
                 "prepareNewDownload",
                 "",
                 "DownloadError",
                 {{"errorType", "InvalidUrl"}}},
           Fault{"NoNetwork",
                 kAlpha,
                 "startDownload",
                 "",
                 "DownloadError",
                 {{"errorType", "networkDisconnect"}},
                 true},
           Fault{.name = "NoNetworkAndLateProgress",
                 .row = kAlpha,
                 .request = "startDownload",
                 .result = "DownloadError",
                 .details = {{"errorType", "networkDisconnect"}},
                 .keepsTurn = true,
                 .isProgressLate = true},
           Fault{"FullDisk",
                 kAlpha,
                 "startDownload",
                 "",
                 "DownloadError",
                 {{"errorType", "DiskFullError"}}},
           Fault{"DamagedArchive",
                 kAlpha,
                 "performPostDownloadAction",
                 "",
                 "ExtractionError",
                 {{"errorType", "GenericExtractionError"}}},
           Fault{"DamagedMedium", kAlpha, "fetchMediaInformation",
                 "<output><result>failed</result><errorType>mediaCorrupt</errorType></output>"},
           Fault{"NoReply", kAlpha, "fetchMediaInformation"},
           Fault{.name = "FailedInstall", .row = kAlpha, .installerError = 30}),
    kNameOfFault);

// For "Setup" the number decides about the turn, not the type: FAILED_RETRYABLE with 118 keeps it,
// with 104 it doesn't. In the last case progress is reported after the failure, and must not take
// the error from the row.
INSTANTIATE_TEST_SUITE_P(
    Setup, FailingPeer,
    Values(Fault{"IsDamaged", kBeta, "ElevatedTaskRequest",
                 "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"},
           // This one says something first: the plug-in waits longer for a "Setup" that never does.
           Fault{"DiesAtOnce", kBeta, "zvpimCreateSession <Hello/>\nzvpimCreateSession exit"},
           Fault{"DiesBeforeTheInstall", kBeta, "zvpimInstallProduct exit"},
           Fault{"DiesInstalling", kBeta,
                 acceptance("zvpimInstallProduct") + "zvpimInstallProduct exit"},
           Fault{"RefusesTheSession", kBeta, refusal("zvpimCreateSession")},
           Fault{"RefusesTheInstall", kBeta, refusal("zvpimInstallProduct")},
           Fault{"FailsForGood", kBeta, failure("zvpimInstallProduct", FAILED, 104)},
           Fault{"Fails", kBeta, failure("zvpimInstallProduct", FAILED_RETRYABLE, 104)},
           Fault{.name = "HasNoNetwork",
                 .row = kBeta,
                 .request = failure("zvpimInstallProduct", FAILED_RETRYABLE, 118),
                 .keepsTurn = true},
           Fault{.name = "HasNoNetworkAndReportsLate",
                 .row = kBeta,
                 .request = failure("zvpimInstallProduct", FAILED_RETRYABLE, 118) +
                            lateProgress("zvpimInstallProduct"),
                 .keepsTurn = true}),
    kNameOfFault);

// --- "Setup" fails when it is to end ---

class EndingSetup : public Trouble, public testing::WithParamInterface<Fault> {};

// When the session is being ended, the product is installed already. So neither the fault nor the
// cancel may change that, and the install is announced exactly once.
TEST_P(EndingSetup, HasInstalledTheProduct) {
  cause(GetParam());
  click(kBeta, "download");
  ASSERT_TRUE(waitForState(nameOf(ZV_TERMINATING_PIM_SESSION_STATE))) << story();
  click(kBeta, "cancel");
  expectInstalled(kBeta);
  EXPECT_TRUE(waitForRest());
  EXPECT_THAT(announcements(), ElementsAre("Install BBBB"));
}

INSTANTIATE_TEST_SUITE_P(, EndingSetup,
                         Values(Fault{"Dies", kBeta, "zvpimTerminateSession exit"},
                                Fault{"IsSilent", kBeta, "zvpimTerminateSession"},
                                Fault{"Refuses", kBeta, refusal("zvpimTerminateSession")}),
                         kNameOfFault);

class CancelledSetup : public Trouble, public testing::WithParamInterface<Fault> {};

TEST_P(CancelledSetup, HasInstalledNothing) {
  cause(GetParam());
  click(kBeta, "download");
  // The cancel has to come while "Setup" is at work, because only then is it passed on with
  // zvpimControlProgress, the request that goes wrong here.
  ASSERT_TRUE(waitForState(nameOf(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE))) << story();
  click(kBeta, "cancel");
  expectNotInstalled(kBeta);
  EXPECT_TRUE(waitForRest());
}

// Each case begins with the acceptance of the install, and no result follows it. So the install
// can't finish before the user cancels.
INSTANTIATE_TEST_SUITE_P(
    , CancelledSetup,
    Values(Fault{"Dies", kBeta, acceptance("zvpimInstallProduct") + "zvpimControlProgress exit"},
           Fault{"Refuses", kBeta,
                 acceptance("zvpimInstallProduct") + refusal("zvpimControlProgress")},
           Fault{"Fails", kBeta,
                 acceptance("zvpimInstallProduct") + failure("zvpimControlProgress", FAILED, 104)}),
    kNameOfFault);

// --- The user leaves while "Setup" waits for his password ---

// The client says that "Setup" has started. But the user enters his password only after he has
// signed out or quit.
class LateSetup : public Trouble {
 protected:
  void SetUp() override {
    // A fatal failure in the base class only returns from its own SetUp. The macro ends this one
    // as well, before it waits for a request that may never come.
    ASSERT_NO_FATAL_FAILURE(Trouble::SetUp());
    std::promise<host::Message> request;
    desktop.replaceAnswer("ElevatedTaskRequest", [&](const host::Message& message) {
      // Must happen at the first call: the promise belongs to SetUp and is gone when a later
      // install of kBeta sends this request again.
      desktop.replaceAnswer("ElevatedTaskRequest", {});
      request.set_value(message);
      return "<output><result>success</result></output>";
    });
    click(kBeta, "download");
    start = request.get_future().get();
  }
  void TearDown() override {
    // Only now does "Setup" really start, when the user has already left. That has to succeed,
    // too.
    EXPECT_THAT(desktop.answer(start), testing::HasSubstr("success"));
    Trouble::TearDown();
    const std::string option = host::textAt(start.data, "//cmdArg");
    // The pipes are named after what follows the equals sign: an option "x=abc" stands for
    // /tmp/abc_IN and /tmp/abc_OUT. Neither may be left over.
    const std::string pipe = "/tmp/" + option.substr(option.find('=') + 1);
    for (const char* end : {"_IN", "_OUT"}) EXPECT_FALSE(std::filesystem::exists(pipe + end));
  }

  // Expects that the plug-in doesn't wait for "Setup" meanwhile.
  static void expectSoon(const std::function<void()>& leave) {
    const std::int64_t before = platform::steadyNow();
    leave();
    EXPECT_LT(platform::steadyNow() - before, 10000);
  }

 private:
  // The request to start "Setup", caught in SetUp and answered in TearDown.
  host::Message start;
};

TEST_F(LateSetup, LetsTheUserSignOut) {
  expectSoon([this] { desktop.signOut(); });
  desktop.openView();
  desktop.signIn("Ben");
  // The log still holds the run of the first user, so the second user's list is complete only when
  // two runs have ended.
  ASSERT_TRUE(waitForRuns(2)) << story();
  install(kBeta);
}

TEST_F(LateSetup, LetsTheClientQuit) {
  expectSoon([this] { desktop.quit(); });
}

// --- What doesn't stop an install, or lets none begin ---

TEST_F(Trouble, WithRightsThatTheUserRefusesEndsQuietly) {
  const std::string refused =
      "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>";
  for (const Fault& fault : {Fault{"", kAlpha, "LaunchLumoraHelper", refused},
                             Fault{"", kBeta, "ElevatedTaskRequest", refused}}) {
    cause(fault);
    click(fault.row, "download");
    // The row shows "install" before and after the refusal, so only the log tells that the request
    // has been made.
    EXPECT_TRUE(waitUntil([&] { return !logged(": " + fault.request).empty(); }));
    EXPECT_TRUE(waitForRest());
    expectNotInstalled(fault.row);
    repair(fault);
    install(fault.row);
  }
}

TEST_F(Trouble, WithSessionsLeavesTheRowsAsTheyAre) {
  const Fault noSession{
      "", kAlpha, "createSession",
      "<output><result>failed</result><errorType>pathUnavailable</errorType></output>"};
  cause(noSession);
  // Sessions may have been asked for earlier, so the two clicks are counted from here: if the log
  // has one such line now, the test waits for three.
  const std::size_t before = logged(": createSession").size();
  click(kAlpha, "download");
  click(kBeta, "download");
  EXPECT_TRUE(waitUntil([&] { return logged(": createSession").size() == before + 2; }));
  EXPECT_TRUE(waitForRest());
  repair(noSession);
  install(kAlpha);
  install(kBeta);
}

TEST_F(Trouble, WithTheSearchForUpdatesLeavesTheInstallDone) {
  // Stays in force during the install. The search for updates may fail, but the product counts as
  // installed all the same.
  cause({"", kAlpha, "checkForUpdates", "", "UpdaterCFUError", {{"errorType", "GenericCFUError"}}});
  install(kAlpha);
}

// --- A beta version is in the way of one product ---

class BetaVersion : public Trouble {
 protected:
  // Done in the constructor, which runs before SetUp, so the catalogue is changed before the
  // fixture is set up. The row AAAA_1.0 becomes TRVN_1.0.
  BetaVersion() {
    desktop.state.catalogue =
        StringUtils::StringFindAndReplace(desktop.state.catalogue.text(), "AAAA", "TRVN");
  }
};

TEST_F(BetaVersion, IsLookedForInEachTry) {
  constexpr char kRow[] = "TRVN_1.0";
  const std::string code = ProductsAppConfiguration::BETA_VELTO_CODE;
  const std::string application = host::applicationIn(host::productFolder("", "Beta"), "Beta");
  // Puts an application on the disk and enters it as installed under the code of the beta version,
  // which makes the plug-in refuse the install.
  ASSERT_TRUE(host::writeApplication(application));
  ASSERT_TRUE(desktop.state.installed.set({code}, application));
  const auto refusals = [this] { return logged("Beta version is installed").size(); };
  click(kRow, "download");
  ASSERT_TRUE(waitForMode(kRow, "error")) << story();
  EXPECT_EQ(refusals(), 1U);
  click(kRow, "retry");
  // The mode is still "error" from the first try and would prove nothing. A second refusal in the
  // log shows that the plug-in has looked again.
  ASSERT_TRUE(waitUntil([&] { return refusals() == 2; })) << story();
  EXPECT_TRUE(waitForMode(kRow, "error"));
  // With the beta version gone, the same click succeeds, so an earlier refusal must not be
  // remembered.
  ASSERT_EQ(host::removeInstalled(desktop, code), 0);
  click(kRow, "retry");
  expectInstalled(kRow);
  EXPECT_TRUE(waitForRest());
}

// --- Several installs ---

class FailedInstaller : public Trouble, public testing::WithParamInterface<Fault> {};

TEST_P(FailedInstaller, IsFreeForTheOthers) {
  cause(GetParam());
  click(kAlpha, "download");
  ASSERT_TRUE(waitForMode(kAlpha, "error")) << story();
  repair(GetParam());
  // The next product needs the same installer, and has its turn before the user tries again.
  constexpr char kNext[] = "CCCC_1.0";
  click(kNext, "download");
  // Some progress shows that CCCC_1.0 has its turn, so the retry below comes while another install
  // is under way.
  ASSERT_TRUE(waitUntil([&] { return !shown(kNext, "progress").empty(); }));
  click(kAlpha, "retry");
  expectInstalled(kNext);
  expectInstalled(kAlpha);
  EXPECT_TRUE(waitForRest());
}

// The first failure is an error of the installer, the second is reported as the result of
// startInstallation. After both, the installer must be free for CCCC_1.0.
INSTANTIATE_TEST_SUITE_P(, FailedInstaller,
                         Values(Fault{.name = "HasNoSpace", .row = kAlpha, .installerError = 30},
                                Fault{"HasNotBegun",
                                      kAlpha,
                                      "startInstallation",
                                      "",
                                      "InstallError",
                                      {{"errorType", "RUVHelperFailure"}}}),
                         kNameOfFault);

TEST_F(Trouble, WithTheProxyEndsForAllWhoMetIt) {
  const Fault faults[] = {{"", kBeta, failure("zvpimInstallProduct", FAILED_RETRYABLE, 124)},
                          {"",
                           kAlpha,
                           "startDownload",
                           "",
                           "DownloadError",
                           {{"errorType", "ProxyAuthenticationFailure"}}}};
  for (std::size_t dialogs = 0; const Fault& fault : faults) {
    cause(fault);
    click(fault.row, "download");
    ++dialogs;
    // Each product that meets the proxy adds one dialog to the log: one after kBeta, two after
    // kAlpha.
    EXPECT_TRUE(waitUntil([&] { return logged("ShowProxyDialog").size() == dialogs; })) << story();
    // Only the session of "Setup" has stopped with an error.
    const std::string answer = fault.row == kBeta ? "1" : "0";
    EXPECT_TRUE(waitUntil(
        [&] { return host::textAt(desktop.ask("canSelfUpdate"), "//canSelfUpdate") == answer; }));
  }
  for (const Fault& fault : faults) repair(fault);
  desktop.deliver("DoFullRefresh", "Manual");  // the refresh waits for the user, too
  desktop.deliver("proxyCredentialsUpdated",
                  "<proxy-preferences><proxy-user>user</proxy-user>"
                  "<proxy-password>secret</proxy-password></proxy-preferences>");
  // Neither row has been clicked again. The new credentials alone must set both installs going.
  expectInstalled(kAlpha);
  expectInstalled(kBeta);
  EXPECT_TRUE(waitForRest());
}

TEST_F(Trouble, OfASetupThatDiesWhileItWaitsIsTriedAgain) {
  // Keeps kAlpha in its download for as long as the test needs, so that the "Setup" of kBeta is
  // started but has to wait in the queue.
  const Fault silence{"", kAlpha, "startDownload"};
  cause(silence);
  click(kAlpha, "download");
  ASSERT_TRUE(waitForState(nameOf(FILE_DOWNLOADING_STATE))) << story();
  click(kBeta, "download");
  ASSERT_TRUE(waitForState(nameOf(ZV_WAITING_IN_INSTALLATION_QUEUE_STATE))) << story();
  // SIGKILL can't be caught, so "Setup" has no chance to report its end. The plug-in has to notice
  // it while kBeta is still waiting.
  for (const pid_t setup : setups()) ::kill(setup, SIGKILL);
  EXPECT_TRUE(waitForMode(kBeta, "error")) << story();
  click(kBeta, "retry");
  // The retried install waits behind kAlpha again. It gets its turn only through the cancel below.
  EXPECT_TRUE(waitForMode(kBeta, "progress")) << story();
  repair(silence);
  click(kAlpha, "cancel");
  expectInstalled(kBeta);
  EXPECT_TRUE(waitForRest());
}

TEST_F(Trouble, OfSeveralInstallsLetsTheClientQuit) {
  // Neither fault is repaired, so the client quits with two failed installs on the list and two
  // more that were started after them.
  cause({"", kBeta, "zvpimInstallProduct exit"});
  cause({"", kAlpha, "fetchMediaInformation"});
  for (const char* row : {kAlpha, kBeta}) {
    click(row, "download");
    EXPECT_TRUE(waitForMode(row, "error")) << story();
  }
  click("CCCC_1.0", "download");
  click("DDDD_1.0", "download");
  EXPECT_TRUE(waitForMode("CCCC_1.0", "progress")) << story();
  expectQuit();
}

}  // namespace
