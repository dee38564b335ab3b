/*
 * Runs the removal of installed products against a simulated panel and host. A test starts a
 * removal, feeds in the lock grant, progress and end of run that a session would receive, and
 * compares the jobs sent out, the row's view, the header bar and the analytics events. The jobs
 * are taken off a list as they are checked, so each check sees those sent since the one before.
 * The order of the deliveries matters: a document starts once the lock is granted, and its end
 * releases the lock and closes the session. Later tests disturb this path with errors, retries,
 * cancels, held runs and a closing panel.
 */
#include "operations/ProductSessionUninstallManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "catalog/ProductsContainer.h"
#include "clients/Analytics.h"
#include "tests/catalog/Catalogue.h"
#include "tests/operations/Removals.h"
#include "tests/support/Features.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"
#include "ui/BaseProdViewMode.h"
#include "ui/RowActions.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

// Given as the reply to a session job, this makes the job fail; the held-run test uses it to have
// a resume turned down.
constexpr char kRefused[] =
    "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>";

// The removals' sessions are numbered as they open, so the first removal in a test is session "1",
// while a session opened by hand goes by the key it is given, such as "2.0".
class ProductSessionUninstallManagerTest : public Removals {
 protected:
  ProductSessionUninstallManagerTest() {
    test::setFeatures(panel.data, {{"dxv.v1.apps.serverConflictingProcess", "off"}});
    // The constructor's body runs after all members are built, so the registered address is that
    // of a finished command, although it is declared further down.
    FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  }

  // Delivers one progress message and reads the bar straight afterwards. The row need not be the
  // session's own: the removal of an older version is checked on the row of the newer one.
  // Progress is text, so fractions and huge numbers arrive as written.
  int report(const std::string& sessionKey, const std::string& progress,
             const ProductSessionData* row) const {
    panel.deliver(sessionKey, "InstallProgress",
                  "<installationPercent>" + progress + "</installationPercent>");
    return percent(row);
  }

  static ProductViewMode view(const ProductSessionData* row) {
    return row->currentView->getCurrentProdViewMode();
  }
  static int percent(const ProductSessionData* row) {
    // Casting to a reference throws if the row is not showing progress, so a wrong view fails the
    // test instead of yielding a number.
    return dynamic_cast<const ProdProgressMode&>(*row->currentView).percent;
  }
  // What the header bar has shown, in percent.
  std::vector<std::string> headerBars() const {
    std::vector<std::string> bars;
    for (const auto& [name, document] : panel.manager.messagesToUI) {
      // One entry for each update in the order sent, so a test can see the text with the
      // percentage as well as the empty one that follows at the end.
      if (name == "UpdateHeaderBar") bars.push_back(JobReply(document).value("//headerPercentage"));
    }
    return bars;
  }
  // What the desktop client was told.
  bool isRemovalReported() const {
    for (const auto& message : panel.host.messages()) {
      // The opening bracket after the word ends the value, so a longer event type that merely
      // begins with it does not match.
      if (message.xmlData.find("<eventType>Uninstall<") != std::string::npos) return true;
    }
    return false;
  }

  std::vector<std::string> events;  // for analytics, with their own attributes
  test::Command analytics{[this](const auto& notification) {
    const auto* event = test::bodyAs<const ETSInfoVO>(notification);
    events.push_back(event->eventName);
    // Only the values are appended, without their names. An event with no attributes stays a bare
    // name, as the one for the end of a removal does.
    for (const auto& [name, value] : event->extraAttributes) events.back() += " " + value;
  }};
};

TEST_F(ProductSessionUninstallManagerTest, RemovesAProduct) {
  ProductSessionData* row = addProduct("DRAW");
  SingleProductSession* session = uninstall(row);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("acquireDeployementLock"));
  // The panel may still be quit while the removal waits for the lock; that changes when the
  // document starts.
  EXPECT_TRUE(panel.manager.isQuitEnabled);

  panel.deliver("1", "DeploymentLockUpdate");
  EXPECT_THAT(panel.takeJobs(), ElementsAre("startInstallation"));
  EXPECT_FALSE(panel.manager.isQuitEnabled);
  EXPECT_EQ(percent(row), 0);

  // Empties the installed codes before the run ends, so that the product counts as gone by the
  // time the row picks its next view.
  installedCodes.clear();
  panel.endRun("1", 0);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("releaseCurrentDeploymentLock", "closeSessionAsync"));
  EXPECT_EQ(view(row), ProductViewMode::INSTALL);
  EXPECT_TRUE(isRemovalReported());
  EXPECT_THAT(headerBars(), ElementsAre(HasSubstr("(0%)"), ""));
  expectClosed(session);
  EXPECT_THAT(events,
              ElementsAre("VORQ_APPS_UNINSTALL_START Retain Dialog", "VORQ_APPS_UNINSTALL_END"));
}

