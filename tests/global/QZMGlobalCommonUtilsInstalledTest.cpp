#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "global/QZMGlobalCommonUtils.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Updates.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using Utils = QZMGlobalCommonUtils;

class QZMGlobalCommonUtilsInstalledTest : public testing::Test {
 protected:
  test::Panel panel;
};

TEST_F(QZMGlobalCommonUtilsInstalledTest, AsksTheInterfaceLayer) {
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  EXPECT_TRUE(Utils::isProdInstalledInLang("{A}", "de_DE"));
  EXPECT_EQ(panel.host.lastDocument(),
            "<dlmargs><veltoCode>{A}</veltoCode><langCode>de_DE</langCode></dlmargs>");

  EXPECT_FALSE(Utils::isProdInstalled("{A}"));
  panel.host.answer("getIfProdInstalled", test::kInstalled);
  EXPECT_TRUE(Utils::isProdInstalled("{A}"));
  EXPECT_FALSE(Utils::isProdPartiallyInstalled("{A}"));
  panel.host.answer("getIfProdPartiallyInstalled", test::kInstalled);
  EXPECT_TRUE(Utils::isProdPartiallyInstalled("{A}"));
  panel.host.answer("getProductInstalledDirectoryForProduct",
                    "<result><installDir>/D</installDir></result>");
  EXPECT_EQ(Utils::getProductInstalledDirectory("{A}"), "/D");
}

TEST_F(QZMGlobalCommonUtilsInstalledTest, FindsAProductOfAnotherInstaller) {
  std::map<std::string, std::string> values;
  panel.host.answer("getIfNonZorbProdInstalled",
                    "<result><installed>true</installed><installDir>/D</installDir>"
                    "<installLocation>/D/A.app</installLocation></result>");
  EXPECT_TRUE(Utils::isNonZorbProdInstalled("P", "b.id", "1.0", "app"));
  EXPECT_EQ(Utils::getNonZorbProductInstalledDirectory("P", "b.id", "1.0", "app", &values), "/D");
  EXPECT_THAT(values, Contains(Pair("installLocation", "/D/A.app")));
  for (const MessageObject& message : panel.host.messages()) {
    EXPECT_EQ(markup(message.xmlData),
              "<dlmargs><msiProductCode>P</msiProductCode><bundleID>b.id</bundleID>"
              "<bundleVersion>1.0</bundleVersion><bundleExt>app</bundleExt></dlmargs>");
  }

  for (const char* reply :
       {"<result><installed>false</installed><installDir>/D</installDir></result>", ""}) {
    panel.host.answer("getIfNonZorbProdInstalled", reply);
    EXPECT_FALSE(Utils::isNonZorbProdInstalled("P", "", "", "")) << reply;
    EXPECT_EQ(Utils::getNonZorbProductInstalledDirectory("P", "", "", ""), "") << reply;
  }
}

TEST_F(QZMGlobalCommonUtilsInstalledTest, AsksForPatchesOfTheOlderInstallersOnly) {
  panel.host.answer("isPatchApplied", "<result><patchApplied>true</patchApplied></result>");
  LocalizedProduct languageSet("", nullptr);
  languageSet.productCode = "{A}";
  languageSet.packageType = DeploymentType::ZV_PACKAGE;
  EXPECT_FALSE(Utils::isPatchApplied(&languageSet));
  EXPECT_THAT(panel.host.messages(), IsEmpty());
  languageSet.packageType = DeploymentType::ZORB;
  EXPECT_TRUE(Utils::isPatchApplied(&languageSet));
  EXPECT_EQ(panel.host.lastDocument(), "<dlmargs><driverVeltoCode>{A}</driverVeltoCode></dlmargs>");
}

