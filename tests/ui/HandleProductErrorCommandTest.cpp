#include "ui/HandleProductErrorCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "clients/Analytics.h"
#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "core/host/ProcessMessageManager.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "global/HeaderBarManager.h"
#include "global/ProductsAppConfiguration.h"
#include "platform/Clock.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"
#include "ui/BaseProdViewMode.h"
#include "ui/ErrorKinds.h"
#include "ui/NetworkProxyRelatedCommand.h"
#include "ui/PopupVo.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;

constexpr char kFatalError[] = "HANDLE_ERROR_NOTIFICATION";
constexpr char kDownloadError[] = "PRODUCT_DOWNLOAD_ERROR";
constexpr char kExtractionError[] = "EXTRACTION_ERROR_NOTIFICATION";
constexpr char kInstallError[] = "PRODUCT_INSTALL_ERROR_HANDLE";
constexpr char kRun[] = "EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW";

// With the real queues. The machines only keep what they are told.
class HandleProductErrorCommandTest : public testing::Test {
 protected:
  HandleProductErrorCommandTest() {
    ProductsAppConfiguration::initGlobalConfigurations();
    registerFor(errors,
                {kFatalError, kDownloadError, kExtractionError, kInstallError,
                 "PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED",
                 "PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED", "PRODUCT_CONFLICTING_CANCEL_CLICKED",
                 "PRODUCT_RETRY_BUTTON_CLICKED", "PRODUCT_PROXY_RETRY_BUTTON_CLICKED",
                 "PRODUCT_PROXY_ERROR_CANCEL_CLICKED", "PRE_INSTALL_WARNING_CANCEL_NOTIFICATION",
                 "PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION"});
    registerFor(queues, {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                         "sessionQueueJobCompleteSignal"});
    registerFor(headerBar, {"selectedForHeaderBarSignal", "removeFromHeaderBarQueueSignal"});
    registerFor(machines, {kRun, "EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW", "END_UNINSTALL_WORKFLOW"});
    registerFor(cancels, {"PRODUCT_CANCEL_CLICKED"});
    registerFor(analytics, {"SEND_ANALYTICS_COMMAND"});
    registerFor(popups, {"showPopupDialogSignal"});
  }

  static void registerFor(PanelMVC::Interfaces::ICommand& command,
                          std::initializer_list<const char*> names) {
    for (const char* name : names) FacadeWrapper::getInstance()->registerCommand(name, &command);
  }

  // A session whose machine has got so far, without a place in the queue.
  SingleProductSession* open(ProductSessionState state,
                             ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    SingleProductSession* session =
        test::openSession(panel, std::to_string(++opened), DeploymentType::ZORB, workflow);
    panel.productSessions.addProductViewVoAndProductProxy(session->row()->viewContext, session);
    session->resetDLMSession();
    session->dlmState = state;
    session->enqueueInHeaderBar();
    return session;
  }
  // It has its turn, or waits for it.
  SingleProductSession* openInQueue(ProductSessionState state) {
    SingleProductSession* session = open(state);
    notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &session->downloadJob);
    return session;
  }
  SingleProductSession* openUninstall() { return open(SHOW_PII_STATE, ZV_UNINSTALL_WORKFLOW); }

  static void fail(const SingleProductSession* session, const char* notification,
                   const std::string& errorType, const std::string& more = "") {
    test::send(notification,
               ("<output><SessionKey>" + session->sessionId() + "</SessionKey><errorType>" +
                errorType + "</errorType>" + more + "</output>")
                   .c_str());
  }
  static void clickRetry(const SingleProductSession* session) {
    notify(notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_CLICKED_COMMAND,
           session->row()->viewContext.c_str());
  }
  static const BaseErrorVo& errorOf(const SingleProductSession* session) {
    return static_cast<const ProdErrorMode&>(*session->row()->currentView).error;
  }
  const void* activeJob() {
    const auto* job = panel.session.globalSessionData.getCurrentActiveSessionJobQueueElement(
        QueueNotificationVo::PRODUCT_SESSIONS);
    return job ? job->notification.body() : nullptr;
  }

  test::Panel panel;
  HandleProductErrorCommand errors;
  SessionJobQueueCmds queues;
  HeaderBarManager headerBar;
  int opened = 0;
  std::vector<std::pair<std::string, const void*>> runs;
  test::Command machines{[this](const auto& notification) {
    runs.emplace_back(notification.getName(), notification.getBody());
  }};
  std::vector<const void*> cancelled;
  test::Command cancels{
      [this](const auto& notification) { cancelled.push_back(notification.getBody()); }};
  std::vector<ETSInfoVO> events;
  test::Command analytics{[this](const auto& notification) {
    events.push_back(*test::bodyAs<const ETSInfoVO>(notification));
  }};
  std::unique_ptr<PopupVo> popup;
  test::Command popups{[this](const auto& notification) {
    popup = std::move(*test::bodyAs<std::unique_ptr<PopupVo>>(notification));
  }};
};

