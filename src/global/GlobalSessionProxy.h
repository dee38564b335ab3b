#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "catalog/ChannelSpecificInfo.h"
#include "global/GlobalRun.h"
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
  // The object that waits. It isn't owned. Under "AppUpdatePromptWaitingQueue" it is a
  // `SingleProductSession`.
  void* product = nullptr;
};

// The body of the notification "SHOW_PII_COMMAND_RESPOSE": the user's answer to the privacy notice,
// and the products that have waited for it.
struct WaitingProductsAnswer {
  const std::vector<WaitingProduct>& products;
  const std::string& messageData;
};

// What the user has chosen. It lasts until he signs out. The host's thread reads the preferences,
// too.
struct UserChoices {
  GlobalPreference globalPreference;
  AppsProductSessionPreferences productSessionPreferences;
  // The preference store has refused to save these choices. Until a save succeeds, what it holds
  // doesn't replace them.
  bool hasStoreRefused = false;
};

// What a full run finds out, besides the products. The next full run begins with a new object.
struct RunFindings {
  // The address that the catalogue was requested from, with all parameters.
  std::string catalogueRequestUrl;
  // The catalogue channels by name.
  std::map<std::string, channelSpecificInfo> catalogueChannels;
  // The name of the primary catalogue channel: the first one in the catalogue's address.
  std::string primaryFFCChannel;
  // The run has found out what can be done with each product.
  bool isOfferKnown = false;
  // Updates are suppressed on this machine. The name says something else.
  bool isUpdatesPreferenceRead = false;
  // The user was told that his preferences couldn't be saved. He has neither answered nor saved a
  // choice since.
  bool hasUnsavedPreferences = false;
  // The products that wait for an answer of the user, by the answer's name.
  std::map<std::string, std::vector<WaitingProduct>> waitingProducts;
  // The ids of the updates whose success was already reported in a usage event.
  std::set<std::string> reportedUpdateSuccesses;
};

// The products and updates that the panel knows, the user's preferences, and the run that loads
// them.
class GlobalSessionProxy : public PanelMVC::Patterns::Proxy,
                           public GlobalRun,
                           public UserChoices,
                           public RunFindings {
 public:
  static constexpr char NAME[] = "GlobalSessionProxy";

  GlobalSessionProxy();
  ~GlobalSessionProxy() override;

  // Ends the current run, whether it has succeeded or stopped with an error. Then starts what has
  // waited for the end of a run.
  void exitGlobalStateMachine();
  // Does what exitGlobalStateMachine() does for a full run alone.
  void OnExitGlobalStartupWorkflow();
  // Does what exitGlobalStateMachine() does for an updates run alone. Tells whoever has asked for
  // the run.
  void onExitRefreshUpdatesWorkflow();

  std::string getCurrentOSLocale() const { return currentOSLocale; }
  void setCurrentOSLocale(const std::string& locale) { currentOSLocale = locale; }

  void addProductToWaiting(const std::string& answerName, void* product, int productType);
  // Forgets the products that wait for this answer. If it answers the privacy notice
  // ("piiContinueClicked"), they are told first.
  void sendNotificationOnWaitingProducts(const std::string& answerName,
                                         const std::string& messageData);

  // Takes the name of the primary catalogue channel from the catalogue's address, which names it
  // first.
  void parsePrimaryFFCChannel(const std::string& catalogueUrl);
  std::string getPrimaryFFCChannelName() const { return primaryFFCChannel; }
  // Returns the primary catalogue channel, or another one while the primary one isn't known. Null
  // when there are none.
  const channelSpecificInfo* getPrimaryChannelInfo() const;
  // Returns the name of the latest versions' group in the primary catalogue channel. Empty without
  // a channel.
  std::string getLatestVersionGroupName() const;
  // Returns what the primary catalogue channel says about the dialog before an "update all".
  // Without a channel, returns the defaults.
  CurrentVersionDialogData getCurrVersionUpdateDialogDataForUpdateAll() const;

  // Part of the reset of all data: forgets the products, the updates and all else that runs have
  // found out. The state machine stays where it is.
  void resetProxyData();
  // Forgets the user, since he has signed out: ends his choices, his clicks that still wait, and
  // the run that loads his list. Installs that others have asked for wait until he comes back. What
  // the client was launched to install waits for any user.
  void forgetUser();

  std::string currentOSLocale = "en_US";
  GlobalSessionData globalSessionData;
  // The panel's rows. Never null. The host's thread asks about them, too: see catalog/ModelLock.h.
  const std::unique_ptr<ProductsContainer> productsContainer;
  // The updates that the updater has found. Never null.
  const std::unique_ptr<UpdatesContainer> updatesContainer;
  // Which channels the user has switched off in the updater. Never null.
  const std::unique_ptr<UpdatesPreference> updatesPreference;
};

}  // namespace velto::ProductsPanel
