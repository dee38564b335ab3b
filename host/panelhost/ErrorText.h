#pragma once

#include <string>

namespace host {
class Desktop;
}

// Errors as the panel tells them to the user, such as "Installation failed: The disk is full."

// Returns the last error in the row with this context. Empty when there was none.
std::string productError(host::Desktop& desktop, const std::string& context);
// Returns the error that the panel shows instead of its list. Empty when there is none.
std::string panelError(host::Desktop& desktop);
