#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kConflict[] =
    "<errorType>ConflictingProcessError</errorType>"
    "<conflicting_process>block:Draw</conflicting_process>";

class UpdateErrorHandlingCommandsTest : public testing::Test {
 protected:
  test::UpdatingPanel panel;
};

// The second click was queued while the user was asked for administrator rights.
TEST_F(UpdateErrorHandlingCommandsTest, ARetryThatIsClickedTwiceRunsTheUpdateOnce) {
  SingleUpdateSession* session = panel.startUpdate("DRAW");
  panel.report(session, "UpdateDownloadError");
  const SingleUpdateSession* other = panel.startUpdate("FILM");
  panel.takeJobs();
  for (int i = 0; i < 2; ++i) {
    handleRetryClickAction(session->productSessionData);
    EXPECT_EQ(session->state, SingleUpdateSession::WAIT_UPDATE_QUEUE);
  }
  EXPECT_THAT(panel.takeJobs(), IsEmpty());
  panel.report(other, "UpdateDownloadError");
  EXPECT_THAT(panel.takeJobs(), ElementsAre("downloadUpdates"));
}

// The dialog stays open until the session has closed.
TEST_F(UpdateErrorHandlingCommandsTest, ALateAnswerRevivesNoCancelledInstall) {
  std::string product = "AAAA";
  for (const char* button : {"primary", "tertiary"}) {
    SCOPED_TRACE(button);
    const SingleUpdateSession* session = panel.download(panel.startUpdate(product));
    panel.report(session, "UpdaterInstallError", kConflict);
    panel.takeJobs();
    handleCancelClickAction(session->productSessionData);
    EXPECT_THAT(panel.takeJobs(), ElementsAre("userAction")) << "the installer waits for an answer";
    panel.answerDialog(button);
    EXPECT_THAT(panel.takeJobs(), IsEmpty());
    panel.report(session, "UpdateInstallProgress");
    EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
    panel.report(session, "CloseSessionResult");
    EXPECT_FALSE(panel.isOpen(session));
    ++product[0];
  }
}

// An install that takes the place of an older version shows its updates as its own work.
TEST_F(UpdateErrorHandlingCommandsTest, AFailureWithinAnInstallIsReportedWhenItHasNoKindOfItsOwn) {
  std::vector<std::string> errors;
  test::Command analytics([&](const auto& notification) {
    const auto* event = bodyAs<const ETSInfoVO>(notification);
    if (event->eventName == "VORQ_APPS_UPDATE_FAIL") errors.push_back(event->errorType);
  });
  FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  std::string product = "AAAA";
  for (const char* report : {"UpdateDownloadError", "UpdateDownloadProgress"}) {
    SCOPED_TRACE(report);
    const SingleUpdateSession* session = panel.startUpdateAfterInstall(product);
    const ProductSessionData* row = session->productSessionData;
    session->productSessionData->isAppUpdate = true;
    panel.takeJobs();
    panel.report(session, report);
    EXPECT_FALSE(row->isErrorShown());
    EXPECT_FALSE(panel.isOpen(session)) << "nobody could close it";
    EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
    ++product[0];
  }
  EXPECT_THAT(errors, ElementsAre("GenericError"));
}

TEST_F(UpdateErrorHandlingCommandsTest, AnErrorOfAnUnknownSessionIsOnlyLogged) {
  const SingleUpdateSession* session = panel.startUpdate("DRAW");
  const test::LogCapture log;
  for (const char* body : {static_cast<const char*>(nullptr), "", "no XML", "<output/>",
                           "<output><SessionKey>other</SessionKey></output>"}) {
    notify("handleUpdateErrorSignal", body);
  }
  EXPECT_TRUE(log.has(40, "Invalid SingleUpdateSession* for the session id - other"));
  EXPECT_EQ(session->state, SingleUpdateSession::DOWNLOADING);
}

}  // namespace
}  // namespace velto::ProductsPanel
