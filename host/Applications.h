#pragma once

#include <string>

namespace host {

// Applications as installers leave them on the machine: a bundle, "…/Alpha 1.0/Alpha.app", in a
// folder of the product's own.

// A product's folder, below the one that the user chose or else where all applications are.
std::string productFolder(const std::string& chosenFolder, const std::string& product);
std::string applicationIn(const std::string& folder, const std::string& name);
std::string executableOf(const std::string& application);

// Both answer whether it worked. The product's folder goes with the application when nothing else
// is in it.
bool writeApplication(const std::string& application);
bool removeApplication(const std::string& application);

}  // namespace host
