#pragma once

#include <string>

namespace velto::ProductsPanel {

// What the maker's service and this machine switch on and off.
namespace QZMGlobalCommonUtils {

// The newer installer technology: for one product, and on this machine.
bool isZVFeatureDisabled(const std::string& sapCode);
void disableZVFeature(const std::string& sapCode);
bool doesZVMarkerFileExist();

bool isCurrVersionUpdateWorkflowEnabled();
bool isUpdateAllBannerFeatureEnabled();

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
