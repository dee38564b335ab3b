/*
 * Sends damaged forms of the messages of "Setup" to sessions in each state of a table, and checks
 * that a session can still be ended and its row installed afterwards. begin() leads a session to a
 * state by giving the proper answers, say() delivers one text and waits until it has been dealt
 * with, and end() brings the session to its close, by cancelling if need be. The tests share one
 * row, so a session has to be closed before the next one opens.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <optional>
#include <ranges>

#include "tests/sessions/ServedSessions.h"
#include "tests/support/Mutations.h"
#include "tests/support/Participants.h"
#include "tests/support/SilentSetup.h"

namespace velto::ProductsPanel {
namespace {

// What "Setup" says to a session that waits in this state.
struct Message {
  // Serves both as the state to damage the message in and as the key by which serve() finds its
  // answer.
  ZVProductSessionState state;
  const char* name;
  const char* data;
};

// The last one for a state leads on.
constexpr Message kMessages[] = {
    {ZV_CREATING_PIM_SESSION_STATE, "zvpimCreateSessionResponse", "<status>success</status>"},
    {ZV_START_PRODUCT_OPERATIONS_STATE, "zvpimInstallProductResponse", "<status>success</status>"},
    {ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, "zvpimProgressCallback",
     "<progressType>1</progressType><overallProgressPercentage>50</overallProgressPercentage>"
     "<downloadPercentage>100</downloadPercentage><installPercentage>10</installPercentage>"
     "<packages><package><packageID>core</packageID><packageName>Core</packageName>"
     "<packageSize>1048576</packageSize><pkgDlPercent>100</pkgDlPercent></package></packages>"},
    {ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, "zvpimProgressCallback",
     "<progressType>8</progressType><errorCode>150</errorCode><packages><package>"
     "<packageID>core</packageID><errorCode>150</errorCode></package></packages>"},
    {ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, "zvpimProgressCallback",
     "<progressType>16</progressType><errorCode>131</errorCode><genericProgressMessage><errorData>"
     "<conflictingProcesses><process>Draw</process></conflictingProcesses></errorData>"
     "</genericProgressMessage>"},
    {ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, "zvpimProgressCallback",
     "<progressType>2</progressType>"},
    {ZV_PRODUCT_OPERATIONS_CANCELING_STATE, "zvpimProgressCallback",
     "<progressType>4</progressType>"},
    {ZV_TERMINATING_PIM_SESSION_STATE, "zvpimTerminateSessionResponse", "<status>success</status>"},
};

class SetupMutations : public test::ServedSessions {
 protected:
  SetupMutations() {
    on("BL_DATAHANDLER", [this](auto& notification) {
      const std::string& text = test::bodyAs<const NotificationDataVO>(notification)->messageData;
      // Looks for the marker that say() sends after its text. Once found it stays found, whatever
      // comes later, until say() clears it.
      isHeard = isHeard || text.find(lastName()) != std::string::npos;
      notify(notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND,
             text.c_str());
    });
  }

  static std::string textOf(const Message& message) {
    return std::string("<ZVSetupMsg><MsgName>") + message.name +
           "</MsgName><MsgData><sessionID>1</sessionID>" + message.data + "</MsgData></ZVSetupMsg>";
  }

  bool isAtWork(const SingleProductSession* session) const {
    // The order matters: the session may have been deleted, and only a session that was found may
    // be looked into.
    return findOpenSession(session) != nullptr && session->setupExecInterface.isOperating();
  }
  // Of a message that nobody knows. It follows each other one.
  std::string lastName() const { return "<MsgName>" + std::to_string(said) + "</MsgName>"; }
  // Returns when the session has dealt with it.
  void say(const SingleProductSession* session, const std::string& text) {
    isHeard = false;
    // Gives each text a marker of its own: the first is followed by the name 1, the second by 2.
    // The closing tag in the name keeps 1 from being found in 12.
    ++said;
    setup.say(text);
    setup.say("<ZVSetupMsg>" + lastName() + "</ZVSetupMsg>");
    // A session that stops working may never hear the marker, so that ends the wait as well.
    EXPECT_TRUE(serveUntil([&] { return isHeard || !isAtWork(session); }));
  }
  // Leads it on as far as its own answers go, or into that state.
  void serve(const SingleProductSession* session,
             ZVProductSessionState last = ZV_CLOSING_PRODUCT_SESSION_STATE) {
    // Goes on as long as the answers change the state. If a state has no answer, or its answer
    // leads nowhere, the state equals the one before and the loop ends instead of repeating itself
    // forever.
    for (std::optional<ZVProductSessionState> before;
         isAtWork(session) && session->zvState != last && session->zvState != before;) {
      before = session->zvState;
      // Searching from the back finds the last message of a state. Four belong to
      // ZV_PERFORMING_PRODUCT_OPERATIONS_STATE, and the one with progressType 2 is taken, not the
      // progress or the errors before it.
      const auto messages = std::views::reverse(kMessages);
      const auto answer = std::ranges::find(messages, session->zvState, &Message::state);
      if (answer != messages.end()) say(session, textOf(*answer));
    }
  }

  SingleProductSession* begin(ZVProductSessionState state) {
    // No answer of "Setup" leads to this state. The session is brought to
    // ZV_PERFORMING_PRODUCT_OPERATIONS_STATE first and then cancelled.
    const bool isCancelled = state == ZV_PRODUCT_OPERATIONS_CANCELING_STATE;
    SingleProductSession* session = open(ZV_INSTALL_WORKFLOW, row);
    row->isAppUpdate = true;  // older versions have their share of the bar
    run(session);
    serve(session, isCancelled ? ZV_PERFORMING_PRODUCT_OPERATIONS_STATE : state);
    if (isCancelled)
      notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
             session);
    EXPECT_EQ(session->zvState, state);
    return session;
  }
  // It may still succeed. If not, the user has to be able to cancel it.
  void end(SingleProductSession* session) {
    serve(session);
    // Proper answers weren't enough, for instance because a damaged message left an error. After
    // the cancellation the session is in a new state and needs answers again.
    if (findOpenSession(session) && session->zvState != ZV_CLOSING_PRODUCT_SESSION_STATE) {
      notify(notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND,
             session);
      serve(session);
    }
    ASSERT_TRUE(serveUntilClosed(session)) << session->zvState;
    EXPECT_TRUE(panel.manager.isQuitEnabled);
  }

  ProductSessionData* row = panel.addRow("BBBB", "3.0", DeploymentType::ZV_PACKAGE);
  test::SilentSetup setup{panel.host};
  int said = 0;
  bool isHeard = false;
  // Both ends would look for each other ten times a second.
  const platform::Replaceable<void(double)>::Replacement haste =
      platform::sleepMs.replaceWith([](double ms) {
        // Short waits shrink to one millisecond, and those of 500 or more are skipped altogether.
        if (ms < 500) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      });
};

TEST_F(SetupMutations, LeaveASessionThatCanBeEndedAndRepeated) {
  for (const Message& message : kMessages) {
    SingleProductSession* session = begin(message.state);
    test::forEachMutation(textOf(message), 20, [&](const std::string& damaged) {
      // Damage can be harmless and lead the session on, or put it into an error, or end it. Then
      // the next text would no longer meet the state it is meant for, so a new session is led
      // there. Otherwise the same session takes many texts in a row.
      if (!findOpenSession(session) || session->zvState != message.state ||
          session->errorState != ProductSessionErrorState::NONE) {
        end(session);
        session = begin(message.state);
      }
      say(session, damaged);
      // Damaged text must not reach the interface in a form that can't be read. Both lists are
      // looked at after each text, so a failure belongs to the text just sent.
      EXPECT_THAT(test::takeUnreadable(panel.manager.messagesToUI), testing::IsEmpty());
      EXPECT_THAT(test::takeUnreadable(panel.manager.propertyChanges), testing::IsEmpty());
    });
    end(session);
  }
  // After all the damage, an ordinary install on the same row has to succeed from its first state
  // on.
  end(begin(ZV_CREATING_PIM_SESSION_STATE));
  EXPECT_TRUE(row->isInstalledInSession);
}

}  // namespace
}  // namespace velto::ProductsPanel
