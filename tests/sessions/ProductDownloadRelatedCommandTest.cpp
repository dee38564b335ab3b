#include "sessions/ProductDownloadRelatedCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdint>
#include <string>
#include <vector>

#include "clients/JobDocument.h"
#include "sessions/DownloadAssets.h"
#include "tests/sessions/DownloadMachine.h"
#include "tests/support/Markup.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kProgress[] = "DLM_PROGRESS_NOTIFICATION";
constexpr char kComplete[] = "<isComplete>true</isComplete>";

class ProductDownloadRelatedCommandTest : public testing::Test {
 protected:
  ProductDownloadRelatedCommandTest() {
    for (const char* name :
         {"VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW", "PREPARE_DOWNLOAD_WORKFLOW",
          "START_DOWNLOAD_WORKFLOW", "RESUME_BUTTON_NOTIFICATION", kProgress, "CLEAN_ASSET_FILE"}) {
      test::answer(name, command);
    }
  }

  // Passes the result on, and answers what that led to.
  std::vector<std::string> report(const std::string& elements) {
    panel.usageEvents.clear();
    const test::SentNotifications sent;
    test::send(kProgress, test::resultFor(session, elements).c_str());
    return sent.followers();
  }
  std::vector<std::string> reportBytes(std::int64_t bytes) {
    return report("<bytesDownloaded>" + std::to_string(bytes) + "</bytesDownloaded>");
  }
  std::vector<std::string> usageEvents() const {
    std::vector<std::string> names;
    for (const ETSInfoVO& event : panel.usageEvents) names.push_back(event.eventName);
    return names;
  }
  // What the row shows, -1 for no percentage.
  int shownPercent() const {
    const auto* view = dynamic_cast<const ProdProgressMode*>(session->row()->currentView.get());
    return view == nullptr ? -1 : view->percent;
  }

  test::DownloadDriver panel;
  ProductDownloadRelatedCommand command;
  SingleProductSession* session = panel.open("1");
};

TEST_F(ProductDownloadRelatedCommandTest, AnInstallBeginsWithTheWarnings) {
  std::vector<const void*> warned;
  test::Command warnings(
      [&](const auto& notification) { warned.push_back(notification.getBody()); });
  test::answer("HANDLE_PRE_INSTALL_WARNING", warnings);
  notify(notifications::ProductDownloadRelatedCommand::VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
         session);
  EXPECT_THAT(warned, ElementsAre(session));

  const test::LogCapture log;
  test::send(
      notifications::ProductDownloadRelatedCommand::VALIDATE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND
          .name);
  EXPECT_TRUE(log.has(40, "Invalid product session for downloading"));
  EXPECT_THAT(warned, ElementsAre(session));
}

TEST_F(ProductDownloadRelatedCommandTest, AsksForEachStepOfADownload) {
  DownloadableFile* file = session->getManifest();
  const struct {
    const char* step;
    const char* operation;
  } cases[] = {
      {"PREPARE_DOWNLOAD_WORKFLOW", "prepareNewDownload"},
      {"START_DOWNLOAD_WORKFLOW", "startDownload"},
      {"RESUME_BUTTON_NOTIFICATION", "resumeCurrentDownload"},
  };
  for (const auto& [step, operation] : cases) {
    test::send(step, file);
    const MessageObject message = panel.host.messages().back();
    EXPECT_EQ(message.message, "PerformSessionJob");
    EXPECT_TRUE(message.isAsync);
    JobReply job(message.xmlData);
    EXPECT_EQ(job.value("/dlmargs/operation"), operation);
    EXPECT_EQ(job.value("/dlmargs/SessionKey"), session->sessionId());
  }
}

TEST_F(ProductDownloadRelatedCommandTest, TheDownloadFillsTheFirstPartOfTheBar) {
  constexpr std::int64_t kGiB = std::int64_t{1} << 30;
  const struct {
    std::int64_t bytes;
    std::int64_t total;
    bool isUpdate;
    int shown;
    int reported;
  } cases[] = {
      {500, 1000, false, 21, 50},
      {990, 1000, false, 41, 98},
      {1000, 1000, false, 42, 100},
      {1000, 1000, true, 35, 100},
      // More than was announced.
      {1010, 1000, false, 41, 98},
      {1010, 1000, true, 34, 98},
      {3 * kGiB, 4 * kGiB, false, 31, 74},
  };
  for (const auto& [bytes, total, isUpdate, shown, reported] : cases) {
    SCOPED_TRACE(std::to_string(bytes) + (isUpdate ? " of an update" : ""));
    session->row()->setCurrentProdViewMode(ProductViewMode::INSTALL);
    session->row()->isAppUpdate = isUpdate;
    session->lastDownloadPercent = 30;
    session->getCurrProgData()->totalBytes = total;
    reportBytes(bytes);
    EXPECT_EQ(shownPercent(), shown);
    EXPECT_EQ(session->lastDownloadPercent, reported);
    EXPECT_EQ(usageEvents().size(), reported < 75 ? 1u : 2u);
  }
}

