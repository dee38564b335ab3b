#include "catalog/ResolveCommands.h"

#include "tests/catalog/ResolveFixture.h"
#include "tests/support/Participants.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using test::languageSet;
using test::package;
using test::platform;
using test::product;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class ResolveCommandsTest : public test::ResolveFixture {};

TEST_F(ResolveCommandsTest, TakeTheNextBestLanguage) {
  read(product("DRAW", "1.0", {}, platform("OSX10", languageSet("") + languageSet("", "de_AT"))) +
       product("FILM", "1.0", {}, platform("OSX10", languageSet("", "de_DE"))));
  const struct {
    const char* sapCode;
    const char* asked;
    const char* language;
    bool isSubstituted;
  } cases[] = {
      {"DRAW", "de_AT", "de_AT", false},
      {"DRAW", "de_DE", "en_US", true},
      {"DRAW", "fr_FR", "", false},
      {"FILM", "ja_JP", "", false},
  };
  for (const auto& [sapCode, asked, language, isSubstituted] : cases) {
    SCOPED_TRACE(asked);
    ProductSessionData& found = row(sapCode, "1.0");
    resolve(found, asked);
    EXPECT_EQ(found.localizedProduct ? found.localizedProduct->name : "", language);
    EXPECT_EQ(found.isLanguageSubstituted, isSubstituted);
    EXPECT_EQ(found.isProductApplicable(), *language != 0);
  }
}

// The first build, which is refused, lacks the language of the one that takes its place.
TEST_F(ResolveCommandsTest, FallBackEachTime) {
  read(package("DRAW", "1.0", "1.0", {},
               platform("OSX10", languageSet("") + languageSet("", "de_DE"))));
  test::setFeatures(panel.data, {{"dxv.v1.zvApps.DRAW", "off"}});
  panel.session.productSessionPreferences.installLanguage.set("de_DE");
  for (int run = 0; run < 2; ++run) {
    resolveAll();
    EXPECT_EQ(row("DRAW", "1.0").productMode, ProductMode::INSTALL);
    EXPECT_EQ(row("DRAW", "1.0").installLanguage(), "de_DE");
  }
}

TEST_F(ResolveCommandsTest, TakeTheBuildThatIsInstalled) {
  read(product("DRAW", "1.0", {},
               platform("OSX10-64", languageSet("productCode='{64}'")) +
                   platform("OSX10", languageSet("productCode='{32}'"))));
  const ProductSessionData& draw = row("DRAW", "1.0");
  const auto chosen = [&] {
    resolveAll();
    return draw.baseProduct->platformId + (draw.isInstalled ? " installed" : "");
  };
  EXPECT_EQ(chosen(), "OSX10-64");
  installedCodes = {"{32}"};
  EXPECT_EQ(chosen(), "OSX10 installed");
  installedCodes = {"{32}", "{64}"};
  EXPECT_EQ(chosen(), "OSX10-64 installed");
  installedCodes.clear();
  EXPECT_EQ(chosen(), "OSX10-64");

  panel.host.answer("getIfProdPartiallyInstalled", [](const MessageObject& message) {
    return test::asksAbout(message, "{32}") ? test::kInstalled : "";
  });
  EXPECT_EQ(chosen(), "OSX10") << "an install that wasn't finished goes on";
}

// The first build lacks the language in which 1.0 is installed.
TEST_F(ResolveCommandsTest, TakeTheBuildThatUpdatesTheInstalledVersion) {
  const std::string build = "packageType='zvPackage' baseVersion='1.0'";
  read(package("DRAW", "1.1", "1.0", {},
               platform("OSX10", languageSet(build) + languageSet(build, "de_DE"))));
  installPackage("DRAW", "1.0", "de_DE", "OSX10");
  panel.session.productSessionPreferences.installLanguage.set("de_DE");
  resolveAll();
  EXPECT_EQ(row("DRAW", "1.1").productMode, ProductMode::UPDATE);
}

