#pragma once

#include <map>
#include <string>
#include <vector>

namespace platform {

// The texts of the bundle's "Contents/Info.plist", and its path as "ApplicationBundlePath". Empty
// when the path is no bundle.
std::map<std::string, std::string> bundleInfo(const std::string& bundlePath);

// The full path of the program that the bundle starts; empty when there is none.
std::string bundleExecutable(const std::string& bundlePath);

// The bundles in the applications folder and its direct sub-folders, in order of name: those with
// the identifier that open documents with the extension (such as "txt"). An empty text asks for
// any.
std::vector<std::string> findBundles(const std::string& identifier,
                                     const std::string& documentExtension);

// The application that this process runs in: its ".app" folder, or the executable when it has none.
std::string ownBundle();

}  // namespace platform
