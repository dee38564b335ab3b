/*
 * Checks which product row the header bar shows while several sessions compete for it. Sessions
 * enter a queue and leave it by signal, and the manager and the queue commands work together
 * through the facade to write the key of the chosen row into the global session data. The tests
 * read only that key.
 */
#include "global/HeaderBarManager.h"

#include <gtest/gtest.h>

#include "core/workflow/SessionJobQueueCmds.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {
namespace {

class HeaderBarManagerTest : public testing::Test {
 protected:
  // Both objects must be registered before any session enters the queue, since signals sent by
  // name would otherwise reach neither of them.
  HeaderBarManagerTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    for (const char* name : {"selectedForHeaderBarSignal", "removeFromHeaderBarQueueSignal"}) {
      facade->registerCommand(name, &manager);
    }
    for (const char* name : {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                             "sessionQueueJobCompleteSignal"}) {
      facade->registerCommand(name, &queues);
    }
  }

  template <typename Session>
  static void leave(const Session& session) {
    notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &session.headerBarJob);
  }

  test::Panel panel;
  // A reference into the panel, so it follows each change, and the panel has to be declared before
  // it.
  const std::string& shownRow = panel.session.globalSessionData.headerBarSessionKey;
  HeaderBarManager manager;
  SessionJobQueueCmds queues;
  ProductSessionData* const row = panel.addRow("DRAW", "1.0");
  SingleProductSession install{row, ZV_INSTALL_WORKFLOW};
  // Shares its row with install, so two separate jobs in the queue stand for DRAW_1.0.
  SingleUpdateSession updates{row};  // those after the install
  SingleProductSession other{panel.addRow("FILM", "1.0"), ZV_INSTALL_WORKFLOW};
};

TEST_F(HeaderBarManagerTest, TheRowThatIsShownMakesRoomForTheNext) {
  install.enqueueInHeaderBar();
  other.enqueueInHeaderBar();
  EXPECT_EQ(shownRow, "DRAW_1.0");
  leave(install);
  // Leaving twice must do no harm: the job is already gone, and FILM must not be pushed out in its
  // place.
  leave(install);
  EXPECT_EQ(shownRow, "FILM_1.0");
  // DRAW now waits behind FILM and leaves before its turn, so the shown row does not change.
  install.enqueueInHeaderBar();
  leave(install);
  leave(other);
  // The queue is empty here, yet the key is kept.
  EXPECT_EQ(shownRow, "FILM_1.0") << "so that its last state can be shown";
}

TEST_F(HeaderBarManagerTest, ARowStaysUntilAllItsSessionsHaveLeft) {
  // Tries both orders of leaving. The second round starts with FILM still shown but nothing
  // queued, so DRAW takes over at once.
  for (const bool isInstallFirst : {false, true}) {
    install.enqueueInHeaderBar();
    updates.enqueueInHeaderBar();
    other.enqueueInHeaderBar();
    // One job of the row is gone and the other remains, so FILM has to wait although it is next.
    isInstallFirst ? leave(install) : leave(updates);
    EXPECT_EQ(shownRow, "DRAW_1.0") << isInstallFirst;
    isInstallFirst ? leave(updates) : leave(install);
    EXPECT_EQ(shownRow, "FILM_1.0") << isInstallFirst;
    leave(other);
  }
}

TEST_F(HeaderBarManagerTest, SaysWhatIsMissing) {
  install.enqueueInHeaderBar();
  const test::LogCapture log;
  // A job for the header bar that has no row. The signals sent by name alone carry no job at all.
  // Either way an error is logged and the row shown before stays.
  const QueueNotificationVo noRow{QueueNotificationVo::HEADER_BAR, {}};
  test::send("selectedForHeaderBarSignal");
  EXPECT_EQ(shownRow, "DRAW_1.0");
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &noRow);
  EXPECT_TRUE(log.has(40, "ProductSessionData is NULL!"));
  EXPECT_TRUE(log.has(40, "Notification Data is NULL!"));
  test::send("removeFromHeaderBarQueueSignal");
}

}  // namespace
}  // namespace velto::ProductsPanel
