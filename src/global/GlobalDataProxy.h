#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "catalog/IconDimension.h"
#include "core/base/SessionNumber.h"
#include "global/FeatureContainer.h"
#include "global/Preferences.h"
#include "global/RefreshRequests.h"
#include "global/SystemUtilities.h"
#include "global/UserInfo.h"
#include "panelmvc/Proxy.h"
#include "yelmutils/SharedText.h"

namespace velto::ProductsPanel {

class PrefsManagerWrapper;
class ProductSessionData;
class StringToEnumContainer;

struct ProductContextVO {
  std::string viewContext;
  ProductSessionData* productSessionData = nullptr;
};

// The rows that the desktop has a notification about, by their `viewContext`. The value tells
// whether it was posted since the last reset of all data.
using NotifiedRows = std::map<std::string, bool>;

// How far the download of the products' icons has got. A full run fetches them once.
enum class IconsState { MISSING, ON_THEIR_WAY, THERE };

// What belongs to the signed-in user. When he signs out, a new object replaces this one.
struct SignedInUser {
  UserInfo currentUser;
  // Nothing in the panel fills this map.
  std::map<std::string, std::vector<ProductContextVO>> productContexts;
  // Whether the user has got his first list. It is the only one with the element
  // `showFilterVersion`.
  bool isShowFilterVersionSent = false;
  FeatureContainer featureContainer;

  // Whether each banner may be shown above the list, as the user's features say.

  bool showAppsBanner2016 = false;
  bool showAppsBanner2015_1 = false;
  bool showUnapplicableBanner = false;
  bool showFotaraBanner = false;

  // How long an application that is in the way of an install may take to quit.
  int quitTimeoutSeconds = 5;
  // How long an application that is in the way of an install may take to end when it is killed.
  int killTimeoutSeconds = 5;
};

// What a full run reads before it looks for products. The next full run begins with a new object.
struct RunSettings {
  IconsState icons = IconsState::MISSING;
  // The paths of the icons by product code, if the icons file has its older form.
  std::map<std::string, std::string> iconPathsBySapCode;
  // The client's local configuration. Null until the run has looked for it.
  std::unique_ptr<PrefsManagerWrapper> localConfig;
  // The machine's administrator has switched off updates of "zvPackages".
  bool zvUpdatesSuppressed = false;
};

// The panel's own state that belongs to no product and no session, as plain data that every command
// reads and writes. Only the worker uses it, except for the atomic members, `refreshes`,
// `currentUser` and `folderDialogUser`. Times are seconds since 1970.
//
// Members that end before the panel does are in a base class, which tells how long they last.
class GlobalDataProxy : public PanelMVC::Patterns::Proxy, public SignedInUser, public RunSettings {
 public:
  static constexpr char NAME[] = "GlobalDataProxy";

  GlobalDataProxy();
  ~GlobalDataProxy() override;

  // The icons that are kept on the disk: their folder, and the files in it.

  std::string getPersistentIconsDBPath() const;
  void createPersistentIconsDir() const;
  std::string getIconsEtagFilePath() const;
  std::string getCachedIconsFilePath() const;
  std::string getCachedIconshHashPath() const;

  // Returns the path of the product's icon, empty when there is none. If the icons file has its
  // older form, size and version don't matter.
  std::string getCachedIconPath(iconDimension size, const std::string& sapCode,
                                const std::string& version) const;
  void setIconCachedPath(iconDimension size, const std::string& sapCode, const std::string& version,
                         const std::string& path);
  // Returns the path of the product's icon in any size. Empty when there is none.
  std::string getCahcedIconPathForAnySize(const std::string& sapCode,
                                          const std::string& version) const;

  // Keeps one message for the user interface. An earlier one is lost.
  void cacheUIData(const std::string& messageName, const std::string& messageData);
  // Hands out the message that cacheUIData() has kept, and forgets it. False when there is none.
  bool popCachedData(std::string& messageName, std::string& messageData);

  void parseFeatureXml(const std::string& xml) { featureContainer.ParseFeatureXml(xml); }

  bool IsPanelInFreezeState() const { return isPanelFrozen; }
  void FreezeState() { isPanelFrozen = true; }
  void UnfreezePanel() { isPanelFrozen = false; }

