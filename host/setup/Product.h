#pragma once

#include <string>

namespace host::setup {

// Returns what the request says about the product or the work. The path is one such as
// "ProductInfo/SAPCode".
std::string driverInfo(const std::string& request, const std::string& path);

// Records the product that the request names as not yet installed, unless it is installed already.
// An installer may do so before it begins. When it fails or is cancelled, the record stays.
bool announce(const std::string& request);
// Installs the product that the request names, and those that it needs, and records them in the
// database of installed products. Returns 0, or the number of an error that the plug-in knows.
int install(const std::string& request);
// Removes the product that the request names, also from the database of installed products. Returns
// 0, or the number of an error that the plug-in knows.
int uninstall(const std::string& request);

}  // namespace host::setup
