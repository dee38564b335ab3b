#include "catalog/BaseProduct.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "catalog/IconDimension.h"
#include "catalog/RecommendingProductsInfo.h"
#include "global/ProductsAppConfiguration.h"
#include "tests/catalog/Catalogue.h"
#include "tests/support/FakeManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using test::languageSet;
using test::platform;
using testing::AllOf;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

// Has a text for every key, with room for two values.
struct Texts : test::FakeManager {
  std::string getLocalizedString(const std::string& key) override { return key + " {0}{0}"; }
};

class BaseProductTest : public testing::Test {
 protected:
  // The product of the row that the markup makes.
  BaseProduct& read(const std::string& markup) {
    panel.session.productsContainer->resetProductData();
    test::readCatalogue(panel, test::channel("qzm", markup));
    return *panel.session.productsContainer->getAllRows().at(0)->baseProduct;
  }
  const BaseProduct& readCustom(const YELMUtils::XmlFields& entries) {
    return read(test::product("DRAW", "15.0", entries));
  }

  Texts manager;
  test::PanelState panel;
};

TEST_F(BaseProductTest, HasAllThatTheCatalogueSays) {
  test::readCatalogue(panel, test::kFullCatalogue);
  const auto& rows = *panel.session.productsContainer;
  const BaseProduct& draw = *rows.findRow({"DRAW", "15.0"})->baseProduct;
  EXPECT_EQ(draw.sapCode, "DRAW");
  EXPECT_EQ(draw.version, "15.0");
  EXPECT_EQ(draw.displayName, "Draw & paint");
  EXPECT_EQ(draw.subHeading, "$$$/VORQ/AppsPanel/Subheading_Release 2015{0}");
  EXPECT_EQ(draw.familySubHeading, "$$$/VORQ/AppsPanel/Subheading_Family {0}");
  EXPECT_EQ(draw.suiteType, "suite");
  EXPECT_EQ(draw.iconPath, "https://icons.test/draw.png");
  EXPECT_EQ(draw.recommendedIconPath, "");
  EXPECT_EQ(draw.platformId, "OSX10-64");
  EXPECT_EQ(draw.sortIndex, "7");
  EXPECT_EQ(draw.productInfoPage, "https://pages.test/draw");
  EXPECT_EQ(draw.tutorialPage, "");
  EXPECT_EQ(draw.family, "Drawing");
  EXPECT_EQ(draw.baseVersion, "15.0");
  EXPECT_EQ(draw.productVersion, "");
  EXPECT_EQ(draw.deploymentType, DeploymentType::ZORB);
  EXPECT_TRUE(draw.isShownInNewApps);
  EXPECT_TRUE(draw.isShownInPreviousVersion);
  EXPECT_EQ(draw.dependencyType, "visible");
  EXPECT_THAT(draw.tutorialPages, ElementsAre(Pair("en_US", "https://learn.test/en"),
                                              Pair("zh_Hant_TW", "https://learn.test/tw")));
  EXPECT_THAT(draw.categories, ElementsAre(Pair("100", "Photo & film"), Pair("20", "Web")));
  EXPECT_THAT(draw.groups, ElementsAre("design", "2015"));
  EXPECT_TRUE(draw.isInCurrentVersionGroup);
  ASSERT_THAT(draw.languageSets, SizeIs(2));
  EXPECT_THAT(draw.languageSetsByLocale, ElementsAre(Pair("en_US", draw.languageSets[0].get()),
                                                     Pair("fr_FR", draw.languageSets[0].get()),
                                                     Pair("mul", draw.languageSets[1].get())));
  EXPECT_THAT(draw.referencedProducts,
              ElementsAre(Pair(InstallSequence::BEFORE, ElementsAre(Pair("CORE", "1.0"))),
                          Pair(InstallSequence::AFTER, ElementsAre(Pair("FILM", "3.0")))));
  EXPECT_THAT(draw.baseCompatibleVersions, ElementsAre(Pair("14.0", "14.0.2")));
  EXPECT_TRUE(draw.upgradesOlderVersion);
  EXPECT_TRUE(draw.removeConflicts);

  EXPECT_THAT(draw.customData, SizeIs(18));
  EXPECT_EQ(draw.prodWhatsNewLink(), "https://new.test/draw");
  EXPECT_EQ(draw.ignoreInstalledLang(), "false");
  EXPECT_EQ(draw.appUpdateVersions(), "13.0,14.0-");
  EXPECT_THAT(draw.uninstallVersions(), ElementsAre("14.0,true", "13.0,false"));
  EXPECT_THAT(draw.getCustomDataVec("branding_name"), ElementsAre("Draw", "Draw for Mac"));
  EXPECT_EQ(draw.brandingName(), "Draw");
  EXPECT_EQ(draw.doNotAutoRemoveOlderPerpetualVersion(), "true");
  EXPECT_EQ(draw.getCustomData("proxyXml"), "<proxy><name>Draw</name></proxy>");
  EXPECT_TRUE(draw.shouldShowPII());

  // What one language set says about its product.
  const BaseProduct& plan = *rows.findRow({"PLAN", "20.1"})->baseProduct;
  EXPECT_EQ(plan.baseVersion, "20.0");
  EXPECT_EQ(plan.productVersion, "20.1.0.7");
  EXPECT_EQ(plan.deploymentType, DeploymentType::ZV_PACKAGE);
  // What it leaves out.
  EXPECT_EQ(plan.sortIndex, "");
  EXPECT_FALSE(plan.isInCurrentVersionGroup);
}

