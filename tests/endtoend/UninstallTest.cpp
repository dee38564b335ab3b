#include <algorithm>
#include <filesystem>

#include "stores/QZAppsLib.h"
#include "tests/endtoend/UsedPanel.h"

namespace {

using namespace velto::ProductsPanel;
using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;
using testing::Not;

class Uninstall : public test::UsedPanel {
 protected:
  // Installs the product and removes it. The user is asked a question unless it is a package.
  void uninstall(const std::string& product, bool isPackage) {
    const std::string row = product + "_1.0";
    desktop.replaceAnswer("isKPSServiceEnabled", [](const host::Message&) { return "true"; });
    install(row);
    EXPECT_THAT(lastSnapshot(), HasSubstr(product));
    sentBefore = desktop.received().size();
    statesBefore = sessionStates().size();
    click(row, "Uninstall");
    if (!isPackage) {
      ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
      host::answerDialog(desktop, "primary");
    }
    ASSERT_TRUE(waitForMode(row, "install")) << story();
    ASSERT_TRUE(waitForRest());

    EXPECT_TRUE(std::filesystem::is_empty(machine / "Applications"));
    EXPECT_NE(shown(row, "isLaunchable"), "True");
    EXPECT_THAT(announcements(), ElementsAre("Install " + product, "Uninstall " + product));
    EXPECT_THAT(lastSnapshot(), Not(HasSubstr(product)));
    std::vector<std::string> activities;
    for (const host::Message& message : sentTo("AppsPanel_UI")) {
      activities.push_back(host::textAt(
          message.data, "//object[context='" + row + "' and mode='progress']/currUIActivity"));
    }
    EXPECT_THAT(activities, Contains("Uninstall"));
  }

  // Returns what the container was told last to be installed.
  std::string lastSnapshot() const {
    std::string last;
    for (const host::Message& message : desktop.received()) {
      if (message.name == "UploadDataToKPS") last = message.data;
    }
    return last;
  }

  std::size_t sentBefore = 0;
  std::size_t statesBefore = 0;
};

TEST_F(Uninstall, ThroughTheDownloadManager) {
  uninstall("AAAA", false);

  const std::vector<std::string> steps = {
      "LaunchLumoraHelper",     "DisableQuit", "ShowPopup",         "EnableQuit",
      "acquireDeployementLock", "DisableQuit", "startInstallation", "releaseCurrentDeploymentLock",
      "closeSessionAsync",      "EnableQuit"};
  std::vector<std::string> sent = namesOf(desktop.received());
  sent.erase(sent.begin(), sent.begin() + sentBefore);
  std::erase_if(sent, [&](const std::string& name) { return !std::ranges::count(steps, name); });
  EXPECT_THAT(sent, ElementsAreArray(steps));
}

TEST_F(Uninstall, ThroughSetup) {
  uninstall("BBBB", false);

  std::vector<std::string> states = sessionStates();
  // Every session begins like one of the download manager.
  states.erase(states.begin(), states.begin() + statesBefore + 1);
  EXPECT_THAT(
      states,
      ElementsAreArray(test::namesOf(std::vector<ZVProductSessionState>{
          ZV_SHOW_UNINSTALL_PREFERENCES_STATE, ZV_SHOWING_UNINSTALL_PREFERENCES_STATE,
          ZV_INITIALIZE_SETUP, ZV_INITIALIZING_SETUP, ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE,
          ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE, ZV_ENQUEUE_FOR_INSTALLATION_STATE,
          ZV_WAITING_IN_INSTALLATION_QUEUE_STATE, ZV_CREATE_PIM_SESSION_STATE,
          ZV_CREATING_PIM_SESSION_STATE, ZV_START_PRODUCT_OPERATIONS_STATE,
          ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE,
          ZV_TERMINATE_PIM_SESSION_STATE, ZV_TERMINATING_PIM_SESSION_STATE,
          ZV_CLOSE_PRODUCT_SESSION_STATE, ZV_CLOSING_PRODUCT_SESSION_STATE})));
}

TEST_F(Uninstall, OfAPackage) {
  uninstall("CCCC", true);
}

TEST_F(Uninstall, OfAPlainApplication) {
  uninstall("DDDD", true);
}

// The program that removes the whole client asks first.
TEST_F(Uninstall, OfTheClientWaitsForItsProducts) {
  for (const char* row : {"BBBB_1.0", "CCCC_1.0", "DDDD_1.0"}) {
    EXPECT_TRUE(QZAppsLib::CanUninstallZarvik());
    install(row);
    EXPECT_FALSE(QZAppsLib::CanUninstallZarvik()) << row;
    click(row, "Uninstall");
    if (row == std::string("BBBB_1.0")) {
      ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
      host::answerDialog(desktop, "primary");
    }
    ASSERT_TRUE(waitForMode(row, "install")) << story();
    ASSERT_TRUE(waitForRest());
  }
}

}  // namespace