TEST_F(HandleProductErrorCommandTest, TheNextInstallStartsOnceAndTheFailedOneCanBeTriedAgain) {
  using enum ProductSessionErrorState;
  const struct {
    const char* notification;
    const char* errorType;
    ProductSessionState state;
    const char* description;
    ProductSessionErrorState errorState;
    ProductSessionState retriedFrom;
    bool keepsPlace;
  } cases[] = {
      {kDownloadError, "networkDisconnect", FILE_DOWNLOADING_STATE,
       "DownloadErrors/networkUnavailable", RETRYABLE, FILE_DOWNLOADING_STATE, true},
      {kDownloadError, "BadPath", FILE_DOWNLOADING_STATE, "DownloadErrors/pathUnavailableFatal",
       FATAL, SHOW_PII_STATE, false},
      {kExtractionError, "LongPathError", DOWNLOAD_EXTRACT_STATE, "ExtractionErrors/maxPathErr",
       FATAL, SHOW_PII_STATE, false},
      {kFatalError, "mediaCorrupt", INIT_INSTALL_STATE, "DownloadErrors/InvalidFile", FATAL,
       SHOW_PII_STATE, false},
      {kFatalError, "RUVCorrupt", INIT_INSTALL_STATE, "InstallErrors/dxvReinstallErr", FATAL,
       SHOW_PII_STATE, false},
      {kInstallError, "GenericInstallError", PRODUCT_INSTALLING_STATE,
       "InstallErrors/InitializeFailed", FATAL, PRE_EXTRACT_STATE, false},
  };
  for (const auto& [notification, errorType, state, description, errorState, retriedFrom,
                    keepsPlace] : cases) {
    SCOPED_TRACE(std::string(notification) + " " + errorType);
    SingleProductSession* failed = openInQueue(state);
    SingleProductSession* next = openInQueue(WAIT_DOWNLOAD_STATE);
    runs.clear();

    fail(failed, notification, errorType);
    EXPECT_TRUE(failed->row()->isErrorShown());
    EXPECT_EQ(errorOf(failed).errDesc, description);
    EXPECT_EQ(failed->errorState, errorState);
    EXPECT_EQ(failed->dlmState, retriedFrom);
    EXPECT_EQ(activeJob(), keepsPlace ? failed : next);
    EXPECT_EQ(panel.session.globalSessionData.headerBarSessionKey, next->row()->viewContext);

    clickRetry(failed);
    EXPECT_EQ(failed->errorState, ProductSessionErrorState::NONE);
    if (keepsPlace) {
      EXPECT_FALSE(failed->row()->isErrorShown()) << "its work goes on at once";
    }
    if (retriedFrom == PRE_EXTRACT_STATE) {
      EXPECT_THAT(runs, ElementsAre(Pair(kRun, next))) << "it waits for its turn";
      retireSession(next);
      EXPECT_THAT(runs, ElementsAre(Pair(kRun, next), Pair(kRun, failed)));
    } else {
      EXPECT_EQ(runs.back().second, failed);
      retireSession(failed);
      EXPECT_THAT(runs, testing::UnorderedElementsAre(Pair(kRun, next), Pair(kRun, failed)));
      retireSession(next);
    }
    panel.productSessions.resetProxyData();
    EXPECT_EQ(activeJob(), nullptr);
  }
}

