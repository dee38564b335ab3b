#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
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

// A row, which isn't owned, and its name in messages, such as "BBBB_1.0". Nothing in the panel
// makes one.
struct ProductContextVO {
  std::string viewContext;
  ProductSessionData* productSessionData = nullptr;
};

// The rows that have a desktop notification, by their `viewContext`. The value is true while the
// notification is up to date. A reset of all data sets all values to false.
using NotifiedRows = std::map<std::string, bool>;

// Whether the products' icons are missing, being downloaded, or downloaded. The next full run
// begins with MISSING again.
enum class IconsState { MISSING, ON_THEIR_WAY, THERE };

// What belongs to the signed-in user. When he signs out, a new object replaces this one.
struct SignedInUser {
  UserInfo currentUser;
  // Always empty, since nothing in the panel fills it.
  std::map<std::string, std::vector<ProductContextVO>> productContexts;
  // Whether the first product list since the sign-in was sent to the window. That list alone has
  // the empty element `showFilterVersion`, which tells the user interface that it is the first.
  bool isShowFilterVersionSent = false;
  FeatureContainer featureContainer;

  // Whether each banner may be shown above the list, as the user's features say.

  bool showAppsBanner2016 = false;
  bool showAppsBanner2015_1 = false;
  bool showUnapplicableBanner = false;
  bool showFotaraBanner = false;

  // How long the panel waits after it has asked a background program of the maker to quit that is
  // in the way of an installer, but a minute at most. If the program is still running then, the
  // panel kills it. Other programs are left to the user.
  int quitTimeoutSeconds = 5;
  // How long the panel waits for the end of a program that it has killed, but a minute at most. The
  // panel kills only the maker's background programs, where they are in the way of an installer.
  // The server can set another time for the user.
  int killTimeoutSeconds = 5;
};

// What a run reads before it looks for products or updates. A full run begins with a new object. An
// updates run keeps the icons that are there, and reads the rest again.
struct RunSettings {
  IconsState icons = IconsState::MISSING;
  // The paths of the icons by product code. Only filled when the downloaded file with the products'
  // icons has its older form, without sizes.
  std::map<std::string, std::string> iconPathsBySapCode;
  // The client's local configuration, a file on this machine. It has settings for the panel, and
  // servers to ask in place of the usual ones. Null until the run has looked for it. If there is no
  // such file, this is an object without settings.
  std::unique_ptr<PrefsManagerWrapper> localConfig;
  // Whether the machine's administrator has switched off updates of "zvPackages". Each run looks
  // for that, but only a full run can set this back to false.
  bool zvUpdatesSuppressed = false;
};

// The panel's own state that belongs to no product and no session, as plain data that every command
// reads and writes. Only the worker uses it, except for the atomic members, `refreshes`,
// `currentUser` and `folderDialogUser`. Times are seconds since 1970, except for
// `triggerTimestamp`.
//
// Members that end before the panel does are in a base class, which tells how long they last.
class GlobalDataProxy : public PanelMVC::Patterns::Proxy, public SignedInUser, public RunSettings {
 public:
  static constexpr char NAME[] = "GlobalDataProxy";

  GlobalDataProxy();
  ~GlobalDataProxy() override;

  // The icons that are kept on the disk: their folder, and the files in it.

  // Returns the path of the folder with the downloaded icons, which stay there for the next start.
  std::string getPersistentIconsDBPath() const;
  void createPersistentIconsDir() const;
  // Returns the path of the file with the icons' ETag. The panel sends the ETag to the server,
  // which answers whether the icons are still up to date.
  std::string getIconsEtagFilePath() const;
  // Returns the path for the downloaded file with the products' icons, even when there is none yet.
  std::string getCachedIconsFilePath() const;
  // Returns the path for the file with a checksum of the icons, even when there is none yet. The
  // checksum tells whether the icons are damaged.
  std::string getCachedIconshHashPath() const;

  // Returns the product's icon in this size: a "data:" address that contains the picture. Empty
  // when there is none. If the downloaded file with the icons has its older form, returns the path
  // of a picture, and size and version don't matter.
  std::string getCachedIconPath(iconDimension size, const std::string& sapCode,
                                const std::string& version) const;
  // Stores the product's icon in this size, for getCachedIconPath() to return it. `path` is a
  // "data:" address that contains the picture or, if the downloaded file with the icons has its
  // older form, the path of a picture.
  void setIconCachedPath(iconDimension size, const std::string& sapCode, const std::string& version,
                         const std::string& path);
  // Returns the product's icon in any size that there is, if possible a large one: a "data:"
  // address that contains the picture. If the downloaded file with the icons has its older form,
  // returns the path of a picture instead. Empty when the product has none.
  std::string getCahcedIconPathForAnySize(const std::string& sapCode,
                                          const std::string& version) const;

  // Keeps one message for the user interface, until popCachedData() hands it out. Replaces the one
  // before. A message without data is never handed out. The panel doesn't call this.
  void cacheUIData(const std::string& messageName, const std::string& messageData);
  // Gets the message for the user interface that cacheUIData() has kept, and forgets it. Returns
  // true when there was one. The panel doesn't call this.
  bool popCachedData(std::string& messageName, std::string& messageData);

  void parseFeatureXml(const std::string& xml) { featureContainer.ParseFeatureXml(xml); }

  // Whether the container has frozen the panel. Until it unfreezes the panel, other programs'
  // requests for products wait, and so do the server's messages that something new is on offer.
  bool IsPanelInFreezeState() const { return isPanelFrozen; }
  void FreezeState() { isPanelFrozen = true; }
  void UnfreezePanel() { isPanelFrozen = false; }

