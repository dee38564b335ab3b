#include "sessions/ProductExtractionRelatedCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "sessions/DownloadAssets.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ProductExtractionRelatedCommandTest : public testing::Test {
 protected:
  ProductExtractionRelatedCommandTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("ASSET_FILE_EXTRACT_START_NOTIFICATION", &command);
    facade->registerCommand("EXTRACTION_PROGRESS_NOTIFICATION", &command);
    facade->registerCommand("ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION", &receiver);
    session.setSessionId("S");
  }

  const test::Panel panel;
  ProductExtractionRelatedCommand command;
  DLMSessionData session;
  std::vector<std::string> completed;
  test::Command receiver{[this](const auto& notification) {
    completed.emplace_back(test::bodyAs<const char>(notification));
  }};
};

TEST_F(ProductExtractionRelatedCommandTest, HasTheAssetExtracted) {
  Download7zAssetFile asset(&session);
  asset.setLocalFolderPath("/session");
  asset.setLocalFileName("a.zip");
  asset.extractedMediaLocation = "/session/a";
  // The session expects the body of the asset's own class.
  notify(
      notifications::ProductExtractionRelatedCommand::ASSET_FILE_EXTRACT_START_NOTIFICATION_COMMAND,
      static_cast<BaseDownloadAssetFile*>(&asset));
  ASSERT_THAT(panel.host.messageNames(), ElementsAre("PerformSessionJob"));
  EXPECT_TRUE(panel.host.messages().front().isAsync);
  EXPECT_EQ(test::markup(panel.host.lastDocument()),
            "<dlmargs><SessionKey>S</SessionKey><operation>performPostDownloadAction</operation>"
            "<actionType>7zextraction</actionType><outputPath>/session/a</outputPath>"
            "<filePath>/session/a.zip</filePath></dlmargs>");
  EXPECT_THAT(completed, IsEmpty());
}

TEST_F(ProductExtractionRelatedCommandTest, WhatNeedsNoExtractionIsComplete) {
  struct : BaseDownloadAssetFile {
    using BaseDownloadAssetFile::BaseDownloadAssetFile;
    bool getExtractionOperationQZMNativeArgumentXml(std::string&) const override { return false; }
  } asset(&session);
  notify(
      notifications::ProductExtractionRelatedCommand::ASSET_FILE_EXTRACT_START_NOTIFICATION_COMMAND,
      static_cast<BaseDownloadAssetFile*>(&asset));
  EXPECT_THAT(completed, ElementsAre("S"));
  EXPECT_THAT(panel.host.messages(), IsEmpty());
}

TEST_F(ProductExtractionRelatedCommandTest, PassesOnOnlyTheEnd) {
  const std::string end =
      "<output><SessionKey>S</SessionKey><isComplete>true</isComplete>"
      "<extractedPath>/session/b</extractedPath></output>";
  for (const std::string& result :
       {std::string("<output><SessionKey>S</SessionKey></output>"),
        std::string("<output><isComplete>TRUE</isComplete></output>"), end}) {
    notify(notifications::ProductExtractionRelatedCommand::EXTRACTION_PROGRESS_NOTIFICATION_COMMAND,
           result.c_str());
  }
  EXPECT_THAT(completed, ElementsAre(end));

  const test::LogCapture log;
  notify(notifications::ProductExtractionRelatedCommand::EXTRACTION_PROGRESS_NOTIFICATION_COMMAND,
         "no document");
  EXPECT_TRUE(log.has(50, "FAILED to init XMLParser with progressData:no document"));
  EXPECT_THAT(completed, ElementsAre(end));
}

}  // namespace
}  // namespace velto::ProductsPanel
