/*
 * Checks the registries that own the open product and update sessions, and the functions that look
 * sessions up, retire them or notify a parent. A session enters under a key, is then tied to one
 * or more views, and lives until it is removed by key, replaced under the same key or swept away
 * by a reset. The tests follow what has to go with it: its views, its queued jobs and its hold on
 * quitting. The last test asks from a second thread while sessions come and go.
 */
#include "sessions/SessionRegistries.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include "sessions/SingleProductSession.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SessionRegistriesTest : public testing::Test {
 protected:
  // The package type matters to the test about parents, where it decides which notification is
  // sent.
  ProductSessionData* addRow(const std::string& version,
                             DeploymentType packageType = DeploymentType::ZORB) {
    return panel.addRow("DRAW", version, packageType);
  }

  // Its key and its view are "S" and "V" with the version.
  SingleProductSession* openSession(ProductSessionData* row) {
    const std::string& version = row->baseProduct->version;
    auto session = std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW);
    session->getCurrSessionData()->setSessionId("S" + version);
    // The registry takes ownership and hands back a plain pointer, which is good until the session
    // is removed. The view can be added only afterwards, because it is tied to that pointer.
    SingleProductSession* opened =
        products.addProductSessionAndProductProxy("S" + version, std::move(session));
    products.addProductViewVoAndProductProxy("V" + version, opened);
    return opened;
  }

  test::Panel panel;
  ProductsSessionProxy& products = panel.productSessions;
  AllUpdateSessionsProxy& updates = panel.updateSessions;
  AllSessionsDataProxy& all = panel.allSessions;
};

TEST_F(SessionRegistriesTest, FindsASessionUntilItIsRemoved) {
  ProductSessionData* row = addRow("1");
  // An empty key is refused: the answer is null and nothing is registered, as the list of two
  // sessions below confirms.
  EXPECT_EQ(products.addProductSessionAndProductProxy(
                "", std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW)),
            nullptr);
  SingleProductSession* session = openSession(row);
  SingleProductSession* other = openSession(addRow("2"));
  EXPECT_THAT(products.getAllSessions(), ElementsAre(session, other));
  EXPECT_EQ(products.getAppropriateSessionProxyForSessId("S1"), session);
  EXPECT_EQ(products.getAppropriateSessionProxyForViewVo("V1"), session);
  // The search goes by the pointer itself, so it can tell whether a session is still open without
  // the caller touching the session.
  EXPECT_EQ(findOpenSession(session), session);

  // An unknown key is ignored and leaves both sessions in place.
  products.removeSessionWithSessionId("unknown");
  products.removeSessionWithSessionId("S1");
  EXPECT_EQ(products.getAppropriateSessionProxyForSessId("S1"), nullptr);
  EXPECT_EQ(products.getAppropriateSessionProxyForViewVo("V1"), nullptr);
  // The session is gone by now, and its pointer serves just as a value to compare.
  EXPECT_EQ(findOpenSession(session), nullptr);
  EXPECT_EQ(findOpenSession(nullptr), nullptr);
  EXPECT_EQ(products.getAppropriateSessionProxyForSessId(""), nullptr);
  EXPECT_THAT(products.getAllSessions(), ElementsAre(other));

  // A reset also clears this flag, besides the sessions and their views.
  products.isQuittingAll = true;
  products.resetProxyData();
  EXPECT_THAT(products.getAllSessions(), IsEmpty());
  EXPECT_EQ(products.getAppropriateSessionProxyForViewVo("V2"), nullptr);
  EXPECT_FALSE(products.isQuittingAll);
}

TEST_F(SessionRegistriesTest, EndsTheSessionWhoseKeyComesAgain) {
  ProductSessionData* row = addRow("1");
  // The first session is known under two views, "V1" and "other". Opening the row again uses the
  // key "S1" a second time, which ends the first session, and "other" must not go on pointing at
  // it.
  products.addProductViewVoAndProductProxy("other", openSession(row));
  SingleProductSession* second = openSession(row);
  EXPECT_THAT(products.getAllSessions(), ElementsAre(second));
  EXPECT_EQ(products.getAppropriateSessionProxyForViewVo("other"), nullptr);
}

