#include <gmock/gmock.h>

#include "tests/sessions/SetupSession.h"
#include "tests/support/Features.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/SilentSetup.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class SetupErrorsTest : public SetupSession {
 protected:
  SingleProductSession* open(int state, ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    return SetupSession::open(workflow, static_cast<ZVProductSessionState>(state));
  }
  // One that has its turn to install.
  SingleProductSession* openAtWork(int state, ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    SingleProductSession* session = open(state, workflow);
    session->enqueueInDownloadQueue();
    session->enqueueInHeaderBar();
    return session;
  }
  static void retry(SingleProductSession* session) {
    notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
  }
  static void cancel(SingleProductSession* session) {
    notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
           session);
  }
};

TEST_F(SetupErrorsTest, ACancelWindsDownWhatHasBegun) {
  const struct {
    int first;
    int last;
    int next;
    bool isShown;
    const char* uninstallSource;
  } cases[] = {
      {0, 1, 42, false, ""},
      {2, 3, 42, false, "PrefDialog"},
      {4, 11, 42, false, ""},
      {12, 13, 33, false, "ElevationPrompt"},
      {14, 14, 33, false, ""},
      {15, 15, 33, false, "ConflictingProcess"},
      {16, 17, 33, true, "Queue"},
      {18, 19, 32, true, ""},
      {20, 20, 33, false, ""},
      {21, 21, 32, true, ""},
      {22, 22, 33, false, ""},
      {23, 23, 32, true, ""},
      {24, 24, 33, true, "ConflictingProcess"},  // nobody is there to be asked
      {25, 26, 33, false, ""},
      {27, 27, 32, true, ""},
      {30, 42, 33, false, ""},
  };
  for (const auto& [first, last, next, isShown, source] : cases) {
    for (int state = first; state <= last; ++state) {
      SCOPED_TRACE(state);
      runs.clear();
      events.clear();
      SingleProductSession* session = open(state, ZV_UNINSTALL_WORKFLOW);
      cancel(session);
      EXPECT_EQ(session->userAction, 4);
      EXPECT_THAT(runs, ElementsAre(next));
      EXPECT_EQ(session->row()->currentView != nullptr, isShown);
      if (isShown) {
        EXPECT_EQ(progressOf(session).stage, ProdProgressMode::CANCELLING);
      }
      if (*source == '\0') {
        EXPECT_THAT(events, IsEmpty());
      } else {
        ASSERT_THAT(eventNames(), ElementsAre("VORQ_APPS_UNINSTALL_CANCEL"));
        EXPECT_EQ(events[0].extraAttributes["VORQ_APPS_UNINSTALL_CANCEL_SOURCE_PVALUE"], source);
      }
    }
  }
}

TEST_F(SetupErrorsTest, ACancelEndsTheSessionWhileSetupWorks) {
  isDriving = true;
  test::SilentSetup setup(panel.host);
  for (const int answer : {4, 8, 16, 2}) {
    SCOPED_TRACE(answer);
    SingleProductSession* session = openAtWork(24);
    ASSERT_EQ(session->setupExecInterface.initialize("Setup", session), 0);
    cancel(session);
    EXPECT_THAT(setup.nextRequest(), HasSubstr("ZVPIM_DO_CANCEL"));
    EXPECT_EQ(session->zvState, 26) << "until it has stopped";
    sayProgress(session, answer, errorCode(answer == 4 ? 0 : 150));
    EXPECT_THAT(setup.nextRequest(), HasSubstr("zvpimTerminateSession"));
    EXPECT_EQ(session->zvState, 33);
    say(session, "zvpimTerminateSessionResponse",
        "<sessionID>1</sessionID><status>success</status>");
    EXPECT_THAT(setup.nextRequest(), HasSubstr("Quit"));
    EXPECT_EQ(session->zvState, 43);
    EXPECT_EQ(session->errorState, 5);
  }
}

TEST_F(SetupErrorsTest, ACancelEndsTheSessionFromEveryState) {
  for (int state = 0; state <= 42; ++state) {
    for (const int error : {0, 8, 16}) {
      SCOPED_TRACE(testing::Message() << state << ", error " << error);
      SingleProductSession* session = openAtWork(state);
      isDriving = false;  // so that it comes before "Setup" has ended
      if (error != 0) sayProgress(session, error, errorCode(150));
      isDriving = true;
      cancel(session);
      EXPECT_EQ(session->zvState, 43);
      EXPECT_FALSE(session->isQueuedForDownload);
    }
  }
}