TEST_F(QZMGlobalCommonUtilsInstalledTest, ReadsTheSessionKeyOfAResult) {
  const struct {
    const char* result;
    const char* key;
    bool isLogged;
  } cases[] = {
      {"<output><SessionKey>K</SessionKey></output>", "K", false},
      {"<output/>", "", false},
      {"<result><SessionKey>K</SessionKey></result>", "", false},
      {"no markup", "", true},
  };
  for (const auto& [result, key, isLogged] : cases) {
    const test::LogCapture log;
    EXPECT_EQ(Utils::getSessionKeyFromNativeAsyncXml(result), key) << result;
    EXPECT_EQ(log.has(50, std::string("Failed to init XmlParser with xml : ") + result), isLogged);
  }
}

TEST_F(QZMGlobalCommonUtilsInstalledTest, KnowsTheProductThatIsAlwaysOfferedForInstall) {
  const struct {
    const char* sapCode;
    const char* version;
    bool isAlwaysInstall;
  } cases[] = {{"PRAV", "3.0", true},    {"PRAV", "2.5", true},  {"PRAV", "3", true},
               {"PRAV", "3.0.1", false}, {"AAAA", "3.0", false}, {"PRAV", "10.0", false}};
  for (const auto& [sapCode, version, isAlwaysInstall] : cases) {
    BaseProduct product;
    product.sapCode = sapCode;
    product.version = version;
    const ProductSessionData row(&product);
    EXPECT_EQ(Utils::isProductAlwaysInstall(&row), isAlwaysInstall) << sapCode << " " << version;
  }
}

TEST_F(QZMGlobalCommonUtilsInstalledTest, ListsTheInstalledProducts) {
  std::string products;
  Utils::getCommaSeparatedInstalledProducts(products);
  EXPECT_EQ(products, "");
  panel.addRow("BBBB", "2.0");
  panel.addRow("AAAA", "1.0")->productMode = ProductMode::INSTALL;
  panel.addStandAloneRow("CCCC", "");
  Utils::getCommaSeparatedInstalledProducts(products);
  EXPECT_EQ(products, "BBBB_2.0,CCCC_");
}

TEST_F(QZMGlobalCommonUtilsInstalledTest, FindsTheSessionOfAKey) {
  SingleProductSession* session = panel.productSessions.addProductSessionAndProductProxy(
      "K",
      std::make_unique<SingleProductSession>(panel.addRow("AAAA", "1.0"), ZV_INSTALL_WORKFLOW));
  EXPECT_EQ(Utils::getProdSessFromSessId("K", &panel.productSessions), session);
  EXPECT_EQ(Utils::getProdSessFromSessId("L", &panel.productSessions), nullptr);
  EXPECT_EQ(Utils::getProdSessFromSessId("K", nullptr), nullptr);
}

TEST_F(QZMGlobalCommonUtilsInstalledTest, ReadsTheUpdatesOfAnInstalledProductAnew) {
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  panel.host.answer("getApplicableVeltoCodes", test::channelReply("{A}"));
  ProductSessionData* row = panel.addRow("AAAA", "1.0");
  row->localizedProduct->productCode = "{A}";
  row->installedPackageCodes = {"removed"};
  row->isUpdateCompleted = true;
  Utils::resolveUpdatesForActiveSession(row);
  EXPECT_THAT(row->installedCodes, ElementsAre("{A}"));
  EXPECT_THAT(row->installedPackageCodes, IsEmpty());
  EXPECT_EQ(row->productMode, ProductMode::INSTALLED) << "there is no update";
  EXPECT_TRUE(row->isUpdateCompleted);

  test::offerUpdates(panel, test::update("AAAA/1.0.1", {"ALPHA"}));
  const std::size_t questions = panel.host.messages().size();
  Utils::resolveUpdatesForActiveSession(row);
  EXPECT_EQ(panel.host.messages().size(), questions) << "the row knows what is installed";
  EXPECT_EQ(row->productMode, ProductMode::UPDATE);
  EXPECT_FALSE(row->isUpdateCompleted);
}

}  // namespace
}  // namespace velto::ProductsPanel
