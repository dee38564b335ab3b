#include "tests/endtoend/UpdatablePanel.h"
#include "yelmutils/StringUtils.h"

namespace {

using test::kAlpha;
using test::kDraw;
using test::kFilm;

// The maker brings out DDDD while the panel runs. The host has a copy of the catalogue, and keeps
// the old one.
class Refresh : public test::TroubledPanel {
 protected:
  void SetUp() override {
    const std::string old = StringUtils::StringFindAndReplace(offered, "DDDD", "EEEE");
    desktop.replaceAnswer("getDataforService", [old](const host::Message&) { return old; });
    TroubledPanel::SetUp();
  }

  void announce(const std::string& what) {
    desktop.deliver("vorq.apps.BL.checkAndTriggerAppsNotification",
                    "<notifications><notification><sub-type>action.new.product." + what +
                        "</sub-type><payload>{\"filter-info\":{\"additional-info\":"
                        "{\"start-timestamp\":\"" +
                        std::to_string(platform::now() + 1000) +
                        "\"}}}</payload></notification></notifications>");
  }
  bool waitForNewProduct() { return waitForMode("DDDD_1.0", "install"); }

  const std::string offered = desktop.state.catalogue;
};

TEST_F(Refresh, ForANewVersionWaitsForAnInstall) {
  desktop.replaceAnswer("startDownload", [this](const host::Message& request) {
    desktop.replaceAnswer("startDownload", {});
    announce("version");
    return desktop.answer(request);
  });
  click(kAlpha, "download");
  EXPECT_TRUE(waitForNewProduct()) << story();
  EXPECT_EQ(shown(kAlpha, "mode"), "uptodate");
  EXPECT_TRUE(waitForRest());
}

TEST_F(Refresh, ForANewVersionCanBeRetried) {
  const test::Fault failure{
      "", "", "downloadCompleteFile", "", "DownloadError", {{"errorType", "ServerUnresponsive"}}};
  cause(failure);
  announce("version");
  ASSERT_TRUE(waitUntil([&] { return !desktop.state.globalError.get().empty(); })) << story();
  repair(failure);
  host::retryPanel(desktop);
  EXPECT_TRUE(waitForNewProduct()) << story();
  EXPECT_TRUE(waitForRest());
}

// The updates that are on offer change while the panel runs.
class RefreshOfUpdates : public test::UpdatablePanel {
 protected:
  void refresh() {
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("vorq.localapps.panel.refresh.updates", "<data/>");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
};

TEST_F(RefreshOfUpdates, FollowsAnAdministratorWhoSuppressesThem) {
  desktop.replaceAnswer("getPreferences", [this](const host::Message& job) {
    host::report(desktop, host::sessionOf(job), "onGetPreferencesComplete", {{"errorCode", "23"}});
    return "";
  });
  refresh();
  EXPECT_EQ(shown(kDraw, "mode"), "uptodate");
  desktop.replaceAnswer("getPreferences", {});
  refresh();
  EXPECT_EQ(shown(kDraw, "mode"), "update");
}

}  // namespace
