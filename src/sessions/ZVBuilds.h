#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// Functions that check whether a "zvPackage" can be installed, or choose an older build instead.
namespace QZMGlobalCommonUtils {

// Whether the operating system has all libraries that the row's product needs.
bool checkForOSComponents(const ProductSessionData* row);
// Chooses the base version in place of a patch, if that can be installed from an older build: sets
// `*row` to the row of the base version. Otherwise returns false, and `*row` stays. `actionLists`
// are the names of the install's action lists. If the base version is installed already, does at
// once what they want done after an install.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// Chooses an older build for the next try, after the install of a "zvPackage" has failed. If this
// version has none, takes that of a patch's base version: its row becomes `*row`, and the product's
// "zvPackages" are switched off. False when there is none either. `actionLists` are the names of
// the install's action lists.
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
