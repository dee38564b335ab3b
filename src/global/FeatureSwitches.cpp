/*
 * Answers yes-or-no questions about single features from the FeatureContainer in GlobalDataProxy,
 * which must therefore exist before the first call; only the marker file is looked up on the disk.
 */
#include "global/FeatureSwitches.h"

#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "yelmutils/FileUtils.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

// Returns the name of the feature that allows this product's "zvPackage".
std::string featureName(const std::string& sapCode) {
  // The code "ABCD" gives "com.velto.yelm.dxv.v1.zvApps.ABCD". FeatureContainer searches for the
  // same prefix when the marker file exists, so change both together.
  return "com.velto.yelm.dxv.v1.zvApps." + sapCode;
}

FeatureContainer& features() {
  return findProxy<GlobalDataProxy>()->featureContainer;
}

}  // namespace

bool QZMGlobalCommonUtils::isZVFeatureDisabled(const std::string& sapCode) {
  // ABSENT doesn't count as disabled here, whereas the two workflow and banner checks below treat
  // it as off.
  return features().GetFeatureState(featureName(sapCode)) == FeatureContainer::DISABLED;
}

void QZMGlobalCommonUtils::disableZVFeature(const std::string& sapCode) {
  features().OverrideFeatureState(featureName(sapCode), FeatureContainer::DISABLED);
}

bool QZMGlobalCommonUtils::doesZVMarkerFileExist() {
  std::string path;
  // AppendPath() extends `path` in place, so the order matters. If a step fails, the marker counts
  // as missing.
  return FileUtils::GetDirectoryPath(FileUtils::Temporary, path) &&
         FileUtils::AppendPath(path, "disableZVApps") && FileUtils::PathExists(path);
}

bool QZMGlobalCommonUtils::isCurrVersionUpdateWorkflowEnabled() {
  return features().GetFeatureState(FeatureContainer::QZ2015_UPDATE_WORKFLOW) ==
         FeatureContainer::ENABLED;
}

bool QZMGlobalCommonUtils::isUpdateAllBannerFeatureEnabled() {
  return features().GetFeatureState(FeatureContainer::SHOW_UPDATE_ALL_BANNER) ==
         FeatureContainer::ENABLED;
}

}  // namespace velto::ProductsPanel
