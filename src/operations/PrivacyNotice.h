#pragma once

#include <string>

namespace velto::ProductsPanel {

// The privacy notice is shown once to each user, before the first install that needs it.

// Whether the user has accepted the privacy notice.
bool isPIIAlreadyShown();
// Remembers that the user has accepted the privacy notice.
void savePIIPreference();

// Returns the end of the privacy notice's web address for a locale, such as "_fr". Empty when the
// locale has no page of its own.
std::string getPIILearnMoreURLSuffix(const std::string& locale);

}  // namespace velto::ProductsPanel