TEST_F(HandleProductErrorCommandTest, TheTitleTellsAnUpdateFromAnInstall) {
  const struct {
    const char* notification;
    const char* installTitle;
  } cases[] = {
      {kFatalError, "InstallErrors/installFailed"},
      {kDownloadError, "InstallErrors/installFailed"},
      {kExtractionError, "ErrorInstallationFailed"},
      {kInstallError, "ErrorInstallationFailed"},
  };
  for (const auto& [notification, installTitle] : cases) {
    SingleProductSession* session = open(PRODUCT_INSTALLING_STATE);
    fail(session, notification, "AdminPrivilegeFailed");
    EXPECT_EQ(errorOf(session).errTitle, installTitle) << notification;
    session = open(PRODUCT_INSTALLING_STATE);
    session->row()->isAppUpdate = true;
    fail(session, notification, "AdminPrivilegeFailed");
    EXPECT_EQ(errorOf(session).errTitle, "ErrorUpdateFailed") << notification;
  }
}

// The rights were refused to one product while others are installed.
TEST_F(HandleProductErrorCommandTest, AnErrorBeforeTheDownloadTakesNobodysPlace) {
  SingleProductSession* active = openInQueue(FILE_DOWNLOADING_STATE);
  openInQueue(WAIT_DOWNLOAD_STATE);
  for (const char* errorType : {"RUVCorrupt", "AdminPrivilegeFailed"}) {
    SingleProductSession* failed = open(ACQUIRE_ADMIN_ELEVATION_STATE);
    fail(failed, kFatalError, errorType);
    EXPECT_TRUE(failed->row()->isErrorShown()) << errorType;
    EXPECT_EQ(activeJob(), active) << errorType;
  }
}

TEST_F(HandleProductErrorCommandTest, AFailedUninstallIsNeverRetriedAsAnInstall) {
  for (const char* errorType : {"AdminPrivilegeFailed", "mediaCorrupt", "RUVCorrupt"}) {
    SCOPED_TRACE(errorType);
    SingleProductSession* session = openUninstall();
    fail(session, kFatalError, errorType);
    EXPECT_EQ(session->dlmWorkflow, WORKFLOW_UNINSTALL);
    EXPECT_EQ(session->errorState, ProductSessionErrorState::FATAL);
    EXPECT_EQ(errorOf(session).errTitle, "UninstallErrors/uninstallFailed");
  }
  ASSERT_EQ(events.size(), 1u) << "for the refused rights";
  EXPECT_EQ(events[0].eventName, "VORQ_APPS_UNINSTALL_ERROR");
}

TEST_F(HandleProductErrorCommandTest, TheInterfaceLayerMayFailTheSessionsOfSetup) {
  SingleProductSession* removal =
      test::openSession(panel, "S1", DeploymentType::ZV_PACKAGE, ZV_UNINSTALL_WORKFLOW);
  fail(removal, kFatalError, "mediaCorrupt");
  EXPECT_EQ(errorOf(removal).errTitle, "UninstallErrors/uninstallFailed");

  // "Setup" has asked about applications in its way, and the user has answered.
  SingleProductSession* install = test::openSession(panel, "S2", DeploymentType::ZV_PACKAGE);
  install->isUserAsked = true;
  fail(install, kDownloadError, "mediaCorrupt");
  EXPECT_TRUE(install->row()->isErrorShown());
  EXPECT_TRUE(install->hasFailed());
}

