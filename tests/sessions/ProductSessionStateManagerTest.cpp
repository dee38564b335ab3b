#include "sessions/ProductSessionStateManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "catalog/LocalizedProduct.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "platform/Clock.h"
#include "sessions/DownloadAssets.h"
#include "tests/sessions/DownloadMachine.h"
#include "tests/support/Features.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"
#include "ui/HandleProductErrorCommand.h"

namespace velto::ProductsPanel {
namespace {

using test::resultFor;
using test::statesIn;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

constexpr char kResume[] = "EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW";
constexpr char kAddJob[] = "addJobInSessionQueueSignal";
constexpr char kDriver[] = "EXECUTE_PRODUCT_SESSION_WORKFLOW";

class ProductSessionStateManagerTest : public testing::Test {
 protected:
  test::DownloadMachine panel;
  std::vector<double> pauses;
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([this](double ms) { pauses.push_back(ms); });
};

// From its turn in the queue to the end, each answer brings the next state, once.
TEST_F(ProductSessionStateManagerTest, InstallsAProductStepByStep) {
  SingleProductSession* session = panel.open("1.0");
  session->resetSessionData();
  session->dlmState = WAIT_DOWNLOAD_STATE;
  test::Command manifest([&](const auto&) {
    session->addDownloadAsset(
        "<asset><proxy_data>/p.xml</proxy_data><validation_data>/a.val</validation_data>"
        "<asset_type>zip</asset_type></asset>");
  });
  test::answer("PARSE_MANIFEST_NOTIFICATION", manifest);
  session->uninstallData.addUninstallXmlToList("<Deployment/>");
  test::Command installer([&](const auto&) {
    if (session->dlmState == START_UNINSTALL_STATE) session->uninstallData.getUninstallXML(true);
  });
  test::answer("START_INSTALL_NOTIFICATION", installer);
  const std::string result = resultFor(session);
  const auto tellTwice = [](const auto& signal, auto* body) {
    for (int i = 0; i < 2; ++i) notify(signal, body);
  };

  const Names download = {"INIT_DOWNLOAD_STATE", "PARSE_DOWNLOAD_PREPARED_RESULT_STATE",
                          "START_DOWNLOAD_STATE", "FILE_DOWNLOADING_STATE"};
  const test::LogCapture log;
  test::send(kResume, session);
  Names expected;
  for (const auto workflow : {MANIFEST_HANDLING_WORKFLOW, PROXY_HANDLING_WORKFLOW,
                              VALIDATION_HANDLING_WORKFLOW, ASSET_HANDLING_WORKFLOW}) {
    EXPECT_EQ(session->dlmWorkflow, workflow);
    tellTwice(notifications::ProductSessionStateManager::DLM_DOWNLOAD_PREPARED_NOTIFICATION_COMMAND,
              result.c_str());
    tellTwice(notifications::ProductSessionStateManager::DOWNLOAD_COMPLETE_NOTIFICATION_COMMAND,
              session);
    expected.insert(expected.end(), download.begin(), download.end());
    if (workflow != ASSET_HANDLING_WORKFLOW) expected.push_back("POST_DOWNLOAD_ACTION_STATE");
  }
  tellTwice(
      notifications::ProductSessionStateManager::ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION_COMMAND,
      resultFor(session, "<extractedPath>/media</extractedPath>").c_str());
  EXPECT_EQ(session->getCurrentAsset()->getAssetFile()->extractedMediaLocation, "/media");
  tellTwice(
      notifications::ProductSessionStateManager::DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION_COMMAND,
      result.c_str());
  notify(notifications::ProductSessionStateManager::MEDIA_INFORMATION_PARSED_NOTIFICATION_COMMAND,
         session);
  notify(notifications::ProductSessionStateManager::UNINSTALL_COMPLETE_NOTIFICATION_COMMAND,
         result.c_str());
  tellTwice(notifications::ProductSessionStateManager::INSTALL_COMPLETE_NOTIFICATION_COMMAND,
            result.c_str());
  notify(notifications::ProductSessionStateManager::CHECK_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
         session);
  for (const char* state :
       {"PRE_EXTRACT_STATE", "WAIT_EXTRACT_STATE", "DOWNLOAD_EXTRACT_STATE", "WAIT_INSTALL_STATE",
        "INIT_INSTALL_STATE", "START_UNINSTALL_STATE", "PRODUCT_UNINSTALLING_STATE",
        "START_INSTALL_STATE", "PRODUCT_INSTALLING_STATE", "PRODUCT_INSTALL_COMPLETE_STATE",
        "UNINSTALL_OLD_VERSIONS_STATE", "PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE",
        "PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE", "CLOSING_QZM_SESSION_STATE"}) {
    expected.push_back(state);
  }
  EXPECT_EQ(statesIn(log), expected);

  Names usage;
  for (const ETSInfoVO& event : panel.usageEvents) usage.push_back(event.eventName);
  EXPECT_THAT(usage, ElementsAre("VORQ_DL_START", "VORQ_DL_END", "VORQ_EXTRACT_END",
                                 "VORQ_APPS_COUNT_QZM_INSTALLS", "VORQ_INSTALL_END",
                                 "VORQ_APPS_INSTALL_COMPLETE"));
  notify(notifications::ProductSessionStateManager::SESSION_CLOSE_NOTIFICATION_COMMAND,
         result.c_str());
  EXPECT_EQ(findOpenSession(session), nullptr);
}

TEST_F(ProductSessionStateManagerTest, GoesOnFromWhereItStopped) {
  const struct {
    ProductSessionState state;
    bool isPartOfUpdateAll;
    Names states;
    Names requests;
  } cases[] = {
      {CHECK_FOR_CONFLICTING_PROCESSES,
       false,
       {"CHECKING_FOR_CONFLICTING_PROCESSES"},
       {kDriver, "CHECK_FOR_CONFLICTING_PROCESS"}},
      {CHECK_FOR_CONFLICTING_PROCESSES,
       true,
       {"CHECKING_FOR_CONFLICTING_PROCESSES", "PRE_DOWNLOAD_STATE", "WAIT_DOWNLOAD_STATE"},
       {kAddJob}},
      {CHECKING_FOR_CONFLICTING_PROCESSES,
       false,
       {"PRE_DOWNLOAD_STATE", "WAIT_DOWNLOAD_STATE"},
       {"REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", kAddJob}},
      {PRE_DOWNLOAD_STATE,
       false,
       {"WAIT_DOWNLOAD_STATE"},
       {"REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", kAddJob}},
      {WAIT_DOWNLOAD_STATE,
       false,
       {"INIT_DOWNLOAD_STATE"},
       {kAddJob, "SEND_ANALYTICS_COMMAND", kDriver, "PREPARE_DOWNLOAD_WORKFLOW"}},
      {FILE_DOWNLOADING_STATE, false, {}, {kDriver, "RESUME_BUTTON_NOTIFICATION"}},
      {PRE_EXTRACT_STATE,
       false,
       {"WAIT_EXTRACT_STATE", "DOWNLOAD_EXTRACT_STATE"},
       {kDriver, "ASSET_FILE_EXTRACT_START_NOTIFICATION"}},
      {WAIT_EXTRACT_STATE,
       false,
       {"DOWNLOAD_EXTRACT_STATE"},
       {kDriver, "ASSET_FILE_EXTRACT_START_NOTIFICATION"}},
  };
  int version = 0;
  for (const auto& [state, isPartOfUpdateAll, states, requests] : cases) {
    SCOPED_TRACE(std::to_string(state) + " " + std::to_string(isPartOfUpdateAll));
    SingleProductSession* session =
        panel.open(std::to_string(++version),
                   {.areProcessesChecked = isPartOfUpdateAll, .isShownWaiting = isPartOfUpdateAll});
    session->dlmState = state;
    if (isPartOfUpdateAll) session->row()->updateWaitingVo();
    const test::SentNotifications sent;
    test::send(kResume, session);
    EXPECT_EQ(statesIn(sent.log), states);
    EXPECT_EQ(sent.followers(), requests);
  }
}

TEST_F(ProductSessionStateManagerTest, WaitsBetweenTheProductsThatItRefersTo) {
  SingleProductSession* session = panel.open("1.0");
  ProductSessionData* before = panel.addRow("FONT", "1.0");
  ProductSessionData* after = panel.addRow("FILM", "1.0");
  before->productMode = after->productMode = ProductMode::INSTALL;
  session->row()->baseProduct->referencedProducts = {{InstallSequence::BEFORE, {{"FONT", "1.0"}}},
                                                     {InstallSequence::AFTER, {{"FILM", "1.0"}}}};
  std::vector<const void*> started;
  test::Command receiver(
      [&](const auto& notification) { started.push_back(notification.getBody()); });
  test::answer("INIT_DOWNLOAD_WORKFLOW", receiver);
  test::answer(kAddJob, receiver);
  session->dlmState = PRE_DOWNLOAD_STATE;
  test::send(kResume, session);
  EXPECT_THAT(started, ElementsAre(before, &session->downloadJob, after));
  EXPECT_THAT(pauses, ElementsAre(500));
}

TEST_F(ProductSessionStateManagerTest, BeginsTheDownloadInItsTurn) {
  test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
  SingleProductSession* session = panel.open("1.0", {.isFallback = true});
  ProductSessionData* row = session->row();
  row->baseProduct->isInCurrentVersionGroup = true;
  SessionJobQueueCmds queues;
  test::answer(kAddJob, queues);
  for (const bool isFirst : {true, false}) {
    session->dlmState = WAIT_DOWNLOAD_STATE;
    session->errorState = ProductSessionErrorState::RETRYABLE;
    panel.manager.propertyChanges.clear();
    const test::SentNotifications sent;
    test::send(kResume, session);
    EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE);
    // The preference store doesn't answer, and the download goes on.
    EXPECT_EQ(panel.manager.globalErrors(), isFirst);
    EXPECT_THAT(sent.names(), Contains("PREPARE_DOWNLOAD_WORKFLOW"));
  }
  const GlobalSessionData& global = panel.session.globalSessionData;
  EXPECT_EQ(global.getCurrentActiveSessionJobQueueElement(QueueNotificationVo::HEADER_BAR),
            &session->headerBarJob);
  EXPECT_EQ(global.getSessionJobQueueSize(QueueNotificationVo::HEADER_BAR), 0)
      << "once for all files";
  EXPECT_STREQ(session->headerBarJob.notification.name(), "selectedForHeaderBarSignal");
  EXPECT_EQ(panel.session.globalPreference.wasUpdateAllHidden.get(), "1");
  EXPECT_EQ(panel.usageEvents[0].extraAttributes.at("VORQ_ZV_ZVFAILOVER"), "Yes");
}

TEST_F(ProductSessionStateManagerTest, ADownloadThatDoesNotStartIsNotGoingOn) {
  SingleProductSession* session = panel.open("1.0");
  test::Command download(
      [&](const auto&) { session->errorState = ProductSessionErrorState::FATAL; });
  test::answer("START_DOWNLOAD_WORKFLOW", download);
  session->dlmState = INIT_DOWNLOAD_STATE;
  notify(notifications::ProductSessionStateManager::DLM_DOWNLOAD_PREPARED_NOTIFICATION_COMMAND,
         resultFor(session).c_str());
  EXPECT_EQ(session->dlmState, START_DOWNLOAD_STATE);
}

TEST_F(ProductSessionStateManagerTest, LeavesOutTheFilesThatAnAssetLacks) {
  SingleProductSession* session = panel.open("1.0");
  for (const auto& [file, next] :
       {std::pair("<proxy_data>/p.xml</proxy_data>", PROXY_HANDLING_WORKFLOW),
        std::pair("<validation_data>/a.val</validation_data>", VALIDATION_HANDLING_WORKFLOW),
        std::pair("", ASSET_HANDLING_WORKFLOW)}) {
    session->resetSessionData();
    session->dlmState = FILE_DOWNLOADING_STATE;
    test::Command manifest([&](const auto&) {
      session->addDownloadAsset("<asset>" + std::string(file) +
                                "<asset_type>zip</asset_type></asset>");
    });
    test::answer("PARSE_MANIFEST_NOTIFICATION", manifest);
    notify(notifications::ProductSessionStateManager::DOWNLOAD_COMPLETE_NOTIFICATION_COMMAND,
           session);
    EXPECT_EQ(session->dlmWorkflow, next);
    EXPECT_EQ(session->dlmState, INIT_DOWNLOAD_STATE);
  }
}

TEST_F(ProductSessionStateManagerTest, ARemovalTakesTheDeploymentLockItself) {
  SingleProductSession* session =
      test::openSession(panel, "1.0", DeploymentType::ZORB, ZV_UNINSTALL_WORKFLOW);
  using enum UninstallStep;
  // It may be told twice, when the removal has failed already.
  for (const auto& [step, next] :
       {std::pair(WAIT_DEPLOYMENT_LOCK, DEPLOYMENT_LOCK_ACQUIRED),
        std::pair(DOCUMENT_RUNNING, DOCUMENT_RUNNING), std::pair(CANCELLED, CANCELLED)}) {
    session->uninstallStep = step;
    const test::SentNotifications sent;
    notify(notifications::ProductSessionStateManager::DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION_COMMAND,
           resultFor(session).c_str());
    EXPECT_EQ(session->uninstallStep, next);
    EXPECT_EQ(sent.followers().size(), next == DEPLOYMENT_LOCK_ACQUIRED);
  }
}

TEST_F(ProductSessionStateManagerTest, StartsNothingWhileAllSessionsEnd) {
  panel.productSessions.isQuittingAll = true;
  SingleProductSession* session = panel.open("1.0");
  session->dlmState = PRE_DOWNLOAD_STATE;
  const test::SentNotifications sent;
  test::send(kResume, session);
  EXPECT_THAT(sent.followers(), IsEmpty());
  EXPECT_EQ(session->dlmState, PRE_DOWNLOAD_STATE);
  EXPECT_TRUE(sent.log.has(30, "workflow is getting close so, no need to execute workflow."));
}

TEST_F(ProductSessionStateManagerTest, ACancelTellsWhatTheConflictDialogWasAnswered) {
  SingleProductSession* session = panel.open("1.0");
  session->conflictingProcessData.dialogAnalyticsEvent = std::make_shared<ETSInfoVO>();
  session->conflictingProcessData.dialogAnalyticsEvent->eventName = "shown";
  session->dlmState = CHECKING_FOR_CONFLICTING_PROCESSES;
  notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, session);
  ASSERT_EQ(panel.usageEvents.size(), 1u);
  EXPECT_THAT(panel.usageEvents[0].extraAttributes,
              ElementsAre(std::pair(
                  "VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_ACTION_PVALUE", "Cancel")));
  EXPECT_EQ(session->userAction, SessionUserAction::CANCEL);
  EXPECT_EQ(session->dlmState, CLOSING_QZM_SESSION_STATE);
}

