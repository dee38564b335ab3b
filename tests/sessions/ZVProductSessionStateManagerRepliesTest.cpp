#include <gmock/gmock.h>

#include <climits>

#include "tests/sessions/SetupSession.h"
#include "tests/support/Participants.h"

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

class SetupRepliesTest : public SetupSession {
 protected:
  // As it waits after a request.
  SingleProductSession* open(int state, ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    return SetupSession::open(workflow, static_cast<ZVProductSessionState>(state));
  }
};

TEST_F(SetupRepliesTest, EachReplyMovesTheSessionThatWaitsForIt) {
  constexpr int kIdle = -1;
  const struct {
    const char* reply;
    int state;
    const char* data;
    int next;
    int runs;  // the state in which the machine goes on
  } cases[] = {
      {"zvpimCreateSessionResponse", 22, kSuccess, 22, 22},
      {"zvpimCreateSessionResponse", 22, kWithoutID, 22, 22},  // it has one already
      {"zvpimCreateSessionResponse", 37, kSuccess, 37, 37},
      {"zvpimCreateSessionResponse", 37, "<sessionID/><status>success</status>", 42, 42},
      {"zvpimCreateSessionResponse", 37, kFailure, 42, 42},
      {"zvpimCreateSessionResponse", 21, kSuccess, 21, kIdle},
      {"zvpimInstallProductResponse", 23, kSuccess, 24, kIdle},
      {"zvpimInstallProductResponse", 23, kDoneBefore, 27, 27},
      {"zvpimInstallProductResponse", 23, kOtherSession, 23, kIdle},
      {"zvpimInstallProductResponse", 24, kFailure, 24, kIdle},
      {"zvpimControlProgressResponse", 26, kSuccess, 26, kIdle},
      {"zvpimControlProgressResponse", 26, kFailure, 32, 32},
      {"zvpimControlProgressResponse", 26, kOtherSession, 26, kIdle},
      {"zvpimControlProgressResponse", 24, kFailure, 24, kIdle},  // the answer to a retry
      {"zvpimTerminateSessionResponse", 33, kSuccess, 33, 33},
      {"zvpimTerminateSessionResponse", 41, kSuccess, 41, 41},
      {"zvpimTerminateSessionResponse", 33, kFailure, 42, 42},
      {"zvpimTerminateSessionResponse", 33, kOtherSession, 42, 42},
      {"zvpimTerminateSessionResponse", 32, kFailure, 32, kIdle},
      {"zvpimRepairProductResponse", 38, kSuccess, 39, kIdle},
      {"zvpimRepairProductResponse", 38, kFailure, 40, 40},
      {"zvpimRepairProductResponse", 38, kOtherSession, 40, 40},
      {"zvpimRepairProductResponse", 24, kSuccess, 24, kIdle},  // must not end an install
  };
  for (const auto& [reply, state, data, next, run] : cases) {
    SCOPED_TRACE(std::string(reply) + " in " + std::to_string(state) + ": " + data);
    runs.clear();
    SingleProductSession* session = open(state);
    say(session, reply, data);
    EXPECT_EQ(session->zvState, next);
    EXPECT_EQ(runs, run == kIdle ? std::vector<int>{} : std::vector<int>{run});
    EXPECT_EQ(session->errorState, 5);
  }
}

TEST_F(SetupRepliesTest, TheSessionOfSetupBeginsAndEndsWithItsReplies) {
  SingleProductSession* session = open(22);
  say(session, "zvpimCreateSessionResponse", "<sessionID>7</sessionID><status>success</status>");
  EXPECT_EQ(session->pimSessionId, "7");
  session->zvState = ZV_TERMINATING_PIM_SESSION_STATE;
  say(session, "zvpimTerminateSessionResponse", "<sessionID>7</sessionID><status>success</status>");
  EXPECT_EQ(session->pimSessionId, "");
}

TEST_F(SetupRepliesTest, ARequestThatFailsShowsItsError) {
  const struct {
    const char* reply;
    int state;
    const char* data;
    ZVProductWorkflow workflow;
    int next;
    const char* errorCode;
  } cases[] = {
      {"zvpimCreateSessionResponse", 22, kFailure, ZV_INSTALL_WORKFLOW, 33, "150"},
      {"zvpimCreateSessionResponse", 22, "<sessionID/><status>success</status>",
       ZV_INSTALL_WORKFLOW, 33, ""},
      {"zvpimInstallProductResponse", 23, kFailure, ZV_UPDATE_WORKFLOW, 32, "150"},
      {"zvpimUnInstallProductResponse", 23, kFailure, ZV_UNINSTALL_WORKFLOW, 32, "150"},
  };
  for (const auto& [reply, state, data, workflow, next, code] : cases) {
    SCOPED_TRACE(reply);
    SingleProductSession* session = open(state, workflow);
    say(session, reply, data);
    EXPECT_EQ(session->errorState, 6);
    EXPECT_EQ(session->zvState, next);
    EXPECT_EQ(errorOf(session).errCode, code);
  }
}