// The queues hold pointers to jobs that are members of the session. A job left behind would point
// into freed memory, so both ways of deleting a session, by key and by reset, have to take its
// jobs out.
TEST_F(SessionRegistriesTest, ADeletedSessionLeavesNothingBehind) {
  GlobalSessionData& queues = panel.session.globalSessionData;

  ProductSessionData* row = addRow("1");
  for (const bool isReset : {false, true}) {
    SingleProductSession* session = openSession(row);
    for (QueueNotificationVo* job : {&session->downloadJob, &session->headerBarJob}) {
      queues.queueOf(*job).add(*job);
    }
    // A job of the same queue that belongs to no session. When the session is removed by key, this
    // one has to move up and become the active job.
    QueueNotificationVo next(QueueNotificationVo::PRODUCT_SESSIONS);
    if (!isReset) queues.queueOf(next).add(next);
    // The session dies while it still forbids quitting. Its end has to lift that, or the panel
    // could never be quit.
    session->forbidQuit();

    isReset ? products.resetProxyData() : products.removeSessionWithSessionId("S1");
    EXPECT_EQ(queues.getCurrentActiveSessionJobQueueElement(QueueNotificationVo::PRODUCT_SESSIONS),
              isReset ? nullptr : &next);
    EXPECT_EQ(queues.getCurrentActiveSessionJobQueueElement(QueueNotificationVo::HEADER_BAR),
              nullptr);
    EXPECT_TRUE(panel.manager.isQuitEnabled);
  }
}

TEST_F(SessionRegistriesTest, TellsWhetherWorkIsGoingOn) {
  using enum ProductSessionErrorState;
  // Any error state, even WAITING, keeps a session from counting as work without error, yet the
  // session isn't closed. It counts as closed once it has given its row back. That case comes last
  // because the one session serves the whole table and doesn't claim its row again.
  const struct {
    bool isActive;
    ProductSessionErrorState errorState;
    bool isNonErrorOpen;
    bool areAllClosed;
  } cases[] = {{true, NONE, true, false},
               {true, FATAL, false, false},
               {true, RETRYABLE, false, false},
               {true, WAITING, false, false},
               {false, NONE, false, true}};
  EXPECT_TRUE(all.areAllSessionsClosed());
  SingleProductSession* session = openSession(addRow("1"));
  for (const auto& [isActive, errorState, isNonErrorOpen, areAllClosed] : cases) {
    if (!isActive) session->rowClaim.giveBack();
    session->errorState = errorState;
    // Whether the user was asked makes no difference to either answer.
    for (const bool isUserAsked : {false, true}) {
      session->isUserAsked = isUserAsked;
      EXPECT_EQ(all.anyNonErrorSessionOpen(), isNonErrorOpen) << static_cast<int>(errorState);
      EXPECT_EQ(all.areAllSessionsClosed(), areAllClosed) << static_cast<int>(errorState);
    }
  }

  // The session has given up its row, so these answers rest on the flag alone. The two flags are
  // tried one after the other to show that each is enough by itself.
  all.setCurrentVersionUpdateAllSessionActive(true);
  EXPECT_TRUE(all.anyNonErrorSessionOpen());
  EXPECT_FALSE(all.areAllSessionsClosed());
  all.setCurrentVersionUpdateAllSessionActive(false);
  all.setPreviousVersionUpdateAllSessionActive(true);
  EXPECT_TRUE(all.anyNonErrorSessionOpen());
  EXPECT_FALSE(all.areAllSessionsClosed());
}