TEST_F(ProductSessionStateManagerTest, TheConflictDialogStaysBehindItsHelp) {
  SingleProductSession* session = panel.open("1.0");
  session->dlmState = CHECKING_FOR_CONFLICTING_PROCESSES;
  notify(notifications::ProductSessionStateManager::CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND,
         session);
  EXPECT_THAT(panel.usageEvents, IsEmpty());
  session->conflictingProcessData.dialogAnalyticsEvent = std::make_shared<ETSInfoVO>();
  session->conflictingProcessData.dialogAnalyticsEvent->eventName = "shown";
  notify(notifications::ProductSessionStateManager::CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND,
         session);
  ASSERT_EQ(panel.usageEvents.size(), 1u);
  EXPECT_EQ(panel.usageEvents[0].conflictDialogAction, "LearnMore");
  EXPECT_EQ(panel.usageEvents[0].productSession, session);
  EXPECT_EQ(session->dlmState, CHECKING_FOR_CONFLICTING_PROCESSES);
}

TEST_F(ProductSessionStateManagerTest, AQuitEndsTheSessionThatWasAskedAbout) {
  SingleProductSession* session = panel.open("1.0");
  SingleProductSession* other = panel.open("2.0");
  panel.data.pendingQuitSession = session->number;
  notify(notifications::ProductSessionStateManager::QUIT_BUTTON_YES_NOTIFICATION_COMMAND);
  EXPECT_EQ(session->dlmState, CLOSING_QZM_SESSION_STATE);
  EXPECT_EQ(other->dlmState, FILE_DOWNLOADING_STATE);
}