TEST_F(HandleProductErrorCommandTest, OneAnswerAboutTheProxyServesAllInstalls) {
  NetworkProxyRelatedCommand proxy;
  // The two names are crossed.
  registerFor(proxy, {"PROXY_POP_UP_CANCEL_SIGNAL", "PROXY_CREDENTIAL_CONTINUE_CLICKED"});
  SingleProductSession* first = openInQueue(FILE_DOWNLOADING_STATE);
  SingleProductSession* second = openInQueue(FILE_DOWNLOADING_STATE);
  const auto meetProxy = [&] {
    fail(first, kDownloadError, "ProxyAuthenticationFailure");
    fail(second, kDownloadError, "ProxyAuthenticationFailure");
    EXPECT_EQ(activeJob(), nullptr);
    EXPECT_FALSE(first->row()->isErrorShown());
    runs.clear();
  };
  const NotificationDataVO answer{"", "<proxy-preferences/>"};

  meetProxy();
  notify(notifications::NetworkProxyRelatedCommand::PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND,
         &answer);
  EXPECT_THAT(runs, ElementsAre(Pair(kRun, first))) << "the other waits for its turn";
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &first->downloadJob);
  EXPECT_THAT(runs, ElementsAre(Pair(kRun, first), Pair(kRun, second)));

  meetProxy();
  notify(notifications::NetworkProxyRelatedCommand::PROXY_POP_UP_CANCEL_SIGNAL_COMMAND, &answer);
  EXPECT_THAT(cancelled, ElementsAre(first, second));
}

// No failure of the interface layer is of that kind yet.
TEST_F(HandleProductErrorCommandTest, TriesTheNetworkAgainByItself) {
  std::vector<double> pauses;
  const auto sleep = platform::sleepMs.replaceWith([&](double ms) { pauses.push_back(ms); });
  SingleProductSession* session = openInQueue(FILE_DOWNLOADING_STATE);
  runs.clear();
  DownloadErrorVo error;
  error.errCategory = BaseErrorVo::errAutoRecoverableCategory;
  for (int i = 0; i < 2; ++i) HandleProductErrorCommand::handleDownloadError(session, error);
  EXPECT_THAT(pauses, ElementsAre(2000, 2000));
  EXPECT_THAT(runs, ElementsAre(Pair(kRun, session), Pair(kRun, session)));
  EXPECT_EQ(session->errorState, ProductSessionErrorState::WAITING);
  EXPECT_TRUE(session->row()->isErrorShown());

  session->autoNetworkRetryCount = 2000;
  HandleProductErrorCommand::handleDownloadError(session, error);
  EXPECT_EQ(runs.size(), 2u) << "from now on the user decides";
  EXPECT_EQ(session->autoNetworkRetryCount, 0);
  clickRetry(session);
  EXPECT_FALSE(session->row()->isErrorShown());
}

TEST_F(HandleProductErrorCommandTest, AnExtractionThatCanBeRepeatedNeedsNoNewDownload) {
  SingleProductSession* session = openInQueue(DOWNLOAD_EXTRACT_STATE);
  SingleProductSession* next = openInQueue(WAIT_DOWNLOAD_STATE);
  runs.clear();
  ExtractionErrorVo error;
  error.errCategory = BaseErrorVo::errRecoverableCategory;
  HandleProductErrorCommand::handleExtractionError(session, error);
  EXPECT_EQ(session->dlmState, PRE_EXTRACT_STATE);
  EXPECT_EQ(session->errorState, ProductSessionErrorState::FATAL);
  EXPECT_THAT(runs, IsEmpty());
  clickRetry(session);
  EXPECT_THAT(runs, ElementsAre(Pair(kRun, next)));
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &next->downloadJob);
  EXPECT_EQ(runs.back(), std::pair(std::string(kRun), static_cast<const void*>(session)));
}

