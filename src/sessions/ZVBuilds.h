#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// Functions that check whether a "zvPackage" can be installed, or choose an older build instead.
namespace QZMGlobalCommonUtils {

// Whether the operating system has all libraries that the row's product needs.
bool checkForOSComponents(const ProductSessionData* row);
// Replaces the "zvPackage" in `*row` by the product's older build, which is of another package
// type: sets `*row` to the row of that build. False when it can't be installed; then `*row` stays.
// If that is because it is installed already, does the actions in `actionLists` that belong after
// an install.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// Chooses an older build, which is of another package type, after a "zvPackage" couldn't be
// installed. That may be one of the same version, or that of the base version, whose row then
// becomes `*row`. False when there is none. `actionLists` is used as in fallbacktoNonZVGMBuild().
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
