#pragma once

#include <string>

namespace velto::ProductsPanel {

namespace QZMGlobalCommonUtils {

// Any thread may call it.
void showSpinner();

void autoScrollProduct(const std::string& context);
void showSelfTab();

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
