#include "catalog/Versions.h"
#include "sessions/SingleProductSession.h"
#include "tests/catalog/ResolveFixture.h"

namespace velto::ProductsPanel {
namespace {

using test::package;

// 20.1 and 20.2 are patches of 20.0. So would 20.3 be, but for its kind of package. 21.0 is the
// next version.
class ProductsContainerPatchesTest : public test::ResolveFixture {
 protected:
  ProductsContainerPatchesTest() {
    read(package("DRAW", "20.0", "20.0") + package("DRAW", "20.1", "20.0") +
         package("DRAW", "20.2", "20.0") + package("DRAW", "21.0", "21.0") +
         test::product("DRAW", "20.3", {},
                       test::platform("OSX10-64", test::languageSet("baseVersion='20.0'"))) +
         package("FILM", "20.9", "20.0"));
    resolveAll();
  }

  ProductSessionData* version(const std::string& version) {
    return version.empty() ? nullptr : &row("DRAW", version);
  }
};

TEST_F(ProductsContainerPatchesTest, TheCatalogueHasPatchesOfAVersion) {
  const struct {
    const char* version;
    bool hasNewer;
    const char* highest;
  } cases[] = {{"20.0", true, "20.2"},
               {"20.1", true, "20.2"},
               {"20.2", false, "20.2"},
               {"20.3", false, "20.3"},
               {"21.0", false, "21.0"}};
  for (const auto& [name, hasNewer, highest] : cases) {
    EXPECT_EQ(rows.updateAvailableForZVProduct(version(name)), hasNewer) << name;
    EXPECT_EQ(rows.getHighestAvailablePatchVersion(version(name)), version(highest)) << name;
  }
  version("20.2")->localizedProduct = nullptr;
  EXPECT_FALSE(rows.updateAvailableForZVProduct(version("20.1"))) << "not in this language";
}

TEST_F(ProductsContainerPatchesTest, TheDatabaseKnowsWhichVersionIsThere) {
  const struct {
    std::vector<const char*> installed;
    const char* version;
    const char* newerPatch;
    const char* installedVersion;
  } cases[] = {
      {{}, "20.1", "", ""},
      {{"20.1"}, "20.0", "20.1", ""},
      {{"20.1"}, "20.1", "", "20.1"},
      {{"20.1", "21.0"}, "20.2", "", "20.1"},
      {{"20.1", "21.0"}, "21.0", "", "21.0"},
      {{"20.1", "20.2"}, "20.0", "20.2", ""},
      {{"20.0", "19.9"}, "20.1", "", "20.0"},
      {{"20.3"}, "20.0", "20.2", ""},  // the catalogue has no "zvPackage" of it
      {{"20.3"}, "20.2", "", "20.3"},
      {{"22.0"}, "21.0", "", ""},
  };
  for (const auto& [installed, name, newerPatch, installedVersion] : cases) {
    SCOPED_TRACE(testing::PrintToString(installed) + " for " + name);
    std::vector<std::string> folders;
    for (const char* version : installed) folders.push_back(installPackage("DRAW", version));
    EXPECT_EQ(rows.patchInstalledForZVProduct(version(name)), version(newerPatch));
    EXPECT_EQ(rows.getInstalledVersionForZVProduct(version(name)), installedVersion);
    for (const std::string& folder : folders) std::filesystem::remove_all(folder);
  }
}

TEST_F(ProductsContainerPatchesTest, AVersionMayBeThereInAnotherLanguageOnly) {
  installPackage("DRAW", "20.1");
  for (const char* name : {"20.0", "20.1"}) {
    version(name)->sessionPreferences->installLanguage.set("fr_FR");
  }
  EXPECT_EQ(rows.patchInstalledForZVProduct(version("20.0")), version("20.1"));
  EXPECT_EQ(rows.getInstalledVersionForZVProduct(version("20.1")), "");
}

// "Setup" has installed a version that the catalogue lacks, such as a patch that the maker has
// withdrawn.
TEST_F(ProductsContainerPatchesTest, ARowStandsForALaterVersionThatTheCatalogueLacks) {
  const struct {
    const char* description;
    std::vector<const char*> listed;  // patches of 1.0, and the next version 2.0
    const char* installed;
    const char* row;  // stands for the installed version
  } cases[] = {
      {"only the base version is left", {"1.0"}, "1.1", "1.0"},
      {"there is a later patch", {"1.0", "1.2"}, "1.1", "1.0"},
      {"there is an earlier patch", {"1.0", "1.1"}, "1.2", "1.1"},
      {"there are only later ones", {"1.2", "1.3"}, "1.1", "1.3"},
      {"it is listed", {"1.0", "1.1"}, "1.1", "1.1"},
  };
  for (const auto& [description, listed, installed, name] : cases) {
    SCOPED_TRACE(description);
    rows.resetProductData();
    std::string products = package("PLAY", "2.0", "2.0", {{"updateVersion", "1.0-1.9"}});
    for (const char* version : listed) products += package("PLAY", version, "1.0");
    read(products);
    const std::string folder = installPackage("PLAY", installed);
    resolveAll();

    std::vector<ProductSessionData*> there;
    rows.getInstalledProdSessions(there);
    ASSERT_THAT(there, testing::ElementsAre(&row("PLAY", name)));
    EXPECT_EQ(there[0]->installedVersion(), installed);
    EXPECT_TRUE(there[0]->isOnMachine());
    EXPECT_EQ(there[0]->launchPath, folder + "/App");
    for (const char* version : listed) {
      const ProductSessionData& other = row("PLAY", version);
      EXPECT_EQ(other.isProdInUpdateMode(), compareVersions(installed, version) < 0) << version;
      EXPECT_FALSE(other.isMissing()) << version;
      EXPECT_FALSE(other.hasPredecessor()) << version;
    }
    EXPECT_TRUE(row("PLAY", "2.0").hasPredecessor());
    std::vector<BaseProduct::InstalledProdInfo> records;
    rows.getInstalledProductInfo("PLAY", records);
    EXPECT_EQ(std::ranges::count(records, folder + "/App",
                                 &BaseProduct::InstalledProdInfo::appLaunchPath),
              there[0]->isInstalled ? 1 : 0);
    std::filesystem::remove_all(folder);
  }
}

TEST_F(ProductsContainerPatchesTest, OnePatchOfAVersionIsInstalledAtATime) {
  ProductSessionData* const busy = version("20.1");
  EXPECT_EQ(rows.getZVProductPatchUpdateSession(version("20.0")), nullptr);
  SingleProductSession* const session = panel.productSessions.addProductSessionAndProductProxy(
      "S", std::make_unique<SingleProductSession>(busy, ZV_UPDATE_WORKFLOW));
  panel.productSessions.addProductViewVoAndProductProxy(busy->viewContext, session);
  for (const char* name : {"20.0", "20.2"}) {
    EXPECT_EQ(rows.getZVProductPatchUpdateSession(version(name)), session) << name;
  }
  for (const char* name : {"20.1", "21.0"}) {
    EXPECT_EQ(rows.getZVProductPatchUpdateSession(version(name)), nullptr) << name;
  }
  session->rowClaim.giveBack();
  EXPECT_EQ(rows.getZVProductPatchUpdateSession(version("20.0")), nullptr)
      << "its workflow has ended";
}

TEST_F(ProductsContainerPatchesTest, OnlyApplicableVersionsCanBeTheLatest) {
  const auto latest = [&] { return rows.findRow({"DRAW", ""}); };
  EXPECT_EQ(latest(), version("21.0"));
  version("21.0")->productMode = ProductMode::NOT_APPLICABLE;
  rows.updateLatestVersionMapForProduct("DRAW");
  EXPECT_EQ(latest(), version("20.3"));
  EXPECT_TRUE(rows.isLatestVersionProd({"DRAW", "20.3"}));

  // Here the mode doesn't count.
  rows.ignoreProductForLatestVersion("DRAW", version("20.3"));
  EXPECT_EQ(latest(), version("21.0"));
  rows.ignoreProductForLatestVersion("DRAW", version("21.0"));
  EXPECT_EQ(latest(), version("20.3"));

  for (ProductSessionData* row : rows.getAllRows()) row->productMode = ProductMode::NOT_APPLICABLE;
  rows.updateLatestVersionMapForProduct("DRAW");
  EXPECT_EQ(latest(), nullptr);
  EXPECT_FALSE(rows.isLatestVersionProd({"DRAW", "21.0"}));
  rows.updateLatestVersionMapForProduct("NONE");
}

}  // namespace
}  // namespace velto::ProductsPanel
