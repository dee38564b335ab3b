#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;

// Whether a build of the newer installer technology can be installed, and what takes its place.
namespace QZMGlobalCommonUtils {

// Whether every library loads that the product needs of the system.
bool checkForOSComponents(const ProductSessionData* row);
// Puts the row of the product's older build in the row's place; false when it can't be installed.
bool fallbacktoNonZVGMBuild(ProductSessionData** row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