TEST_F(ProductSessionUninstallManagerTest, AsksAboutPreferencesOnlyWhereItCanKeepThem) {
  const struct {
    const char* description;
    DeploymentType packageType;
    bool hasOwnInstaller;
    bool isAsked;
    const char* document;
  } cases[] = {
      {"own installer", DeploymentType::ZORB, true, true, "<Payload veltoCode=\"{1}\">"},
      {"own kind of package, other installer", DeploymentType::ZORB, false, false,
       "<Payload><Action>"},
      {"msiPackage", DeploymentType::MSI_PACKAGE, false, false, "<Payload><Action>"},
      {"applePackage", DeploymentType::APPLE_PACKAGE, false, false, "<Payload><Action>"},
      {"application", DeploymentType::APPLICATION, false, false, "<Payload><Action>"},
  };
  int count = 0;
  for (const auto& [description, packageType, hasOwnInstaller, isAsked, document] : cases) {
    SCOPED_TRACE(description);
    // The count doubles as the product's name and as the source of its code, which is why the
    // first case looks for "{1}" in its document.
    ProductSessionData* row = addProduct(std::to_string(++count), packageType);
    // Swapping the product's own codes for package codes is what makes the row one of another
    // installer. Its document then has a payload that begins with the action instead of a code.
    if (!hasOwnInstaller) {
      row->installedCodes.clear();
      row->installedPackageCodes = {"{P}"};
    }
    // The first case does show a popup, which would otherwise still be counted in the cases that
    // must not ask.
    panel.manager.messagesToUI.clear();
    SingleProductSession* session = uninstall(row);
    EXPECT_EQ(isAsked, std::ranges::count(panel.manager.messagesToUI, "ShowPopup",
                                          &test::FakeManager::Message::first) > 0);
    panel.deliver(session->sessionId(), "DeploymentLockUpdate");
    EXPECT_THAT(panel.host.lastDocument(), HasSubstr(document));
    panel.endRun(session->sessionId(), 0);
    if (!isAsked) {
      EXPECT_EQ(view(row), ProductViewMode::INSTALL) << "whatever its installer has left behind";
    }
    expectClosed(session);
  }
}

TEST_F(ProductSessionUninstallManagerTest, WithoutALanguageSetItRemovesNothing) {
  EXPECT_EQ(uninstall(panel.addStandAloneRow("DRAW", "1.0")), nullptr);
}

TEST_F(ProductSessionUninstallManagerTest, ItsDocumentsShareTheBar) {
  ProductSessionData* row = addProduct("DRAW");
  SingleProductSession* session = startRemoval(row);
  // Added while the first document is already running, so this one becomes the second and each has
  // half of the bar.
  session->uninstallData.addUninstallXmlToList("<Deployment/>");
  // 80.9 of the first half shows as 40. The next reports would give 30 and 0, but the bar does not
  // fall back within a run.
  EXPECT_EQ(report("1", "80.9", row), 40);
  EXPECT_EQ(report("1", "60", row), 40);
  EXPECT_EQ(report("1", "0", row), 40);
  // This exit code does not stop the removal: the second document starts, and its 50 shows as 50 +
  // 25 = 75. The report of 100 after it leaves the bar where it is.
  panel.endRun("1", 33);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("startInstallation"));
  EXPECT_EQ(report("1", "50", row), 75);
  EXPECT_EQ(report("1", "100", row), 75);
}

