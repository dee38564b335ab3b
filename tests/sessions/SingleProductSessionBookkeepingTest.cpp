#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "core/workflow/SessionJobQueueCmds.h"
#include "platform/Clock.h"
#include "sessions/DownloadAssets.h"
#include "sessions/SingleProductSession.h"
#include "tests/catalog/Rows.h"
#include "tests/support/Features.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "yelmutils/FileUtils.h"

namespace velto::ProductsPanel {
namespace {

using test::names;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr auto kZorb = DeploymentType::ZORB;
constexpr auto kZV = DeploymentType::ZV_PACKAGE;
constexpr std::int64_t kGigabyte = std::int64_t{1} << 30;

class SingleProductSessionBookkeepingTest : public testing::Test {
 protected:
  void installFrom(ProductSessionData* newRow) {
    session = std::make_unique<SingleProductSession>(newRow, ZV_INSTALL_WORKFLOW);
    session->getCurrSessionData()->setSessionId("S");
  }

  test::Panel panel;
  ProductSessionData* row = panel.addRow("DRAW", "3.0");
  std::unique_ptr<SingleProductSession> session =
      std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW);
};

TEST_F(SingleProductSessionBookkeepingTest, TheDownloadFillsHalfTheBar) {
  const struct {
    std::int64_t total;
    std::int64_t done;
    int percent;
  } cases[] = {
      {0, 500, 0},           {1000, 500, 25},  {1000, 999, 49},
      {1000, 1000, 50},      {1000, 1020, 49}, {4 * kGigabyte, 3 * kGigabyte, 37},
      {1000, INT64_MAX, 49},
  };
  for (const auto& [total, done, percent] : cases) {
    session->getCurrProgData()->totalBytes = total;
    EXPECT_EQ(session->getNormalizedProgressData(done)->percent, percent) << done;
  }
}

TEST_F(SingleProductSessionBookkeepingTest, TellsSpeedAndTimeSinceTheLastStart) {
  std::int64_t seconds = 0;
  const auto clock = platform::now.replaceWith([&] { return seconds * 1000; });
  const struct {
    const char* description;
    std::int64_t total;
    std::int64_t before;
    std::int64_t done;
    int elapsed;
    int bytesPerSecond;
    int secondsLeft;
  } cases[] = {
      {"just started", 1200, 0, 600, 0, 0, -1},
      {"nearly stands still", 1200, 0, 3, 3, 1, -1},
      {"runs", 1200, 0, 600, 3, 200, 3},
      {"resumed", 1200, 600, 900, 3, 100, 3},
      {"large", 8 * kGigabyte, 4 * kGigabyte, 6 * kGigabyte, 1024, 2 << 20, 1024},
  };
  for (const auto& [description, total, before, done, elapsed, speed, secondsLeft] : cases) {
    ProgressDataVo& progress = *session->getCurrProgData();
    progress.totalBytes = total;
    progress.bytesDone = before;
    session->startDownloadIntercept();
    seconds += elapsed;
    session->getNormalizedProgressData(done);
    EXPECT_EQ(progress.bytesPerSecond, speed) << description;
    EXPECT_EQ(progress.secondsLeft, secondsLeft) << description;
  }
}

TEST_F(SingleProductSessionBookkeepingTest, WalksTheAssetsThatCanBeOpened) {
  const auto asset = [](const std::string& name, const std::string& type,
                        const std::string& size = "3000000000") {
    return "<asset><asset_path>https://server/" + name + "</asset_path><asset_type>" + type +
           "</asset_type><asset_size>" + size + "</asset_size></asset>";
  };
  EXPECT_FALSE(session->addDownloadAsset("no markup"));
  EXPECT_TRUE(session->addDownloadAsset(asset("a.zip", "zip")));
  EXPECT_FALSE(session->addDownloadAsset(asset("b.pkg", "pkg")));
  EXPECT_TRUE(session->addDownloadAsset(asset("c.dmg", "dmg")));
  EXPECT_FALSE(session->addDownloadAsset(asset("d.pkg", "pkg", "-1")));
  EXPECT_FALSE(session->addDownloadAsset(asset("e.pkg", "pkg", std::to_string(INT64_MAX))));
  EXPECT_EQ(session->getCurrProgData()->totalBytes, 9000000000);

  EXPECT_EQ(session->getCurrentAsset(), nullptr);
  std::vector<std::string> addresses;
  while (session->moveToNextAssetContainer()) {
    addresses.push_back(session->getCurrentAsset()->getAssetFile()->getServerFilePath());
  }
  EXPECT_THAT(addresses, ElementsAre("https://server/a.zip", "https://server/c.dmg"));
  EXPECT_EQ(session->getCurrentAsset(), session->getAssetContainerForInex(1)) << "stays there";
  EXPECT_EQ(session->getAssetContainerForInex(-1), nullptr);
  EXPECT_EQ(session->getAssetContainerForInex(2), nullptr);
}

TEST_F(SingleProductSessionBookkeepingTest, RemovesOnlyWhatTheUserWasAskedAbout) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ON"}});
  row->baseProduct->isInCurrentVersionGroup = row->isNewVersion = true;
  ProductSessionData* older = panel.addRow("DRAW", "1.0", kZV);
  installFrom(row);
  const auto olderVersions = [this] {
    session->calculateOlderVersionsToUninstall();
    return names(session->olderVersions);
  };
  EXPECT_THAT(olderVersions(), IsEmpty()) << "he isn't asked yet";
  session->proposeOptions();

