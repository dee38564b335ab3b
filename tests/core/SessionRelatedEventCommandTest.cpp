/*
 * Checks the command that reacts when sessions start, stop, fail or have to be cancelled. Tests
 * open product or update sessions in the panel, send one of the five names and compare the
 * notifications that follow. A cancellation is itself just a notification, and no handler for it
 * is registered by the fixture, so a session stays open after it. Tests end one by giving back its
 * claim on the row, and register a receiver where they need the body of the notification.
 */
#include "core/workflow/SessionRelatedEventCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "clients/CommunicationManager.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/host/ProcessMessageManager.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SessionRelatedEventCommandTest : public testing::Test {
 protected:
  SessionRelatedEventCommandTest() {
    for (const char* name :
         {"sessionStartSignal", "sessionStopSignal", "sessionsQuitInitiateSignal",
          "sessionsCancelInitiateSignal", "CLOSE_ERROR_STATE_SESSIONS_CMD"}) {
      FacadeWrapper::getInstance()->registerCommand(name, &command);
    }
  }

  // What the notification leads to, in order. Failed sessions are in the way of the refresh.
  static std::vector<std::string> followersOf(const char* name,
                                              RefreshScope scope = RefreshScope::ALL) {
    // The request is the body of the notification and lives until the send has returned.
    const RefreshRequest refresh{scope};
    const test::SentNotifications sent;
    test::send(name, &refresh);
    return sent.followers();
  }

  // Opens a product session that uses the code as its session ID. It is entered twice, under that
  // ID and under the row's view context, so it can be found from a result as well as from a click.
  // The panel's proxy owns it, and the returned pointer is valid until that is reset.
  SingleProductSession* openSession(const std::string& sapCode,
                                    DeploymentType packageType = DeploymentType::ZORB,
                                    ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    ProductSessionData* row = panel.addRow(sapCode, "1.0", packageType);
    auto session = std::make_unique<SingleProductSession>(row, workflow);
    session->getCurrSessionData()->setSessionId(sapCode);
    SingleProductSession* opened =
        panel.productSessions.addProductSessionAndProductProxy(sapCode, std::move(session));
    panel.productSessions.addProductViewVoAndProductProxy(row->viewContext, opened);
    return opened;
  }

  SingleUpdateSession* openUpdateSession(const std::string& sapCode) {
    ProductSessionData* row = panel.addRow(sapCode, "1.0");
    // The mode is set before the session is built, so the session never sees the row as anything
    // but an update.
    row->productMode = ProductMode::UPDATE;
    SingleUpdateSession* opened = panel.updateSessions.addUpdateSessionAndUpdateProxy(
        sapCode, std::make_unique<SingleUpdateSession>(row));
    panel.updateSessions.addProductViewVoAndUpdateProxy(row->viewContext, opened);
    return opened;
  }

  test::Panel panel;
  GlobalDataProxy& data = panel.data;
  SessionRelatedEventCommand command;
};

TEST_F(SessionRelatedEventCommandTest, TheUserMaySignOutWhileNoSessionRuns) {
  ContainerClientWrapper container{{}, GetMessageManager()->getExternalGateway()};
  // Both messages go out through this client, so it is connected before the notifications are sent
  // and outlives them.
  panel.manager.containerBL = &container;
  notify(notifications::SessionRelatedEventCommand::SESSION_START_NOTIFICATION_CMD);
  notify(notifications::SessionRelatedEventCommand::SESSION_CLOSE_NOTIFICATION_CMD);
  EXPECT_THAT(panel.host.messageNames(), ElementsAre("DisableSignOut", "EnableSignOut"));
}

TEST_F(SessionRelatedEventCommandTest, TheLastSessionStartsWhatWaits) {
  constexpr char kRequests[] = "PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND";
  // What a waiting refresh leads to depends on its scope. The waiting requests are processed in
  // each case, and always last.
  const std::pair<RefreshScope, std::vector<std::string>> cases[] = {
      {RefreshScope::NOTHING, {kRequests}},
      {RefreshScope::PRODUCTS,
       {"RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", kRequests}},
      {RefreshScope::UPDATES, {"EXECUTE_WORKFLOW", kRequests}},
      {RefreshScope::ALL, {"START_APPS_PANEL_WORKFLOW_COMMAND", kRequests}},
  };
  for (const auto& [scope, notifications] : cases) {
    SCOPED_TRACE(notifications.front());
    panel.session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
    // Added anew in each round, because the stop at the end of the round uses the refresh up.
    data.refreshes.add({scope});

    SingleProductSession* session = openSession("AAAA");
    // While a session is open the refresh has to wait. Once the session has ended, the closing
    // panel still holds it back. Neither stop may lose it, as the third one has to deliver it.
    EXPECT_THAT(followersOf("sessionStopSignal"), ElementsAre(kRequests));
    session->rowClaim.giveBack();
    data.isAppClosing = true;
    EXPECT_THAT(followersOf("sessionStopSignal"), ElementsAre(kRequests));
    data.isAppClosing = false;
    EXPECT_EQ(followersOf("sessionStopSignal"), notifications);
  }
}

