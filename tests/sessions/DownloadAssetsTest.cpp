#include "sessions/DownloadAssets.h"

#include <gtest/gtest.h>

#include <string>

#include "tests/support/LocalConfiguration.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/PanelState.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;

class DownloadAssetsTest : public testing::Test {
 protected:
  DownloadAssetsTest() {
    session.setSessionId("S");
    session.setTempLocation("/tmp/dl");
    session.setProductSessionDataForSession(row);
    row->localizedProduct->downloadBaseURL = "https://server/base";
  }

  test::PanelState panel;
  ProductSessionData* row = panel.addRow("DRAW", "1");
  DLMSessionData session;
  DownloadAssetContainer container;
};

TEST_F(DownloadAssetsTest, ReadsAnAssetWithAllItsFiles) {
  ASSERT_TRUE(container.initFromManifestXml(
      "<asset><validation_data_rel_url>/v/a.sig</validation_data_rel_url>"
      "<validation_data>https://other/b.sig</validation_data>"
      "<proxy_data>https://other/p.xml?q=1</proxy_data><asset_rel_path>/a/app.1.2.zip"
      "</asset_rel_path><asset_path>https://other/b.zip</asset_path><asset_type>zip</asset_type>"
      "</asset>",
      &session));
  const DownloadableFile* validation = container.getValidationFile();
  EXPECT_EQ(validation->getServerFilePath(), "https://server/base/v/a.sig");
  EXPECT_EQ(validation->localPath(), "/tmp/dl/a.sig");
  const DownloadableFile* proxy = container.getProxyFile();
  ASSERT_NE(proxy, nullptr);
  EXPECT_EQ(proxy->getServerFilePath(), "https://other/p.xml?q=1");
  EXPECT_EQ(proxy->localPath(), "/tmp/dl/p.xml?q=1");
  const BaseDownloadAssetFile* asset = container.getAssetFile();
  EXPECT_EQ(asset->getServerFilePath(), "https://server/base/a/app.1.2.zip");
  EXPECT_EQ(asset->localPath(), "/tmp/dl/app.1.2.zip");
  EXPECT_EQ(asset->extractedMediaLocation, "/tmp/dl/app.1.2");
  EXPECT_EQ(asset->getCurrSessionDataForFile(), &session);
}

TEST_F(DownloadAssetsTest, FindsTheAssetsAddress) {
  const struct {
    const char* elements;
    const char* address;
    const char* media;
  } cases[] = {
      {"<asset_rel_path/><asset_path>https://other/b.dmg</asset_path>", "https://other/b.dmg",
       "/tmp/dl/b"},
      {"<asset_path>/b</asset_path>", "https://server/base/b", "/tmp/dl/b"},
      {"<asset_path>b.dmg</asset_path>", "b.dmg", "/tmp/dl/"},
      {"", "", "/tmp/dl/"},
  };
  for (const auto& [elements, address, media] : cases) {
    const std::string xml = std::string("<asset><asset_type>dmg</asset_type>") + elements;
    ASSERT_TRUE(container.initFromManifestXml(xml + "</asset>", &session));
    EXPECT_EQ(container.getAssetFile()->getServerFilePath(), address);
    EXPECT_EQ(container.getAssetFile()->extractedMediaLocation, media);
    EXPECT_EQ(container.getProxyFile(), nullptr);
    EXPECT_EQ(container.getValidationFile()->getServerFilePath(), "");
  }
}

TEST_F(DownloadAssetsTest, TheLocalConfigurationMayNameAnotherServer) {
  panel.data.localConfig =
      std::make_unique<PrefsManagerWrapper>(test::redirection("https://maker", "https://mirror"));
  ASSERT_TRUE(container.initFromManifestXml(
      "<asset><asset_path>https://maker/a.zip</asset_path><asset_type>zip</asset_type></asset>",
      &session));
  EXPECT_EQ(container.getAssetFile()->getServerFilePath(), "https://mirror/a.zip");
}

TEST_F(DownloadAssetsTest, LeavesARelativeAddressWithoutAServerAsItIs) {
  const std::string xml =
      "<asset><asset_path>/a/b.zip</asset_path><asset_type>zip</asset_type></asset>";
  row->localizedProduct = nullptr;
  ASSERT_TRUE(container.initFromManifestXml(xml, &session));
  EXPECT_EQ(container.getAssetFile()->getServerFilePath(), "/a/b.zip");

  const test::LogCapture log;
  session.setProductSessionDataForSession(nullptr);
  ASSERT_TRUE(container.initFromManifestXml(xml, &session));
  EXPECT_EQ(container.getAssetFile()->getServerFilePath(), "/a/b.zip");
  EXPECT_TRUE(log.has(50, "Received NULL in inCurrSessData"));
}

