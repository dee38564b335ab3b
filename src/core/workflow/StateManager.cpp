#include "core/workflow/StateManager.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <string>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "core/base/NotificationBodies.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserPreferences.h"
#include "operations/DeploymentEvents.h"
#include "sessions/SessionRegistries.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

using State = GlobalSessionProxy::GlobalState;

constexpr char kComponent[] = "Global State Manager";
// The state to which the run goes on within the same call, if there is one.
using Next = std::optional<State>;
constexpr Next kStop;

// Does what the current state asks for. Returns false when that has ended the run or started
// another one, or when the user is signing out.
bool perform(GlobalSessionProxy& session) {
  const int run = session.runNumber;
  notify(notifications::WorkflowManager::EXECUTE_WORKFLOW_MANAGER);
  return session.runNumber == run && !isUserLeaving();
}

// Does what the current state asks for. Returns false when the run must not go on, since that has
// failed or the run has ended.
bool succeeds(GlobalSessionProxy& session) {
  return perform(session) && session.currentStateStatus == GlobalSessionProxy::SUCCEEDED;
}

// A full run that loads only what the installer of one product needs.
bool isForOneProduct(const GlobalSessionProxy& session) {
  return !session.isUpdatesRun() && isProductInstallMode();
}

// Marks icons that are still being fetched as missing. The run that has asked for them was left, so
// nobody takes the answer, and the new run mustn't wait for it.
void giveUpIcons() {
  IconsState& icons = findProxy<GlobalDataProxy>()->icons;
  if (icons == IconsState::ON_THEIR_WAY) icons = IconsState::MISSING;
}

// --- What each state does ---

template <State next>
Next goOnTo(GlobalSessionProxy& session) {
  return succeeds(session) ? next : kStop;
}

Next waitForAnswer(GlobalSessionProxy& session) {
  perform(session);
  return kStop;
}

Next beginRun(GlobalSessionProxy& session) {
  ++session.runNumber;
  giveUpIcons();
  // A full run that has failed waits for the user. An updates run begins all the same.
  if (session.isUpdatesRun()) session.currentStateStatus = GlobalSessionProxy::SUCCEEDED;
  managerServices().getContainerBL()->removeHostFileIssueUIBar();
  return goOnTo<State::INIT_INTERFACE_STATE>(session);
}

Next initInterface(GlobalSessionProxy& session) {
  if (!succeeds(session)) return kStop;
  if (!session.isUpdatesRun()) return State::INIT_VIEW_STATE;
  session.enterState(State::PREPROCESS_APPLET_STATE);
  return kStop;
}

Next showView(GlobalSessionProxy& session) {
  notify(notifications::ViewRelatedCommand::INITIAL_VIEW_SHOW);
  return session.currentStateStatus == GlobalSessionProxy::SUCCEEDED ? State::INIT_SESSIONS_STATE
                                                                     : kStop;
}

Next preprocess(GlobalSessionProxy& session) {
  if (!succeeds(session)) return kStop;
  if (!isForOneProduct(session)) return State::PRE_FETCH_ICONS_STATE;
  if (findProxy<GlobalDataProxy>()->isSignedIn) return State::READ_GLOBAL_PREF_STATE;
  // The run stops here until a user has signed in.
  session.currentGlobalState = State::READ_GLOBAL_PREF_STATE;
  return waitForAnswer(session);
}

Next prefetchIcons(GlobalSessionProxy& session) {
  auto* data = findProxy<GlobalDataProxy>();
  if (isForOneProduct(session)) {
    notify(notifications::StateManager::ICONS_PREFETCHED);
  } else if (data->icons == IconsState::THERE) {
    PANEL_LOG(Trace, kComponent,
              "Icons have been prefetched: directly enter into prefetched state");
    notify(notifications::StateManager::ICONS_PREFETCHED);
  } else if (data->icons == IconsState::ON_THEIR_WAY) {
    PANEL_LOG(Info, kComponent,
              "PRE_FETCH_ICONS_STATE: icon Prefetching is in progress so breaking");
  } else {
    data->icons = IconsState::ON_THEIR_WAY;
    PANEL_LOG(Trace, kComponent, "fetching icons file");
    perform(session);
  }
  return kStop;
}

Next readGlobalPreferences(GlobalSessionProxy& session) {
  managerServices().getContainerBL()->disableSignOut();
  return goOnTo<State::READ_UPDATES_PREF_STATE>(session);
}

Next fetchInformation(GlobalSessionProxy& session) {
  session.currentGlobalState = session.isUpdatesRun() ? State::FETCH_ALL_UPDATES_INFORMATION_STATE
                                                      : State::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
  return waitForAnswer(session);
}

