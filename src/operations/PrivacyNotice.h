#pragma once

#include <string>

namespace velto::ProductsPanel {

// Each user has to accept the privacy notice once, before the first install that needs it.

// Whether the user has accepted the privacy notice.
bool isPIIAlreadyShown();
// Remembers that the user has accepted the privacy notice.
void savePIIPreference();

// Returns the end of the web address behind the link in the privacy notice, such as "_fr" for
// "fr_FR". Empty when the locale's country has no page of its own.
std::string getPIILearnMoreURLSuffix(const std::string& locale);

}  // namespace velto::ProductsPanel
