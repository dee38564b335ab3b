#include <gmock/gmock.h>

#include "tests/sessions/SetupSession.h"
#include "tests/support/Conflicts.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kConflict[] =
    "<errorCode>131</errorCode><genericProgressMessage><errorData><conflictingProcesses>"
    "<process>Beta</process><process>A &amp; B</process><process>Gamma</process>"
    "</conflictingProcesses></errorData></genericProgressMessage>";

class SetupConflictsTest : public SetupSession {
 protected:
  SetupConflictsTest() {
    FacadeWrapper::getInstance()->registerCommand("CHECK_FOR_CONFLICTING_PROCESS", &checker);
  }

  std::vector<ConflictingProcessVO> checks;
  test::Command checker{[this](const auto& notification) {
    checks.push_back(*test::bodyAs<const ConflictingProcessVO>(notification));
  }};
};

TEST_F(SetupConflictsTest, AsksAboutAllThatAnInstallTouches) {
  isDriving = true;
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE);
  ProductSessionData* row = session->row();

  ProductSessionData* patch = panel.addRow("BBBB", "1.1", DeploymentType::ZV_PACKAGE);
  patch->baseProduct->baseVersion = row->baseProduct->baseVersion;
  test::installProduct(panel.machine, "BBBB", "1.1");
  session->isPreviousVersionInstall = true;

  ProductSessionData* older = panel.addRow("BBBB", "0.5", DeploymentType::ZV_PACKAGE);
  older->canBeUninstalled = true;
  session->request.olderVersions = {{{"BBBB", "0.5"}}};

  // As an "update all" leaves it.
  session->conflictingProcessData.successNotification = Signal<void>{"one"};
  session->conflictingProcessData.cancelNotification = Signal<void>{"another"};
  notify(notifications::ZVProductSessionStateManager::EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
         session);

  ASSERT_EQ(checks.size(), 1u);
  const ConflictingProcessVO& check = checks.front();
  std::vector<std::string> versions;
  for (const auto& app : check.appsToCheck) versions.push_back(app.version);
  EXPECT_THAT(versions, ElementsAre("1.0", "1.1", "0.5"));
  test::expectInstallRequest(check, session, "EXECUTE_ZV_PRODUCT_STATE_MACHINE",
                             "CANCEL_ZV_PRODUCT_OPERATION");
  EXPECT_EQ(session->zvState, ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE);
}

TEST_F(SetupConflictsTest, TheUserClosesWhatIsInTheWayOfSetup) {
  const struct {
    ZVProductWorkflow workflow;
    std::string title;
    std::string subCode;
    std::vector<std::string> events;
  } cases[] = {
      {ZV_INSTALL_WORKFLOW, "ConflictInstalling", "Install", {}},
      {ZV_UPDATE_WORKFLOW, "ConflictUpdating", "Update", {"VORQ_APPS_UPDATE_ERROR"}},
      {ZV_UNINSTALL_WORKFLOW, "ConflictUninstalling", "Uninstall", {"VORQ_APPS_UNINSTALL_ERROR"}},
  };
  for (const auto& [workflow, title, subCode, reported] : cases) {
    SCOPED_TRACE(title);
    popups.clear();
    events.clear();
    runs.clear();
    SingleProductSession* session = open(workflow, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
    sayProgress(session, FAILED_RETRYABLE, kConflict);
    EXPECT_EQ(session->errorState, ProductSessionErrorState::WAITING);
    EXPECT_FALSE(session->row()->isErrorShown());
    EXPECT_EQ(session->conflictingProcessList, "Beta,A & B,Gamma");
    EXPECT_EQ(session->lastConflictingProcesses, "Beta ,A & B ,Gamma ");
    EXPECT_EQ(eventNames(), reported);
    for (const ETSInfoVO& event : events) {
      EXPECT_EQ(event.errorCode, "131");
      EXPECT_EQ(event.errorInfo, "Beta,A & B,Gamma");
    }

    ASSERT_EQ(popups.size(), 1u);
    const PopupVo& dialog = *popups.front();
    EXPECT_EQ(dialog.style, PopupVo::CONFLICTING_PROCESS);
    EXPECT_EQ(dialog.alertIconType, "warning");
    EXPECT_TRUE(dialog.isModal);
    EXPECT_EQ(dialog.title, "$$$/VORQ/AppsPanel/" + title);
    const std::string bullet = "$$$/VORQ/AppsPanel/Hyphen ";
    EXPECT_EQ(dialog.bodyText, "$$$/VORQ/AppsPanel/InstallErrors/conflictingProcessErr" + bullet +
                                   "Beta<br>" + bullet + "A &amp; B<br>" + bullet + "Gamma<br>");

    events.clear();
    const PopupButton& retry = dialog.primaryButton;
    notify(retry.notification);
    ASSERT_THAT(eventNames(), ElementsAre("VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG"));
    EXPECT_EQ(events[0].conflictDialogAction, "Retry");
    EXPECT_EQ(events[0].eventSubCode, subCode);
    EXPECT_THAT(runs, ElementsAre(ZV_RETRY_PRODUCT_OPERATIONS_STATE)) << "without another turn";

    const PopupButton& cancel = dialog.tertiaryButton;
    notify(cancel.notification);
    EXPECT_EQ(events[1].conflictDialogAction, "Cancel");
    EXPECT_EQ(session->userAction, SessionUserAction::CANCEL);
    panel.productSessions.removeSessionWithSessionId(session->sessionId());
    notify(cancel.notification);
  }
}

TEST_F(SetupConflictsTest, SetupMayNotSayWhatIsInItsWay) {
  SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
  sayProgress(session, FAILED_RETRYABLE, errorCode(131));
  ASSERT_EQ(popups.size(), 1u);
  EXPECT_EQ(popups.front()->bodyText, "$$$/VORQ/AppsPanel/InstallErrors/conflictingProcessErr");
  EXPECT_EQ(session->conflictingProcessList, "");
  EXPECT_EQ(session->lastConflictingProcesses, "");
}

}  // namespace
}  // namespace velto::ProductsPanel
