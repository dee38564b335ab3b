/*
 * Does the work that belongs to the current state of a run, by looking the state up in a table and
 * calling the function found there. Some entries only send a notification; others first look at
 * the kind of run, or enter the next state themselves. Nothing is returned: the caller learns the
 * outcome from `GlobalSessionProxy`, which the functions and the receivers of their notifications
 * share. `currentRequest` is read here only in an updates run.
 */
#include "core/workflow/WorkflowManager.h"

#include <algorithm>
#include <iterator>

#include "core/base/NotificationBodies.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "global/UserPreferences.h"
#include "platform/Clock.h"
#include "updates/UpdateDescriptions.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

using State = GlobalSessionProxy::GlobalState;

// The signal is a template argument because the table holds plain function pointers, to which a
// lambda that captures a signal couldn't be converted. It suits only signals that are sent without
// a body.
template <const Signal<void>& signal>
void send(GlobalSessionProxy&) {
  notify(signal);
}

// The system information tells which products are for this machine. If it isn't known yet, asks for
// it again.
void preprocess(GlobalSessionProxy& session) {
  // Copied before the notification, which can end the run before it returns. If the number was 4
  // and is now 5, the remaining work would be done for a run that is gone.
  const int run = session.runNumber;
  if (!findProxy<GlobalDataProxy>()->systemInfo.isKnown()) {
    notify(notifications::PopulateSystemInfoCommand::POPULATE_SYSTEM_INFO);
    if (session.runNumber != run) return;  // the error has ended the run
  }
  ProductsAppConfiguration::initGlobalConfigurations();
  notify(notifications::PreProcessAppletCommand::PREPROCESS_APPLET);
}

// Entering the parsing state directly leaves out the wait for an answer. The parsing then reads
// the tracker text that the container already holds.
void fetchUpdates(GlobalSessionProxy& session) {
  if (session.isUpdatesPreferenceRead) {  // updates are suppressed
    session.enterState(State::PARSE_ALL_UPDATES_INFORMATION_STATE);
  } else {
    notify(notifications::UpdatesRelatedCommand::FETCH_AVAILABLE_UPDATES);
  }
}

void resolveProducts(GlobalSessionProxy& session) {
  // A full run uses these values. They are the same as those with which `StateManager` resolves
  // the list before the updates are known.
  ResolveAllProductsOptions options{.forceResolve = false, .skipStandAlonePatches = true};
  if (session.isUpdatesRun()) {
    options = {.forceResolve = true,
               .skipStandAlonePatches = session.currentRequest.skipStandAlonePatches};
  }
  notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND,
         &options);
  // Set after the notification, so that the offer doesn't count as known while the products are
  // still being resolved.
  session.isOfferKnown = true;
}

// Goes on to show the list whatever came of the download, since its outcome isn't looked at. As
// this enters the next state itself, `StateManager` must not choose one after it.
void downloadUpdateDescriptions(GlobalSessionProxy& session) {
  QZMGlobalCommonUtils::downloadZVUpdateDescriptions();
  session.enterState(State::SHOW_ALL_PRODUCTS_INFO_STATE);
}

void showProducts(GlobalSessionProxy& session) {
  constexpr auto& kRefresh =
      notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND;
  if (session.isUpdatesRun()) {
    const ProductListRefreshBody refresh{.isFullRefresh = session.currentRequest.isFullRefresh,
                                         .notifyAvailableUpdates = true};
    notify(kRefresh, &refresh);
  } else {
    const ProductListRefreshBody refresh{.isFullRefresh = true, .notifyAvailableUpdates = false};
    notify(kRefresh, &refresh);
    // Blocks the calling thread for a tenth of a second between the two refreshes of a full run.
    // The second refresh is sent without a body.
    platform::sleepMs(100);
    notify(kRefresh);
  }
  // Reached by both kinds of run. A run for one product may leave this state out, so
  // `StateManager` enables the preferences for it earlier.
  QZMGlobalCommonUtils::setPreferenceEnableState(true);
}

// Ties a state to its work. The search takes the first match, so a second entry for the same state
// would never be called.
struct Action {
  State state;
  void (*perform)(GlobalSessionProxy& session);
};

// The other states have nothing to do.
constexpr Action kActions[] = {
    {State::PREPROCESS_APPLET_STATE, preprocess},
    {State::READ_GLOBAL_PREF_STATE,
     send<notifications::ReadGlobalPrefCommand::READ_GLOBAL_PREF_COMMAND>},
    {State::READ_UPDATES_PREF_STATE,
     send<notifications::ReadUpdatesPreferenceCommand::READ_UPDATES_PREFERENCE>},
    {State::PRE_FETCH_ICONS_STATE,
     send<notifications::IconsRelatedCommand::PREFETCH_PRODUCTS_ICONS>},
    {State::LOAD_PREFERENCES,
     send<notifications::LoadPreferencesForCurrentUserCommand::LOAD_PREFERENCES_FOR_CURRENT>},
    {State::FETCH_ALL_UPDATES_INFORMATION_STATE, fetchUpdates},
    {State::PARSE_ALL_UPDATES_INFORMATION_STATE,
     send<notifications::UpdatesRelatedCommand::PARSE_AVAILABLE_UPDATES>},
    {State::FETCH_ALL_PRODUCTS_INFORMATION_STATE,
     send<notifications::FFCRelatedCommand::FETCH_AVAILABLE_PRODUCTS_COMMAND>},
    {State::RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE, resolveProducts},
    {State::DOWNLOAD_ZV_UPDATE_DESCRIPTIONS, downloadUpdateDescriptions},
    {State::SHOW_ALL_PRODUCTS_INFO_STATE, showProducts},
    {State::ADD_CHANNELS_IN_UPDATER_PREFS,
     send<notifications::PopulateUpdaterPrefs::POPULATE_UPDATER_PREFS>},
    {State::PROCESS_DOWNLOAD_REQUESTS_STATE,
     send<notifications::ProcessInputDownloadRequestsCommand::
              PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND>},
};

}  // namespace

WorkflowManager::WorkflowManager() {
  on(notifications::WorkflowManager::EXECUTE_WORKFLOW_MANAGER, &WorkflowManager::run);
}

void WorkflowManager::run() {
  auto& session = *findProxy<GlobalSessionProxy>();
  PANEL_LOG(Info, "Global Workflow Manager", "Global State Machine: Current state is : %s",
            session.getCurrentStateName().c_str());
  // The state is read once, before the work begins. A function that enters another state therefore
  // doesn't change which one is called here.
  const auto* action =
      std::ranges::find(kActions, session.currentGlobalState.load(), &Action::state);
  if (action != std::end(kActions)) action->perform(session);
}

}  // namespace velto::ProductsPanel
