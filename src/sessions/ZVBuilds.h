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
// Replaces the patch in `*row` by its base version, if that can be installed now from a build that
// isn't a "zvPackage". Returns whether it did.
//
// If the base version is installed already, returns false, and does at once what the install's
// action lists want done after an install, such as opening the product. `actionLists` has their
// names.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// Has the row use an older build for the next try, after the install of a "zvPackage" has failed.
// Returns false if there is none: then only the "zvPackage" can be tried again.
//
// For a patch, the older build may be one of its base version. Only then `*row` becomes another
// row, and all "zvPackages" of the product are switched off until the server sends the user's
// features again.
//
// `actionLists` has the names of the install's action lists. They are only needed if the base
// version turns out to be installed already: then they are carried out at once.
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
