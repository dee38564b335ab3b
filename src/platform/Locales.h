#pragma once

#include <string>
#include <vector>

#include "platform/Replaceable.h"

namespace platform {

// Returns the user's languages, the preferred one first. One with a region, such as "de_DE", is
// followed by the language alone, "de".
extern Replaceable<std::vector<std::string>()> preferredLanguages;

// Returns the user's locale, such as "de_DE". Empty when none is set.
extern Replaceable<std::string()> currentLocale;

}  // namespace platform