// The last part of the new version's bar is for the older ones.
TEST_F(ProductSessionUninstallManagerTest, AnOlderVersionGoesForTheSakeOfANewOne) {
  const struct {
    DeploymentType packageType;
    int shown;
    int exitCode;
    const char* follower;
  } cases[] = {
      {DeploymentType::ZORB, 72, 0, "OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION"},
      {DeploymentType::ZV_PACKAGE, 87, 0, "EXECUTE_ZV_PRODUCT_STATE_MACHINE"},
      {DeploymentType::ZORB, 72, 14, "OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION"},
  };
  // Holds the body of the last follower, which has to be the parent session itself so that the
  // right install goes on.
  const void* told = nullptr;
  test::Command parents{[&](const auto& notification) { told = notification.getBody(); }};
  int count = 0;
  for (const auto& [packageType, shown, exitCode, follower] : cases) {
    SCOPED_TRACE(std::string(follower) + " " + std::to_string(exitCode));
    FacadeWrapper::getInstance()->registerCommand(follower, &parents);
    // The parent's key uses the count before it is raised and the removal's key the count after
    // it, so "2.0" goes with "1" and "2.1" with "2".
    SingleProductSession* parent =
        test::openSession(panel, "2." + std::to_string(count), packageType);
    parent->dlmState = UNINSTALL_OLD_VERSIONS_STATE;
    parent->zvState = ZV_UNINSTALLING_OLD_VERSIONS_STATE;
    ProductSessionData* older = addProduct("OLD" + std::to_string(++count));
    // Listing the row three times makes this run only one share of the part kept for older
    // versions. The follower is expected after this single run, not after three.
    parent->olderVersions = {older, older, older};
    parent->uninstallNextOlderVersion();
    const std::string key = std::to_string(count);
    panel.deliver(key, "DeploymentLockUpdate");
    EXPECT_EQ(report(key, "50", parent->row()), shown);
    // The largest 32-bit integer must neither overflow the calculation nor move the bar.
    EXPECT_EQ(report(key, "2147483647", parent->row()), shown);

    panel.takeJobs();
    // The last case ends in failure, yet it sends the same jobs and the same follower, and the
    // older row shows no error: an old version that stays behind does not hold up the new one.
    panel.endRun(key, exitCode);
    EXPECT_THAT(panel.takeJobs(), ElementsAre("releaseCurrentDeploymentLock", "closeSessionAsync"));
    EXPECT_FALSE(older->isErrorShown());
    EXPECT_THAT(events, Not(Contains(HasSubstr("START")))) << "nobody asked for it";
    // Dropping whatever came earlier shows that the parent is told in answer to the closed
    // session, and not before it.
    told = nullptr;
    panel.deliver(key, "CloseSessionResult");
    EXPECT_EQ(told, parent);
    EXPECT_EQ(panel.find(key), nullptr);
  }
}

TEST_F(ProductSessionUninstallManagerTest, AnInstallHearsOnceOfAnOlderVersionThatStays) {
  using Report = std::pair<const char*, const char*>;
  // A failure can arrive as an error message, as the end of a run, or as both in either order.
  // Whichever comes first must release the lock and close the session, and the second must add
  // nothing.
  const Report error{"InstallError", "<errorType>RUVHelperFailure</errorType>"};
  const Report end{"InstallProgress",
                   "<isComplete>true</isComplete><errorType>DECode</errorType>"
                   "<exitCode>14</exitCode>"};
  int told = 0;
  test::Command parents{[&](const auto&) { ++told; }};
  FacadeWrapper::getInstance()->registerCommand("OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION",
                                                &parents);
  int count = 0;
  // The first element spells out its type, from which the compiler takes the type of the two
  // braced lists after it.
  for (const auto& reports : {std::vector{error}, {error, end}, {end, error}}) {
    SingleProductSession* parent =
        test::openSession(panel, "2." + std::to_string(count), DeploymentType::ZORB);
    ProductSessionData* older = addProduct("OLD" + std::to_string(++count));
    SCOPED_TRACE(count);
    parent->dlmState = UNINSTALL_OLD_VERSIONS_STATE;
    parent->olderVersions = {older};
    parent->uninstallNextOlderVersion();
    const std::string key = std::to_string(count);
    panel.deliver(key, "DeploymentLockUpdate");
    panel.takeJobs();
    panel.deliver(key, "InstallError", "<errorType>DESubCodes</errorType>");
    EXPECT_THAT(panel.takeJobs(), IsEmpty()) << "the sub-codes come before the failure";

    for (const auto& [name, content] : reports) panel.deliver(key, name, content);
    EXPECT_THAT(panel.takeJobs(), ElementsAre("releaseCurrentDeploymentLock", "closeSessionAsync"));
    EXPECT_FALSE(older->isErrorShown());
    panel.deliver(key, "CloseSessionResult");
    // The counter runs across all rounds, so being equal to the round's number means exactly one
    // notification for each failure.
    EXPECT_EQ(told, count);
  }
}

