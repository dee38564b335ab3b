#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "clients/ElevationManagerClient.h"
#include "core/base/NotificationDataVO.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "operations/ProductSessionUninstallManager.h"
#include "platform/Clock.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "tests/sessions/DownloadMachine.h"
#include "tests/support/ConflictService.h"
#include "ui/PopupManager.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr char kAction[] = "VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_ACTION_PVALUE";

// The dialog between the operations that can open it, the check and the user.
class ConflictDialogTest : public testing::Test {
 protected:
  struct Operation {
    const char* description;
    DeploymentType packageType;
    ZVProductWorkflow workflow;
    // Up to the dialog.
    std::function<void(SingleProductSession*)> begin;
  };
  static inline const Operation kOperations[] = {
      {"install", DeploymentType::ZORB, ZV_INSTALL_WORKFLOW,
       [](SingleProductSession* session) {
         session->setDLMState(CHECK_FOR_CONFLICTING_PROCESSES);
         const SessionWorkflowRequest request{session, ""};
         notify(
             notifications::ProductSessionWorkflowManager::EXECUTE_PRODUCT_SESSION_WORKFLOW_COMMAND,
             &request);
       }},
      {"install by Setup", DeploymentType::ZV_PACKAGE, ZV_INSTALL_WORKFLOW,
       [](SingleProductSession* session) {
         session->setZVProductState(ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE);
         notify(
             notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
             session);
       }},
      {"removal", DeploymentType::ZORB, ZV_UNINSTALL_WORKFLOW,
       [](SingleProductSession* session) {
         session->uninstallStep = UninstallStep::CHECK_CONFLICTING_PROCESSES;
         notify(notifications::ProductSessionUninstallManager::
                    EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND,
                session);
       }},
  };

  ConflictDialogTest() {
    panel.manager.elevationClient = &elevation;
    test::answer("CLOSE_DLM_SESSION_NOTIFICATION", closing);
    for (const char* name : {"EXECUTE_ZV_PRODUCT_STATE_MACHINE", "CANCEL_ZV_PRODUCT_OPERATION",
                             "ZV_NATIVE_SESSION_CLOSED"}) {
      test::answer(name, setupMachine);
    }
    for (const char* name :
         {"EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW", "USM_CONFLICTING_PROCESS_CHECK_SUCCESS",
          "USM_CONFLICTING_PROCESS_CHECK_CANCEL", "USM_CONFLICTING_PROCESS_LINK_CLICK"}) {
      test::answer(name, removals);
    }
    for (const char* name : {"showPopupDialogSignal", "sendPopupToUISignal",
                             "receivePopupEventFromUISignal", "flushPopupQueueSignal"}) {
      test::answer(name, popups);
    }
    for (const char* name : {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                             "sessionQueueJobCompleteSignal"}) {
      test::answer(name, queues);
    }
  }

  // A session whose operation waits for the answer.
  SingleProductSession* openDialog(const Operation& operation) {
    const std::string version = std::to_string(++sessions) + ".0";
    auto opened = std::make_unique<SingleProductSession>(
        panel.addRow("DRAW", version, operation.packageType), operation.workflow);
    opened->resetSessionData();
    opened->getCurrSessionData()->setSessionId(version);
    SingleProductSession* session =
        panel.productSessions.addProductSessionAndProductProxy(version, std::move(opened));
    service.isDrawRunning = true;
    panel.manager.messagesToUI.clear();
    operation.begin(session);
    return session;
  }

  // The user's click in the last dialog.
  void click(const std::string& button) const {
    YELMUtils::XMLParser dialog;
    std::string context;
    dialog.initWithXMLString(panel.manager.messagesToUI.back().second);
    dialog.stringValueForXQuery("/data/popupContext", context);
    const NotificationDataVO answer{
        "", "<propertyChange><data><applet><CommandLineArguments><context>" + context +
                "</context><buttonClicked>" + button +
                "</buttonClicked></CommandLineArguments></applet></data></propertyChange>"};
    notify(notifications::PopupManager::RECEIVE_POPUP_EVENT_FROM_UI, &answer);
  }

  const QueueNotificationVo* activeJob() const {
    return panel.session.globalSessionData.getCurrentActiveSessionJobQueueElement(
        QueueNotificationVo::PRODUCT_SESSIONS);
  }

  test::DownloadMachine panel;
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([](double) {});
  ElevationManagerClient elevation{GetMessageManager()};
  test::ConflictService service{panel.host};
  ZVProductSessionStateManager setupMachine;
  ProductSessionUninstallManager removals;
  PopupManager popups;
  SessionJobQueueCmds queues;
  int sessions = 0;
  std::vector<const void*> closed;
  test::Command closing{
      [this](const auto& notification) { closed.push_back(notification.getBody()); }};
};

TEST_F(ConflictDialogTest, TheOperationGoesOnOnceTheApplicationIsClosed) {
  for (const Operation& operation : kOperations) {
    SCOPED_TRACE(operation.description);
    SingleProductSession* session = openDialog(operation);
    // The view closes the dialog at each button.
    for (const auto& [help, timesShown] : {std::pair("link", 1), std::pair("tertiary", 2)}) {
      panel.usageEvents.clear();
      click(help);
      ASSERT_FALSE(panel.usageEvents.empty()) << help;
      EXPECT_EQ(panel.usageEvents.back().extraAttributes[kAction], "LearnMore");
      EXPECT_EQ(activeJob(), nullptr) << "the help answers nothing";
      EXPECT_THAT(panel.manager.messagesToUI, SizeIs(timesShown));
    }
    click("primary");
    EXPECT_THAT(panel.manager.messagesToUI, SizeIs(3)) << "it still runs";
    service.isDrawRunning = false;
    click("primary");
    EXPECT_EQ(activeJob(), &session->downloadJob);
    EXPECT_THAT(closed, IsEmpty());
    retireSession(session);
  }
}

// The next window would show a question that the panel no longer knows.
TEST_F(ConflictDialogTest, IsNotShownAgainWhileTheWindowCloses) {
  SingleProductSession* session = openDialog(kOperations[0]);
  panel.data.closingViews = 1;
  click("tertiary");
  EXPECT_THAT(panel.manager.messagesToUI, SizeIs(1));
  retireSession(session);
}

TEST_F(ConflictDialogTest, ACancelEndsTheOperation) {
  for (const Operation& operation : kOperations) {
    SCOPED_TRACE(operation.description);
    closed.clear();
    SingleProductSession* session = openDialog(operation);
    const std::string result = test::resultFor(session);
    click("tertiary");
    click("secondary");
    EXPECT_THAT(closed, ElementsAre(session));
    notify(notifications::ProductSessionStateManager::SESSION_CLOSE_NOTIFICATION_COMMAND,
           result.c_str());
    EXPECT_EQ(findOpenSession(session), nullptr);
    EXPECT_EQ(activeJob(), nullptr);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