// The run begins at this state only after a retry. If the icons are missing, fetches them first:
// they may have failed for the same reason as the catalogue.
Next fetchProductsAgain(GlobalSessionProxy& session) {
  const bool lacksIcons = findProxy<GlobalDataProxy>()->icons == IconsState::MISSING;
  if (lacksIcons && !isForOneProduct(session)) return State::PRE_FETCH_ICONS_STATE;
  return waitForAnswer(session);
}

Next parseUpdates(GlobalSessionProxy& session) {
  if (succeeds(session)) session.enterState(State::RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE);
  return kStop;
}

Next resolveProducts(GlobalSessionProxy& session) {
  if (!succeeds(session)) return kStop;
  if (session.isUpdatesRun()) {
    session.enterState(State::SHOW_ALL_PRODUCTS_INFO_STATE);
  } else if (isProductInstallMode()) {
    // If the disk is full, the user has to choose another folder.
    QZMGlobalCommonUtils::setPreferenceEnableState(true);
    session.enterState(State::PROCESS_DOWNLOAD_REQUESTS_STATE);
  } else {
    session.currentGlobalState = State::DOWNLOAD_ZV_UPDATE_DESCRIPTIONS;
    perform(session);  // enters the next state itself
  }
  return kStop;
}

// Goes on even after a failure: the list is useful without the updater's channels.
Next addChannels(GlobalSessionProxy& session) {
  return perform(session) ? State::PROCESS_DOWNLOAD_REQUESTS_STATE : kStop;
}

// Whether the window still shows the spinner, since neither a list nor the error about a missing
// product has replaced it. Rows are found by their contexts only once a list was made. While the
// panel is frozen, requests aren't handled, so there is no error.
bool isSpinnerLeft(const GlobalSessionProxy& session) {
  const ProductsContainer& products = *session.productsContainer;
  const bool isListShown = std::ranges::any_of(products.getAllRows(), [&](const auto* row) {
    return products.getProdSessionForContext(row->viewContext) != nullptr;
  });
  const bool isErrorShown = !findProxy<GlobalDataProxy>()->IsPanelInFreezeState() &&
                            std::ranges::any_of(session.globalSessionData.inputDownloadRequests,
                                                &QZMInputParams::isUnlisted);
  return !isListShown && !isErrorShown;
}

Next processRequests(GlobalSessionProxy& session) {
  if (!succeeds(session)) return kStop;
  if (isForOneProduct(session) && isSpinnerLeft(session)) {
    session.currentGlobalState = State::SHOW_ALL_PRODUCTS_INFO_STATE;
    if (!succeeds(session)) return kStop;
  }
  session.currentGlobalState = State::DOWNLOADING_STATE;
  PANEL_LOG(Trace, kComponent, "Apps Loaded. Sending Data to KPS if enabled...");
  QZMGlobalCommonUtils::sendAppStateChangedNotificationDataToKPS();
  session.exitGlobalStateMachine();
  return kStop;
}

struct Step {
  State state;
  const char* line;  // logged first, unless it is empty
  Next (*handle)(GlobalSessionProxy& session);
};

// States that aren't in this table wait for an answer from outside, or are never entered.
constexpr Step kSteps[] = {
    {State::INITIALIZE_BUSINESS_STATE, "", beginRun},
    {State::INIT_INTERFACE_STATE, "", initInterface},
    {State::INIT_VIEW_STATE, "", showView},
    {State::INIT_SESSIONS_STATE, "", goOnTo<State::PREPROCESS_APPLET_STATE>},
    {State::PREPROCESS_APPLET_STATE, "", preprocess},
    {State::PRE_FETCH_ICONS_STATE, "", prefetchIcons},
    {State::READ_GLOBAL_PREF_STATE, "Reading global pref", readGlobalPreferences},
    {State::READ_UPDATES_PREF_STATE, "Reading updater pref", waitForAnswer},
    {State::LOAD_PREFERENCES, "", goOnTo<State::CHECK_FOR_NEW_VERSION_STATE>},
    {State::CHECK_FOR_NEW_VERSION_STATE, "fetching products info", fetchInformation},
    {State::FETCH_ALL_PRODUCTS_INFORMATION_STATE, "fetching products info", fetchProductsAgain},
    {State::FETCH_ALL_UPDATES_INFORMATION_STATE, "fetching updates info", waitForAnswer},
    {State::PARSE_ALL_UPDATES_INFORMATION_STATE, "parsing updates info", parseUpdates},
    {State::RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE, "", resolveProducts},
    {State::SHOW_ALL_PRODUCTS_INFO_STATE, "", goOnTo<State::ADD_CHANNELS_IN_UPDATER_PREFS>},
    {State::ADD_CHANNELS_IN_UPDATER_PREFS, "", addChannels},
    {State::PROCESS_DOWNLOAD_REQUESTS_STATE, "Processing download requests", processRequests},
};

