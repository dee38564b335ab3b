/*
 * Plays long random sequences of user clicks, dialog answers, job results and failures against a
 * list of products, and checks that sessions, queues and rows are clear after each. A story begins
 * with a seed and an emptied result queue, takes 120 steps, and is then wound down by declining
 * dialogs, delivering results and cancelling. ListedVersions supplies the panel, the clicks and
 * the queue of results. The draws depend on the seed alone and not on the state of the panel, so
 * the number in a failure's trace gives back the same choices.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <iterator>
#include <random>

#include "tests/sessions/ListedVersions.h"

namespace velto::ProductsPanel {
namespace {

// What may come in the place of a good result.
struct Failure {
  // The good result that must be next in line for this failure to take its place. The failure is
  // reported under name, with elements as its content. An install fails under the same name as its
  // progress, marked complete and with an exit code other than 0.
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
class RandomSessions : public ListedVersions {
 protected:
  void tellStories(unsigned first, unsigned count) {
    // Stops at the first seed that fails, because what it left behind could make the following
    // stories fail too.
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
  // The end must not be 0. Taking the remainder of the raw output keeps the numbers independent of
  // the library, as the standard fixes what mt19937 produces but not how its distributions work.
  std::size_t below(std::size_t end) { return random() % end; }
  template <typename Items>
  const auto& any(const Items& items) {
    // Returns a reference into the array, which must not be empty.
    return items[below(std::size(items))];
  }

  void act() {
    constexpr const char* kRows[] = {"NOTE_1.0", "DRAW_1.0", "DRAW_2.0", "PLAN_1.0", "PLAN_2.0"};
    constexpr const char* kClicks[] = {"download", "update", "cancel", "retry", "Uninstall"};
    // Listing primary twice makes half of the answers a confirmation.
    constexpr const char* kButtons[] = {"primary", "primary", "secondary", "tertiary"};
    // Of ten steps, about three click, two answer a dialog and five deliver a result. In a whole
    // story that is roughly 36, 24 and 60.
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
  void spoilResult() {
    // Drawn before the check below, so that a step uses up equally many random numbers whether or
    // not the failure fits.
    const Failure& failure = any(kFailures);
    if (results.empty() || results.front().messageName != failure.result) return;
    // Read before pop_front, which destroys the message that holds the key.
    const std::string key = JobReply(results.front().messageData).value("//SessionKey");
    results.pop_front();
    report(key, failure.name, failure.elements);
  }

  bool comeToRest() {
    // One round may not be enough, since a cancel can bring up another dialog or leave further
    // results to deliver. The limit turns a session that never closes into a failed test instead
    // of an endless loop.
    for (int round = 0; round < 20; ++round) {
      while (panel.dialog() != nullptr) panel.answerDialog("secondary");
      while (deliverResult()) continue;
      const std::vector<SingleProductSession*> open = panel.productSessions.getAllSessions();
      if (open.empty()) return true;
      for (const SingleProductSession* session : open) {
        // Cancelling one session may close others in the list taken above, so each pointer is
        // looked up before it is used.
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
    // A forgotten active element or a waiting job would hold up later installs, so both are
    // checked.
    EXPECT_EQ(queues.getCurrentActiveSessionJobQueueElement(kSessions), nullptr);
    EXPECT_EQ(queues.getSessionJobQueueSize(kSessions), 0);
    for (const ProductSessionData* row : panel.session.productsContainer->getAllRows()) {
      EXPECT_FALSE(row->isWorkflowActive() || row->isHiddenPreviousVersion() ||
                   row->isUninstallStarted())
          << row->viewContext;
    }
  }

  std::mt19937 random;
};

TEST_F(RandomSessions, LeaveNothingBehind) {
  tellStories(0, 50);
}

using RandomSessionsLong = RandomSessions;
// Runs seeds 50 to 549, none of which the short test uses. The alias gives it a suite name of its
// own, so a test filter can leave it out.
TEST_F(RandomSessionsLong, LeaveNothingBehind) {
  tellStories(50, 500);
}

}  // namespace
}  // namespace velto::ProductsPanel
