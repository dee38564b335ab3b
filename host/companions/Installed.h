#pragma once

#include <string>

namespace host {

class Desktop;

// Removes the application that is installed under this code, and all that is known of it. The
// installer's exit code.
int removeInstalled(Desktop& desktop, const std::string& code);

// An update goes with the last of its products.
void forgetUpdates(Desktop& desktop);

}  // namespace host
