/*
 * Keeps the state and the outcome of the current run, and a first-come queue of updates runs that
 * wait for it. A step is a change of `currentGlobalState` followed by the EXECUTE_WORKFLOW
 * notification, which sets the work going. isAtRest() decides whether a request begins at once or
 * joins the queue, and startWaitingRun() takes the next one out later.
 */
#include "global/GlobalRun.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "core/base/Notify.h"
#include "platform/Enumerations.h"

namespace velto::ProductsPanel {

namespace {

// The states in which no run is under way: one hasn't begun yet, has ended, or goes on only when
// somebody signs in.
constexpr GlobalRun::GlobalState kRestingStates[] = {
    GlobalRun::INITIALIZE_BUSINESS_STATE,
    GlobalRun::READ_GLOBAL_PREF_STATE,
    GlobalRun::DOWNLOADING_STATE,
};

// For log lines.
constexpr std::pair<GlobalRun::GlobalState, const char*> kStateNames[] = {
    {GlobalRun::INITIALIZE_BUSINESS_STATE, "INITIALIZE_BUSINESS_STATE"},
    {GlobalRun::INIT_ZSTRING_LIBRARY_STATE, "INIT_ZSTRING_LIBRARY_STATE"},
    {GlobalRun::INIT_VIEW_STATE, "INIT_VIEW_STATE"},
    {GlobalRun::INIT_INTERFACE_STATE, "INIT_INTERFACE_STATE"},
    {GlobalRun::INIT_SESSIONS_STATE, "INIT_SESSIONS_STATE"},
    {GlobalRun::PREPROCESS_APPLET_STATE, "PREPROCESS_APPLET_STATE"},
    {GlobalRun::READ_GLOBAL_PREF_STATE, "READ_GLOBAL_PREF_STATE"},
    {GlobalRun::READ_UPDATES_PREF_STATE, "READ_UPDATES_PREF_STATE"},
    {GlobalRun::CHECK_FOR_NEW_VERSION_STATE, "CHECK_FOR_NEW_VERSION_STATE"},
    {GlobalRun::TRIGGER_RUV_UPDATE_STATE, "TRIGGER_RUV_UPDATE_STATE"},
    {GlobalRun::PRE_FETCH_ICONS_STATE, "PRE_FETCH_ICONS_STATE"},
    {GlobalRun::SHOW_VELTO_LOG_IN, "SHOW_VELTO_LOG_IN"},
    {GlobalRun::SHOW_POST_VELTO_LOG_IN_SCREEN, "SHOW_POST_VELTO_LOG_IN_SCREEN"},
    {GlobalRun::LOAD_PREFERENCES, "LOAD_PREFERENCES"},
    {GlobalRun::SHOW_EULA, "SHOW_EULA"},
    {GlobalRun::PARSE_COMMAND_LINE_INPUT_STATE, "PARSE_COMMAND_LINE_INPUT_STATE"},
    {GlobalRun::FETCH_ALL_UPDATES_INFORMATION_STATE, "FETCH_ALL_UPDATES_INFORMATION_STATE"},
    {GlobalRun::PARSE_ALL_UPDATES_INFORMATION_STATE, "PARSE_ALL_UPDATES_INFORMATION_STATE"},
    {GlobalRun::FETCH_ALL_PRODUCTS_INFORMATION_STATE, "FETCH_ALL_PRODUCTS_INFORMATION_STATE"},
    {GlobalRun::RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE,
     "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE"},
    {GlobalRun::DOWNLOAD_ZV_UPDATE_DESCRIPTIONS, "DOWNLOAD_ZV_UPDATE_DESCRIPTIONS"},
    {GlobalRun::SHOW_ALL_PRODUCTS_INFO_STATE, "SHOW_ALL_PRODUCTS_INFO_STATE"},
    {GlobalRun::ADD_CHANNELS_IN_UPDATER_PREFS, "ADD_CHANNELS_IN_UPDATER_PREFS"},
    {GlobalRun::PROCESS_DOWNLOAD_REQUESTS_STATE, "PROCESS_DOWNLOAD_REQUESTS_STATE"},
    {GlobalRun::DOWNLOADING_STATE, "DOWNLOADING_STATE"},
};
// Stops the build when the table and the enum differ in size, as when a new state gets no name.
// The states' numbers skip 11 and 21, so a state can't serve as an index here.
static_assert(std::size(kStateNames) == platform::valueCount<GlobalRun::GlobalState>);

}  // namespace

// Sends no notification, so no step is carried out until a state is entered. The new run number
// tells callers that are still busy with the old run that it is gone.
void GlobalRun::resetQZMStates() {
  ++runNumber;
  currentGlobalState = INITIALIZE_BUSINESS_STATE;
  currentStateStatus = SUCCEEDED;
  currentRequest = {};
  waitingRuns.clear();
}

// Leaves the status alone: after FAILED, isAwaiting() stays false in the new state, too, until the
// status is set to SUCCEEDED.
void GlobalRun::enterState(GlobalState state) {
  currentGlobalState = state;
  notify(notifications::StateManager::EXECUTE_WORKFLOW);
}

void GlobalRun::beginUpdatesRun(const GlobalStateMachineVo& request) {
  currentGlobalState = INITIALIZE_BUSINESS_STATE;
  notify(notifications::StateManager::EXECUTE_WORKFLOW, &request);
}

void GlobalRun::startUpdatesRun(const GlobalStateMachineVo& request) {
  if (isAtRest()) {
    beginUpdatesRun(request);
  } else {
    waitingRuns.push_back(request);
  }
}

void GlobalRun::startWaitingRun() {
  if (waitingRuns.empty() || !isAtRest()) return;
  // A copy, since the erase would invalidate a reference into the queue. The request leaves the
  // queue before its run begins: that run may end at once, and another call of this method must
  // not find it again.
  const GlobalStateMachineVo request = waitingRuns.front();
  waitingRuns.erase(waitingRuns.begin());
  beginUpdatesRun(request);
}

void GlobalRun::forgetRequester(const void* session) {
  const auto isFor = [session](const GlobalStateMachineVo& request) {
    return request.completion.body() == session;
  };
  // The current run goes on and keeps its kind. Only its closing notification is emptied.
  if (isFor(currentRequest)) currentRequest.completion = {};
  std::erase_if(waitingRuns, isFor);
}

// For example, SHOW_EULA is under way with SUCCEEDED but at rest with FAILED, while
// DOWNLOADING_STATE is at rest with either.
bool GlobalRun::isAtRest() const {
  return currentStateStatus == FAILED ||
         std::ranges::find(kRestingStates, currentGlobalState.load()) != std::end(kRestingStates);
}

std::string GlobalRun::getCurrentStateName() const {
  for (const auto& [state, name] : kStateNames) {
    if (state == currentGlobalState) return name;
  }
  return "";
}

}  // namespace velto::ProductsPanel
