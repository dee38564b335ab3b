/*
 * Takes one product row, DRAW 15.0, through attaching a language set, detaching it by a reset and
 * switching its view. The panel's host answers questions about installation out of installedCodes,
 * so a test changes what is installed by filling that set and then attaching again. The results
 * are read from the row's own fields. The proxy file test builds separate rows in inner scopes,
 * because their destruction is part of what it checks.
 */
#include "catalog/ProductSessionData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "tests/support/InterfaceLayer.h"
#include "tests/support/Panel.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using testing::IsEmpty;

class ProductSessionDataTest : public testing::Test {
 protected:
  ProductSessionDataTest() {
    languageSet->productCode = "{DRAW}";
    languageSet->packageCode = "DRAW-PACKAGE";
    preferences.installLanguage.set("de_DE");
    // Italian has an entry without a page and German has none; both must end at the English page,
    // so keep these gaps.
    row.baseProduct->tutorialPages = {{"en_US", "/en"}, {"fr_FR", "/fr"}, {"it_IT", ""}};
    test::answerInstalled(panel.host, installedCodes);
    panel.host.answer("isPatchApplied", "<result><patchApplied>true</patchApplied></result>");
  }

  void attach(LocalizedProduct* set, bool forceResolve = false) {
    row.addLocalizedProductInfoInSession(set, &preferences, forceResolve, false, "");
  }

  test::Panel panel;
  std::set<std::string> installedCodes;
  AppsProductSessionPreferences preferences;
  // The row comes from the panel and languageSet from the row, so these members must stay in this
  // order. languageSet keeps the address for comparisons after the row has dropped its own
  // pointer.
  ProductSessionData& row = *panel.addRow("DRAW", "15.0");
  LocalizedProduct* const languageSet = row.localizedProduct;
};

TEST_F(ProductSessionDataTest, ALanguageSetTellsWhetherTheVersionIsInstalled) {
  // The steps share one row and run in order: the third repeats the first to show that the package
  // codes of the second are gone again, and the last empties everything.
  const struct {
    std::set<std::string> installedCodes;
    std::vector<std::string> codes;
    std::vector<std::string> packageCodes;
    bool canBeUninstalled;
  } steps[] = {
      {{"{DRAW}"}, {"{DRAW}"}, {}, true},
      // Not by the installer that could remove it.
      {{"DRAW-PACKAGE"}, {}, {"DRAW-PACKAGE"}, false},
      {{"{DRAW}"}, {"{DRAW}"}, {}, true},
      {{}, {}, {}, false},
  };
  for (const auto& [installed, codes, packageCodes, canBeUninstalled] : steps) {
    SCOPED_TRACE(testing::PrintToString(installed));
    installedCodes = installed;
    row.isInstalledInSession = true;
    attach(languageSet, true);
    EXPECT_EQ(row.isInstalled, !installed.empty());
    // The host's answer about patches is a fixed yes, yet a row that isn't installed must not
    // count as patched.
    EXPECT_EQ(row.isPatchApplied, row.isInstalled);
    EXPECT_EQ(row.isInstalledInSession, row.isInstalled);
    EXPECT_EQ(row.installedCodes, codes);
    EXPECT_EQ(row.installedPackageCodes, packageCodes);
    EXPECT_EQ(row.canBeUninstalled, canBeUninstalled);
  }
}

TEST_F(ProductSessionDataTest, TheLanguageMayBeTheNextBest) {
  // A language counts as substituted when differs is set and a language is named. With differs but
  // an empty language the row takes de_DE from the preferences and isn't marked.
  const struct {
    bool differs;
    const char* language;
    const char* installLanguage;
    bool isSubstituted;
    const char* tutorialPage;
  } cases[] = {
      {true, "fr_FR", "fr_FR", true, "/fr"},
      {false, "it_IT", "it_IT", false, "/en"},
      {true, "", "de_DE", false, "/en"},
  };
  for (const auto& [differs, language, installLanguage, isSubstituted, tutorialPage] : cases) {
    row.addLocalizedProductInfoInSession(languageSet, &preferences, false, differs, language);
    EXPECT_EQ(row.installLanguage(), installLanguage);
    EXPECT_EQ(row.isLanguageSubstituted, isSubstituted);
    EXPECT_EQ(row.baseProduct->tutorialPage, tutorialPage);
  }
  EXPECT_EQ(preferences.installLanguage.get(), "de_DE") << "the row has a copy";
}

TEST_F(ProductSessionDataTest, KeepsTheLanguageSetOfWhatThisRunInstalled) {
  row.isInstalledInSession = true;
  attach(nullptr);
  EXPECT_EQ(row.localizedProduct, languageSet);
  EXPECT_EQ(row.installLanguage(), "en_US");
  row.isInstalled = true;
  attach(nullptr, true);
  EXPECT_EQ(row.localizedProduct, nullptr);
  EXPECT_EQ(row.installLanguage(), "de_DE");
  EXPECT_TRUE(row.isInstalled) << "only a reset clears it";
}

