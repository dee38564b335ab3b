/*
 * Provides the ground for tests of the state machine that drives "Setup", without a real "Setup"
 * process. open() puts a registered session straight into a state, and the say functions send it
 * messages as "Setup" would. The manager, the job queues and the header bar are the real ones,
 * while runs of the machine, turns in the queue, analytics and dialogs end in commands that write
 * them down. A test then reads those lists, or what the row shows.
 */
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "global/HeaderBarManager.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "ui/BaseProdViewMode.h"
#include "ui/PopupVo.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

// Sessions of the machine that drives "Setup". The test speaks for "Setup", and puts a session into
// the state that it is about. A run of the machine is noted; it happens only when `isDriving`.
class SetupSession : public testing::Test {
 protected:
  using enum ZVProgressType;

  SetupSession() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    for (const char* name :
         {"CANCEL_ZV_PRODUCT_OPERATION", "CANCEL_ZV_PRODUCT_CONFLICTING_ERROR",
          "RETRY_ZV_PRODUCT_CONFLICTING_ERROR", "ZV_SETUP_MSG_HANDLER", "HANDLE_ZV_ERROR_RETRY"}) {
      facade->registerCommand(name, &manager);
    }
    // Goes to the noting command and not to the manager, so a test can see that a run was asked
    // for without the machine moving on.
    facade->registerCommand("EXECUTE_ZV_PRODUCT_STATE_MACHINE", &machine);
    for (const char* name : {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                             "sessionQueueJobCompleteSignal"}) {
      facade->registerCommand(name, &queues);
    }
    for (const char* name : {"selectedForHeaderBarSignal", "removeFromHeaderBarQueueSignal"}) {
      facade->registerCommand(name, &headerBar);
    }
    facade->registerCommand(kTurn.name, &turn);
    facade->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
    facade->registerCommand("showPopupDialogSignal", &dialogs);
  }

  // With a row of its own.
  SingleProductSession* open(ZVProductWorkflow workflow, ZVProductSessionState state) {
    // The number makes the version unique: the first session gets "1.0", the next "2.0". It is
    // also the key of the session and the name of its folder, so sessions don't get in each
    // other's way.
    const std::string version = std::to_string(++sessions) + ".0";
    auto session = std::make_unique<SingleProductSession>(
        panel.addRow("BBBB", version, DeploymentType::ZV_PACKAGE), workflow);
    session->getCurrSessionData()->setSessionId(version);
    session->getCurrSessionData()->setTempLocation(panel.machine / version);
    session->resetSessionData();
    // Set after the reset, so that the state and the id hold whatever the reset clears.
    session->zvState = state;
    session->pimSessionId = "1";
    // When its turn comes the session is reported under kTurn and lands in turns, apart from the
    // runs. The pointer stays good after the move below, since only the ownership changes hands.
    session->downloadJob.notification = {kTurn, session.get()};
    return panel.productSessions.addProductSessionAndProductProxy(version, std::move(session));
  }

  // From the first to the last, with the numbers between them that no state has.
  static std::vector<ZVProductSessionState> states(ZVProductSessionState first,
                                                   ZVProductSessionState last) {
    std::vector<ZVProductSessionState> states;
    // Counts in int because the enumeration has no increment, and converts each number back.
    for (int state = first; state <= last; ++state) states.push_back(ZVProductSessionState(state));
    return states;
  }

  static std::string message(const SingleProductSession* session, const std::string& name,
                             const std::string& data) {
    // The number and the process are read at the time of the call. A message built before another
    // process starts keeps the former one.
    return "<ZVSetupMsg><MsgName>" + name + "</MsgName><MsgData>" + data + "</MsgData><context>" +
           toText(session->number) + "</context><process>" +
           std::to_string(session->setupExecInterface.currentProcess()) + "</process></ZVSetupMsg>";
  }
  static void say(const SingleProductSession* session, const std::string& name,
                  const std::string& data) {
    // The text is a temporary that lives until notify() returns.
    notify(notifications::ZVProductSessionStateManager::ZV_SETUP_MSG_HANDLER_COMMAND,
           message(session, name, data).c_str());
  }
  static void sayProgress(const SingleProductSession* session, ZVProgressType type,
                          const std::string& data = "") {
    // The id is the one that open() gives as pimSessionId.
    say(session, "zvpimProgressCallback",
        "<sessionID>1</sessionID><progressType>" + std::to_string(static_cast<int>(type)) +
            "</progressType>" + data);
  }
  static std::string errorCode(int code) {
    return "<errorCode>" + std::to_string(code) + "</errorCode>";
  }

  // What the row shows.
  static const ProdProgressMode& progressOf(const SingleProductSession* session) {
    // Throws std::bad_cast if the row shows another kind of view, so a wrong view fails the test
    // instead of being misread.
    return dynamic_cast<const ProdProgressMode&>(*session->row()->currentView);
  }
  static const BaseErrorVo& errorOf(const SingleProductSession* session) {
    return dynamic_cast<const ProdErrorMode&>(*session->row()->currentView).error;
  }

  std::vector<std::string> eventNames() const {
    std::vector<std::string> names;
    for (const ETSInfoVO& event : events) names.push_back(event.eventName);
    return names;
  }

  // Declared first and so destroyed last, after the manager and the commands below.
  test::Panel panel;
  int sessions = 0;
  ZVProductSessionStateManager manager;
  bool isDriving = false;
  std::vector<ZVProductSessionState> runs;  // the states in which the machine was to run
  test::Command machine{[this](const auto& notification) {
    // Noted before the machine runs, because the run may change the state.
    runs.push_back(test::bodyAs<const SingleProductSession>(notification)->zvState);
    if (isDriving) manager.execute(notification);
  }};
  SessionJobQueueCmds queues;
  HeaderBarManager headerBar;
  static constexpr Signal<SingleProductSession> kTurn{"turn"};  // told from other runs
  std::vector<const void*> turns;                               // the sessions that may work
  test::Command turn{[this](const auto& notification) { turns.push_back(notification.getBody()); }};
  std::vector<ETSInfoVO> events;
  test::Command analytics{[this](const auto& notification) {
    // Copied, so that a test can look at the event after the sender is done with it.
    events.push_back(*test::bodyAs<const ETSInfoVO>(notification));
  }};
  std::vector<std::unique_ptr<PopupVo>> popups;
  test::Command dialogs{[this](const auto& notification) {
    // Takes the dialog over from the sender, whose pointer is left empty. It lives on here until
    // the test ends, so the test can examine it.
    popups.push_back(std::move(*test::bodyAs<std::unique_ptr<PopupVo>>(notification)));
  }};
};

}  // namespace velto::ProductsPanel
