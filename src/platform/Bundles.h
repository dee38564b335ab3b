#pragma once

#include <map>
#include <string>
#include <vector>

namespace platform {

// Returns the texts in the application bundle's "Contents/Info.plist" by their keys, and the
// bundle's path under the key "ApplicationBundlePath". Empty when "Info.plist" can't be read.
std::map<std::string, std::string> bundleInfo(const std::string& bundlePath);

// Returns the full path of the program that runs when the application bundle is opened. Empty when
// there is none.
std::string bundleExecutable(const std::string& bundlePath);

// Returns the paths of application bundles in the applications folder and its direct subfolders,
// sorted: those that have this identifier, such as "com.velto.editor", and open documents with this
// extension, such as "txt". An empty argument accepts any.
std::vector<std::string> findBundles(const std::string& identifier,
                                     const std::string& documentExtension);

// Returns the path of the application that this process runs: its ".app" folder, or the executable
// file when it isn't in one.
std::string ownBundle();

}  // namespace platform
