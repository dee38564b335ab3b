#pragma once

#include "platform/Replaceable.h"

namespace platform {

// Returns the horizontal resolution of the main screen in dots per inch. On Linux it is taken to be
// 72.
extern Replaceable<double()> resolution;

}  // namespace platform
