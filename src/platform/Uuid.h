#pragma once

#include <string>

#include "platform/Replaceable.h"

namespace platform {

// Returns a new random UUID, such as "1b4e28ba-2fa1-4d2f-883f-0016d3cca427". Empty when the system
// provides none.
extern Replaceable<std::string()> newUuid;

}  // namespace platform
