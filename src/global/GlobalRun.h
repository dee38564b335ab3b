#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "core/base/GlobalStateMachineVo.h"

namespace velto::ProductsPanel {

// The run of the global state machine: the steps from the start-up to the list of products, or
// fewer steps that only look for updates. `StateManager` and `WorkflowManager` drive it.
//
// There is one run at a time. An updates run waits until the one before it has ended. A full run
// replaces any other, since it begins with a reset of all data.
class GlobalRun {
 public:
  enum GlobalState {
    INITIALIZE_BUSINESS_STATE = 0,
    INIT_ZSTRING_LIBRARY_STATE = 1,
    INIT_VIEW_STATE = 2,
    INIT_INTERFACE_STATE = 3,
    INIT_SESSIONS_STATE = 4,
    PREPROCESS_APPLET_STATE = 5,
    READ_GLOBAL_PREF_STATE = 6,
    READ_UPDATES_PREF_STATE = 7,
    CHECK_FOR_NEW_VERSION_STATE = 8,
    TRIGGER_RUV_UPDATE_STATE = 9,
    PRE_FETCH_ICONS_STATE = 10,
    SHOW_VELTO_LOG_IN = 12,
    SHOW_POST_VELTO_LOG_IN_SCREEN = 13,
    LOAD_PREFERENCES = 14,
    SHOW_EULA = 15,
    PARSE_COMMAND_LINE_INPUT_STATE = 16,
    FETCH_ALL_UPDATES_INFORMATION_STATE = 17,
    PARSE_ALL_UPDATES_INFORMATION_STATE = 18,
    FETCH_ALL_PRODUCTS_INFORMATION_STATE = 19,
    RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE = 20,
    DOWNLOAD_ZV_UPDATE_DESCRIPTIONS = 22,
    SHOW_ALL_PRODUCTS_INFO_STATE = 23,
    ADD_CHANNELS_IN_UPDATER_PREFS = 24,
    PROCESS_DOWNLOAD_REQUESTS_STATE = 25,
    // The run has ended, and products can be installed. A full run gets here only when it succeeds,
    // an updates run also when it fails. Despite the name, there need not be a download.
    DOWNLOADING_STATE = 26,
  };

  enum StateStatus {
    FAILED = 0,     // an error has stopped the run until the user retries or another run begins
    SUCCEEDED = 1,  // no step has failed so far; the run may still be under way
  };

  // Puts the state machine at the start of a full run. Forgets the current run, and the updates
  // runs that wait.
  void resetQZMStates();
  // Moves the run to this state, and does what the state asks for. The run may go on to later
  // states, and even end, before this returns.
  void enterState(GlobalState state);
  // Starts an updates run for this request. If another run is under way, the new one waits until
  // that has ended. Each request gets a run of its own.
  void startUpdatesRun(const GlobalStateMachineVo& request);
  // Removes what this session has asked for: its updates runs that haven't begun, and the
  // notification at the end of the current one. Call it before the session is deleted.
  void forgetRequester(const void* session);

  // Returns the kind of the current run. FULL_RUN also when there is none.
  GlobalStateMachineVo::WorkflowType getCurrentWorkflow() const {
    return currentRequest.workflowType;
  }
  bool isUpdatesRun() const { return getCurrentWorkflow() == GlobalStateMachineVo::UPDATES_RUN; }
  // Whether the run is in this state, and no error has stopped it. Checked when an answer comes
  // from outside: the answer is ignored if the run has gone on or failed meanwhile.
  bool isAwaiting(GlobalState state) const {
    return currentGlobalState == state && currentStateStatus == SUCCEEDED;
  }
  // Whether no run is under way. That is so before the first one, when one has ended, and when an
  // error has stopped one. A run that waits for a sign-in counts as under way, unless the client
  // was launched to install one product. Any thread may ask.
  bool isAtRest() const;
  // Returns the name of the current state, for the log.
  std::string getCurrentStateName() const;
  std::atomic<GlobalState> currentGlobalState = INITIALIZE_BUSINESS_STATE;
  std::atomic<StateStatus> currentStateStatus = SUCCEEDED;
  // Changes whenever a run begins or ends. Compare the number before and after an action: if it has
  // changed, the action has ended or replaced the run, and the caller must not go on with it.
  int runNumber = 0;
  // The request that the current run fulfils. It contains the kind of run, and the notification to
  // send at its end. The request of an updates run is forgotten when the run has ended.
  GlobalStateMachineVo currentRequest;

 protected:
  // Starts the updates run that has waited longest, unless another run is under way.
  void startWaitingRun();

 private:
  void beginUpdatesRun(const GlobalStateMachineVo& request);

  std::vector<GlobalStateMachineVo> waitingRuns;
};

}  // namespace velto::ProductsPanel