TEST_F(ProductSessionUninstallManagerTest, AnOlderVersionGoesAlthoughTheInstallHasEnded) {
  SingleProductSession* parent = test::openSession(panel, "2.0");
  parent->olderVersions = {addProduct("OLD")};
  parent->uninstallNextOlderVersion();
  // From here on the removal has no parent to report to. Its lock, its progress and its end must
  // still be handled without one.
  panel.productSessions.removeSessionWithSessionId("2.0");
  panel.deliver("1", "DeploymentLockUpdate");
  panel.deliver("1", "InstallProgress", "<installationPercent>50</installationPercent>");
  panel.endRun("1", 0);
  expectClosed(panel.find("1"));
}

TEST_F(ProductSessionUninstallManagerTest, OnlyACompleteRemovalIsReported) {
  ProductSessionData* row = addProduct("DRAW");
  // In both rounds the first document succeeds and the second does not. Code 24 closes the session
  // without an error, while 14 shows one and leaves the session open until it is cancelled.
  // Neither counts as a removal, even though a part has gone.
  for (const int exitCode : {24, 14}) {
    SCOPED_TRACE(exitCode);
    SingleProductSession* session = startRemoval(row);
    session->uninstallData.addUninstallXmlToList("<Deployment/>");
    panel.endRun(session->sessionId(), 0);
    panel.endRun(session->sessionId(), exitCode);
    EXPECT_EQ(row->isErrorShown(), exitCode == 14);
    if (row->isErrorShown()) {
      EXPECT_TRUE(panel.manager.isQuitEnabled);
      cancel(session);
    }
    expectClosed(session);
    EXPECT_EQ(view(row), ProductViewMode::INSTALLED);
    EXPECT_FALSE(isRemovalReported());
  }
}

TEST_F(ProductSessionUninstallManagerTest, AFailedRemovalGivesUpItsPlaceOnce) {
  SingleProductSession* session = startRemoval(addProduct("DRAW"));
  int started = 0;
  test::Command installs{[&](const auto&) { ++started; }};
  FacadeWrapper::getInstance()->registerCommand("start", &installs);
  // The queue works with the addresses of these objects, as the last check shows, so they have to
  // live as long as they are queued.
  QueueNotificationVo first{kSessions, Signal<void>{"start"}};
  QueueNotificationVo second{kSessions, Signal<void>{"start"}};
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &first);
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &second);
  // The failure frees the removal's place and the first install starts. Were the place given up
  // again on cancel or close, the first install would lose its own and the second would start
  // beside it.
  panel.endRun("1", 14);
  EXPECT_EQ(started, 1);
  cancel(session);
  panel.deliver("1", "CloseSessionResult");
  EXPECT_EQ(started, 1);
  EXPECT_EQ(queues.getCurrentActiveSessionJobQueueElement(kSessions), &first);
}

TEST_F(ProductSessionUninstallManagerTest, ARetryBeginsAgainAndIgnoresTheOldRun) {
  ProductSessionData* row = addProduct("DRAW");
  // Makes the launch of the helper fail, so the first error appears before any document has run.
  panel.host.answer("LaunchLumoraHelper",
                    "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>");
  SingleProductSession* session = uninstall(row);
  EXPECT_TRUE(row->isErrorShown());
  panel.host.answer("LaunchLumoraHelper", "<output/>");
  notify(notifications::ProductSessionUninstallManager::HANDLE_RETRY_CLICKED_COMMAND, session);
  // A retry after the failed launch waits for a dialog again, whereas the retry after the failed
  // run further down goes on without an answer.
  panel.answerDialog("primary");
  panel.deliver("1", "DeploymentLockUpdate");
  EXPECT_EQ(report("1", "80", row), 80);
  panel.takeJobs();
  panel.endRun("1", 14);
  EXPECT_TRUE(row->isErrorShown());
  EXPECT_THAT(panel.takeJobs(), ElementsAre("releaseCurrentDeploymentLock"));
  // Takes the place in the queue that the failed run has given up, so the next retry has to wait
  // for this install as well as for the old run.
  QueueNotificationVo install{kSessions, Signal<void>{"start"}};
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &install);

  notify(notifications::ProductSessionUninstallManager::HANDLE_RETRY_CLICKED_COMMAND, session);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("abortCurrentInstallation"));
  // The end of the aborted run must not be taken for the end of the new try. The lock is requested
  // once in all, after the install has left the queue, and the second late end changes nothing.
  panel.endRun("1", 24);
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &install);
  panel.endRun("1", 0);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("acquireDeployementLock"));
  panel.deliver("1", "DeploymentLockUpdate");
  EXPECT_THAT(panel.takeJobs(), ElementsAre("startInstallation"));
  // 10 is less than the 80 shown before the retry, so the bar has begun anew instead of holding
  // its highest value.
  EXPECT_EQ(report("1", "10", row), 10);
  installedCodes.clear();
  panel.endRun("1", 0);
  EXPECT_TRUE(isRemovalReported());
  expectClosed(session);
}

