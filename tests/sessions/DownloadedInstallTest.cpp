#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "clients/JobDocument.h"
#include "tests/support/Features.h"
#include "tests/support/InstallingPanel.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

class DownloadedInstallTest : public InstallingPanel {
 protected:
  ProductSessionData* install(const std::string& sapCode, const std::string& version) {
    ProductSessionData* row = addProduct(sapCode, version);
    notify(notifications::InitializeProductSessionCommand::INIT_DOWNLOAD_WORKFLOW_COMMAND, row);
    return row;
  }
  // Two older versions are there.
  ProductSessionData* installUpdate() {
    for (const char* version : {"1.0", "2.0"}) {
      ProductSessionData* older = addProduct("DRAW", version);
      older->setProdModeInstalled();
      installedCodes.insert(older->viewContext);
    }
    ProductSessionData* update = addProduct("DRAW", "3.0");
    update->isAppUpdate = true;
    update->baseProduct->fullAppUpdateDialogData.useCurrentVersionUpdateDialogData = "true";
    // The catalogue has the older versions removed, without a question.
    update->baseProduct->currentVersionDialogData.showDialog = false;
    update->baseProduct->currentVersionDialogData.options = {{"removeOld"}};
    notify(notifications::InitializeProductSessionCommand::INIT_DOWNLOAD_WORKFLOW_COMMAND, update);
    return update;
  }
};

TEST_F(DownloadedInstallTest, InstallsOneProductAfterTheOther) {
  const ProductSessionData* rows[] = {install("DRAW", "1.0"), install("FILM", "1.0")};
  while (deliverResult()) continue;
  EXPECT_THAT(closed, ElementsAre("1", "2"));
  EXPECT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
  for (const ProductSessionData* row : rows) {
    EXPECT_TRUE(row->isInstalledInSession);
    EXPECT_FALSE(row->isWorkflowActive());
  }
}

TEST_F(DownloadedInstallTest, ACancelledInstallLetsTheNextOneIn) {
  for (int delivered = 0;; ++delivered) {
    SCOPED_TRACE(delivered);
    const std::string version = std::to_string(delivered);
    closed.clear();
    const ProductSessionData* cancelled = install("DRAW", version);
    const std::string key = std::to_string(sessionCount);
    const ProductSessionData* next = install("FILM", version);
    for (int i = 0; i < delivered; ++i) deliverResult();
    const bool isOver = !closed.empty();
    notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND,
           panel.find(key));
    while (deliverResult()) continue;
    EXPECT_THAT(closed, ElementsAre(key, std::to_string(sessionCount)));
    EXPECT_FALSE(cancelled->isWorkflowActive());
    EXPECT_TRUE(next->isInstalledInSession);
    if (isOver) break;
  }
}

TEST_F(DownloadedInstallTest, AFailedInstallCanBeTriedAgainOrCancelled) {
  const struct {
    const char* result;  // in its place comes the error
    const char* error;
    const char* type;
  } cases[] = {
      {"DowloadPrepared", "DownloadError", "DiskFullError"},
      {"DownloadProgress", "DownloadError", "ServerUnresponsive"},
      {"ExtractionProgress", "ExtractionError", "GenericExtractionError"},
      {"DeploymentLockUpdate", "InstallError", "GenericInstallError"},
      {"InstallProgress", "InstallError", "GenericInstallError"},
  };
  for (const auto& [result, error, type] : cases) {
    for (const bool isCancelled : {false, true}) {
      SCOPED_TRACE(std::string(result) + (isCancelled ? " cancelled" : " retried"));
      const std::string version = std::to_string(sessionCount);
      const ProductSessionData* row = install("DRAW", version);
      const std::string key = std::to_string(sessionCount);
      const ProductSessionData* next = install("FILM", version);
      while (results.front().messageName != result) deliverResult();
      results.pop_front();
      report(key, error, std::string("<errorType>") + type + "</errorType>");
      while (deliverResult()) continue;
      EXPECT_TRUE(row->isErrorShown());
      EXPECT_FALSE(row->isInstalledInSession);
      if (isCancelled) {
        notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND,
               panel.find(key));
      } else {
        notify(notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_CLICKED_COMMAND,
               row->viewContext.c_str());
      }
      while (deliverResult()) continue;
      EXPECT_EQ(row->isInstalledInSession, !isCancelled);
      EXPECT_TRUE(next->isInstalledInSession);
      EXPECT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
    }
  }
}

TEST_F(DownloadedInstallTest, ASecondTryShowsItsProgressFromTheBeginning) {
  const ProductSessionData* row = install("DRAW", "1.0");
  for (const int exitCode : {30, 0}) {
    while (results.front().messageName != "InstallProgress") deliverResult();
    results.pop_front();
    panel.deliver("1", "InstallProgress", "<installationPercent>10</installationPercent>");
    EXPECT_EQ(dynamic_cast<const ProdProgressMode&>(*row->currentView).percent, 46) << exitCode;
    panel.endRun("1", exitCode);
    if (row->isErrorShown())
      notify(notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_CLICKED_COMMAND,
             row->viewContext.c_str());
  }
  EXPECT_TRUE(row->isInstalledInSession);
}

