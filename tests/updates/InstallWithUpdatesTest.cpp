/*
 * Follows a product's install through the updates that come after it, up to the moment both
 * sessions are closed. The constructor brings the install to the point where its check for updates
 * is complete, which opens the update session; each test then ends the updates in its own way. A
 * refresh of everything is pending all along and must not run before the install has been
 * announced, which close() checks step by step.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "tests/support/InterfaceLayer.h"
#include "tests/support/Participants.h"
#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using test::UpdatingPanel;
using testing::AllOf;
using testing::Contains;
using testing::Field;
using testing::HasSubstr;

// A product is installed, and its updates follow. A refresh of everything waits for the end.
class InstallWithUpdatesTest : public testing::Test {
 protected:
  InstallWithUpdatesTest() {
    panel.data.refreshes.add({RefreshScope::ALL});
    FacadeWrapper::getInstance()->registerCommand("START_APPS_PANEL_WORKFLOW_COMMAND", &refresh);

    ProductSessionData* row = panel.addUpdatableRow("DRAW");
    row->isInstalledInSession = row->isInstalled = true;
    row->localizedProduct->productCode = "{DRAW}";
    panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
    install = openProductSession(std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW));
    install->resetSessionData();
    install->versionBefore.emplace();  // it wasn't there
    // The state has to be set before the notification, which tells the state manager that this
    // very check is complete.
    install->setDLMState(PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE);
    notify(notifications::ProductSessionStateManager::CHECK_UPDATES_COMPLETE_NOTIFICATION_COMMAND,
           install);
    updates = panel.updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
  }

  // The interface layer closes both sessions.
  void close() {
    // Copied first, since the install is gone after its result is delivered.
    const std::string key = install->sessionId();
    UpdatingPanel::report(updates, "CloseSessionResult");
    EXPECT_EQ(refreshes, 0) << "it would end the install before it is announced";
    panel.deliver(key, "CloseSessionResult");
    EXPECT_EQ(findOpenSession(install), nullptr);
    EXPECT_THAT(
        panel.host.messages(),
        Contains(AllOf(Field(&MessageObject::message, "any.vorq.app.ProductDeploymentEvent"),
                       Field(&MessageObject::xmlData, HasSubstr("Install")))));
    EXPECT_EQ(refreshes, 1);
  }

  UpdatingPanel panel;
  int refreshes = 0;
  // Takes the pending refresh as the real command would, so that it isn't asked for a second time.
  test::Command refresh{[this](const auto&) {
    ++refreshes;
    panel.data.refreshes.take();
  }};
  // Both sessions belong to the panel's open sessions; these pointers dangle once close() has run.
  SingleProductSession* install;
  SingleUpdateSession* updates;
};

TEST_F(InstallWithUpdatesTest, EndsWhenTheyAreInstalled) {
  UpdatingPanel::download(updates);
  for (int i = 0; i < 2; ++i) {
    UpdatingPanel::report(updates, "UpdateInstallProgress",
                          "<result>success</result><installComplete>true</installComplete>");
  }
  close();
}

TEST_F(InstallWithUpdatesTest, EndsWhenTheyAreCancelled) {
  // Cancelling the updates doesn't undo the install: close() still expects it to be announced.
  handleCancelClickAction(updates->productSessionData);
  UpdatingPanel::report(updates, "cancelComplete");
  close();
}

TEST_F(InstallWithUpdatesTest, EndsWithAllOthers) {
  const std::string key = install->sessionId();
  // Here everything is to quit at once, so the test looks just for sessions left open and not for
  // the announcement or the refresh.
  notify(notifications::SessionRelatedEventCommand::SESSIONS_QUIT_INITIATE_CMD);
  UpdatingPanel::report(updates, "cancelComplete");
  UpdatingPanel::report(updates, "CloseSessionResult");
  panel.deliver(key, "CloseSessionResult");
  EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
  EXPECT_EQ(findOpenSession(install), nullptr);
}

}  // namespace
}  // namespace velto::ProductsPanel