// Results are on their way, and dialogs open, when a session is cancelled; later it is gone.
TEST_F(ProductSessionStateManagerTest, NothingMovesASessionThatEnds) {
  SingleProductSession* session = panel.open("1.0");
  const std::string result = resultFor(session);
  const UpdateAfterInstallCompleteVo updated{.session = session, .isDone = true};
  const std::pair<const char*, const void*> events[] = {
      {kResume, session},
      {"DLM_DOWNLOAD_PREPARED_NOTIFICATION", result.c_str()},
      {"productDownloadCompleteSignal", session},
      {"ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION", result.c_str()},
      {"DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION", result.c_str()},
      {"MEDIA_INFORMATION_PARSED_NOTIFICATION", session},
      {"INSTALL_COMPLETE_NOTIFICATION", result.c_str()},
      {"PRODUCT_CANCEL_CLICKED", session},
      {"QUIT_BUTTON_YES_NOTIFICATION", nullptr},
      {"UNINSTALL_COMPLETE_NOTIFICATION", result.c_str()},
      {"CHECK_UPDATES_COMPLETE_NOTIFICATION", session},
      {"APPLY_UPDATES_COMPLETE_NOTIFICATION", &updated},
      {"OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION", session},
      {"INSTALL_REPAIR_COMPLETE_NOTIFICATION", session},
      {"CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND", session},
  };
  notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, session);
  for (const bool isClosed : {false, true}) {
    for (const auto& [name, body] : events) {
      SCOPED_TRACE(name);
      const test::SentNotifications sent;
      test::send(name, body);
      EXPECT_THAT(sent.followers(), IsEmpty());
      EXPECT_THAT(statesIn(sent.log), IsEmpty());
    }
    if (!isClosed)
      notify(notifications::ProductSessionStateManager::SESSION_CLOSE_NOTIFICATION_COMMAND,
             result.c_str());
  }
}

