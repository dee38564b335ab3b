#include "sessions/SingleProductSession.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "sessions/DownloadAssets.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SingleProductSessionTest : public testing::Test {
 protected:
  test::Panel panel;
  ProductSessionData* row = panel.addRow("DRAW", "2.0");
};

TEST_F(SingleProductSessionTest, BeginsWithTheManifest) {
  const test::LogCapture log;
  const SingleProductSession& session = *panel.productSessions.addProductSessionAndProductProxy(
      "S", std::make_unique<SingleProductSession>(row, ZV_UPDATE_WORKFLOW));
  EXPECT_TRUE(
      log.has(30, "WORKFLOW_DEFAULT: state transition from STATE_DEFAULT to INIT_DOWNLOAD_STATE"));
  EXPECT_EQ(session.dlmWorkflow, MANIFEST_HANDLING_WORKFLOW);
  EXPECT_EQ(session.dlmState, INIT_DOWNLOAD_STATE);
  EXPECT_EQ(session.errorState, ProductSessionErrorState::NONE);
  EXPECT_EQ(session.zvWorkflow, ZV_UPDATE_WORKFLOW);
  EXPECT_EQ(session.getManifest()->getCurrSessionDataForFile()->getProductSessionDataForSession(),
            row);
  EXPECT_EQ(session.downloadJob.queueType, QueueNotificationVo::PRODUCT_SESSIONS);
  EXPECT_STREQ(session.downloadJob.notification.name(), "EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW");
  EXPECT_EQ(session.downloadJob.notification.body(), &session);
  EXPECT_EQ(session.headerBarJob.queueType, QueueNotificationVo::HEADER_BAR);
  EXPECT_STREQ(session.headerBarJob.notification.name(), "selectedForHeaderBarSignal");
  EXPECT_EQ(session.headerBarJob.notification.body(), row);
}

TEST_F(SingleProductSessionTest, LogsEachStepOfItsMachines) {
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);
  const test::LogCapture log;
  session.setDLMState(WORKFLOW_DEFAULT, INIT_INSTALL_STATE, {});
  EXPECT_EQ(session.dlmWorkflow, MANIFEST_HANDLING_WORKFLOW);
  EXPECT_EQ(session.errorState, ProductSessionErrorState::NONE);
  session.setDLMState(WORKFLOW_UNINSTALL, START_UNINSTALL_STATE, ProductSessionErrorState::FATAL);
  EXPECT_EQ(session.dlmWorkflow, WORKFLOW_UNINSTALL);
  EXPECT_EQ(session.dlmState, START_UNINSTALL_STATE);
  EXPECT_EQ(session.errorState, ProductSessionErrorState::FATAL);
  session.setDLMState(WORKFLOW_DEFAULT, STATE_DEFAULT, ProductSessionErrorState::RETRYABLE);
  EXPECT_EQ(session.dlmState, START_UNINSTALL_STATE);
  session.setZVProductState(ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR);
  session.setZVProductState(ZV_INITIALIZE_SETUP);
  EXPECT_EQ(session.zvState, ZV_INITIALIZE_SETUP);
  EXPECT_THAT(
      log.texts(),
      ElementsAre(
          "MANIFEST_HANDLING_WORKFLOW: state transition from INIT_DOWNLOAD_STATE to "
          "INIT_INSTALL_STATE",
          "MANIFEST_HANDLING_WORKFLOW: state transition from INIT_INSTALL_STATE to "
          "START_UNINSTALL_STATE",
          "error state transition from NONE to FATAL",
          "WORKFLOW_UNINSTALL: state transition from START_UNINSTALL_STATE to STATE_DEFAULT",
          "error state transition from FATAL to RETRYABLE",
          "ZV_INSTALL_WORKFLOW: state transition from ZV_DEFAULT_STATE to ",
          "ZV_INSTALL_WORKFLOW: state transition from  to ZV_INITIALIZE_SETUP"));
}

