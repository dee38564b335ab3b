#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "core/base/GlobalStateMachineVo.h"

namespace velto::ProductsPanel {

// The run of the global state machine: one pass from the start-up to the list of products, or a
// shorter one that only looks for updates. `StateManager` and `WorkflowManager` drive it.
//
// There is one at a time. An updates run waits until the one before it has ended; a full run takes
// the place of whatever goes on, since it begins with a reset of all data.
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
    DOWNLOADING_STATE = 26,  // at rest: the list is shown, products can be installed
  };

  enum StateStatus {
    FAILED = 0,     // with a global error: the run rests until the user retries
    SUCCEEDED = 1,  // the last action did
  };

  // Puts the state machine at the start of a full run. The one that goes on has ended.
  void resetQZMStates();
  // Takes the run to that state.
  void enterState(GlobalState state);
  // Begins as soon as no other run goes on.
  void startUpdatesRun(const GlobalStateMachineVo& request);
  // Nobody is told any more when the run that this session asked for ends. Call it before the
  // session is deleted.
  void forgetRequester(const void* session);

  // Of the current request.
  GlobalStateMachineVo::WorkflowType getCurrentWorkflow() const {
    return currentRequest.workflowType;
  }
  bool isUpdatesRun() const { return getCurrentWorkflow() == GlobalStateMachineVo::UPDATES_RUN; }
  // Whether the run waits for the answer to what that state asks. Any other answer comes late, or
  // twice, and must not count.
  bool isAwaiting(GlobalState state) const {
    return currentGlobalState == state && currentStateStatus == SUCCEEDED;
  }
  // Whether no run goes on by itself. Any thread may ask.
  bool isAtRest() const;
  std::string getCurrentStateName() const;
  std::atomic<GlobalState> currentGlobalState = INITIALIZE_BUSINESS_STATE;
  std::atomic<StateStatus> currentStateStatus = SUCCEEDED;
  // Changes whenever a run starts or ends: a handler whose action did that must not go on.
  int runNumber = 0;
  GlobalStateMachineVo currentRequest;

 protected:
  // Begins the updates run that has waited longest, unless another run goes on.
  void startWaitingRun();

 private:
  void beginUpdatesRun(const GlobalStateMachineVo& request);

  std::vector<GlobalStateMachineVo> waitingRuns;
};

}  // namespace velto::ProductsPanel
