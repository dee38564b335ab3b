/*
 * Sets several versions of one product side by side and checks how they affect each other: which
 * older ones an install removes, which the user is asked about and which one is offered as an
 * update. Rows are made by add(), and a test turns one into the version to install through its
 * productMode. versionsToRemove() then weighs the answers in an InstallRequest against the dialog
 * data of the catalogue, the uninstallSet and the product codes that the medium itself upgrades.
 * Rows that must stay are put in on purpose, so that a rule that reaches too far shows up.
 */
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
    // The row counts as installed in these tests until its productMode is set to INSTALL;
    // isInstalled is left alone here.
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
  // With an empty uninstallSet there is nothing to look for, and nothing is logged. Once the set
  // names versions, finding none of them installed is worth the line.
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
  // 8.0 has no row and 10.5 is still to be installed, which leaves 9.0 and 10.0. The versions must
  // be compared as numbers, since as text 9.0 would win. A row in UPDATE mode counts as installed.
  EXPECT_EQ(update.getLatestPrevVersionforAppUpdate(), &highest);
}

// 11.0 stands beside the older versions, or takes the place of 2.0.
TEST_F(VersionsTest, AnInstallRemovesWhatTheUserOrTheCatalogueWantsToGo) {
  using Names = std::vector<std::string>;
  using Options = std::vector<CurrentVersionDialogOption>;
  const Names none;
  const Names replaced = {"DRAW 2.0"};
  // The names are in text order, so 10.0 stands before 2.0.
  const Names all = {"DRAW 10.0", "DRAW 2.0", "DRAW 3.0", "DRAW 3.5"};
  const Options kept = {{"removeOld", false}};
  // A fixed box is ticked and can't be edited, so it overrules the user's no. The hidden one below
  // is unticked and not shown, so it overrules a yes.
  const Options fixed = {{"removeOld", true, true, false}};
  const Options hidden = {{"removeOld", false, false, true}};
  const InstallRequest yes{.presetOptions = {{DialogOption::REMOVE_OLD, true}}};
  const InstallRequest no{.presetOptions = {{DialogOption::REMOVE_OLD, false}}};
  // The question counts as answered but no option is given, so the catalogue's default decides;
  // without one, the old versions go.
  const InstallRequest ofAll{.answeredQuestions = {InstallQuestion::UPDATE_OPTIONS}};
  const InstallRequest referred{.isReferencedInstall = true};
  enum Kind { NEW_VERSION, REPLACEMENT, ASKED_REPLACEMENT };
  const struct {
    const char* what;
    Kind kind;
    InstallRequest request;
    Names removed;
    Options options = {};
    bool isDialogShown = true;
    bool isCurrent = true;
    bool isFeatureOn = true;
  } cases[] = {
      {"chosen", NEW_VERSION, yes, all, kept},
      {"not chosen", NEW_VERSION, no, none},
      {"not asked yet", NEW_VERSION, {}, none},
      {"fixed", NEW_VERSION, no, all, fixed},
      {"hidden", NEW_VERSION, yes, none, hidden},
      {"no dialog, no word of the catalogue", NEW_VERSION, {}, all, {}, false},
      {"no dialog, the catalogue keeps them", NEW_VERSION, {}, none, kept, false},
      {"an update all that didn't ask", NEW_VERSION, ofAll, all},
      {"the same, the catalogue keeps them", NEW_VERSION, ofAll, none, kept},
      {"for another product's sake", NEW_VERSION, referred, none, {}, false},
      {"not the current version", NEW_VERSION, yes, none, {}, true, false},
      {"feature is off", NEW_VERSION, yes, none, {}, true, true, false},
      {"replaced", REPLACEMENT, {}, replaced, {}, true, false},
      {"replaced, whatever the user says", REPLACEMENT, no, replaced},
      {"replaced, and all others chosen", REPLACEMENT, yes, all},
      {"replaced when the user agrees", ASKED_REPLACEMENT, yes, all, {}, true, false, false},
      {"replaced unless he keeps it", ASKED_REPLACEMENT, no, none, {}, true, false},
      {"not asked about its place yet", ASKED_REPLACEMENT, {}, none},
      {"replaced without a dialog", ASKED_REPLACEMENT, {}, all, {}, false, true, false},
      {"by an update all", ASKED_REPLACEMENT, ofAll, all, {}, true, true, false},
      {"asked by its own session", ASKED_REPLACEMENT, {}, none, {}, true, false},
  };
  ProductSessionData& update = add("11.0", "11.0");
  update.productMode = ProductMode::INSTALL;
  for (const char* version : {"2.0", "3.0", "10.0"}) add(version, version);
  // 3.5 differs from its base version and is still removed. The next rows must stay in all cases:
  // 10.9 shares the base version 11.0 with the update, 2.5 can't be uninstalled, 2.6 is in the
  // group XJ6, and FILM is another product.
  add("3.5", "3.0");
  add("10.9", "11.0");
  add("2.5", "2.5").canBeUninstalled = false;
  add("2.6", "2.6").baseProduct->groups = {"design", "XJ6"};
  panel.addRow("FILM", "1.0");
  // This makes 2.0 the version whose place is taken. A plain replacement removes it even without
  // the newer workflow's choice of the others.
  update.uninstallSet.emplace(ProductKey("DRAW", "2.0"), true);
  for (const auto& [what, kind, request, removed, options, isDialogShown, isCurrent, isFeatureOn] :
       cases) {
    test::setFeatures(panel.data,
                      {{"dxv.v1.apps.QZ2015UpdateWorkflow", isFeatureOn ? "ENABLED" : "OFF"}});
    update.isNewVersion = kind == NEW_VERSION;
    update.isAppUpdate = kind != NEW_VERSION;
    update.baseProduct->isInCurrentVersionGroup = isCurrent;
    // Only here does the replacement itself depend on the answer: a no removes nothing, while for
    // REPLACEMENT it still removes DRAW 2.0. All fields that a case relies on are set anew, as the
    // row is shared.
    update.baseProduct->fullAppUpdateDialogData.useCurrentVersionUpdateDialogData =
        kind == ASKED_REPLACEMENT ? "true" : "false";
    update.baseProduct->currentVersionDialogData.showDialog = isDialogShown;
    update.baseProduct->currentVersionDialogData.options = options;
    EXPECT_EQ(test::names(update.versionsToRemove(request)), removed) << what;
  }
}

