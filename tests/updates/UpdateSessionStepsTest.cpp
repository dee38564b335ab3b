/*
 * Lets the updates that follow an install fail in three ways and checks who hears of it: the user
 * through an error on the row, the product session through "updatesEnded", and the analytics. The
 * registered command keeps the message and passes it on to the product session's state manager,
 * which lets that session close as well. Where no user can answer an error, everything ends;
 * otherwise the update session stays open for a retry.
 */
#include "updates/UpdateSessionSteps.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

// Updates that follow an install.
class UpdateSessionStepsTest : public testing::Test {
 protected:
  UpdateSessionStepsTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("updatesEnded", &install);
    facade->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  }

  static void failDownload(SingleUpdateSession* session) {
    test::UpdatingPanel::report(session, "UpdateDownloadError");
  }
  // A report without any content: it names neither a success nor a kind of error, and counts as a
  // failure.
  static void failProgress(SingleUpdateSession* session) {
    test::UpdatingPanel::report(session, "UpdateDownloadProgress");
  }
  static void failInstall(SingleUpdateSession* session) {
    // Both downloads and the lock come first, because the error has to arrive during the install.
    test::UpdatingPanel::report(test::UpdatingPanel::download(session), "UpdaterInstallError");
  }

  int failureEvents() const {
    return static_cast<int>(std::ranges::count(eventNames, "VORQ_APPS_UPDATE_FAIL"));
  }

  test::UpdatingPanel panel;
  // Empty until the product session is told, which lets the command notice a second message.
  std::optional<UpdateAfterInstallCompleteVo> end;
  test::Command install{[this](const auto& notification) {
    EXPECT_FALSE(end.has_value()) << "told twice";
    end = *test::bodyAs<const UpdateAfterInstallCompleteVo>(notification);
    // Passes on the stored copy, which the test can still read after the sessions have closed.
    notify(notifications::ProductSessionStateManager::APPLY_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
           &*end);
  }};
  std::vector<std::string> eventNames;
  test::Command analytics{[this](const auto& notification) {
    eventNames.push_back(test::bodyAs<const ETSInfoVO>(notification)->eventName);
  }};
};

TEST_F(UpdateSessionStepsTest, AnInstallEndsWhenItsUpdatesFail) {
  const struct {
    bool isAppUpdate;
    const char* launchMode;
    bool isHidden;  // nobody can answer an error
  } cases[] = {{false, "", false}, {true, "", true}, {false, "wamProductInstall", true}};
  std::string product = "AAAA";
  for (const auto& [isAppUpdate, launchMode, isHidden] : cases) {
    for (auto* fail : {failDownload, failProgress, failInstall}) {
      SCOPED_TRACE(product);
      panel.manager.commandLine["mode"] = launchMode;
      SingleUpdateSession* session = panel.startUpdateAfterInstall(product);
      ProductSessionData* row = session->productSessionData;
      row->isAppUpdate = isAppUpdate;
      row->isInstalledInSession = true;
      // Copied now, since the product session is gone when the key is looked up below.
      const std::string key = session->startRequest.productSession->sessionId();
      end.reset();
      eventNames.clear();
      fail(session);
      ASSERT_TRUE(end.has_value());
      EXPECT_EQ(end->session->row(), row);
      // An error that nobody sees can't be retried, so the updates are done at once. A visible one
      // leaves them open.
      EXPECT_EQ(end->isDone, isHidden);
      EXPECT_FALSE(end->isIncomplete);
      // An install that takes the place of an older version reports only what has no kind.
      EXPECT_EQ(failureEvents(), isAppUpdate && fail != failProgress ? 0 : 1);
      panel.deliver(key, "CloseSessionResult");
      // The product session closes in every case, even while the update session goes on showing
      // its error.
      EXPECT_EQ(panel.find(key), nullptr);
      EXPECT_EQ(row->isWorkflowActive(), !isHidden);
      EXPECT_EQ(row->isErrorShown(), !isHidden);
      EXPECT_EQ(panel.isOpen(session), !isHidden);
      if (isHidden) {
        EXPECT_EQ(panel.takeJobs().back(), "closeSessionAsync");
      } else {
        EXPECT_EQ(test::errorOf(row).errTitle, "ErrorUpdateAfterInstall");
        // The install has ended by now, so the retry has to run without it.
        handleRetryClickAction(row);
        EXPECT_EQ(panel.takeJobs().back(), "downloadUpdates") << "now it is an update like others";
        handleCancelClickAction(row);
        // Ends the retried update, so that the next round finds the queues free.
        test::UpdatingPanel::report(session, "cancelComplete");
      }
      ++product[0];
    }
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