// The installer found processes in its way, and waits for the user.
TEST_F(ProductSessionUninstallManagerTest, AHeldRunKeepsTheLock) {
  // The message says that the run is complete, but with this exit code and a listed process the
  // session must keep the lock and send no job until the dialog is answered.
  constexpr char kHeld[] =
      "<isComplete>true</isComplete><errorType>DECode</errorType><exitCode>19</exitCode>"
      "<conflicting_process>block:Alpha</conflicting_process>";
  const std::vector<std::string> closed = {"abortCurrentInstallation",
                                           "releaseCurrentDeploymentLock", "closeSessionAsync"};
  // The reply is for the job that the dialog's button sends. The click is a second choice, made on
  // the error after a refused resume, and is null where no error appears. The jobs are those of
  // the last choice made.
  const struct {
    const char* description;
    const char* button;
    const char* resumeReply;
    const char* click;
    std::vector<std::string> jobs;
  } cases[] = {
      {"continue", "primary", "", nullptr, {"resumeCurrentInstallation"}},
      {"cancel", "secondary", "", nullptr, closed},
      {"refused, cancel", "primary", kRefused, "END_UNINSTALL_WORKFLOW", closed},
      {"refused, retry",
       "primary",
       kRefused,
       "HANDLE_RETRY_CLICKED",
       {"abortCurrentInstallation", "acquireDeployementLock"}},
  };
  int count = 0;
  for (const auto& [description, button, resumeReply, click, jobs] : cases) {
    SCOPED_TRACE(description);
    SingleProductSession* session = startRemoval(addProduct("P" + std::to_string(++count)));
    panel.deliver(session->sessionId(), "InstallProgress", kHeld);
    EXPECT_THAT(panel.takeJobs(), IsEmpty());
    // Set just for the answer to the dialog and taken back right after it, so that the jobs
    // following a refusal go through.
    panel.host.answer("PerformSessionJob", resumeReply);
    panel.answerDialog(button);
    panel.host.answer("PerformSessionJob", "");
    if (click != nullptr) {
      EXPECT_THAT(panel.takeJobs(),
                  ElementsAre("resumeCurrentInstallation", "releaseCurrentDeploymentLock"));
      EXPECT_TRUE(session->row()->isErrorShown());
      test::send(click, session);
    }
    EXPECT_EQ(panel.takeJobs(), jobs);
    if (jobs == closed) {
      expectClosed(session);
      continue;
    }
    // The aborted run still reports its end, which must not finish the new try. Only the lock
    // granted after it starts the document again.
    if (click != nullptr) {
      panel.endRun(session->sessionId(), 24);
      panel.deliver(session->sessionId(), "DeploymentLockUpdate");
      EXPECT_THAT(panel.takeJobs(), ElementsAre("startInstallation"));
    }
    panel.endRun(session->sessionId(), 0);
    EXPECT_THAT(panel.takeJobs(), ElementsAre("releaseCurrentDeploymentLock", "closeSessionAsync"));
    expectClosed(session);
  }
}

TEST_F(ProductSessionUninstallManagerTest, ACancelWaitsForTheRunningDocument) {
  ProductSessionData* row = addProduct("DRAW");
  SingleProductSession* session = startRemoval(row);
  cancel(session);
  // Just the abort goes out. The lock is kept and quitting stays disabled until the document has
  // really ended, since the installer may still be changing the product until then.
  EXPECT_THAT(panel.takeJobs(), ElementsAre("abortCurrentInstallation"));
  EXPECT_FALSE(panel.manager.isQuitEnabled);
  EXPECT_LT(report("1", "50", row), 0) << "it shows that it is being cancelled";
  panel.endRun("1", 24);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("releaseCurrentDeploymentLock", "closeSessionAsync"));
  expectClosed(session);
  EXPECT_EQ(view(row), ProductViewMode::INSTALLED);
}

