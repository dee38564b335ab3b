/*
 * Follows the question about user preferences from the dialog to the machine that asked. The
 * fixture catches the dialog instead of showing it, and the test presses a button by sending the
 * notification stored in that button. What the answer sets off is recorded in sent, together with
 * the session it names. The same three buttons are tried for both package types, because each type
 * goes on in a machine of its own.
 */
#include <gmock/gmock.h>

#include "tests/operations/ProductUtilities.h"
#include "tests/support/Participants.h"
#include "ui/PopupVo.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::Pair;

class UninstallPreferencesTest : public test::ProductUtilitiesTest {
 protected:
  UninstallPreferencesTest() {
    answer({"UNINSTALL_SHOW_APP_PREF_DIALOG", "UNINSTALL_KEEP_PREFS", "UNINSTALL_REMOVE_PREFS",
            "UNINSTALL_CANCEL"});
    listen({"EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW", "END_UNINSTALL_WORKFLOW",
            "EXECUTE_ZV_PRODUCT_STATE_MACHINE", "CANCEL_ZV_PRODUCT_OPERATION"});
    registerFor(popups, {"showPopupDialogSignal"});
  }

  std::unique_ptr<PopupVo> dialog;
  test::Command popups{[this](const auto& notification) {
    // The body is the sender's unique_ptr. Moving out of it makes the fixture the owner, so the
    // dialog is still there after the notification has returned.
    dialog = std::move(*test::bodyAs<std::unique_ptr<PopupVo>>(notification));
  }};
};

TEST_F(UninstallPreferencesTest, EachAnswerGoesBackToTheMachineThatAsked) {
  constexpr auto kZorb = DeploymentType::ZORB;
  constexpr auto kZV = DeploymentType::ZV_PACKAGE;
  const struct {
    DeploymentType packageType;
    // A pointer to member lets each row of the table pick its button from whichever dialog is open
    // at that time.
    PopupButton PopupVo::*button;
    const char* text;
    const char* sends;
    UninstallStep step;
    bool isKept;
  } cases[] = {
      {kZorb, &PopupVo::primaryButton, "KeepPreferences", "EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW",
       UninstallStep::CHECK_CONFLICTING_PROCESSES, true},
      {kZorb, &PopupVo::secondaryButton, "removePreferences", "EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW",
       UninstallStep::CHECK_CONFLICTING_PROCESSES, false},
      {kZorb, &PopupVo::tertiaryButton, "Cancel", "END_UNINSTALL_WORKFLOW",
       UninstallStep::ELEVATION_GRANTED, false},
      {kZV, &PopupVo::primaryButton, "KeepPreferences", "EXECUTE_ZV_PRODUCT_STATE_MACHINE",
       UninstallStep::ELEVATION_GRANTED, true},
      {kZV, &PopupVo::secondaryButton, "removePreferences", "EXECUTE_ZV_PRODUCT_STATE_MACHINE",
       UninstallStep::ELEVATION_GRANTED, false},
      {kZV, &PopupVo::tertiaryButton, "Cancel", "CANCEL_ZV_PRODUCT_OPERATION",
       UninstallStep::ELEVATION_GRANTED, false},
  };
  // The fixture's address serves as the key of some other product that forbids quitting. It is
  // never given back here, so an answer that lifted more than its own hold would show at the end
  // of the loop.
  managerServices().getContainerBL()->mustDisableQuit(this);
  for (const auto& [packageType, button, text, sends, step, isKept] : cases) {
    SCOPED_TRACE(std::string(sends) + " " + text);
    sent.clear();
    // The type is set before the session is reopened, so that the session is opened for a product
    // of that type.
    row->localizedProduct->packageType = packageType;
    reopen({}, ZV_UNINSTALL_WORKFLOW);
    // A known start for the step. Only the two ZORB answers that go on move it to
    // CHECK_CONFLICTING_PROCESSES; cancelling and the ZV answers have to leave it as it is.
    session->uninstallStep = UninstallStep::ELEVATION_GRANTED;
    notify(notifications::ProductUtilitiesCommand::UNINSTALL_SHOW_APP_PREF_DIALOG_COMMAND, session);
    ASSERT_NE(dialog, nullptr);
    EXPECT_EQ(dialog->style, PopupVo::UNINSTALL_PREFERENCES);
    EXPECT_EQ(dialog->title, "$$$/VORQ/AppsPanel/AppPreferences");
    EXPECT_EQ(dialog->bodyText, "$$$/VORQ/AppsPanel/AppPreferencesMessage");
    // This refers into the dialog, which therefore has to stay in place until the button's
    // notification has been sent.
    const PopupButton& pressed = (*dialog).*button;
    EXPECT_EQ(pressed.text, std::string("$$$/VORQ/AppsPanel/") + text);

    notify(pressed.notification);
    EXPECT_THAT(sent, ElementsAre(Pair(sends, session)));
    EXPECT_EQ(session->uninstallStep, step);
    EXPECT_EQ(session->keepUserPreferences, isKept);
    EXPECT_FALSE(panel.manager.isQuitEnabled) << "another product is being removed";
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
