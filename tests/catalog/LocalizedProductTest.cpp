#include "catalog/LocalizedProduct.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "global/PrefsManagerWrapper.h"
#include "tests/catalog/Catalogue.h"
#include "tests/support/FakeManager.h"
#include "tests/support/LocalConfiguration.h"
#include "tests/support/LogCapture.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class LocalizedProductTest : public testing::Test {
 protected:
  // The first language set of the product.
  const LocalizedProduct& setOf(const std::string& sapCode) {
    return *rows.findRow({sapCode, ""})->baseProduct->languageSets.at(0);
  }
  const LocalizedProduct& read(const std::string& attributes, const std::string& elements = "",
                               const std::string& channelElements = "") {
    rows.resetProductData();
    std::string channel = test::channel(
        "qzm",
        test::product("DRAW", "1.0", {},
                      test::platform("OSX10", test::languageSet(attributes, "en_US", elements))));
    test::readCatalogue(panel, channel.insert(channel.find("<products"), channelElements));
    return setOf("DRAW");
  }

  test::FakeManager manager;
  test::PanelState panel;
  ProductsContainer& rows = *panel.session.productsContainer;
};

TEST_F(LocalizedProductTest, HasAllThatTheCatalogueSays) {
  test::readCatalogue(panel, test::kFullCatalogue);
  const LocalizedProduct& draw = setOf("DRAW");
  EXPECT_EQ(draw.suiteType, "suite");
  EXPECT_EQ(draw.manifestURL, "https://cdn.test/draw/en/manifest.xml");
  EXPECT_EQ(draw.manifestName, "manifest.xml");
  EXPECT_EQ(draw.lbsURL, "https://lbs.test/draw.dmg");
  EXPECT_EQ(draw.installSize, "1000");
  ASSERT_THAT(draw.localeInfo, ElementsAre(Pair("en_US", testing::_), Pair("fr_FR", testing::_)));
  EXPECT_EQ(draw.localeInfo.at("fr_FR").locale, "fr_FR");
  EXPECT_EQ(draw.name, "en_US");
  EXPECT_EQ(draw.baseProduct, rows.findRow({"DRAW", ""})->baseProduct);
  EXPECT_THAT(draw.upgradeProductCodes, ElementsAre("{DRAW-14}"));
  EXPECT_EQ(draw.productCode, "{DRAW-EN}");
  EXPECT_THAT(draw.additionalProductCodes, ElementsAre("{DRAW-MORE}"));
  EXPECT_THAT(draw.additionalPackageCodes, IsEmpty());
  EXPECT_EQ(draw.downloadBaseURL, "https://cdn.test");
  EXPECT_EQ(draw.deVersion, "9.0");
  EXPECT_EQ(draw.channelInfo->channelName, "qzm");
  EXPECT_THAT(draw.installedVersions, IsEmpty());
  EXPECT_EQ(draw.installedBuildVersion, "");
  EXPECT_THAT(draw.dependencies, ElementsAre(Pair("CORE", "1.0")));
  EXPECT_THAT(setOf("FILM").additionalPackageCodes, ElementsAre("FILM-MORE"));
}

TEST_F(LocalizedProductTest, EachKindOfPackageHasItsOwnIdentity) {
  test::readCatalogue(panel, test::kFullCatalogue);
  const struct {
    const char* sapCode;
    DeploymentType packageType;
    std::vector<std::string> identity;  // code, bundle id, bundle version, file type
    const char* identifier;
  } cases[] = {
      {"DRAW", DeploymentType::ZORB, {"", "", "", ""}, "{DRAW-EN}"},
      {"FILM", DeploymentType::MSI_PACKAGE, {"FILM-PACKAGE", "", "", ""}, "FILM-PACKAGE"},
      {"FONT", DeploymentType::APPLE_PACKAGE, {"FONT-PACKAGE", "test.font", "", ""}, "test.font"},
      {"NOTE", DeploymentType::APPLICATION, {"", "test.note", "1.0.3", "app"}, "test.note"},
      {"PLAN", DeploymentType::ZV_PACKAGE, {"PLAN-PACKAGE", "", "", ""}, "PLAN-PACKAGE"},
  };
  for (const auto& [sapCode, packageType, identity, identifier] : cases) {
    const LocalizedProduct& set = setOf(sapCode);
    EXPECT_EQ(set.packageType, packageType) << sapCode;
    EXPECT_EQ((std::vector{set.packageCode, set.bundleId, set.bundleVersion, set.fileType}),
              identity);
    EXPECT_EQ(set.getProdCodeIdentifier(), identifier);
  }
  const LocalizedProduct& other =
      read("packageType='other' productCode='{A}' packageCode='B' bundleId='C'");
  EXPECT_EQ(other.packageType, DeploymentType::UNKNOWN);
  EXPECT_EQ(other.getProdCodeIdentifier(), "{A}");
  EXPECT_EQ(read("packageType=''").packageType, DeploymentType::ZORB);
}

