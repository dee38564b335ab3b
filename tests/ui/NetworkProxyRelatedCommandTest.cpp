/*
 * Plays out one round of the proxy question: sessions ask, the test answers in place of the
 * container, and the recorded notifications show who was told what. The fixture registers the
 * command for both answer signals and a recorder for "go on" and "stop", so asker and answerer
 * meet only through names at the facade. Asking has to come before supply() or cancel(), because
 * an answer goes to those who wait at that moment.
 */
#include "ui/NetworkProxyRelatedCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/base/NotificationDataVO.h"
#include "core/host/ProcessMessageManager.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class NetworkProxyRelatedCommandTest : public testing::Test {
 protected:
  NetworkProxyRelatedCommandTest() {
    panel.manager.containerBL = &container;
    // The facade gets plain addresses of members. The constructor body runs after all members are
    // built, so command and receiver exist although they are declared further down.
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    for (const char* name : {"PROXY_POP_UP_CANCEL_SIGNAL", "PROXY_CREDENTIAL_CONTINUE_CLICKED"}) {
      facade->registerCommand(name, &command);
    }
    for (const char* name : {"go on", "stop"}) facade->registerCommand(name, &receiver);
  }

  template <typename Session>
  static void ask(Session* session) {
    using Answer = Signal<Session>;
    // The session is the body of both answers, so the recorder can tell by pointer who was
    // answered. Its number goes along as well, which names the asker without a pointer.
    requestProxyCredentials(
        {{Answer{"stop"}, session}, {Answer{"go on"}, session}, session->number});
  }
  // The two names are crossed.
  static void supply() {
    // The message is a local variable, so whoever handles it must have read it before notify
    // returns.
    const NotificationDataVO message{"",
                                     "<proxy-preferences><proxy-user>Alice</proxy-user>"
                                     "<proxy-password>Rabbit</proxy-password></proxy-preferences>"};
    notify(notifications::NetworkProxyRelatedCommand::PROXY_CREDENTIAL_CONTINUE_CLICKED_COMMAND,
           &message);
  }
  static void cancel() {
    const NotificationDataVO message;
    notify(notifications::NetworkProxyRelatedCommand::PROXY_POP_UP_CANCEL_SIGNAL_COMMAND, &message);
  }
  // Counts from the start of the test, so a loop has to compare with an earlier count.
  auto dialogs() const { return std::ranges::count(panel.host.messageNames(), "ShowProxyDialog"); }

  test::Panel panel;
  ContainerClientWrapper container{{}, GetMessageManager()->getExternalGateway()};
  NetworkProxyRelatedCommand command;
  std::vector<std::pair<std::string, const void*>> sent;
  // Runs inside the receiver, after the entry was added to sent. It starts as an empty lambda
  // because calling an empty std::function throws.
  std::function<void()> whileAnswering = [] {};
  test::Command receiver{[this](const auto& notification) {
    sent.emplace_back(notification.getName(), notification.getBody());
    whileAnswering();
  }};
  SingleProductSession* const first = test::openSession(panel, "1");
  SingleProductSession* const second = test::openSession(panel, "2");
  SingleUpdateSession* const update = test::openUpdateSession(panel, "3");
};

TEST_F(NetworkProxyRelatedCommandTest, OneAnswerServesAllWhoAsked) {
  for (const bool isSupplied : {true, false}) {
    sent.clear();
    const auto before = dialogs();
    ask(first);
    ask(second);
    ask(update);
    ask(first);
    EXPECT_EQ(dialogs(), before + 4) << "the container may have lost the first";
    // The second answer finds nobody waiting and must add nothing to sent.
    for (int i = 0; i < 2; ++i) isSupplied ? supply() : cancel();
    const char* name = isSupplied ? "go on" : "stop";
    // Four questions give three answers. The first session asked twice, and its later question
    // counts, which puts it behind the other two.
    EXPECT_THAT(sent, ElementsAre(Pair(name, second), Pair(name, update), Pair(name, first)));
  }
  // The second round was cancelled, so the password of the first round must have survived it.
  EXPECT_EQ(panel.session.globalPreference.proxyPassword.get(), "Rabbit");
}

TEST_F(NetworkProxyRelatedCommandTest, WhoIsAnsweredMayAskAgain) {
  ask(first);
  whileAnswering = [this] {
    // Asks again on the first answer only. That question must wait for the second supply() and not
    // be served by the answer still being handed out.
    if (sent.size() == 1) ask(first);
  };
  supply();
  EXPECT_EQ(dialogs(), 2);
  supply();
  EXPECT_THAT(sent, ElementsAre(Pair("go on", first), Pair("go on", first)));
}

TEST_F(NetworkProxyRelatedCommandTest, AnEndedSessionIsNotAnswered) {
  ask(first);
  retireSession(first);
  supply();
  EXPECT_THAT(sent, IsEmpty());

  ask(second);
  ask(update);
  // The second session is answered first, and its receiver removes the update session that would
  // be next. The remaining askers must therefore be looked up again after each answer.
  whileAnswering = [this] { panel.updateSessions.removeSessionWithSessionId("3"); };
  cancel();
  EXPECT_THAT(sent, ElementsAre(Pair("stop", second)));
}

// Another panel of the client asked.
TEST_F(NetworkProxyRelatedCommandTest, CredentialsAreKeptThoughNobodyAsked) {
  const test::LogCapture log;
  supply();
  cancel();
  EXPECT_EQ(panel.session.globalPreference.proxyUserName.get(), "Alice");
  EXPECT_TRUE(
      log.has(40, "Continue Proxy notification not sent as this may be from differnt pannel."));
  EXPECT_TRUE(log.has(40, "Cancel notification not sent because of insufficient data"));
}

}  // namespace
}  // namespace velto::ProductsPanel
