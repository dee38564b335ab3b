#include "updates/UpdateDescriptions.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/JobDocument.h"
#include "global/ProductsAppConfiguration.h"
#include "global/UserSigninEventCommand.h"
#include "platform/Clock.h"
#include "platform/Locales.h"
#include "tests/support/Panel.h"
#include "tests/support/Profile.h"
#include "tests/support/TemporaryFolder.h"
#include "ui/RefreshProductsArrayListCommand.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
namespace Utils = QZMGlobalCommonUtils;

// The interface layer writes the file before it answers.
class UpdateDescriptionTest : public testing::Test {
 protected:
  UpdateDescriptionTest() {
    panel.manager.commandLine = {{"anonymousMode", "true"}};
    ProductsAppConfiguration::UPDATE_DESCRIPTION_SERVICE_URL = "https://s.test/description";
    panel.session.globalSessionData.generalSessionInfo = {"G", folder.path};
    panel.session.globalSessionData.ffcSessionInfo = {"F", "/F"};
    panel.host.answer("getQWSClientID", "client");
    panel.host.answer("PerformSessionJob", [this](const MessageObject& message) {
      JobReply job(message.xmlData);
      addresses.push_back(job.value("/dlmargs/serverFilePath"));
      requests.push_back({job.value("/dlmargs/SessionKey"), job.value("/dlmargs/operation"),
                          job.value("/dlmargs/noRetryRequired"), job.value("/dlmargs/skipHeadCall"),
                          job.value("/dlmargs/localFilePath"),
                          job.value("/dlmargs/headerData/x-api-key")});
      if (!response.empty()) folder.write(job.value("/dlmargs/localFileName"), response);
      return std::string();
    });
  }

  ProductSessionData* addUpdate(const std::string& sapCode, DeploymentType packageType) {
    ProductSessionData* row = panel.addRow(sapCode, "2.0", packageType);
    row->productMode = ProductMode::UPDATE;
    row->setCurrentProdViewMode(ProductViewMode::UPDATE);
    return row;
  }

  test::Panel panel;
  const test::LogCapture log;
  const test::TemporaryFolder folder;
  std::string response =
      "<UpdateDescriptionResponse><UpdateDescription>Fixes &amp; more</UpdateDescription>"
      "</UpdateDescriptionResponse>";
  std::vector<std::string> addresses;
  std::vector<std::vector<std::string>> requests;
};

TEST_F(UpdateDescriptionTest, AsksTheServiceInTheSystemsLanguage) {
  const auto german =
      platform::preferredLanguages.replaceWith([] { return std::vector<std::string>{"de-DE"}; });
  EXPECT_EQ(Utils::getUpdateDescriptionForProduct(panel.addRow("AAAA", "2.0")), "Fixes & more");
  EXPECT_THAT(addresses, ElementsAre("https://s.test/description?name=AAAA&version=2.0"
                                     "&platform=OSX10-64&language=de_DE"));
  EXPECT_THAT(requests, ElementsAre(ElementsAre("F", "downloadCompleteFileSync", "false", "true",
                                                folder.path, "client")));
}

TEST_F(UpdateDescriptionTest, HasNoDescriptionWithoutAReadableFile) {
  const ProductSessionData* row = panel.addRow("AAAA", "2.0");
  response = "";
  EXPECT_EQ(Utils::getUpdateDescriptionForProduct(row), "");
  EXPECT_TRUE(log.has(50, "Error in downloading Update descriptions!"));
  response = "no markup";
  EXPECT_EQ(Utils::getUpdateDescriptionForProduct(row), "");
  EXPECT_TRUE(log.has(40, "Invalid XML from Update Description service!"));
  response = "<UpdateDescriptionResponse/>";
  EXPECT_EQ(Utils::getUpdateDescriptionForProduct(row), "");
}

TEST_F(UpdateDescriptionTest, FetchesWhatUpdatesOfTheNewerTechnologyLack) {
  addUpdate("AAAA", DeploymentType::ZORB);
  ProductSessionData* standAlone = addUpdate("BBBB", DeploymentType::ZORB);
  standAlone->localizedProduct = nullptr;
  addUpdate("DDDD", DeploymentType::ZV_PACKAGE);
  panel.addRow("DDDD", "2.1", DeploymentType::ZV_PACKAGE)->baseProduct->baseVersion = "2.0";
  EXPECT_FALSE(Utils::downloadZVUpdateDescriptions());
  EXPECT_THAT(addresses, IsEmpty());

  ProductSessionData* row = addUpdate("CCCC", DeploymentType::ZV_PACKAGE);
  EXPECT_TRUE(Utils::downloadZVUpdateDescriptions());
  EXPECT_EQ(row->zvUpdateDescription, "Fixes & more");
  EXPECT_FALSE(Utils::downloadZVUpdateDescriptions());
  EXPECT_EQ(addresses.size(), 1u);

  // Each list asks for what is missing, and would wait for a service that has nothing.
  response = "";
  addUpdate("EEEE", DeploymentType::ZV_PACKAGE);
  EXPECT_TRUE(Utils::downloadZVUpdateDescriptions());
  EXPECT_FALSE(Utils::downloadZVUpdateDescriptions());
  EXPECT_EQ(addresses.size(), 2u);
}

TEST_F(UpdateDescriptionTest, AsksForThemAlsoWithoutAToken) {
  panel.manager.commandLine.clear();
  panel.data.currentUser.setProfileData(test::profile("1@user", ""));
  addUpdate("AAAA", DeploymentType::ZV_PACKAGE);
  EXPECT_TRUE(Utils::downloadZVUpdateDescriptions());
  EXPECT_EQ(addresses.size(), 1u);
}

// Else the run would stand still for each product.
TEST_F(UpdateDescriptionTest, WaitsOnceForAMissingProfile) {
  panel.manager.commandLine.clear();
  panel.session.currentGlobalState = GlobalSessionProxy::SHOW_ALL_PRODUCTS_INFO_STATE;
  UserSigninEventCommand profile;
  RefreshProductsArrayListCommand list;
  for (BaseCommand* command : std::initializer_list<BaseCommand*>{&profile, &list}) {
    command->registerCommands(FacadeWrapper::getInstance());
  }
  double waitedMs = 0;
  const auto clock = platform::sleepMs.replaceWith([&](double ms) { waitedMs += ms; });
  const auto showList = [] {
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  };
  showList();
  EXPECT_THAT(panel.host.messageNames(), Not(Contains("GetUserProfileXml"))) << "what for?";
  std::vector<const ProductSessionData*> rows;
  for (const char* code : {"AAAA", "BBBB", "CCCC"}) {
    rows.push_back(addUpdate(code, DeploymentType::ZV_PACKAGE));
  }
  const std::string description = std::exchange(response, "");  // without a token

  Utils::downloadZVUpdateDescriptions();
  showList();
  showList();
  EXPECT_EQ(waitedMs, 25'000);
  panel.host.answer("GetUserProfileXml", test::profile("1@user", "token"));
  response = description;
  showList();
  for (const ProductSessionData* row : rows) EXPECT_EQ(row->zvUpdateDescription, "Fixes & more");
  EXPECT_EQ(waitedMs, 25'000);
}

}  // namespace
}  // namespace velto::ProductsPanel
