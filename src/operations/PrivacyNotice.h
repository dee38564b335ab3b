#pragma once

#include <string>

namespace velto::ProductsPanel {

// The privacy notice is shown once to each user, before the first install that needs it.

bool isPIIAlreadyShown();
void savePIIPreference();

// What the notice's web address ends with for an operating-system locale: "_fr", or nothing.
std::string getPIILearnMoreURLSuffix(const std::string& locale);

}  // namespace velto::ProductsPanel
