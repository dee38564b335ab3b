#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// Whether a build of the newer installer technology can be installed, and what takes its place.
namespace QZMGlobalCommonUtils {

// Whether every library loads that the product needs of the system.
bool checkForOSComponents(const ProductSessionData* row);
// Puts the row of the product's older build in the row's place; false when it can't be installed.
// When this run has installed it, what the list wants done after that is done now.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::string& actionList);
// The same after a failed install, for which the version itself may have an older build. Nothing
// changes when there is none.
bool takeOlderBuild(ProductSessionData** row, const std::string& actionList);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
