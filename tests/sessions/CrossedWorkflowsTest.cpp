#include <gmock/gmock.h>

#include <string>

#include "tests/sessions/ListedVersions.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// Something else is asked for while one version of a product is installed or removed.
class CrossedWorkflowsTest : public ListedVersions {
 protected:
  CrossedWorkflowsTest() { showList(); }

  static ProductSessionData* row(const std::string& version) {
    return productsContainer().findRow({"DRAW", version});
  }

  // Keeps back what the installer of that version reports when it is done.
  NotificationDataVO holdBackEnd(const std::string& version) {
    for (; !results.empty(); deliverResult()) {
      const NotificationDataVO result = results.front();
      const auto* session = findSessionOfResult(result.messageData);
      if (result.messageName != "InstallProgress" || session->row() != row(version)) continue;
      results.pop_front();
      return result;
    }
    ADD_FAILURE() << version;
    return {};
  }
  void finish() {
    while (deliverResult()) continue;
    EXPECT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
    EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
  }

  // The end of the older version's removal, which the update has begun.
  NotificationDataVO updateUpToRemoval() {
    click("DRAW_2.0", "update");
    panel.answerDialog("primary");
    return holdBackEnd("1.0");
  }
};

TEST_F(CrossedWorkflowsTest, ARemovalForAnUpdateEndsWithAllSessions) {
  const NotificationDataVO removed = updateUpToRemoval();
  panel.takeJobs();
  notify(notifications::SessionRelatedEventCommand::SESSIONS_CANCEL_INITIATE_CMD);
  EXPECT_THAT(panel.takeJobs(), Contains("abortCurrentInstallation"));
  while (deliverResult()) continue;
  EXPECT_FALSE(panel.allSessions.areAllSessionsClosed()) << "the installer still runs";
  results.push_back(removed);
  finish();
}

TEST_F(CrossedWorkflowsTest, AnUpdateKeepsTheRowThatItRemoves) {
  results.push_back(updateUpToRemoval());
  row("1.0")->productMode = ProductMode::UPDATE;
  click("DRAW_1.0", "update");
  EXPECT_THAT(panel.updateSessions.getAllSessions(), IsEmpty());
  finish();
  EXPECT_THAT(installedCodes, ElementsAre("DRAW-2.0", "PLAN-1.0"));
}

TEST_F(CrossedWorkflowsTest, ACancelledRemovalLeavesTheUpdateOfTheNewerVersionAlone) {
  ProductSessionData* newer = row("2.0");
  newer->productMode = ProductMode::UPDATE;
  newer->setCurrentProdViewMode(ProductViewMode::ERROR);
  const RowClaim failedUpdate(newer->workers, RowWork::INSTALL);
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND,
         row("1.0"));
  click("DRAW_1.0", "cancel");
  finish();
  EXPECT_TRUE(newer->isErrorShown()) << "with Retry and Cancel";
}

TEST_F(CrossedWorkflowsTest, ARefusedRemovalLeavesTheListAsItWas) {
  const auto list = [this] { return panel.manager.propertyChanges.back(); };
  notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  const auto before = list();
  panel.host.answer("createSession", "<output><result>failed</result></output>");
  click("DRAW_2.0", "Uninstall");
  EXPECT_EQ(list(), before);
}

TEST_F(CrossedWorkflowsTest, ARemovalThatFailsInsteadOfBeingCancelledCanBeRepeated) {
  click("DRAW_2.0", "Uninstall");
  holdBackEnd("1.0");
  installedCodes.insert("DRAW-1.0");
  click("DRAW_1.0", "cancel");
  panel.endRun("1", 30);
  EXPECT_TRUE(row("1.0")->isErrorShown());
  click("DRAW_1.0", "retry");
  finish();
  EXPECT_THAT(installedCodes, ElementsAre("PLAN-1.0"));
}

TEST_F(CrossedWorkflowsTest, ACancelReachesTheUpdateThatFollowsACancelledRemoval) {
  row("1.0")->productMode = ProductMode::UPDATE;
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND,
         row("1.0"));
  click("DRAW_1.0", "cancel");
  click("DRAW_1.0", "update");
  const test::SentNotifications sent;
  click("DRAW_1.0", "cancel");
  EXPECT_THAT(sent.names(), Contains("updateSessionCancelSignal"));
}

}  // namespace
}  // namespace velto::ProductsPanel