  // Notes that a download has failed in an automatic refresh. After the first and the second
  // failure the next refresh comes earlier than usual. After the third it comes a day later, and
  // counting begins anew.
  void reportDownloadError();
  // Forgets that downloads have failed. The next automatic refresh then comes at the usual time, a
  // day after the last one, and not earlier as after a failure.
  void resetDownloadError();

  bool areZVUpdatesSuppressed() const { return zvUpdatesSuppressed; }

  // Returns the address to use in place of this one. The client's local configuration can redirect
  // a single address, or all addresses of a server. If it doesn't, returns the same address.
  std::string getRedirectionUrl(const std::string& url) const;

  // Whether this isn't the GUID of the signed-in user. So it is also true when nobody is signed in,
  // or when the panel doesn't know yet who is. False for an empty GUID, which stands for no user.
  bool isSomebodyElse(const std::string& userGuid) const;

  // Part of the reset of all data: forgets the last run's `RunSettings`, and marks all desktop
  // notifications about updates and new versions as outdated. When the panel knows again what is on
  // offer, it posts each of them again or takes it back.
  void resetProxyData();
  // Forgets all that belongs to the user (`SignedInUser`), since he has signed out. Doesn't set
  // `lastUserGuid`.
  void resetCurrentUserProfile();

  // The products' icons by size, then by product code and version. Each is a "data:" address that
  // contains the picture. They stay until newer ones replace them, even after a reset of all data.
  std::map<iconDimension, std::map<std::pair<std::string, std::string>, std::string>>
      iconPathsBySize;
  std::string cachedUIMessageName;
  std::string cachedUIMessageData;
  bool isPanelFrozen = false;
  // After how many seconds a failed automatic refresh is tried again, by the number of failures in
  // a row. The third failure isn't in the map: the next try comes a day later, and counting begins
  // anew.
  const std::map<int, std::int64_t> downloadErrorRetryIntervals = {{1, 1800}, {2, 3600}};
  int downloadErrorCount = 0;
  RefreshRequests refreshes;
  // The hashes of the host's copies of the catalogue that lacked something on offer, of all users.
  // The copy itself is too large to be kept.
  std::set<std::size_t> outdatedCatalogues;
  // Whether the product list that was sent last offers an update or a new version among the current
  // versions. Only then can the list offer to update all of them at once.
  bool hasCurrentVersionUpdates = false;
  std::atomic<bool> isSignedIn = false;
  bool isBusinessLayerInitialized = false;
  // Whether the last sign-out was the user's own wish. False if his sign-in had expired. Doesn't
  // change when somebody signs in.
  std::atomic<bool> isExplicitSignOut = false;
  // The GUID of the user who has signed out last.
  std::string lastUserGuid;
  // The GUID of the user whom the client has last asked for an install folder. Its dialog may still
  // be open when he has signed out.
  YELMUtils::SharedText folderDialogUser;
  // Whether the client's dialog for the install folder was opened, and hasn't brought a folder yet.
  // It may stay true when the user closes the dialog without one.
  std::atomic<bool> isFolderDialogOpen = false;
  std::int64_t lastRefreshTime;
  // How many seconds after the last full refresh the next automatic one comes: a day, or less when
  // an automatic one has failed.
  std::int64_t nextCheckInterval = 86400;
  // The server's messages about new product versions are ignored when they are older than this
  // time, in seconds since 1970. It is the time of the panel's start, or of a later full refresh.
  std::int64_t lastVersionTriggerTime;
  // The server's messages about new updates are ignored when they are older than this time, in
  // seconds since 1970. It is the time of the panel's start, or of a later full refresh.
  std::int64_t lastUpdateTriggerTime;
  // The time at which the server sent the message about new versions or updates that is being
  // handled, in milliseconds since 1970. If that was before the last refresh, the message is
  // ignored. Forgotten as soon as this was checked.
  std::string triggerTimestamp;
  const std::string persistentIconsDBPath;
  // Not used. The user's preferences are in `GlobalSessionProxy::globalPreference`.
  GlobalPreference globalPreference;
  // The types of packages by their names in the catalogue, and the names by type. Never null.
  const std::unique_ptr<const StringToEnumContainer> stringToEnumContainer;
  SystemUtilities systemInfo;
  // The languages in which products can be installed, in the operating system's order of
  // preference.
  std::vector<std::string> installLanguages;
  // The session of the install that was cancelled last. Installs by "Setup" don't count. Only the
  // notification "QUIT_BUTTON_YES_NOTIFICATION" needs this, and that is never sent.
  SessionNumber pendingQuitSession = SessionNumber::NONE;
  // The rows with a desktop notification about an update. After a reset of all data, the panel
  // posts it again if the update is still on offer, and otherwise takes it back.
  NotifiedRows notifiedUpdates;
  // The rows with a desktop notification about a new version. After a reset of all data, the panel
  // posts it again if the version is still on offer, and otherwise takes it back.
  NotifiedRows notifiedNewVersions;
  // How many closings of a window the worker hasn't handled yet. For each, it cancels all sessions,
  // also those that other programs have asked for.
  std::atomic<int> closingViews = 0;
  // Whether the client is quitting. Then no new work begins, and the panel's window gets no more
  // messages. Never becomes false again.
  std::atomic<bool> isAppClosing = false;
  // Whether the host has called the function that ends the plug-in.
  std::atomic<bool> isFinalizing = false;
  // Whether the panel's first run was started.
  bool isWorkflowStarted = false;
};

}  // namespace velto::ProductsPanel
