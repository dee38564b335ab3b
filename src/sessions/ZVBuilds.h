#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// Whether a build of the newer installer technology can be installed, and what takes its place.
namespace QZMGlobalCommonUtils {

// Whether every library loads that the product needs of the system.
bool checkForOSComponents(const ProductSessionData* row);
// Puts the row of the product's older build in the row's place; false when it can't be installed.
// When it is there already, what the lists want done after an install is done now.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// The same after a failed install, for which the version itself may have an older build. Nothing
// changes when there is none.
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
