#pragma once

#include <string>

namespace host::setup {

// What the request says about the product and the work, as in "ProductInfo/SAPCode".
std::string driverInfo(const std::string& request, const std::string& path);

// Both do what the request says, and tell the database of installed products. They answer 0 or the
// number of an error that the plug-in knows.
int install(const std::string& request);
int uninstall(const std::string& request);

}  // namespace host::setup
