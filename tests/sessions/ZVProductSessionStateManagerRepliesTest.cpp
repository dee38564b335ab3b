#include <gmock/gmock.h>

#include <climits>

#include "tests/sessions/SetupSession.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr char kSuccess[] = "<sessionID>1</sessionID><status>success</status>";
constexpr char kOtherSession[] = "<sessionID>2</sessionID><status>success</status>";
constexpr char kWithoutID[] = "<status>success</status>";
constexpr char kFailure[] =
    "<sessionID>1</sessionID><status>failed</status><errorCode>150</errorCode>";
constexpr char kDoneBefore[] =
    "<sessionID>1</sessionID><status>failed</status><errorCode>130</errorCode>";

using Runs = std::vector<ZVProductSessionState>;

class SetupRepliesTest : public SetupSession {
 protected:
  // As it waits after a request.
  SingleProductSession* open(ZVProductSessionState state,
                             ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    return SetupSession::open(workflow, state);
  }
};

TEST_F(SetupRepliesTest, EachReplyMovesTheSessionThatWaitsForIt) {
  const struct {
    const char* reply;
    ZVProductSessionState state;
    const char* data;
    ZVProductSessionState next;
    bool goesOn;  // the machine, there
  } cases[] = {
      {"zvpimCreateSessionResponse", ZV_CREATING_PIM_SESSION_STATE, kSuccess,
       ZV_CREATING_PIM_SESSION_STATE, true},
      {"zvpimCreateSessionResponse", ZV_CREATING_PIM_SESSION_STATE, kWithoutID,
       ZV_CREATING_PIM_SESSION_STATE, true},  // it has one already
      {"zvpimCreateSessionResponse", ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR, kSuccess,
       ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR, true},
      {"zvpimCreateSessionResponse", ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR,
       "<sessionID/><status>success</status>", ZV_CLOSE_PRODUCT_SESSION_STATE, true},
      {"zvpimCreateSessionResponse", ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR, kFailure,
       ZV_CLOSE_PRODUCT_SESSION_STATE, true},
      {"zvpimCreateSessionResponse", ZV_CREATE_PIM_SESSION_STATE, kSuccess,
       ZV_CREATE_PIM_SESSION_STATE, false},
      {"zvpimInstallProductResponse", ZV_START_PRODUCT_OPERATIONS_STATE, kSuccess,
       ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, false},
      {"zvpimInstallProductResponse", ZV_START_PRODUCT_OPERATIONS_STATE, kDoneBefore,
       ZV_PRODUCT_OPERATIONS_COMPLETE_STATE, true},
      {"zvpimInstallProductResponse", ZV_START_PRODUCT_OPERATIONS_STATE, kOtherSession,
       ZV_START_PRODUCT_OPERATIONS_STATE, false},
      {"zvpimInstallProductResponse", ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, kFailure,
       ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, false},
      {"zvpimControlProgressResponse", ZV_PRODUCT_OPERATIONS_CANCELING_STATE, kSuccess,
       ZV_PRODUCT_OPERATIONS_CANCELING_STATE, false},
      {"zvpimControlProgressResponse", ZV_PRODUCT_OPERATIONS_CANCELING_STATE, kFailure,
       ZV_TERMINATE_PIM_SESSION_STATE, true},
      {"zvpimControlProgressResponse", ZV_PRODUCT_OPERATIONS_CANCELING_STATE, kOtherSession,
       ZV_PRODUCT_OPERATIONS_CANCELING_STATE, false},
      {"zvpimControlProgressResponse", ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, kFailure,
       ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, false},  // the answer to a retry
      {"zvpimTerminateSessionResponse", ZV_TERMINATING_PIM_SESSION_STATE, kSuccess,
       ZV_TERMINATING_PIM_SESSION_STATE, true},
      {"zvpimTerminateSessionResponse", ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR, kSuccess,
       ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR, true},
      {"zvpimTerminateSessionResponse", ZV_TERMINATING_PIM_SESSION_STATE, kFailure,
       ZV_CLOSE_PRODUCT_SESSION_STATE, true},
      {"zvpimTerminateSessionResponse", ZV_TERMINATING_PIM_SESSION_STATE, kOtherSession,
       ZV_CLOSE_PRODUCT_SESSION_STATE, true},
      {"zvpimTerminateSessionResponse", ZV_TERMINATE_PIM_SESSION_STATE, kFailure,
       ZV_TERMINATE_PIM_SESSION_STATE, false},
      {"zvpimRepairProductResponse", ZV_PRODUCT_INSTALL_REPAIR_STATE, kSuccess,
       ZV_REPAIRING_PRODUCT_INSTALL_STATE, false},
      {"zvpimRepairProductResponse", ZV_PRODUCT_INSTALL_REPAIR_STATE, kFailure,
       ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR, true},
      {"zvpimRepairProductResponse", ZV_PRODUCT_INSTALL_REPAIR_STATE, kOtherSession,
       ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR, true},
      {"zvpimRepairProductResponse", ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, kSuccess,
       ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, false},  // must not end an install
  };
  for (const auto& [reply, state, data, next, goesOn] : cases) {
    SCOPED_TRACE(std::string(reply) + " in " + std::to_string(state) + ": " + data);
    runs.clear();
    SingleProductSession* session = open(state);
    say(session, reply, data);
    EXPECT_EQ(session->zvState, next);
    EXPECT_EQ(runs, goesOn ? Runs{next} : Runs{});
    EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE);
  }
}