TEST_F(SessionRelatedEventCommandTest, ClosesOnlyTheSessionsInAnError) {
  using enum DeploymentType;
  using enum ProductSessionErrorState;
  // The package type is looked at first: a ZV package has one cancel notification for both
  // workflows, while for ZORB the workflow decides. Each of the three error states counts as an
  // error.
  const struct {
    const char* sapCode;
    DeploymentType packageType;
    ZVProductWorkflow workflow;
    ProductSessionErrorState errorState;
    const char* notification;
  } cases[] = {
      {"AAAA", ZV_PACKAGE, ZV_INSTALL_WORKFLOW, FATAL, "CANCEL_ZV_PRODUCT_OPERATION"},
      {"BBBB", ZV_PACKAGE, ZV_UNINSTALL_WORKFLOW, RETRYABLE, "CANCEL_ZV_PRODUCT_OPERATION"},
      {"DRAW", ZORB, ZV_UNINSTALL_WORKFLOW, RETRYABLE, "END_UNINSTALL_WORKFLOW"},
      {"FONT", ZORB, ZV_INSTALL_WORKFLOW, WAITING, "PRODUCT_CANCEL_CLICKED"},
  };
  for (const auto& [sapCode, type, workflow, errorState, notification] : cases) {
    SCOPED_TRACE(sapCode);
    SingleProductSession* session = openSession(sapCode, type, workflow);
    EXPECT_THAT(followersOf("CLOSE_ERROR_STATE_SESSIONS_CMD"), IsEmpty()) << "it is healthy";

    session->errorState = errorState;
    // A session that has put a question to the user is left alone, although it is in an error.
    session->isUserAsked = true;
    EXPECT_THAT(followersOf("CLOSE_ERROR_STATE_SESSIONS_CMD"), IsEmpty()) << "it waits";

    session->isUserAsked = false;
    // Kept as a plain address, since the check is only that the body is this very session and no
    // copy.
    const void* cancelled = nullptr;
    test::Command receiver([&](const auto& sent) { cancelled = sent.getBody(); });
    FacadeWrapper::getInstance()->registerCommand(notification, &receiver);
    EXPECT_THAT(followersOf("CLOSE_ERROR_STATE_SESSIONS_CMD"), ElementsAre(notification));
    EXPECT_EQ(cancelled, session);

    // The error state is still set, but a session without its claim counts as ended. This also
    // keeps it out of the following rounds.
    session->rowClaim.giveBack();
    EXPECT_THAT(followersOf("CLOSE_ERROR_STATE_SESSIONS_CMD"), IsEmpty()) << "it has ended";
  }
}

TEST_F(SessionRelatedEventCommandTest, ClosesOnlyTheUpdateSessionsInAnError) {
  // This one has no error and must not be among the cancelled.
  openUpdateSession("AAAA");
  SingleUpdateSession* failed = openUpdateSession("BBBB");
  failed->errorState = SingleUpdateSession::UPDATE_ERROR_NETWORK_RETRY;
  std::vector<const void*> cancelled;
  test::Command receiver([&](const auto& sent) {
    // For updates the body is a record that points to the session, whereas product sessions are
    // sent directly.
    cancelled.push_back(test::bodyAs<const UpdateSessionDataVo>(sent)->session);
  });
  FacadeWrapper::getInstance()->registerCommand("updateSessionCancelSignal", &receiver);
  followersOf("CLOSE_ERROR_STATE_SESSIONS_CMD");
  EXPECT_THAT(cancelled, ElementsAre(failed));
}