TEST_F(ProductSessionUninstallManagerTest, ARemovalThatFailsBesideItsCancelCanBeRepeated) {
  ProductSessionData* row = addProduct("DRAW");
  SingleProductSession* session = startRemoval(row);
  cancel(session);
  panel.endRun("1", 14);
  ASSERT_TRUE(row->isErrorShown());
  panel.takeJobs();
  // The retry has to clear the cancel as well as the error. If the cancel were remembered, the bar
  // would stay negative instead of showing 50.
  handleRetryClickAction(row);
  panel.deliver("1", "DeploymentLockUpdate");
  EXPECT_THAT(panel.takeJobs(), ElementsAre("abortCurrentInstallation", "acquireDeployementLock",
                                            "startInstallation"));
  EXPECT_EQ(report("1", "50", row), 50);
  installedCodes.clear();
  panel.endRun("1", 0);
  expectClosed(session);
  EXPECT_TRUE(isRemovalReported());
}

TEST_F(ProductSessionUninstallManagerTest, CanBeCancelledAtEachStep) {
  const std::vector<std::string> close = {"closeSessionAsync"};
  const std::vector<std::string> release = {"releaseCurrentDeploymentLock", "closeSessionAsync"};
  const std::vector<std::string> abort = {"abortCurrentInstallation",
                                          "releaseCurrentDeploymentLock", "closeSessionAsync"};
  // The source is the value expected with the cancel event. It is empty for the finished step,
  // where neither the event nor the newer row is checked.
  const struct {
    UninstallStep step;
    const char* source;
    std::vector<std::string> jobs;
  } cases[] = {
      {UninstallStep::ASK_FOR_ELEVATION, "PrefDialog", close},
      {UninstallStep::ELEVATION_GRANTED, "PrefDialog", close},
      {UninstallStep::BEGIN, "ElevationPrompt", close},
      {UninstallStep::WAIT_IN_QUEUE, "Queue", close},
      {UninstallStep::WAIT_DEPLOYMENT_LOCK, "Queue", close},
      {UninstallStep::DEPLOYMENT_LOCK_ACQUIRED, "PrefDialog", close},
      {UninstallStep::DOCUMENT_RUNNING, "ConflictingProcess", abort},
      {UninstallStep::FINISHED, "", release},
      {UninstallStep::CANCELLED, "PrefDialog", close},
  };
  ProductSessionData* row = addProduct("DRAW");
  ProductSessionData* newer = panel.addRow("DRAW", "2.0");
  newer->productMode = ProductMode::INSTALL;
  for (const auto& [step, source, jobs] : cases) {
    SCOPED_TRACE(static_cast<int>(step));
    // Set in every round, so that each cancel begins with a newer version that is known but hidden
    // and has to bring its row back.
    row->highestNewerSapCode = "DRAW";
    row->highestNewerVersion = "2.0";
    newer->setCurrentProdViewMode(ProductViewMode::NO_ROW);
    SingleProductSession* session = uninstall(row);
    // The step is forced on a session that is only waiting for the lock. No document has started,
    // so the abort, the release and the close are expected at once, without the end of a run in
    // between.
    session->uninstallStep = step;
    panel.takeJobs();
    events.clear();
    cancel(session);
    EXPECT_EQ(panel.takeJobs(), jobs);
    if (*source != '\0') {
      EXPECT_THAT(events, ElementsAre(std::string("VORQ_APPS_UNINSTALL_CANCEL ") + source));
      EXPECT_NE(view(newer), ProductViewMode::NO_ROW) << "it is offered again";
    }
    // The lock was on its way.
    if (step == UninstallStep::WAIT_DEPLOYMENT_LOCK) {
      panel.deliver(session->sessionId(), "DeploymentLockUpdate");
      // A grant that arrives after the cancel must not start the document.
      EXPECT_THAT(panel.takeJobs(), IsEmpty());
    }
    expectClosed(session);
    EXPECT_EQ(view(row), ProductViewMode::INSTALLED);
  }
}