TEST_F(LocalizedProductTest, FindsItsFilesBelowTheChannelOrTheManifest) {
  const std::string cdn = "<cdn><secure>https://cdn.test</secure></cdn>";
  const struct {
    std::string channel;
    const char* manifest;
    const char* manifestURL;
    const char* manifestName;
    const char* downloadBaseURL;
  } cases[] = {
      {cdn, "/a/m.xml", "https://cdn.test/a/m.xml", "m.xml", "https://cdn.test"},
      {"", "/a/m.xml", "https://services.invalid/a/m.xml", "m.xml", "https://services.invalid"},
      {cdn, "https://b.test/a/m.xml", "https://b.test/a/m.xml", "m.xml", "https://b.test/a"},
      {cdn, "m.xml", "m.xml", "", "https://cdn.test"},
      {cdn, "", "", "", "https://cdn.test"},
  };
  for (const auto& [channel, manifest, manifestURL, manifestName, downloadBaseURL] : cases) {
    const LocalizedProduct& set =
        read("", "<urls><manifestURL>" + std::string(manifest) + "</manifestURL></urls>", channel);
    EXPECT_EQ(set.manifestURL, manifestURL);
    EXPECT_EQ(set.manifestName, manifestName) << manifest;
    EXPECT_EQ(set.downloadBaseURL, downloadBaseURL) << manifest;
  }
}

TEST_F(LocalizedProductTest, TheConfigurationMayNameOtherServers) {
  panel.data.localConfig = std::make_unique<PrefsManagerWrapper>(test::localConfiguration(
      "<redirections><hostRedirections>"
      "<link><from>https://cdn.test</from><to>https://mirror.test</to></link>"
      "<link><from>https://lbs.test</from><to>http://near.test:8080</to></link>"
      "</hostRedirections></redirections>"));
  test::readCatalogue(panel, test::kFullCatalogue);
  EXPECT_EQ(setOf("DRAW").downloadBaseURL, "https://mirror.test");
  EXPECT_EQ(setOf("DRAW").manifestURL, "https://mirror.test/draw/en/manifest.xml");
  EXPECT_EQ(setOf("DRAW").lbsURL, "http://near.test:8080/draw.dmg");
}

TEST_F(LocalizedProductTest, ReadsOnlyWellFormedPayloadParameters) {
  const struct {
    const char* parameters;
    const char* version;
  } cases[] = {{"&lt;PAYLOADPARAMS>&lt;deVersion>9&lt;/deVersion>&lt;/PAYLOADPARAMS>", "9"},
               {"&lt;PAYLOADPARAMS>&lt;deVersion>9&lt;/deVersion>", ""},
               {"&lt;other>&lt;deVersion>9&lt;/deVersion>&lt;/other>", ""},
               {"<PAYLOADPARAMS><deVersion>9</deVersion></PAYLOADPARAMS>", ""}};
  for (const auto& [parameters, version] : cases) {
    EXPECT_EQ(read("", "<urls><payloadParam>" + std::string(parameters) + "</payloadParam></urls>")
                  .deVersion,
              version)
        << parameters;
  }
}

TEST_F(LocalizedProductTest, CollectsTheCodesOfEveryEntry) {
  const test::LogCapture log;
  const LocalizedProduct& set =
      read("productCode='{A}'",
           test::customData(
               {{"additionalPackageCodes", "1"}, {"other", "2"}, {"additionalPackageCodes", "3"}}) +
               "<additionalProductCodes><productCode>{B}</productCode><productCode/>"
               "</additionalProductCodes><dependencies><dependency><sapCode>CORE</sapCode>"
               "</dependency></dependencies>");
  EXPECT_THAT(set.additionalPackageCodes, ElementsAre("1", "3"));
  EXPECT_THAT(set.additionalProductCodes, ElementsAre("{B}", ""));
  EXPECT_THAT(set.dependencies, ElementsAre(Pair("CORE", "")));
  EXPECT_TRUE(log.has(20, " Total 2  velto codes found  for {A}"));
  EXPECT_TRUE(log.has(20, " Total 1  additional pacakge codes found for {A}"));
  EXPECT_TRUE(log.has(20, " Total 2  additional pacakge codes found for {A}"));
}

TEST(LocalizedProduct, AMultiLanguageRecordServesEveryLocale) {
  LocalizedProduct set("", nullptr);
  set.localeInfo = {{"de_DE", {"de_DE"}}};
  EXPECT_EQ(set.getAppropriateLocaleSpecificProdInfo("de_DE", false).locale, "de_DE");
  EXPECT_EQ(set.getAppropriateLocaleSpecificProdInfo("ja_JP", false).locale, "");
  set.localeInfo["mul"] = {"mul"};
  EXPECT_EQ(set.getAppropriateLocaleSpecificProdInfo("de_DE", false).locale, "mul");
  EXPECT_EQ(set.getAppropriateLocaleSpecificProdInfo("de_DE", true).locale, "de_DE");
  EXPECT_EQ(set.getAppropriateLocaleSpecificProdInfo("ja_JP", true).locale, "");
}

}  // namespace
}  // namespace velto::ProductsPanel