TEST_F(SetupRepliesTest, TheSessionOfSetupBeginsAndEndsWithItsReplies) {
  SingleProductSession* session = open(ZV_CREATING_PIM_SESSION_STATE);
  say(session, "zvpimCreateSessionResponse", "<sessionID>7</sessionID><status>success</status>");
  EXPECT_EQ(session->pimSessionId, "7");
  session->zvState = ZV_TERMINATING_PIM_SESSION_STATE;
  say(session, "zvpimTerminateSessionResponse", "<sessionID>7</sessionID><status>success</status>");
  EXPECT_EQ(session->pimSessionId, "");
}

TEST_F(SetupRepliesTest, ARequestThatFailsShowsItsError) {
  const struct {
    const char* reply;
    ZVProductSessionState state;
    const char* data;
    ZVProductWorkflow workflow;
    ZVProductSessionState next;
    const char* errorCode;
  } cases[] = {
      {"zvpimCreateSessionResponse", ZV_CREATING_PIM_SESSION_STATE, kFailure, ZV_INSTALL_WORKFLOW,
       ZV_TERMINATING_PIM_SESSION_STATE, "150"},
      {"zvpimCreateSessionResponse", ZV_CREATING_PIM_SESSION_STATE,
       "<sessionID/><status>success</status>", ZV_INSTALL_WORKFLOW,
       ZV_TERMINATING_PIM_SESSION_STATE, ""},
      {"zvpimInstallProductResponse", ZV_START_PRODUCT_OPERATIONS_STATE, kFailure,
       ZV_UPDATE_WORKFLOW, ZV_TERMINATE_PIM_SESSION_STATE, "150"},
      {"zvpimUnInstallProductResponse", ZV_START_PRODUCT_OPERATIONS_STATE, kFailure,
       ZV_UNINSTALL_WORKFLOW, ZV_TERMINATE_PIM_SESSION_STATE, "150"},
  };
  for (const auto& [reply, state, data, workflow, next, code] : cases) {
    SCOPED_TRACE(reply);
    SingleProductSession* session = open(state, workflow);
    say(session, reply, data);
    EXPECT_EQ(session->errorState, ProductSessionErrorState::FATAL);
    EXPECT_EQ(session->zvState, next);
    EXPECT_EQ(errorOf(session).errCode, code);
  }
}

TEST_F(SetupRepliesTest, AnErrorStaysShownWhenSetupDoesNotEndWell) {
  for (const char* data : {kFailure, kOtherSession, kSuccess}) {
    isDriving = false;
    SingleProductSession* session = open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
    sayProgress(session, FAILED, errorCode(150));
    ASSERT_EQ(session->zvState, ZV_TERMINATING_PIM_SESSION_STATE);
    isDriving = true;
    say(session, "zvpimTerminateSessionResponse", data);
    EXPECT_EQ(session->zvState, ZV_TERMINATING_PIM_SESSION_STATE)
        << "Retry and Cancel need the session";
    EXPECT_EQ(errorOf(session).errCode, "150");
  }
}

