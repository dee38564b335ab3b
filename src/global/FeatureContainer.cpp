/*
 * Reads the server's XML list of features into lookup tables and answers questions from them. One
 * table has the states by full name, another the states by key for the features in kFeatures, and
 * a third the raw text of those entries. ParseFeatureXml() drives the work: it clears the states,
 * adds the entries, and then applies what follows from the finished tables, partly in
 * GlobalDataProxy. Entry texts outlive a reset while states don't, so a text counts only together
 * with the present state.
 */
#include "global/FeatureContainer.h"

#include <algorithm>
#include <iterator>

#include "catalog/Versions.h"
#include "clients/JobDocument.h"
#include "core/base/Notify.h"
#include "global/FeatureSwitches.h"
#include "global/GlobalDataProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

// Links a full name from the server to its key. A feature without a row in kFeatures can still be
// asked for by name, but its entry text isn't kept.
struct Feature {
  const char* name;
  FeatureContainer::FeatureKey key;
};

constexpr Feature kFeatures[] = {
    {"com.velto.yelm.zarvik.v1.selfupdate", FeatureContainer::SELF_UPDATE},
    {"com.velto.yelm.dxv.v1.launchApp", FeatureContainer::LAUNCH_APP},
    {"com.velto.yelm.dxv.v1.uninstall", FeatureContainer::UNINSTALL},
    {"com.velto.yelm.dxv.v1.appsLocalRefresh", FeatureContainer::APPS_LOCAL_REFRESH},
    {"com.velto.yelm.dxv.v1.apps.zvErrorCodes", FeatureContainer::ZV_ERROR_CODES},
    {"com.velto.yelm.dxv.v1.apps.showNewAppsAvailableBanner",
     FeatureContainer::SHOW_NEW_APPS_AVAILABLE_BANNER},
    {"com.velto.yelm.dxv.v1.apps.showAppsBanner_2015_1", FeatureContainer::SHOW_APPS_BANNER_2015_1},
    {"com.velto.yelm.dxv.v1.apps.showNewAppsUnapplicableBanner",
     FeatureContainer::SHOW_NEW_APPS_UNAPPLICABLE_BANNER},
    {"com.velto.yelm.dxv.v1.apps.showUpdateAllBanner", FeatureContainer::SHOW_UPDATE_ALL_BANNER},
    {"com.velto.yelm.dxv.v1.apps.QZ2015UpdateWorkflow", FeatureContainer::QZ2015_UPDATE_WORKFLOW},
    {"com.velto.yelm.dxv.v1.conflictingProcess.quitTimeOutSec", FeatureContainer::QUIT_TIMEOUT_SEC},
    {"com.velto.yelm.dxv.v1.conflictingProcess.killTimeOutSec", FeatureContainer::KILL_TIMEOUT_SEC},
};

// The texts that switch a feature on. All others switch it off, even the same ones in another
// letter case.
constexpr const char* kEnabledStates[] = {"ENABLED", "yes", "ON", "true"};

}  // namespace

FeatureContainer::FeatureContainer() {
  ResetFeatureList();
}

void FeatureContainer::ResetFeatureList() {
  // Assigns a whole new map, so all other keys vanish. An entry for SELF_UPDATE in the next list
  // can still set it to DISABLED.
  featureStates = {{SELF_UPDATE, ENABLED}};
  featureStatesByName.clear();
}

void FeatureContainer::ParseFeatureXml(const std::string& xml) {
  ResetFeatureList();
  YELMUtils::XMLParser document;
  // If this fails, the states are already cleared, but the steps after the loop don't run. The
  // banner flags and timeouts in GlobalDataProxy then keep their former values.
  if (!document.initWithXMLString(xml)) {
    PANEL_LOG(Error, "FeatureContainer", "Could not init the xmlParser with xml: %s", xml.c_str());
    return;
  }
  int count = 0;
  void* entries = document.getNodeListForXQuery("//feature-response/feature-entry", &count);
  for (int i = 0; i < count; ++i) {
    void* entry = document.getNodeAtIndexFromNodeList(entries, i);
    auto attributes = document.getAttrsMapOfNode(entry);
    if (!attributes.contains("id") || !attributes.contains("state")) continue;
    std::string markup;
    document.getXMLStringOfNode(entry, markup);
    AddFeatureToList(attributes["id"], attributes["state"], markup);
  }
  // Comes after the loop because the marker file must win over the server: an entry added later
  // would overwrite its DISABLED. The two steps below read the finished tables as well.
  overrideZVFeatureStateBasedOnMarkerFile();
  setBannerFlagsAsPerFeatureState();
  setConflictingProcessTimeoutsAsPerFeatureData();
}

