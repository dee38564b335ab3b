#pragma once

#include <string>
#include <vector>

namespace host {

class Desktop;

// The application that is installed under this code. Empty when there is none, also after somebody
// removed it by hand.
std::string installedApplication(const Desktop& desktop, const std::string& code);

std::vector<std::string> allInstalledCodes(const Desktop& desktop);

// Removes this application, and all that is known of it. The installer's exit code.
int removeInstalled(Desktop& desktop, const std::string& code);

// An update goes with the last of its products.
void forgetUpdates(Desktop& desktop);

}  // namespace host
