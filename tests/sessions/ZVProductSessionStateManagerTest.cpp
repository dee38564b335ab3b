#include "sessions/ZVProductSessionStateManager.h"

#include <gmock/gmock.h>

#include "tests/sessions/ServedSessions.h"
#include "tests/support/Features.h"
#include "tests/support/Participants.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using testing::Not;

constexpr auto kZV = DeploymentType::ZV_PACKAGE;
constexpr char kInstall[] = "zvpimInstallProduct";

class ZVProductSessionStateManagerTest : public test::ServedSessions {
 protected:
  static std::string progress(const std::string& type) {
    return reply(kInstall, "zvpimProgressCallback", "<progressType>" + type + "</progressType>");
  }
  static std::string accepted() {
    return reply(kInstall, "zvpimInstallProductResponse", "<status>success</status>");
  }

  // An older version that an install of the row removes afterwards. Its removal succeeds at once.
  ProductSessionData* addOlderVersion(const std::string& version, DeploymentType packageType) {
    test::setFeatures(panel.data, {{"dxv.v1.apps.QZ2015UpdateWorkflow", "ENABLED"}});
    row->baseProduct->isInCurrentVersionGroup = row->isNewVersion = true;
    on("INIT_UNINSTALL_WORKFLOW", [this](auto& notification) {
      const auto* request = test::bodyAs<const OlderVersionUninstallRequest>(notification);
      removed.push_back(request->productSessionData->baseProduct->version);
      later.push_back([parent = request->parentSessionId] { tellParentSession(parent); });
    });
    return panel.addRow("BBBB", version, packageType);
  }

  // The user wants it.
  const InstallRequest kRemoveOld{.presetOptions = {{DialogOption::REMOVE_OLD, true}}};

  // Null when no session has its turn.
  const QueueNotificationVo* activeJob() const {
    return panel.session.globalSessionData.getCurrentActiveSessionJobQueueElement(
        QueueNotificationVo::PRODUCT_SESSIONS);
  }

  ProductSessionData* row = panel.addRow("BBBB", "3.0", kZV);
  std::vector<std::string> removed;
};

TEST_F(ZVProductSessionStateManagerTest, EachOperationGoesItsWay) {
  const States questions = {ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE,
                            ZV_SHOW_PII_STATE,
                            ZV_SHOWING_PII_STATE,
                            ZV_SHOW_APP_UPDATE_PROMPT_STATE,
                            ZV_SHOWING_APP_UPDATE_PROMPT_STATE,
                            ZV_SHOW_PREV_VERSION_PROMPT_STATE,
                            ZV_SHOWING_PREV_VERSION_PROMPT_STATE,
                            ZV_SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE,
                            ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG};
  const States preferences = {ZV_SHOW_UNINSTALL_PREFERENCES_STATE,
                              ZV_SHOWING_UNINSTALL_PREFERENCES_STATE};
  const States start = {ZV_INITIALIZE_SETUP,
                        ZV_INITIALIZING_SETUP,
                        ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE,
                        ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE,
                        ZV_ENQUEUE_FOR_INSTALLATION_STATE,
                        ZV_WAITING_IN_INSTALLATION_QUEUE_STATE};
  const States download = {ZV_START_APP_MANIFEST_DOWNLOAD_STATE, ZV_DOWNLOADING_APP_MANIFEST_STATE};
  const States work = {ZV_CREATE_PIM_SESSION_STATE,          ZV_CREATING_PIM_SESSION_STATE,
                       ZV_START_PRODUCT_OPERATIONS_STATE,    ZV_PERFORMING_PRODUCT_OPERATIONS_STATE,
                       ZV_PRODUCT_OPERATIONS_COMPLETE_STATE, ZV_TERMINATE_PIM_SESSION_STATE,
                       ZV_TERMINATING_PIM_SESSION_STATE,     ZV_CLOSE_PRODUCT_SESSION_STATE,
                       ZV_CLOSING_PRODUCT_SESSION_STATE};
  const struct {
    const char* description;
    ZVProductWorkflow workflow;
    bool isOlderVersionUninstall;
    std::vector<States> parts;
  } cases[] = {
      {"install", ZV_INSTALL_WORKFLOW, false, {questions, start, download, work}},
      {"update", ZV_UPDATE_WORKFLOW, false, {start, download, work}},
      {"uninstall", ZV_UNINSTALL_WORKFLOW, false, {preferences, start, work}},
      {"install again", ZV_UPDATE_WORKFLOW, false, {start, download, work}},
      {"removal for an install, which has its turn", ZV_UNINSTALL_WORKFLOW, true, {start, work}},
  };
  for (const auto& [description, workflow, isOlderVersionUninstall, parts] : cases) {
    States expected;
    for (const States& part : parts) expected.insert(expected.end(), part.begin(), part.end());
    const std::size_t before = states().size();
    SingleProductSession* session = open(workflow, row);
    session->isOlderVersionUninstall = isOlderVersionUninstall;
    run(session);
    ASSERT_TRUE(serveUntilClosed(session)) << description;
    const States all = states();
    EXPECT_THAT(std::vector(all.begin() + before, all.end()), ElementsAreArray(expected))
        << description;
    EXPECT_EQ(row->isInstalledInSession, workflow != ZV_UNINSTALL_WORKFLOW) << description;
    EXPECT_EQ(activeJob(), nullptr) << description;
  }
}

