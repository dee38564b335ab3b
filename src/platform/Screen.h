#pragma once

#include "platform/Replaceable.h"

namespace platform {

// Horizontal dots per inch of the main screen.
extern Replaceable<double()> resolution;

}  // namespace platform