// "Setup" is told to install that build with a product that needs the component.
TEST_F(ResolveCommandsTest, KeepTheFirstBuildOfAnInternalComponent) {
  const std::string build = languageSet("packageType='zvPackage' baseVersion='1.0'");
  readCatalogue(panel,
                test::channel("sti", package("CORE", "1.1", "1.0", {}, platform("OSX10", build))));
  installPackage("CORE", "1.0", "en_US", "OSX10");
  resolveAll();
  EXPECT_EQ(row("CORE", "1.1").baseProduct->platformId, "OSX10-64");
}

TEST_F(ResolveCommandsTest, FixDependenciesToTheirHighestPatch) {
  const std::string dependencies =
      test::dependencies({{"PART", "1.0"}, {"NONE", "1.0"}, {"CORE", "1.0"}, {"CORE", "1.0"}});
  read(package("DRAW", "1.0", "1.0", {}, "", dependencies) + package("CORE", "1.0.9", "1.0") +
       package("CORE", "1.0.10", "1.0") + package("CORE", "2.0", "2.0") + product("PART", "1.0"));
  ProductSessionData& draw = row("DRAW", "1.0");
  for (int run = 0; run < 2; ++run) {
    resolveAll();
    EXPECT_THAT(draw.dependencies, ElementsAre(Pair("CORE", "1.0.10"), Pair("PART", "1.0")));
  }
  panel.session.productSessionPreferences.installLanguage.set("fr_FR");
  resolveAll();
  EXPECT_THAT(draw.dependencies, IsEmpty());
}

// The build that takes the place of the first one needs nothing.
TEST_F(ResolveCommandsTest, FixTheDependenciesOfTheBuildThatIsChosen) {
  read(package("DRAW", "1.0", "1.0", {}, platform("OSX10", languageSet("productCode='{DRAW}'")),
               test::dependencies({{"CORE", "1.0"}})) +
       package("CORE", "1.0", "1.0"));
  resolveAll();
  ProductSessionData& draw = row("DRAW", "1.0");
  EXPECT_THAT(draw.dependencies, ElementsAre(Pair("CORE", "1.0")));
  EXPECT_TRUE(draw.fallbackToNextPlatform());
  EXPECT_THAT(draw.dependencies, IsEmpty());
  {
    const RowClaim install(draw.workers, RowWork::INSTALL);
    resolveAll();
  }
  EXPECT_THAT(draw.dependencies, IsEmpty());
  resolve(draw);
  EXPECT_THAT(draw.dependencies, ElementsAre(Pair("CORE", "1.0")));
}

