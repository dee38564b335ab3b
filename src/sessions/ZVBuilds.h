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
// If the base version is installed already, it isn't installed again, and `*row` stays as it is.
// What the install's action lists want done afterwards, such as opening the product, is then done
// at once. `actionLists` has their names.
bool fallbacktoNonZVGMBuild(ProductSessionData** row, const std::set<std::string>& actionLists);
// Has the row use an older build for the next try, after the install of a "zvPackage" has failed.
// Returns false if there is none: then only the "zvPackage" can be tried again.
//
// If a patch has no older build but its base version has one, `*row` becomes the row of the base
// version, and all "zvPackages" of the product are switched off until the server sends the user's
// features again.
//
// `actionLists` has the names of the install's action lists, for `fallbacktoNonZVGMBuild`.
bool takeOlderBuild(ProductSessionData** row, const std::set<std::string>& actionLists);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
