/*
 * A fixture for tests that put questions to the user and answer them. The popup manager and the
 * job queues are real, while the two machines, the cancel commands and the analytics command only
 * record what reaches them. ask() sends a question for the fixture's session and click() answers
 * the open dialog through the signal that the interface uses. Both clear the records first, so
 * steps and events describe the last call alone. The dialog has to be open before click() is
 * called.
 */
#pragma once

#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "core/base/NotificationDataVO.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "tests/operations/ProductUtilities.h"
#include "tests/support/Participants.h"
#include "ui/PopupManager.h"
#include "ui/PopupVo.h"

namespace test {

// Questions to the user, in real dialogs that the test answers. The machines only note what they
// are told.
class PromptTest : public ProductUtilitiesTest {
 protected:
  static constexpr auto kZorb = velto::ProductsPanel::DeploymentType::ZORB;
  static constexpr auto kZV = velto::ProductsPanel::DeploymentType::ZV_PACKAGE;

  PromptTest() {
    answer({"HANDLE_PRE_INSTALL_WARNING", "SHOW_PII_COMMAND", "PII_SCREEN_CONTINUED",
            "PII_SCREEN_CANCEL_COMMAND", "CHECK_FOR_APP_UPDATE", "APP_UPDATE_CONFIRMED",
            "APP_UPDATE_CANCELLED", "APP_UPDATE_REMOVE_OLD", "APP_UPDATE_KEEP_OLD",
            "CHECK_FOR_PREVIOUS_VERSION", "PREV_VERSION_CONFIRM_YES", "PREV_VERSION_CONFIRM_NO",
            "SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG",
            "CURRENT_VERSION_UPDATE_DIALOG_CONFIRMED", "CURRENT_VERSION_UPDATE_DIALOG_CANCELED",
            "CURRENT_VERSION_UPDATE_DIALOG_ADV_OPTIONS_COMMAND",
            "SHOW_BLOCK_INSTALL_DIALOG_COMMAND", "BLOCK_DIALOG_OK_CLICKED_COMMAND",
            "BLOCK_DIALOG_BACK_CLICKED_COMMAND"});
    registerFor(popups,
                {"showPopupDialogSignal", "sendPopupToUISignal", "receivePopupEventFromUISignal"});
    registerFor(queues, {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                         "sessionQueueJobCompleteSignal"});
    registerFor(downloadMachine, {"EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW"});
    registerFor(setupMachine, {"EXECUTE_ZV_PRODUCT_STATE_MACHINE"});
    registerFor(cancels, {"PRODUCT_CANCEL_CLICKED", "CANCEL_ZV_PRODUCT_OPERATION"});
    registerFor(analytics, {"SEND_ANALYTICS_COMMAND"});
  }

  // Sends a session of that machine to a question. Answers what that led to.
  std::vector<std::string> ask(const char* question,
                               velto::ProductsPanel::DeploymentType packageType = kZorb) {
    // The session was opened for the other package type, so it is replaced by one with the same
    // request. Whatever a test has set on the old session is lost, apart from the flag carried
    // over here, so other fields have to be set after ask().
    if (row->packageType() != packageType) {
      const bool isPreviousVersionInstall = session->isPreviousVersionInstall;
      row->localizedProduct->packageType = packageType;
      reopen(session->request);
      session->isPreviousVersionInstall = isPreviousVersionInstall;
    }
    // Cleared after the reopening, so that nothing it may have set off counts as an effect of the
    // question.
    steps.clear();
    events.clear();
    test::send(question, session);
    return steps;
  }

  // The open one, null when there is none.
  const velto::ProductsPanel::PopupVo* dialog() const {
    // Only the first entry is looked at. A test has to close a dialog before it opens the next, or
    // it may see the wrong one.
    const auto& open = panel.session.globalSessionData.popupsByContext;
    return open.empty() ? nullptr : open.begin()->second;
  }
  // Answers what that led to.
  std::vector<std::string> click(const std::string& button, const std::string& options = "") {
    EXPECT_NE(dialog(), nullptr);
    // EXPECT_NE does not end the test, and the code below reads the first entry of the map. The
    // text returned instead matches no step, so the caller's check fails as well.
    if (dialog() == nullptr) return {"no dialog"};
    steps.clear();
    events.clear();
    // The context names the dialog that is answered. The options are put in as raw markup after
    // the button, so they have to be well-formed elements.
    const velto::ProductsPanel::NotificationDataVO message{
        "", "<propertyChange><data><applet><CommandLineArguments><context>" +
                panel.session.globalSessionData.popupsByContext.begin()->first +
                "</context><buttonClicked>" + button + "</buttonClicked>" + options +
                "</CommandLineArguments></applet></data></propertyChange>"};
    velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::PopupManager::RECEIVE_POPUP_EVENT_FROM_UI, &message);
    return steps;
  }

  velto::ProductsPanel::PopupManager popups;
  velto::ProductsPanel::SessionJobQueueCmds queues;

  // The states in which a machine went on, and the requests to cancel.
  std::vector<std::string> steps;
  // The name of the state is taken while the notification is being sent, so later changes of the
  // session do not alter what was recorded.
  Command downloadMachine{[this](const auto& notification) {
    steps.emplace_back(nameOf(sessionOf(notification)->dlmState));
  }};
  Command setupMachine{[this](const auto& notification) {
    steps.emplace_back(nameOf(sessionOf(notification)->zvState));
  }};
  Command cancels{[this](const auto& notification) {
    // Called only for its check. A cancel has no state to note, so the name of the notification is
    // recorded and tells the two machines apart.
    sessionOf(notification);
    steps.push_back(notification.getName());
  }};
  std::vector<velto::ProductsPanel::ETSInfoVO> events;
  Command analytics{[this](const auto& notification) {
    // A copy, so the event can be read after the sender's object is gone.
    events.push_back(*test::bodyAs<velto::ProductsPanel::ETSInfoVO>(notification));
  }};

 private:
  // Gives the fixture's session and not the body. A notification with a wrong or null body then
  // fails the check without its pointer being followed.
  const velto::ProductsPanel::SingleProductSession* sessionOf(
      const PanelMVC::Interfaces::INotification& notification) const {
    EXPECT_EQ(notification.getBody(), session) << notification.getName();
    return session;
  }
};

}  // namespace test
