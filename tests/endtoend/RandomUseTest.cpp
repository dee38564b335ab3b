#include <filesystem>
#include <iterator>
#include <memory>
#include <optional>
#include <random>

#include "host/Applications.h"
#include "tests/endtoend/TroubledPanel.h"
#include "tests/support/Database.h"
#include "tests/support/FileSizeLimit.h"

namespace {

using test::acceptance;
using test::failure;
using test::Fault;
using enum velto::ProductsPanel::ZVProgressType;

// An update's installer never falls silent here, since its work can't be cancelled.
const Fault kFaults[] = {
    {"", "", "createSession",
     "<output><result>failed</result><errorType>pathUnavailable</errorType></output>"},
    {"", "", "LaunchLumoraHelper",
     "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>"},
    {"", "", "prepareNewDownload"},
    {"", "", "prepareNewDownload", "", "DownloadError", {{"errorType", "ServerUnresponsive"}}},
    {"", "", "startDownload"},
    {"", "", "startDownload", "", "DownloadError", {{"errorType", "DiskFullError"}}},
    {"", "", "acquireDeployementLock"},
    {"", "", "fetchMediaInformation"},
    {"", "", "startInstallation"},
    {.name = "", .row = "", .installerError = 30},
    {"", "", "downloadUpdates"},
    {"",
     "",
     "installUpdates",
     "",
     "UpdaterInstallError",
     {{"errorType", "UpdateInstallFailed"}, {"errorCode", "30"}}},
    {"", "", "SetValue", "Failure"},
    {"", "", "zvpimCreateSession"},
    {"", "", "zvpimInstallProduct exit"},
    {"", "", acceptance("zvpimInstallProduct")},
    {"", "", failure("zvpimInstallProduct", FAILED_RETRYABLE, 118)},
    {"", "", failure("zvpimUnInstallProduct", FAILED, 104)},
};

// The user clicks at random while one thing or another fails. When everything works again and the
// panel has finished its work, its rows must be right, and everything can be installed.
class RandomUse : public test::TroubledPanel, public testing::WithParamInterface<int> {
 protected:
  using Step = void (RandomUse::*)();

  RandomUse() : random(static_cast<unsigned>(GetParam())) {
    desktop.state.updates = host::sampleText("Updates.xml");
  }

  std::size_t below(std::size_t end) { return random() % end; }
  template <typename Items>
  const auto& any(const Items& items) {
    return items[below(std::size(items))];
  }

  void TearDown() override {
    TroubledPanel::TearDown();
    if (HasFailure()) std::cout << story();
  }

  void use() {
    static constexpr Step kOftenDone[] = {
        &RandomUse::clickWhatIsOffered,
        &RandomUse::clickWhatIsOffered,
        &RandomUse::answerDialog,
        &RandomUse::repairSomething,
        &RandomUse::unlockDatabase,
        &RandomUse::clearDisk,
        &RandomUse::watch,
    };
    static constexpr Step kRarelyDone[] = {
        &RandomUse::clickAnything,  &RandomUse::updateAll,    &RandomUse::refresh,
        &RandomUse::changeUser,     &RandomUse::lockDatabase, &RandomUse::killSetup,
        &RandomUse::breakSomething, &RandomUse::fillDisk,
    };
    for (int step = 0; step < 50; ++step) {
      (this->*(below(5) > 0 ? any(kOftenDone) : any(kRarelyDone)))();
      platform::sleepMs(static_cast<double>(below(100)));
    }
  }

  // Ends all faults, and cancels whatever still waits for an answer that will never come. False
  // when the panel doesn't finish its work, or when its rows are wrong then.
  bool comeToRest() {
    clearDisk();
    unlockDatabase();
    for (const Fault& fault : kFaults) repair(fault);
    for (int seconds = 0; seconds < 60; ++seconds) {
      if (!desktop.state.globalError.get().empty()) host::retryPanel(desktop);
      for (int dialogs = 0; dialogs < 10 && !desktop.state.dialog.get().empty(); ++dialogs) {
        host::answerDialog(desktop, "secondary");
      }
      for (host::ProductList::Row& row : desktop.state.products.rows()) {
        if (row["mode"] == "progress" || row["mode"] == "error") click(row["context"], "cancel");
      }
      platform::sleepMs(1000);
      if (isAtRest() && tellsTheTruth()) return true;
    }
    return false;
  }