TEST_F(ProductSessionDataTest, AResetDetachesTheLanguageSetUnlessItIsInUse) {
  // The free case must come last: it detaches the set, which the two cases in use expect to find,
  // and the checks after the loop need it gone.
  for (const auto& [isBusy, isInstalledInSession] :
       {std::pair(true, false), std::pair(false, true), std::pair(false, false)}) {
    std::optional<RowClaim> install;
    // The claim lasts until the end of this pass, so the row is no longer busy in the next one.
    if (isBusy) install.emplace(row.workers, RowWork::INSTALL);
    row.isInstalledInSession = isInstalledInSession;
    row.isNewVersion = row.isAppUpdate = row.isInstalled = row.isPatchApplied = true;
    row.requestingClient = "Other";
    row.installedCodes = row.installedPackageCodes = {"A"};
    row.productMode = ProductMode::UPDATE;
    row.setCurrentProdViewMode(ProductViewMode::UPDATE);
    row.resetLocalizedProductInformation();
    const bool isInUse = isBusy || isInstalledInSession;
    EXPECT_EQ(row.localizedProduct, isInUse ? languageSet : nullptr);
    EXPECT_EQ(row.sessionPreferences != nullptr, isInUse);
    EXPECT_FALSE(row.isNewVersion || row.isAppUpdate || row.isInstalled || row.isPatchApplied);
    EXPECT_EQ(row.requestingClient, "VORQ");
    EXPECT_THAT(row.installedCodes, IsEmpty());
    EXPECT_THAT(row.installedPackageCodes, IsEmpty());
    EXPECT_EQ(row.productMode, ProductMode::NOT_APPLICABLE);
    EXPECT_EQ(row.currentView->getCurrentProdViewMode(), ProductViewMode::UPDATE);
  }
  EXPECT_FALSE(row.isZVProduct());
  EXPECT_EQ(row.packageType(), DeploymentType::UNKNOWN);
  EXPECT_EQ(row.installLanguage(), "");
}

TEST_F(ProductSessionDataTest, AViewStaysWhileItsKindIsAskedFor) {
  using enum ProductViewMode;
  const struct {
    ProductViewMode view;
    ProductViewMode shown;
    bool stays;
  } cases[] = {{INSTALL, INSTALL, true},    {INSTALLED, INSTALLED, true},
               {UPDATE, UPDATE, true},      {ERROR, ERROR, true},
               {PROGRESS, PROGRESS, true},  {INSTALL_COMPLETE, INSTALL_COMPLETE, true},
               {NEW_VERSION, UPDATE, false}};
  for (const auto& [view, shown, stays] : cases) {
    row.setCurrentProdViewMode(view);
    // The text marks the view object: a fresh view has an empty rowXml, so finding the text again
    // means that the view was kept. NEW_VERSION is shown by an UPDATE view, so asking for it twice
    // builds the view again.
    row.currentView->rowXml = "first";
    row.setCurrentProdViewMode(view);
    EXPECT_EQ(row.currentView->getCurrentProdViewMode(), shown);
    EXPECT_EQ(row.currentView->rowXml, stays ? "first" : "") << static_cast<int>(view);
  }
  row.setCurrentProdViewMode(NO_ROW);
  EXPECT_EQ(row.currentView, nullptr);
}

TEST_F(ProductSessionDataTest, ItsOwnProxyFileGoesWithIt) {
  const std::string own = panel.machine.write("own/proxy.xml", "");
  const std::string next = panel.machine.write("next/proxy.xml", "");
  const std::string installers = panel.machine.write("installed/proxy.xml", "");
  {
    ProductSessionData other(nullptr);
    other.setNonZorbProxyFilePath(own);
    other.isProxyFileCreated = true;
    // Replacing the path deletes the file the row had created. The mark of ownership must not pass
    // to the new path, or the destructor would delete the installer's file as well.
    other.setNonZorbProxyFilePath(installers);
    EXPECT_FALSE(std::filesystem::exists(own));
  }
  EXPECT_TRUE(std::filesystem::exists(installers));
  {
    ProductSessionData other(nullptr);
    other.setNonZorbProxyFilePath(next);
    other.isProxyFileCreated = true;
  }
  EXPECT_FALSE(std::filesystem::exists(next));
}

TEST_F(ProductSessionDataTest, UpdatesAreACategoryOfTheirOwn) {
  row.baseProduct->categories = {{"100", "Photo"}};
  EXPECT_TRUE(row.isProductIncludedInCategory("Photo"));
  EXPECT_FALSE(row.isProductIncludedInCategory("UpdateOnlyFiler"));
  // The catalogue gives the row no such category; the update mode alone puts it there.
  row.productMode = ProductMode::UPDATE;
  EXPECT_TRUE(row.isProductIncludedInCategory("UpdateOnlyFiler"));
}

}  // namespace
}  // namespace velto::ProductsPanel
