#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tests/catalog/Rows.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

constexpr char kRefusal[] =
    "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>";
constexpr char kFailure[] =
    "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>";

class UpdateSessionMiscCommandsTest : public testing::Test {
 protected:
  test::UpdatingPanel panel;
};

TEST_F(UpdateSessionMiscCommandsTest, WithoutAdministratorRightsAnUpdateCanBeTriedAgain) {
  const SingleUpdateSession* other = panel.startUpdate("OTHER");
  std::string product = "AAAA";
  for (const char* reply : {kFailure, "", "no XML"}) {
    SCOPED_TRACE(reply);
    panel.host.answer("LaunchLumoraHelper", reply);
    SingleUpdateSession* session = panel.startUpdate(product);
    ProductSessionData* row = session->productSessionData;
    EXPECT_EQ(test::errorOf(row).errTitle, "ErrorUpdateFailed");
    panel.host.answer("LaunchLumoraHelper", "<output><result>success</result></output>");
    handleRetryClickAction(row);
    EXPECT_FALSE(row->isErrorShown());
    EXPECT_EQ(session->state, SingleUpdateSession::WAIT_UPDATE_QUEUE) << "the other one goes on";
    ++product[0];
  }
  EXPECT_EQ(other->state, SingleUpdateSession::DOWNLOADING);
  EXPECT_THAT(panel.host.messageNames(), Not(Contains("closeUpdaterCore"))) << "it needs that";
}

TEST_F(UpdateSessionMiscCommandsTest, AUserWhoRefusesThemCancelsTheUpdate) {
  panel.host.answer("LaunchLumoraHelper", kRefusal);
  const SingleUpdateSession* session = panel.startUpdate("DRAW");
  const ProductSessionData* row = session->productSessionData;
  EXPECT_FALSE(row->isErrorShown());
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
  panel.report(session, "CloseSessionResult");
  EXPECT_FALSE(panel.isOpen(session));
  EXPECT_FALSE(row->isWorkflowActive());
}

TEST_F(UpdateSessionMiscCommandsTest, UpdateAllStartsWhatWaitsForIt) {
  std::vector<std::string> started;
  test::Command updates([&](const auto& notification) {
    const auto* request = test::bodyAs<const UpdateStateMachineVo>(notification);
    started.push_back("update " + request->productSessionData->viewContext);
  });
  test::Command installs([&](const auto& notification) {
    started.push_back("install " +
                      test::bodyAs<const ProductSessionData>(notification)->viewContext);
  });
  FacadeWrapper::getInstance()->registerCommand("initQZMUpdateSessionSignal", &updates);
  FacadeWrapper::getInstance()->registerCommand("INIT_DOWNLOAD_WORKFLOW", &installs);
  const auto add = [this](const char* code, const char* traits,
                          DeploymentType packageType = DeploymentType::ZORB) {
    return test::addListedRow(panel, code, "2.0", traits, packageType);
  };
  add("AAAA", "update busy");
  add("BBBB", "update justUpdated");
  add("DRAW", "update");
  add("FILM", "install appUpdate justUpdated");
  add("FONT", "install newVersion");
  add("NOTE", "");
  add("PLAN", "update", DeploymentType::ZV_PACKAGE);
  test::addListedRow(panel, "PLAN", "2.1", "install", DeploymentType::ZV_PACKAGE)
      ->baseProduct->baseVersion = "2.0";

  for (const char* reply : {"", kRefusal, kFailure}) {
    panel.host.answer("LaunchLumoraHelper", reply);
    handleUpdateAllClickAction();
    EXPECT_THAT(started, IsEmpty());
  }
  panel.host.answer("LaunchLumoraHelper", "<output/>");
  panel.data.isAppClosing = true;
  handleUpdateAllClickAction();
  EXPECT_THAT(started, IsEmpty());
  panel.data.isAppClosing = false;
  handleUpdateAllClickAction();
  EXPECT_THAT(started, ElementsAre("update DRAW_2.0", "install FILM_2.0"));
}

// Each cancel makes room for the next session, which is to end too.
TEST_F(UpdateSessionMiscCommandsTest, CancelUpdateAllLeavesNoUpdateBehind) {
  const SingleUpdateSession* failed = panel.startUpdate("AAAA");
  panel.report(failed, "UpdateDownloadError");
  const SingleUpdateSession* downloading = panel.startUpdate("BBBB");
  panel.startUpdate("DRAW");
  panel.startUpdate("FILM");
  panel.takeJobs();
  handlecancelUpdateAllClickAction();
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync", "userAction", "closeSessionAsync",
                                            "closeSessionAsync"));
  panel.report(downloading, "cancelComplete");
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
  for (const SingleUpdateSession* session : panel.updateSessions.getAllSessions()) {
    panel.report(session, "CloseSessionResult");
  }
  EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
}

}  // namespace
}  // namespace velto::ProductsPanel