// The helper that needs the rights is damaged, until the client is repaired.
TEST_F(DownloadedInstallTest, WithoutAdministratorRightsEachOperationCanBeTriedAgain) {
  const auto damageHelper = [this](bool isDamaged) {
    panel.host.answer("LaunchLumoraHelper", isDamaged ? "<output><result>failed</result><errorType>"
                                                        "RUVCorrupt</errorType></output>"
                                                      : "<output/>");
  };
  ProductSessionData* other = install("FILM", "1.0");
  damageHelper(true);
  ProductSessionData* row = install("DRAW", "1.0");
  EXPECT_TRUE(row->isErrorShown());
  while (deliverResult()) continue;
  EXPECT_TRUE(other->isInstalledInSession) << "it has kept its place";
  damageHelper(false);
  notify(notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_CLICKED_COMMAND,
         row->viewContext.c_str());
  while (deliverResult()) continue;
  EXPECT_THAT(installedCodes, ElementsAre("DRAW_1.0", "FILM_1.0"));

  damageHelper(true);
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
  EXPECT_TRUE(row->isErrorShown());
  damageHelper(false);
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
  while (deliverResult()) continue;
  EXPECT_THAT(installedCodes, ElementsAre("FILM_1.0"));
  EXPECT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
}

// The installer holds its run until the user has answered.
TEST_F(DownloadedInstallTest, TheInstallerWaitsForProcessesToBeClosed) {
  for (const bool isUninstall : {false, true}) {
    for (const char* button : {"primary", "secondary"}) {
      SCOPED_TRACE(std::string(isUninstall ? "uninstall " : "install ") + button);
      const std::string version = std::to_string(sessionCount);
      ProductSessionData* row = install("DRAW", version);
      if (isUninstall) {
        while (deliverResult()) continue;
        notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND,
               row);
      }
      ProductSessionData* next = install("FILM", version);
      while (results.front().messageName != "InstallProgress") deliverResult();
      const std::string key = JobReply(results.front().messageData).value("//SessionKey");
      results.pop_front();
      report(key, "InstallProgress",
             "<isComplete>true</isComplete><errorType>DECode</errorType><exitCode>19</exitCode>"
             "<conflicting_process>block:Draw</conflicting_process>");
      while (deliverResult()) continue;
      EXPECT_FALSE(next->isInstalledInSession) << "the run still has the lock";

      panel.answerDialog(button);
      while (deliverResult()) continue;
      EXPECT_TRUE(next->isInstalledInSession);
      EXPECT_FALSE(row->isWorkflowActive());
      EXPECT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
      if (!isUninstall) {
        EXPECT_EQ(row->isInstalledInSession, button == std::string("primary"));
      }
    }
  }
}

// While the user is asked to close an application, the installer still needs the medium.
TEST_F(DownloadedInstallTest, AMediumIsUnmountedWhenItsInstallHasFailed) {
  for (const auto& [exitCode, unmounts] : {std::pair(14, 1), {19, 0}}) {
    SCOPED_TRACE(exitCode);
    install("DRAW", std::to_string(exitCode));
    while (results.front().messageName != "InstallProgress") deliverResult();
    results.pop_front();
    panel.host.takeMessages();
    panel.endRun(std::to_string(sessionCount), exitCode);
    EXPECT_THAT(panel.host.messageNames(), Contains("unmountDmg").Times(unmounts));
  }
}

TEST_F(DownloadedInstallTest, AnUpdateTakesThePlaceOfAllOlderVersions) {
  installUpdate();
  while (deliverResult()) continue;
  EXPECT_THAT(installedCodes, ElementsAre("DRAW_3.0"));
  EXPECT_THAT(closed, ElementsAre("2", "3", "1"));
  EXPECT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
}

TEST_F(DownloadedInstallTest, AnUpdateAllKeepsOlderVersionsIfTheUserWants) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
  for (const std::string isRemoved : {"0", "1"}) {
    const std::string code = "DRAW" + isRemoved;
    ProductSessionData* older = addProduct(code, "1.0");
    older->setProdModeInstalled();
    installedCodes = {older->viewContext};
    ProductSessionData* newer = addProduct(code, "2.0");
    newer->isNewVersion = newer->baseProduct->isInCurrentVersionGroup = true;
    newer->setCurrentProdViewMode(ProductViewMode::INSTALL);
    notify(notifications::UpdateAllCommand::HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND);
    panel.answerDialog("primary", "<optionsArr><data><option index=\"1\" checked=\"" + isRemoved +
                                      "\"/></data></optionsArr>");
    while (deliverResult()) continue;
    EXPECT_TRUE(newer->isInstalledInSession);
    EXPECT_EQ(installedCodes.contains(older->viewContext), isRemoved == "0");
    EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
  }
}

TEST_F(DownloadedInstallTest, AnUpdateIsCompleteAlthoughOlderVersionsStay) {
  const ProductSessionData* update = installUpdate();
  panel.host.answer("createSession", "<output><result>failed</result></output>");
  while (deliverResult()) continue;
  EXPECT_THAT(installedCodes, ElementsAre("DRAW_1.0", "DRAW_2.0", "DRAW_3.0"));
  EXPECT_THAT(closed, ElementsAre("1"));
  EXPECT_TRUE(update->isInstalledInSession);
  EXPECT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
