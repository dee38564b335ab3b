#include <gmock/gmock.h>

#include <algorithm>
#include <iterator>
#include <random>

#include "tests/catalog/Catalogue.h"
#include "tests/global/PreferenceStore.h"
#include "tests/global/UserAction.h"
#include "tests/support/InstallingPanel.h"
#include "ui/ResetAllDataCommand.h"

namespace velto::ProductsPanel {
namespace {

// What may come in the place of a good result.
struct Failure {
  const char* result;
  const char* name;
  const char* elements;
};
constexpr Failure kFailures[] = {
    {"DowloadPrepared", "DownloadError", "<errorType>ServerUnresponsive</errorType>"},
    {"DownloadProgress", "DownloadError", "<errorType>DiskFullError</errorType>"},
    {"DownloadProgress", "DownloadError", "<errorType>ProxyAuthenticationFailure</errorType>"},
    {"ExtractionProgress", "ExtractionError", "<errorType>GenericExtractionError</errorType>"},
    {"InstallProgress", "InstallProgress",
     "<isComplete>true</isComplete><errorType>DECode</errorType><exitCode>30</exitCode>"},
    {"InstallProgress", "InstallProgress",
     "<isComplete>true</isComplete><errorType>DECode</errorType><exitCode>19</exitCode>"
     "<conflicting_process>block:Draw</conflicting_process>"},
};

// Clicks, answers, results and failures in any order, on versions that replace each other. Each
// seed is one such story, and in the end nothing may be left of it.
class RandomSessions : public InstallingPanel {
 protected:
  RandomSessions() {
    FacadeWrapper::getInstance()->registerCommand("RESET_ALL_DATA_COMMAND", &reset);
  }

  void tellStories(unsigned first, unsigned count) {
    for (unsigned seed = first; seed < first + count && !HasFailure(); ++seed) {
      SCOPED_TRACE("seed " + std::to_string(seed));
      random.seed(seed);
      results.clear();
      showList();
      for (int step = 0; step < 120; ++step) act();
      EXPECT_TRUE(comeToRest());
      expectNothingLeft();
    }
  }

 private:
  std::size_t below(std::size_t end) { return random() % end; }
  template <typename Items>
  const auto& any(const Items& items) {
    return items[below(std::size(items))];
  }

  static std::string application(const std::string& sapCode, const std::string& version,
                                 YELMUtils::XmlFields entries = {}) {
    entries.emplace_back("proxyXml", "<PayloadInfo/>");
    const std::string build =
        test::languageSet("packageType='application' packageCode='" + sapCode + "-" + version + "'",
                          "en_US", "<urls><manifestURL>/manifest.xml</manifestURL></urls>");
    return test::product(sapCode, version, entries, test::platform("OSX10", build));
  }
  void showList() {
    notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
    installedCodes = {"DRAW-1.0", "PLAN-1.0"};
    const YELMUtils::XmlFields replaces = {{"updateVersion", "1.0"},
                                           {"uninstallVersions", "1.0,true"}};
    test::readCatalogue(
        panel, test::channel(
                   "qzm", application("NOTE", "1.0", {{"showNotice", "true"}}) +
                              application("DRAW", "1.0") + application("DRAW", "2.0", replaces) +
                              application("PLAN", "1.0") + application("PLAN", "2.0", replaces)));
    notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND);
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }

  void act() {
    constexpr const char* kRows[] = {"NOTE_1.0", "DRAW_1.0", "DRAW_2.0", "PLAN_1.0", "PLAN_2.0"};
    constexpr const char* kClicks[] = {"download", "update", "cancel", "retry", "Uninstall"};
    constexpr const char* kButtons[] = {"primary", "primary", "secondary", "tertiary"};
    switch (below(10)) {
      case 0:
      case 1:
      case 2:
        click(any(kRows), any(kClicks));
        break;
      case 3:
      case 4:
        panel.answerDialog(any(kButtons));
        break;
      default:
        if (below(8) == 0) spoilResult();
        deliverResult();
    }
  }
  static void click(const std::string& row, const std::string& mode) {
    const NotificationDataVO action =
        test::userAction("<context>" + row + "</context><event>click</event><componentMode>" +
                             mode + "</componentMode>",
                         mode == "Uninstall" ? "userActionManageApp" : "userActionProperty");
    notify(notifications::ProductSessionUIEventsHandler::HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND,
           &action);
  }
  void spoilResult() {
    const Failure& failure = any(kFailures);
    if (results.empty() || results.front().messageName != failure.result) return;
    const std::string key = JobReply(results.front().messageData).value("//SessionKey");
    results.pop_front();
    report(key, failure.name, failure.elements);
  }

  bool comeToRest() {
    for (int round = 0; round < 20; ++round) {
      while (panel.dialog() != nullptr) panel.answerDialog("secondary");
      while (deliverResult()) continue;
      const std::vector<SingleProductSession*> open = panel.productSessions.getAllSessions();
      if (open.empty()) return true;
      for (const SingleProductSession* session : open) {
        if (findOpenSession(session) != nullptr) click(session->row()->viewContext, "cancel");
      }
    }
    return false;
  }
  void expectNothingLeft() {
    constexpr auto kSessions = QueueNotificationVo::PRODUCT_SESSIONS;
    GlobalSessionData& queues = panel.session.globalSessionData;
    EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
    EXPECT_TRUE(panel.manager.isQuitEnabled);
    EXPECT_EQ(queues.getCurrentActiveSessionJobQueueElement(kSessions), nullptr);
    EXPECT_EQ(queues.getSessionJobQueueSize(kSessions), 0);
    for (const ProductSessionData* row : panel.session.productsContainer->getAllRows()) {
      EXPECT_FALSE(row->isWorkflowActive || row->isHiddenPreviousVersion || row->isUninstallStarted)
          << row->viewContext;
    }
  }

  std::mt19937 random;
  ResetAllDataCommand reset;
  const test::PreferenceStore store{panel.host};
};

TEST_F(RandomSessions, LeaveNothingBehind) {
  tellStories(0, 50);
}

using RandomSessionsLong = RandomSessions;
TEST_F(RandomSessionsLong, LeaveNothingBehind) {
  tellStories(50, 500);
}

}  // namespace
}  // namespace velto::ProductsPanel
