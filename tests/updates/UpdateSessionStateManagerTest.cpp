/*
 * Leads update sessions from the click on a row to the closed session and checks their states,
 * their jobs, the queue places they hold and the notifications they send. Each test starts an
 * update on the panel, reports what the interface layer would report, and takes the jobs that were
 * started since it last asked. Commands registered with the shared facade catch what leaves a
 * session, so they must be registered before the step that they observe. The second fixture starts
 * with a conflicting application running, so its update stops at a dialog before it downloads.
 */
#include "updates/UpdateSessionStateManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>
#include <string>
#include <utility>
#include <vector>

#include "clients/Analytics.h"
#include "core/base/NotificationBodies.h"
#include "tests/support/ConflictService.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;
using testing::IsEmpty;

// Reports the end of one update. A product of the panel has two, so a session needs it twice.
constexpr char kInstalled[] = "<result>success</result><installComplete>true</installComplete>";

class UpdateSessionStateManagerTest : public testing::Test {
 protected:
  // Ends both installs of a session. The session must have its deployment lock already, since an
  // install report counts only in INSTALLING.
  void finishInstall(const SingleUpdateSession* session) const {
    for (int i = 0; i < 2; ++i) panel.report(session, "UpdateInstallProgress", kInstalled);
  }
  // Gives the job that holds the queue's place, or null when the place is free.
  const QueueNotificationVo* activeJob(QueueNotificationVo::queueTypes queue) const {
    return panel.session.globalSessionData.getCurrentActiveSessionJobQueueElement(queue);
  }

  test::UpdatingPanel panel;
};

TEST_F(UpdateSessionStateManagerTest, DownloadsAllUpdatesThenInstallsThem) {
  std::vector<std::string> events;
  test::Command analytics([&](const auto& notification) {
    events.push_back(test::bodyAs<const ETSInfoVO>(notification)->eventName);
  });
  // Registered before the click, because the first event comes with the start of the first
  // download.
  FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  // The desktop's notification speaks of an update, not of an install.
  test::Command announcement([](const auto& notification) {
    const auto* body = test::bodyAs<const InstallCompleteNotificationBody>(notification);
    EXPECT_FALSE(body->freshInstall);
    EXPECT_TRUE(body->productSessionData->isProdInUpdateMode());
  });
  FacadeWrapper::getInstance()->registerCommand("INSTALLATION_COMPLETE_COMMAND", &announcement);

  SingleUpdateSession* session = panel.startUpdate("DRAW");
  ProductSessionData* row = session->productSessionData;
  // The downloads run one after the other: the first report starts the second download, and the
  // second report asks for the lock.
  EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates"));
  panel.report(session, "UpdateDownloadProgress", test::kDownloaded);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates"));
  panel.report(session, "UpdateDownloadProgress", test::kDownloaded);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("acquireDeployementLock"));
  // The place among the downloads is given up before the install begins, so another product
  // needn't wait for the lock.
  EXPECT_EQ(activeJob(QueueNotificationVo::UPDATE_DOWNLOADS), nullptr)
      << "another one may download";
  panel.report(session, "DeploymentLockUpdate");
  EXPECT_THAT(panel.takeJobs(), ElementsAre("installUpdates"));
  finishInstall(session);
  // The first install job was taken above, so this list begins with the second. The lock is
  // released before the session is asked to close.
  EXPECT_THAT(panel.takeJobs(),
              ElementsAre("installUpdates", "releaseCurrentDeploymentLock", "closeSessionAsync"));
  // The row shows the end already here, while the session still waits for CloseSessionResult.
  EXPECT_NE(dynamic_cast<ProdInstallCompleteMode*>(row->currentView.get()), nullptr);
  // Every update has its own start and end, and both downloads precede the first install.
  EXPECT_THAT(events, ElementsAre("VORQ_APPS_UPDATE_DL_START", "VORQ_APPS_UPDATE_DL_END",
                                  "VORQ_APPS_UPDATE_DL_START", "VORQ_APPS_UPDATE_DL_END",
                                  "VORQ_APPS_UPDATE_INSTALL_START", "VORQ_APPS_UPDATE_SUCCESS",
                                  "VORQ_APPS_UPDATE_INSTALL_START", "VORQ_APPS_UPDATE_SUCCESS"));

  // The messages are copied at the moment when the list is refreshed. This proves that the
  // deployment event was sent before the refresh and not just at some time.
  std::vector<MessageObject> sentBeforeList;
  test::Command list([&](const auto&) { sentBeforeList = panel.host.messages(); });
  FacadeWrapper::getInstance()->registerCommand("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", &list);
  panel.report(session, "CloseSessionResult");
  EXPECT_THAT(sentBeforeList,
              Contains(AllOf(Field(&MessageObject::message, "any.vorq.app.ProductDeploymentEvent"),
                             Field(&MessageObject::xmlData, HasSubstr("Update")))));
  EXPECT_FALSE(panel.isOpen(session));
  EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
  // A place that stayed taken in one of these queues would block the next job there.
  for (const auto queue :
       {QueueNotificationVo::UPDATE_DOWNLOADS, QueueNotificationVo::PRODUCT_SESSIONS,
        QueueNotificationVo::HEADER_BAR}) {
    EXPECT_EQ(activeJob(queue), nullptr) << queue;
  }
}

