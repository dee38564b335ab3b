#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/JobDocument.h"
#include "core/base/Notify.h"
#include "global/ProductsAppConfiguration.h"
#include "global/QZMGlobalCommonUtils.h"
#include "platform/Locales.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Features.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/TemporaryFolder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using Utils = QZMGlobalCommonUtils;

class QZMGlobalCommonUtilsZVTest : public testing::Test {
 protected:
  test::Panel panel;
  const test::LogCapture log;
};

TEST_F(QZMGlobalCommonUtilsZVTest, ReadsTheSwitchesOfTheService) {
  EXPECT_FALSE(Utils::isUpdateAllBannerFeatureEnabled());
  EXPECT_FALSE(Utils::isCurrVersionUpdateWorkflowEnabled());
  test::setFeatures(panel.data, {{"dxv.v1.zvApps.AAAA", "OFF"},
                                 {"dxv.v1.zvApps.BBBB", "ON"},
                                 {"dxv.v1.apps.showUpdateAllBanner", "ON"},
                                 {"dxv.v1.apps.QZ2015UpdateWorkflow", "ON"}});
  EXPECT_TRUE(Utils::isUpdateAllBannerFeatureEnabled());
  EXPECT_TRUE(Utils::isCurrVersionUpdateWorkflowEnabled());
  EXPECT_TRUE(Utils::isZVFeatureDisabled("AAAA"));
  EXPECT_FALSE(Utils::isZVFeatureDisabled("BBBB"));
  EXPECT_FALSE(Utils::isZVFeatureDisabled("CCCC"));
  Utils::disableZVFeature("BBBB");
  EXPECT_TRUE(Utils::isZVFeatureDisabled("BBBB"));
}

TEST(QZMGlobalCommonUtilsZV, LoadsEachComponentThatAProductNeeds) {
  const struct {
    std::vector<std::string> components;
    const char* missing;
  } cases[] = {
      {{}, nullptr},
      {{",,"}, nullptr},
      {{"libm.so.6,,libc.so.6"}, nullptr},
      {{"libm.so.6,/missing.so,/other.so"}, "/missing.so"},
  };
  for (const auto& [components, missing] : cases) {
    const test::LogCapture log;
    BaseProduct product;
    product.displayName = "Alpha";
    if (!components.empty()) product.customData["CheckForOSComponents"] = components;
    const ProductSessionData row(&product);
    EXPECT_EQ(Utils::checkForOSComponents(&row), missing == nullptr);
    if (missing == nullptr) continue;
    EXPECT_TRUE(log.has(50, "Required component '" + std::string(missing) +
                                "' for installing Alpha is unavailable!"));
  }
}

// The interface layer writes the file before it answers.
class UpdateDescriptionTest : public QZMGlobalCommonUtilsZVTest {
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

  ProductSessionData* addUpdate(const std::string& sapCode, int packageType) {
    ProductSessionData* row = panel.addRow(sapCode, "2.0", packageType);
    row->productMode = ProductMode::UPDATE;
    row->setCurrentProdViewMode(ProductViewMode::UPDATE);
    return row;
  }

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
}

class FallbackTest : public QZMGlobalCommonUtilsZVTest {
 protected:
  FallbackTest() {
    FacadeWrapper::getInstance()->registerCommand("PERFORM_POST_INSTALL_ACTIONS", &actions);
  }

  void addProduct(const std::string& sapCode) {
    older = panel.addRow(sapCode, "1.0");
    patch = panel.addRow(sapCode, "1.2", DeploymentType::ZV_PACKAGE);
    patch->baseProduct->baseVersion = "1.0";
  }

  ProductSessionData* older = nullptr;
  ProductSessionData* patch = nullptr;
  std::vector<const void*> bodies;
  test::Command actions{
      [this](const auto& notification) { bodies.push_back(notification.getBody()); }};
};

TEST_F(FallbackTest, TakesTheOlderBuildOfTheBaseVersion) {
  addProduct("AAAA");
  patch->requestSource = "L";
  ProductSessionData* row = patch;
  EXPECT_TRUE(Utils::fallbacktoNonZVGMBuild(&row));
  EXPECT_EQ(row, older);
  EXPECT_EQ(older->requestSource, "L");

  // Listed as an earlier version, it may be installed again.
  older->isInstalledInSession = true;
  older->isOfferedAsPreviousVersion = true;
  row = patch;
  EXPECT_TRUE(Utils::fallbacktoNonZVGMBuild(&row));
  EXPECT_THAT(bodies, IsEmpty());
}

