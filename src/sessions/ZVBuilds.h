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
// Chooses what to install in place of a patch: its base version, from a build that isn't a
// "zvPackage". Returns true if that can be installed now, and sets `*row` to the base version's
// row. Otherwise returns false, and `*row` stays.
//
// `actionLists` are the names of the install's action lists. If the base version is installed
// already, the function does what they want done after an install, such as opening the product,
// before it returns false.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// Has the row use an older build for the next try, after the install of a "zvPackage" has failed.
// Returns false if there is none to install.
//
// If only the base version of a patch has an older build, `*row` becomes the base version's row.
// Only in this case, all "zvPackages" of the product are switched off, too, until the server sends
// the user's features again.
//
// `actionLists` are the names of the install's action lists. They count only if the base version
// turns out to be installed by now: then the function does what they want done after an install,
// and returns false.
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