bool isAwaited(State state) {
  return findProxy<GlobalSessionProxy>()->isAwaiting(state);
}

}  // namespace

StateManager::StateManager() {
  using namespace notifications::StateManager;
  on(EXECUTE_WORKFLOW, &StateManager::enterCurrentState);
  on(RUV_UPDATE_CHECK_RESULT_COMMAND, &StateManager::handleSelfUpdateCheck);
  on(ICONS_PREFETCHED, &StateManager::handleIcons);
  on(UPDATES_PREFERENCES_READ_COMPLETE, &StateManager::handleUpdaterPreferences);
  on(AVAILABLE_PRODUCTS_FETCHED, &StateManager::handleFetchedProducts);
  on(PRODUCTS_INFO_PARSED, &StateManager::handleParsedProducts);
  on(AVAILABLE_UPDATES_FETCHED, &StateManager::handleFetchedUpdates);
}

void StateManager::enterCurrentState(const GlobalStateMachineVo* request) {
  auto& session = *findProxy<GlobalSessionProxy>();
  session.currentRequest.copyInstance(request);
  PANEL_LOG(Info, kComponent, "Global State Machine: Current state is : %s",
            session.getCurrentStateName().c_str());
  const auto* step = std::ranges::find(kSteps, session.currentGlobalState.load(), &Step::state);
  while (step != std::end(kSteps)) {
    if (*step->line != '\0') PANEL_LOG(Trace, kComponent, "%s", step->line);
    const Next next = step->handle(session);
    if (!next) return;
    session.currentGlobalState = *next;
    step = std::ranges::find(kSteps, *next, &Step::state);
  }
}

// If there is an update, the client quits to install it. Until then the run goes on, since the quit
// may be refused, or never come.
void StateManager::handleSelfUpdateCheck(const bool* mustUpdate) {
  auto& session = *findProxy<GlobalSessionProxy>();
  // The run mustn't go back while it waits for the catalogue: the one on its way would be taken for
  // the one that the run requests next.
  const bool isCatalogueComing = session.isAwaiting(State::FETCH_ALL_PRODUCTS_INFORMATION_STATE);
  if (*mustUpdate) {
    notify(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND);
  } else if (!session.isAtRest() && !isCatalogueComing) {
    session.enterState(State::PRE_FETCH_ICONS_STATE);
  }
}

void StateManager::handleIcons() {
  if (!isAwaited(State::PRE_FETCH_ICONS_STATE)) return;
  PANEL_LOG(Info, kComponent, "icon file processed");
  if (findProxy<GlobalDataProxy>()->isSignedIn || isProductInstallMode()) {
    findProxy<GlobalSessionProxy>()->enterState(State::READ_GLOBAL_PREF_STATE);
  } else {
    PANEL_LOG(Info, kComponent,
              "Inside ICONS_PREFETCHED  state !globalDataProxy->isSignedIn. breaking");
  }
}

void StateManager::handleUpdaterPreferences() {
  if (!isAwaited(State::READ_UPDATES_PREF_STATE)) return;
  findProxy<GlobalSessionProxy>()->enterState(State::LOAD_PREFERENCES);
}

void StateManager::handleFetchedProducts() {
  if (!isAwaited(State::FETCH_ALL_PRODUCTS_INFORMATION_STATE)) return;
  notify(notifications::FFCRelatedCommand::PARSE_AVAILABLE_PRODUCTS_COMMAND);
}

// The list is shown before the updates are known: they take a while.
void StateManager::handleParsedProducts() {
  if (!isAwaited(State::FETCH_ALL_PRODUCTS_INFORMATION_STATE)) return;
  PANEL_LOG(Trace, kComponent, "Going to REs");
  auto& session = *findProxy<GlobalSessionProxy>();
  if (!session.isUpdatesRun()) {
    if (isProductInstallMode()) {
      session.enterState(State::RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE);
      return;
    }
    const ResolveAllProductsOptions options{.forceResolve = false, .skipStandAlonePatches = true};
    notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND,
           &options);
    const ProductListRefreshBody refresh{.isFullRefresh = true, .notifyAvailableUpdates = false};
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND,
           &refresh);
    const std::string category = session.globalPreference.lastVisitedCreativeField.get();
    if (!category.empty()) managerServices().SendFilterChangeToUI(category);
  }
  PANEL_LOG(Trace, kComponent, "updates info fetched");
  session.enterState(State::FETCH_ALL_UPDATES_INFORMATION_STATE);
}

void StateManager::handleFetchedUpdates() {
  if (!isAwaited(State::FETCH_ALL_UPDATES_INFORMATION_STATE)) return;
  PANEL_LOG(Trace, kComponent, "updates info fetched");
  findProxy<GlobalSessionProxy>()->enterState(State::PARSE_ALL_UPDATES_INFORMATION_STATE);
}

}  // namespace velto::ProductsPanel
