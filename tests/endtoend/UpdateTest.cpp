#include "tests/endtoend/UpdatablePanel.h"

namespace {

using test::kAlpha;
using test::kBeta;
using test::kDraw;
using test::kFilm;
using test::kNote;
using testing::ElementsAre;
using testing::Values;

class Update : public test::UpdatablePanel {
 protected:
  // Calls `act` when the panel sends this message the next time, before the message is answered.
  void whenAsked(const std::string& message, const std::function<void()>& act) {
    desktop.replaceAnswer(message, [=, this](const host::Message& request) {
      desktop.replaceAnswer(message, {});
      act();
      return desktop.answer(request);
    });
  }

  // Returns what the panel has asked for to install updates, in that order, such as "installUpdates
  // DRAW-1.0/1.9".
  std::vector<std::string> jobs() const {
    constexpr const char* kJobs[] = {"LaunchLumoraHelper",     "downloadUpdates",
                                     "acquireDeployementLock", "installUpdates",
                                     "closeUpdaterCore",       "releaseCurrentDeploymentLock",
                                     "closeSessionAsync"};
    std::vector<std::string> jobs;
    for (const host::Message& message : sent()) {
      if (!std::ranges::count(kJobs, message.name)) continue;
      const std::string update = host::textAt(message.data, "//refid");
      jobs.push_back(message.name + (update.empty() ? "" : " " + update));
    }
    return jobs;
  }
};

TEST_F(Update, GoesStepByStepFromTheOldestOn) {
  update(kDraw);
  EXPECT_TRUE(waitForRest());

  EXPECT_THAT(jobs(),
              ElementsAre("LaunchLumoraHelper", "downloadUpdates DRAW-1.0/1.9",
                          "downloadUpdates DRAW-1.0/1.10", "acquireDeployementLock",
                          "installUpdates DRAW-1.0/1.9", "installUpdates DRAW-1.0/1.10",
                          "closeUpdaterCore", "releaseCurrentDeploymentLock", "closeSessionAsync"));
  const std::vector<int> percent = percentages(kDraw);
  EXPECT_TRUE(std::ranges::is_sorted(percent)) << testing::PrintToString(percent);
  EXPECT_THAT(percent, testing::IsSupersetOf({12, 37, 50, 62, 87}));
  EXPECT_THAT(announcements(), ElementsAre("Update DRAW"));
  EXPECT_EQ(shown(kDraw, "isLaunchable"), "True");
  EXPECT_EQ(shown(kFilm, "mode"), "update");
}

// --- All at once ---

struct Group {
  const char* click;
  std::string group;
  int conflictChecks;
};

class UpdateAll : public Update, public testing::WithParamInterface<Group> {
 protected:
  UpdateAll() {
    group = GetParam().group;
    // DRAW also has a patch, which is only for those who have installed 1.0 with "Setup".
    const std::string patch = "packageType='zvPackage' packageCode='DRAW' baseVersion='1.0'";
    moreProducts =
        test::product("DRAW", "1.1", {}, test::platform("OSX10-64", test::languageSet(patch)),
                      "<groups>" + group + "</groups>");
  }
};

TEST_P(UpdateAll, GivesEachProductOneSession) {
  click("", GetParam().click);
  click("", GetParam().click);
  click(kFilm, "update");
  for (const char* row : {kDraw, kFilm, kNote}) {
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  }
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(count("createSession"), 3);
  EXPECT_THAT(announcements(),
              testing::UnorderedElementsAre("Update DRAW", "Update FILM", "Update NOTE"));
}

TEST_P(UpdateAll, AsksTheServicesAsRarelyAsItCan) {
  click("", GetParam().click);
  EXPECT_TRUE(waitForMode(kNote, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(std::ranges::count_if(
                sent(),
                [](const host::Message& message) {
                  return host::textAt(message.data, "//serverFilePath").find("/conflicting") !=
                         std::string::npos;
                }),
            GetParam().conflictChecks);
}

TEST_P(UpdateAll, NeedsRights) {
  const test::Fault refusal{
      "", "", "LaunchLumoraHelper",
      "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType>"
      "</output>"};
  cause(refusal);
  click("", GetParam().click);
  ASSERT_TRUE(waitForRequest(refusal.request));
  repair(refusal);
  update(kFilm);
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  EXPECT_EQ(count("createSession"), 1);
}

INSTANTIATE_TEST_SUITE_P(, UpdateAll,
                         Values(Group{"updateAll", "2015", 3},
                                Group{"updateAllCurrentVersionClicked", "2015", 1},
                                Group{"updateAllPreviousVersionClicked", "2014", 1}),
                         [](const auto& info) { return std::string(info.param.click); });

// --- Cancelling ---

// The user cancels during the request that the parameter names.
class CancelledUpdate : public Update, public testing::WithParamInterface<const char*> {};

TEST_P(CancelledUpdate, MakesRoomForTheNext) {
  whenAsked("LaunchLumoraHelper", [this] { click(kFilm, "update"); });
  whenAsked(GetParam(), [this] { click(kDraw, "cancel"); });
  click(kDraw, "update");
  EXPECT_TRUE(waitForMode(kFilm, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  EXPECT_EQ(count("closeSessionAsync"), 2);

  update(kDraw);
}

INSTANTIATE_TEST_SUITE_P(, CancelledUpdate,
                         Values("downloadUpdates", "acquireDeployementLock", "installUpdates"),
                         [](const auto& info) { return std::string(info.param); });

TEST_F(Update, LeavesTheQueueWhenItIsCancelled) {
  desktop.replaceAnswer("acquireDeployementLock", [](const host::Message&) { return ""; });
  click(kDraw, "update");
  ASSERT_TRUE(waitForRequest("acquireDeployementLock"));
  click(kFilm, "update");
  ASSERT_TRUE(waitForMode(kFilm, "progress"));
  click(kNote, "update");
  ASSERT_TRUE(waitForMode(kNote, "progress"));
  click(kFilm, "cancel");
  ASSERT_TRUE(waitForMode(kFilm, "update"));

  desktop.replaceAnswer("acquireDeployementLock", {});
  click(kDraw, "cancel");
  EXPECT_TRUE(waitForMode(kNote, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  EXPECT_EQ(shown(kFilm, "mode"), "update");
}

// --- While the updater looks for updates ---

// The search ends only when the test says so.
class UpdateDuringSearch : public Update {
 protected:
  void SetUp() override {
    Update::SetUp();
    cause({.name = "", .row = "", .request = "checkForUpdates"});
    desktop.deliver("vorq.localapps.panel.refresh.updates", "");
    ASSERT_TRUE(waitForRequest("checkForUpdates")) << story();
    click(kDraw, "update");
  }

  // Has the updater report what it has found, unless it was closed meanwhile.
  void endSearch() {
    for (const auto& [key, session] : desktop.state.sessions.all()) {
      if (session.work == nullptr || session.work->job.name != "checkForUpdates") continue;
      desktop.state.sessions.endWork(key);
      host::report(desktop, key, "UpdatesFetchResult", {{"xjuTracker", desktop.state.updates}});
    }
  }
  void expectBothDone() {
    EXPECT_TRUE(waitForRuns(2)) << story();
    EXPECT_TRUE(waitForMode(kDraw, "uptodate")) << story();
    EXPECT_TRUE(waitForRest());
    EXPECT_EQ(count("closeUpdaterCore"), 1);
  }
};

TEST_F(UpdateDuringSearch, OutlastsIt) {
  ASSERT_TRUE(waitForRequest("installUpdates")) << story();
  endSearch();
  expectBothDone();
}

TEST_F(UpdateDuringSearch, EndsBeforeIt) {
  ASSERT_TRUE(waitForRequest("closeSessionAsync")) << story();
  endSearch();
  expectBothDone();
}

// --- An application is in the way ---

// The installer reports the application, and waits.
class HeldUpdate : public Update {
 protected:
  void SetUp() override {
    Update::SetUp();
    desktop.state.blockingProcesses.set("block:Painter{|}warn:Player");
    click(kDraw, "update");
    ASSERT_EQ(waitForDialog(), "ConflictingProcess") << story();
    click(kFilm, "update");
    ASSERT_TRUE(waitForMode(kFilm, "progress"));
  }
  void expectOthersUpdated() {
    desktop.state.blockingProcesses.set("");
    EXPECT_TRUE(waitForMode(kFilm, "uptodate")) << story();
    EXPECT_TRUE(waitForRest());
  }
};

TEST_F(HeldUpdate, GoesOnWhenTheApplicationIsGone) {
  desktop.state.blockingProcesses.set("");
  host::answerDialog(desktop, "primary");
  expectOthersUpdated();
  EXPECT_EQ(shown(kDraw, "mode"), "uptodate");
}

TEST_F(HeldUpdate, AsksAgainWhileTheApplicationRuns) {
  host::answerDialog(desktop, "primary");
  EXPECT_EQ(waitForDialog(), "ConflictingProcess") << story();
  host::answerDialog(desktop, "tertiary");
  expectOthersUpdated();
  EXPECT_EQ(shown(kDraw, "mode"), "update");
}

TEST_F(HeldUpdate, IsCancelledInItsRow) {
  const std::string dialog = desktop.state.dialog.get();
  click(kDraw, "cancel");
  expectOthersUpdated();
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  // The answer comes too late.
  desktop.state.dialog.set(dialog);
  host::answerDialog(desktop, "primary");
  update(kDraw);
}

TEST_F(HeldUpdate, LetsTheClientQuit) {
  expectQuit();
}

// --- After an install ---

class UpdateAfterInstall : public test::TroubledPanel {
 protected:
  UpdateAfterInstall() { desktop.state.updates = host::sampleText("Updates.xml"); }

  void expectUpdated(bool isUpdated) {
    EXPECT_TRUE(waitForRest());
    EXPECT_EQ(shown(kAlpha, "mode"), isUpdated ? "uptodate" : "update");
    EXPECT_EQ(desktop.state.updated.all().size(), isUpdated ? 1 : 0);
    EXPECT_EQ(shown(kAlpha, "isLaunchable"), "True");
  }
};

TEST_F(UpdateAfterInstall, IsPartOfIt) {
  install(kAlpha);
  expectUpdated(true);
  EXPECT_THAT(announcements(), ElementsAre("Install AAAA"));
}

// Usage events name another application that has asked for the install.
TEST_F(UpdateAfterInstall, IsForWhoeverWantedTheProduct) {
  const std::string request = machine.write(
      "request.xml",
      YELMUtils::buildXml(
          "productInfo", {{"SAPCode", "AAAA"}, {"productVersion", "1.0"}, {"actionList", "open"}}));
  tell("ProcessCommandLine",
       "<args relaunch=\"true\"><inputXmlPath>" + request + "</inputXmlPath></args>");
  ASSERT_TRUE(waitForMode(kAlpha, "uptodate")) << story();
  expectUpdated(true);
  std::vector<std::string> sources;
  for (const host::Message& message : sentTo("Analytics_CoreExt")) {
    if (!host::textAt(message.data, "/event/eventCode").ends_with("DL_START")) continue;
    sources.push_back(
        host::textAt(message.data, "//eventParam[@name='VORQ_REQUEST_ORIGINATING_SOURCE_PVALUE']"));
  }
  EXPECT_THAT(sources, ElementsAre("VELTO_COM", "VELTO_COM"));
}

TEST_F(UpdateAfterInstall, FailsAndIsTriedAgain) {
  const test::Fault fault{"",
                          kAlpha,
                          "installUpdates",
                          "",
                          "UpdaterInstallError",
                          {{"errorType", "UpdateInstallFailed"}, {"errorCode", "30"}}};
  cause(fault);
  click(kAlpha, "download");
  ASSERT_TRUE(waitForMode(kAlpha, "error")) << story();
  repair(fault);
  click(kAlpha, "retry");
  EXPECT_TRUE(waitForMode(kAlpha, "uptodate")) << story();
  expectUpdated(true);
  EXPECT_THAT(announcements(), ElementsAre("Install AAAA", "Update AAAA"));
}

TEST_F(UpdateAfterInstall, IsCancelled) {
  desktop.replaceAnswer("downloadUpdates", [this](const host::Message& request) {
    desktop.replaceAnswer("downloadUpdates", {});
    click(kAlpha, "cancel");
    return desktop.answer(request);
  });
  click(kAlpha, "download");
  EXPECT_TRUE(waitForMode(kAlpha, "update")) << story();
  expectUpdated(false);
  EXPECT_THAT(announcements(), ElementsAre("Install AAAA"));
  click(kAlpha, "update");
  EXPECT_TRUE(waitForMode(kAlpha, "uptodate")) << story();
}

// The user cancels when the update is there already. The parameter tells whether the install's
// session closes before that of the update. Afterwards no updates can be found.
class LateCancelAfterInstall : public UpdateAfterInstall,
                               public testing::WithParamInterface<bool> {};

TEST_P(LateCancelAfterInstall, ShowsWhatIsInstalled) {
  std::future<host::Message> closing = holdBack("closeSessionAsync");
  click(kAlpha, "download");
  const host::Message update = closing.get();
  closing = holdBack("closeSessionAsync");
  click(kAlpha, "cancel");
  const host::Message install = closing.get();
  cause({"", "", "checkForUpdates", "", "UpdaterCFUError"});
  desktop.answer(GetParam() ? install : update);
  desktop.answer(GetParam() ? update : install);
  EXPECT_TRUE(waitForMode(kAlpha, "uptodate")) << story();
  expectUpdated(true);
}

INSTANTIATE_TEST_SUITE_P(, LateCancelAfterInstall, testing::Bool());

// --- Through "Setup" ---

using UpdateThroughSetup = test::TroubledPanel;

TEST_F(UpdateThroughSetup, InstallsTheNewBuild) {
  install(kBeta);
  const std::size_t statesBefore = sessionStates().size();
  updateToNewBuild(kBeta);
  EXPECT_THAT(announcements(), ElementsAre("Install BBBB", "Update BBBB"));
  // Every session begins like one of the download manager. Nothing is asked.
  EXPECT_EQ(sessionStates()[statesBefore + 1], nameOf(velto::ProductsPanel::ZV_INITIALIZE_SETUP));

  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitForRuns(3));
  EXPECT_EQ(shown(kBeta, "mode"), "uptodate");
}

TEST_F(UpdateThroughSetup, GetsItsDescriptionLaterIfTheServiceWasSilent) {
  install(kBeta);
  const std::string old = desktop.state.catalogue.text();
  const std::string film =
      test::product("FILM", "1.0", {},
                    test::platform("OSX10-64", test::languageSet("packageType='zvPackage' "
                                                                 "baseVersion='1.0' "
                                                                 "productVersion='1.0.0.1'")));
  desktop.state.catalogue = StringUtils::StringFindAndReplace(
      StringUtils::StringFindAndReplace(old, "1.0.0.2", "1.0.0.3"), "</products>",
      film + "</products>");
  desktop.replaceAnswer("downloadCompleteFileSync", [](const host::Message&) { return ""; });
  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitForRuns(2));
  EXPECT_EQ(shown(kBeta, "updatesInfoText"), "");

  desktop.replaceAnswer("downloadCompleteFileSync", {});
  install(kFilm);
  EXPECT_EQ(shown(kBeta, "updatesInfoText"), "Fixes");
}

}  // namespace