TEST_F(ProductDownloadRelatedCommandTest, ShowsNothingOfOtherFilesAndStates) {
  using enum ProductSessionErrorState;
  const struct {
    const char* description;
    ProductSessionWorkflow workflow;
    ProductSessionState state;
    ProductSessionErrorState errorState;
    std::int64_t bytes;
  } cases[] = {
      {"manifest", MANIFEST_HANDLING_WORKFLOW, FILE_DOWNLOADING_STATE, NONE, 500},
      {"not begun", ASSET_HANDLING_WORKFLOW, START_DOWNLOAD_STATE, NONE, 500},
      {"in an error", ASSET_HANDLING_WORKFLOW, FILE_DOWNLOADING_STATE, RETRYABLE, 500},
      {"no bytes", ASSET_HANDLING_WORKFLOW, FILE_DOWNLOADING_STATE, NONE, 0},
  };
  session->getCurrProgData()->totalBytes = 1000;
  for (const auto& [description, workflow, state, errorState, bytes] : cases) {
    session->setDLMState(workflow, state, errorState);
    EXPECT_THAT(reportBytes(bytes), IsEmpty()) << description;
    EXPECT_EQ(shownPercent(), -1) << description;
  }
}

TEST_F(ProductDownloadRelatedCommandTest, TheEndOfADownloadMovesItsMachine) {
  constexpr char kEnd[] = "productDownloadCompleteSignal";
  EXPECT_THAT(report("<isComplete>yes</isComplete>"), IsEmpty());
  session->lastDownloadPercent = 40;
  EXPECT_EQ(report(kComplete).back(), kEnd);
  EXPECT_THAT(usageEvents(), ElementsAre("VORQ_DL_50_PERCENT", "VORQ_DL_75_PERCENT"));

  session->setDLMState(MANIFEST_HANDLING_WORKFLOW, FILE_DOWNLOADING_STATE, {});
  EXPECT_THAT(report(kComplete), ElementsAre(kEnd));
  session = test::openSession(panel, "2", DeploymentType::ZV_PACKAGE);
  EXPECT_THAT(report(kComplete), ElementsAre("EXECUTE_ZV_PRODUCT_STATE_MACHINE"));
}

TEST_F(ProductDownloadRelatedCommandTest, AnErrorGoesWhenTheDownloadDoes) {
  using enum ProductSessionErrorState;
  constexpr char kRunning[] = "<bytesDownloaded>400</bytesDownloaded>";
  const struct {
    const char* description;
    ProductSessionErrorState error;
    const char* result;
    bool isOver;
  } cases[] = {
      {"tried again by the panel", WAITING, kRunning, true},
      {"lost while it was prepared", NONE, kRunning, true},
      {"waits for the user, and the report was on its way", RETRYABLE, kRunning, false},
      {"is there all the same", RETRYABLE, kComplete, true},
  };
  session->getCurrProgData()->totalBytes = 1000;
  for (const auto& [description, error, result, isOver] : cases) {
    SCOPED_TRACE(description);
    session->errorState = error;
    session->autoNetworkRetryCount = 3;
    session->isErrorShown = true;
    session->row()->setCurrentProdViewMode(ProductViewMode::ERROR);
    report(result);
    EXPECT_EQ(session->errorState, isOver ? NONE : error);
    EXPECT_EQ(session->autoNetworkRetryCount, isOver ? 0 : 3);
    EXPECT_EQ(session->isErrorShown, !isOver);
    EXPECT_EQ(session->row()->isErrorShown(), !isOver);
  }
}

TEST_F(ProductDownloadRelatedCommandTest, DropsResultsThatNobodyWaitsFor) {
  session->setDLMState(CLOSING_QZM_SESSION_STATE);
  EXPECT_THAT(report(kComplete), IsEmpty());
  session->setDLMState(FILE_DOWNLOADING_STATE);
  session->rowClaim.giveBack();
  EXPECT_THAT(report(kComplete), IsEmpty());

  const test::SentNotifications sent;
  test::send(kProgress, "no document");
  test::send(kProgress, "<output><SessionKey>gone</SessionKey></output>");
  EXPECT_TRUE(sent.log.has(50, "download progress xml is malformed"));
  EXPECT_TRUE(sent.log.has(50, "could not fetch SingleProductSession for sessionId:gone"));
  EXPECT_THAT(sent.names(), ElementsAre(kProgress, kProgress));
}

TEST_F(ProductDownloadRelatedCommandTest, DeletesWhatWasExtracted) {
  const test::LogCapture log;
  DownloadAssetContainer* asset = session->getCurrentAsset();
  asset->getAssetFile()->setLocalFolderPath("/session");
  notify(notifications::ProductDownloadRelatedCommand::CLEAN_ASSET_FILE_COMMAND, asset);
  ASSERT_THAT(panel.host.messageNames(), ElementsAre("deletePlatformFile"));
  EXPECT_EQ(test::markup(panel.host.lastDocument()),
            "<dlmargs><filePath>/session/a.zip</filePath></dlmargs>");
  EXPECT_FALSE(log.has(50, "Error receieved from IL"));
  panel.host.answer("deletePlatformFile", "<output><result>failed</result></output>");
  notify(notifications::ProductDownloadRelatedCommand::CLEAN_ASSET_FILE_COMMAND, asset);
  EXPECT_TRUE(log.has(50, "Error receieved from IL"));

  const DownloadAssetContainer withoutFile;
  notify(notifications::ProductDownloadRelatedCommand::CLEAN_ASSET_FILE_COMMAND, &withoutFile);
  test::send("CLEAN_ASSET_FILE");
  EXPECT_TRUE(log.has(50, "NULL recieved in clean assetFile"));
  EXPECT_EQ(panel.host.messages().size(), 2u);
}

}  // namespace
}  // namespace velto::ProductsPanel
