/*
 * Checks blockInstallationIfRequired, which holds back an install while an installed version that
 * the catalogue names has an older build than the one given there. The fixture installs three
 * versions of DRAW at build 9.0, so nothing blocks until a test lowers one of them. Tests either
 * call the function with a BlockingInstallVO or reach it by confirming an app update. They then
 * click a button of the dialog and look at the notifications, the recorded event and the products
 * left in the run.
 */
#include <gmock/gmock.h>

#include "operations/BlockingInstall.h"
#include "tests/operations/Prompts.h"
#include "tests/support/InterfaceLayer.h"
#include "updates/UpdateAllSessionData.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

const std::string kText = "$$$/VORQ/AppsPanel/";

class BlockingInstallTest : public test::PromptTest {
 protected:
  BlockingInstallTest() {
    listen({"HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND",
            "HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND"});
    row->productMode = ProductMode::INSTALL;
    // The lowest builds that don't block: 4.0.1 for version 0.4 and 6.0.1 for 0.6. Version 0.5 is
    // installed below but isn't named here, so its build doesn't matter.
    row->baseProduct->baseCompatibleVersions = {{"0.4", "4.0.1"}, {"0.6", "6.0.1"}};
    for (const char* version : {"0.4", "0.5", "0.6"}) install("DRAW", version, "9.0");
  }

  // With that build of its application; without one the application isn't found.
  void install(const std::string& sapCode, const std::string& version, const std::string& build) {
    // An existing row is used again, so a test can call this a second time to change the build of
    // a version that the constructor installed.
    ProductSessionData* installed = panel.session.productsContainer->findRow({sapCode, version});
    if (installed == nullptr) installed = panel.addRow(sapCode, version);
    const std::string id = "test." + sapCode + version;
    // An empty build takes away the id and writes no bundle. The files of an earlier call stay on
    // the disk, but the row no longer leads to them.
    installed->localizedProduct->bundleId = build.empty() ? "" : id;
    if (build.empty()) return;
    panel.machine.writeBundle("Applications/" + sapCode + version + ".app",
                              {{"CFBundleIdentifier", id}, {"CFBundleVersion", build}});
  }

  // Of the one event.
  void expectEvent(const std::string& name, const char* action) {
    // ASSERT keeps events[0] from being read when there is none. It leaves only this helper; the
    // test itself goes on.
    ASSERT_THAT(events, SizeIs(1));
    EXPECT_EQ(events[0].eventName, name);
    EXPECT_EQ(events[0].eventSubCode, "Incompatible");
    EXPECT_THAT(events[0].extraAttributes, ElementsAre(Pair(name + "_ACTION_PVALUE", action)));
  }
};

TEST_F(BlockingInstallTest, AnInstalledVersionMayBeTooOld) {
  // Builds compare part by part as numbers: 4.1 is above 4.0.1, and 10.0 is above 6.0.1, though as
  // a text it would come first. A named version whose application can't be found blocks too. FILM
  // 0.4 has an old build but is another product than the row's, so it doesn't count.
  const struct {
    const char* sapCode;
    const char* version;
    const char* build;
    bool isBlocked;
  } cases[] = {
      {"DRAW", "0.4", "4.0.1", false}, {"DRAW", "0.4", "4.0.0", true},
      {"DRAW", "0.4", "4.1", false},   {"DRAW", "0.6", "6.0.0", true},
      {"DRAW", "0.6", "10.0", false},  {"DRAW", "0.6", "", true},
      {"DRAW", "0.5", "0.1", false},  // the catalogue doesn't name it
      {"FILM", "0.4", "0.1", false},
  };
  BlockingInstallVO request{.productSessionData = row, .productSession = session};
  for (const auto& [sapCode, version, build, isBlocked] : cases) {
    SCOPED_TRACE(std::string(sapCode) + " " + version + " " + build);
    install(sapCode, version, build);
    EXPECT_EQ(blockInstallationIfRequired(&request), isBlocked);
    ASSERT_EQ(dialog() != nullptr, isBlocked);
    // Closes the dialog, or the next case that expects none would still find this one.
    if (isBlocked) click("primary");
    // Back to a build that's new enough. Otherwise DRAW 0.6, left without its application, would
    // block the case of DRAW 0.5 that follows.
    install(sapCode, version, "9.0");
  }
}

// The user has chosen its folder, where it isn't found by its name.
TEST_F(BlockingInstallTest, AnInstalledVersionCountsWhereverItIs) {
  BlockingInstallVO request{.productSessionData = row, .productSession = session};
  ProductSessionData* const installed = panel.session.productsContainer->findRow({"DRAW", "0.6"});
  std::filesystem::remove_all(panel.machine / "Applications/DRAW0.6.app");
  for (const auto& [build, isBlocked] : {std::pair{"6.0.1", false}, {"6.0.0", true}}) {
    // This bundle has no identifier, so only launchPath leads to it. The path names the program
    // inside, while the build stands in the bundle around it.
    installed->launchPath =
        panel.machine.writeBundle("Games/DRAW.app", {{"CFBundleVersion", build}}) +
        "/Contents/MacOS/DRAW";
    EXPECT_EQ(blockInstallationIfRequired(&request), isBlocked) << build;
  }
}