TEST_F(SetupRepliesTest, TheRowFollowsTheWork) {
  const auto percentage = [](int percent) {
    return "<overallProgressPercentage>" + std::to_string(percent) + "</overallProgressPercentage>";
  };
  SingleProductSession* install = open(ZV_START_PRODUCT_OPERATIONS_STATE);
  say(install, "zvpimInstallProductResponse", kSuccess);
  EXPECT_EQ(progressOf(install).percent, 0);
  sayProgress(install, RUNNING, percentage(50));
  EXPECT_EQ(progressOf(install).percent, 50);
  EXPECT_TRUE(progressOf(install).isCancelEnabled);
  sayProgress(install, RUNNING);
  EXPECT_EQ(progressOf(install).percent, 0) << "nobody knows";

  // The last 15 percent are for the older versions.
  SingleProductSession* update = open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  update->row()->isAppUpdate = true;
  sayProgress(update, RUNNING, percentage(50));
  EXPECT_EQ(progressOf(update).percent, 42);
  sayProgress(update, RUNNING, percentage(INT_MAX));
  EXPECT_EQ(progressOf(update).percent, 85);

  SingleProductSession* removal = open(ZV_START_PRODUCT_OPERATIONS_STATE, ZV_UNINSTALL_WORKFLOW);
  say(removal, "zvpimUnInstallProductResponse", kSuccess);
  sayProgress(removal, RUNNING, percentage(50));
  EXPECT_EQ(progressOf(removal).percent, 50);
  EXPECT_FALSE(progressOf(removal).isCancelEnabled);
  EXPECT_EQ(progressOf(removal).currentActivity, BaseProdViewMode::UNINSTALLING);
  sayProgress(removal, RUNNING);
  EXPECT_EQ(progressOf(removal).percent, 50);
}

TEST_F(SetupRepliesTest, WhatWasDoneBeforeIsComplete) {
  SingleProductSession* install = open(ZV_START_PRODUCT_OPERATIONS_STATE);
  say(install, "zvpimInstallProductResponse", kDoneBefore);
  EXPECT_EQ(progressOf(install).percent, 99);
  SingleProductSession* update = open(ZV_START_PRODUCT_OPERATIONS_STATE);
  update->row()->isAppUpdate = true;
  panel.session.globalSessionData.headerBarSessionKey = update->row()->viewContext;
  say(update, "zvpimInstallProductResponse", kDoneBefore);
  EXPECT_EQ(progressOf(update).percent, 85);
  EXPECT_THAT(panel.manager.messagesToUI.back().second, HasSubstr("StatusBarRemoving"));
  SingleProductSession* removal = open(ZV_START_PRODUCT_OPERATIONS_STATE, ZV_UNINSTALL_WORKFLOW);
  say(removal, "zvpimUnInstallProductResponse", kDoneBefore);
  EXPECT_EQ(progressOf(removal).percent, 100);
  EXPECT_EQ(removal->zvState, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE);
}

TEST_F(SetupRepliesTest, TheRemovalOfAnOlderVersionFillsTheBarOfItsInstall) {
  const struct {
    DeploymentType packageType;
    int olderVersions;
    int index;
    int percent;
    int shown;
  } cases[] = {
      {DeploymentType::ZV_PACKAGE, 2, 0, 0, 85},    {DeploymentType::ZV_PACKAGE, 2, 1, 0, 92},
      {DeploymentType::ZV_PACKAGE, 2, 1, 50, 95},   {DeploymentType::ZV_PACKAGE, 2, 1, 100, 99},
      {DeploymentType::ZV_PACKAGE, 1, 0, 100, 100}, {DeploymentType::ZORB, 1, 0, 0, 70},
      {DeploymentType::ZORB, 1, 0, 100, 85},        {DeploymentType::ZV_PACKAGE, 0, 0, 50, 85},
  };
  int count = 0;
  for (const auto& [packageType, olderVersions, index, percent, shown] : cases) {
    SCOPED_TRACE(testing::Message()
                 << static_cast<int>(packageType) << " " << olderVersions << " " << percent);
    SingleProductSession* parent =
        test::openSession(panel, "P" + std::to_string(++count), packageType);
    parent->olderVersions.assign(olderVersions, nullptr);
    parent->olderVersionIndex = index;
    SingleProductSession* removal =
        open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_UNINSTALL_WORKFLOW);
    removal->isOlderVersionUninstall = true;
    removal->parentSessionId = parent->sessionId();
    sayProgress(
        removal, RUNNING,
        "<overallProgressPercentage>" + std::to_string(percent) + "</overallProgressPercentage>");
    EXPECT_EQ(progressOf(parent).percent, shown);
    EXPECT_FALSE(progressOf(parent).isCancelEnabled);
    EXPECT_EQ(removal->row()->currentView, nullptr);
    panel.productSessions.removeSessionWithSessionId(parent->sessionId());
    sayProgress(removal, RUNNING);
  }
}

