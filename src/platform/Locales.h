#pragma once

#include <string>
#include <vector>

#include "platform/Replaceable.h"

namespace platform {

// The user's language tags, most preferred first. Each regional tag is followed by its bare
// language.
extern Replaceable<std::vector<std::string>()> preferredLanguages;

// The identifier of the current locale, as in "de_DE"; empty when none is set.
extern Replaceable<std::string()> currentLocale;

}  // namespace platform