TEST_F(ZVProductSessionStateManagerTest, TheEndOfOneSetupIsNotThatOfTheNext) {
  script(reply("zvpimCreateSession", "zvpimCreateSessionResponse", "<status>success</status>") +
         "zvpimCreateSession exit");
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
  run(session);
  ASSERT_TRUE(serveUntilIn(session, ZV_CREATING_PIM_SESSION_STATE));
  while (session->setupExecInterface.isOperating()) platform::sleepMs(1);
  script("");
  ASSERT_TRUE(serveUntilClosed(session)) << "it was started again";
  EXPECT_TRUE(row->isInstalledInSession);
}

// Nobody would hear of it.
TEST_F(ZVProductSessionStateManagerTest, ASetupThatAlwaysEndsIsAnError) {
  script(reply("zvpimCreateSession", "zvpimCreateSessionResponse", "<status>success</status>") +
         "zvpimCreateSession exit");
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
  run(session);
  ASSERT_TRUE(serveUntilError(session));
  script("");
  notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
  ASSERT_TRUE(serveUntilClosed(session));
  EXPECT_TRUE(row->isInstalledInSession);
}

TEST_F(ZVProductSessionStateManagerTest, OneProductIsInstalledAtATime) {
  std::vector<SingleProductSession*> sessions;
  for (const char* code : {"DRAW", "FILM", "PLAN"}) {
    sessions.push_back(open(ZV_INSTALL_WORKFLOW, panel.addRow(code, "1.0", kZV)));
    run(sessions.back());
  }
  const ProductSessionData* film = sessions[1]->row();
  const ProductSessionData* plan = sessions[2]->row();
  ASSERT_TRUE(serveUntilIn(sessions[0], ZV_PERFORMING_PRODUCT_OPERATIONS_STATE));
  notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
         sessions[1]);
  ASSERT_TRUE(serveUntilClosed(sessions[1]));
  EXPECT_EQ(sessions[0]->zvState, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  EXPECT_EQ(sessions[2]->zvState, ZV_WAITING_IN_INSTALLATION_QUEUE_STATE);
  ASSERT_TRUE(serveUntilClosed(sessions[2]));
  EXPECT_FALSE(film->isInstalledInSession);
  EXPECT_TRUE(plan->isInstalledInSession);
}

TEST_F(ZVProductSessionStateManagerTest, AnInstallRemovesTheOlderVersions) {
  const ProductSessionData* older[] = {addOlderVersion("1.0", kZV),
                                       addOlderVersion("2.0", DeploymentType::ZORB)};
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row, kRemoveOld);
  run(session);
  ASSERT_TRUE(serveUntilIn(session, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE));
  for (const auto* version : older) EXPECT_TRUE(version->isHiddenPreviousVersion());
  ASSERT_TRUE(serveUntilClosed(session));
  EXPECT_THAT(removed, ElementsAre("1.0", "2.0"));
  const States all = states();
  EXPECT_THAT(std::vector(all.end() - 6, all.end()),
              ElementsAre(ZV_TERMINATE_PIM_SESSION_STATE, ZV_TERMINATING_PIM_SESSION_STATE,
                          ZV_UNINSTALL_OLD_VERSIONS_STATE, ZV_UNINSTALLING_OLD_VERSIONS_STATE,
                          ZV_CLOSE_PRODUCT_SESSION_STATE, ZV_CLOSING_PRODUCT_SESSION_STATE));
  for (const auto* version : older) EXPECT_FALSE(version->isHiddenPreviousVersion());
}