TEST_F(SetupRepliesTest, AnErrorStaysShownWhenSetupDoesNotEndWell) {
  for (const char* data : {kFailure, kOtherSession, kSuccess}) {
    isDriving = false;
    SingleProductSession* session = open(24);
    sayProgress(session, 8, errorCode(150));
    ASSERT_EQ(session->zvState, 33);
    isDriving = true;
    say(session, "zvpimTerminateSessionResponse", data);
    EXPECT_EQ(session->zvState, 33) << "Retry and Cancel need the session";
    EXPECT_EQ(errorOf(session).errCode, "150");
  }
}

TEST_F(SetupRepliesTest, TheRowFollowsTheWork) {
  const auto percentage = [](int percent) {
    return "<overallProgressPercentage>" + std::to_string(percent) + "</overallProgressPercentage>";
  };
  SingleProductSession* install = open(23);
  say(install, "zvpimInstallProductResponse", kSuccess);
  EXPECT_EQ(progressOf(install).percent, 0);
  sayProgress(install, 1, percentage(50));
  EXPECT_EQ(progressOf(install).percent, 50);
  EXPECT_TRUE(progressOf(install).isCancelEnabled);
  sayProgress(install, 1);
  EXPECT_EQ(progressOf(install).percent, 0) << "nobody knows";

  // The last 15 percent are for the older versions.
  SingleProductSession* update = open(24);
  update->row()->isAppUpdate = true;
  sayProgress(update, 1, percentage(50));
  EXPECT_EQ(progressOf(update).percent, 42);
  sayProgress(update, 1, percentage(INT_MAX));
  EXPECT_EQ(progressOf(update).percent, 85);

  SingleProductSession* removal = open(23, ZV_UNINSTALL_WORKFLOW);
  say(removal, "zvpimUnInstallProductResponse", kSuccess);
  sayProgress(removal, 1, percentage(50));
  EXPECT_EQ(progressOf(removal).percent, 50);
  EXPECT_FALSE(progressOf(removal).isCancelEnabled);
  EXPECT_EQ(progressOf(removal).currentActivity, BaseProdViewMode::UNINSTALLING);
  sayProgress(removal, 1);
  EXPECT_EQ(progressOf(removal).percent, 50);
}

TEST_F(SetupRepliesTest, WhatWasDoneBeforeIsComplete) {
  SingleProductSession* install = open(23);
  say(install, "zvpimInstallProductResponse", kDoneBefore);
  EXPECT_EQ(progressOf(install).percent, 99);
  SingleProductSession* update = open(23);
  update->row()->isAppUpdate = true;
  panel.session.globalSessionData.headerBarSessionKey = update->row()->viewContext;
  say(update, "zvpimInstallProductResponse", kDoneBefore);
  EXPECT_EQ(progressOf(update).percent, 85);
  EXPECT_THAT(panel.manager.messagesToUI.back().second, HasSubstr("StatusBarRemoving"));
  SingleProductSession* removal = open(23, ZV_UNINSTALL_WORKFLOW);
  say(removal, "zvpimUnInstallProductResponse", kDoneBefore);
  EXPECT_EQ(progressOf(removal).percent, 100);
  EXPECT_EQ(removal->zvState, 27);
}

TEST_F(SetupRepliesTest, TheRemovalOfAnOlderVersionFillsTheBarOfItsInstall) {
  const struct {
    int packageType;
    int olderVersions;
    int index;
    int percent;
    int shown;
  } cases[] = {
      {5, 2, 0, 0, 85},    {5, 2, 1, 0, 92}, {5, 2, 1, 50, 95},  {5, 2, 1, 100, 99},
      {5, 1, 0, 100, 100}, {1, 1, 0, 0, 70}, {1, 1, 0, 100, 85}, {5, 0, 0, 50, 85},
  };
  for (const auto& [packageType, olderVersions, index, percent, shown] : cases) {
    SCOPED_TRACE(testing::Message() << packageType << " " << olderVersions << " " << percent);
    SingleProductSession* parent = open(31);
    parent->row()->localizedProduct->packageType = packageType;
    parent->row()->baseProduct->deploymentType = packageType;
    parent->olderVersions.assign(olderVersions, nullptr);
    parent->olderVersionIndex = index;
    SingleProductSession* removal = open(24, ZV_UNINSTALL_WORKFLOW);
    removal->isOlderVersionUninstall = true;
    removal->parentSessionId = parent->sessionId();
    sayProgress(
        removal, 1,
        "<overallProgressPercentage>" + std::to_string(percent) + "</overallProgressPercentage>");
    EXPECT_EQ(progressOf(parent).percent, shown);
    EXPECT_FALSE(progressOf(parent).isCancelEnabled);
    EXPECT_EQ(removal->row()->currentView, nullptr);
    panel.productSessions.removeSessionWithSessionId(parent->sessionId());
    sayProgress(removal, 1);
  }
}