TEST_F(SetupRepliesTest, AProgressReportCountsByItsTypeAndTheState) {
  const std::string done = errorCode(130);
  constexpr ZVProgressType kUnknown{3};
  const struct {
    ZVProgressType type;
    std::string data;
    ZVProductSessionState state;
    ZVProductSessionState next;
    ZVProgressType lastProgressType;
  } cases[] = {
      {COMPLETE, "", ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE,
       NONE},
      {RUNNING, done, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE,
       NONE},
      {FAILED, done, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE,
       NONE},
      {COMPLETE, "", ZV_PRODUCT_OPERATIONS_CANCELING_STATE, ZV_TERMINATE_PIM_SESSION_STATE, NONE},
      {COMPLETE, "", ZV_REPAIRING_PRODUCT_INSTALL_STATE, ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR,
       NONE},
      {COMPLETE, "", ZV_START_PRODUCT_OPERATIONS_STATE, ZV_START_PRODUCT_OPERATIONS_STATE, NONE},
      {CANCELLED, "", ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_TERMINATE_PIM_SESSION_STATE,
       CANCELLED},
      {CANCELLED, "", ZV_START_APP_MANIFEST_DOWNLOAD_STATE, ZV_TERMINATE_PIM_SESSION_STATE,
       CANCELLED},
      {FAILED, "", ZV_PRODUCT_OPERATIONS_CANCELING_STATE, ZV_TERMINATE_PIM_SESSION_STATE,
       CANCELLED},
      {FAILED_RETRYABLE, "", ZV_PRODUCT_OPERATIONS_CANCELING_STATE, ZV_TERMINATE_PIM_SESSION_STATE,
       CANCELLED},  // the answer to a cancel
      {FAILED, "", ZV_REPAIRING_PRODUCT_INSTALL_STATE, ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR,
       NONE},
      {FAILED_RETRYABLE, "", ZV_REPAIRING_PRODUCT_INSTALL_STATE,
       ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR, NONE},
      {kUnknown, "", ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE,
       kUnknown},
  };
  for (const auto& [type, data, state, next, lastProgressType] : cases) {
    SCOPED_TRACE(testing::Message() << "type " << static_cast<int>(type) << " in " << state);
    runs.clear();
    SingleProductSession* session = open(state);
    sayProgress(session, type, data);
    EXPECT_EQ(session->zvState, next);
    EXPECT_EQ(runs, next == state ? Runs{} : Runs{next});
    EXPECT_EQ(session->lastProgressType, lastProgressType);
    EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE);
  }
}

TEST_F(SetupRepliesTest, AnErrorIsReportedOnce) {
  for (const auto type : {FAILED, FAILED_RETRYABLE}) {
    SingleProductSession* session = open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
    sayProgress(session, type, errorCode(150));
    EXPECT_EQ(session->lastProgressType, type);
    EXPECT_EQ(errorOf(session).errCode, "150");
    session->zvState = ZV_PERFORMING_PRODUCT_OPERATIONS_STATE;
    session->lastProgressType = ZVProgressType::NONE;
    for (const auto late : {RUNNING, FAILED, FAILED_RETRYABLE})
      sayProgress(session, late, errorCode(104));
    EXPECT_EQ(session->lastProgressType, ZVProgressType::NONE);
    EXPECT_EQ(errorOf(session).errCode, "150");
  }
}