TEST_F(ProductSessionStateManagerTest, SaysWhyAResultBelongsToNoSession) {
  const std::pair<const char*, const char*> cases[] = {
      {"", "invalid data xml from the notification body"},
      {"no markup", "Failed to get Session Id"},
      {"<output/>", "Failed to get Session Id"},
      {"<output><SessionKey>9</SessionKey></output>", "invalid sess Proxy for the session id - 9"},
  };
  for (const auto& [result, reason] : cases) {
    const test::LogCapture log;
    notify(notifications::ProductSessionStateManager::DLM_DOWNLOAD_PREPARED_NOTIFICATION_COMMAND,
           result);
    EXPECT_TRUE(log.has(50, reason)) << result;
  }
}

// The machine with the queue in which installs wait for each other, and the handler of errors.
class ProductSessionQueueTest : public ProductSessionStateManagerTest {
 protected:
  ProductSessionQueueTest() {
    for (const char* name :
         {kAddJob, "removeJobFromSessionQueueSignal", "sessionQueueJobCompleteSignal"}) {
      test::answer(name, queues);
    }
    for (const char* name : {"HANDLE_ERROR_NOTIFICATION", "PRODUCT_RETRY_BUTTON_CLICKED"}) {
      test::answer(name, errors);
    }
  }

