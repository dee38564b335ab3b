#pragma once

#include <map>
#include <string>
#include <vector>

namespace platform {

// The texts of the bundle's "Contents/Info.plist"; empty when the path is no bundle.
std::map<std::string, std::string> bundleInfo(const std::string& bundlePath);

// The full path of the program that the bundle starts; empty when there is none.
std::string bundleExecutable(const std::string& bundlePath);

// The bundles with that identifier (any, when empty) and file extension (such as ".app"; any, when
// empty) in the applications folder and its direct sub-folders, in order of name.
std::vector<std::string> findBundles(const std::string& identifier, const std::string& extension);

// The application that this process runs in: its ".app" folder, or the executable when it has none.
std::string ownBundle();

}  // namespace platform
