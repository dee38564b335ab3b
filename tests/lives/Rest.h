#pragma once

#include <string>

#include "tests/lives/Steps.h"

namespace test {

// Waits until all that goes on has ended, cancels what doesn't end, and refreshes a list that is
// old. Returns what is left over or untrue, or an empty text.
std::string comeToRest(Scene& scene);

// Whether something is being installed, updated or removed.
bool isAnyBusy(const host::State& state);

}  // namespace test
