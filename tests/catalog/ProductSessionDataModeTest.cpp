/*
 * Reads small catalogues, fakes what is installed and checks the mode and view that the rows end
 * up with. read() fills the rows, installedCodes or installPackage() say what is on the machine,
 * and resolve() or resolveAll() works out the rows once both are done. describe() turns a row into
 * a short text, so that a table can compare several versions at once. inEveryOrder() repeats a
 * check where the order of resolving mustn't matter. Some tests also look at the section a version
 * is listed in and the folder it launches from.
 */
#include <algorithm>

#include "catalog/CatalogueXml.h"
#include "tests/catalog/ResolveFixture.h"
#include "tests/catalog/Rows.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

using test::languageSet;
using test::package;
using test::platform;
using test::product;
using testing::ElementsAre;

using Texts = std::vector<std::string>;

class ProductModeTest : public test::ResolveFixture {
 protected:
  // Mode and view, and what the version is to an older one.
  static std::string describe(const ProductSessionData& row) {
    static const std::map<ProductMode, std::string> kModes = {
        {ProductMode::INSTALL, "install"},
        {ProductMode::INSTALLED, "installed"},
        {ProductMode::UPDATE, "update"},
        {ProductMode::NOT_APPLICABLE, "not applicable"}};
    // Holds the views that these tests describe. at() throws std::out_of_range for others, so a
    // row in the ERROR view has to be compared by its view mode instead.
    static const std::map<ProductViewMode, std::string> kViews = {
        {ProductViewMode::INSTALL, "install"},
        {ProductViewMode::INSTALLED, "installed"},
        {ProductViewMode::UPDATE, "update"}};
    return kModes.at(row.productMode) + ", " +
           (row.currentView ? kViews.at(row.currentView->getCurrentProdViewMode()) : "no row") +
           (row.isAppUpdate ? ", application update" : "") +
           (row.isNewVersion ? ", new version" : "");
  }
  Texts describe(const Texts& versions) {
    Texts descriptions;
    for (const std::string& version : versions) {
      descriptions.push_back(describe(row("DRAW", version)));
    }
    return descriptions;
  }

  // Resolves the versions one by one, and checks the outcome for each order.
  template <typename Check>
  void inEveryOrder(Texts versions, Check check) {
    // Permutes the list in place until it is back in sorted order, where found turns false. To see
    // all orders the list must come in ascending text order: "10.0", "10.1", "9.0" gives six
    // rounds, as "1" sorts before "9". Starting from "9.0", "10.0", "10.1" would give only two.
    do {
      SCOPED_TRACE(testing::PrintToString(versions));
      for (ProductSessionData* row : rows.getAllRows()) row->resetLocalizedProductInformation();
      for (const std::string& version : versions) resolve(row("DRAW", version));
      check();
    } while (std::ranges::next_permutation(versions).found);
  }
};

// 10.0 stands beside 9.0. So does 10.1, which also takes the place of 10.0.
TEST_F(ProductModeTest, IsTheSameInWhateverOrderVersionsAreResolved) {
  const std::string isCurrent = "<groups>2015</groups>";
  read(product("DRAW", "9.0") + product("DRAW", "10.0", {{"updateVersion", "9.0"}}, "", isCurrent) +
       product("DRAW", "10.1", {{"updateVersion", "9.0-"}, {"uninstallVersions", "10.0,true"}}, "",
               isCurrent));
  const std::string isMissing = "install, install";
  const std::string isInstalled = "installed, installed";
  const std::string isNew = "install, update, new version";
  const std::string isAppUpdate = "install, update, application update";
  // The modes are those of 9.0, 10.0 and 10.1, in that order. With 9.0 installed both others are
  // new versions beside it, but the list shows just 10.1, which takes the place of 10.0. With 10.0
  // installed, 10.1 is an application update and stands for it in the list. Where 10.0 and 10.1
  // are both installed, both are listed.
  const struct {
    Texts installed;
    Texts modes;
    std::string sections;
  } cases[] = {
      {{}, {isMissing, isMissing, isMissing}, "newapp: DRAW 10.1; "},
      {{"9.0"},
       {isInstalled, isNew, isNew},
       "current-version: DRAW 10.1; previous-version: DRAW 9.0; "},
      {{"10.0"}, {isMissing, isInstalled, isAppUpdate}, "current-version: DRAW 10.1; "},
      {{"9.0", "10.0"},
       {isInstalled, isInstalled, isAppUpdate},
       "current-version: DRAW 10.1; previous-version: DRAW 9.0; "},
      {{"10.1"}, {isMissing, isMissing, isInstalled}, "current-version: DRAW 10.1; "},
      {{"9.0", "10.1"},
       {isInstalled, isNew, isInstalled},
       "current-version: DRAW 10.1; previous-version: DRAW 9.0; "},
      {{"10.0", "10.1"},
       {isMissing, isInstalled, isInstalled},
       "current-version: DRAW 10.0 DRAW 10.1; "},
  };
  for (const auto& [installed, modes, expectedSections] : cases) {
    installedCodes.clear();
    for (const std::string& version : installed) installedCodes.insert("{DRAW-" + version + "}");
    inEveryOrder({"10.0", "10.1", "9.0"}, [&] {
      EXPECT_EQ(describe({"9.0", "10.0", "10.1"}), modes) << testing::PrintToString(installed);
      EXPECT_EQ(test::sections(rows), expectedSections) << testing::PrintToString(installed);
      // A version that isn't listed must still be found by its context: with nothing installed the
      // list has only DRAW 10.1, yet DRAW_9.0 and DRAW_10.0 lead to their own rows.
      for (const char* version : {"9.0", "10.0", "10.1"}) {
        EXPECT_EQ(rows.getProdSessionForContext(std::string("DRAW_") + version),
                  &row("DRAW", version));
      }
    });
  }
}

