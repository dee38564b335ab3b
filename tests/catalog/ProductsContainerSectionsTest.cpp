#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "tests/catalog/Rows.h"
#include "tests/support/Panel.h"
#include "tests/support/Updates.h"

namespace velto::ProductsPanel {
namespace {

using Rows = std::vector<ProductSessionData*>;

// The lists that callers act on, each with a letter.
const std::map<char, void (*)(Rows&)> kLists = {
    {'U', [](Rows& rows) { productsContainer().getUpdateModeProdSessions(rows, false); }},
    {'u', [](Rows& rows) { productsContainer().getUpdateModeProdSessions(rows, true); }},
    {'N', [](Rows& rows) { productsContainer().getNewVersionModeProdSessions(rows); }},
    {'C', [](Rows& rows) { productsContainer().getCurrentVersionUpdateSessions(rows); }},
    {'P', [](Rows& rows) { productsContainer().getPreviousVersionPatchUpdateSessions(rows); }},
    {'A', [](Rows& rows) { productsContainer().getPreviousVersionNewAndAppUpdateSessions(rows); }},
    {'I', [](Rows& rows) { productsContainer().getInstalledProdSessions(rows); }},
};

class ProductsContainerSectionsTest : public testing::Test {
 protected:
  ProductSessionData* add(const std::string& sapCode, const std::string& version,
                          const std::string& traits = "",
                          DeploymentType packageType = DeploymentType::ZORB) {
    return test::addListedRow(panel, sapCode, version, traits, packageType);
  }

  std::string sections() { return test::sections(rows); }

  // The letters of the lists that have the row.
  static std::string listsWith(ProductSessionData* row) {
    std::string letters;
    for (const auto& [letter, fill] : kLists) {
      Rows rows;
      fill(rows);
      if (std::ranges::find(rows, row) != rows.end()) letters += letter;
    }
    return letters;
  }