  // Notes that a download has failed in an automatic refresh. The next such refresh then comes
  // sooner than after a day. After three failures one after the other it comes after a day again.
  void reportDownloadError();
  // Has the next automatic refresh come after a day again.
  void resetDownloadError();

  bool areZVUpdatesSuppressed() const { return zvUpdatesSuppressed; }

  // Returns the address that replaces this one in the local configuration, or this one if none
  // does.
  std::string getRedirectionUrl(const std::string& url) const;

  // Whether this is the GUID of another user than the one who is signed in. False for an empty
  // GUID, since what has none belongs to nobody.
  bool isSomebodyElse(const std::string& userGuid) const;

  // Part of the reset of all data: forgets the last run's `RunSettings`, and notes that all desktop
  // notifications are older than the reset.
  void resetProxyData();
  // Forgets all that belongs to the user (`SignedInUser`), since he has signed out.
  void resetCurrentUserProfile();

  // The paths of the icons by size, then by product code and version.
  std::map<iconDimension, std::map<std::pair<std::string, std::string>, std::string>>
      iconPathsBySize;
  std::string cachedUIMessageName;
  std::string cachedUIMessageData;
  bool isPanelFrozen = false;
  // How soon the next automatic refresh comes after the first and the second failure, in seconds.
  const std::map<int, std::int64_t> downloadErrorRetryIntervals = {{1, 1800}, {2, 3600}};
  int downloadErrorCount = 0;
  RefreshRequests refreshes;
  // Whether the list that was built last offers an update to a current version.
  bool hasCurrentVersionUpdates = false;
  std::atomic<bool> isSignedIn = false;
  bool isBusinessLayerInitialized = false;
  // Whether the last user has signed out himself. False if his sign-in had expired.
  std::atomic<bool> isExplicitSignOut = false;
  // The GUID of the user who has signed out last.
  std::string lastUserGuid;
  // The GUID of the user whom the client has last asked for an install folder. Its dialog may still
  // be open when he has signed out.
  YELMUtils::SharedText folderDialogUser;
  // The client's dialog for the install folder was opened, and hasn't brought a folder yet. Nobody
  // tells the panel when it is closed without one.
  std::atomic<bool> isFolderDialogOpen = false;
  std::int64_t lastRefreshTime;
  // How long after the last refresh the next automatic refresh comes, in seconds.
  std::int64_t nextCheckInterval = 86400;
  // The time when the panel has last loaded new product versions. The server's message that there
  // are some counts only if it is newer than this.
  std::int64_t lastVersionTriggerTime;
  // The time when the panel has last loaded new updates. The server's message that there are some
  // counts only if it is newer than this.
  std::int64_t lastUpdateTriggerTime;
  // The time in the server's message that is being handled, in milliseconds since 1970.
  std::string triggerTimestamp;
  const std::string persistentIconsDBPath;
  // Nothing fills this object. The user's preferences are in
  // `GlobalSessionProxy::globalPreference`.
  GlobalPreference globalPreference;
  // The types of packages by their names in the catalogue, and the names by type. Never null.
  const std::unique_ptr<const StringToEnumContainer> stringToEnumContainer;
  SystemUtilities systemInfo;
  // The languages in which products can be installed, in the operating system's order of
  // preference.
  std::vector<std::string> installLanguages;
  // The session that is closed when the user answers the question whether to quit with Yes.
  SessionNumber pendingQuitSession = SessionNumber::NONE;
  // The rows whose updates the desktop has a notification about. After a reset of all data, those
  // that are still on offer are posted again, and the others are taken back.
  NotifiedRows notifiedUpdates;
  // The rows whose new versions the desktop has a notification about. A reset of all data has the
  // same effect as for `notifiedUpdates`.
  NotifiedRows notifiedNewVersions;
  // The number of closed windows whose sessions and requests the worker hasn't cancelled yet.
  std::atomic<int> closingViews = 0;
  // The client is quitting. Commands stop their work and send nothing more.
  std::atomic<bool> isAppClosing = false;
  // The host has called the function that ends the plug-in.
  std::atomic<bool> isFinalizing = false;
  // Whether the panel's first run was started.
  bool isWorkflowStarted = false;
};

}  // namespace velto::ProductsPanel