TEST_F(ProductSessionUninstallManagerTest, ACancelLeavesANewerVersionsOwnWorkflowAlone) {
  ProductSessionData* row = addProduct("DRAW");
  ProductSessionData* newer = panel.addRow("DRAW", "2.0");
  row->highestNewerSapCode = "DRAW";
  row->highestNewerVersion = "2.0";
  newer->productMode = ProductMode::UPDATE;
  SingleProductSession* session = uninstall(row);
  // The claim lasts to the end of the test and marks the newer row as busy with its own install,
  // so the cancel must not replace its view.
  const RowClaim update(newer->workers, RowWork::INSTALL);
  newer->setCurrentProdViewMode(ProductViewMode::ERROR);
  cancel(session);
  EXPECT_TRUE(newer->isErrorShown()) << "it still offers Retry";
}

// The installed one has gone in spite of the error.
TEST_F(ProductSessionUninstallManagerTest, ClosesWhenItsRowOffersAnotherBuildMeanwhile) {
  // The row can stand for either build. While the code is installed it is the second one; once the
  // code has gone, the row turns to the first, so closing the session must not depend on what the
  // row is now.
  const std::string builds =
      test::platform("OSX10-64", test::languageSet("packageType='zvPackage'")) +
      test::platform("OSX10", test::languageSet("productCode='{DRAW}'"));
  test::readCatalogue(panel, test::channel("qzm", test::product("DRAW", "1.0", {}, builds)));
  installedCodes = {"{DRAW}"};
  notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND);
  ProductSessionData* row = productsContainer().findRow({"DRAW", "1.0"});
  SingleProductSession* session = startRemoval(row);
  installedCodes.clear();
  panel.endRun("1", 14);
  cancel(session);
  EXPECT_TRUE(row->isZVProduct());
  expectClosed(session);
}

// Else the lock would stay with a session that has closed.
TEST_F(ProductSessionUninstallManagerTest, ALateAnswerDoesNotReviveACancelledRemoval) {
  // Sent directly instead of through the helper, so that the dialog is still unanswered when the
  // cancel comes.
  notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND,
         addProduct("DRAW"));
  ASSERT_NE(panel.dialog(), nullptr);
  SingleProductSession* session = panel.find("1");
  cancel(session);
  panel.answerDialog("primary");
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
  expectClosed(session);
}

// An installed version that the row of a newer one stands for.
TEST_F(ProductSessionUninstallManagerTest, OtherRowsKeepTheirLaunchAndRemoval) {
  ProductSessionData* older = addProduct("DRAW");
  older->isInstalledInSession = true;
  ProductSessionData* newer = panel.addRow("DRAW", "2.0");
  newer->productMode = ProductMode::INSTALL;
  newer->sessionPreferences->installLanguage.set("en_US");
  newer->uninstallSet.insert({{"DRAW", "1.0"}, true});
  older->highestNewerSapCode = "DRAW";
  older->highestNewerVersion = "2.0";
  older->initProductMode(panel.session.updatesContainer.get());
  ASSERT_TRUE(newer->isAppUpdate);

  startRemoval(addProduct("FILM"));
  // Only this product's code goes. The older version has to stay installed, as the newer row is an
  // update just because of it.
  installedCodes.erase("{FILM}");
  panel.endRun("1", 0);
  EXPECT_TRUE(newer->isAppUpdate);
}

TEST_F(ProductSessionUninstallManagerTest, TheConflictCheckIsAnsweredByItsDialog) {
  ConflictingProcessVO* check = nullptr;
  // Standing in for the real check, this keeps the removal waiting and hands its notifications to
  // the test, which then plays the dialog's part.
  test::Command checks{
      [&](const auto& notification) { check = test::bodyAs<ConflictingProcessVO>(notification); }};
  FacadeWrapper::getInstance()->registerCommand("CHECK_FOR_CONFLICTING_PROCESS", &checks);
  ProductSessionData* row = addProduct("DRAW");
  SingleProductSession* session = uninstall(row);
  ASSERT_NE(check, nullptr);
  EXPECT_THAT(check->appsToCheck, SizeIs(1));
  EXPECT_EQ(check->dialogAnalyticsEvent->eventSubCode, "Uninstall");
  EXPECT_EQ(check->dialogAnalyticsEvent->productSession, session);

  notify(check->linkClickNotification);
  // While the dialog is open a cancel sends nothing; the dialog's own cancel notification is what
  // closes the session.
  cancel(session);
  EXPECT_THAT(panel.takeJobs(), IsEmpty()) << "the dialog is still open";
  notify(check->cancelNotification);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("closeSessionAsync"));
  expectClosed(session);

  // The second removal brings a check of its own, so the pointer now leads to that one.
  session = uninstall(row);
  notify(check->successNotification);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("acquireDeployementLock"));
}