// The range of the versions for which 15.0 is an update includes itself.
TEST_F(ProductModeTest, AnInstalledVersionIsNoNewVersionOfItself) {
  read(product("DRAW", "14.0") + product("DRAW", "15.0", {{"updateVersion", "14.0-15.0"}}));
  installedCodes = {"{DRAW-15.0}"};
  inEveryOrder({"14.0", "15.0"}, [&] {
    EXPECT_THAT(describe({"14.0", "15.0"}),
                ElementsAre("install, install", "installed, installed"));
  });
}

// 10.1 stands beside 9.0, but first of all it updates 10.0.
TEST_F(ProductModeTest, APatchIsNoNewVersion) {
  // 10.1 qualifies twice: as a patch, since its base is 10.0, and as a version beside 9.0, by the
  // open range 9.0-. The patch wins while 10.0 is installed.
  read(package("DRAW", "9.0", "9.0") + package("DRAW", "10.0", "10.0") +
       package("DRAW", "10.1", "10.0",
               {{"updateVersion", "9.0-"}, {"uninstallVersions", "10.0,true"}}));
  installPackage("DRAW", "9.0");
  const std::string patched = installPackage("DRAW", "10.0");
  inEveryOrder({"10.0", "10.1", "9.0"}, [&] {
    EXPECT_THAT(describe({"9.0", "10.0", "10.1"}),
                ElementsAre("installed, installed", "installed, installed", "update, update"));
  });

  // Deleting the folder is enough for 10.0 to count as missing when it is resolved again. Without
  // its base 10.1 has nothing to patch, and the range 9.0- makes it a new version beside 9.0.
  std::filesystem::remove_all(patched);
  inEveryOrder({"10.0", "10.1", "9.0"}, [&] {
    EXPECT_THAT(
        describe({"9.0", "10.0", "10.1"}),
        ElementsAre("installed, installed", "install, install", "install, update, new version"));
  });
}

// The updater had an update for the patch, which was removed since.
TEST_F(ProductModeTest, APatchNeedsNoRestartForAnUpdateThatHasGone) {
  read(package("DRAW", "20.0", "20.0") + package("DRAW", "20.1", "20.0"));
  installPackage("DRAW", "20.0");
  // Left over as if from an earlier offer. Resolving has to clear it although 20.1 stays an
  // update, now because its base 20.0 is installed and not because of the updater.
  row("DRAW", "20.1").updateData.needsReboot = true;
  resolveAll();
  EXPECT_EQ(describe(row("DRAW", "20.1")), "update, update");
  EXPECT_FALSE(row("DRAW", "20.1").updateData.needsReboot);
}