TEST_F(SetupErrorsTest, ACancelledRetryTakesNobodysTurn) {
  isDriving = true;
  SingleProductSession* first = openAtWork(24);
  SingleProductSession* second = openAtWork(17);
  sayProgress(first, 16, errorCode(150));
  retry(first);
  cancel(first);
  EXPECT_EQ(first->zvState, 43);
  SingleProductSession* third = openAtWork(17);
  EXPECT_THAT(turns, ElementsAre(first, second));
  second->dequeueFromDownloadQueue();
  EXPECT_THAT(turns, ElementsAre(first, second, third));
}

TEST_F(SetupErrorsTest, ASessionThatClosesIsNotCancelled) {
  SingleProductSession* session = open(43);
  cancel(session);
  EXPECT_THAT(runs, IsEmpty()) << "it would end before its native session";
  EXPECT_EQ(session->zvState, 43);
}

TEST_F(SetupErrorsTest, ACancelTellsWhatItInterrupts) {
  using Events = std::vector<std::string>;
  const Events installs = {"VORQ_APPS_ZV_CANCEL"};
  const struct {
    ZVProductWorkflow workflow;
    int state;
    int downloaded;
    int installed;
    Events names;
    std::string subCode;
  } cases[] = {
      {ZV_INSTALL_WORKFLOW, 24, 40, 0, installs, "Download"},
      {ZV_INSTALL_WORKFLOW, 24, 40, 50, installs, "Both"},
      {ZV_INSTALL_WORKFLOW, 24, 100, 50, installs, "Install"},
      {ZV_INSTALL_WORKFLOW, 24, 100, 0, {}, ""},
      {ZV_INSTALL_WORKFLOW, 23, 40, 50, {}, ""},
      {ZV_UPDATE_WORKFLOW,
       5,
       99,
       0,
       {"VORQ_APPS_UPDATE_DL_CANCEL", "VORQ_APPS_UPDATE_INSTALL_CANCEL"},
       ""},
      {ZV_UPDATE_WORKFLOW, 24, 100, 50, {"VORQ_APPS_UPDATE_INSTALL_CANCEL"}, ""},
  };
  for (const auto& [workflow, state, downloaded, installed, names, subCode] : cases) {
    events.clear();
    SingleProductSession* session = open(state, workflow);
    session->lastDownloadPercent = downloaded;
    session->installPercent = installed;
    cancel(session);
    EXPECT_EQ(eventNames(), names) << downloaded << " " << installed;
    if (!subCode.empty()) {
      EXPECT_EQ(events.at(0).eventSubCode, subCode);
    }
  }
}

TEST_F(SetupErrorsTest, ARetryGoesOnWhereTheErrorStoppedIt) {
  const struct {
    int stoppedIn;
    int resumesIn;
  } cases[] = {
      {1, 1},   {3, 0},   {5, 0},   {7, 0},   {9, 0},   {11, 11},
      {13, 12}, {17, 17}, {19, 18}, {22, 22}, {23, 23}, {24, 25},
  };
  for (const auto& [stoppedIn, resumesIn] : cases) {
    SCOPED_TRACE(stoppedIn);
    runs.clear();
    turns.clear();
    SingleProductSession* session = openAtWork(stoppedIn);
    SingleProductSession* next = openAtWork(17);
    EXPECT_THAT(turns, ElementsAre(session));
    sayProgress(session, 16, errorCode(150));
    EXPECT_EQ(session->errorState, 7);
    EXPECT_EQ(session->zvState, stoppedIn);
    EXPECT_THAT(turns, ElementsAre(session, next)) << "others don't wait for the user";
    EXPECT_EQ(panel.session.globalSessionData.headerBarSessionKey, next->row()->viewContext);

    retry(session);
    EXPECT_EQ(session->errorState, 5);
    EXPECT_EQ(session->zvState, resumesIn);
    EXPECT_EQ(session->lastProgressType, 0);
    EXPECT_EQ(progressOf(session).stage, ProdProgressMode::WAITING);
    // Whoever was at work waits for a new turn.
    if (resumesIn < 17) {
      EXPECT_THAT(runs, ElementsAre(resumesIn));
    } else {
      EXPECT_THAT(runs, IsEmpty());
      next->dequeueFromDownloadQueue();
      EXPECT_EQ(turns.back(), session);
    }
    for (SingleProductSession* each : {session, next}) {
      each->dequeueFromDownloadQueue();
      notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &each->headerBarJob);
    }
  }
}

TEST_F(SetupErrorsTest, WithoutANetworkASessionKeepsItsTurn) {
  SingleProductSession* session = openAtWork(24);
  SingleProductSession* next = openAtWork(17);
  sayProgress(session, 16, errorCode(118));
  EXPECT_EQ(session->errorState, 8);
  EXPECT_THAT(turns, ElementsAre(session));
  EXPECT_EQ(panel.session.globalSessionData.headerBarSessionKey, session->row()->viewContext);
  retry(session);
  EXPECT_THAT(runs, ElementsAre(25));
  EXPECT_TRUE(next->isQueuedForDownload);
}