// Choosing one has the products refreshed.
TEST_F(SessionRelatedEventCommandTest, WhoeverWaitsForAnotherFolderIsNotInItsWay) {
  SingleProductSession* session = openSession("AAAA");
  session->errorState = ProductSessionErrorState::FATAL;
  session->reloadInstallLocation = true;
  // A refresh of the products spares the session although its error is fatal, because it is
  // waiting for that refresh. The other two scopes cancel it.
  const std::pair<RefreshScope, std::size_t> cases[] = {
      {RefreshScope::PRODUCTS, 0}, {RefreshScope::UPDATES, 1}, {RefreshScope::ALL, 1}};
  for (const auto& [scope, cancels] : cases) {
    EXPECT_THAT(followersOf("CLOSE_ERROR_STATE_SESSIONS_CMD", scope), testing::SizeIs(cancels));
  }
}

TEST_F(SessionRelatedEventCommandTest, CancelsAllThatRunsAsTheUserWould) {
  const struct {
    const char* name;
    bool isQuitting;
  } cases[] = {{"sessionsCancelInitiateSignal", false}, {"sessionsQuitInitiateSignal", true}};
  // With nothing open no cancellation follows, but quitting still sets the flag.
  for (const auto& [name, isQuitting] : cases) {
    EXPECT_THAT(followersOf(name), IsEmpty()) << "nothing was open";
    EXPECT_EQ(panel.productSessions.isQuittingAll, isQuitting) << "but a click may still wait";
  }
  // The quit above left both flags set. They are cleared so that the next round can show that a
  // mere cancel doesn't set them.
  panel.productSessions.isQuittingAll = panel.updateSessions.isQuittingAll = false;
  openSession("AAAA");
  // This session has ended, so just one cancellation of a product is expected. The two others stay
  // open through both rounds, since nothing here handles their cancellation.
  openSession("BBBB")->rowClaim.giveBack();
  openUpdateSession("DRAW");
  for (const auto& [name, isQuitting] : cases) {
    EXPECT_THAT(followersOf(name),
                ElementsAre("PRODUCT_CANCEL_CLICKED", "updateSessionCancelSignal"));
    EXPECT_EQ(panel.productSessions.isQuittingAll, isQuitting);
    EXPECT_EQ(panel.updateSessions.isQuittingAll, isQuitting);
  }
}

// It waits for the user's return.
TEST_F(SessionRelatedEventCommandTest, KeepsWhatOthersWantUnlessTheUserHasRefusedIt) {
  SingleProductSession* session = openSession("AAAA");
  // With an origin the request counts as one that others have made, which is what makes it worth
  // keeping.
  session->request.origins.emplace_back();
  std::vector<QZMInputParams>& waiting = panel.session.globalSessionData.inputDownloadRequests;
  const auto keptRequests = [&] {
    // Cleared first, so that the count is of the requests that this one quit has put back.
    waiting.clear();
    followersOf("sessionsQuitInitiateSignal");
    return waiting.size();
  };
  EXPECT_EQ(keptRequests(), 1U);
  session->errorState = ProductSessionErrorState::FATAL;
  EXPECT_EQ(keptRequests(), 0U) << "he has seen the error";
  session->errorState = ProductSessionErrorState::NONE;
  data.closingViews = 1;
  EXPECT_EQ(keptRequests(), 0U) << "he has closed the window";
  data.closingViews = 0;
  MessageObject click;
  click.message = "UserAction";
  // The click names the context of the session's row. It is queued but not handled yet, so the
  // command has to look into the queue to learn that the user has given up this product.
  click.xmlData = "<context>" + session->row()->viewContext + "</context>";
  CommunicationManager::getInstance()->getGlobalMessageHandler()->addMessagetoQueue(
      std::make_unique<MessageObject>(click));
  EXPECT_EQ(keptRequests(), 0U) << "he has cancelled it";
}

// The end of one can bring a reset of all data.
TEST_F(SessionRelatedEventCommandTest, ACancelledSessionMayEndTheOthers) {
  for (const char* name : {"sessionsQuitInitiateSignal", "CLOSE_ERROR_STATE_SESSIONS_CMD"}) {
    openSession("AAAA")->errorState = ProductSessionErrorState::FATAL;
    openSession("BBBB")->errorState = ProductSessionErrorState::FATAL;
    int cancels = 0;
    // Drops all sessions, and then the rows they were built on, while the command is still going
    // through them. It must not touch the second session afterwards, so one cancellation is
    // expected although two were due.
    test::Command receiver([&](const auto&) {
      ++cancels;
      panel.productSessions.resetProxyData();
      panel.session.productsContainer->resetProductData();
    });
    FacadeWrapper::getInstance()->registerCommand("PRODUCT_CANCEL_CLICKED", &receiver);
    followersOf(name);
    EXPECT_EQ(cancels, 1) << name;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
