/*
 * Installs a product, lets its removal meet a fault, and then cancels, retries or quits.
 * RemovalTrouble answers the question that the panel asks and knows the two outcomes, still
 * installed or removed; the fixtures derived from it bring a removal to a silence, an error or a
 * wait. The order matters: the install comes before the fault, because it sends some of the same
 * requests and would run into the fault itself.
 */
#include <future>

#include "tests/endtoend/TroubledPanel.h"

// A removal gets into trouble. Until it is done, the product stays installed, and nobody is told
// otherwise.
namespace {

using namespace velto::ProductsPanel;
using test::acceptance;
using test::failure;
using test::Fault;
using test::kAlpha;
using test::kBeta;
using test::kNameOfFault;
using test::refusal;
using testing::ElementsAre;
using testing::Values;
using enum ZVProgressType;

// TroubledPanel is a test fixture already, so only the interface for the parameter is added.
// TestWithParam would bring in testing::Test a second time.
class RemovalTrouble : public test::TroubledPanel, public testing::WithParamInterface<Fault> {
 protected:
  void answerQuestion() {
    ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
    host::answerDialog(desktop, "primary");
  }
  // Cuts the version off, as announcements name the product alone: "CCCC_1.0" gives "CCCC".
  std::string productOf(const std::string& row) const { return row.substr(0, 4); }