TEST_F(SetupErrorsTest, ARetryAfterAFatalErrorStartsAgain) {
  for (const int code : {150, 118, 131}) {
    for (const bool hasSetupEnded : {false, true}) {
      SCOPED_TRACE(testing::Message() << code << (hasSetupEnded ? ", later" : ""));
      SingleProductSession* session = openAtWork(24);
      sayProgress(session, 8, errorCode(code));
      EXPECT_EQ(session->zvState, 33);
      if (hasSetupEnded) {
        isDriving = true;
        say(session, "zvpimTerminateSessionResponse",
            "<sessionID>1</sessionID><status>success</status>");
        isDriving = false;
        EXPECT_FALSE(session->isQueuedForDownload);
      }
      EXPECT_NE(session->errorState, 5);
      runs.clear();
      retry(session);
      EXPECT_THAT(runs, ElementsAre(42));
      EXPECT_TRUE(session->retryAfterFatalError);
    }
  }
}

TEST_F(SetupErrorsTest, ARetryThatComesAfterTheCancelStartsAgain) {
  isDriving = true;
  openAtWork(17);
  SingleProductSession* session = open(13);
  sayProgress(session, 16, errorCode(150));
  cancel(session);
  runs.clear();
  retry(session);
  EXPECT_TRUE(session->retryAfterFatalError);
  EXPECT_EQ(session->zvState, 43) << "or the end of the native session would be missed";
  EXPECT_THAT(runs, IsEmpty());
}

TEST_F(SetupErrorsTest, OnlyAnErrorCanBeRetried) {
  SingleProductSession* session = open(24);
  for (const int lastProgressType : {0, 4}) {
    session->lastProgressType = lastProgressType;
    retry(session);
    EXPECT_EQ(session->zvState, 24);
    EXPECT_EQ(session->lastProgressType, lastProgressType);
  }
  EXPECT_THAT(runs, IsEmpty());
}

TEST_F(SetupErrorsTest, AnErrorLetsThePanelQuit) {
  for (const int type : {8, 16}) {
    for (const int code : {150, 124, 131}) {
      SingleProductSession* session = open(24, ZV_UNINSTALL_WORKFLOW);
      session->forbidQuit();
      sayProgress(session, type, errorCode(code));
      EXPECT_TRUE(panel.manager.isQuitEnabled) << type << " " << code;
    }
  }
}

TEST_F(SetupErrorsTest, NobodySeesThatAnOlderVersionCouldNotBeRemoved) {
  for (const int type : {8, 16}) {
    runs.clear();
    SingleProductSession* session = open(24, ZV_UNINSTALL_WORKFLOW);
    session->isOlderVersionUninstall = true;
    sayProgress(session, type, errorCode(150));
    EXPECT_THAT(runs, ElementsAre(33)) << "the install that it is made for goes on";
    EXPECT_EQ(session->errorState, 5);
    EXPECT_FALSE(session->row()->isErrorShown());
  }
}

TEST_F(SetupErrorsTest, TheServiceChoosesWhenTheOlderBuildIsTried) {
  const std::string codes =
      "&lt;error-codes&gt;&lt;error-code&gt;104&lt;/error-code&gt;&lt;error-code&gt;150"
      "&lt;/error-code&gt;&lt;/error-codes&gt;";
  const auto fallsBack = [this](int code, bool isPreviousVersionInstall = false) {
    SingleProductSession* session = open(24);
    session->row()->baseProduct->version = "2.0";
    session->row()->baseProduct->baseVersion = "2.0";
    session->isPreviousVersionInstall = isPreviousVersionInstall;
    sayProgress(session, 8, errorCode(code));
    return session->fallbackOnRetry;
  };
  EXPECT_FALSE(fallsBack(150)) << "no list";
  test::setFeatures(panel.data, {{"dxv.v1.apps.zvErrorCodes", "ENABLED", codes}});
  EXPECT_TRUE(fallsBack(150));
  EXPECT_FALSE(fallsBack(15));

  ProductSessionData* patch = panel.addRow("BBBB", "2.1", 5);
  patch->baseProduct->baseVersion = "2.0";
  test::installProduct(panel.machine, "BBBB", "2.1");
  EXPECT_TRUE(fallsBack(150));
  EXPECT_FALSE(fallsBack(150, true)) << "the patch would stay";
  test::installProduct(panel.machine, "BBBB", "2.0");
  EXPECT_FALSE(fallsBack(150)) << "it is there";

  test::setFeatures(panel.data, {{"dxv.v1.apps.zvErrorCodes", "OFF", codes}});
  std::filesystem::remove_all(panel.machine / "Applications");
  EXPECT_FALSE(fallsBack(150));
}

}  // namespace
}  // namespace velto::ProductsPanel