TEST_F(SetupRepliesTest, TheEndOfSetupIsAnErrorOnlyWhileItIsNeeded) {
  for (const auto state : states(ZV_DEFAULT_STATE, ZV_CLOSING_PRODUCT_SESSION_STATE)) {
    for (const bool isConnected : {true, false}) {
      SCOPED_TRACE(testing::Message() << state << (isConnected ? ", connected" : ""));
      runs.clear();
      SingleProductSession* session = open(state);
      if (!isConnected) session->pimSessionId.clear();
      say(session, "zvSetupTerminated", "");

      const bool isEnding = state == ZV_TERMINATING_PIM_SESSION_STATE ||
                            state == ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR;
      if (state == ZV_PRODUCT_OPERATIONS_CANCELING_STATE ||
          (state == ZV_TERMINATING_PIM_SESSION_STATE && isConnected)) {
        EXPECT_THAT(runs, ElementsAre(ZV_TERMINATING_PIM_SESSION_STATE));
      } else if ((state >= ZV_INITIALIZING_SETUP_FOR_REPAIR &&
                  state <= ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR) ||
                 (state == ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR && isConnected)) {
        EXPECT_THAT(runs, ElementsAre(ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR));
      } else if (state == ZV_UNINSTALL_OLD_VERSIONS_STATE ||
                 state == ZV_UNINSTALLING_OLD_VERSIONS_STATE ||
                 state >= ZV_CLOSE_PRODUCT_SESSION_STATE || isEnding) {
        EXPECT_THAT(runs, IsEmpty());
        EXPECT_EQ(session->zvState, state);
      } else if (state == ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE) {
        EXPECT_THAT(runs, IsEmpty());
        EXPECT_EQ(session->zvState, ZV_INITIALIZE_SETUP) << "for when the user has answered";
      } else {
        EXPECT_EQ(errorOf(session).errCode, "305");
        notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
        EXPECT_THAT(runs, ElementsAre(ZV_INITIALIZE_SETUP)) << "starts it again";
        continue;
      }
      EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE);
    }
  }
}

TEST_F(SetupRepliesTest, SetupMayEndWhileTheUserAnswersItsQuestion) {
  for (const int question : {124, 131}) {
    SCOPED_TRACE(question);
    SingleProductSession* session = open(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
    sayProgress(session, FAILED_RETRYABLE, errorCode(question));
    say(session, "zvSetupTerminated", "");
    EXPECT_FALSE(session->hasFailed()) << "its row has a Retry beside the question";
    notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
    EXPECT_EQ(session->zvState, ZV_RETRY_PRODUCT_OPERATIONS_STATE);
    say(session, "zvSetupTerminated", "");
    EXPECT_TRUE(session->hasFailed()) << "now it is needed";
  }
}

TEST_F(SetupRepliesTest, MessagesForNobodyAreDropped) {
  SingleProductSession* session = open(ZV_START_PRODUCT_OPERATIONS_STATE);
  const std::string late =
      message(open(ZV_START_PRODUCT_OPERATIONS_STATE), "zvpimInstallProductResponse", kSuccess);
  panel.productSessions.removeSessionWithSessionId("2.0");
  for (const std::string& text :
       {late, std::string("<ZVSetupMsg><context>0</context></ZVSetupMsg>")}) {
    const test::LogCapture log;
    notify(notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND, text.c_str());
    EXPECT_TRUE(log.has(
        40, "handleSetupMessage: Couldnt retrieve client context from Setup message data!"));
  }
  const test::LogCapture log;
  notify(notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND, "no markup");
  test::send("ZV_SETUP_MSG_HANDLER");
  say(session, "other", "");
  EXPECT_TRUE(log.has(40, "handleSetupMessage: Message data is not valid XML!"));
  EXPECT_TRUE(
      log.has(40, "handleSetupMessage: Unknown Message = " + message(session, "other", "")));
  EXPECT_EQ(session->zvState, ZV_START_PRODUCT_OPERATIONS_STATE);
}

}  // namespace
}  // namespace velto::ProductsPanel