  // Meanwhile another version comes, and a patch of the one that is to go.
  panel.addRow("DRAW", "2.0");
  older->productMode = ProductMode::INSTALL;
  panel.addRow("DRAW", "1.1", kZV)->baseProduct->baseVersion = "1.0";
  session->takeAnswers({{DialogOption::REMOVE_OLD, true}});
  EXPECT_THAT(olderVersions(), ElementsAre("DRAW 1.1"));

  session->proposeOptions();
  session->takeAnswers({});
  EXPECT_THAT(olderVersions(), ElementsAre("DRAW 1.1", "DRAW 2.0"))
      << "now he was asked about both";
  session->takeAnswers({{DialogOption::REMOVE_OLD, false}});
  EXPECT_THAT(olderVersions(), IsEmpty());
}

TEST_F(SingleProductSessionBookkeepingTest, RemovesOneOlderVersionAfterTheOther) {
  struct Request {
    std::string type;
    std::string parent;
    ProductSessionData* row;
  };
  std::vector<Request> requests;
  test::Command removals([&](const auto& notification) {
    const auto* request = test::bodyAs<const OlderVersionUninstallRequest>(notification);
    EXPECT_TRUE(request->notifyParentSession);
    EXPECT_EQ(request->conflictingProcesses.conflictsByApp.size(), 1u);
    requests.push_back(
        {notification.getType(), request->parentSessionId, request->productSessionData});
  });
  FacadeWrapper::getInstance()->registerCommand("INIT_UNINSTALL_WORKFLOW", &removals);
  installFrom(row);
  session->olderVersions = {panel.addRow("DRAW", "1.0"), panel.addRow("DRAW", "2.0")};
  session->conflictingProcessData.conflictsByApp.resize(1);
  for (int i = 0; i < 3; ++i) session->uninstallNextOlderVersion();
  ASSERT_EQ(requests.size(), 2u);
  for (std::size_t i = 0; i < 2; ++i) {
    EXPECT_EQ(requests[i].type, "AppUpdate");
    EXPECT_EQ(requests[i].parent, "S");
    EXPECT_EQ(requests[i].row, session->olderVersions[i]);
  }
}

TEST_F(SingleProductSessionBookkeepingTest, HidesAnOlderVersionWithItsPatches) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ON"}});
  ProductSessionData* installed = panel.addRow("PLAN", "1.0", kZV);
  const std::vector<ProductSessionData*> patches = {panel.addRow("PLAN", "1.1", kZV),
                                                    panel.addRow("PLAN", "1.2", kZV)};
  for (ProductSessionData* patch : patches) {
    patch->baseProduct->baseVersion = "1.0";
    patch->productMode = ProductMode::INSTALL;
  }
  ProductSessionData* newest = panel.addRow("PLAN", "2.0", kZV);
  newest->baseProduct->isInCurrentVersionGroup = newest->isNewVersion = true;
  installFrom(newest);
  session->proposeOptions();
  session->hidePreviousVersionProducts();
  EXPECT_TRUE(installed->isHiddenPreviousVersion());
  for (const auto* patch : patches) EXPECT_TRUE(patch->isHiddenPreviousVersion());
  EXPECT_FALSE(newest->isHiddenPreviousVersion());
  // The user removes it while the install waits.
  installed->productMode = ProductMode::INSTALL;
  session->calculateOlderVersionsToUninstall();
  EXPECT_THAT(session->olderVersions, testing::IsEmpty());
  session->showHiddenPreviousVersionProducts();
  EXPECT_FALSE(installed->isHiddenPreviousVersion());
  for (const auto* patch : patches) EXPECT_FALSE(patch->isHiddenPreviousVersion());
}

