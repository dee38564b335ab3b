#include "tests/endtoend/TroubledPanel.h"
#include "yelmutils/StringUtils.h"

namespace {

using test::kAlpha;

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

}  // namespace
