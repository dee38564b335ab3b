#include <gtest/gtest.h>

#include <algorithm>

#include "catalog/ProductsContainer.h"
#include "tests/catalog/Catalogue.h"
#include "tests/support/FakeManager.h"

namespace velto::ProductsPanel {
namespace {

using test::product;

class ProductsContainerRelationsTest : public testing::Test {
 protected:
  void read(const std::string& products) {
    rows.resetProductData();
    test::readCatalogue(panel, test::channel("qzm", products));
  }
  ProductSessionData& row(const std::string& version) { return *rows.findRow({"DRAW", version}); }
  // Of the versions that a row replaces, with "+" after one that stays listed.
  std::string replacedBy(const std::string& version) {
    std::string names;
    for (const auto& [key, staysListed] : row(version).uninstallSet) {
      EXPECT_EQ(key.first, "DRAW");
      names += key.second + (staysListed ? "+ " : " ");
    }
    return names;
  }
  std::string supersededBy(const std::string& version) {
    std::string names;
    for (const auto& [sapCode, older] : row(version).previousVersionsSet) {
      EXPECT_EQ(sapCode, "DRAW");
      names += older + " ";
    }
    return names;
  }

  test::FakeManager manager;
  test::PanelState panel;
  ProductsContainer& rows = *panel.session.productsContainer;
};

TEST_F(ProductsContainerRelationsTest, AnApplicationUpdateNamesWhatItReplaces) {
  const std::string key = "uninstallVersions";
  const struct {
    const char* value;
    const char* replaced;
    bool isListed;  // 14.0
  } cases[] = {
      {"14.0,true", "14.0+ ", true},   {"14.0,TRUE", "14.0+ ", true},
      {"14.0,false", "14.0 ", false},  {"14.0", "14.0 ", false},
      {"14.0,true,x", "14.0+ ", true}, {"14.0,yes", "14.0 ", false},
      {"12.0,true", "", true},         {"14", "", true},
      {",true", "+ ", true},
  };
  for (const auto& [value, replaced, isListed] : cases) {
    read(product("DRAW", "14.0") + product("DRAW", "15.0", {{key, value}}) +
         product("FILM", "12.0"));
    EXPECT_EQ(replacedBy("15.0"), replaced) << value;
    EXPECT_EQ(replacedBy("14.0"), "") << value;
    EXPECT_EQ(row("14.0").baseProduct->isShownInPreviousVersion, isListed) << value;
  }

  // One that hides the older version is enough.
  read(product("DRAW", "14.0") + product("DRAW", "13.0", {{"showInPrevVersion", "false"}}) +
       product("DRAW", "15.0", {{key, "14.0,false"}, {key, "13.0,true"}}) +
       product("DRAW", "16.0", {{key, "14.0,true"}}));
  EXPECT_EQ(replacedBy("15.0"), "13.0+ 14.0 ");
  EXPECT_FALSE(row("14.0").baseProduct->isShownInPreviousVersion);
  EXPECT_FALSE(row("13.0").baseProduct->isShownInPreviousVersion);
}

TEST_F(ProductsContainerRelationsTest, AHiddenVersionIsHiddenInAllItsBuilds) {
  const std::string builds = test::platform("OSX10", test::languageSet("")) +
                             test::platform("OSX10-64", test::languageSet(""));
  read(product("DRAW", "14.0", {}, builds) +
       product("DRAW", "15.0", {{"uninstallVersions", "14.0,false"}}));
  ASSERT_EQ(row("14.0").candidateProducts.size(), 2u);
  for (const auto& build : row("14.0").candidateProducts) {
    EXPECT_FALSE(build->isShownInPreviousVersion) << build->platformId;
  }
}

TEST_F(ProductsContainerRelationsTest, ANewVersionNamesVersionsAndRanges) {
  const struct {
    const char* value;
    const char* superseded;
  } cases[] = {
      {"", ""},
      {"14.0", "14.0 "},
      {"14.0-", "14.0 14.5 "},
      {"14.0-15.0", "14.0 14.5 15.0 "},
      {"14.1-14.5", "14.5 "},
      {"9.0-13.0,14.5", "13.0 14.5 9.0 "},
      {"-13.0", "13.0 9.0 "},
      {"-", "13.0 14.0 14.5 9.0 "},
      {"12.0,16.0-17.0,15.0-14.0", ""},
  };
  for (const auto& [value, superseded] : cases) {
    std::string products = product("FILM", "14.0");
    for (const char* version : {"9.0", "13.0", "14.0", "14.5"}) {
      products += product("DRAW", version);
    }
    read(products + product("DRAW", "15.0", {{"updateVersion", value}}));
    EXPECT_EQ(supersededBy("15.0"), superseded) << value;
    EXPECT_EQ(row("14.0").highestNewerVersion,
              std::string(superseded).find("14.0") == std::string::npos ? "" : "15.0")
        << value;
  }
}

// As texts, 10.0 and 10.1 come before 9.0.
TEST_F(ProductsContainerRelationsTest, TheOrderOfTheCatalogueDoesNotMatter) {
  std::vector<std::string> products = {
      product("DRAW", "8.0"),
      product("DRAW", "9.0", {{"updateVersion", "8.0"}}),
      product("DRAW", "10.0", {{"updateVersion", "8.0-"}, {"uninstallVersions", "9.0,false"}}),
      product("DRAW", "10.1", {{"updateVersion", "9.0"}, {"uninstallVersions", "10.0,true"}}),
  };
  std::ranges::sort(products);
  do {
    std::string markup;
    for (const std::string& text : products) markup += text;
    read(markup);
    EXPECT_EQ(supersededBy("9.0") + "| " + supersededBy("10.0") + "| " + supersededBy("10.1"),
              "8.0 | 8.0 9.0 | 9.0 ");
    EXPECT_EQ(replacedBy("10.0") + "| " + replacedBy("10.1"), "9.0 | 10.0+ ");
    EXPECT_EQ(row("8.0").highestNewerVersion, "10.0");
    EXPECT_EQ(row("8.0").highestNewerSapCode, "DRAW");
    EXPECT_EQ(row("9.0").highestNewerVersion, "10.1");
    EXPECT_EQ(row("10.0").highestNewerVersion, "");
    EXPECT_FALSE(row("9.0").baseProduct->isShownInPreviousVersion);
    EXPECT_TRUE(row("10.0").baseProduct->isShownInPreviousVersion);
    if (HasFailure()) break;
  } while (std::ranges::next_permutation(products).found);
}

}  // namespace
}  // namespace velto::ProductsPanel