TEST_F(ResolveCommandsTest, EndWithTheList) {
  ResolveAndRefreshAllProductsCommand command;
  FacadeWrapper::getInstance()->registerCommand("RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND",
                                                &command);
  const test::SentNotifications sent;
  notify(
      notifications::ResolveAndRefreshAllProductsCommand::RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND);
  EXPECT_THAT(sent.names(), ElementsAre("RESOLVE_AND_REFRESH_ALL_PRODUCTS_COMMAND",
                                        "RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND",
                                        "RESOLVE_ALL_STANDALONE_PATCHES_COMMAND",
                                        "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
}

TEST_F(ResolveCommandsTest, RefuseWhatIsNoRow) {
  const test::LogCapture log;
  const ResolveLanguageRequest request;
  test::send("RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND");
  notify(notifications::ResolveInstallLanguageForProductSession::
             RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
         &request);
  test::send("RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND");
  EXPECT_TRUE(log.has(40, "Invalid input in resolving single prod session"));
  EXPECT_TRUE(log.has(40, "Invalid prod session in the input. Some error"));
  EXPECT_TRUE(log.has(40, "Invalid input in resolving single product dependencies."));
}

// A row as one finds it while its workflow runs.
class BusyRowsTest : public test::ResolveFixture {
 protected:
  void setBusy(ProductSessionData& row) {
    work.emplace_back(row.workers, RowWork::INSTALL);
    row.productMode = ProductMode::INSTALL;
    row.setCurrentProdViewMode(ProductViewMode::PROGRESS);
  }
  std::list<RowClaim> work;
  // Whether everything is as setBusy() left it.
  static bool isUntouched(const ProductSessionData& row) {
    return row.productMode == ProductMode::INSTALL && row.localizedProduct &&
           row.currentView->getCurrentProdViewMode() == ProductViewMode::PROGRESS;
  }
};

TEST_F(BusyRowsTest, KeepTheirModeAndView) {
  read(product("DRAW", "1.0", {},
               platform("OSX10", languageSet("productCode='{DRAW}'", "en_US",
                                             test::dependencies({{"CORE", "1.0"}})))) +
       product("DRAW", "2.0", {{"updateVersion", "1.0"}, {"uninstallVersions", "1.0,true"}}) +
       product("CORE", "1.0"));
  installedCodes = {"{DRAW}"};
  resolveAll();
  ProductSessionData& draw = row("DRAW", "1.0");
  ProductSessionData& newer = row("DRAW", "2.0");
  EXPECT_TRUE(newer.isAppUpdate);
  setBusy(draw);
  setBusy(newer);
  draw.dependencies.clear();
  for (const bool forceResolve : {false, true}) {
    resolveAll(forceResolve);
    EXPECT_TRUE(isUntouched(draw));
    EXPECT_TRUE(isUntouched(newer));
    EXPECT_TRUE(newer.isAppUpdate);
  }
  EXPECT_THAT(draw.dependencies, ElementsAre(Pair("CORE", "1.0")));
}

TEST_F(BusyRowsTest, KeepTheUpdateThatBelongsToNoProduct) {
  read(product("DRAW", "1.0"));
  installedCodes = {"{DRAW-1.0}"};
  offerUpdate("Viewer", "{DRAW-1.0}", "STI");
  rows.createAllStandAlondProducts(&panel.session);
  resolveAll();
  ProductSessionData& viewer = *rows.getAllStandAloneProductsList().at(0);
  EXPECT_EQ(viewer.productMode, ProductMode::UPDATE);
  EXPECT_EQ(viewer.viewContext, "Viewer");
  RowClaim update(viewer.workers, RowWork::INSTALL);
  viewer.setCurrentProdViewMode(ProductViewMode::PROGRESS);
  resolveAll(true);
  EXPECT_EQ(viewer.productMode, ProductMode::UPDATE);
  EXPECT_EQ(viewer.currentView->getCurrentProdViewMode(), ProductViewMode::PROGRESS);

  // The session asks for its updates before it starts.
  viewer.populateUpdateSessionData(&updates);
  EXPECT_EQ(viewer.updateData.applicableUpdateCount, 1);

  update.giveBack();
  installedCodes.clear();
  resolveAll(true);
  EXPECT_EQ(viewer.productMode, ProductMode::NOT_APPLICABLE);
  EXPECT_EQ(viewer.currentView, nullptr);
}

TEST_F(BusyRowsTest, WhatThisRunInstalledIsKnownWhicheverBuildItIs) {
  read(product("DRAW", "1.0", {},
               platform("OSX10-64", languageSet("productCode='{64}'")) +
                   platform("OSX10", languageSet("productCode='{32}'"))));
  ProductSessionData& draw = row("DRAW", "1.0");
  for (const char* code : {"{64}", "{32}"}) {
    installedCodes = {code};
    draw.isInstalledInSession = true;
    resolveAll(true);
    EXPECT_TRUE(draw.isInstalledInSession) << code;
  }
  installedCodes.clear();
  resolveAll(true);
  EXPECT_FALSE(draw.isInstalledInSession);
}

TEST_F(BusyRowsTest, WhatThisRunInstalledIsResolvedOnlyWhenAsked) {
  read(product("DRAW", "1.0"));
  resolveAll();
  ProductSessionData& draw = row("DRAW", "1.0");
  draw.setProdModeInstalled();
  draw.isInstalledInSession = true;
  panel.session.productSessionPreferences.installLanguage.set("fr_FR");
  resolveAll(false);
  EXPECT_EQ(draw.productMode, ProductMode::INSTALLED);
  EXPECT_EQ(draw.installLanguage(), "en_US");
  resolveAll(true);
  EXPECT_EQ(draw.productMode, ProductMode::NOT_APPLICABLE);
}

}  // namespace
}  // namespace velto::ProductsPanel