TEST_F(BaseProductTest, HasTheTextsOfItsDialogs) {
  test::readCatalogue(panel, test::kFullCatalogue);
  const auto& rows = *panel.session.productsContainer;
  const BaseProduct& draw = *rows.findRow({"DRAW", "15.0"})->baseProduct;
  const FullAppUpdateDialogData& prompt = draw.fullAppUpdateDialogData;
  EXPECT_EQ(prompt.doNotShow, "true");
  EXPECT_EQ(prompt.useCurrentVersionUpdateDialogData, "true");
  EXPECT_EQ(prompt.dialogTitle, "Update Draw?");
  EXPECT_THAT(prompt.dialogMessages, ElementsAre(Pair("en_US", "Draw is new")));
  EXPECT_THAT(prompt.learnMoreLinks, ElementsAre(Pair("en_US", "https://more.test/draw")));

  const CurrentVersionDialogData& dialog = draw.currentVersionDialogData;
  EXPECT_FALSE(dialog.showDialog);
  using Option = CurrentVersionDialogOption;
  const auto isOption = [](const char* name, bool defaultValue, bool show, bool isEditable) {
    return AllOf(Field(&Option::name, name), Field(&Option::defaultValue, defaultValue),
                 Field(&Option::show, show), Field(&Option::isEditable, isEditable));
  };
  EXPECT_THAT(dialog.options, ElementsAre(isOption("importPreferences", true, true, false),
                                          isOption("removeOld", false, false, true)));
  EXPECT_TRUE(dialog.isTitleOverrideEnabled);
  EXPECT_EQ(dialog.titleOverrideTypeName, "replace");
  EXPECT_EQ(dialog.titleOverrideStringId, "ReplaceTitle");
  EXPECT_THAT(dialog.titleOverrideValues, ElementsAre("Draw", "15"));
  EXPECT_THAT(dialog.installedVersionRange, Pair("12.0", "14.9"));

  const BaseProduct& plan = *rows.findRow({"PLAN", ""})->baseProduct;
  EXPECT_EQ(plan.fullAppUpdateDialogData.doNotShow, "false");
  EXPECT_EQ(plan.fullAppUpdateDialogData.useCurrentVersionUpdateDialogData, "false");
  EXPECT_TRUE(plan.currentVersionDialogData.showDialog);
  EXPECT_THAT(plan.currentVersionDialogData.options, IsEmpty());
}

TEST_F(BaseProductTest, ReadsFlagsToTheLetter) {
  const struct {
    const char* text;
    bool isShown;
    bool hasNotice;
  } cases[] = {{"true", true, true}, {"TRUE", true, true},    {"1", true, true},
               {"yes", true, false}, {"false", false, false}, {"FALSE", true, false}};
  for (const auto& [text, isShown, hasNotice] : cases) {
    const BaseProduct& product =
        readCustom({{"showInNewApps", text}, {"showInPrevVersion", text}, {"showNotice", text}});
    EXPECT_EQ(product.isShownInNewApps, isShown) << text;
    EXPECT_EQ(product.isShownInPreviousVersion, isShown) << text;
    EXPECT_EQ(product.shouldShowPII(), hasNotice) << text;
  }
}

