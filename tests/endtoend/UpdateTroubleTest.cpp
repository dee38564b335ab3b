#include "platform/Volumes.h"
#include "tests/endtoend/UpdatablePanel.h"

// An update of an installed product gets into trouble. The other products still get their turns.
namespace {

using test::Fault;
using test::kDraw;
using test::kFilm;
using test::kNameOfFault;
using testing::Values;
using velto::ProductsPanel::ZVProgressType;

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

// The update is installed, but some components that are recommended with it aren't.
class IncompleteUpdate : public test::UpdatablePanel {
 protected:
  void SetUp() override {
    UpdatablePanel::SetUp();
    desktop.state.installerError = host::State::kLacksComponents;
    click(kFilm, "update");
    ASSERT_TRUE(waitForMode(kFilm, "error")) << story();
  }
  void expectUpdated() {
    EXPECT_TRUE(waitForMode(kFilm, "uptodate")) << story();
    EXPECT_TRUE(waitForRest());
    EXPECT_EQ(shown(kFilm, "mode"), "uptodate");
    EXPECT_THAT(announcements(), testing::ElementsAre("Update FILM"));
  }
};

TEST_F(IncompleteUpdate, IsGoodEnough) {
  click(kFilm, "cancel");
  expectUpdated();
}

TEST_F(IncompleteUpdate, IsInstalledAgain) {
  desktop.state.installerError = 0;
  click(kFilm, "retry");
  expectUpdated();
  EXPECT_EQ(count("installUpdates"), 2);
}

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

using FullDisk = test::UpdatablePanel;
TEST_F(FullDisk, IsNamedByTheUpdateThatNeedsIt) {
  const Fault fault{
      "", kDraw, "installUpdates", "", "UpdaterInstallError", {{"errorType", "DiskFullError"}}};
  cause(fault);
  click(kDraw, "update");
  ASSERT_TRUE(waitForMode(kDraw, "error")) << story();
  std::string disk;
  for (const host::Message& message : sentTo("AppsPanel_UI")) {
    disk += host::textAt(message.data, "//object[mode='error']/errDescParameters/parameter");
  }
  EXPECT_EQ(disk, platform::volumeOf(machine / "Applications")->name);
  repair(fault);
  click(kDraw, "retry");
  EXPECT_TRUE(waitForMode(kDraw, "uptodate")) << story();
}

using RemovalAfterUpdate = test::UpdatablePanel;
TEST_F(RemovalAfterUpdate, NeedsNobodyToCloseAnError) {
  cause({"", kDraw, "downloadUpdates"});
  click(kDraw, "update");
  ASSERT_TRUE(waitForRequest("downloadUpdates")) << story();
  const std::vector<host::Message> messages = sent();
  const auto download = std::ranges::find(messages, "downloadUpdates", &host::Message::name);
  click(kDraw, "Uninstall");
  host::report(desktop, host::sessionOf(*download), "UpdateDownloadError",
               {{"errorType", "InvalidUrl"}});
  EXPECT_EQ(waitForDialog(), "UninstallPreferences") << story();
}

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

// --- One of an "update all" ---

// An "update all" also installs new versions. TEXT isn't installed yet.
class FailureAmongAll : public UpdateTrouble {
 protected:
  void SetUp() override {
    for (const std::string code : {"GRID", "PLAY"}) {
      ASSERT_NO_FATAL_FAILURE(test::addInstalled(desktop, "{" + code + "-1.0}", code));
    }
    moreProducts = version("GRID", "1.0") + version("GRID", "2.0", "zvPackage") +
                   version("PLAY", "1.0") + version("PLAY", "2.0") + version("TEXT", "1.0");
    UpdatablePanel::SetUp();
  }

  void updateUntilFailure() {
    cause(GetParam());
    click("", "updateAllCurrentVersionClicked");
    ASSERT_TRUE(waitForMode(GetParam().row, "error")) << story();
    ASSERT_TRUE(waitUntil([this] {
      return std::ranges::none_of(desktop.state.products.rows(),
                                  [](auto& row) { return row["mode"] == "progress"; });
    })) << story();
    repair(GetParam());
  }
  // Retries the update while another product is installed. It has to wait for its turn.
  void expectRetryInTurn() {
    const std::string row = GetParam().row;
    const Fault silence{"", "TEXT_1.0", "startDownload"};
    cause(silence);
    click(silence.row, "download");
    ASSERT_TRUE(waitForRequest(silence.request)) << story();
    click(row, "retry");
    EXPECT_TRUE(waitForMode(row, "progress"));
    EXPECT_EQ(shown(row, "progressText"), "Waiting");

    repair(silence);
    click(silence.row, "cancel");
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  }

 private:
  std::string version(const std::string& code, const std::string& number,
                      const std::string& packageType = "ZORB") const {
    const std::string id = code + "-" + number;
    const std::string build = "packageType='" + packageType + "' productCode='{" + id +
                              "}' packageCode='" + id + "' baseVersion='" + number +
                              "' productVersion='" + number + ".1'";
    return test::product(code, number, {{"updateVersion", "1.0"}},
                         test::platform("OSX10-64", test::languageSet(build, "en_US",
                                                                      "<urls><manifestURL>/" + id +
                                                                          "/manifest.xml"
                                                                          "</manifestURL></urls>")),
                         "<groups>" + group + "</groups>");
  }
};

TEST_P(FailureAmongAll, WaitsWhenItIsRetried) {
  updateUntilFailure();
  expectRetryInTurn();
}

INSTANTIATE_TEST_SUITE_P(, FailureAmongAll,
                         Values(Fault{"OfAnUpdate",
                                      kDraw,
                                      "installUpdates",
                                      "",
                                      "UpdaterInstallError",
                                      {{"errorType", "UpdateInstallFailed"}, {"errorCode", "30"}}},
                                Fault{"OfTheDownloadManager",
                                      "PLAY_2.0",
                                      "startDownload",
                                      "",
                                      "DownloadError",
                                      {{"errorType", "InvalidUrl"}}},
                                Fault{"OfSetup", "GRID_2.0",
                                      test::failure("zvpimInstallProduct", ZVProgressType::FAILED,
                                                    104)}),
                         kNameOfFault);

// "Setup" cancels its work, and begins again.
class FullFolderAmongAll : public FailureAmongAll {};

TEST_P(FullFolderAmongAll, WaitsWhenAnotherIsChosen) {
  updateUntilFailure();
  const std::string folder = machine / "Large";
  std::filesystem::create_directories(folder);
  ASSERT_EQ(desktop.ask("ShowFileOpenDialog_Response", folder), "Success");
  expectRetryInTurn();
}

INSTANTIATE_TEST_SUITE_P(, FullFolderAmongAll,
                         Values(Fault{"OfSetup", "GRID_2.0",
                                      test::failure("zvpimInstallProduct",
                                                    ZVProgressType::FAILED_RETRYABLE, 120)}),
                         kNameOfFault);

}  // namespace