TEST_F(DownloadAssetsTest, KnowsTheTypesOfAssets) {
  const struct {
    const char* type;
    const char* action;  // null for an asset that nothing can open
  } cases[] = {
      {"zip", "7zextraction"}, {"7Z", "7zextraction"},  {"7z", "7zextraction"},
      {"EXE", "7zextraction"}, {"exe", "7zextraction"}, {"DMG", "dmgMount"},
      {"dmg", "dmgMount"},     {"ZIP", nullptr},        {"Dmg", nullptr},
      {"", nullptr},
  };
  for (const auto& [type, action] : cases) {
    const std::string xml = std::string("<asset><asset_type>") + type + "</asset_type></asset>";
    EXPECT_EQ(container.initFromManifestXml(xml, &session), action != nullptr) << type;
    EXPECT_NE(container.getValidationFile(), nullptr) << type;
    ASSERT_EQ(container.getAssetFile() != nullptr, action != nullptr) << type;
    if (action == nullptr) continue;
    std::string request;
    EXPECT_TRUE(container.getAssetFile()->getExtractionOperationQZMNativeArgumentXml(request));
    EXPECT_NE(request.find(action), std::string::npos) << type;
  }
  const test::LogCapture log;
  EXPECT_FALSE(container.initFromManifestXml("no markup", &session));
  EXPECT_TRUE(log.has(30, "failed in init of xmlParser in initFromManifest Xml"));
}

TEST_F(DownloadAssetsTest, AddsTheArgumentsOfEachRequest) {
  using Request = void (*)(const BaseDownloadAssetFile&, std::string&);
  const Request extraction = [](const auto& file, std::string& document) {
    EXPECT_TRUE(file.getExtractionOperationQZMNativeArgumentXml(document));
  };
  const Request launch = [](const auto& file, std::string& document) {
    EXPECT_TRUE(file.getPostDownloadActionQZMNativeArgumentXml(document));
  };
  const Request mediaInformation = [](const auto& file, std::string& document) {
    file.getFetchMediaInformationQZMNativeArgumentXml(document);
  };
  const Request abort = [](const auto& file, std::string& document) {
    file.getCancelInstallationQZMNativeArgumentXml(document);
  };
  const std::string launchArguments =
      "<operation>performPostDownloadAction</operation>"
      "<actionType>launchDeploymentWorkflow</actionType><mediaPath>/m</mediaPath>";

  Download7zAssetFile archive(&session);
  DownloadDmgAssetFile image(&session);
  for (BaseDownloadAssetFile* file : {static_cast<BaseDownloadAssetFile*>(&archive),
                                      static_cast<BaseDownloadAssetFile*>(&image)}) {
    file->setLocalFolderPath("/tmp/dl");
    file->setLocalFileName("a");
    file->extractedMediaLocation = "/m";
  }
  const struct {
    const BaseDownloadAssetFile& file;
    Request request;
    std::string arguments;
  } cases[] = {
      {archive, extraction,
       "<operation>performPostDownloadAction</operation><actionType>7zextraction</actionType>"
       "<outputPath>/m</outputPath><filePath>/tmp/dl/a</filePath>"},
      {image, extraction,
       "<operation>performPostDownloadAction</operation><actionType>dmgMount</actionType>"
       "<filePath>/tmp/dl/a</filePath><outputPath>/m</outputPath>"},
      {archive, launch, launchArguments},
      {image, launch, launchArguments},
      {image, mediaInformation,
       "<operation>fetchMediaInformation</operation><mediaPath>/m</mediaPath>"},
      {image, abort, "<operation>abortCurrentInstallation</operation>"},
  };
  for (const auto& [file, request, arguments] : cases) {
    const std::string expected = "<SessionKey>S</SessionKey>" + arguments + "</dlmargs>";
    for (const char* text : {"", "no markup"}) {
      std::string document = text;
      request(file, document);
      EXPECT_EQ(markup(document), "<dlmargs>" + expected);
    }
    std::string document = "<dlmargs><first/></dlmargs>";
    request(file, document);
    EXPECT_EQ(markup(document), "<dlmargs><first/>" + expected);
  }
}

TEST_F(DownloadAssetsTest, TakesPathsFromTheInterfaceLayersAnswers) {
  const test::LogCapture log;
  Download7zAssetFile file(&session);
  file.extractedMediaLocation = "/old";
  for (const char* text : {"", "no markup", "<output/>"}) {
    file.processExtractionCompleteNotificationData(text);
    file.parseFetchMediaOutput(text);
  }
  EXPECT_EQ(file.extractedMediaLocation, "/old");
  EXPECT_EQ(file.mediaPayloadPath, "");
  EXPECT_TRUE(log.has(40, "Failed to init logger for extractedPath"));
  EXPECT_TRUE(log.has(40, "Failed to init xml in parserFetchMedia no markup"));

  file.processExtractionCompleteNotificationData(
      "<output><a><extractedPath>/new</extractedPath></a></output>");
  file.parseFetchMediaOutput("<output><mediaPayloadPath>/payloads</mediaPayloadPath></output>");
  EXPECT_EQ(file.extractedMediaLocation, "/new");
  EXPECT_EQ(file.mediaPayloadPath, "/payloads");
}

}  // namespace
}  // namespace velto::ProductsPanel
