#pragma once

#include <string>
#include <vector>

namespace host {

class Desktop;

// Returns the path of the application that is installed under this code. Empty when there is none,
// or when somebody has removed it by hand.
std::string installedApplication(const Desktop& desktop, const std::string& code);

// Returns the codes of all installed products.
std::vector<std::string> allInstalledCodes(const Desktop& desktop);

// Removes the application that is installed under this code, and all that is known about it.
// Returns the installer's exit code.
int removeInstalled(Desktop& desktop, const std::string& code);

// Forgets the updates of which no product is installed any more.
void forgetUpdates(Desktop& desktop);

}  // namespace host