TEST_F(ZVProductSessionStateManagerTest, AnInstallThatEndsEarlyKeepsTheOlderVersions) {
  const ProductSessionData* older = addOlderVersion("1.0", kZV);
  // "Setup" stops by itself.
  script(accepted() + progress("4"));
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row, kRemoveOld);
  run(session);
  ASSERT_TRUE(serveUntilClosed(session));
  EXPECT_THAT(removed, IsEmpty());
  EXPECT_FALSE(older->isHiddenPreviousVersion());

  // The panel is closed while the older version goes.
  script("");
  session = open(ZV_INSTALL_WORKFLOW, row, kRemoveOld);
  run(session);
  ASSERT_TRUE(serveUntilIn(session, ZV_UNINSTALLING_OLD_VERSIONS_STATE));
  EXPECT_TRUE(older->isHiddenPreviousVersion());
  notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND, session);
  ASSERT_TRUE(serveUntilClosed(session));
  EXPECT_FALSE(older->isHiddenPreviousVersion());
}

TEST_F(ZVProductSessionStateManagerTest, OnlyTheAwaitedEventMovesASession) {
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
  for (const auto state :
       {ZV_SHOWING_PII_STATE, ZV_SHOWING_APP_UPDATE_PROMPT_STATE,
        ZV_SHOWING_PREV_VERSION_PROMPT_STATE, ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG,
        ZV_INITIALIZING_SETUP, ZV_APP_MANIFEST_DOWNLOAD_COMPLETE_STATE,
        ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, ZV_PRODUCT_OPERATIONS_CANCELING_STATE,
        ZV_INITIALIZING_SETUP_FOR_REPAIR, ZV_REPAIRING_PRODUCT_INSTALL_STATE}) {
    session->zvState = state;
    run(session);
    EXPECT_EQ(session->zvState, state);
  }
  session->zvState = ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR;
  notify(notifications::ZVProductSessionStateManager::ZV_NATIVE_SESSION_CLOSED_COMMAND, session);
  EXPECT_TRUE(
      sent.log.has(40, "Ignoring ZV_NATIVE_SESSION_CLOSED notification as we our in state 41!"));

  panel.productSessions.removeSessionWithSessionId(session->sessionId());
  for (const char* event : {"EXECUTE_ZV_PRODUCT_STATE_MACHINE", "CANCEL_ZV_PRODUCT_OPERATION",
                            "CANCEL_ZV_PRODUCT_CONFLICTING_ERROR",
                            "RETRY_ZV_PRODUCT_CONFLICTING_ERROR", "HANDLE_ZV_ERROR_RETRY"}) {
    test::send(event, session);
  }
  EXPECT_THAT(sent.log.texts(),
              Contains("Couldnt get SingleProductSession from notification body!").Times(5));
}

TEST_F(ZVProductSessionStateManagerTest, SetupMayFailToStart) {
  const struct {
    const char* errorType;
    bool isErrorShown;
  } cases[] = {{"AdminPrivilegeFailed", false}, {"RUVCorrupt", true}, {"other", true}};
  for (const auto& [errorType, isErrorShown] : cases) {
    std::string answer = "<output><result>failed</result><errorType>" + std::string(errorType) +
                         "</errorType></output>";
    int launches = 0;
    panel.host.answer("ElevatedTaskRequest", [&](const MessageObject&) {
      ++launches;
      return answer;
    });
    SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
    run(session);
    if (isErrorShown) {
      EXPECT_EQ(session->zvState, ZV_INITIALIZING_SETUP) << errorType;
      EXPECT_TRUE(row->isErrorShown()) << errorType;
      notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
      EXPECT_EQ(launches, 2) << errorType;
      notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
             session);
    }
    ASSERT_TRUE(serveUntilClosed(session)) << errorType;
    EXPECT_FALSE(row->isErrorShown()) << errorType;
  }
}

