#include "tests/endtoend/UpdatablePanel.h"

// An update of an installed product gets into trouble. The others get their turns.
namespace {

using test::Fault;
using test::kDraw;
using test::kFilm;
using test::kNameOfFault;
using testing::Values;

class UpdateTrouble : public test::UpdatablePanel, public testing::WithParamInterface<Fault> {
 protected:
  void expectNotUpdated() {
    EXPECT_TRUE(waitForMode(kDraw, "update")) << story();
    update(kFilm);
    EXPECT_TRUE(waitForRest());
    EXPECT_THAT(announcements(), testing::ElementsAre("Update FILM"));
  }
};

class SilentUpdate : public UpdateTrouble {
 protected:
  void updateUntilSilence() {
    cause(GetParam());
    click(kDraw, "update");
    ASSERT_TRUE(waitForRequest(GetParam().request)) << story();
  }
};

TEST_P(SilentUpdate, IsGivenUp) {
  updateUntilSilence();
  click(kDraw, "cancel");
  repair(GetParam());
  expectNotUpdated();
}

TEST_P(SilentUpdate, LetsTheClientQuit) {
  updateUntilSilence();
  expectQuit();
}

INSTANTIATE_TEST_SUITE_P(, SilentUpdate,
                         Values(Fault{"Downloading", kDraw, "downloadUpdates"},
                                Fault{"Locking", kDraw, "acquireDeployementLock"}),
                         kNameOfFault);

class FailingUpdate : public UpdateTrouble {
 protected:
  void updateUntilFailure() {
    cause(GetParam());
    click(kDraw, "update");
    ASSERT_TRUE(waitForMode(kDraw, "error")) << story();
    repair(GetParam());
  }
};

TEST_P(FailingUpdate, IsTriedAgain) {
  updateUntilFailure();
  update(kFilm);
  EXPECT_EQ(shown(kDraw, "mode"), "error");
  click(kDraw, "retry");
  EXPECT_TRUE(waitForMode(kDraw, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_THAT(announcements(), testing::ElementsAre("Update FILM", "Update DRAW"));
}

TEST_P(FailingUpdate, IsGivenUp) {
  updateUntilFailure();
  click(kDraw, "cancel");
  expectNotUpdated();
}

INSTANTIATE_TEST_SUITE_P(
    , FailingUpdate,
    Values(Fault{"NoRights", kDraw, "LaunchLumoraHelper",
                 "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"},
           Fault{"NoAnswerAboutRights", kDraw, "LaunchLumoraHelper"},
           Fault{"NoServer",
                 kDraw,
                 "downloadUpdates",
                 "",
                 "UpdateDownloadError",
                 {{"errorType", "ServerUnresponsive"}}},
           Fault{"NoFile",
                 kDraw,
                 "downloadUpdates",
                 "",
                 "UpdateDownloadError",
                 {{"errorType", "InvalidUrl"}}},
           Fault{"FailedDownload",
                 kDraw,
                 "downloadUpdates",
                 "",
                 "UpdateDownloadProgress",
                 {{"result", "failed"}}},
           Fault{"FailedUpdate",
                 kDraw,
                 "installUpdates",
                 "",
                 "UpdaterInstallError",
                 {{"errorType", "UpdateInstallFailed"}, {"errorCode", "30"}}},
           Fault{"FailedInstall",
                 kDraw,
                 "installUpdates",
                 "",
                 "UpdateInstallProgress",
                 {{"result", "failed"}}}),
    kNameOfFault);

// Nothing has begun, so nothing is to be tried again: the row offers the update as before.
class RefusedUpdate : public UpdateTrouble {};

TEST_P(RefusedUpdate, CanBeStartedAgain) {
  cause(GetParam());
  click(kDraw, "update");
  ASSERT_TRUE(waitForRequest(GetParam().request)) << story();
  repair(GetParam());
  expectNotUpdated();
  update(kDraw);
}

INSTANTIATE_TEST_SUITE_P(
    , RefusedUpdate,
    Values(Fault{"ByTheUser", kDraw, "LaunchLumoraHelper",
                 "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType>"
                 "</output>"},
           Fault{"ByTheInterfaceLayer", kDraw, "createSession",
                 "<output><result>failed</result><errorType>pathUnavailable</errorType></output>"}),
    kNameOfFault);

}  // namespace
