/*
 * Provides a fixture in which ZV product sessions run against the real Setup program, while the
 * other participants are commands that agree at once. A test opens a session, starts it with run
 * or runFrom, and then calls one of the serveUntil methods, which handle incoming messages and
 * postponed answers until the wanted condition holds. Setup's messages reach the state machine
 * through BL_DATAHANDLER. The path a session took can be read afterwards from the log through
 * states, and its analytics from events.
 */
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <filesystem>
#include <functional>
#include <list>
#include <memory>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "clients/Analytics.h"
#include "clients/CmdCntrClient.h"
#include "clients/CommunicationManager.h"
#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "core/host/ProcessMessageManager.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "global/HeaderBarManager.h"
#include "platform/Clock.h"
#include "platform/Launch.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace test {

// Sessions that the real "Setup" serves. Everybody else who is asked says yes: dialogs are
// confirmed, nothing is in the way, native sessions close.
class ServedSessions : public testing::Test {
 protected:
  using Session = velto::ProductsPanel::SingleProductSession;
  using Row = velto::ProductsPanel::ProductSessionData;
  using States = std::vector<velto::ProductsPanel::ZVProductSessionState>;

  ServedSessions() {
    panel.manager.cmdCntrClient = &cmdCntrClient;
    installSetup();
    registerCommands();
    registerParticipants();
  }

  // Answers the notification from now on.
  void on(const char* name, Handler handler) {
    // The facade is given the address of the command. A list doesn't move its elements when it
    // grows, so earlier registrations stay valid.
    participants.emplace_back(std::move(handler));
    velto::ProductsPanel::FacadeWrapper::getInstance()->registerCommand(name, &participants.back());
  }

  // Brings the row in line with the workflow, then hands the session over to productSessions and
  // returns a pointer that doesn't own it. The session isn't started yet.
  Session* open(velto::ProductsPanel::ZVProductWorkflow workflow, Row* row,
                const velto::ProductsPanel::InstallRequest& request = {}) {
    row->isInstalledInSession = false;
    row->productMode = workflow == velto::ProductsPanel::ZV_INSTALL_WORKFLOW
                           ? velto::ProductsPanel::ProductMode::INSTALL
                           : velto::ProductsPanel::ProductMode::INSTALLED;
    auto session = std::make_unique<Session>(row, workflow, request);
    session->resetDLMSession();
    // The id is built from the row, so it is the same string as the key under which the session is
    // added below.
    session->getCurrSessionData()->setSessionId("S" + row->viewContext);
    session->getCurrSessionData()->setTempLocation(panel.machine / "work");
    return panel.productSessions.addProductSessionAndProductProxy("S" + row->viewContext,
                                                                  std::move(session));
  }

  static void run(Session* session) {
    velto::ProductsPanel::notify(velto::ProductsPanel::notifications::ZVProductSessionStateManager::
                                     EXECUTE_ZV_PRODUCT_STATE_MACHINE_COMMAND,
                                 session);
  }
  static void runFrom(Session* session, velto::ProductsPanel::ZVProductSessionState state) {
    session->setZVProductState(state);
    run(session);
  }

  // Serves what "Setup" and the others answer. False when that doesn't lead there.
  bool serveUntil(const std::function<bool()>& isThere) {
    // An idle round sleeps for 1 ms, so a test that waits in vain gives up after some 20 seconds
    // or more.
    constexpr int kPatience = 20000;
    for (int i = 0; i < kPatience && !isThere(); ++i) {
      if (!later.empty()) {
        // Taken out of the queue before it is called, because an answer may itself add another.
        // Only one is served each round, so the condition is checked between them.
        const std::function<void()> answer = std::move(later.front());
        later.pop_front();
        answer();
        continue;
      }
      velto::ProductsPanel::CommunicationManager::getInstance()
          ->getGlobalMessageHandler()
          ->processSingleMessage();
      platform::sleepMs(1);
    }
    return isThere();
  }
  bool serveUntilClosed(const Session* session) {
    // Looks the pointer up among the open sessions and doesn't read through it, so it can be used
    // once the session is gone.
    return serveUntil([session] { return !velto::ProductsPanel::findOpenSession(session); });
  }
  bool serveUntilIn(const Session* session, velto::ProductsPanel::ZVProductSessionState state) {
    return serveUntil([=] {
      // The lookup must come first: zvState may be read only while the session is open.
      return velto::ProductsPanel::findOpenSession(session) && session->zvState == state;
    });
  }
  bool serveUntilError(const Session* session) {
    return serveUntil([session] {
      // Reads the session without a lookup, so it must still be open while this waits.
      return session->errorState != velto::ProductsPanel::ProductSessionErrorState::NONE;
    });
  }

  // What "Setup" says to each request of that name, in place of its own answer.
  void script(const std::string& lines) const { panel.machine.write("ZVCore/Setup.script", lines); }
  // Makes one line of the script: the request's name, a space, then the message to send back. The
  // line break at the end lets several replies be joined with a plus.
  static std::string reply(const std::string& request, const std::string& name,
                           const std::string& data) {
    return request + " <ZVSetupMsg><MsgName>" + name +
           "</MsgName><MsgData><sessionID>1</sessionID>" + data + "</MsgData></ZVSetupMsg>\n";
  }

