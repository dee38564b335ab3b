#pragma once

#include <string>

namespace velto::ProductsPanel {

// In this header: functions that tell which features are on. The maker's server decides that for
// each user.
namespace QZMGlobalCommonUtils {

// Whether the product with this code must not be installed from a "zvPackage". The server says so,
// or disableZVFeature() was called, or a file on this machine forbids it. The file is looked for
// when the server's list of features is read.
bool isZVFeatureDisabled(const std::string& sapCode);
// Keeps the product with this code from being installed from a "zvPackage", until the server sends
// the user's features again. Does nothing if the server hasn't listed this product.
void disableZVFeature(const std::string& sapCode);
// Whether this machine has the file that forbids "zvPackages". It only counts for products that the
// server's list of features names. To know whether a product may use one, call
// `isZVFeatureDisabled`.
bool doesZVMarkerFileExist();

// Whether the server has switched on the dialog that may come before the install of a current
// version beside an older one. The dialog asks the user what to take over from the older version,
// and whether to remove it.
bool isCurrVersionUpdateWorkflowEnabled();
// Whether the list may offer to update all current versions at once. Off unless the server has
// switched it on.
bool isUpdateAllBannerFeatureEnabled();

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