TEST_F(UpdateSessionStateManagerTest, TheNextProductBeginsWhenAllUpdatesAreInstalled) {
  // DRAW is installing its first update here, so FILM has to wait for its turn in the update
  // queue.
  SingleUpdateSession* first = panel.download(panel.startUpdate("DRAW"));
  SingleUpdateSession* second = panel.startUpdate("FILM");
  panel.takeJobs();
  panel.report(first, "UpdateInstallProgress", kInstalled);
  // One of DRAW's two installs is done, which must not yet let FILM begin.
  EXPECT_EQ(second->state, SingleUpdateSession::WAIT_UPDATE_QUEUE);
  panel.report(first, "UpdateInstallProgress", kInstalled);
  EXPECT_EQ(second->state, SingleUpdateSession::DOWNLOADING);
  panel.report(first, "CloseSessionResult");
  // FILM's download starts before DRAW releases its lock and closes: the second install report is
  // enough, and CloseSessionResult adds no job.
  EXPECT_THAT(panel.takeJobs(), ElementsAre("installUpdates", "downloadUpdates",
                                            "releaseCurrentDeploymentLock", "closeSessionAsync"));
}

// A report or an answer may come late, or twice.
TEST_F(UpdateSessionStateManagerTest, AnEventCountsOnlyWhereItIsExpected) {
  using enum SingleUpdateSession::UpdateSessionState;
  // Each event stands with the states that expect it. It is sent in all the others:
  // updateDownloadCompleteSignal, for example, in every state of the loop but DOWNLOADING.
  const std::pair<const char*, std::set<int>> events[] = {
      {"updateConflictingProcessCheckSuccessfulSignal", {CHECK_CONFLICTING_PROCESSES}},
      {"updateDownloadCompleteSignal", {DOWNLOADING}},
      {"updateDeployLockAcquiredSignal", {ACQUIRE_DEPLOY_LOCK, WAIT_INSTALL}},
      {"updateInstallCompleteSignal", {INSTALLING}},
      {"updateDownloadCancelledSignal", {CANCELLING_DOWNLOAD, CANCELLING_INSTALL}},
      {"updateSessionClosedSignal", {WAIT_SESSION_CLOSED}},
  };
  SingleUpdateSession* session = panel.startUpdate("DRAW");
  UpdateSessionDataVo* body = session->addNotificationBody();
  panel.takeJobs();
  for (const auto& [event, expected] : events) {
    // The loop takes the states to be consecutive numbers with QUEUE_UPDATE first and
    // WAIT_SESSION_CLOSED last. A state added outside this range would go untested.
    for (int state = QUEUE_UPDATE; state <= WAIT_SESSION_CLOSED; ++state) {
      if (expected.contains(state)) continue;
      SCOPED_TRACE(std::string(event) + " in " + std::to_string(state));
      // The state is set directly, without the steps that lead to it. One session can serve all
      // rounds because an ignored event leaves nothing behind.
      session->state = static_cast<SingleUpdateSession::UpdateSessionState>(state);
      test::send(event, body);
      // Stops the test if the session is gone, since the next line reads it.
      ASSERT_TRUE(panel.isOpen(session));
      EXPECT_EQ(session->state, state);
      EXPECT_THAT(panel.takeJobs(), IsEmpty());
    }
  }
}

