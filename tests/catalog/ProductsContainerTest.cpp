#include "catalog/ProductsContainer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "catalog/CatalogueXml.h"
#include "catalog/RecommendingProductsInfo.h"
#include "tests/catalog/ResolveFixture.h"
#include "tests/catalog/Rows.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Mutations.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {
namespace {

using test::channel;
using test::languageSet;
using test::platform;
using test::product;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class ProductsContainerTest : public testing::Test {
 protected:
  void read(const std::string& markup) { test::readCatalogue(panel, markup); }
  void readProducts(const std::string& products) { read(channel("qzm", products)); }
  std::vector<std::string> rowNames() const { return test::names(rows.getAllRows()); }

  test::Panel panel;
  ProductsContainer& rows = *panel.session.productsContainer;
};

TEST_F(ProductsContainerTest, LeavesOutWhatIsNotForTheUser) {
  const test::LogCapture log;
  std::string mobile = product("MOBI", "1.0");
  mobile.replace(mobile.find("Desktop"), 7, "desktop");
  readProducts(product("RUV", "1.0") + product("TMVR", "1.0") + product("TMVQ", "1.0") + mobile +
               product("DRAW", "1.0") + product("DRAW", "1.0") +
               product("WIND", "1.0", {}, platform("WIN64", languageSet(""))) +
               product("NONE", "1.0", {}, platform("OSX10", "")));
  EXPECT_THAT(rowNames(), ElementsAre("DRAW 1.0"));
  EXPECT_TRUE(log.has(20, "Skipping RUV sap code."));
  EXPECT_TRUE(log.has(20, "Product already parsed. so skipping it"));
  EXPECT_TRUE(log.has(50, "Product: MOBI, Version : 1.0 is not a desktop product. Skipping it"));
  for (const char* code : {"TMVR", "TMVQ", "WIND", "NONE"}) {
    EXPECT_TRUE(log.has(30, std::string("The product is not supported on this system - ") + code));
  }
}

TEST_F(ProductsContainerTest, AProductBelongsToItsFirstChannel) {
  const std::string component =
      product("CORE", "1.0", {}, "", "<dependencyType>visible</dependencyType>");
  read(channel("qzm", product("DRAW", "1.0") + component) +
       channel("sti",
               product("DRAW", "1.0") + product("PART", "1.0") +
                   product("VIEW", "1.0", {}, "", "<dependencyType>visible</dependencyType>")));
  const struct {
    const char* sapCode;
    ProductSessionData::SharedComponentKind kind;
  } cases[] = {{"DRAW", ProductSessionData::ORDINARY_PRODUCT},
               {"CORE", ProductSessionData::ORDINARY_PRODUCT},
               {"PART", ProductSessionData::INTERNAL_COMPONENT},
               {"VIEW", ProductSessionData::EXTERNAL_COMPONENT}};
  for (const auto& [sapCode, kind] : cases) {
    EXPECT_EQ(rows.findRow({sapCode, "1.0"})->sharedComponentKind, kind) << sapCode;
  }
}

TEST_F(ProductsContainerTest, AProductRunsWhereOneOfItsRangesAllows) {
  const struct {
    const char* ranges;
    const char* system;
    bool isSupported;
  } cases[] = {
      {"", "10.9", true},
      {"<range/>", "10.9", false},
      {"<range/><range>10.9</range>", "10.9", true},
      {"<range>10.9-</range>", "10.10", true},
      {"<range>10.9-</range>", "10.8.5", false},
      {"<range>10.7-10.9</range>", "10.9", true},
      {"<range>10.7-10.9</range>", "10.9.1", false},
      {"<range>10.9</range>", "10.9", true},
      {"<range>10.9</range>", "10.9.0", false},
      {"<range>-10.11</range>", "10.8", true},
      {"<range>-10.11</range>", "10.12", false},
      {"<range>10.7</range><range>10.9-10.11-10.13</range>", "10.10", true},
      {"<range>10.7</range><range>10.9-10.11-10.13</range>", "10.12", false},
  };
  for (const auto& [ranges, system, isSupported] : cases) {
    rows.resetProductData();
    panel.data.systemInfo.osVersionString = system;
    readProducts(product(
        "DRAW", "1.0", {},
        platform("OSX10", "<systemCompatibility><operatingSystem>" + std::string(ranges) +
                              "</operatingSystem></systemCompatibility>" + languageSet(""))));
    EXPECT_EQ(!rows.isEmpty(), isSupported) << ranges << " on " << system;
  }
}

TEST_F(ProductsContainerTest, PrefersTheNewestKindOfBuild) {
  const std::string zorb = languageSet("packageType='ZORB' productCode='{A}'");
  const std::string zv = languageSet("packageType='zvPackage'");
  readProducts(product("DRAW", "1.0", {},
                       platform("OSX10", zorb + zv) + platform("WIN32", zv) +
                           platform("OSX10-64", zorb + languageSet("", "de_DE") +
                                                    languageSet("packageType='other'") + zv)));
  const ProductSessionData* row = rows.findRow({"DRAW", "1.0"});
  std::vector<std::string> builds;
  for (const auto& candidate : row->candidateProducts) {
    builds.push_back(candidate->platformId + " " + packageTypeName(candidate->deploymentType));
    for (const auto& set : candidate->languageSets) {
      EXPECT_EQ(set->packageType, candidate->deploymentType);
      EXPECT_EQ(set->baseProduct, candidate.get());
    }
  }
  EXPECT_THAT(builds, ElementsAre("OSX10-64 zvPackage", "OSX10-64 ZORB", "OSX10-64 ",
                                  "OSX10 zvPackage", "OSX10 ZORB"));
  EXPECT_THAT(row->candidateProducts[1]->languageSets, SizeIs(2));
  EXPECT_EQ(row->baseProduct, row->candidateProducts[0].get());

  rows.resetProductData();
  panel.data.systemInfo.is64Bit = false;
  readProducts(product("DRAW", "1.0", {}, platform("OSX10-64", zv) + platform("OSX", zorb)));
  EXPECT_EQ(rows.findRow({"DRAW", "1.0"})->baseProduct->platformId, "OSX");
}

TEST_F(ProductsContainerTest, OrdersVersionsByNumber) {
  readProducts(product("DRAW", "14.1") + product("DRAW", "14.10") + product("DRAW", "9.0") +
               product("DRAW", "14.2") + product("FILM", "1.0"));
  EXPECT_THAT(test::names(rows.getAllProdsSapAndSessInfo().at("DRAW")),
              ElementsAre("DRAW 14.10", "DRAW 14.2", "DRAW 14.1", "DRAW 9.0"));
  EXPECT_TRUE(rows.isLatestVersionProd({"DRAW", "14.10"}));
  EXPECT_FALSE(rows.isLatestVersionProd({"DRAW", "14.2"}));
  EXPECT_FALSE(rows.isLatestVersionProd({"NONE", ""}));

  EXPECT_EQ(rows.getProdSessForSapCodeAndVersion("DRAW", "")->baseProduct->version, "14.10");
  EXPECT_EQ(rows.getProdSessForSapCodeAndVersion("DRAW", "9.0")->baseProduct->version, "9.0");
  EXPECT_EQ(rows.getProdSessForSapCodeAndVersion("DRAW", "9"), nullptr);
  EXPECT_EQ(rows.getProdSessForSapCodeAndVersion("", "9.0"), nullptr);
  EXPECT_EQ(rows.getProdSessForSapCodeAndVersion("NONE", ""), nullptr);
}

TEST_F(ProductsContainerTest, FindsRowsByTheirContextOnceListed) {
  readProducts(product("DRAW", "1.0") + product("FILM", "1.0"));
  ProductSessionData* const row = rows.findRow({"DRAW", "1.0"});
  rows.addProdSessionInViewList(row);
  EXPECT_EQ(rows.getProdSessionForContext(""), nullptr);
  row->viewContext = "DRAW_1.0";
  EXPECT_EQ(rows.getProdSessionForContext("DRAW_1.0"), nullptr);
  EXPECT_FALSE(rows.getRowSnapshot("DRAW_1.0"));
  rows.addProdSessionInViewList(row);
  EXPECT_EQ(rows.getProdSessionForContext("DRAW_1.0"), row);
  EXPECT_EQ(rows.getRowSnapshot("DRAW_1.0")->displayName, "DRAW 1.0");

  rows.resetProductData();
  EXPECT_EQ(rows.getProdSessionForContext("DRAW_1.0"), nullptr);
  EXPECT_TRUE(rows.isEmpty());
  EXPECT_THAT(rows.getAllProdsSapAndSessInfo(), IsEmpty());
  EXPECT_EQ(rows.getProdSessForSapCodeAndVersion("DRAW", ""), nullptr);
}

TEST_F(ProductsContainerTest, TellsWhichVersionsAreBusy) {
  readProducts(product("DRAW", "1.0") + product("DRAW", "2.0") + product("DRAWER", "1.0"));
  EXPECT_FALSE(rows.isAnySessionActive());
  const RowClaim install(rows.findRow({"DRAW", "2.0"})->workers, RowWork::INSTALL);
  EXPECT_TRUE(rows.isAnySessionActive());

  std::vector<BaseProduct::InstalledProdInfo> records;
  EXPECT_EQ(rows.getInstalledProductInfo("DRAW", records), 2);
  ASSERT_THAT(records, SizeIs(2));
  EXPECT_EQ(records[0].version + records[0].isActive, "1.0");
  EXPECT_EQ(records[1].version + records[1].isActive, "2.01");
}

// Updates that belong to no product, as each updates run brings them anew.
class StandAloneRowsTest : public test::ResolveFixture {
 protected:
  StandAloneRowsTest() {
    panel.addRow("DRAW", "1.0")->installedCodes = {"{DRAW}"};
    panel.host.answer("getApplicableVeltoCodes", [](const MessageObject& request) {
      return test::channelReply("{DRAW}", test::asksAbout(request, "REGULAR") ? "" : "STI");
    });
    runUpdates();
  }