TEST_F(BaseProductTest, KeepsKeysWithoutValues) {
  const BaseProduct& product =
      readCustom({{"a", ""}, {"b", "1"}, {"", "2"}, {"b", ""}, {"b", "3"}});
  EXPECT_THAT(product.customData,
              ElementsAre(Pair("a", IsEmpty()), Pair("b", ElementsAre("1", "3"))));
  EXPECT_TRUE(product.hasCustomData("a"));
  EXPECT_FALSE(product.hasCustomData("c"));
  EXPECT_EQ(product.getCustomData("a"), "");
  EXPECT_EQ(product.getCustomData("c"), "");
}

TEST_F(BaseProductTest, FindsTheLocaleInTheKeyOfATutorial) {
  EXPECT_THAT(readCustom({{"tutorialsPage", "1"},
                          {"tutorialsPage_fr_FR", "2"},
                          {"tutorialsPage_fr_FR", "3"},
                          {"tutorialsPages_de_DE", "4"}})
                  .tutorialPages,
              ElementsAre(Pair("fr_FR", "3"), Pair("tutorialsPage", "1")));
}

TEST_F(BaseProductTest, HasASubHeadingOnlyWhenEnabled) {
  const struct {
    const char* document;
    const char* text;
  } cases[] = {
      {"<subHeadingData><enabled>True</enabled><type>T</type><value>V</value></subHeadingData>",
       "$$$/VORQ/AppsPanel/Subheading_T V{0}"},
      {"<subHeadingData><enabled>true</enabled><type>T</type></subHeadingData>", ""},
      {"<subHeadingData><type>T</type></subHeadingData>", ""},
      {"<other><enabled>True</enabled><type>T</type></other>", ""},
      {"<subHeadingData><enabled>True</enabled>", ""},
  };
  for (const auto& [document, text] : cases) {
    EXPECT_EQ(readCustom({{"subHeadingData", document}}).subHeading, text) << document;
  }
}

TEST_F(BaseProductTest, TakesBaseVersionsOfItsOwnPlatform) {
  const auto versions = [](const std::string& id, const std::string& value) {
    return "<platform id='" + id + "'><BaseVersions><BaseVersion id='14.0'><value>" + value +
           "</value></BaseVersion></BaseVersions></platform>";
  };
  EXPECT_THAT(readCustom({{"baseCompatibleVersion",
                           "<p><platforms>" + versions("OSX10", "1") + versions("OSX10", "2") +
                               versions("OSX10-64", "3") + "</platforms></p>"}})
                  .baseCompatibleVersions,
              ElementsAre(Pair("14.0", "2")));
}

TEST_F(BaseProductTest, ItsLanguageSetMaySayWhatItBuildsOn) {
  const std::pair<const char*, const char*> cases[] = {
      {"", "15.0"}, {"baseVersion='14.0'", "14.0"}, {"baseVersion=''", ""}};
  for (const auto& [attribute, version] : cases) {
    const std::string platforms = platform("OSX10", languageSet(attribute));
    EXPECT_EQ(read(test::product("DRAW", "15.0", {}, platforms)).baseVersion, version);
  }
}

TEST_F(BaseProductTest, CutsItsGroupsAtEachComma) {
  const struct {
    const char* groups;
    std::vector<std::string> pieces;
    bool isCurrent;  // the channel names no group
  } cases[] = {{"", {}, false}, {"a", {"a"}, false}, {"a,,b ", {"a", "", "b "}, true}};
  for (const auto& [groups, pieces, isCurrent] : cases) {
    const BaseProduct& product =
        read(test::product("DRAW", "15.0", {}, "", "<groups>" + std::string(groups) + "</groups>"));
    EXPECT_EQ(product.groups, pieces) << groups;
    EXPECT_EQ(product.isInCurrentVersionGroup, isCurrent) << groups;
  }
}

TEST_F(BaseProductTest, ListsItsCategoriesByTheTextOfTheirOrder) {
  const BaseProduct& product =
      read(test::product("DRAW", "15.0", {}, "",
                         "<categories><category sort-order=\"9\">Web</category>"
                         "<category sort-order=\"20\">Video</category><category/>"
                         "<category sort-order=\"\">Photo</category><category>Photo</category>"
                         "</categories>"));
  YELMUtils::XmlBuilder row("<object/>");
  product.addCategories(row.root());
  BaseProduct().addCategories(row.root());
  EXPECT_EQ(test::markup(row.text()),
            "<object><categories><category sortOrder=\"100\">Photo</category>"
            "<category sortOrder=\"20\">Video</category><category sortOrder=\"9\">Web</category>"
            "</categories><categories/></object>");
  EXPECT_TRUE(product.isProdIncludedInCategory("Video"));
  EXPECT_FALSE(product.isProdIncludedInCategory("20"));
}