  // Whether each row is right about its product being installed.
  bool tellsTheTruth() {
    return std::ranges::all_of(desktop.state.products.rows(), [](host::ProductList::Row row) {
      const bool isInstalled =
          std::filesystem::exists(host::productFolder("", row["context"].substr(0, 4) + " 1.0")) ||
          std::filesystem::exists(host::productFolder("", row["productName"] + " 1.0"));
      const std::string& mode = row["mode"];
      return isInstalled ? mode == "uptodate" || mode == "update" : mode == "install";
    });
  }

 private:
  // Returns any row. It is empty when the window has no rows yet.
  host::ProductList::Row anyRow() {
    const std::vector<host::ProductList::Row> rows = desktop.state.products.rows();
    return rows.empty() ? host::ProductList::Row() : any(rows);
  }
  void clickWhatIsOffered() {
    static const std::map<std::string, std::vector<std::string>> kActions = {
        {"install", {"download"}},
        {"progress", {"cancel"}},
        {"error", {"retry", "cancel"}},
        {"update", {"update", "Uninstall"}},
        {"uptodate", {"Uninstall", "launchApp"}},
    };
    host::ProductList::Row row = anyRow();
    const auto actions = kActions.find(row["mode"]);
    if (actions != kActions.end()) click(row["context"], any(actions->second));
  }
  // Does something that the row may not offer: it may have changed just before the click.
  void clickAnything() {
    constexpr const char* kActions[] = {"download", "update",    "cancel",
                                        "retry",    "launchApp", "Uninstall"};
    host::ProductList::Row row = anyRow();
    click(row["context"], any(kActions));
  }
  void answerDialog() {
    constexpr const char* kButtons[] = {"primary", "primary", "secondary", "tertiary"};
    if (!desktop.state.dialog.get().empty()) host::answerDialog(desktop, any(kButtons));
  }
  // Waits until no row shows progress, or until that takes too long.
  void watch() {
    for (int i = 0; i < 100; ++i) {
      platform::sleepMs(20);
      auto rows = desktop.state.products.rows();
      if (std::ranges::none_of(rows, [](auto& row) { return row["mode"] == "progress"; })) break;
    }
  }
  void updateAll() { click("", "updateAll"); }
  void refresh() { desktop.deliver("DoFullRefresh", "<data/>"); }

  void breakSomething() { cause(any(kFaults)); }
  void repairSomething() { repair(any(kFaults)); }
  // Kills "Setup", unless it is just starting: the panel would wait long for its first message.
  void killSetup() {
    const std::vector<pid_t> running = setups();
    const std::vector<std::string> states = sessionStates();
    if (std::ranges::find(states.rbegin(), states.rend(), "ZV_INITIALIZING_SETUP") ==
        states.rbegin())
      return;
    for (const pid_t setup : running) ::kill(setup, SIGKILL);
  }

  void lockDatabase() {
    const std::string path = machine / "Library/Application Support/Velto/caps/zvpim.db";
    if (!std::filesystem::exists(path)) return;
    lock = std::make_unique<test::Database>(path);
    lock->run("BEGIN EXCLUSIVE");
  }
  void unlockDatabase() { lock.reset(); }

  void fillDisk() { disk.emplace(0); }
  void clearDisk() { disk.reset(); }

  void changeUser() {
    desktop.signOut();
    desktop.openView();
    desktop.signIn();
  }

  std::mt19937 random;
  std::unique_ptr<test::Database> lock;
  std::optional<test::FileSizeLimit> disk;
};

TEST_P(RandomUse, EndsWell) {
  use();
  ASSERT_TRUE(comeToRest()) << testing::PrintToString(rows());
  for (const char* row : {"AAAA_1.0", "BBBB_1.0", "CCCC_1.0", "DDDD_1.0"}) {
    if (shown(row, "mode") == "install") install(row);
  }
  EXPECT_TRUE(tellsTheTruth()) << testing::PrintToString(rows());
}

TEST_P(RandomUse, MayEndAtAnyMoment) {
  use();
}

INSTANTIATE_TEST_SUITE_P(, RandomUse, testing::Range(0, 4));

using RandomUseLong = RandomUse;
TEST_P(RandomUseLong, EndsWell) {
  use();
  EXPECT_TRUE(comeToRest()) << testing::PrintToString(rows());
}
INSTANTIATE_TEST_SUITE_P(, RandomUseLong, testing::Range(4, 100),
                         testing::PrintToStringParamName());

}  // namespace