  // The states that sessions have entered so far.
  States states() const {
    using namespace velto::ProductsPanel;
    States states;
    for (const std::string& text : sent.log.texts()) {
      const std::size_t at = text.find(": state transition from ");
      if (at == std::string::npos) continue;
      // The state entered is the last word of the log entry. An entry that ends in A to B gives B.
      const std::string name = text.substr(text.rfind(' ') + 1);
      // Turns the name back into its number by trying each state. The test for an empty name keeps
      // an entry that ends in a space from matching a state without a name.
      for (int number = ZV_DEFAULT_STATE; number <= ZV_CLOSING_PRODUCT_SESSION_STATE; ++number) {
        const auto state = static_cast<ZVProductSessionState>(number);
        if (!name.empty() && name == nameOf(state)) states.push_back(state);
      }
    }
    return states;
  }

  // Declared first and therefore destroyed last, after the machine, the queues and the commands
  // that work with it.
  Panel panel;
  velto::ProductsPanel::CmdCntrClient cmdCntrClient{
      velto::ProductsPanel::GetMessageManager()->getExternalGateway(), {}};
  velto::ProductsPanel::ZVProductSessionStateManager machine;
  velto::ProductsPanel::SessionJobQueueCmds queues;
  velto::ProductsPanel::HeaderBarManager headerBar;
  std::list<Command> participants;
  // Answers that must not arrive while the request for them is still being handled. serveUntil
  // calls them, oldest first.
  std::deque<std::function<void()>> later;
  std::vector<std::string> events;  // for analytics, with their own attributes
  // The half second for the list is nobody's here.
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([](double ms) {
        // Shorter waits are real, so serveUntil leaves Setup time to answer. From 500 ms on, the
        // call returns at once.
        if (ms < 500) std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(ms));
      });
  // Constructed before the constructor's body runs, so it is in place for all that the tests send.
  const SentNotifications sent;

 private:
  void installSetup() {
    using namespace velto::ProductsPanel;
    GetMessageManager()->appletDIR = panel.machine / "client/panel/1.0/Apps";
    std::filesystem::create_directories(GetMessageManager()->appletDIR);
    std::filesystem::create_directory(panel.machine / "ZVCore");
    // SETUP comes from the build. The link puts the program where the panel's machine has its
    // ZVCore folder, so that folder must exist first.
    std::filesystem::create_symlink(SETUP, panel.machine / "ZVCore/Setup");
    panel.host.answer("ElevatedTaskRequest", [](const MessageObject& message) -> std::string {
      JobReply request(message.xmlData);
      // Doesn't wait for Setup to end. Setup has to run side by side with the test, which serves
      // its messages, and the reply only says that it was launched.
      platform::run(request.value("//execPath"), {request.value("//cmdArg")}, {.wait = false});
      return "<output><result>success</result></output>";
    });
  }

  void registerCommands() {
    using namespace velto::ProductsPanel;
    for (const char* name :
         {"EXECUTE_ZV_PRODUCT_STATE_MACHINE", "CANCEL_ZV_PRODUCT_OPERATION",
          "CANCEL_ZV_PRODUCT_CONFLICTING_ERROR", "RETRY_ZV_PRODUCT_CONFLICTING_ERROR",
          "ZV_SETUP_MSG_HANDLER", "ZV_NATIVE_SESSION_CLOSED", "HANDLE_ZV_ERROR_RETRY"}) {
      FacadeWrapper::getInstance()->registerCommand(name, &machine);
    }
    for (const char* name : {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                             "sessionQueueJobCompleteSignal"}) {
      FacadeWrapper::getInstance()->registerCommand(name, &queues);
    }
    for (const char* name : {"selectedForHeaderBarSignal", "removeFromHeaderBarQueueSignal"}) {
      FacadeWrapper::getInstance()->registerCommand(name, &headerBar);
    }
    on("BL_DATAHANDLER", [](auto& message) {
      // Passes on a pointer into the message's own text, which is valid only while this
      // notification is being handled.
      notify(notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND,
             test::bodyAs<const NotificationDataVO>(message)->messageData.c_str());
    });
  }

  void registerParticipants() {
    using namespace velto::ProductsPanel;
    on("UNINSTALL_SHOW_APP_PREF_DIALOG",
       [](auto& question) { test::send("EXECUTE_ZV_PRODUCT_STATE_MACHINE", question.getBody()); });
    // A dialog counts as confirmed when the session is run from the state paired with it. The four
    // lead from one to the next and end in ZV_INITIALIZE_SETUP.
    const std::pair<const char*, ZVProductSessionState> dialogs[] = {
        {"SHOW_PII_COMMAND", ZV_SHOW_APP_UPDATE_PROMPT_STATE},
        {"CHECK_FOR_APP_UPDATE", ZV_SHOW_PREV_VERSION_PROMPT_STATE},
        {"CHECK_FOR_PREVIOUS_VERSION", ZV_SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE},
        {"SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG", ZV_INITIALIZE_SETUP},
    };
    for (const auto& [name, next] : dialogs) {
      on(name, [next](auto& question) { runFrom(test::bodyAs<Session>(question), next); });
    }
    on("CHECK_FOR_CONFLICTING_PROCESS", [](auto& question) {
      const auto* check = test::bodyAs<const ConflictingProcessVO>(question);
      notify(check->successNotification);
    });
    on("CLOSE_DLM_SESSION_NOTIFICATION", [this](auto& request) {
      // Put off instead of sent here, so the session isn't reported closed while the code that
      // asked for it is still running.
      later.push_back(
          [session = request.getBody()] { test::send("ZV_NATIVE_SESSION_CLOSED", session); });
    });
    on("SEND_ANALYTICS_COMMAND", [this](auto& notification) {
      const auto* event = test::bodyAs<const ETSInfoVO>(notification);
      events.push_back(event->eventName);
      // Only the values are added, each after a space: an event E with one attribute of value v
      // becomes E v.
      for (const auto& [name, value] : event->extraAttributes) events.back() += " " + value;
    });
  }
};

}  // namespace test