TEST_F(SessionRegistriesTest, AsksTheUpdateSessionsToo) {
  ProductSessionData* row = addRow("1");
  SingleUpdateSession* session =
      updates.addUpdateSessionAndUpdateProxy("U", std::make_unique<SingleUpdateSession>(row));
  updates.addProductViewVoAndUpdateProxy("V", session);
  EXPECT_EQ(updates.getAppropriateSessionProxyForViewVo("V"), session);
  EXPECT_TRUE(all.anyNonErrorSessionOpen());
  EXPECT_FALSE(all.areAllSessionsClosed());
  // An update that failed is no longer work without error, just as with product sessions.
  session->errorState = SingleUpdateSession::UPDATE_ERROR_FAILED;
  EXPECT_FALSE(all.anyNonErrorSessionOpen());

  GlobalSessionData& queues = panel.session.globalSessionData;
  // These three jobs go to three different queues, and removing the session has to clear them all.
  QueueNotificationVo* const jobs[] = {&session->sessionJob, &session->downloadJob,
                                       &session->headerBarJob};
  for (QueueNotificationVo* job : jobs) queues.queueOf(*job).add(*job);
  updates.removeSessionWithSessionId("U");
  EXPECT_EQ(updates.getAppropriateSessionProxyForViewVo("V"), nullptr);
  EXPECT_TRUE(all.areAllSessionsClosed());
  for (const auto type : {QueueNotificationVo::PRODUCT_SESSIONS,
                          QueueNotificationVo::UPDATE_DOWNLOADS, QueueNotificationVo::HEADER_BAR}) {
    EXPECT_EQ(queues.getCurrentActiveSessionJobQueueElement(type), nullptr) << type;
  }
}

TEST_F(SessionRegistriesTest, NamesTheRowsThatWait) {
  std::string names;
  EXPECT_EQ(products.getAllWaitingToDLProductsName(names), 0);
  EXPECT_EQ(names, "");
  // Opened as 3, 1, 2 but named as 1, 3 below, so the order of the names isn't that of opening.
  for (const char* version : {"3", "1", "2"}) openSession(addRow(version));
  // A session that the user has cancelled no longer waits: it is missing from both the count and
  // the names.
  products.getAppropriateSessionProxyForSessId("S2")->userAction = SessionUserAction::CANCEL;
  EXPECT_EQ(products.getAllWaitingToDLProductsName(names), 2);
  EXPECT_EQ(names, "DRAW_1,DRAW_3");
}

TEST_F(SessionRegistriesTest, TellsTheParentInTheWordsOfItsMachine) {
  // The bodies are kept as bare addresses, which is enough to tell which session was meant.
  std::vector<std::pair<std::string, const void*>> sent;
  test::Command parentMachine([&](const auto& notification) {
    sent.emplace_back(notification.getName(), notification.getBody());
  });
  for (const char* name :
       {"EXECUTE_ZV_PRODUCT_STATE_MACHINE", "OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION"}) {
    FacadeWrapper::getInstance()->registerCommand(name, &parentMachine);
  }
  SingleProductSession* parent = openSession(addRow("1"));
  SingleProductSession* zvParent = openSession(addRow("2", DeploymentType::ZV_PACKAGE));
  for (const char* sessionId : {"S1", "S2"}) tellParentSession(sessionId);
  EXPECT_THAT(sent, IsEmpty()) << "neither waits";
  // A parent is told only while it waits for its older versions to go. The field that shows this
  // differs: dlmState for the ZORB row, zvState for the package row.
  parent->dlmState = UNINSTALL_OLD_VERSIONS_STATE;
  zvParent->zvState = ZV_UNINSTALLING_OLD_VERSIONS_STATE;
  // The empty key and the unknown one find no session and send nothing, so two notifications come
  // from four calls.
  for (const char* sessionId : {"", "ended", "S1", "S2"}) tellParentSession(sessionId);
  EXPECT_THAT(sent, ElementsAre(std::pair("OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION", parent),
                                std::pair("EXECUTE_ZV_PRODUCT_STATE_MACHINE", zvParent)));
}