// The proxy's password is too long for a message, which ends the channel.
TEST_F(ZVProductSessionStateManagerTest, AfterALostRequestTheUserTriesAgainOrCancels) {
  auto& password = panel.session.globalPreference.proxyPassword;
  const std::string tooLong(110000, 'x');
  for (const bool isRequestForWork : {true, false}) {
    for (const bool isCancelled : {true, false}) {
      SCOPED_TRACE((isRequestForWork ? "work " : "retry ") + std::to_string(isCancelled));
      SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
      if (isRequestForWork) {
        password.set(tooLong);
        run(session);
      } else {
        script(accepted() + progress("16"));
        run(session);
        ASSERT_TRUE(serveUntilError(session));
        script("");
        password.set(tooLong);
        notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
      }
      ASSERT_TRUE(serveUntil([session] { return !session->setupExecInterface.isOperating(); }));
      EXPECT_EQ(session->zvState, isRequestForWork ? ZV_START_PRODUCT_OPERATIONS_STATE
                                                   : ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
      EXPECT_EQ(session->errorState, ProductSessionErrorState::RETRYABLE);

      password.set("");
      test::send(isCancelled ? "CANCEL_ZV_PRODUCT_OPERATION" : "HANDLE_ZV_ERROR_RETRY", session);
      ASSERT_TRUE(serveUntilClosed(session));
      EXPECT_EQ(row->isInstalledInSession, !isCancelled);
      row->isInstalledInSession = false;
    }
  }
}

TEST_F(ZVProductSessionStateManagerTest, AFatalErrorStaysUntilTheUserDecides) {
  script(reply(kInstall, "zvpimInstallProductResponse", "<status>failed</status>"));
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
  run(session);
  ASSERT_TRUE(serveUntil([session] {
    return session->zvState == ZV_TERMINATING_PIM_SESSION_STATE && !session->hasFatalError;
  }));
  EXPECT_TRUE(row->isErrorShown());
  EXPECT_FALSE(session->setupExecInterface.isOperating());
  EXPECT_EQ(activeJob(), nullptr) << "others may begin";
  notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
  notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND, session);
  ASSERT_TRUE(serveUntilClosed(session));
  EXPECT_FALSE(row->isErrorShown());
  EXPECT_THAT(sent.names(), Not(Contains("INIT_DOWNLOAD_WORKFLOW")));

  // The panel quits before "Setup" has answered.
  session = open(ZV_INSTALL_WORKFLOW, row);
  run(session);
  ASSERT_TRUE(serveUntilIn(session, ZV_TERMINATING_PIM_SESSION_STATE));
  notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND, session);
  EXPECT_TRUE(serveUntilClosed(session));
}

TEST_F(ZVProductSessionStateManagerTest, ACancelEndsTheSessionWhereverItIs) {
  for (const auto reached : {ZV_CREATING_PIM_SESSION_STATE, ZV_START_PRODUCT_OPERATIONS_STATE,
                             ZV_PERFORMING_PRODUCT_OPERATIONS_STATE}) {
    SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
    run(session);
    ASSERT_TRUE(serveUntilIn(session, reached)) << reached;
    notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
           session);
    ASSERT_TRUE(serveUntilClosed(session)) << reached;
    EXPECT_FALSE(row->isInstalledInSession) << reached;
  }
  // "Setup" is gone, so nobody would answer.
  for (int state = ZV_DEFAULT_STATE; state < ZV_CLOSING_PRODUCT_SESSION_STATE; ++state) {
    for (const bool hasFatalError : {false, true}) {
      SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
      session->zvState = static_cast<ZVProductSessionState>(state);
      session->pimSessionId = "1";
      session->hasFatalError = hasFatalError;
      notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
             session);
      ASSERT_TRUE(serveUntilClosed(session)) << state;
    }
  }
}

TEST_F(ZVProductSessionStateManagerTest, AClosingSessionNeedsNoSetup) {
  script(reply("zvpimTerminateSession", "zvpimTerminateSessionResponse", "<status>no</status>"));
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
  run(session);
  ASSERT_TRUE(serveUntilIn(session, ZV_CLOSING_PRODUCT_SESSION_STATE));
  EXPECT_FALSE(session->setupExecInterface.isOperating());
  EXPECT_EQ(session->pimSessionId, "");
}

TEST_F(ZVProductSessionStateManagerTest, ThePanelMayQuitAgainAfterARemoval) {
  const struct {
    bool isOrdered;  // by an install
    bool isCancelled;
  } cases[] = {{false, true}, {false, false}, {true, false}};
  for (const auto& [isOrdered, isCancelled] : cases) {
    SingleProductSession* session = open(ZV_UNINSTALL_WORKFLOW, row);
    session->isOlderVersionUninstall = isOrdered;
    run(session);
    EXPECT_FALSE(panel.manager.isQuitEnabled) << isOrdered;
    if (isCancelled) {
      notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
             session);
    }
    ASSERT_TRUE(serveUntilClosed(session));
    EXPECT_TRUE(panel.manager.isQuitEnabled);
  }
}

