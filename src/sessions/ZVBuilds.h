#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// Functions that check whether a "zvPackage" can be installed, or choose an older build instead.
namespace QZMGlobalCommonUtils {

// Whether the operating system has all libraries that the product needs.
bool checkForOSComponents(const ProductSessionData* row);
// Replaces `row` by the row of the product's older build, which is no "zvPackage". False when that
// build can't be installed; then `row` stays. If it is installed already, has the actions in
// `actionLists` done that belong after an install.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// Chooses an older build after a "zvPackage" couldn't be installed. That may be another build of
// the same version, or that of the base version, whose row then replaces `row`. False when there is
// none.
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