// Another application may ask for it.
TEST_F(VersionsTest, AVersionBeforeTheLatestRemovesOthersOnlyForTheUser) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
  add("8.0", "8.0");
  add("10.0", "10.0").productMode = ProductMode::INSTALL;
  ProductSessionData& wanted = add("9.0", "9.0");
  wanted.productMode = ProductMode::INSTALL;
  wanted.isNewVersion = true;
  wanted.baseProduct->currentVersionDialogData.showDialog = false;
  // 10.0 is on offer, so 9.0 isn't the latest. For the latest version a missing dialog would mean
  // removal by default, but here it takes an explicit yes, and that reaches 8.0 alone.
  EXPECT_THAT(wanted.versionsToRemove({}), IsEmpty());
  EXPECT_THAT(
      test::names(wanted.versionsToRemove({.presetOptions = {{DialogOption::REMOVE_OLD, true}}})),
      ElementsAre("DRAW 8.0"));
}

TEST_F(VersionsTest, TheUserIsAskedOnlyAboutVersionsThatCanGo) {
  ProductSessionData& update = add("2.0", "2.0");
  update.productMode = ProductMode::INSTALL;
  ProductSessionData& older = add("1.0", "1.0");
  EXPECT_TRUE(update.dialogOption(DialogOption::REMOVE_OLD).show);
  // 1.0 was the only candidate, so the question about removal has no subject left. Importing its
  // preferences is still possible.
  older.canBeUninstalled = false;
  EXPECT_FALSE(update.dialogOption(DialogOption::REMOVE_OLD).show);
  EXPECT_TRUE(update.dialogOption(DialogOption::IMPORT_PREFERENCES).show);
}

TEST_F(VersionsTest, SomeProductsNeverRemoveWhatWasBoughtForGood) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
  ProductSessionData& update = add("3.0", "3.0");
  update.productMode = ProductMode::INSTALL;
  update.isNewVersion = true;
  update.baseProduct->customData["doNotAutoRemoveOlderPerpetualVersion"] = {"true"};
  ProductSessionData& bought = add("1.0", "1.0");
  bought.baseProduct->groups = {"XJ6"};
  bought.isInstalled = true;
  add("2.0", "2.0");
  InstallRequest request{.presetOptions = {{DialogOption::REMOVE_OLD, true}}};
  // While the bought version is there, a preset yes isn't enough and even 2.0 stays. With the
  // question marked as answered 2.0 goes, but 1.0 is still kept.
  EXPECT_THAT(update.versionsToRemove(request), IsEmpty());
  request.answeredQuestions = {InstallQuestion::UPDATE_OPTIONS};
  EXPECT_THAT(test::names(update.versionsToRemove(request)), ElementsAre("DRAW 2.0"));
}