TEST_F(BaseProductTest, FilesReferencesByTheirSequence) {
  const auto reference = [](const std::string& attribute, const std::string& code,
                            const std::string& version) {
    return "<referencedProduct " + attribute + "><sapCode>" + code + "</sapCode>" + version +
           "</referencedProduct>";
  };
  const std::string version = "<version>1.0</version>";
  EXPECT_THAT(
      read(test::product("DRAW", "15.0", {}, "",
                         "<referencedProducts>" + reference("", "A", version) +
                             reference("sequence='POST'", "A", version) +
                             reference("sequence=''", "B", version) +
                             reference("sequence='post'", "C", version) + reference("", "D", "") +
                             reference("", "", version) + "</referencedProducts>"))
          .referencedProducts,
      ElementsAre(Pair(InstallSequence::BEFORE, ElementsAre(Pair("C", "1.0"))),
                  Pair(InstallSequence::AFTER, ElementsAre(Pair("A", "1.0"), Pair("B", "1.0")))));
}

TEST_F(BaseProductTest, TakesTheBestCachedIcon) {
  ProductsAppConfiguration::parseNewIconUrl = true;
  const auto icon = [&] { return readCustom({}).iconPath; };
  const test::LogCapture log;
  EXPECT_EQ(icon(), "");
  EXPECT_TRUE(log.has(50,
                      "Failed to get the icon for this product:DRAW and version:15.0.Configuration "
                      "error. Configuration error."));

  panel.data.setIconCachedPath(iconDimension::SIZE_24, "DRAW", "15.0", "/24");
  EXPECT_EQ(icon(), "/24");
  panel.data.setIconCachedPath(iconDimension::SIZE_64, "DRAW", "15.0", "/64");
  EXPECT_EQ(icon(), "/64");
  panel.data.setIconCachedPath(iconDimension::SIZE_OTHER, "DRAW", "15.0", "/other");
  panel.data.setIconCachedPath(iconDimension::SIZE_96, "DRAW", "15.0", "/96");
  EXPECT_EQ(icon(), "/96") << "for a screen of high resolution";
  panel.screen.setDPIType(false);
  EXPECT_EQ(icon(), "/other");
}

TEST_F(BaseProductTest, OneSetCanServeAllLanguages) {
  const std::string german = languageSet("productCode='{DE}'", "de_DE");
  const auto readSets = [&](const std::string& sets) -> BaseProduct& {
    return read(test::product("DRAW", "15.0", {}, platform("OSX10", sets)));
  };
  const BaseProduct& single = readSets(german);
  EXPECT_FALSE(single.isProductMul());
  EXPECT_EQ(single.getLocalizedProductForLocale("fr_FR", false), nullptr);

  BaseProduct& product = readSets(german + languageSet("", "mul"));
  LocalizedProduct* const all = product.languageSets.at(1).get();
  EXPECT_TRUE(product.isProductMul());
  EXPECT_EQ(product.getLocalizedProductForLocale("fr_FR", false), all);
  EXPECT_EQ(product.getLocalizedProductForLocale("fr_FR", true), nullptr);
  EXPECT_NE(product.getLocalizedProductForLocale("de_DE", false), all);
  EXPECT_EQ(product.getLanguageSet(""), nullptr);

  product.addLangEntriesForMulBuild({"de_DE", "fr_FR"});
  EXPECT_EQ(product.getLocalizedProductForLocale("fr_FR", true), all);
  EXPECT_EQ(product.getLocalizedProductForLocale("de_DE", true), all);
}

TEST(BaseProduct, StandsForAnUpdateThatBelongsToNoProduct) {
  RecommendingProductsInfo channel;
  channel.channelDisplayName = "Viewer";
  channel.productIconPath = "/icon.png";
  BaseProduct product;
  product.initProductFromRecommendingProd(&channel);
  EXPECT_EQ(product.displayName, "Viewer");
  EXPECT_EQ(product.iconPath, "/icon.png");
  EXPECT_EQ(product.recommendedIconPath, "/icon.png");
  EXPECT_EQ(product.deploymentType, DeploymentType::UNKNOWN);
}

}  // namespace
}  // namespace velto::ProductsPanel