  void runUpdates() { test::replaceUpdates(panel, test::update("1", {"VIEWER", "REGULAR"})); }
  static void resolve() {
    notify(
        notifications::ResolveAllStandAlonePatchesCommand::RESOLVE_ALL_STANDALONE_PATCHES_COMMAND);
  }
};

TEST_F(StandAloneRowsTest, AnIdleRowGivesItsPlaceToANewOne) {
  resolve();
  const std::vector<ProductSessionData*> first = rows.getApplicableStandAloneProductsList();
  ASSERT_THAT(first, SizeIs(1));
  EXPECT_EQ(first[0]->viewContext, "VIEWER");
  EXPECT_EQ(first[0]->baseProduct->displayName, "Viewer");
  EXPECT_THAT(first[0]->candidateProducts, IsEmpty());
  EXPECT_THAT(test::names(rows.getAllRows()), ElementsAre("DRAW 1.0"));

  runUpdates();
  resolve();
  EXPECT_THAT(rows.getAllStandAloneProductsList(), SizeIs(2));
  const std::vector<ProductSessionData*> second = rows.getApplicableStandAloneProductsList();
  ASSERT_THAT(second, SizeIs(1));
  EXPECT_NE(second[0], first[0]);
  EXPECT_EQ(first[0]->updateData.applicableUpdateCount, 0);

  rows.resetProductData();
  EXPECT_THAT(rows.getAllStandAloneProductsList(), IsEmpty());
}

TEST_F(StandAloneRowsTest, ABusyRowGetsItsNewChannel) {
  resolve();
  ProductSessionData* const row = rows.getAllStandAloneProductsList().at(0);
  RowClaim update(row->workers, RowWork::INSTALL);
  runUpdates();
  resolve();
  EXPECT_THAT(rows.getAllStandAloneProductsList(), ElementsAre(row));
  EXPECT_THAT(
      row->updateData.includedChannels,
      ElementsAre(panel.session.updatesContainer->getRecommendingProductsMap().at("VIEWER").get()));
  update.giveBack();
  resolve();
  EXPECT_THAT(rows.getApplicableStandAloneProductsList(), ElementsAre(row));
  EXPECT_EQ(row->updateData.applicableUpdateCount, 1);
}

TEST_F(StandAloneRowsTest, AnUpdateClickFindsItsUpdate) {
  resolve();
  ProductSessionData* const row = rows.getAllStandAloneProductsList().at(0);
  row->populateUpdateSessionData(panel.session.updatesContainer.get());
  EXPECT_EQ(SingleUpdateSession(row).GetCurrentSingleUpdateForDownload(), "1");
}

// The catalogue comes from outside. What is missing or garbled may cost a product, never the panel.
using DamagedCatalogueTest = ProductsContainerTest;

TEST_F(DamagedCatalogueTest, NothingInItIsNeeded) {
  read(test::kFullCatalogue);
  EXPECT_THAT(rowNames(), SizeIs(6));
  for (const char* text : {"", "%s%n-,-<&{0}99999999999999999999.1-"}) {
    test::damageEachNode(test::kFullCatalogue, text, [&](YELMUtils::XMLParser& catalogue) {
      rows.resetProductData();
      readCatalogue(catalogue);
      std::size_t count = 0;
      for (const auto& [code, versions] : rows.getAllProdsSapAndSessInfo()) {
        count += versions.size();
      }
      EXPECT_EQ(count, rows.getAllRows().size());
    });
  }
}

TEST_F(DamagedCatalogueTest, VersionsWithoutAProductCodeRelateToNothing) {
  const YELMUtils::XmlFields relations = {{"updateVersion", "1.0-,1.0"},
                                          {"uninstallVersions", "1.0,false"}};
  readProducts(product("", "1.0") + product("", "2.0", relations) + product("DRAW", "", relations));
  EXPECT_THAT(rowNames(), ElementsAre(" 1.0", " 2.0", "DRAW "));
}

TEST_F(DamagedCatalogueTest, DocumentsInsideMayNestTooDeep) {
  std::string deep = "<enabled>True</enabled>";
  for (int i = 0; i < 1000; ++i) deep = "<a>" + deep + "</a>";
  readProducts(product("DRAW", "1.0",
                       {{"subHeadingData", deep},
                        {"FullAppUpdateDialogData", deep},
                        {"CurrentVersionUpdateDialogData", deep},
                        {"baseCompatibleVersion", deep}}));
  EXPECT_THAT(rowNames(), ElementsAre("DRAW 1.0"));
}

}  // namespace
}  // namespace velto::ProductsPanel
