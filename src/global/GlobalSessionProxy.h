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
  // Borrowed. In "AppUpdatePromptWaitingQueue" a `SingleProductSession`.
  void* product = nullptr;
};

// "SHOW_PII_COMMAND_RESPOSE"
struct WaitingProductsAnswer {
  const std::vector<WaitingProduct>& products;
  const std::string& messageData;
};

// What the user has chosen. It lasts until he signs out. The host's thread reads it too.
struct UserChoices {
  GlobalPreference globalPreference;
  AppsProductSessionPreferences productSessionPreferences;
  // To save them. Until it does, nothing that it tells takes their place.
  bool hasStoreRefused = false;
};

// What a full run finds out, beside the products. The next one begins with a new one of these.
struct RunFindings {
  // As finally asked for.
  std::string catalogueRequestUrl;
  // Of the catalogue, by name.
  std::map<std::string, channelSpecificInfo> catalogueChannels;
  std::string primaryFFCChannel;
  // The run has found out what can be done with each product.
  bool isOfferKnown = false;
  // Means that updates are suppressed on this machine, not what its name says.
  bool isUpdatesPreferenceRead = false;
  // The user was told so, and has neither answered nor saved a choice since.
  bool hasUnsavedPreferences = false;
  // By the name of the answer.
  std::map<std::string, std::vector<WaitingProduct>> waitingProducts;
  // Ids of the updates whose success event was sent.
  std::set<std::string> reportedUpdateSuccesses;
};

// The product model of the running panel, the user's preferences, and the run that loads them.
class GlobalSessionProxy : public PanelMVC::Patterns::Proxy,
                           public GlobalRun,
                           public UserChoices,
                           public RunFindings {
 public:
  static constexpr char NAME[] = "GlobalSessionProxy";

  GlobalSessionProxy();
  ~GlobalSessionProxy() override;

  // Ends a run. An updates run reports to its requester. Then begins what waited for the end.
  void exitGlobalStateMachine();
  void OnExitGlobalStartupWorkflow();
  void onExitRefreshUpdatesWorkflow();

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
  // The user has gone. With him end his choices and the run that loads his list. What others have
  // asked for waits for him, and for nobody else; what the client was launched to install waits for
  // any user.
  void forgetUser();

  std::string currentOSLocale = "en_US";
  GlobalSessionData globalSessionData;
  // These two are never null. The host's thread asks about the rows too: see catalog/ModelLock.h.
  const std::unique_ptr<ProductsContainer> productsContainer;
  const std::unique_ptr<UpdatesContainer> updatesContainer;
  // The updater's channel preferences. Never null.
  const std::unique_ptr<UpdatesPreference> updatesPreference;
};

}  // namespace velto::ProductsPanel
