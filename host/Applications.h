#pragma once

#include <string>

namespace host {

// Applications as installers leave them on the machine: a bundle such as "…/Alpha 1.0/Alpha.app",
// in a folder of the product's own.

// Returns the path of the product's folder. It lies in the folder that the user has chosen or, if
// that is empty, where the machine has its applications.
std::string productFolder(const std::string& chosenFolder, const std::string& product);
// Returns the path of the application with this name in the product's folder.
std::string applicationIn(const std::string& folder, const std::string& name);
// Returns the path of the program inside the application's bundle.
std::string executableOf(const std::string& application);

// Makes an application that does nothing when it is started. False when it can't be written.
bool writeApplication(const std::string& application);
// Removes the application, and the product's folder if nothing else is in it. True also when there
// was no application, false when it can't be removed.
bool removeApplication(const std::string& application);

}  // namespace host