  test::Panel panel;
  ProductsContainer& rows = *panel.session.productsContainer;
};

TEST_F(ProductsContainerSectionsTest, ARowsStateDecidesWhereItIsListed) {
  const struct {
    const char* traits;
    const char* section;
    const char* lists;
  } cases[] = {
      {"", "current-version", "I"},
      {"old", "previous-version", "I"},
      {"notNew", "previous-version", "I"},
      {"inapplicable", "", ""},
      {"viewless", "current-version", "I"},
      {"hidden", "", "I"},
      {"hidden update", "", "I"},
      {"hidden install newVersion", "", ""},
      {"hidden busy", "current-version", "I"},

      {"install", "newapp", ""},
      {"install old", "newapp", ""},
      {"install outdated", "", ""},
      {"install outdated busy", "current-version", ""},
      {"install notNew", "", ""},

      {"update", "current-version", "CIUu"},
      {"update justUpdated", "current-version", "IUu"},
      {"update old", "previous-version", "IPUu"},
      {"update old justUpdated", "previous-version", "IUu"},
      {"update viewless", "current-version", "I"},
      {"update zv", "current-version", "CIUu"},

      {"install newVersion", "current-version", "CN"},
      {"install newVersion old", "previous-version", "AN"},
      {"install newVersion outdated", "", ""},
      {"install newVersion viewless", "current-version", ""},
      {"newVersion justInstalled", "current-version", "IN"},
      {"newVersion justInstalled old", "previous-version", "IN"},

      {"install appUpdate", "current-version", "CUu"},
      {"install appUpdate old", "previous-version", "AUu"},
      {"install appUpdate outdated", "current-version", "Uu"},
      {"appUpdate justInstalled", "current-version", "IUu"},

      {"internal", "", "I"},
      {"internal busy", "", "I"},
      {"internal update", "", "Iu"},
      {"internal update old", "", "Iu"},
      {"internal install newVersion old", "", ""},
      {"external", "current-version", "I"},
      {"external install", "", ""},
      {"external install newVersion", "", "CN"},
      {"external install appUpdate", "current-version", "CUu"},
  };
  for (const auto& [traits, section, lists] : cases) {
    SCOPED_TRACE(traits);
    rows.resetProductData();
    ProductSessionData* const row = add("DRAW", "15.0", traits);
    EXPECT_EQ(sections(), *section ? std::string(section) + ": DRAW 15.0; " : "");
    EXPECT_EQ(rows.getProdSessionForContext("DRAW_15.0"), row) << "also when it isn't shown";
    EXPECT_EQ(listsWith(row), lists);
  }
}

TEST_F(ProductsContainerSectionsTest, OneRowStandsForAllInstalledVersions) {
  const auto addWithCode = [&](const char* sapCode, const char* version, const char* code,
                               const char* traits = "") {
    add(sapCode, version, traits)->localizedProduct->productCode = code;
  };
  addWithCode("DRAW", "10.0", "{DRAW}");
  addWithCode("DRAW", "9.0", "{DRAW}");
  addWithCode("DRAW", "11.0", "{DRAW}", "install");
  addWithCode("DRAW", "8.0", "{DRAW-8}");
  addWithCode("PAINT", "9.5", "{DRAW}");
  EXPECT_EQ(sections(), "current-version: DRAW 10.0 DRAW 8.0; newapp: DRAW 11.0; ");
  addWithCode("DRAW", "12.0", "{DRAW}", "newVersion justInstalled");
  EXPECT_EQ(sections(), "current-version: DRAW 12.0 DRAW 8.0; ");
}

// A "zvPackage" may lack the code that tells products apart.
TEST_F(ProductsContainerSectionsTest, ProductsWithoutACodeAreNotOneProduct) {
  for (const DeploymentType type : {DeploymentType::ZV_PACKAGE, DeploymentType::ZORB}) {
    rows.resetProductData();
    add("DRAW", "10.0", "", type);
    add("DRAW", "9.0", "", type);
    add("FILM", "3.0", "", type);
    EXPECT_EQ(sections(), "current-version: DRAW 10.0 FILM 3.0; ");
  }
}

// 15.0 supersedes 14.0, which has an update of its own.
TEST_F(ProductsContainerSectionsTest, AnApplicationUpdateIsListedInThePlaceOfWhatItReplaces) {
  const struct {
    const char* newer;
    bool replaces;
    const char* sections;
    const char* olderLists;
    const char* newerLists;
  } cases[] = {
      {"install newVersion", false, "current-version: DRAW 15.0 DRAW 14.0; ", "CIUu", "CN"},
      {"install appUpdate", false, "current-version: DRAW 15.0 DRAW 14.0; ", "CIUu", "CUu"},
      {"install appUpdate", true, "current-version: DRAW 15.0; ", "CI", "CUu"},
      {"inapplicable", true, "current-version: DRAW 14.0; ", "CIUu", ""},
      {"inapplicable appUpdate", true, "current-version: DRAW 14.0; ", "CIUu", ""},
      {"", true, "current-version: DRAW 14.0 DRAW 15.0; ", "CIUu", "I"},
  };
  for (const auto& [traits, replaces, expected, olderLists, newerLists] : cases) {
    SCOPED_TRACE(traits);
    rows.resetProductData();
    ProductSessionData* const older = add("DRAW", "14.0", "update");
    older->localizedProduct->productCode = "{DRAW-14}";
    older->highestNewerSapCode = "DRAW";
    older->highestNewerVersion = "15.0";
    ProductSessionData* const newer = add("DRAW", "15.0", traits);
    newer->isInstalled = newer->isOnMachine();
    if (replaces) newer->uninstallSet = {{{"DRAW", "13.0"}, true}, {{"DRAW", "14.0"}, true}};
    EXPECT_EQ(sections(), expected);
    EXPECT_EQ(listsWith(older), olderLists);
    EXPECT_EQ(listsWith(newer), newerLists);
  }
}

// 15.0 is new beside 14.0, and 16.0 supersedes both.
TEST_F(ProductsContainerSectionsTest, ANewVersionIsOfferedUntilAnotherReplacesIt) {
  const struct {
    const char* traits;
    const char* newest;
    const char* lists;
  } cases[] = {
      {"install newVersion", "inapplicable", "CN"},
      {"install newVersion", "inapplicable appUpdate", "CN"},
      {"newVersion justInstalled", "inapplicable", "I"},
  };
  for (const auto& [traits, newest, lists] : cases) {
    SCOPED_TRACE(traits);
    rows.resetProductData();
    add("DRAW", "16.0", newest);
    ProductSessionData* const row = add("DRAW", "15.0", traits);
    row->highestNewerSapCode = "DRAW";
    row->highestNewerVersion = "16.0";
    rows.updateLatestVersionMapForProduct("DRAW");
    EXPECT_EQ(listsWith(row), lists);
  }
}

TEST_F(ProductsContainerSectionsTest, ANewerPatchStandsForTheInstalledOne) {
  const auto addPatch = [&](const char* version, const char* traits) {
    ProductSessionData* row = add("DRAW", version, traits, DeploymentType::ZV_PACKAGE);
    row->baseProduct->baseVersion = "20.0";
    row->localizedProduct->packageCode = version;
    return row;
  };
  ProductSessionData* const installed = addPatch("20.0", "update installed");
  ProductSessionData* const patch = addPatch("20.1", "update");
  patch->zvUpdatedVersion = "20.0";
  EXPECT_EQ(sections(), "current-version: DRAW 20.1; ");
  EXPECT_EQ(listsWith(installed), "IUu");
  EXPECT_EQ(listsWith(patch), "CUu");

  {
    // It is being undone.
    patch->replacements = {installed};
    const RowClaim install(installed->workers, RowWork::INSTALL);
    EXPECT_EQ(sections(), "current-version: DRAW 20.0; ");
  }
  EXPECT_EQ(sections(), "current-version: DRAW 20.1; ");
  {
    const RowClaim removal(installed->workers, RowWork::MAKING_WAY);
    EXPECT_EQ(sections(), "") << "the update goes with what it is for";
  }

  // Then patches aren't applicable.
  panel.data.zvUpdatesSuppressed = true;
  patch->productMode = ProductMode::NOT_APPLICABLE;
  EXPECT_EQ(sections(), "current-version: DRAW 20.0; ");
}

TEST_F(ProductsContainerSectionsTest, CurrentUpdatesHaveTheCataloguesOrder) {
  const struct {
    const char* sapCode;
    const char* sortIndex;
  } products[] = {{"A", "10"}, {"B", "2"}, {"C", ""}, {"D", "2"}, {"E", "-1"}};
  for (const auto& [sapCode, sortIndex] : products) {
    add(sapCode, "1.0", "update")->baseProduct->sortIndex = sortIndex;
  }
  Rows updates;
  rows.getCurrentVersionUpdateSessions(updates);
  std::string order;
  for (const ProductSessionData* row : updates) order += row->baseProduct->sapCode;
  EXPECT_EQ(order, "ECBDA");
}

TEST_F(ProductsContainerSectionsTest, UpdatesThatBelongToNoProductAreListedLast) {
  panel.host.answer("getApplicableVeltoCodes", test::channelReply("{DRAW}", "STI"));
  test::replaceUpdates(panel, test::update("1", {"VIEWER"}));
  add("DRAW", "15.0", "old");
  ProductSessionData* const viewer = rows.getAllStandAloneProductsList().at(0);
  EXPECT_EQ(sections(), "previous-version: DRAW 15.0; ");
  EXPECT_EQ(listsWith(viewer), "") << "until it is known to apply";

  viewer->initProdModeForStandAlonePatch({"{DRAW}"});
  EXPECT_EQ(sections(), "previous-version: DRAW 15.0 Viewer; ");
  EXPECT_EQ(rows.getProdSessionForContext("VIEWER"), viewer);
  EXPECT_EQ(listsWith(viewer), "IUu");
}

}  // namespace
}  // namespace velto::ProductsPanel
