#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// In this header: functions that check whether a "zvPackage" can be installed, or choose an older
// build instead.
namespace QZMGlobalCommonUtils {

// Whether the operating system has all libraries that the row's product needs.
bool checkForOSComponents(const ProductSessionData* row);
// Replaces a patch by its base version, if that can be installed now from a build that isn't a
// "zvPackage". Then sets `*row` to the base version's row, and returns true. Otherwise returns
// false, and `*row` stays.
//
// If the base version is installed already, there is nothing to install: then the function does
// what the install's action lists want done after an install, and returns false. `actionLists` are
// the names of these lists.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// Chooses an older build for the next try, after the install of a "zvPackage" has failed. Returns
// true when there is one, and false otherwise.
//
// If only the base version of a patch has an older build, takes that, and sets `*row` to the base
// version's row. From then on the product isn't installed from a "zvPackage" any more, until the
// server sends the user's features again. `actionLists` are the names of the install's action
// lists.
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