TEST_F(ProductModeTest, AnErrorStaysWhenAnotherVersionIsResolved) {
  read(package("DRAW", "20.0", "20.0") + package("DRAW", "20.1", "20.0") +
       package("DRAW", "21.0", "21.0"));
  installPackage("DRAW", "20.0");
  resolveAll();
  ProductSessionData& failed = row("DRAW", "21.0");
  // Resolving 20.1 must leave this alone, though both are versions of DRAW. Resolving the row
  // itself replaces it.
  failed.setCurrentProdViewMode(ProductViewMode::ERROR);
  resolve(row("DRAW", "20.1"));
  EXPECT_EQ(failed.currentView->getCurrentProdViewMode(), ProductViewMode::ERROR);
  resolve(failed);
  EXPECT_EQ(describe(failed), "install, install");
}

TEST_F(ProductModeTest, PatchesOfOneVersionFollowEachOther) {
  read(package("DRAW", "20.0", "20.0") + package("DRAW", "20.1", "20.0") +
       package("DRAW", "20.2", "20.0"));
  const std::string isMissing = "install, install";
  const std::string isInstalled = "installed, installed";
  const std::string isUpdate = "update, update";
  // The modes are those of 20.0, 20.1 and 20.2. With 20.1 installed, 20.0 reads as missing and
  // 20.2 as an update, and the list has just 20.2, whose launch path leads into the folder of
  // 20.1. An empty version means that nothing is installed.
  const struct {
    const char* installed;
    Texts modes;
    const char* sections;
    const char* launched;
  } steps[] = {
      {"", {isMissing, isMissing, isMissing}, "newapp: DRAW 20.2; ", ""},
      {"20.0", {isInstalled, isUpdate, isUpdate}, "previous-version: DRAW 20.2; ", "20.0"},
      {"20.1", {isMissing, isInstalled, isUpdate}, "previous-version: DRAW 20.2; ", "20.1"},
      {"20.2", {isMissing, isMissing, isInstalled}, "previous-version: DRAW 20.2; ", "20.2"},
  };
  std::string folder;
  for (const auto& [installed, modes, expectedSections, launched] : steps) {
    SCOPED_TRACE(installed);
    // The steps follow one another on the same machine. If the last folder stayed, 20.0 would
    // still count as installed in the step for 20.1, which expects it to be missing.
    if (!folder.empty()) std::filesystem::remove_all(folder);
    if (*installed) folder = installPackage("DRAW", installed);
    resolveAll();
    EXPECT_EQ(describe({"20.0", "20.1", "20.2"}), modes);
    EXPECT_EQ(test::sections(rows), expectedSections);
    EXPECT_EQ(row("DRAW", "20.2").launchPath, *launched ? folder + "/App" : "");
  }
}

// A version isn't listed only where another one is listed in its place.
TEST_F(ProductModeTest, EveryInstalledProductHasARow) {
  // Of an application of its own.
  const auto version = [](const std::string& number, const std::string& base,
                          const YELMUtils::XmlFields& entries = {}) {
    // Gives the package code a suffix for its base: 9.0 gets a code starting with DRAW-9.0, and
    // both 10.0 and 10.1 one starting with DRAW-10.0. A patch thus shares the code of its base,
    // and versions of other bases don't.
    return StringUtils::StringFindAndReplace(package("DRAW", number, base, entries),
                                             "packageCode='DRAW", "packageCode='DRAW-" + base);
  };
  const YELMUtils::XmlFields replacesKept = {{"updateVersion", "9.0-"},
                                             {"uninstallVersions", "9.0"}};
  const std::string twoVersions = version("9.0", "9.0") + version("10.0", "10.0", replacesKept);
  // In the first case 10.1 is listed for 10.0, on which it builds, and 9.0 keeps a row although
  // 10.1 names it as well. In the second 11.0 names both installed versions, but 9.0 is listed
  // beside it. In the last one 11.0 names 10.1, which isn't installed, so 10.0 needs a row of its
  // own.
  const struct {
    std::set<std::string> installed;
    std::string products;
    const char* sections;
  } cases[] = {
      {{"9.0", "10.0"},
       twoVersions + version("10.1", "10.0", replacesKept),
       "previous-version: DRAW 10.1 DRAW 9.0; "},
      {{"9.0", "10.0"},
       twoVersions + version("11.0", "11.0",
                             {{"updateVersion", "9.0-"},
                              {"uninstallVersions", "9.0"},
                              {"uninstallVersions", "10.0"}}),
       "previous-version: DRAW 11.0 DRAW 9.0; "},
      {{"9.0"},
       package("DRAW", "9.0", "9.0") +
           package("DRAW", "10.0", "10.0",
                   {{"updateVersion", "9.0-"}, {"uninstallVersions", "9.0"}}) +
           package("DRAW", "10.1", "10.0"),
       "newapp: DRAW 10.1; previous-version: DRAW 9.0; "},
      {{"10.0"},
       package("DRAW", "10.0", "10.0") + package("DRAW", "10.1", "10.0") +
           package("DRAW", "11.0", "11.0",
                   {{"updateVersion", "10.0-"}, {"uninstallVersions", "10.1"}}),
       "previous-version: DRAW 11.0 DRAW 10.0; "},
  };
  for (const auto& [installed, products, sections] : cases) {
    rows.resetProductData();
    read(products);
    std::map<std::string, std::string> folders;
    for (const std::string& version : installed) folders[version] = installPackage("DRAW", version);
    resolveAll();
    EXPECT_EQ(test::sections(rows), sections);
    // Goes through the installed versions, listed or not: 10.0 isn't in the list in the first two
    // cases, but must keep its own launch path and stay removable. The folders are deleted for the
    // next case.
    for (const auto& [version, folder] : folders) {
      EXPECT_EQ(row("DRAW", version).launchPath, folder + "/App");
      EXPECT_TRUE(row("DRAW", version).canProductbeUninstalled());
      std::filesystem::remove_all(folder);
    }
  }
}

