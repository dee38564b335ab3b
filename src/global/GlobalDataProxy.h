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

// The rows whose desktop notification stands, by their `viewContext`, and whether it was posted
// since the last reset.
using NotifiedRows = std::map<std::string, bool>;

// The catalogue's icons, which are fetched once.
enum class IconsState { MISSING, ON_THEIR_WAY, THERE };

// What lasts as long as a user is signed in. The next one begins with a new one of these.
struct SignedInUser {
  UserInfo currentUser;
  std::map<std::string, std::vector<ProductContextVO>> productContexts;
  // His list has carried its one-time element.
  bool isShowFilterVersionSent = false;
  FeatureContainer featureContainer;
  // These follow from the features.
  bool showAppsBanner2016 = false;
  bool showAppsBanner2015_1 = false;
  bool showUnapplicableBanner = false;
  bool showFotaraBanner = false;
  // How long a conflicting application may take to quit, and then to end when killed.
  int quitTimeoutSeconds = 5;
  int killTimeoutSeconds = 5;
};

// What a full run reads before it looks for products. The next one begins with a new one of these.
struct RunSettings {
  IconsState icons = IconsState::MISSING;
  // For the older catalogue form.
  std::map<std::string, std::string> iconPathsBySapCode;
  // Null until the first run has read it.
  std::unique_ptr<PrefsManagerWrapper> localConfig;
  bool zvUpdatesSuppressed = false;
};

// The panel's own state that belongs to no product and no session, as plain data that every command
// reads and writes. Only the worker uses it, but for the atomic members, `refreshes`,
// `currentUser` and `folderDialogUser`. Times are seconds since 1970.
//
// What ends before the panel does stands in a base, and with it how long it lasts.
class GlobalDataProxy : public PanelMVC::Patterns::Proxy, public SignedInUser, public RunSettings {
 public:
  static constexpr char NAME[] = "GlobalDataProxy";

  GlobalDataProxy();
  ~GlobalDataProxy() override;

  // The icon cache: its folder, and the files in it.
  std::string getPersistentIconsDBPath() const;
  void createPersistentIconsDir() const;
  std::string getIconsEtagFilePath() const;
  std::string getCachedIconsFilePath() const;
  std::string getCachedIconshHashPath() const;

  // The product's icon, empty when there is none. Icons of the older catalogue form are the
  // same for every size and version.
  std::string getCachedIconPath(iconDimension size, const std::string& sapCode,
                                const std::string& version) const;
  void setIconCachedPath(iconDimension size, const std::string& sapCode, const std::string& version,
                         const std::string& path);
  std::string getCahcedIconPathForAnySize(const std::string& sapCode,
                                          const std::string& version) const;

  // Keeps one message for the user interface; false when there is none to hand out.
  void cacheUIData(const std::string& messageName, const std::string& messageData);
  bool popCachedData(std::string& messageName, std::string& messageData);

  void parseFeatureXml(const std::string& xml) { featureContainer.ParseFeatureXml(xml); }

  bool IsPanelInFreezeState() const { return isPanelFrozen; }
  void FreezeState() { isPanelFrozen = true; }
  void UnfreezePanel() { isPanelFrozen = false; }

  // Each failed download of the catalogue in a row sets when the next automatic refresh comes.
  void reportDownloadError();
  void resetDownloadError();

  bool areZVUpdatesSuppressed() const { return zvUpdatesSuppressed; }

  // The address that the local configuration puts in the place of this one, or this one.
  std::string getRedirectionUrl(const std::string& url) const;

  // Whether what belongs to that user has to wait for him. It belongs to nobody without a GUID.
  bool isSomebodyElse(const std::string& userGuid) const;

  // Part of the reset of all data. A closing panel stays closing.
  void resetProxyData();
  // The user has gone.
  void resetCurrentUserProfile();

  // Icon size, then product code and version.
  std::map<iconDimension, std::map<std::pair<std::string, std::string>, std::string>>
      iconPathsBySize;
  std::string cachedUIMessageName;
  std::string cachedUIMessageData;
  bool isPanelFrozen = false;
  const std::map<int, std::int64_t> downloadErrorRetryIntervals = {{1, 1800}, {2, 3600}};
  int downloadErrorCount = 0;
  RefreshRequests refreshes;
  // A row of the list that is being built offers an update of a current version.
  bool hasCurrentVersionUpdates = false;
  std::atomic<bool> isSignedIn = false;
  bool isBusinessLayerInitialized = false;
  // How the last user went: by his own will, or since his session has expired.
  std::atomic<bool> isExplicitSignOut = false;
  std::string lastUserGuid;
  // Who has last had the client ask for an install folder. The dialog may outlast his time.
  YELMUtils::SharedText folderDialogUser;
  // It has brought no folder yet. Nobody tells when it is closed without one.
  std::atomic<bool> isFolderDialogOpen = false;
  std::int64_t lastRefreshTime;
  // Of the automatic refresh, in seconds.
  std::int64_t nextCheckInterval = 86400;
  // The server's triggers count only when they are newer.
  std::int64_t lastVersionTriggerTime;
  std::int64_t lastUpdateTriggerTime;
  // In milliseconds.
  std::string triggerTimestamp;
  const std::string persistentIconsDBPath;
  // Never filled. The user's is `GlobalSessionProxy::globalPreference`.
  GlobalPreference globalPreference;
  // Never null.
  const std::unique_ptr<const StringToEnumContainer> stringToEnumContainer;
  SystemUtilities systemInfo;
  // In the operating system's order of preference.
  std::vector<std::string> installLanguages;
  // Whom the next Yes to a quit question closes.
  SessionNumber pendingQuitSession = SessionNumber::NONE;
  // After a reset, what is still on offer is news again, and the other notifications are taken
  // back.
  NotifiedRows notifiedUpdates;
  NotifiedRows notifiedNewVersions;
  // Windows that have gone, while the worker has yet to cancel all that was asked for in them.
  std::atomic<int> closingViews = 0;
  // Commands stop their work and send nothing more.
  std::atomic<bool> isAppClosing = false;
  std::atomic<bool> isFinalizing = false;
  bool isWorkflowStarted = false;
};

}  // namespace velto::ProductsPanel
