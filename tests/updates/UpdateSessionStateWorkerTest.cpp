/*
 * Cancels updates in different states and checks which jobs follow, how often the updater is
 * closed and when the next update gets its turn. A helper brings a session into the wanted state,
 * either by occupying a queue with a foreign job or by sending the reports that precede the state.
 * A cancelled session with work in progress first waits for the report that ends it, and then for
 * CloseSessionResult. The second test cancels while the installer itself waits for an answer.
 */
#include "updates/UpdateSessionStateWorker.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using State = SingleUpdateSession::UpdateSessionState;

class UpdateSessionStateWorkerTest : public testing::Test {
 protected:
  // An update of the product that waits in that state.
  SingleUpdateSession* bringTo(State state, const std::string& code) {
    // The place must be taken before the update starts, or the session would pass through the
    // waiting state at once. The test has to unblock() it later.
    if (state == State::WAIT_UPDATE_QUEUE) block(installs);
    if (state == State::WAIT_DOWNLOAD_QUEUE) block(downloads);
    SingleUpdateSession* session = panel.startUpdate(code);
    // Compares states by their order in the enum: INSTALLING comes after WAIT_INSTALL, so it gets
    // the downloads here and the lock below.
    if (state >= State::WAIT_INSTALL) {
      for (int i = 0; i < 2; ++i)
        panel.report(session, "UpdateDownloadProgress", test::kDownloaded);
    }
    if (state >= State::INSTALLING) panel.report(session, "DeploymentLockUpdate");
    EXPECT_EQ(session->state, state);
    return session;
  }

  // Somebody else's job has the place.
  static void block(QueueNotificationVo& other) {
    notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &other);
  }
  void unblock() {
    // Removes both jobs although a round adds at most one of them, so a job that isn't in its
    // queue is passed here, too.
    for (const QueueNotificationVo* other : {&installs, &downloads}) {
      notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, other);
    }
  }

  // Counts from the start of the panel, so a round has to compare with the count before it.
  long updaterEnds() const {
    return std::ranges::count(panel.host.messageNames(), "closeUpdaterCore");
  }

  test::UpdatingPanel panel;
  QueueNotificationVo installs{QueueNotificationVo::PRODUCT_SESSIONS};
  QueueNotificationVo downloads{QueueNotificationVo::UPDATE_DOWNLOADS};
};

TEST_F(UpdateSessionStateWorkerTest, ACancelledUpdateMakesRoomForTheNext) {
  const struct {
    State state;
    // Null where nothing is in progress and the cancel alone ends the update.
    const char* lastReport;  // what ends the work that goes on after the cancel
    // Includes the download of the next update. It comes last where a foreign job holds it up
    // until unblock(), and before closeSessionAsync where the cancelled update frees the place
    // itself.
    std::vector<std::string> jobs;
    // Zero for the update that never got its turn, one for the others.
    int updaterEnds;
  } cases[] = {
      {State::WAIT_UPDATE_QUEUE, nullptr, {"closeSessionAsync", "downloadUpdates"}, 0},
      {State::WAIT_DOWNLOAD_QUEUE, nullptr, {"closeSessionAsync", "downloadUpdates"}, 1},
      {State::DOWNLOADING,
       "cancelComplete",
       {"userAction", "downloadUpdates", "closeSessionAsync"},
       1},
      {State::WAIT_INSTALL, nullptr, {"downloadUpdates", "closeSessionAsync"}, 1},
      {State::INSTALLING, "UpdateInstallProgress", {"downloadUpdates", "closeSessionAsync"}, 1},
  };
  for (const auto& [state, lastReport, jobs, ends] : cases) {
    SCOPED_TRACE(state);
    const std::string number = std::to_string(state);
    SingleUpdateSession* session = bringTo(state, "DRAW" + number);
    ProductSessionData* row = session->productSessionData;
    SingleUpdateSession* next = panel.startUpdate("FILM" + number);
    panel.takeJobs();
    const long endsBefore = updaterEnds();
    handleCancelClickAction(row);
    if (lastReport != nullptr) {
      // The next update must not begin while the cancelled one still works.
      EXPECT_EQ(next->state, State::WAIT_UPDATE_QUEUE);
      panel.report(session, lastReport,
                   "<result>success</result><installComplete>true</installComplete>");
    }
    // A second click must change nothing. A repeated job would show up in the list below.
    handleCancelClickAction(row);
    EXPECT_EQ(session->state, State::WAIT_SESSION_CLOSED);
    unblock();
    EXPECT_THAT(panel.takeJobs(), ElementsAreArray(jobs));
    EXPECT_EQ(updaterEnds() - endsBefore, ends);
    panel.report(session, "CloseSessionResult");
    EXPECT_FALSE(panel.isOpen(session));
    EXPECT_FALSE(row->isWorkflowActive());
    // Takes the next update away, since it would keep its place and hold up the following round.
    panel.updateSessions.removeSessionWithSessionId(next->sessionKey);
  }
}

// The installer asks to close an application and waits for the answer: else a quit waits for ever.
TEST_F(UpdateSessionStateWorkerTest, ACancelAlsoAnswersTheInstallersDialog) {
  for (const std::string lateAnswer : {"primary", "tertiary"}) {
    SCOPED_TRACE(lateAnswer);
    SingleUpdateSession* session = bringTo(State::INSTALLING, "DRAW " + lateAnswer);
    panel.report(session, "UpdaterInstallError",
                 "<errorType>ConflictingProcessError</errorType>"
                 "<conflicting_process>block:Draw</conflicting_process>");
    // Stops here if no dialog is shown, because the rest of the test is about answering it.
    ASSERT_TRUE(session->isRetryableErrorShown);
    panel.takeJobs();
    handleCancelClickAction(session->productSessionData);
    // The cancel itself gives the installer its answer, as a single job.
    EXPECT_THAT(panel.takeJobs(), ElementsAre("userAction"));
    panel.answerDialog(lateAnswer);
    EXPECT_THAT(panel.takeJobs(), IsEmpty()) << "the installer has its answer";
    panel.report(session, "cancelComplete");
    // The session closes when the installer confirms the cancel, not at the click.
    EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
    panel.report(session, "CloseSessionResult");
    EXPECT_FALSE(panel.isOpen(session));
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