TEST(SessionTypes, EveryStateHasANameButForTheGaps) {
  std::vector<int> unnamed;
  for (int state = ZV_DEFAULT_STATE; state <= ZV_CLOSING_PRODUCT_SESSION_STATE; ++state) {
    if (*nameOf(static_cast<ZVProductSessionState>(state)) == '\0') unnamed.push_back(state);
  }
  EXPECT_THAT(unnamed, ElementsAre(28, 29, ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR));
  unnamed.clear();
  for (int state = STATE_DEFAULT; state <= PROCESSING_STATE; ++state) {
    if (*nameOf(static_cast<ProductSessionState>(state)) == '\0') unnamed.push_back(state);
  }
  EXPECT_THAT(unnamed, ElementsAre(29, 30));
}

TEST_F(SingleProductSessionTest, ImportsPreferencesUnlessSomebodySaysNo) {
  using Options = std::vector<CurrentVersionDialogOption>;
  const InstallRequest yes{.presetOptions = {{DialogOption::IMPORT_PREFERENCES, true}}};
  const InstallRequest no{.presetOptions = {{DialogOption::IMPORT_PREFERENCES, false}}};
  const struct {
    const char* description;
    Options catalogue;
    bool importsPreferences;
    InstallRequest request = {};
    bool isUpdate = true;
  } cases[] = {
      {"no older version", {{"importPreferences"}}, false, {}, false},
      {"the catalogue says nothing", {{"removeOld", false}}, true},
      {"the catalogue says no", {{"importPreferences", false}}, false},
      {"its last word counts", {{"importPreferences"}, {"importPreferences", false}}, false},
      {"yes", {{"importPreferences", false}}, true, yes},
      {"no", {}, false, no},
      {"no, where there is no choice", {{"importPreferences", true, true, false}}, true, no},
      {"yes, where there is no choice", {{"importPreferences", false, false}}, false, yes},
  };
  for (const auto& [description, catalogue, importsPreferences, request, isUpdate] : cases) {
    row->baseProduct->currentVersionDialogData.options = catalogue;
    row->isAppUpdate = isUpdate;
    const SingleProductSession session(row, ZV_INSTALL_WORKFLOW, request);
    EXPECT_EQ(session.importPreferences(), importsPreferences) << description;
  }
}

TEST_F(SingleProductSessionTest, AsksNothingAboutVersionsThatWereBoughtForGood) {
  row->baseProduct->customData["doNotAutoRemoveOlderPerpetualVersion"] = {"true"};
  ProductSessionData* older = panel.addRow("DRAW", "1.0");
  older->baseProduct->groups = {"XJ6"};
  EXPECT_TRUE(SingleProductSession(row, ZV_INSTALL_WORKFLOW).isConfirmationWanted);
  older->isInstalled = true;
  EXPECT_FALSE(SingleProductSession(row, ZV_INSTALL_WORKFLOW).isConfirmationWanted);
  const InstallRequest asked{.answeredQuestions = {InstallQuestion::UPDATE_OPTIONS}};
  EXPECT_TRUE(SingleProductSession(row, ZV_INSTALL_WORKFLOW, asked).isConfirmationWanted);
}