  SingleProductSession* openWaiting(const std::string& version) {
    SingleProductSession* session = panel.open(version);
    panel.productSessions.addProductViewVoAndProductProxy(session->row()->viewContext, session);
    session->resetSessionData();
    session->dlmState = PRE_DOWNLOAD_STATE;
    test::send(kResume, session);
    return session;
  }
  const QueueNotificationVo* activeJob() const {
    return panel.session.globalSessionData.getCurrentActiveSessionJobQueueElement(
        QueueNotificationVo::PRODUCT_SESSIONS);
  }

  SessionJobQueueCmds queues;
  HandleProductErrorCommand errors;
};

TEST_F(ProductSessionQueueTest, ACancelMakesRoomOnceWhateverGoesOn) {
  for (int state = STATE_DEFAULT; state <= UNINSTALL_OLD_VERSIONS_STATE; ++state) {
    SCOPED_TRACE(state);
    const std::string version = std::to_string(state);
    SingleProductSession* first = openWaiting(version + ".1");
    SingleProductSession* second = openWaiting(version + ".2");
    SingleProductSession* third = openWaiting(version + ".3");
    EXPECT_EQ(second->dlmState, WAIT_DOWNLOAD_STATE);
    first->dlmState = static_cast<ProductSessionState>(state);
    notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, first);
    notify(notifications::ProductSessionStateManager::SESSION_CLOSE_NOTIFICATION_COMMAND,
           resultFor(first).c_str());
    EXPECT_EQ(activeJob(), &second->downloadJob);
    EXPECT_EQ(third->dlmState, WAIT_DOWNLOAD_STATE);
    for (SingleProductSession* session : {third, second}) {
      notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, session);
      notify(notifications::ProductSessionStateManager::SESSION_CLOSE_NOTIFICATION_COMMAND,
             resultFor(session).c_str());
    }
    EXPECT_EQ(activeJob(), nullptr);
  }
}