TEST_F(VersionsTest, WhatItsOwnMediumRemovesIsNotTheUsersChoice) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
  ProductSessionData& update = add("3.0", "3.0");
  update.productMode = ProductMode::INSTALL;
  update.isNewVersion = true;
  // The medium names 1.0 but not 2.0. The code of FILM has no row here and must not add anything
  // to the list.
  update.localizedProduct->upgradeProductCodes = {"{DRAW-1.0}", "{FILM-1.0}"};
  for (const std::string version : {"1.0", "2.0"}) {
    const std::string code = "{DRAW-" + version + "}";
    add(version, version).localizedProduct->productCode = code;
    installedCodes.insert(code);
  }
  const InstallRequest no{.presetOptions = {{DialogOption::REMOVE_OLD, false}}};
  EXPECT_THAT(update.versionsToRemove(no), IsEmpty()) << "the catalogue doesn't want it";
  EXPECT_TRUE(update.dialogOption(DialogOption::REMOVE_OLD).isUsersChoice());
  // From here on the medium's own removal counts, so 1.0 is listed even though the user said no.
  update.baseProduct->upgradesOlderVersion = true;
  EXPECT_THAT(test::names(update.versionsToRemove(no)), ElementsAre("DRAW 1.0"));
  // The box is about all old versions. As long as 2.0 could stay while the medium removes 1.0,
  // neither a tick nor an empty box would be true. When 2.0 can't go either way, the box is shown
  // ticked and locked.
  EXPECT_FALSE(update.dialogOption(DialogOption::REMOVE_OLD).show) << "2.0 stays";
  row("DRAW", "2.0").canBeUninstalled = false;
  const CurrentVersionDialogOption box = update.dialogOption(DialogOption::REMOVE_OLD);
  EXPECT_TRUE(box.defaultValue && box.show && !box.isEditable);
  EXPECT_TRUE(update.dialogOption(DialogOption::IMPORT_PREFERENCES).isUsersChoice());

  // The others are as ever the user's, or the catalogue's.
  row("DRAW", "2.0").canBeUninstalled = true;
  EXPECT_THAT(test::names(update.versionsToRemove({})), ElementsAre("DRAW 1.0"));
  // Without a dialog the default of the catalogue applies to 2.0 as well, until the option below
  // says to keep it. 1.0 goes in both cases.
  update.baseProduct->currentVersionDialogData.showDialog = false;
  EXPECT_THAT(test::names(update.versionsToRemove({})), ElementsAre("DRAW 1.0", "DRAW 2.0"));
  update.baseProduct->currentVersionDialogData.options = {{"removeOld", false}};
  EXPECT_THAT(test::names(update.versionsToRemove({})), ElementsAre("DRAW 1.0"));

  // The row is now one to install, but its product code is still among the installed ones, and the
  // medium goes by the code.
  row("DRAW", "1.0").productMode = ProductMode::INSTALL;
  EXPECT_THAT(test::names(update.versionsToRemove({})), ElementsAre("DRAW 1.0"))
      << "it is there in another language";
}

TEST_F(VersionsTest, OnlyTheLatestVersionIsOfferedAsAnUpdate) {
  ProductSessionData& older = add("9.0", "9.0");
  ProductSessionData& latest = add("10.0", "10.0");
  // The mark alone isn't enough: 9.0 has it but 10.0 is newer, and 10.0 is the latest but doesn't
  // have it yet.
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
  // Both rows are hidden from the new apps, so what tells them apart is that 10.0 is the latest.
  latest.baseProduct->isShownInNewApps = older.baseProduct->isShownInNewApps = false;
  EXPECT_TRUE(latest.isEOLProduct());
  EXPECT_FALSE(older.isEOLProduct());
}

TEST_F(VersionsTest, KnowsWhatKindOfBuildItIs) {
  // The two builds of DRAW differ in package type, those of FILM don't; having two platforms is
  // not enough to count as several build types.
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
    // The row keeps what it learned when it was resolved, so a change of the codes shows only
    // after resolveAll(). P without {A} means that the package is there and its wrapper isn't.
    installedCodes = codes;
    resolveAll();
    EXPECT_EQ(row("DRAW", "1.0").isZORBWrappedProductInstalledWithoutZORBWrapper(),
              isWithoutWrapper)
        << testing::PrintToString(codes);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