TEST_F(SetupRepliesTest, AProgressReportCountsByItsTypeAndTheState) {
  const std::string done = errorCode(130);
  const struct {
    int type;
    std::string data;
    int state;
    int next;
    int lastProgressType;
  } cases[] = {
      {2, "", 24, 27, 0}, {1, done, 24, 27, 0}, {8, done, 24, 27, 0}, {2, "", 26, 32, 0},
      {2, "", 39, 40, 0}, {2, "", 23, 23, 0},   {4, "", 24, 32, 4},   {4, "", 18, 32, 4},
      {8, "", 26, 32, 4}, {16, "", 26, 32, 4},  // the answer to a cancel
      {8, "", 39, 40, 0}, {16, "", 39, 40, 0},  {3, "", 24, 24, 3},
  };
  for (const auto& [type, data, state, next, lastProgressType] : cases) {
    SCOPED_TRACE(testing::Message() << "type " << type << " in " << state);
    runs.clear();
    SingleProductSession* session = open(state);
    sayProgress(session, type, data);
    EXPECT_EQ(session->zvState, next);
    EXPECT_EQ(runs, next == state ? std::vector<int>{} : std::vector<int>{next});
    EXPECT_EQ(session->lastProgressType, lastProgressType);
    EXPECT_EQ(session->errorState, 5);
  }
}

TEST_F(SetupRepliesTest, AnErrorIsReportedOnce) {
  for (const int type : {8, 16}) {
    SingleProductSession* session = open(24);
    sayProgress(session, type, errorCode(150));
    EXPECT_EQ(session->lastProgressType, type);
    EXPECT_EQ(errorOf(session).errCode, "150");
    session->zvState = ZV_PERFORMING_PRODUCT_OPERATIONS_STATE;
    session->lastProgressType = 0;
    for (const int late : {1, 8, 16}) sayProgress(session, late, errorCode(104));
    EXPECT_EQ(session->lastProgressType, 0);
    EXPECT_EQ(errorOf(session).errCode, "150");
  }
}

TEST_F(SetupRepliesTest, TheEndOfSetupIsAnErrorOnlyWhileItIsNeeded) {
  for (int state = 0; state <= 43; ++state) {
    for (const bool isConnected : {true, false}) {
      SCOPED_TRACE(testing::Message() << state << (isConnected ? ", connected" : ""));
      runs.clear();
      SingleProductSession* session = open(state);
      if (!isConnected) session->pimSessionId.clear();
      say(session, "zvSetupTerminated", "");

      const bool isEnding = state == 33 || state == 41;
      if (state == 26 || (state == 33 && isConnected)) {
        EXPECT_THAT(runs, ElementsAre(33));
      } else if ((state >= 35 && state <= 40) || (state == 41 && isConnected)) {
        EXPECT_THAT(runs, ElementsAre(41));
      } else if (state == 30 || state == 31 || state >= 42 || isEnding) {
        EXPECT_THAT(runs, IsEmpty());
        EXPECT_EQ(session->zvState, state);
      } else {
        EXPECT_EQ(errorOf(session).errCode, "305");
        notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
        EXPECT_THAT(runs, ElementsAre(12)) << "starts it again";
        continue;
      }
      EXPECT_EQ(session->errorState, 5);
    }
  }
}

TEST_F(SetupRepliesTest, MessagesForNobodyAreDropped) {
  SingleProductSession* session = open(23);
  const void* const ended = open(23);
  panel.productSessions.removeSessionWithSessionId("2.0");
  for (const void* address : {ended, static_cast<const void*>(nullptr)}) {
    const test::LogCapture log;
    say(address, "zvpimInstallProductResponse", kSuccess);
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
  EXPECT_EQ(session->zvState, 23);
}

}  // namespace
}  // namespace velto::ProductsPanel
