#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

// The switches that the maker's service sends. A feature that it didn't list is ABSENT, which is
// neither enabled nor disabled. The global data proxy holds the one container.
class FeatureContainer {
 public:
  enum FeatureState { ENABLED = 0, DISABLED = 1, ABSENT = 2 };

  enum FeatureKey {
    SELF_UPDATE = 0,  // enabled unless the service says otherwise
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

  // Forgets the states, not the data.
  void ResetFeatureList();
  // Replaces the states by those of a `feature-response`, then sets the banner switches and the
  // time-outs of the global data.
  void ParseFeatureXml(const std::string& xml);

  FeatureState GetFeatureState(FeatureKey key) const;
  // Takes the feature's full name.
  FeatureState GetFeatureState(const std::string& name) const;
  // Changes what the full name answers, for a feature that the service listed.
  void OverrideFeatureState(const std::string& name, FeatureState state);
  // The feature's whole `feature-entry` element, empty when it never came.
  std::string GetFeatureData(FeatureKey key) const;

 private:
  void AddFeatureToList(const std::string& name, const std::string& state,
                        const std::string& entry);
  void overrideZVFeatureStateBasedOnMarkerFile();
  void setBannerFlagsAsPerFeatureState() const;
  void setConflictingProcessTimeoutsAsPerFeatureData() const;
  // The text in the `data` element of a feature that is on.
  std::string dataOfEnabled(FeatureKey key) const;

  std::map<FeatureKey, FeatureState> featureStates;
  std::map<FeatureKey, std::string> featureData;
  std::map<std::string, FeatureState> featureStatesByName;
};

}  // namespace velto::ProductsPanel