// The database keeps the version that a patch builds on.
TEST_F(ProductModeTest, AnInstalledPatchWithANewBuildIsLaunchedItself) {
  read(package("DRAW", "20.0", "20.0") + package("DRAW", "20.1", "20.0"));
  installPackage("DRAW", "20.0");
  const std::string folder = installPackage("DRAW", "20.1");
  ProductSessionData& patch = row("DRAW", "20.1");
  const struct {
    const char* installedBuild;
    const char* build;
    bool isSuppressed;
    const char* mode;
  } cases[] = {
      {"20.1.0.10", "20.1.0.9", false, "installed, installed"},
      {"20.1.0.10", "20.1.0.11", true, "installed, installed"},
      {"20.1.0.10", "20.1.0.11", false, "update, update"},
      {"20.1.0.10", "", false, "installed, installed"},
  };
  for (const auto& [installedBuild, build, isSuppressed, mode] : cases) {
    SCOPED_TRACE(build);
    test::addMetaInfo("DRAW", "20.1", {{ProductMetaInfoKey::BuildVersion, installedBuild}});
    patch.baseProduct->productVersion = build;
    panel.data.zvUpdatesSuppressed = isSuppressed;
    // Resolved twice, since the second round starts from what the first has set in the row and
    // must come to the same result.
    resolve(patch);
    resolve(patch);
    EXPECT_EQ(describe(patch), mode);
    EXPECT_EQ(patch.launchPath, folder + "/App");
  }
}

TEST_F(ProductModeTest, APatchCanLaunchWhatIsInstalledInAnotherLanguage) {
  // The language doesn't count, or there is one build for all.
  read(package("DRAW", "20.1", "20.0", {{"ignoreInstalledLang", "true"}}) +
       product(
           "FILM", "20.1", {},
           platform("OSX10-64", languageSet("packageType='zvPackage' baseVersion='20.0'", "mul"))));
  for (const char* code : {"DRAW", "FILM"}) {
    const std::string folder =
        test::installProduct(panel.machine, code, "20.0",
                             {{ProductMetaInfoKey::InstallLang, "fr_FR"},
                              {ProductMetaInfoKey::Platform, "OSX10-64"},
                              {ProductMetaInfoKey::AppLaunch, "[InstallDir]/App"}});
    resolveAll();
    EXPECT_EQ(describe(row(code, "20.1")), "update, update");
    EXPECT_EQ(row(code, "20.1").launchPath, folder + "/App");
  }
}

