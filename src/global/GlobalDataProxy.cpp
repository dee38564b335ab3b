/*
 * Keeps the panel's shared state and the few rules for changing it: where icons are stored and
 * found, when the next automatic refresh is due, and what a reset forgets. Data with a shorter
 * life sits in the base classes SignedInUser and RunSettings, so a reset replaces a whole base
 * part and leaves the other members alone. Icon lookups use one of two maps, depending on the form
 * of the downloaded icon file.
 */
#include "global/GlobalDataProxy.h"

#include "core/base/StringToEnumContainer.h"
#include "global/PrefsManagerWrapper.h"
#include "global/ProductsAppConfiguration.h"
#include "platform/Clock.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

constexpr std::int64_t kDailyCheck = 86400;

// Returns the path of a file in the folder. Empty when the folder's path is empty.
std::string below(std::string folder, const std::string& name) {
  FileUtils::AppendPath(folder, name);
  return folder;
}

}  // namespace

// The three times share one reading of the clock. Members are initialized in the order of their
// declaration, so `lastRefreshTime` must stay declared before the two that copy it.
GlobalDataProxy::GlobalDataProxy()
    : Proxy(NAME, nullptr),
      lastRefreshTime(platform::nowInSeconds()),
      lastVersionTriggerTime(lastRefreshTime),
      lastUpdateTriggerTime(lastRefreshTime),
      persistentIconsDBPath(getPersistentIconsDBPath()),
      stringToEnumContainer(std::make_unique<StringToEnumContainer>()) {}

// Defined here because the header only declares the classes that the unique_ptr members own, and
// deleting them needs the full types.
GlobalDataProxy::~GlobalDataProxy() = default;

std::string GlobalDataProxy::getPersistentIconsDBPath() const {
  std::string folder;
  FileUtils::GetDirectoryPath(FileUtils::UserYelm, folder);
  return below(folder, "com.velto.vorq.apps/Icons");
}

void GlobalDataProxy::createPersistentIconsDir() const {
  FileUtils::CreateDirectoryAtPath(getPersistentIconsDBPath());
}

std::string GlobalDataProxy::getIconsEtagFilePath() const {
  return below(persistentIconsDBPath, "cookie");
}

std::string GlobalDataProxy::getCachedIconsFilePath() const {
  return below(persistentIconsDBPath, "icons");
}

std::string GlobalDataProxy::getCachedIconshHashPath() const {
  return below(persistentIconsDBPath, "metadata");
}

std::string GlobalDataProxy::getCachedIconPath(iconDimension size, const std::string& sapCode,
                                               const std::string& version) const {
  if (!ProductsAppConfiguration::parseNewIconUrl) {
    const auto path = iconPathsBySapCode.find(sapCode);
    return path == iconPathsBySapCode.end() ? "" : path->second;
  }
  const auto paths = iconPathsBySize.find(size);
  if (paths == iconPathsBySize.end()) return "";
  const auto path = paths->second.find({sapCode, version});
  return path == paths->second.end() ? "" : path->second;
}

void GlobalDataProxy::setIconCachedPath(iconDimension size, const std::string& sapCode,
                                        const std::string& version, const std::string& path) {
  // Must choose the map by the same flag as getCachedIconPath(), or stored icons wouldn't be
  // found.
  if (ProductsAppConfiguration::parseNewIconUrl) {
    iconPathsBySize[size][{sapCode, version}] = path;
  } else {
    iconPathsBySapCode[sapCode] = path;
  }
}

std::string GlobalDataProxy::getCahcedIconPathForAnySize(const std::string& sapCode,
                                                         const std::string& version) const {
  PANEL_LOG(Warning, "getCahcedIconPathForAnySize",
            "Icon fallback is used to fetch the icon of any size for product:%s and version:%s. "
            "Configuration error.",
            sapCode.c_str(), version.c_str());
  // The order decides: a product with icons in sizes 64 and 32 gets the one in 64. With the older
  // form the size is ignored, so the first lookup already settles the result.
  for (const iconDimension size :
       {iconDimension::SIZE_96, iconDimension::SIZE_64, iconDimension::SIZE_OTHER,
        iconDimension::SIZE_32, iconDimension::SIZE_24}) {
    const std::string path = getCachedIconPath(size, sapCode, version);
    if (!path.empty()) return path;
  }
  return "";
}

void GlobalDataProxy::cacheUIData(const std::string& messageName, const std::string& messageData) {
  cachedUIMessageName = messageName;
  cachedUIMessageData = messageData;
}

bool GlobalDataProxy::popCachedData(std::string& messageName, std::string& messageData) {
  // When this returns false, the caller's strings stay untouched.
  if (cachedUIMessageName.empty() || cachedUIMessageData.empty()) return false;
  messageName = std::exchange(cachedUIMessageName, "");
  messageData = std::exchange(cachedUIMessageData, "");
  return true;
}

void GlobalDataProxy::reportDownloadError() {
  // The first failure gives 1800 seconds and the second 3600. The third finds no entry, so the
  // count returns to 0 and the interval to 86400.
  const auto interval = downloadErrorRetryIntervals.find(++downloadErrorCount);
  if (interval == downloadErrorRetryIntervals.end()) {
    resetDownloadError();
  } else {
    nextCheckInterval = interval->second;
  }
}

void GlobalDataProxy::resetDownloadError() {
  downloadErrorCount = 0;
  nextCheckInterval = kDailyCheck;
}

std::string GlobalDataProxy::getRedirectionUrl(const std::string& url) const {
  return localConfig ? localConfig->getRedirectionUrl(url) : url;
}

bool GlobalDataProxy::isSomebodyElse(const std::string& userGuid) const {
  // Takes the profile once, so both comparisons below look at the same user. Either of his two ids
  // counts as a match.
  const UserInfo::Profile user = currentUser.getProfile();
  return !userGuid.empty() && userGuid != user.userGuid && userGuid != user.userId;
}

void GlobalDataProxy::resetProxyData() {
  // Assigns only the base part. Until `localConfig` is loaded again, getRedirectionUrl() returns
  // each address unchanged.
  RunSettings::operator=({});
  for (NotifiedRows* rows : {&notifiedUpdates, &notifiedNewVersions}) {
    // The rows stay in the map, since it also records which of them have a notification at all.
    for (auto& [viewContext, isPostedSince] : *rows) isPostedSince = false;
  }
}

void GlobalDataProxy::resetCurrentUserProfile() {
  // This also replaces the FeatureContainer, so the entry texts that survive ResetFeatureList()
  // are gone too, and both timeouts return to 5 seconds.
  SignedInUser::operator=({});
}

}  // namespace velto::ProductsPanel