// The product session keeps the row and its place among the installs, and waits for the end. It
// finds out itself what is installed, unless it has closed before. Nobody does when all sessions
// end.
TEST_F(UpdateSessionStateManagerTest, UpdatesAfterAnInstallReportToIt) {
  // INSTALLED lets both updates finish, the others cancel during the download. In the last two the
  // product session has closed before the updates end, and ALL_QUIT also has all product sessions
  // quitting.
  enum End { INSTALLED, CANCELLED, QUIT, INSTALL_IS_GONE, ALL_QUIT };
  const struct {
    End end;
    // One element for each time the product session is told, so an empty list means that it must
    // not be told at all.
    std::vector<bool> isIncomplete;  // as it is told
  } cases[] = {{INSTALLED, {false}},
               {CANCELLED, {true}},
               {QUIT, {true}},
               {INSTALL_IS_GONE, {}},
               {ALL_QUIT, {}}};
  // This job holds the place among the installs during all rounds. The updates must run without
  // waiting for that place, and their end must not free it.
  QueueNotificationVo install{QueueNotificationVo::PRODUCT_SESSIONS, {}};
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &install);
  for (const auto& [end, isIncomplete] : cases) {
    SCOPED_TRACE(end);
    std::vector<bool> told;
    test::Command receiver([&](const auto& notification) {
      const auto* updates = test::bodyAs<const UpdateAfterInstallCompleteVo>(notification);
      EXPECT_TRUE(updates->isDone);
      told.push_back(updates->isIncomplete);
    });
    // Each round registers its own receiver, because the one before ended with its round.
    FacadeWrapper::getInstance()->registerCommand("updatesEnded", &receiver);
    SingleUpdateSession* session = panel.startUpdateAfterInstall("DRAW" + std::to_string(end));
    ProductSessionData* row = session->productSessionData;
    // Fetched while the update session is open, as the pointer is reached through its request.
    SingleProductSession* installed = session->startRequest.productSession;

    if (end == INSTALLED) {
      finishInstall(panel.download(session));
    } else {
      handleCancelClickAction(row);
      panel.report(session, "cancelComplete");
    }
    const bool isInstallGone = end == INSTALL_IS_GONE || end == ALL_QUIT;
    // Retired before the update ends, so that there is nobody left to tell.
    if (isInstallGone) retireSession(installed);
    panel.updateSessions.isQuittingAll = end == QUIT;
    panel.productSessions.isQuittingAll = end == ALL_QUIT;
    // Records from here on, so that just the notifications sent by the closing are counted.
    const test::SentNotifications sent;
    panel.report(session, "CloseSessionResult");
    EXPECT_FALSE(panel.isOpen(session));
    EXPECT_EQ(told, isIncomplete);
    // With the product session gone, somebody else has to find out what is installed, so the list
    // is resolved once. When everything quits, it isn't.
    EXPECT_EQ(std::ranges::count(sent.names(), "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND"),
              end == INSTALL_IS_GONE ? 1 : 0);
    // The row stays busy as long as the product session lives, even though its updates have ended.
    EXPECT_EQ(row->isWorkflowActive(), !isInstallGone);
    EXPECT_EQ(activeJob(QueueNotificationVo::PRODUCT_SESSIONS), &install);
    // The next round starts its update before the flags are set again, so QUIT must not reach into
    // it. The other flag is true just in the last round.
    panel.updateSessions.isQuittingAll = false;
  }
}

// The dialog that asks the user to close an application.
class UpdateConflictTest : public UpdateSessionStateManagerTest {
 protected:
  // The application must run and the commands must be registered before the update starts, since
  // the start itself checks for conflicts and opens the dialog.
  UpdateConflictTest() {
    service.isDrawRunning = true;
    // The placeholder takes the product's name and version, which gives "Updating DRAW 1.0".
    panel.manager.localizedTexts = {{"$$$/VORQ/AppsPanel/ConflictUpdating", "Updating {0}"},
                                    {"$$$/VORQ/AppsPanel/ConflictProcURL", "https://help.test"}};
    FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
    session = panel.startUpdate("DRAW");
  }

  // Uses the host of the panel, which exists by now because the base class is constructed first.
  test::ConflictService service{panel.host};
  std::vector<std::string> actions;
  test::Command analytics{[this](const auto& notification) {
    // Copied because the body is const and operator[] may insert the attribute if an event lacks
    // it.
    auto event = *test::bodyAs<const ETSInfoVO>(notification);
    actions.push_back(
        event.extraAttributes["VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_ACTION_PVALUE"]);
  }};
  SingleUpdateSession* session;
};

TEST_F(UpdateConflictTest, TheUpdateGoesOnOnceTheApplicationIsClosed) {
  EXPECT_THAT(panel.manager.messagesToUI.back().second, HasSubstr("Updating DRAW 1.0"));
  panel.answerDialog("link");
  EXPECT_EQ(actions.back(), "LearnMore");
  EXPECT_THAT(panel.host.messages(),
              Contains(Field(&MessageObject::xmlData, HasSubstr("https://help.test"))));
  // Following the link is no answer: the update still waits at its check.
  EXPECT_EQ(session->state, SingleUpdateSession::CHECK_CONFLICTING_PROCESSES);
  // The application is closed before the answer, so the check finds no conflict and the download
  // can begin.
  service.isDrawRunning = false;
  panel.answerDialog("primary");
  EXPECT_EQ(session->state, SingleUpdateSession::DOWNLOADING);
}

TEST_F(UpdateConflictTest, ACancelInTheDialogEndsTheUpdate) {
  panel.answerDialog("secondary");
  EXPECT_EQ(actions.back(), "Cancel");
  // Nothing was downloaded yet, so there is no job to cancel and the session can close at once.
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
  panel.report(session, "CloseSessionResult");
  EXPECT_FALSE(panel.isOpen(session));
}

TEST_F(UpdateConflictTest, ALateAnswerRevivesNothing) {
  handleCancelClickAction(session->productSessionData);
  // Without a conflict this answer would start the download, if the cancel hadn't come first.
  service.isDrawRunning = false;
  panel.answerDialog("primary");
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
  panel.report(session, "CloseSessionResult");
  EXPECT_FALSE(panel.isOpen(session));
  EXPECT_EQ(activeJob(QueueNotificationVo::PRODUCT_SESSIONS), nullptr);
}

TEST_F(UpdateConflictTest, TheDialogGoesWithTheUpdate) {
  handleCancelClickAction(session->productSessionData);
  panel.report(session, "CloseSessionResult");
  // A popup left here would outlive the update that it asks about.
  EXPECT_THAT(panel.session.globalSessionData.popupsByContext, IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
