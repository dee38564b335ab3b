#include "tests/catalog/ResolveFixture.h"
#include "tests/catalog/Rows.h"

namespace velto::ProductsPanel {
namespace {

using test::languageSet;
using test::platform;
using test::product;
using testing::ElementsAre;
using testing::IsEmpty;

class VersionsTest : public test::ResolveFixture {
 protected:
  // An installed version of DRAW, which is in the group of the current versions.
  ProductSessionData& add(const std::string& version, const std::string& baseVersion) {
    ProductSessionData& row = *panel.addRow("DRAW", version);
    row.baseProduct->baseVersion = baseVersion;
    row.baseProduct->isInCurrentVersionGroup = true;
    return row;
  }
};

TEST_F(VersionsTest, AnApplicationUpdateTakesThePlaceOfTheHighestInstalledVersion) {
  ProductSessionData& update = add("11.0", "11.0");
  update.productMode = ProductMode::INSTALL;
  const std::string line =
      "ProductSessionData::getLatestPrevVersionforAppUpdate() No Installed previous version "
      "available for SAP: DRAW and Version: 11.0";
  const test::LogCapture log;
  EXPECT_EQ(update.getLatestPrevVersionforAppUpdate(), nullptr);
  EXPECT_FALSE(log.has(30, line));
  for (const char* version : {"8.0", "9.0", "10.0", "10.5"}) {
    update.uninstallSet.emplace(ProductKey("DRAW", version), true);
  }
  EXPECT_EQ(update.getLatestPrevVersionforAppUpdate(), nullptr);
  EXPECT_TRUE(log.has(30, line));

  add("9.0", "9.0");
  ProductSessionData& highest = add("10.0", "10.0");
  highest.productMode = ProductMode::UPDATE;
  add("10.5", "10.5").productMode = ProductMode::INSTALL;
  EXPECT_EQ(update.getLatestPrevVersionforAppUpdate(), &highest);
}

TEST_F(VersionsTest, AnUpdateOfTheCurrentVersionRemovesTheOlderOnes) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
  ProductSessionData& update = add("4.0", "4.0");
  update.productMode = ProductMode::INSTALL;
  for (const char* version : {"2.0", "3.0", "10.0"}) add(version, version);
  add("3.5", "3.0");
  add("3.9", "4.0");
  add("2.5", "2.5").canBeUninstalled = false;
  add("2.6", "2.6").baseProduct->groups = {"design", "XJ6"};
  panel.addRow("FILM", "1.0");
  // The catalogue says itself that 2.0 goes, whatever the user chooses.
  update.isAppUpdate = true;
  update.uninstallSet.emplace(ProductKey("DRAW", "2.0"), true);

  const auto option = [](bool defaultValue, bool show, bool isEditable) {
    return std::vector<CurrentVersionDialogOption>{{"removeOld", defaultValue, show, isEditable}};
  };
  const struct {
    const char* what;
    std::vector<CurrentVersionDialogOption> options;
    bool choice;
    bool removesAll;
  } cases[] = {
      {"chosen", {}, true, true},
      {"not chosen", {}, false, false},
      {"chosen against the default", option(false, true, true), true, true},
      {"not chosen against the default", option(true, true, true), false, false},
      {"fixed", option(true, true, false), false, true},
      {"hidden", option(false, false, true), true, false},
  };
  for (const auto& [what, options, choice, removesAll] : cases) {
    update.baseProduct->currentVersionDialogData.options = options;
    std::vector<ProductSessionData*> older;
    update.calculateOlderVersionsToUninstallForCurrVersionUpdate(older, choice);
    EXPECT_EQ(test::names(older),
              removesAll ? std::vector<std::string>({"DRAW 2.0", "DRAW 3.0", "DRAW 3.5"})
                         : std::vector<std::string>({"DRAW 2.0"}))
        << what;
  }

  update.baseProduct->currentVersionDialogData.options.clear();
  update.baseProduct->isInCurrentVersionGroup = false;
  std::vector<ProductSessionData*> older;
  update.calculateOlderVersionsToUninstallForCurrVersionUpdate(older, true);
  EXPECT_THAT(test::names(older), ElementsAre("DRAW 2.0"));
  older.clear();
  row("DRAW", "2.0").canBeUninstalled = false;
  update.calculateOlderVersionsToUninstallForCurrVersionUpdate(older, true);
  EXPECT_THAT(older, IsEmpty());
}

TEST_F(VersionsTest, OnlyTheLatestVersionIsOfferedAsAnUpdate) {
  ProductSessionData& older = add("9.0", "9.0");
  ProductSessionData& latest = add("10.0", "10.0");
  older.isNewVersion = true;
  EXPECT_FALSE(older.isUpdateExperienceMode());
  EXPECT_FALSE(latest.isUpdateExperienceMode());
  latest.isNewVersion = true;
  EXPECT_TRUE(latest.isCurrVerUpdateSec_InstallModeProd());
  EXPECT_FALSE(latest.isPrevVerUpdateSec_InstallModeProd());
  latest.baseProduct->isInCurrentVersionGroup = false;
  EXPECT_FALSE(latest.isCurrVerUpdateSec_InstallModeProd());
  EXPECT_TRUE(latest.isPrevVerUpdateSec_InstallModeProd());

  EXPECT_FALSE(latest.isEOLProduct());
  latest.baseProduct->isShownInNewApps = older.baseProduct->isShownInNewApps = false;
  EXPECT_TRUE(latest.isEOLProduct());
  EXPECT_FALSE(older.isEOLProduct());
}

TEST_F(VersionsTest, KnowsWhatKindOfBuildItIs) {
  read(product("DRAW", "1.0", {},
               platform("OSX10-64", languageSet("productCode='{A}' packageCode='P'")) +
                   platform("OSX10", languageSet("packageType='zvPackage'"))) +
       product("FILM", "1.0", {},
               platform("OSX10-64", languageSet("")) + platform("OSX10", languageSet(""))));
  EXPECT_TRUE(row("DRAW", "1.0").areMultipleBuildTypesAvailable());
  EXPECT_FALSE(row("FILM", "1.0").areMultipleBuildTypesAvailable());

  const struct {
    std::set<std::string> installedCodes;
    bool isWithoutWrapper;
  } cases[] = {{{}, false}, {{"P"}, true}, {{"{A}"}, false}, {{"{A}", "P"}, false}};
  for (const auto& [codes, isWithoutWrapper] : cases) {
    installedCodes = codes;
    resolveAll();
    EXPECT_EQ(row("DRAW", "1.0").isZORBWrappedProductInstalledWithoutZORBWrapper(),
              isWithoutWrapper)
        << testing::PrintToString(codes);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