TEST_F(FallbackTest, StaysWithTheRowWhenTheOlderBuildCannotBeInstalled) {
  const struct {
    const char* sapCode;
    std::function<void()> spoil;
  } cases[] = {
      {"UNLISTED", [&] { patch->baseProduct->baseVersion = "0.9"; }},
      {"NOT_APPLICABLE", [&] { older->productMode = ProductMode::NOT_APPLICABLE; }},
      {"BUSY", [&] { older->isWorkflowActive = true; }},
      {"INSTALLED", [&] { older->isInstalledInSession = true; }},
      {"NO_LANGUAGE_SET", [&] { older->localizedProduct = nullptr; }},
      {"NO_PREFERENCES", [&] { older->sessionPreferences.reset(); }},
      {"CLOSING", [&] { panel.productSessions.isQuittingAll = true; }},
  };
  for (const auto& [sapCode, spoil] : cases) {
    addProduct(sapCode);
    spoil();
    ProductSessionData* row = patch;
    EXPECT_FALSE(Utils::fallbacktoNonZVGMBuild(&row)) << sapCode;
    EXPECT_EQ(row, patch) << sapCode;
  }
  EXPECT_THAT(bodies, IsEmpty());
}

TEST_F(FallbackTest, RunsTheActionsThatWaitForAnInstallWhichIsDone) {
  addProduct("AAAA");
  older->isInstalledInSession = true;
  older->requestSource = "A";
  ProductSessionData* row = patch;
  EXPECT_FALSE(Utils::fallbacktoNonZVGMBuild(&row));
  EXPECT_THAT(bodies, ElementsAre(older));
}

TEST_F(QZMGlobalCommonUtilsZVTest, RemovesTheVersionsThatAnInstallReplaces) {
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  panel.host.answer("getMediaSignatureOfInstalledPayload", [](const MessageObject& message) {
    if (test::asksAbout(message, "{3}")) return "<output/>";
    return "<output><mediaSignature>{S}</mediaSignature></output>";
  });
  ProductSessionData* row = panel.addRow("AAAA", "9.0");
  for (const std::string version : {"1", "2", "3"}) {
    panel.addRow("AAAA", version)->localizedProduct->productCode = "{" + version + "}";
    row->uninstallSet.insert({{"AAAA", version}, false});
  }
  row->uninstallSet.insert({{"AAAA", "4"}, false});

  bool found = true;
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);
  Utils::addPrevVersionForUninstallation(&session, found);
  EXPECT_FALSE(found) << "none has an update";
  std::map<std::string, std::vector<std::string>> codes;
  for (const auto& [signature, payloads] : session.uninstallData.payloadsByMediaSignature) {
    for (const UninstallPayloadInfo& payload : payloads) {
      EXPECT_EQ(payload.payloadType, 2);
      codes[signature].push_back(payload.payloadCode);
    }
  }
  EXPECT_THAT(codes,
              ElementsAre(Pair("{3}", ElementsAre("{3}")), Pair("{S}", ElementsAre("{1}", "{2}"))));
  EXPECT_TRUE(log.has(40, "No prod session available for SAP: AAAA and Version: 4"));
}

TEST_F(QZMGlobalCommonUtilsZVTest, EndsAFailedUpdateOfAVersionThatIsReplaced) {
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  ProductSessionData* row = panel.addRow("AAAA", "2.0");
  row->uninstallSet.insert({{"AAAA", "1.0"}, false});
  ProductSessionData* older = panel.addRow("AAAA", "1.0");
  older->localizedProduct->productCode = "{1}";
  older->productMode = ProductMode::UPDATE;
  older->isWorkflowActive = true;
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);

  bool found = false;
  older->setCurrentProdViewMode(ProductViewMode::PROGRESS);
  Utils::addPrevVersionForUninstallation(&session, found);
  EXPECT_TRUE(found);
  EXPECT_TRUE(older->isWorkflowActive);
  older->setCurrentProdViewMode(ProductViewMode::ERROR);
  Utils::addPrevVersionForUninstallation(&session, found);
  EXPECT_FALSE(older->isWorkflowActive);
}

}  // namespace
}  // namespace velto::ProductsPanel