// Since the list was made.
TEST_F(BlockingInstallTest, TheUserMayHaveMovedAnInstalledVersionOrThrownItAway) {
  BlockingInstallVO request{.productSessionData = row, .productSession = session};
  ProductSessionData* const installed = panel.session.productsContainer->findRow({"DRAW", "0.6"});
  installed->isInstalled = true;
  installed->localizedProduct->productCode = "{DRAW}";
  // The stored path leads to the folder that the next line removes. The build can then only come
  // from the place that the interface layer reports for the product code.
  installed->launchPath = panel.machine / "Applications/DRAW0.6.app/Contents/MacOS/DRAW";
  std::filesystem::remove_all(panel.machine / "Applications/DRAW0.6.app");
  std::set<std::string> installedCodes{"{DRAW}"};
  test::answerInstalled(panel.host, installedCodes);
  const std::string program = panel.machine.write("Games/DRAW.app/Contents/MacOS/DRAW", "");
  panel.host.answer("getLaunchPathForZORBProductCodes",
                    "<output><launchPath>" + program + "</launchPath></output>");
  for (const auto& [build, isBlocked] : {std::pair{"6.0.1", false}, {"6.0.0", true}}) {
    panel.machine.writeBundle("Games/DRAW.app", {{"CFBundleVersion", build}});
    EXPECT_EQ(blockInstallationIfRequired(&request), isBlocked) << build;
  }

  std::filesystem::remove_all(panel.machine / "Games");
  installedCodes.clear();
  EXPECT_FALSE(blockInstallationIfRequired(&request)) << "nothing is there";
}

// The user confirms the update, and then learns that it can't be.
TEST_F(BlockingInstallTest, TheUserGoesBackOrGivesUp) {
  // OK gives up the install and Back returns to the app update prompt. Which notification does
  // this depends on the deployment type.
  const struct {
    DeploymentType packageType;
    const char* button;
    const char* action;
    const char* step;
  } cases[] = {
      {kZorb, "primary", "OK", "PRODUCT_CANCEL_CLICKED"},
      {kZV, "primary", "OK", "CANCEL_ZV_PRODUCT_OPERATION"},
      {kZorb, "secondary", "Back", "CHECK_FOR_APP_UPDATE_PROMPT"},
      {kZV, "secondary", "Back", "ZV_SHOW_APP_UPDATE_PROMPT_STATE"},
  };
  install("DRAW", "0.6", "6.0.0");
  row->isAppUpdate = true;
  row->baseProduct->family = "Draw {0}";
  // The expected texts show how placeholders are filled: one {0} in the title, two {0} and one {1}
  // in the body. Those left over stay as they are, and so does the {0} that the family name brings
  // along.
  panel.manager.localizedTexts = {
      {kText + "CannotInstall", "{0} needs {0}"},
      {kText + "CompatibilityBlockMessage", "{0}: update {1} for {0} {1}"}};
  row->baseProduct->fullAppUpdateDialogData.useCurrentVersionUpdateDialogData = "true";
  for (const auto& [packageType, button, action, step] : cases) {
    SCOPED_TRACE(step);
    ask("CHECK_FOR_APP_UPDATE", packageType);
    // This click confirms the update. No step follows and no event is recorded yet, because the
    // blocking dialog takes the place of the prompt.
    EXPECT_THAT(click("primary"), IsEmpty());
    EXPECT_THAT(events, IsEmpty());
    ASSERT_NE(dialog(), nullptr);
    EXPECT_EQ(dialog()->title, "DRAW 1 needs {0}");
    EXPECT_EQ(dialog()->bodyText, "DRAW 1: update Draw {0} for DRAW 1 {1}");
    EXPECT_EQ(dialog()->primaryButton.text, kText + "OKButton");
    EXPECT_EQ(dialog()->secondaryButton.text, kText + "BackButton");

    EXPECT_THAT(click(button), ElementsAre(step));
    expectEvent("VORQ_APPS_PANEL_DRAVANEUPDATE_Dialog", action);
    EXPECT_EQ(dialog(), nullptr);
  }
}

TEST_F(BlockingInstallTest, AnUpdateAllGoesOnWithoutTheProduct) {
  install("DRAW", "0.6", "6.0.0");
  ProductSessionData* const film = panel.addRow("FILM", "1");
  ProductSessionData* const font = panel.addRow("FONT", "1");
  UpdateAllSessionData& run =
      *panel.allSessions.updateAllRuns.emplace_back(std::make_unique<UpdateAllSessionData>());
  // The blocked row stands in the middle, so the check after Skip also shows that the others keep
  // their order.
  run.products = {film, row, font};
  // It has the run instead of a session. Back sends the address of this object, so it has to live
  // until the clicks are done.
  BlockingInstallVO request{.productSessionData = row, .updateAllData = &run};
  ASSERT_TRUE(blockInstallationIfRequired(&request));
  EXPECT_EQ(dialog()->primaryButton.text, kText + "SkipAndConinue");
  click("secondary");
  expectEvent("VORQ_APPS_PANEL_DRAVANEUPDATEALL_Dialog", "Back");
  EXPECT_THAT(run.products, ElementsAre(film, row, font));

  ASSERT_TRUE(blockInstallationIfRequired(&request));
  click("primary");
  expectEvent("VORQ_APPS_PANEL_DRAVANEUPDATEALL_Dialog", "Skip");
  EXPECT_THAT(run.products, ElementsAre(film, font));
  // Holds the notifications of both clicks: Back hands over the request so that the question can
  // come again, and Skip hands over the run, now without the row.
  EXPECT_THAT(sent,
              ElementsAre(Pair("HANDLE_UPDATE_ALL_CURRENT_VERSIONS_COMMAND", &request),
                          Pair("HANDLE_UPDATE_ALL_CURRENT_VERSIONS_CONFIRMED_COMMAND", &run)));
}

}  // namespace
}  // namespace velto::ProductsPanel