TEST_F(SingleProductSessionTest, AResetPreparesAnotherRun) {
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);
  session.assetContainers.push_back(std::make_unique<DownloadAssetContainer>());
  session.currentAssetIndex = 1;
  session.getCurrProgData()->percent = 5;
  session.getManifest()->setLocalFileName("old");
  session.setDLMState(ASSET_HANDLING_WORKFLOW, FILE_DOWNLOADING_STATE,
                      ProductSessionErrorState::RETRYABLE);
  session.zvState = ZV_INITIALIZE_SETUP;
  session.userAction = SessionUserAction::CANCEL;
  session.launchablePayload = {"launch", 1, "payload"};
  session.launchPath = session.resolvedLaunchPath = session.lastErrorMessageXml = "old";
  session.lastConflictingProcesses = "old";
  session.lastDownloadPercent = session.installPercent = session.autoNetworkRetryCount = 5;
  session.reloadInstallLocation = session.hasFatalError = true;
  session.uninstallData.addUninstallXmlToList("<Deployment/>");
  // These stay.
  session.olderVersions = {row};
  session.packageProgress["package"].installPercent = 5;
  session.request.presetOptions = {{DialogOption::IMPORT_PREFERENCES, true}};
  session.installAnalyticsPercent = 5;
  session.isErrorShown = true;

  session.resetSessionData();
  EXPECT_THAT(session.assetContainers, IsEmpty());
  EXPECT_EQ(session.currentAssetIndex, 0);
  EXPECT_EQ(session.getCurrProgData()->percent, 0);
  EXPECT_EQ(session.getManifest()->getLocalFileName(), "");
  EXPECT_EQ(session.dlmWorkflow, MANIFEST_HANDLING_WORKFLOW);
  EXPECT_EQ(session.dlmState, SHOW_PII_STATE);
  EXPECT_EQ(session.errorState, ProductSessionErrorState::NONE);
  EXPECT_EQ(session.zvState, ZV_DEFAULT_STATE);
  EXPECT_EQ(session.userAction, SessionUserAction::RUN);
  EXPECT_EQ(session.launchablePayload.launchPath + session.launchablePayload.payloadId, "");
  EXPECT_EQ(session.launchablePayload.is64Bit, 0);
  EXPECT_EQ(session.launchPath + session.resolvedLaunchPath + session.lastErrorMessageXml, "");
  EXPECT_EQ(session.lastConflictingProcesses, "NA");
  EXPECT_EQ(session.lastDownloadPercent + session.installPercent + session.autoNetworkRetryCount,
            0);
  EXPECT_FALSE(session.reloadInstallLocation || session.hasFatalError);
  EXPECT_EQ(session.uninstallData.getUninstallXMLCount(), 0);

  EXPECT_THAT(session.olderVersions, ElementsAre(row));
  EXPECT_EQ(session.packageProgress["package"].installPercent, 5);
  EXPECT_TRUE(session.importPreferences());
  EXPECT_EQ(session.installAnalyticsPercent, 5);
  EXPECT_TRUE(session.isErrorShown);
}

TEST_F(SingleProductSessionTest, ResetsTheNativeSessionThatItHas) {
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);
  session.resetDLMSession();
  EXPECT_THAT(panel.host.messages(), IsEmpty());
  session.getCurrSessionData()->setSessionId("S");
  session.resetDLMSession();
  ASSERT_THAT(panel.host.messageNames(), ElementsAre("PerformSessionJob"));
  EXPECT_FALSE(panel.host.messages().front().isAsync);
  EXPECT_EQ(test::markup(panel.host.messages().front().xmlData),
            "<dlmargs><SessionKey>S</SessionKey><operation>resetNativeSession</operation>"
            "</dlmargs>");
}

TEST_F(SingleProductSessionTest, KnowsItsInstaller) {
  const SingleProductSession session(panel.addRow("FILM", "1", DeploymentType::ZV_PACKAGE),
                                     ZV_INSTALL_WORKFLOW);
  EXPECT_EQ(session.getInstallerType(), DeploymentType::ZV_PACKAGE);
  session.row()->localizedProduct = nullptr;
  EXPECT_EQ(session.getInstallerType(), DeploymentType::UNKNOWN);
}

TEST_F(SingleProductSessionTest, AllowsOnlyWhatItForbade) {
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);
  session.forbidQuit();
  EXPECT_FALSE(panel.manager.isQuitEnabled);
  session.allowQuit();
  EXPECT_TRUE(panel.manager.isQuitEnabled);

  panel.container.mustDisableQuit(this);
  session.allowQuit();
  EXPECT_FALSE(panel.manager.isQuitEnabled) << "somebody else forbade it";
}

}  // namespace
}  // namespace velto::ProductsPanel
