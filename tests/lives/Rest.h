#pragma once

#include <string>

#include "tests/lives/Steps.h"

namespace test {

// Lets all that goes on come to its end, cancels what doesn't, and refreshes a list that is old.
// Empty, or what is left over or untrue.
std::string comeToRest(Scene& scene);
// The same when nothing could prevent what the user chose: it is done then.
std::string succeed(Scene& scene);

// Starts each application that the list offers to. Empty, or which one doesn't come, or which of
// the installed ones can't be started or removed.
std::string launchAll(Scene& scene);

// What the list says, a line for each row.
std::string listText(const host::ProductList& products);

}  // namespace test
