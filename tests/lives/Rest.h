#pragma once

#include <string>

#include "tests/lives/Steps.h"

namespace test {

// Lets all that goes on come to its end, cancels what doesn't, and refreshes a list that is old.
// Empty, or what is left over or untrue.
std::string comeToRest(Scene& scene);

// Whether something is being installed, updated or removed.
bool isAnyBusy(const host::State& state);

}  // namespace test
