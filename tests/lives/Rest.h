#pragma once

#include <string>

#include "tests/lives/Steps.h"

namespace test {

// Lets all that goes on come to its end, cancels what doesn't, and refreshes a list that is old.
// Empty, or what is left over.
std::string comeToRest(Scene& scene);

// Starts each application that the list offers to. Empty, or which one doesn't come.
std::string launchAll(Scene& scene);

// What the list says, a line for each row.
std::string listText(const Scene& scene);

}  // namespace test
