#pragma once

#include <string>

namespace velto::ProductsPanel {

// The `prefData` document, which the preferences view is drawn from. Any thread may ask.
std::string buildPrefData();

}  // namespace velto::ProductsPanel
