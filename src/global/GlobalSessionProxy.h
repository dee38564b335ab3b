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

// A product that waits until the user has answered a dialog. Nothing in the panel makes one.
struct WaitingProduct {
  int productType = 0;
  // The `SingleProductSession` that waits for the user's answer. It isn't owned.
  void* product = nullptr;
};

// The body of the notification "SHOW_PII_COMMAND_RESPOSE", which is never sent: the user's answer
// to the privacy notice, and the products that have waited for it.
struct WaitingProductsAnswer {
  const std::vector<WaitingProduct>& products;
  const std::string& messageData;
};

// What the user has chosen. It lasts until he signs out. The host's thread reads the preferences,
// too.
struct UserChoices {
  GlobalPreference globalPreference;
  AppsProductSessionPreferences productSessionPreferences;
  // Whether these choices couldn't be saved the last time. While this is true, they aren't replaced
  // by the older ones in the preference store.
  bool hasStoreRefused = false;
};

// What a full run finds out, besides the products. The next full run begins with a new object.
struct RunFindings {
  // The address that the catalogue was requested from, with all parameters.
  std::string catalogueRequestUrl;
  // The catalogue channels by name.
  std::map<std::string, channelSpecificInfo> catalogueChannels;
  // The name of the primary catalogue channel, which is the first one in the catalogue's address.
  std::string primaryFFCChannel;
  // Whether the run has found out what can be done with each product.
  bool isOfferKnown = false;
  // Whether the updater has answered that updates are suppressed on this machine. Then it isn't
  // asked for any. Updates of a "zvPackage" don't depend on this, but on `zvUpdatesSuppressed`. The
  // name is misleading.
  bool isUpdatesPreferenceRead = false;
  // Whether the user is being told that his preferences couldn't be saved. He is told again at the
  // end of a run, since the run's product list hides the error. This ends when he has answered,
  // when a save has succeeded, or with a reset of all data.
  bool hasUnsavedPreferences = false;
  // The products that wait for the user's answer to a dialog. The key names the answer, such as
  // "piiContinueClicked" for the privacy notice. Nothing in the panel adds any.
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
  // waited for the end of a run. Call this only for a run that hasn't ended yet.
  void exitGlobalStateMachine();
  // Called at the end of a full run, by exitGlobalStateMachine(). Notes that the run has succeeded,
  // unless it has stopped with an error.
  void OnExitGlobalStartupWorkflow();
  // Called at the end of an updates run, by exitGlobalStateMachine(). If an install waits for the
  // run, notifies the install.
  void onExitRefreshUpdatesWorkflow();

  // Returns the operating system's preferred locale among those in which products can be installed.
  // It is "en_US" until the first run has found it out.
  std::string getCurrentOSLocale() const { return currentOSLocale; }
  void setCurrentOSLocale(const std::string& locale) { currentOSLocale = locale; }

  // Notes in `waitingProducts` that a session waits for the user's answer to a dialog. Nothing
  // happens to the session when the answer comes. `answerName` is the name of the message with the
  // answer, such as "piiContinueClicked". `product` is the `SingleProductSession`, which isn't
  // owned. `productType` has no effect. The panel doesn't call this.
  void addProductToWaiting(const std::string& answerName, void* product, int productType);
  // Has no effect, since `waitingProducts` is always empty. Meant to send a notification when the
  // user has answered a dialog for which products have waited.
  void sendNotificationOnWaitingProducts(const std::string& answerName,
                                         const std::string& messageData);

  // Finds the name of the primary catalogue channel, which is the first one in the catalogue's
  // address, and stores it in `primaryFFCChannel`. Changes nothing if the address names no channel.
  void parsePrimaryFFCChannel(const std::string& catalogueUrl);
  std::string getPrimaryFFCChannelName() const { return primaryFFCChannel; }
  // Returns what the catalogue says about its primary channel. If it says nothing about that one,
  // returns what it says about another channel. Null without any channel. The proxy owns the
  // result.
  const channelSpecificInfo* getPrimaryChannelInfo() const;
  // Returns the name of the group that contains the latest versions, in the primary catalogue
  // channel. Empty without a channel.
  std::string getLatestVersionGroupName() const;
  // Returns what the primary catalogue channel says about the dialog before an "update all":
  // whether it is shown, and its check boxes. Without a channel, returns the defaults.
  CurrentVersionDialogData getCurrVersionUpdateDialogDataForUpdateAll() const;

  // Part of the reset of all data: forgets the products, the updates and all else that runs have
  // found out. The state machine stays where it is.
  void resetProxyData();
  // Forgets the user, since he has signed out: ends his choices, his clicks that still wait, and
  // the run that loads his list. Requests of other programs wait until he comes back, and are
  // dropped if somebody else signs in. What the client was launched to install waits for any user.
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
