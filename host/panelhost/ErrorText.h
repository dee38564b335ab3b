#pragma once

#include <string>

namespace host {
class Desktop;
}

// What the panel tells the user of an error, as in "Installation failed: The disk is full."

// Of the product's row.
std::string productError(host::Desktop& desktop, const std::string& context);
// Shown in place of the list. Empty when there is none.
std::string panelError(host::Desktop& desktop);
