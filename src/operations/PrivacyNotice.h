#pragma once

#include <string>

namespace velto::ProductsPanel {

// Each user of the machine has to accept the privacy notice once, before the first install that
// needs it.

// Whether this user of the machine has accepted the privacy notice, whoever is signed in to the
// client. A file in his home folder says so.
bool isPIIAlreadyShown();
// Remembers that this user of the machine has accepted the privacy notice, whoever is signed in to
// the client. Writes that into a file in his home folder. If this fails, he is asked again.
void savePIIPreference();

// Returns the end of the web address behind the link in the privacy notice, such as "_fr" for
// "fr_FR". Empty when the locale's country has no page of its own.
std::string getPIILearnMoreURLSuffix(const std::string& locale);

}  // namespace velto::ProductsPanel