TEST_F(ZVProductSessionStateManagerTest, TheConflictDialogMayBeAnsweredAfterSetupHasEnded) {
  std::function<void()> answer;
  on("CHECK_FOR_CONFLICTING_PROCESS", [&answer](auto& question) {
    const auto* check = test::bodyAs<const ConflictingProcessVO>(question);
    answer = [success = check->successNotification] { notify(success); };
  });
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
  run(session);
  notify(notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND,
         YELMUtils::buildXml("ZVSetupMsg", {{"MsgName", "zvSetupTerminated"},
                                            {"context", toText(session->number)},
                                            {"process", "1"}})
             .c_str());
  EXPECT_FALSE(row->isErrorShown()) << "its Retry would ask the same again";
  answer();
  EXPECT_EQ(session->zvState, ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE) << "Setup runs anew";
  notify(notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session);
  EXPECT_EQ(session->zvState, ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE) << "the error is over";
  answer();
  ASSERT_TRUE(serveUntilClosed(session));
  EXPECT_THAT(sent.names(), Contains("INSTALLATION_COMPLETE_COMMAND"));
}

TEST_F(ZVProductSessionStateManagerTest, ProductsThatItRefersToComeBeforeAndAfterIt) {
  for (const char* code : {"FILM", "PLAN"}) {
    panel.addRow(code, "1.0")->productMode = ProductMode::INSTALL;
  }
  row->baseProduct->referencedProducts = {{InstallSequence::BEFORE, {{"PLAN", "1.0"}}},
                                          {InstallSequence::AFTER, {{"FILM", "1.0"}}}};
  std::vector<std::string> order;
  on("INIT_DOWNLOAD_WORKFLOW", [&order](auto& notification) {
    order.push_back(test::bodyAs<const ProductSessionData>(notification)->baseProduct->sapCode);
  });
  on("addJobInSessionQueueSignal", [&order](auto&) { order.push_back("BBBB"); });
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
  runFrom(session, ZV_ENQUEUE_FOR_INSTALLATION_STATE);
  EXPECT_THAT(order, ElementsAre("PLAN", "BBBB", "FILM"));
}

TEST_F(ZVProductSessionStateManagerTest, AnUpdateAllHasDoneTheChecks) {
  for (const bool isPartOfUpdateAll : {true, false}) {
    SingleProductSession* session =
        open(ZV_UPDATE_WORKFLOW, row,
             {.areProcessesChecked = isPartOfUpdateAll, .isShownWaiting = isPartOfUpdateAll});
    row->updateWaitingVo();
    const std::size_t before = sent.names().size();
    run(session);
    std::vector<std::string> names = sent.names();
    names.erase(names.begin(), names.begin() + before);
    const auto questions = AllOf(Contains("CHECK_FOR_CONFLICTING_PROCESS"),
                                 Contains("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
    if (isPartOfUpdateAll) {
      EXPECT_THAT(names, AllOf(Not(Contains("CHECK_FOR_CONFLICTING_PROCESS")),
                               Not(Contains("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"))));
    } else {
      EXPECT_THAT(names, questions);
    }
    EXPECT_EQ(session->zvState, ZV_CREATING_PIM_SESSION_STATE);
    notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
           session);
    ASSERT_TRUE(serveUntilClosed(session));
  }
}

TEST_F(ZVProductSessionStateManagerTest, TellsAnalyticsWhatBegins) {
  const struct {
    ZVProductWorkflow workflow;
    bool isOlderVersionUninstall;
    bool keepsPreferences;
    std::vector<std::string> events;
  } cases[] = {
      {ZV_INSTALL_WORKFLOW, false, false, {"VORQ_DL_START No"}},
      {ZV_UPDATE_WORKFLOW,
       false,
       false,
       {"VORQ_APPS_UPDATE_DL_START", "VORQ_APPS_UPDATE_INSTALL_START"}},
      {ZV_UNINSTALL_WORKFLOW, false, false, {"VORQ_APPS_UNINSTALL_START Remove Dialog"}},
      {ZV_UNINSTALL_WORKFLOW, false, true, {"VORQ_APPS_UNINSTALL_START Retain Dialog"}},
      {ZV_UNINSTALL_WORKFLOW, true, true, {}},
  };
  for (const auto& [workflow, isOlderVersionUninstall, keepsPreferences, expected] : cases) {
    SingleProductSession* session = open(workflow, row);
    session->isOlderVersionUninstall = isOlderVersionUninstall;
    session->keepUserPreferences = keepsPreferences;
    events.clear();
    runFrom(session, ZV_ENQUEUE_FOR_INSTALLATION_STATE);
    EXPECT_THAT(events, ElementsAreArray(expected));
    notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
           session);
    ASSERT_TRUE(serveUntilClosed(session));
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
