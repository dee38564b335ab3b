/*
 * Checks how a session goes on after the helper has been asked for administrator rights: it takes
 * its next step, is cancelled, or reports an error. The helper's reply is scripted, and the
 * notifications that follow are recorded in sent, apart from the error's document, which is kept
 * in error. Installs and uninstalls are both tested, as they send different notifications.
 */
#include <gmock/gmock.h>

#include "clients/ElevationManagerClient.h"
#include "core/host/ProcessMessageManager.h"
#include "tests/operations/ProductUtilities.h"
#include "tests/support/Markup.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::Pair;

class ElevationTest : public test::ProductUtilitiesTest {
 protected:
  ElevationTest() {
    panel.manager.elevationClient = &elevation;
    answer({"ACQUIRE_ADMIN_ELEVATION"});
    listen({"EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW", "EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW",
            "PRODUCT_CANCEL_CLICKED", "END_UNINSTALL_WORKFLOW"});
    registerFor(errorHandler, {"HANDLE_ERROR_NOTIFICATION"});
  }

  void ask(const std::string& reply) {
    sent.clear();
    // An install waits in dlmState and an uninstall in uninstallStep. Both are set because this
    // helper serves sessions of either workflow.
    session->dlmState = ACQUIRE_ADMIN_ELEVATION_STATE;
    session->uninstallStep = UninstallStep::BEGIN;
    panel.host.answer("LaunchLumoraHelper", reply);
    notify(notifications::ProductUtilitiesCommand::ACQUIRE_ADMIN_ELEVATION_COMMAND, session);
  }

  ElevationManagerClient elevation{GetMessageManager()};
  std::string error;
  test::Command errorHandler{[this](const auto& notification) {
    error = test::markup(test::bodyAs<const char>(notification));
  }};
};

TEST_F(ElevationTest, GrantedRightsLetTheSessionGoOn) {
  // A reply without a result counts as granted.
  for (const char* reply : {"<output><result>success</result></output>", "<output/>"}) {
    // Back to an install, since the reply before left an uninstall behind.
    reopen();
    ask(reply);
    EXPECT_THAT(sent, ElementsAre(Pair("EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW", session))) << reply;
    EXPECT_EQ(session->dlmState, CHECK_FOR_CONFLICTING_PROCESSES);
    reopen({}, ZV_UNINSTALL_WORKFLOW);
    ask(reply);
    EXPECT_THAT(sent, ElementsAre(Pair("EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW", session))) << reply;
    EXPECT_EQ(session->uninstallStep, UninstallStep::ELEVATION_GRANTED);
  }
}

TEST_F(ElevationTest, WhoRefusesThemCancels) {
  // This error type means that the user said no, so the session ends without an error being shown.
  const std::string refused =
      "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>";
  ask(refused);
  EXPECT_THAT(sent, ElementsAre(Pair("PRODUCT_CANCEL_CLICKED", session)));
  reopen({}, ZV_UNINSTALL_WORKFLOW);
  ask(refused);
  EXPECT_THAT(sent, ElementsAre(Pair("END_UNINSTALL_WORKFLOW", session)));
  EXPECT_EQ(error, "");
}

TEST_F(ElevationTest, AnyOtherFailureIsShown) {
  // The session's id is added to the reply as SessionKey. An empty reply gets a document of its
  // own; its AdminPrivilegeFailed is shown as an error, although the same type in a real reply
  // cancels.
  const std::pair<const char*, const char*> cases[] = {
      {"<output><result>failed</result><errorType>RUVCorrupt</errorType></output>",
       "<output><result>failed</result><errorType>RUVCorrupt</errorType>"
       "<SessionKey>1</SessionKey></output>"},
      {"<output><result>failed</result></output>",
       "<output><result>failed</result><SessionKey>1</SessionKey></output>"},
      // Else the session would wait for ever.
      {"",
       "<output><SessionKey>1</SessionKey><errorType>AdminPrivilegeFailed</errorType></output>"},
  };
  for (const auto& [reply, expected] : cases) {
    ask(reply);
    EXPECT_EQ(error, expected) << reply;
    EXPECT_THAT(sent, testing::IsEmpty()) << reply;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