TEST_F(HandleProductErrorCommandTest, TheUserClosesWhatIsInTheInstallersWay) {
  const std::string processes =
      "<exitCode>19</exitCode><conflicting_process>warn:B{|}block:A &amp; C</conflicting_process>";
  const struct {
    bool isUninstall;
    const char* title;
    const char* subCode;
    const char* resumed;
  } cases[] = {
      {false, "$$$/VORQ/AppsPanel/ConflictInstalling", "Install", kRun},
      {true, "$$$/VORQ/AppsPanel/ConflictUninstalling", "Uninstall",
       "EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW"},
  };
  for (const auto& [isUninstall, title, subCode, resumed] : cases) {
    SCOPED_TRACE(subCode);
    SingleProductSession* session = isUninstall ? openUninstall() : open(PRODUCT_INSTALLING_STATE);
    fail(session, kInstallError, "DECode", processes);
    EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE);
    EXPECT_FALSE(session->row()->isErrorShown());
    ASSERT_NE(popup, nullptr);
    EXPECT_EQ(popup->title, title);
    EXPECT_EQ(popup->bodyText,
              "$$$/VORQ/AppsPanel/InstallErrors/conflictingProcessErr"
              "$$$/VORQ/AppsPanel/Hyphen A &amp; C<br>$$$/VORQ/AppsPanel/Hyphen B<br>");

    runs.clear();
    events.clear();
    const PopupButton& retry = popup->primaryButton;
    notify(retry.notification);
    EXPECT_THAT(runs, ElementsAre(Pair(resumed, session)));
    const PopupButton& cancel = popup->secondaryButton;
    notify(cancel.notification);
    if (isUninstall) {
      EXPECT_EQ(runs.back().first, "END_UNINSTALL_WORKFLOW");
    } else {
      EXPECT_THAT(cancelled, ElementsAre(session));
    }
    ASSERT_EQ(events.size(), 2u);
    const char* const answers[] = {"Retry", "Cancel"};
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(events[i].eventName, "VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG");
      EXPECT_EQ(events[i].eventSubCode, subCode);
      EXPECT_EQ(events[i].conflictDialogAction, answers[i]);
      EXPECT_THAT(events[i].extraAttributes,
                  ElementsAre(Pair("VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_PROCESSNAME_PVALUE",
                                   "A & C,B")));
    }
  }
}

// The second dialog would come up when the applications are closed, and its Cancel end the install.
TEST_F(HandleProductErrorCommandTest, TheUserIsAskedOnceAboutWhatIsToldTwice) {
  SingleProductSession* session = open(PRODUCT_INSTALLING_STATE);
  for (const char* attempt : {"first", "second"}) {
    SCOPED_TRACE(attempt);
    fail(session, kInstallError, "DECode", "<exitCode>19</exitCode>");
    ASSERT_NE(popup, nullptr);
    const std::unique_ptr<PopupVo> dialog = std::move(popup);
    fail(session, kInstallError, "DECode", "<exitCode>19</exitCode>");
    EXPECT_EQ(popup, nullptr);
    notify(dialog->primaryButton.notification);
  }
}

TEST_F(HandleProductErrorCommandTest, TheInstallersSubCodesGoWithItsFailure) {
  const struct {
    const char* file;  // null for none
    const char* subCode;
    const char* details;
  } cases[] = {
      {"12#@#Disk is read-only", "12", "Disk is read-only"},
      {"12", "12", "earlier"},
      {"", "34", "As reported"},
      {nullptr, "34", "As reported"},
  };
  for (const auto& [file, subCode, details] : cases) {
    SCOPED_TRACE(file ? file : "no file");
    SingleProductSession* session = open(PRODUCT_INSTALLING_STATE);
    session->lastErrorMessageXml = "earlier";
    session->analyticsFilePath = file ? panel.machine.write("codes", file) : panel.machine / "none";
    fail(session, kInstallError, "DESubCodes",
         "<error_sub_codes>34#@#As reported</error_sub_codes>");
    EXPECT_EQ(session->errorState, ProductSessionErrorState::NONE) << "only a report";

    events.clear();
    fail(session, kInstallError, "DECode", "<exitCode>6</exitCode>");
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].eventName, "VORQ_ERROR");
    EXPECT_EQ(events[0].errorCode, "6");
    EXPECT_EQ(events[0].errorSubcode, subCode);
    EXPECT_THAT(events[0].extraAttributes, ElementsAre(Pair("Error_Subcode_Details", details)));
  }
}

TEST_F(HandleProductErrorCommandTest, ARetryTakesTheInstallLocationThatTheUserHasChosenSince) {
  SingleProductSession* session = open(PRODUCT_INSTALLING_STATE);
  fail(session, kInstallError, "DECode", "<exitCode>30</exitCode>");
  panel.session.productSessionPreferences.installLocation.set("/Volumes/Large");
  clickRetry(session);
  EXPECT_EQ(session->row()->sessionPreferences->installLocation.get(), "/Volumes/Large");
}

