/*
 * Sends commands that have nothing to work on and checks that they stop there. The first test
 * sends a session that was removed and then null, the second sends no body at all. Doing nothing
 * means that no further notification follows and that the host gets no message. Some commands also
 * have to log a warning, which the table of the first test lists.
 */
#include <gmock/gmock.h>

#include "tests/operations/ProductUtilities.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::IsEmpty;

using ProductUtilitiesCommandTest = test::ProductUtilitiesTest;

// Dialogs, queued jobs and results outlive their session, and then name nothing.
TEST_F(ProductUtilitiesCommandTest, NothingIsDoneForASessionThatHasEnded) {
  // A level of 0 means that the log is not checked for this command, not that it has to stay
  // silent.
  const struct {
    const char* name;
    int level = 0;
    const char* warning = "";
  } cases[] = {
      {"HANDLE_PRE_INSTALL_WARNING"},
      {"ACQUIRE_ADMIN_ELEVATION", 40, "NULL recieved in acquireAdminPriviledge"},
      {"PARSE_MANIFEST_NOTIFICATION"},
      {"PARSE_PROXY_FILE_NOTIFICATION"},
      {"ACQUIRE_DEPLOYMENT_LOCK", 50, "NULL received in acquire Deployment Lock"},
      {"RELEASE_DEPLOYEMENT_LOCK"},
      {"CLOSE_DLM_SESSION_NOTIFICATION"},
      {"SHOW_PII_COMMAND", 40, "NULL recieved in showPII"},
      {"SHOW_PII_COMMAND_RESPOSE"},
      {"PII_SCREEN_CONTINUED", 40, "piiResponse: notification body is NULL"},
      {"PII_SCREEN_CANCEL_COMMAND", 40, "piiResponse: notification body is NULL"},
      {"CHECK_FOR_APP_UPDATE", 40, "NULL recieved in checkForAppUpdatePrompt"},
      {"APP_UPDATE_CONFIRMED", 40, "AppUpdateConfirmed: notification body is NULL"},
      {"APP_UPDATE_CANCELLED"},
      {"CHECK_FOR_PREVIOUS_VERSION"},
      {"PREV_VERSION_CONFIRM_YES"},
      {"PREV_VERSION_CONFIRM_NO"},
      {"UNINSTALL_SHOW_APP_PREF_DIALOG"},
      {"UNINSTALL_KEEP_PREFS"},
      {"UNINSTALL_REMOVE_PREFS"},
      {"UNINSTALL_CANCEL"},
      {"SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG"},
      {"CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED"},
      {"CURRENT_VERSION_UPDATE_DIALOG_CANCELED"},
      {"CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND"},
  };
  // The fixture's pointer is kept after the removal and becomes the stale body below. A command
  // has to find out that it names no open session before it uses it.
  panel.productSessions.removeSessionWithSessionId("1");
  for (const auto& [name, level, warning] : cases) {
    SCOPED_TRACE(name);
    answer({name});
    // Both casts are needed, because the elements of a braced list in a range-based for must have
    // one type.
    for (const void* body :
         {static_cast<const void*>(session), static_cast<const void*>(nullptr)}) {
      // A new recorder for each body keeps the warning for the stale session from passing as the
      // one for null.
      const test::SentNotifications sent;
      test::send(name, body);
      EXPECT_THAT(sent.followers(), IsEmpty());
      EXPECT_TRUE(level == 0 || sent.log.has(level, warning));
    }
  }
  // Checked once after the loop, so it covers each command with both bodies.
  EXPECT_THAT(panel.host.messages(), IsEmpty());
}

TEST_F(ProductUtilitiesCommandTest, NothingIsDoneWithoutARowAnAssetOrARequest) {
  for (const char* name :
       {"PARSE_VALIDATION_FILE_WORKFLOW", "CLEAN_EXTRACTED_MEDIA_FOLDER", "LAUNCH_APP_COMMAND",
        "PERFORM_PRE_INSTALL_ACTIONS", "PERFORM_POST_INSTALL_ACTIONS",
        "SHOW_BLOCK_INSTALL_DIALOG_COMMAND", "BLOCK_DIALOG_OK_CLICKED_COMMAND",
        "BLOCK_DIALOG_BACK_CLICKED_COMMAND"}) {
    answer({name});
    // Declared inside the loop, so that a follower is reported with the command that caused it.
    const test::SentNotifications sent;
    test::send(name);
    EXPECT_THAT(sent.followers(), IsEmpty()) << name;
  }
  EXPECT_THAT(panel.host.messages(), IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