TEST_F(ProductSessionQueueTest, ARetriedInstallGivesUpNoOtherOnesPlace) {
  SingleProductSession* failed = openWaiting("1.0");
  SingleProductSession* second = openWaiting("2.0");
  failed->dlmWorkflow = ASSET_HANDLING_WORKFLOW;
  failed->dlmState = PRE_EXTRACT_STATE;
  failed->errorState = ProductSessionErrorState::FATAL;
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &failed->downloadJob);
  notify(notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_CLICKED_COMMAND,
         failed->row()->viewContext.c_str());
  EXPECT_EQ(activeJob(), &second->downloadJob);

  notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, failed);
  EXPECT_EQ(activeJob(), &second->downloadJob);
  notify(notifications::ProductSessionStateManager::SESSION_CLOSE_NOTIFICATION_COMMAND,
         resultFor(failed).c_str());
  EXPECT_EQ(activeJob(), &second->downloadJob);
  EXPECT_EQ(
      panel.session.globalSessionData.getSessionJobQueueSize(QueueNotificationVo::PRODUCT_SESSIONS),
      0);
  notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, second);
  SingleProductSession* third = openWaiting("3.0");
  EXPECT_EQ(activeJob(), &third->downloadJob);
}

TEST_F(ProductSessionQueueTest, AnEmptyManifestEndsInAnErrorAndMakesRoom) {
  SingleProductSession* session = openWaiting("1.0");
  SingleProductSession* next = openWaiting("2.0");
  session->dlmState = FILE_DOWNLOADING_STATE;
  notify(notifications::ProductSessionStateManager::DOWNLOAD_COMPLETE_NOTIFICATION_COMMAND,
         session);
  EXPECT_EQ(session->errorState, ProductSessionErrorState::FATAL);
  EXPECT_TRUE(session->row()->isErrorShown());
  EXPECT_EQ(activeJob(), &next->downloadJob);
}

}  // namespace
}  // namespace velto::ProductsPanel