TEST_F(HandleProductErrorCommandTest, LateErrorsShowNothing) {
  for (const ProductSessionState state : {CLOSE_QZM_SESSION_STATE, CLOSING_QZM_SESSION_STATE}) {
    for (const char* error : {kFatalError, kDownloadError, kExtractionError, kInstallError}) {
      SingleProductSession* session = open(state);
      fail(session, error, "mediaCorrupt");
      EXPECT_FALSE(session->row()->isErrorShown()) << error;
      EXPECT_EQ(session->dlmState, state) << error;
    }
  }
  SingleProductSession* session = open(PRODUCT_INSTALLING_STATE);
  fail(session, kInstallError, "GenericInstallError");
  fail(session, kInstallError, "DECode", "<exitCode>19</exitCode>");
  EXPECT_EQ(popup, nullptr) << "the first error is still there";
}

TEST_F(HandleProductErrorCommandTest, OnlyFailedSessionsLetTheUserSignOut) {
  ContainerClientWrapper container{{}, GetMessageManager()->getExternalGateway()};
  panel.manager.containerBL = &container;
  SingleProductSession* session = open(PRODUCT_INSTALLING_STATE);
  fail(session, kInstallError, "GenericInstallError");
  EXPECT_THAT(panel.host.messageNames(), Contains("EnableSignOut"));
  EXPECT_THAT(panel.host.messageNames(), Not(Contains("DisableSignOut")));
  panel.manager.isNonErrorSessionOpen = true;
  clickRetry(session);
  EXPECT_THAT(panel.host.messageNames(), Contains("EnableSignOut").Times(1));
  EXPECT_THAT(panel.host.messageNames(), Contains("DisableSignOut"));
}

// Dialogs are answered after their session has ended, and rows are clicked that have none.
TEST_F(HandleProductErrorCommandTest, AnswersAboutAnEndedSessionDoNothing) {
  SingleProductSession* session = open(PRODUCT_INSTALLING_STATE);
  const std::string viewContext = session->row()->viewContext;
  retireSession(session);
  for (const char* answer :
       {"PRODUCT_RETRY_BUTTON_SIMULATED_CLICKED", "PRODUCT_CONFLICTING_RETRY_BUTTON_CLICKED",
        "PRODUCT_CONFLICTING_CANCEL_CLICKED", "PRODUCT_PROXY_RETRY_BUTTON_CLICKED",
        "PRODUCT_PROXY_ERROR_CANCEL_CLICKED", "PRE_INSTALL_WARNING_CANCEL_NOTIFICATION",
        "PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION"}) {
    test::send(answer, session);
  }
  const test::LogCapture log;
  notify(notifications::HandleProductErrorCommand::PRODUCT_RETRY_BUTTON_CLICKED_COMMAND,
         viewContext.c_str());
  EXPECT_TRUE(log.has(40, "NULL received in handleRetryButtonClick"));
  EXPECT_THAT(runs, IsEmpty());
  EXPECT_THAT(cancelled, IsEmpty());
}

TEST_F(HandleProductErrorCommandTest, ARetryNeedsAnError) {
  clickRetry(open(PRODUCT_INSTALLING_STATE));
  EXPECT_THAT(runs, IsEmpty());
}

TEST_F(HandleProductErrorCommandTest, TheWarningBeforeAnInstallIsAnswered) {
  SingleProductSession* session = open(SHOW_PII_STATE);
  notify(notifications::HandleProductErrorCommand::
             PRE_INSTALL_WARNING_CONFIRMATION_NOTIFICATION_COMMAND,
         session);
  EXPECT_THAT(runs, ElementsAre(Pair(kRun, session)));
  notify(notifications::HandleProductErrorCommand::PRE_INSTALL_WARNING_CANCEL_NOTIFICATION_COMMAND,
         session);
  EXPECT_THAT(cancelled, ElementsAre(session));
}

}  // namespace
}  // namespace velto::ProductsPanel
