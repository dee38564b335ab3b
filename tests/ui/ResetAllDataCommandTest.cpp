/*
 * Runs the reset command on a panel that has an install session, an update session, two dialogs, a
 * proxy request and an open catalogue channel, then checks what is left. The fixture registers the
 * popup manager, the job queue and the reset command by name, so one notification from the test
 * reaches them through the facade. What the reset does shows in two places: the names sent
 * meanwhile and the state of the panel.
 */
#include "ui/ResetAllDataCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/workflow/SessionJobQueueCmds.h"
#include "tests/support/Panel.h"
#include "tests/support/Sessions.h"
#include "ui/PopupBuilder.h"
#include "ui/PopupManager.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

class ResetAllDataCommandTest : public testing::Test {
 protected:
  ResetAllDataCommandTest() {
    auto* facade = FacadeWrapper::getInstance();
    facade->registerCommand("showPopupDialogSignal", &popups);
    facade->registerCommand("sendPopupToUISignal", &popups);
    facade->registerCommand("addJobInSessionQueueSignal", &queues);
    facade->registerCommand("RESET_ALL_DATA_COMMAND", &command);
  }

  static void ask(SessionNumber session) {
    auto popup = makeDialog(PopupVo::PREV_VERSION_CONFIRMATION, "Title", "Text");
    popup->primaryButton = dialogButton("Yes", Signal<void>{"yes"});
    popup->secondaryButton = dialogButton("No", Signal<void>{"no"});
    showPopup(std::move(popup), session, {});
  }

  // Declared first, so it is built before the commands below and destroyed after them.
  test::Panel panel;
  PopupManager popups;
  SessionJobQueueCmds queues;
  ResetAllDataCommand command;
};

// The second run begins with all that the first one left.
TEST_F(ResetAllDataCommandTest, EndsSessionsWithAllThatNamesThem) {
  const GlobalSessionData& global = panel.session.globalSessionData;
  for (int run = 0; run < 2; ++run) {
    SingleProductSession* const install = test::openSession(panel, "1.0");
    ask(install->number);
    ask(test::openUpdateSession(panel, "2.0")->number);
    using Answer = Signal<SingleProductSession>;
    requestProxyCredentials(
        {{Answer{"cancel"}, install}, {Answer{"continue"}, install}, install->number});
    panel.session.catalogueChannels["qzm"];
    panel.data.notifiedUpdates = {{"DRAW_1.0", true}};
    panel.manager.arePreferencesEnabled = true;
    // Drops what the setup recorded, so that the single change expected below can only come from
    // the reset.
    panel.manager.propertyChanges.clear();
    ASSERT_EQ(global.popupsByContext.size(), 1) << "the second one waits";

    // Recording starts after the setup, so the openings of sessions and dialogs do not count. The
    // list must match in full and in order: a "yes", "no", "cancel" or "continue" sent to a
    // waiting dialog would fail it.
    const test::SentNotifications sent;
    notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
    EXPECT_THAT(sent.names(),
                ElementsAre("RESET_ALL_DATA_COMMAND", "CLOSE_DLM_SESSION_NOTIFICATION",
                            "closeUpdateSessionSignal"))
        << "nobody is answered";
    EXPECT_THAT(panel.manager.propertyChanges,
                ElementsAre(Pair("productsAppListChanged", HasSubstr("<ShowSpinner/>"))));
    EXPECT_FALSE(panel.manager.arePreferencesEnabled);
    EXPECT_TRUE(panel.manager.isQuitEnabled);
    EXPECT_TRUE(global.popupsByContext.empty());
    EXPECT_TRUE(global.proxyDialogue.requests.empty());
    EXPECT_TRUE(panel.productSessions.getAllSessions().empty());
    EXPECT_TRUE(panel.updateSessions.getAllSessions().empty());
    EXPECT_TRUE(productsContainer().isEmpty());
    EXPECT_TRUE(panel.session.catalogueChannels.empty());
    EXPECT_FALSE(panel.data.notifiedUpdates.empty()) << "the desktop still shows it";
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