TEST_F(SessionRegistriesTest, ARetiredSessionGivesUpItsPlacesFirst) {
  SingleProductSession* session = openSession(addRow("1"));
  // The current request would report its end to this session. Retiring has to undo that too, which
  // the empty name at the end shows.
  panel.session.currentRequest.completion = {Signal<SingleProductSession>{"RUN_ENDED"}, session};
  std::vector<std::pair<std::string, const void*>> sent;
  test::Command queues([&](const auto& notification) {
    // While the queues are told, the session must still be registered and count as open, since the
    // bodies they receive are parts of it.
    EXPECT_EQ(findOpenSession(session), session);
    EXPECT_FALSE(all.areAllSessionsClosed()) << "else a full refresh may delete it";
    sent.emplace_back(notification.getName(), notification.getBody());
  });
  for (const char* name : {"removeJobFromSessionQueueSignal", "removeFromHeaderBarQueueSignal"}) {
    FacadeWrapper::getInstance()->registerCommand(name, &queues);
  }
  // The addresses are taken beforehand, because the session may not be touched once it is retired.
  const void* const jobs[] = {&session->downloadJob, &session->headerBarJob};
  retireSession(session);
  EXPECT_THAT(sent, ElementsAre(std::pair("removeJobFromSessionQueueSignal", jobs[0]),
                                std::pair("removeFromHeaderBarQueueSignal", jobs[1])));
  EXPECT_EQ(findOpenSession(session), nullptr);
  EXPECT_STREQ(panel.session.currentRequest.completion.name(), "");
}

TEST_F(SessionRegistriesTest, ReadsTheSessionKeyOfAResult) {
  // A key is read only below a root named "output". Readable text without such a key gives an
  // empty string and no log entry; text that isn't XML gives the same empty string but is logged.
  const struct {
    const char* result;
    const char* key;
    bool isLogged;
  } cases[] = {
      {"<output><SessionKey>K</SessionKey></output>", "K", false},
      {"<output/>", "", false},
      {"<result><SessionKey>K</SessionKey></result>", "", false},
      {"no markup", "", true},
  };
  for (const auto& [result, key, isLogged] : cases) {
    const test::LogCapture log;
    EXPECT_EQ(QZMGlobalCommonUtils::getSessionKeyFromNativeAsyncXml(result), key) << result;
    EXPECT_EQ(log.has(50, std::string("Failed to init XmlParser with xml : ") + result), isLogged);
  }
}

TEST_F(SessionRegistriesTest, FindsTheSessionOfAKey) {
  SingleProductSession* session = products.addProductSessionAndProductProxy(
      "K",
      std::make_unique<SingleProductSession>(panel.addRow("AAAA", "1.0"), ZV_INSTALL_WORKFLOW));
  EXPECT_EQ(QZMGlobalCommonUtils::getProdSessFromSessId("K", &products), session);
  EXPECT_EQ(QZMGlobalCommonUtils::getProdSessFromSessId("L", &products), nullptr);
  // Without a registry the answer is null, the same as for an unknown key.
  EXPECT_EQ(QZMGlobalCommonUtils::getProdSessFromSessId("K", nullptr), nullptr);
}

// The host asks while the worker opens and ends sessions.
class SessionRegistriesThreads : public SessionRegistriesTest {};

// The answers depend on timing, so none is compared. The test asks that both threads get through
// while sessions are opened, changed and deleted.
TEST_F(SessionRegistriesThreads, AnyThreadMayAskWhileSessionsComeAndGo) {
  ProductSessionData* row = addRow("1");
  std::atomic<bool> isOver = false;
  std::atomic<int> answers = 0;
  std::thread host([&] {
    while (!isOver) {
      if (all.anyNonErrorSessionOpen()) ++answers;
      if (all.areAllSessionsClosed()) ++answers;
    }
  });
  // Runs at least 200 rounds and goes on until the other thread has counted 200 answers, so that
  // the two really overlap even if that thread starts late.
  for (int i = 0; i < 200 || answers < 200; ++i) {
    SingleProductSession* session = openSession(row);
    // Changes the error state and then the claim on the row, the two things the other thread's
    // questions depend on.
    session->setDLMState(WORKFLOW_DEFAULT, STATE_DEFAULT, ProductSessionErrorState::FATAL);
    session->rowClaim.giveBack();
    // Even rounds remove by key and odd ones reset, so both ways of deleting meet the questions.
    if (i % 2 == 0) {
      products.removeSessionWithSessionId("S1");
    } else {
      products.resetProxyData();
    }
  }
  // Has to come before the join, or the other thread would never leave its loop.
  isOver = true;
  host.join();
}

}  // namespace
}  // namespace velto::ProductsPanel
