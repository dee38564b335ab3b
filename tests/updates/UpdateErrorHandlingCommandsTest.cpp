#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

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

TEST_F(UpdateErrorHandlingCommandsTest, AnErrorOfAnUnknownSessionIsOnlyLogged) {
  const SingleUpdateSession* session = panel.startUpdate("DRAW");
  const test::LogCapture log;
  for (const char* body : {static_cast<const char*>(nullptr), "", "no XML", "<output/>",
                           "<output><SessionKey>other</SessionKey></output>"}) {
    notify(notifications::UpdateErrorHandlingCommands::HANDLE_UPDATE_ERROR_NOTIFICATION, body);
  }
  EXPECT_TRUE(log.has(40, "Invalid SingleUpdateSession* for the session id - other"));
  EXPECT_EQ(session->state, SingleUpdateSession::DOWNLOADING);
}

}  // namespace
}  // namespace velto::ProductsPanel