TEST_F(SingleProductSessionBookkeepingTest, TellsTheNewVersionWhetherToTakeOverPreferences) {
  const struct {
    const char* sapCode;
    DeploymentType packageType;
    bool isNewVersion;
    bool isAppUpdate;
    bool importPreferences;
    const char* file;
    const char* content;
  } cases[] = {
      {"DRAW", kZorb, true, false, true, "DRAW_3.1", "importSettings=true"},
      {"FILM", kZorb, false, true, false, "FILM_3.1", "importSettings=false"},
      {"PLAN", kZV, true, false, true, "PLAN_3.0", "importSettings=true"},
      {"FONT", kZorb, false, false, true, "", ""},
      {"../../../NOTE", kZorb, true, false, true, "", ""},
  };
  std::string markers;
  YELMUtils::FileUtils::GetDirectoryPath(YELMUtils::FileUtils::UserVelto, markers);
  markers += "/YELM/com.velto.vorq.apps/QZPrefMigration/";
  for (const auto& [sapCode, packageType, isNew, isUpdate, imports, file, content] : cases) {
    ProductSessionData* product = panel.addRow(sapCode, "3.1", packageType);
    product->baseProduct->baseVersion = "3.0";
    product->isNewVersion = isNew;
    product->isAppUpdate = isUpdate;
    installFrom(product);
    // Others may ask to remove the older version meanwhile.
    product->isNewVersion = product->isAppUpdate = false;
    const bool isWritten = *file != '\0';
    for (const bool choice : {!imports, imports}) {
      session->request.presetOptions = {{DialogOption::IMPORT_PREFERENCES, choice}};
      EXPECT_EQ(session->createPreferenceMarkerFile(), isWritten) << sapCode;
    }
    if (!isWritten) continue;
    EXPECT_EQ(test::contentOf(markers + file), content);
  }
  const std::filesystem::directory_iterator written(markers);
  EXPECT_EQ(std::distance(begin(written), end(written)), 3);
}

TEST_F(SingleProductSessionBookkeepingTest, MarksThePatchesThatAnInstallUndoes) {
  const struct {
    const char* version;
    const char* baseVersion;
    DeploymentType packageType;
  } versions[] = {{"1.0", "1.0", kZV}, {"1.1", "1.0", kZV},   {"1.2", "1.0", kZV},
                  {"1.9", "1.0", kZV}, {"1.3", "1.0", kZorb}, {"2.1", "2.0", kZV}};
  std::vector<ProductSessionData*> rows;
  for (const auto& [version, baseVersion, packageType] : versions) {
    rows.push_back(panel.addRow("PLAN", version, packageType));
    rows.back()->baseProduct->baseVersion = baseVersion;
  }
  const auto marked = [&] {
    std::vector<ProductSessionData*> found;
    std::ranges::copy_if(rows, std::back_inserter(found),
                         &ProductSessionData::isHiddenPreviousVersion);
    return names(found);
  };
  installFrom(rows[1]);
  session->setRollbackStateForPatchVersions();
  EXPECT_THAT(marked(), ElementsAre("PLAN 1.2", "PLAN 1.9"));
  session->resetRollbackStateForPatchVersions();
  EXPECT_THAT(marked(), IsEmpty());
}

TEST_F(SingleProductSessionBookkeepingTest, KnowsWhetherItHasItsTurn) {
  SessionJobQueueCmds queues;
  for (const char* name : {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                           "sessionQueueJobCompleteSignal"}) {
    FacadeWrapper::getInstance()->registerCommand(name, &queues);
  }
  SingleProductSession other(panel.addRow("FILM", "1.0"), ZV_INSTALL_WORKFLOW);
  other.enqueueInDownloadQueue();
  session->enqueueInDownloadQueue();
  EXPECT_TRUE(other.hasTurn());
  EXPECT_FALSE(session->hasTurn()) << "it waits";
  other.dequeueFromDownloadQueue();
  EXPECT_FALSE(other.hasTurn());
  EXPECT_TRUE(session->hasTurn());
}

}  // namespace
}  // namespace velto::ProductsPanel