  // ElementsAre compares the whole list, so a single "Uninstall" too many fails here, even if the
  // row looks right.
  void expectInstalled() {
    const std::string& row = GetParam().row;
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
    EXPECT_TRUE(waitForRest());
    EXPECT_EQ(shown(row, "isLaunchable"), "True");
    EXPECT_THAT(announcements(), ElementsAre("Install " + productOf(row)));
  }
  // The folder has to be empty, so this suits only tests that have installed one product. A
  // removal that was tried twice must still be announced once.
  void expectRemoved() {
    const std::string& row = GetParam().row;
    EXPECT_TRUE(waitForMode(row, "install")) << story();
    EXPECT_TRUE(waitForRest());
    EXPECT_TRUE(std::filesystem::is_empty(machine / "Applications"));
    EXPECT_THAT(announcements(),
                ElementsAre("Install " + productOf(row), "Uninstall " + productOf(row)));
  }
};

class SilentRemoval : public RemovalTrouble {
 protected:
  void removeUntilSilence() {
    install(GetParam().row);
    cause(GetParam());
    // The request that isn't answered has been sent before, for the install. So the test can't wait
    // for it.
    click(GetParam().row, "Uninstall");
    answerQuestion();
    ASSERT_TRUE(waitForMode(GetParam().row, "progress")) << story();
  }
};

// The fault is not repaired before the cancel, which therefore has to work while the answer is
// still missing.
TEST_P(SilentRemoval, IsGivenUp) {
  removeUntilSilence();
  click(GetParam().row, "cancel");
  expectInstalled();
}

TEST_P(SilentRemoval, LetsTheClientQuit) {
  removeUntilSilence();
  expectQuit();
}

// The last two differ in the moment of the silence: "Setup" either says nothing to the request for
// the removal, or accepts it and says nothing after that.
INSTANTIATE_TEST_SUITE_P(, SilentRemoval,
                         Values(Fault{"Locking", kAlpha, "acquireDeployementLock"},
                                Fault{"Removing", kAlpha, "startInstallation"},
                                Fault{"SetupConnecting", kBeta, "zvpimCreateSession"},
                                Fault{"SetupBeginning", kBeta, "zvpimUnInstallProduct"},
                                Fault{"SetupRemoving", kBeta, acceptance("zvpimUnInstallProduct")}),
                         kNameOfFault);

class FailingRemoval : public RemovalTrouble {
 protected:
  void removeUntilFailure() {
    install(GetParam().row);
    cause(GetParam());
    click(GetParam().row, "Uninstall");
    // Without these rights the removal fails before the question is asked, so there is no dialog
    // to wait for.
    if (GetParam().request != "LaunchLumoraHelper") answerQuestion();
    ASSERT_TRUE(waitForMode(GetParam().row, "error")) << story();
    repair(GetParam());
  }
};

TEST_P(FailingRemoval, IsTriedAgain) {
  removeUntilFailure();
  click(GetParam().row, "retry");
  // Some removals begin again from the start, and ask the user again.
  EXPECT_TRUE(waitUntil([this] {
    // The condition acts as well as looks: each poll first answers a dialog if one is open,
    // because the test can't know whether or when it comes.
    if (!desktop.state.dialog.get().empty()) host::answerDialog(desktop, "primary");
    return shown(GetParam().row, "mode") == "install";
  })) << story();
  expectRemoved();
}

TEST_P(FailingRemoval, IsGivenUp) {
  removeUntilFailure();
  click(GetParam().row, "cancel");
  expectInstalled();
}

// FAILED and FAILED_RETRYABLE with the same number go through the same tests, so the user can
// retry even after a failure for good.
INSTANTIATE_TEST_SUITE_P(
    , FailingRemoval,
    Values(Fault{"NoRights", kAlpha, "LaunchLumoraHelper",
                 "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"},
           Fault{.name = "FailedRemoval", .row = kAlpha, .installerError = 30},
           Fault{"SetupIsDamaged", kBeta, "ElevatedTaskRequest",
                 "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"},
           Fault{"SetupDiesBeforeTheRemoval", kBeta, "zvpimUnInstallProduct exit"},
           Fault{"SetupDiesRemoving", kBeta,
                 acceptance("zvpimUnInstallProduct") + "zvpimUnInstallProduct exit"},
           Fault{"SetupRefusesTheRemoval", kBeta, refusal("zvpimUnInstallProduct")},
           Fault{"SetupFailsForGood", kBeta, failure("zvpimUnInstallProduct", FAILED, 135)},
           Fault{"SetupFails", kBeta, failure("zvpimUnInstallProduct", FAILED_RETRYABLE, 135)}),
    kNameOfFault);

using RetriedRemoval = test::TroubledPanel;

// The list may be late, and still show the error when the removal has begun again.
TEST_F(RetriedRemoval, GoesOnAfterASecondClick) {
  install(kAlpha);
  desktop.state.installerError = 30;
  click(kAlpha, "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode(kAlpha, "error")) << story();
  desktop.state.installerError = 0;
  std::promise<host::Message> removal;
  desktop.replaceAnswer("startInstallation", [&](const host::Message& job) {
    // Steps aside at its first call. The later request for CCCC_1.0 then gets the usual answer,
    // and set_value, which throws when it is called twice, runs once.
    desktop.replaceAnswer("startInstallation", {});
    desktop.state.sessions.beginWork(host::sessionOf(job), job);
    removal.set_value(job);
    return "";
  });
  click(kAlpha, "retry");
  // Blocks until the retried removal has reached the installer. The job is answered only further
  // down, so the second click on "retry" falls into a removal that is under way.
  const host::Message job = removal.get_future().get();
  click("CCCC_1.0", "download");
  ASSERT_TRUE(waitForMode("CCCC_1.0", "progress")) << story();
  click(kAlpha, "retry");
  tell("TabSwitchNotification", "<data><isvisible>0</isvisible></data>");
  desktop.answer(job);
  EXPECT_TRUE(waitForMode(kAlpha, "install")) << story();
  EXPECT_TRUE(waitForMode("CCCC_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
}

// While one product is installed, the removal of another one waits. When the user cancels the
// removal, the others keep their places in the queue.
class WaitingRemoval : public RemovalTrouble {};

TEST_P(WaitingRemoval, LeavesTheOthersTheirPlaces) {
  const std::string& row = GetParam().row;
  install(row);
  cause(GetParam());
  // The silent startDownload keeps this install in its download, so the removal and DDDD_1.0 have
  // to queue behind it.
  click("CCCC_1.0", "download");
  ASSERT_TRUE(waitForState(nameOf(FILE_DOWNLOADING_STATE))) << story();
  click(row, "Uninstall");
  answerQuestion();
  EXPECT_TRUE(waitForMode(row, "progress"));
  click("DDDD_1.0", "download");
  EXPECT_TRUE(waitForMode("DDDD_1.0", "progress"));
  click(row, "cancel");
  EXPECT_TRUE(waitForMode(row, "uptodate"));
}

// The row says only which product is removed. The request that stays silent is the one for
// CCCC_1.0.
INSTANTIATE_TEST_SUITE_P(, WaitingRemoval,
                         Values(Fault{"OfTheDownloadManager", kAlpha, "startDownload"},
                                Fault{"OfSetup", kBeta, "startDownload"}),
                         kNameOfFault);

}  // namespace
