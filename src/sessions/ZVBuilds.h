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
// Replaces `*row`, a patch that can't be installed, by the row of its base version. Does so only if
// the base version can be installed now, from a build that isn't a "zvPackage". Returns whether it
// did.
//
// If the base version is installed already, nothing is left to install, and the function returns
// false. What the install's action lists want done after an install, such as opening the product,
// is then done at once. `actionLists` has their names.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// Has the row use an older build for the next try, after the install of a "zvPackage" has failed.
// Returns false if there is none: then only the "zvPackage" can be tried again.
//
// For a patch, the older build may be one of its base version. Then `*row` becomes the row of the
// base version, and the product's "zvPackages" are switched off until the server sends the user's
// features again.
//
// `actionLists` has the names of the install's action lists. What they want done after an install
// is done at once if the base version turns out to be installed already.
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