void FeatureContainer::AddFeatureToList(const std::string& name, const std::string& state,
                                        const std::string& entry) {
  // An unknown text gives DISABLED, not ABSENT. So ABSENT keeps its meaning that the server didn't
  // list the feature.
  const bool isEnabled = std::ranges::find(kEnabledStates, state) != std::end(kEnabledStates);
  const FeatureState featureState = isEnabled ? ENABLED : DISABLED;
  featureStatesByName[name] = featureState;
  // This compares the characters and not the pointers, since `name` is a std::string. If a list
  // has the same name twice, the later entry replaces both state and text.
  if (const auto* known = std::ranges::find(kFeatures, name, &Feature::name);
      known != std::end(kFeatures)) {
    featureStates[known->key] = featureState;
    featureData[known->key] = entry;
  }
}

FeatureContainer::FeatureState FeatureContainer::GetFeatureState(FeatureKey key) const {
  const auto found = featureStates.find(key);
  return found == featureStates.end() ? ABSENT : found->second;
}

FeatureContainer::FeatureState FeatureContainer::GetFeatureState(const std::string& name) const {
  const auto found = featureStatesByName.find(name);
  return found == featureStatesByName.end() ? ABSENT : found->second;
}

void FeatureContainer::OverrideFeatureState(const std::string& name, FeatureState state) {
  // Uses find() because operator[] would add an entry, and a feature that the server never listed
  // would no longer be ABSENT.
  const auto found = featureStatesByName.find(name);
  if (found != featureStatesByName.end()) found->second = state;
}

std::string FeatureContainer::GetFeatureData(FeatureKey key) const {
  const auto found = featureData.find(key);
  return found == featureData.end() ? "" : found->second;
}

std::string FeatureContainer::dataOfEnabled(FeatureKey key) const {
  // Without this check, a text left from an earlier list would still take effect after the server
  // has disabled the feature or dropped it from the list.
  if (GetFeatureState(key) != ENABLED) return "";
  return JobReply(GetFeatureData(key)).value("//feature-entry/data");
}

// Disables "zvPackages" for all products that the server lists, if the marker file exists on this
// machine.
void FeatureContainer::overrideZVFeatureStateBasedOnMarkerFile() {
  if (!QZMGlobalCommonUtils::doesZVMarkerFileExist()) return;
  // The states by key need no change, since no name in kFeatures contains this prefix.
  for (auto& [name, state] : featureStatesByName) {
    if (name.find("com.velto.yelm.dxv.v1.zvApps.") != std::string::npos) state = DISABLED;
  }
}

void FeatureContainer::setBannerFlagsAsPerFeatureState() const {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  // This banner needs two features at once. They have no key, so they are looked up by full name.
  data->showFotaraBanner =
      GetFeatureState("com.velto.yelm.dxv.v1.fotaraPanelVisible") == ENABLED &&
      GetFeatureState("com.velto.yelm.dxv.v1.apps.showFotaraBanner") == ENABLED;
  data->showAppsBanner2016 =
      GetFeatureState("com.velto.yelm.dxv.v1.apps.showAppsBanner_2016") == ENABLED;
  data->showAppsBanner2015_1 = GetFeatureState(SHOW_APPS_BANNER_2015_1) == ENABLED;

  // The feature's data is a document of its own. It contains the first system version on which the
  // new products run.
  const std::string firstVersion =
      JobReply(dataOfEnabled(SHOW_NEW_APPS_UNAPPLICABLE_BANNER)).value("//mac");
  // The comparison is strict: if the first version is 10.12, a machine with 10.12 itself doesn't
  // count as too old.
  data->showUnapplicableBanner =
      compareVersions(data->systemInfo.osVersionString, firstVersion) < 0;
}

void FeatureContainer::setConflictingProcessTimeoutsAsPerFeatureData() const {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  const std::pair<FeatureKey, int*> timeouts[] = {{QUIT_TIMEOUT_SEC, &data->quitTimeoutSeconds},
                                                  {KILL_TIMEOUT_SEC, &data->killTimeoutSeconds}};
  for (const auto& [key, timeout] : timeouts) {
    const int seconds = StringUtils::NativeStringToInt(dataOfEnabled(key));
    // A feature that is off or has no positive number leaves the timeout alone. It stays at the 5
    // seconds of a new SignedInUser, or at the value from an earlier list for the same user.
    if (seconds > 0) *timeout = seconds;
  }
}

}  // namespace velto::ProductsPanel
