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
  SingleProductSession* open(ZVProductSessionState state,
                             ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    return SetupSession::open(workflow, state);
  }
  // One that has its turn to install.
  SingleProductSession* openAtWork(ZVProductSessionState state,
                                   ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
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
    ZVProductSessionState first;
    ZVProductSessionState last;
    ZVProductSessionState next;
    bool isShown;
    const char* uninstallSource;
  } cases[] = {
      {ZV_DEFAULT_STATE, ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE, ZV_CLOSE_PRODUCT_SESSION_STATE,
       false, ""},
      {ZV_SHOW_UNINSTALL_PREFERENCES_STATE, ZV_SHOWING_UNINSTALL_PREFERENCES_STATE,
       ZV_CLOSE_PRODUCT_SESSION_STATE, false, "PrefDialog"},
      {ZV_SHOW_PII_STATE, ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG,
       ZV_CLOSE_PRODUCT_SESSION_STATE, false, ""},
      {ZV_INITIALIZE_SETUP, ZV_INITIALIZING_SETUP, ZV_TERMINATING_PIM_SESSION_STATE, false,
       "ElevationPrompt"},
      {ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE, ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE,
       ZV_TERMINATING_PIM_SESSION_STATE, false, ""},
      {ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE, ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE,
       ZV_TERMINATING_PIM_SESSION_STATE, false, "ConflictingProcess"},
      {ZV_ENQUEUE_FOR_INSTALLATION_STATE, ZV_WAITING_IN_INSTALLATION_QUEUE_STATE,
       ZV_TERMINATING_PIM_SESSION_STATE, true, "Queue"},
      {ZV_START_APP_MANIFEST_DOWNLOAD_STATE, ZV_DOWNLOADING_APP_MANIFEST_STATE,
       ZV_TERMINATE_PIM_SESSION_STATE, true, ""},
      {ZV_APP_MANIFEST_DOWNLOAD_COMPLETE_STATE, ZV_APP_MANIFEST_DOWNLOAD_COMPLETE_STATE,
       ZV_TERMINATING_PIM_SESSION_STATE, false, ""},
      {ZV_CREATE_PIM_SESSION_STATE, ZV_CREATE_PIM_SESSION_STATE, ZV_TERMINATE_PIM_SESSION_STATE,
       true, ""},
      {ZV_CREATING_PIM_SESSION_STATE, ZV_CREATING_PIM_SESSION_STATE,
       ZV_TERMINATING_PIM_SESSION_STATE, false, ""},
      {ZV_START_PRODUCT_OPERATIONS_STATE, ZV_START_PRODUCT_OPERATIONS_STATE,
       ZV_TERMINATE_PIM_SESSION_STATE, true, ""},
      {ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE,
       ZV_TERMINATING_PIM_SESSION_STATE, true,
       "ConflictingProcess"},  // nobody is there to be asked
      {ZV_RETRY_PRODUCT_OPERATIONS_STATE, ZV_PRODUCT_OPERATIONS_CANCELING_STATE,
       ZV_TERMINATING_PIM_SESSION_STATE, false, ""},
      {ZV_PRODUCT_OPERATIONS_COMPLETE_STATE, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE,
       ZV_TERMINATE_PIM_SESSION_STATE, true, ""},
      {ZV_UNINSTALL_OLD_VERSIONS_STATE, ZV_CLOSE_PRODUCT_SESSION_STATE,
       ZV_TERMINATING_PIM_SESSION_STATE, false, ""},
  };
  for (const auto& [first, last, next, isShown, source] : cases) {
    for (const auto state : states(first, last)) {
      SCOPED_TRACE(state);
      runs.clear();
      events.clear();
      SingleProductSession* session = open(state, ZV_UNINSTALL_WORKFLOW);
      cancel(session);
      EXPECT_EQ(session->userAction, SessionUserAction::CANCEL);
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
  for (const auto answer : {CANCELLED, FAILED, FAILED_RETRYABLE, COMPLETE}) {
    SCOPED_TRACE(static_cast<int>(answer));
    SingleProductSession* session = openAtWork(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
    ASSERT_EQ(session->setupExecInterface.initialize("Setup", session->number),
              ZVSetupExecInterface::SUCCESS);
    cancel(session);
    EXPECT_THAT(setup.nextRequest(), HasSubstr("ZVPIM_DO_CANCEL"));
    EXPECT_EQ(session->zvState, ZV_PRODUCT_OPERATIONS_CANCELING_STATE) << "until it has stopped";
    sayProgress(session, answer, errorCode(answer == CANCELLED ? 0 : 150));
    EXPECT_THAT(setup.nextRequest(), HasSubstr("zvpimTerminateSession"));
    EXPECT_EQ(session->zvState, ZV_TERMINATING_PIM_SESSION_STATE);
    say(session, "zvpimTerminateSessionResponse",
        "<sessionID>1</sessionID><status>success</status>");
    EXPECT_THAT(setup.nextRequest(), HasSubstr("Quit"));
    EXPECT_EQ(session->zvState, ZV_CLOSING_PRODUCT_SESSION_STATE);
    EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE);
  }
}

TEST_F(SetupErrorsTest, ACancelEndsTheSessionFromEveryState) {
  for (const auto state : states(ZV_DEFAULT_STATE, ZV_CLOSE_PRODUCT_SESSION_STATE)) {
    for (const auto error : {NONE, FAILED, FAILED_RETRYABLE}) {
      SCOPED_TRACE(testing::Message() << state << ", error " << static_cast<int>(error));
      SingleProductSession* session = openAtWork(state);
      isDriving = false;  // so that it comes before "Setup" has ended
      if (error != NONE) sayProgress(session, error, errorCode(150));
      isDriving = true;
      cancel(session);
      EXPECT_EQ(session->zvState, ZV_CLOSING_PRODUCT_SESSION_STATE);
      EXPECT_FALSE(session->hasTurn());
    }
  }
}

TEST_F(SetupErrorsTest, ACancelledRetryTakesNobodysTurn) {
  isDriving = true;
  SingleProductSession* first = openAtWork(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  SingleProductSession* second = openAtWork(ZV_WAITING_IN_INSTALLATION_QUEUE_STATE);
  sayProgress(first, FAILED_RETRYABLE, errorCode(150));
  retry(first);
  cancel(first);
  EXPECT_EQ(first->zvState, ZV_CLOSING_PRODUCT_SESSION_STATE);
  SingleProductSession* third = openAtWork(ZV_WAITING_IN_INSTALLATION_QUEUE_STATE);
  EXPECT_THAT(turns, ElementsAre(first, second));
  second->dequeueFromDownloadQueue();
  EXPECT_THAT(turns, ElementsAre(first, second, third));
}

TEST_F(SetupErrorsTest, ASessionThatClosesIsNotCancelled) {
  SingleProductSession* session = open(ZV_CLOSING_PRODUCT_SESSION_STATE);
  cancel(session);
  EXPECT_THAT(runs, IsEmpty()) << "it would end before its native session";
  EXPECT_EQ(session->zvState, ZV_CLOSING_PRODUCT_SESSION_STATE);
}

TEST_F(SetupErrorsTest, ACancelTellsWhatItInterrupts) {
  using Events = std::vector<std::string>;
  const Events installs = {"VORQ_APPS_ZV_CANCEL"};
  const struct {
    ZVProductWorkflow workflow;
    ZVProductSessionState state;
    int downloaded;
    int installed;
    Events names;
    std::string subCode;
  } cases[] = {
      {ZV_INSTALL_WORKFLOW, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, 40, 0, installs, "Download"},
      {ZV_INSTALL_WORKFLOW, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, 40, 50, installs, "Both"},
      {ZV_INSTALL_WORKFLOW, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, 100, 50, installs, "Install"},
      {ZV_INSTALL_WORKFLOW, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, 100, 0, {}, ""},
      {ZV_INSTALL_WORKFLOW, ZV_START_PRODUCT_OPERATIONS_STATE, 40, 50, {}, ""},
      {ZV_UPDATE_WORKFLOW,
       ZV_SHOWING_PII_STATE,
       99,
       0,
       {"VORQ_APPS_UPDATE_DL_CANCEL", "VORQ_APPS_UPDATE_INSTALL_CANCEL"},
       ""},
      {ZV_UPDATE_WORKFLOW,
       ZV_PERFORMING_PRODUCT_OPERATIONS_STATE,
       100,
       50,
       {"VORQ_APPS_UPDATE_INSTALL_CANCEL"},
       ""},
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
    ZVProductSessionState stoppedIn;
    ZVProductSessionState resumesIn;
  } cases[] = {
      {ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE, ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE},
      {ZV_SHOWING_UNINSTALL_PREFERENCES_STATE, ZV_DEFAULT_STATE},
      {ZV_SHOWING_PII_STATE, ZV_DEFAULT_STATE},
      {ZV_SHOWING_APP_UPDATE_PROMPT_STATE, ZV_DEFAULT_STATE},
      {ZV_SHOWING_PREV_VERSION_PROMPT_STATE, ZV_DEFAULT_STATE},
      {ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG,
       ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG},
      {ZV_INITIALIZING_SETUP, ZV_INITIALIZE_SETUP},
      {ZV_WAITING_IN_INSTALLATION_QUEUE_STATE, ZV_WAITING_IN_INSTALLATION_QUEUE_STATE},
      {ZV_DOWNLOADING_APP_MANIFEST_STATE, ZV_START_APP_MANIFEST_DOWNLOAD_STATE},
      {ZV_CREATING_PIM_SESSION_STATE, ZV_CREATING_PIM_SESSION_STATE},
      {ZV_START_PRODUCT_OPERATIONS_STATE, ZV_START_PRODUCT_OPERATIONS_STATE},
      {ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_RETRY_PRODUCT_OPERATIONS_STATE},
  };
  for (const auto& [stoppedIn, resumesIn] : cases) {
    SCOPED_TRACE(stoppedIn);
    runs.clear();
    turns.clear();
    SingleProductSession* session = openAtWork(stoppedIn);
    SingleProductSession* next = openAtWork(ZV_WAITING_IN_INSTALLATION_QUEUE_STATE);
    EXPECT_THAT(turns, ElementsAre(session));
    sayProgress(session, FAILED_RETRYABLE, errorCode(150));
    EXPECT_EQ(session->errorState, ProductSessionErrorState::RETRYABLE);
    EXPECT_EQ(session->zvState, stoppedIn);
    EXPECT_THAT(turns, ElementsAre(session, next)) << "others don't wait for the user";
    EXPECT_EQ(panel.session.globalSessionData.headerBarSessionKey, next->row()->viewContext);

    retry(session);
    EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE);
    EXPECT_EQ(session->zvState, resumesIn);
    EXPECT_EQ(session->lastProgressType, ZVProgressType::NONE);
    EXPECT_EQ(progressOf(session).stage, ProdProgressMode::WAITING);
    // Whoever was at work waits for a new turn.
    if (resumesIn < ZV_WAITING_IN_INSTALLATION_QUEUE_STATE) {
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

// "Setup" would go on with the folder that it was given.
TEST_F(SetupErrorsTest, ARetryTakesTheFolderThatWasChosenSince) {
  isDriving = true;
  test::SilentSetup setup(panel.host);
  const struct {
    int code;
    bool isChosen;
    const char* request;
    const char* folder;
  } cases[] = {{120, true, "ZVPIM_DO_CANCEL", "/Large"},
               {120, false, "ZVPIM_DO_RETRY", ""},
               {118, true, "ZVPIM_DO_RETRY", ""}};
  for (const auto& [code, isChosen, request, folder] : cases) {
    SCOPED_TRACE(testing::Message() << code << (isChosen ? ", another folder" : ""));
    SingleProductSession* session = openAtWork(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
    ASSERT_EQ(session->setupExecInterface.initialize("Setup", session->number),
              ZVSetupExecInterface::SUCCESS);
    panel.session.productSessionPreferences.installLocation.set(isChosen ? "/Large" : "");
    sayProgress(session, FAILED_RETRYABLE, errorCode(code));
    retry(session);
    EXPECT_EQ(progressOf(session).stage, ProdProgressMode::WAITING);
    if (session->zvState == ZV_RETRY_PRODUCT_OPERATIONS_STATE) {  // it has its turn again
      test::send("EXECUTE_ZV_PRODUCT_STATE_MACHINE", session);
    }
    EXPECT_THAT(setup.nextRequest(), HasSubstr(request));
    EXPECT_EQ(session->row()->sessionPreferences->installLocation.get(), folder);
    cancel(session);
    EXPECT_FALSE(session->retryAfterFatalError);
  }
  SingleProductSession* session = openAtWork(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  sayProgress(session, FAILED_RETRYABLE, errorCode(150));
  retry(session);
  EXPECT_EQ(session->row()->sessionPreferences->installLocation.get(), "/Large")
      << "a new process begins anew";
}

TEST_F(SetupErrorsTest, WithoutANetworkASessionKeepsItsTurn) {
  SingleProductSession* session = openAtWork(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  openAtWork(ZV_WAITING_IN_INSTALLATION_QUEUE_STATE);
  sayProgress(session, FAILED_RETRYABLE, errorCode(118));
  EXPECT_EQ(session->errorState, ProductSessionErrorState::WAITING);
  EXPECT_THAT(turns, ElementsAre(session));
  EXPECT_EQ(panel.session.globalSessionData.headerBarSessionKey, session->row()->viewContext);
  retry(session);
  EXPECT_THAT(runs, ElementsAre(ZV_RETRY_PRODUCT_OPERATIONS_STATE));
  EXPECT_TRUE(session->hasTurn());
}

// Progress may only have been on its way.
TEST_F(SetupErrorsTest, AnErrorLastsUntilTheUserAnswersOrTheWorkIsDone) {
  const struct {
    int code;
    ZVProgressType next;
    bool isOver;
  } cases[] = {
      {118, RUNNING, false}, {118, COMPLETE, true}, {150, RUNNING, false},
      {150, COMPLETE, true}, {131, RUNNING, false}, {131, COMPLETE, true},
  };
  for (const auto workflow : {ZV_INSTALL_WORKFLOW, ZV_UNINSTALL_WORKFLOW}) {
    for (const auto& [code, next, isOver] : cases) {
      SCOPED_TRACE(testing::Message() << code << ", then " << static_cast<int>(next));
      SingleProductSession* session = openAtWork(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, workflow);
      sayProgress(session, FAILED_RETRYABLE, errorCode(code));
      EXPECT_TRUE(panel.manager.isQuitEnabled);
      sayProgress(session, next, "<overallProgressPercentage>40</overallProgressPercentage>");
      EXPECT_EQ(session->errorState == ProductSessionErrorState::NONE, isOver);
      EXPECT_EQ(session->row()->isErrorShown(), !isOver && code != 131);
      EXPECT_EQ(panel.manager.isQuitEnabled, !isOver || workflow == ZV_INSTALL_WORKFLOW);
      EXPECT_EQ(session->lastProgressType == NONE, isOver) << "else it could be tried again";
      session->allowQuit();
    }
  }
}

TEST_F(SetupErrorsTest, ARetryAfterAFatalErrorStartsAgain) {
  for (const int code : {150, 118, 131}) {
    for (const bool hasSetupEnded : {false, true}) {
      SCOPED_TRACE(testing::Message() << code << (hasSetupEnded ? ", later" : ""));
      SingleProductSession* session = openAtWork(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
      sayProgress(session, FAILED, errorCode(code));
      EXPECT_EQ(session->zvState, ZV_TERMINATING_PIM_SESSION_STATE);
      if (hasSetupEnded) {
        isDriving = true;
        say(session, "zvpimTerminateSessionResponse",
            "<sessionID>1</sessionID><status>success</status>");
        isDriving = false;
        EXPECT_FALSE(session->hasTurn());
      }
      EXPECT_NE(session->errorState, ProductSessionErrorState::NONE);
      runs.clear();
      retry(session);
      EXPECT_THAT(runs, ElementsAre(ZV_CLOSE_PRODUCT_SESSION_STATE));
      EXPECT_TRUE(session->retryAfterFatalError);
    }
  }
}

TEST_F(SetupErrorsTest, ARetryThatComesAfterTheCancelStartsAgain) {
  isDriving = true;
  openAtWork(ZV_WAITING_IN_INSTALLATION_QUEUE_STATE);
  SingleProductSession* session = open(ZV_INITIALIZING_SETUP);
  sayProgress(session, FAILED_RETRYABLE, errorCode(150));
  cancel(session);
  runs.clear();
  retry(session);
  EXPECT_TRUE(session->retryAfterFatalError);
  EXPECT_EQ(session->zvState, ZV_CLOSING_PRODUCT_SESSION_STATE)
      << "or the end of the native session would be missed";
  EXPECT_THAT(runs, IsEmpty());
}

TEST_F(SetupErrorsTest, OnlyAnErrorCanBeRetried) {
  SingleProductSession* session = open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  for (const auto lastProgressType : {NONE, CANCELLED}) {
    session->lastProgressType = lastProgressType;
    retry(session);
    EXPECT_EQ(session->zvState, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
    EXPECT_EQ(session->lastProgressType, lastProgressType);
  }
  EXPECT_THAT(runs, IsEmpty());
}

TEST_F(SetupErrorsTest, AnErrorLetsThePanelQuit) {
  for (const auto type : {FAILED, FAILED_RETRYABLE}) {
    for (const int code : {150, 124, 131}) {
      SingleProductSession* session =
          open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_UNINSTALL_WORKFLOW);
      session->forbidQuit();
      sayProgress(session, type, errorCode(code));
      EXPECT_TRUE(panel.manager.isQuitEnabled) << static_cast<int>(type) << " " << code;
      EXPECT_EQ(session->hasFailed(), code == 150) << "a dialog asks";
    }
  }
}

TEST_F(SetupErrorsTest, NobodySeesThatAnOlderVersionCouldNotBeRemoved) {
  for (const auto type : {FAILED, FAILED_RETRYABLE}) {
    runs.clear();
    SingleProductSession* session =
        open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_UNINSTALL_WORKFLOW);
    session->isOlderVersionUninstall = true;
    sayProgress(session, type, errorCode(150));
    EXPECT_THAT(runs, ElementsAre(ZV_TERMINATING_PIM_SESSION_STATE))
        << "the install that it is made for goes on";
    EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE);
    EXPECT_FALSE(session->row()->isErrorShown());
  }
}

TEST_F(SetupErrorsTest, TheServiceChoosesWhenTheOlderBuildIsTried) {
  const std::string codes =
      "&lt;error-codes&gt;&lt;error-code&gt;104&lt;/error-code&gt;&lt;error-code&gt;150"
      "&lt;/error-code&gt;&lt;/error-codes&gt;";
  std::string version = "2.0";
  const auto fallsBack = [&](int code, bool isPreviousVersionInstall = false) {
    SingleProductSession* session = open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
    session->row()->baseProduct->version = version;
    session->row()->baseProduct->baseVersion = "2.0";
    session->isPreviousVersionInstall = isPreviousVersionInstall;
    sayProgress(session, FAILED, errorCode(code));
    return session->fallbackOnRetry;
  };
  EXPECT_FALSE(fallsBack(150)) << "no list";
  test::setFeatures(panel.data, {{"dxv.v1.apps.zvErrorCodes", "ENABLED", codes}});
  EXPECT_TRUE(fallsBack(150));
  EXPECT_FALSE(fallsBack(15));

  ProductSessionData* patch = panel.addRow("BBBB", "2.1", DeploymentType::ZV_PACKAGE);
  patch->baseProduct->baseVersion = "2.0";
  test::installProduct(panel.machine, "BBBB", "2.1", {{ProductMetaInfoKey::InstallLang, "en_US"}});
  EXPECT_TRUE(fallsBack(150));
  EXPECT_FALSE(fallsBack(150, true)) << "the patch would stay";
  version = "2.2";
  EXPECT_FALSE(fallsBack(150)) << "it is a patch itself";
  version = "2.0";
  test::installProduct(panel.machine, "BBBB", "2.0");
  EXPECT_FALSE(fallsBack(150)) << "it is there";

  test::setFeatures(panel.data, {{"dxv.v1.apps.zvErrorCodes", "OFF", codes}});
  std::filesystem::remove_all(panel.machine / "Applications");
  EXPECT_FALSE(fallsBack(150));
}

}  // namespace
}  // namespace velto::ProductsPanel