TEST_F(ProductModeTest, FallsBackToTheOlderKindOfBuild) {
  const auto older = [](const std::string& code) {
    return platform("OSX10", languageSet("productCode='" + code + "'"));
  };
  read(package("DRAW", "20.0", "20.0", {}, older("{A}")) +
       package("DRAW", "20.1", "20.0", {}, older("{B}")) + package("FILM", "3.0", "3.0"));
  const auto describeBuild = [&](const char* sapCode, const char* version) {
    const ProductSessionData& found = row(sapCode, version);
    return packageTypeName(found.packageType()) + ", " + describe(found);
  };
  resolveAll();
  EXPECT_EQ(describeBuild("DRAW", "20.0"), "zvPackage, install, install");
  EXPECT_EQ(describeBuild("DRAW", "20.1"), "zvPackage, install, install");

  // A patch can't build on an install of the older kind.
  installedCodes = {"{A}"};
  // {A} is the code of the older build of 20.0 alone. 20.1 still changes over to its older build,
  // as its package would need 20.0 installed as a package.
  resolveAll();
  EXPECT_EQ(describeBuild("DRAW", "20.0"), "ZORB, installed, installed");
  EXPECT_EQ(describeBuild("DRAW", "20.1"), "ZORB, install, install");

  installedCodes.clear();
  // Switched off, DRAW falls back to its older build. FILM has none, so no build is left and it
  // loses its view.
  test::setFeatures(panel.data, {{"dxv.v1.zvApps.DRAW", "off"}, {"dxv.v1.zvApps.FILM", "off"}});
  resolveAll();
  EXPECT_EQ(describeBuild("DRAW", "20.0"), "ZORB, install, install");
  EXPECT_EQ(describeBuild("FILM", "3.0"), "zvPackage, not applicable, no row");
  // What is there already stays.
  installPackage("FILM", "3.0");
  resolveAll();
  EXPECT_EQ(describeBuild("FILM", "3.0"), "zvPackage, installed, installed");
}

TEST_F(ProductModeTest, OffersTheUpdatesOfAnInstalledVersion) {
  read(product("DRAW", "1.0"));
  installedCodes = {"{DRAW-1.0}"};
  offerUpdate("Fix", "{DRAW-1.0}");
  resolveAll();
  ProductSessionData& draw = row("DRAW", "1.0");
  EXPECT_EQ(describe(draw), "update, update");
  // The cast throws if the view is of another kind. The reference is read before initProductMode()
  // runs again, as that may put a new view in its place.
  const auto& view = dynamic_cast<const ProdUpdateMode&>(*draw.currentView);
  EXPECT_THAT(view.updateDescriptions, ElementsAre("Fix: Fixes"));
  EXPECT_TRUE(view.needsReboot);

  updates.removeUpdate("Fix");
  // Marks the update as done. The row goes back to installed with a count of 0, yet the mark must
  // not hide the update that is offered next: the test doesn't reset it before the last call.
  draw.isUpdateCompleted = true;
  draw.initProductMode(&updates);
  EXPECT_EQ(describe(draw), "installed, installed");
  EXPECT_EQ(draw.updateData.applicableUpdateCount, 0);
  offerUpdate("Next", "{DRAW-1.0}");
  draw.initProductMode(&updates);
  EXPECT_EQ(describe(draw), "update, update");
}

// The user never sees the component: its update comes with the product.
TEST_F(ProductModeTest, OffersTheUpdateOfAnInvisibleComponent) {
  // DRAW depends on CORE 1.0, and the two come from different channels. The catalogue has no
  // update for DRAW itself, so its update mode below comes from CORE 1.1, whose base is installed.
  const std::string dependency = test::dependencies({{"CORE", "1.0"}});
  test::readCatalogue(
      panel,
      test::channel("qzm", package("DRAW", "20.0", "20.0", {}, "", dependency)) +
          test::channel("sti", package("CORE", "1.0", "1.0") + package("CORE", "1.1", "1.0")));
  installPackage("DRAW", "20.0");
  installPackage("CORE", "1.0");
  for (const bool isSuppressed : {false, true}) {
    panel.data.zvUpdatesSuppressed = isSuppressed;
    resolveAll();
    EXPECT_EQ(describe(row("DRAW", "20.0")),
              isSuppressed ? "installed, installed" : "update, update");
    EXPECT_EQ(describe(row("CORE", "1.1")),
              isSuppressed ? "not applicable, no row" : "update, update");
  }
}

TEST_F(ProductModeTest, IsNothingInALanguageThatTheProductLacks) {
  read(product("DRAW", "1.0"));
  panel.session.productSessionPreferences.installLanguage.set("fr_FR");
  const test::LogCapture log;
  resolveAll();
  EXPECT_EQ(describe(row("DRAW", "1.0")), "not applicable, no row");
  EXPECT_EQ(row("DRAW", "1.0").viewContext, "");
  EXPECT_TRUE(log.has(
      20, "This product is not eligible to be used in the current selected language - (fr_FR)"));
}

}  // namespace
}  // namespace velto::ProductsPanel
