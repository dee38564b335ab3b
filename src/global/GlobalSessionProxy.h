#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "catalog/ChannelSpecificInfo.h"
#include "core/base/GlobalStateMachineVo.h"
#include "global/GlobalSessionData.h"
#include "global/Preferences.h"
#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

class ProductsContainer;
class UpdatesContainer;
class UpdatesPreference;

// A product that waits for the user's answer to a prompt.
struct WaitingProduct {
  int productType = 0;
  // Borrowed. In "AppUpdatePromptWaitingQueue" a `SingleProductSession`.
  void* product = nullptr;
};

// "SHOW_PII_COMMAND_RESPOSE"
struct WaitingProductsAnswer {
  const std::vector<WaitingProduct>& products;
  const std::string& messageData;
};

// The product model of the running panel, the user's preferences, and the state of the global state
// machine, which `StateManager` and `WorkflowManager` drive.
class GlobalSessionProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "GlobalSessionProxy";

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

  GlobalSessionProxy();
  ~GlobalSessionProxy() override;

  // Puts the state machine at the start of a full run.
  void resetQZMStates();
  // Takes the run to that state. The first state and a request begin another run.
  void enterState(GlobalState state, const GlobalStateMachineVo* request = nullptr);
  // Ends a run. An updates run then reports to its requester, who may start the next one.
  void exitGlobalStateMachine();
  void OnExitGlobalStartupWorkflow();
  void onExitRefreshUpdatesWorkflow();
  // Of the current request.
  GlobalStateMachineVo::WorkflowType getCurrentWorkflow() const {
    return currentRequest.workflowType;
  }
  bool isUpdatesRun() const { return getCurrentWorkflow() == GlobalStateMachineVo::UPDATES_RUN; }
  std::string getCurrentStateName() const;
  // Nobody is told any more when the run that this session asked for ends. Call it before the
  // session is deleted.
  void forgetRequester(const void* session);

  std::string getCurrentOSLocale() const { return currentOSLocale; }
  void setCurrentOSLocale(const std::string& locale) { currentOSLocale = locale; }

  void addProductToWaiting(const std::string& answerName, void* product, int productType);
  // The host told the answer: the products that waited for it wait no longer.
  void sendNotificationOnWaitingProducts(const std::string& answerName,
                                         const std::string& messageData);

  // The primary channel is the first that the catalogue's address names.
  void parsePrimaryFFCChannel(const std::string& catalogueUrl);
  std::string getPrimaryFFCChannelName() const { return primaryFFCChannel; }
  // The first channel while the primary one isn't known, null without channels.
  const channelSpecificInfo* getPrimaryChannelInfo() const;
  // Without a channel these two are empty.
  std::string getLatestVersionGroupName() const;
  CurrentVersionDialogData getCurrVersionUpdateDialogDataForUpdateAll() const;

  // Part of the reset of all data. The state machine stays where it is.
  void resetProxyData();

  std::string currentOSLocale = "en_US";
  // By the name of the answer.
  std::map<std::string, std::vector<WaitingProduct>> waitingProducts;
  // `WorkflowManager` acts only while it is set.
  bool isGlobalWorkflowEnabled = true;
  std::atomic<GlobalState> currentGlobalState = INITIALIZE_BUSINESS_STATE;
  std::atomic<StateStatus> currentStateStatus = SUCCEEDED;
  // Changes whenever a run starts or ends: a handler whose action did that must not go on.
  int runNumber = 0;
  // As finally asked for.
  std::string catalogueRequestUrl;
  // For log lines.
  const std::map<GlobalState, std::string> globalStateNames;
  GlobalStateMachineVo currentRequest;
  // The category before the user's last choice.
  std::string previousCreativeField;
  GlobalSessionData globalSessionData;
  // These two are never null. The host's thread asks about the rows too: see catalog/ModelLock.h.
  const std::unique_ptr<ProductsContainer> productsContainer;
  const std::unique_ptr<UpdatesContainer> updatesContainer;
  GlobalPreference globalPreference;
  AppsProductSessionPreferences productSessionPreferences;
  // The updater's channel preferences. Never null.
  const std::unique_ptr<UpdatesPreference> updatesPreference;
  // Means that updates are suppressed on this machine, not what its name says.
  bool isUpdatesPreferenceRead = false;
  // Ids of the updates whose success event was sent.
  std::set<std::string> reportedUpdateSuccesses;
  // Of the last catalogue, by name.
  std::map<std::string, channelSpecificInfo> catalogueChannels;
  std::string primaryFFCChannel;
};

}  // namespace velto::ProductsPanel
