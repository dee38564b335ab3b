#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

// The features that the maker's server switches on or off for the user. One that the server doesn't
// list is ABSENT, which is neither enabled nor disabled. `GlobalDataProxy` has the only object.
class FeatureContainer {
 public:
  enum FeatureState { ENABLED = 0, DISABLED = 1, ABSENT = 2 };

  enum FeatureKey {
    // This feature has no effect, since the panel never looks for a newer version of the client.
    // ENABLED even when the server doesn't list it.
    SELF_UPDATE = 0,
    LAUNCH_APP = 2,
    UNINSTALL = 3,
    APPS_LOCAL_REFRESH = 5,
    ZV_ERROR_CODES = 6,
    SHOW_NEW_APPS_AVAILABLE_BANNER = 7,
    SHOW_APPS_BANNER_2015_1 = 8,
    SHOW_NEW_APPS_UNAPPLICABLE_BANNER = 9,
    SHOW_UPDATE_ALL_BANNER = 10,
    QZ2015_UPDATE_WORKFLOW = 11,
    QUIT_TIMEOUT_SEC = 13,
    KILL_TIMEOUT_SEC = 14,
  };

  FeatureContainer();

  // Forgets which features the server has switched on and which off, before its new list is read.
  // GetFeatureState() then answers as if the server had never listed any feature. Keeps the texts
  // that GetFeatureData() returns.
  void ResetFeatureList();
  // Replaces the states of all features by those in a `feature-response` document. Then sets what
  // follows from them in `GlobalDataProxy`: which banners may be shown, and how long a program in
  // the way of an installer may take to quit. A text that isn't XML only clears the states.
  void ParseFeatureXml(const std::string& xml);

  // Returns whether the feature is on. When the server hasn't listed it, returns ABSENT, or ENABLED
  // for SELF_UPDATE. OverrideFeatureState() has no effect on this.
  FeatureState GetFeatureState(FeatureKey key) const;
  // Returns whether the feature with this full name is on, such as
  // "com.velto.yelm.dxv.v1.uninstall". ABSENT when the server hasn't listed it.
  FeatureState GetFeatureState(const std::string& name) const;
  // Sets the state that GetFeatureState() returns for this full name, until the server sends a new
  // list. Does nothing if the server hasn't listed the feature.
  void OverrideFeatureState(const std::string& name, FeatureState state);
  // Returns the feature's `feature-entry` element as XML text, as the server has last sent it for
  // this user, even if a later list lacks the feature. Empty if it never came.
  std::string GetFeatureData(FeatureKey key) const;

 private:
  void AddFeatureToList(const std::string& name, const std::string& state,
                        const std::string& entry);
  void overrideZVFeatureStateBasedOnMarkerFile();
  void setBannerFlagsAsPerFeatureState() const;
  void setConflictingProcessTimeoutsAsPerFeatureData() const;
  // Returns the text in the feature's `data` element. Empty unless the feature is enabled.
  std::string dataOfEnabled(FeatureKey key) const;

  std::map<FeatureKey, FeatureState> featureStates;
  std::map<FeatureKey, std::string> featureData;
  std::map<std::string, FeatureState> featureStatesByName;
};

}  // namespace velto::ProductsPanel