TEST_F(ProductSessionUninstallManagerTest, EndsWithThePanel) {
  test::Command nobody{[](const auto&) {}};
  ProductSessionData* row = addProduct("DRAW");
  for (const bool isRunning : {true, false}) {
    SCOPED_TRACE(isRunning);
    // Else the user is asked to close applications.
    if (!isRunning) {
      // Swallows the check, so the removal stays where it is. The command remains registered,
      // which is why the running case has to come first.
      FacadeWrapper::getInstance()->registerCommand("CHECK_FOR_CONFLICTING_PROCESS", &nobody);
    }
    SingleProductSession* session = isRunning ? startRemoval(row) : uninstall(row);
    notify(notifications::SessionRelatedEventCommand::SESSIONS_QUIT_INITIATE_CMD);
    EXPECT_TRUE(panel.manager.isQuitEnabled);
    EXPECT_EQ(panel.takeJobs().back(), "closeSessionAsync");
    EXPECT_THAT(events.back(), HasSubstr("CANCEL"));
    // The quit has already closed the session, so the late end of the run must send nothing more.
    if (isRunning) panel.endRun(session->sessionId(), 24);
    EXPECT_THAT(panel.takeJobs(), IsEmpty());
    expectClosed(session);
    // Quitting leaves this flag set, and the next round needs a panel that is not closing.
    panel.productSessions.isQuittingAll = false;
  }
}

// Else it keeps the lock, and later installs wait for ever.
TEST_F(ProductSessionUninstallManagerTest, ARemovalForAnInstallEndsWithThePanelToo) {
  SingleProductSession* parent = test::openSession(panel, "2.0");
  parent->olderVersions = {addProduct("OLD")};
  parent->uninstallNextOlderVersion();
  panel.productSessions.removeSessionWithSessionId("2.0");
  panel.deliver("1", "DeploymentLockUpdate");
  panel.takeJobs();
  // The parent has gone, but the removal alone must keep the panel from counting as closed. On
  // quitting, the abort, the release and the close go out together, without waiting for the run to
  // end.
  EXPECT_FALSE(panel.allSessions.areAllSessionsClosed());
  notify(notifications::SessionRelatedEventCommand::SESSIONS_QUIT_INITIATE_CMD);
  EXPECT_THAT(panel.takeJobs(), ElementsAre("abortCurrentInstallation",
                                            "releaseCurrentDeploymentLock", "closeSessionAsync"));
  expectClosed(panel.find("1"));
}

TEST_F(ProductSessionUninstallManagerTest, WaitingStepsGoOnByTheirEventsOnly) {
  SingleProductSession* session = uninstall(addProduct("DRAW"));
  const auto followers = [&] {
    // Records from its construction on, so a new one in each call leaves out what earlier steps
    // have sent.
    const test::SentNotifications sent;
    notify(
        notifications::ProductSessionUninstallManager::EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND,
        session);
    return sent.followers();
  };
  for (const UninstallStep step :
       {UninstallStep::WAIT_DEPLOYMENT_LOCK, UninstallStep::FINISHED, UninstallStep::CANCELLED}) {
    session->uninstallStep = step;
    EXPECT_THAT(followers(), IsEmpty()) << static_cast<int>(step);
  }
}

// Queued jobs and dialogs outlive it.
TEST_F(ProductSessionUninstallManagerTest, DoesNothingForASessionThatHasEnded) {
  // Kept as a plain address because the session is removed on the next line. Handlers may compare
  // it with the sessions they know but must not read through it.
  const void* ended = uninstall(addProduct("DRAW"));
  panel.productSessions.removeSessionWithSessionId("1");
  panel.takeJobs();
  for (const char* name :
       {"EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW", "HANDLE_RETRY_CLICKED",
        "USM_CONFLICTING_PROCESS_CHECK_SUCCESS", "USM_CONFLICTING_PROCESS_CHECK_CANCEL",
        "USM_CONFLICTING_PROCESS_LINK_CLICK", "END_UNINSTALL_WORKFLOW",
        "UNINSTALL_DLM_SESSION_CLOSED_COMMAND"}) {
    const test::SentNotifications sent;
    test::send(name, ended);
    EXPECT_THAT(sent.followers(), IsEmpty()) << name;
  }
  panel.endRun("1", 0);
  EXPECT_THAT(panel.takeJobs(), IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
