#include "tests/endtoend/TroubledPanel.h"

// An update of an installed product gets into trouble.
namespace {

using test::Fault;
using test::kAlpha;
using test::kBeta;
using test::kNameOfFault;
using testing::ElementsAre;
using testing::Values;

class UpdateTrouble : public test::TroubledPanel, public testing::WithParamInterface<Fault> {
 protected:
  void offerUpdate() {
    install(kAlpha);
    desktop.state.updates = host::sampleText("Updates.xml");
    desktop.deliver("vorq.localapps.panel.refresh.updates", "<data/>");
    ASSERT_TRUE(waitForMode(kAlpha, "update")) << story();
    ASSERT_TRUE(waitForRest());
  }
  void expectUpdated() {
    EXPECT_TRUE(waitForMode(kAlpha, "uptodate")) << story();
    EXPECT_TRUE(waitForRest());
    EXPECT_THAT(announcements(), ElementsAre("Install AAAA", "Update AAAA"));
  }
  void expectNotUpdated() {
    EXPECT_TRUE(waitForMode(kAlpha, "update")) << story();
    EXPECT_TRUE(waitForRest());
    EXPECT_THAT(announcements(), ElementsAre("Install AAAA"));
    install(kBeta);
  }
};

class SilentUpdate : public UpdateTrouble {
 protected:
  void updateUntilSilence() {
    offerUpdate();
    cause(GetParam());
    const std::size_t before = logged(": " + GetParam().request).size();
    click(kAlpha, "update");
    ASSERT_TRUE(waitUntil([&] { return logged(": " + GetParam().request).size() > before; }))
        << story();
  }
};

TEST_P(SilentUpdate, IsGivenUp) {
  updateUntilSilence();
  click(kAlpha, "cancel");
  repair(GetParam());
  expectNotUpdated();
}

TEST_P(SilentUpdate, LetsTheClientQuit) {
  updateUntilSilence();
}

INSTANTIATE_TEST_SUITE_P(, SilentUpdate,
                         Values(Fault{"Downloading", kAlpha, "downloadUpdates"},
                                Fault{"Locking", kAlpha, "acquireDeployementLock"}),
                         kNameOfFault);

class FailingUpdate : public UpdateTrouble {
 protected:
  void updateUntilFailure() {
    offerUpdate();
    cause(GetParam());
    click(kAlpha, "update");
    ASSERT_TRUE(waitForMode(kAlpha, "error")) << story();
    repair(GetParam());
  }
};

TEST_P(FailingUpdate, IsTriedAgain) {
  updateUntilFailure();
  click(kAlpha, "retry");
  expectUpdated();
}

TEST_P(FailingUpdate, IsGivenUp) {
  updateUntilFailure();
  click(kAlpha, "cancel");
  expectNotUpdated();
}

INSTANTIATE_TEST_SUITE_P(
    , FailingUpdate,
    Values(Fault{"NoRights", kAlpha, "LaunchLumoraHelper",
                 "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"},
           Fault{"NoServer",
                 kAlpha,
                 "downloadUpdates",
                 "",
                 "UpdateDownloadError",
                 {{"errorType", "ServerUnresponsive"}}},
           Fault{"NoFile",
                 kAlpha,
                 "downloadUpdates",
                 "",
                 "UpdateDownloadError",
                 {{"errorType", "InvalidUrl"}}},
           Fault{"FailedUpdate",
                 kAlpha,
                 "installUpdates",
                 "",
                 "UpdaterInstallError",
                 {{"errorType", "UpdateInstallFailed"}, {"errorCode", "30"}}}),
    kNameOfFault);

}  // namespace
