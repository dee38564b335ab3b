#pragma once

#include <string>

namespace velto::ProductsPanel {

namespace QZMGlobalCommonUtils {

// Shows a spinner instead of the list, until the list or an error of the whole panel is sent. Any
// thread may call it.
void showSpinner();

// Scrolls the list to the row with this name, such as "BBBB_1.0". If the panel's window isn't open,
// the next one scrolls there when it opens.
void autoScrollProduct(const std::string& context);
// Switches the client's window to the panel's tab.
void showSelfTab();

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
