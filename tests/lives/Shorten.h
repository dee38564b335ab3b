#pragma once

#include "tests/lives/Life.h"

namespace test {

// Leaves out of a life that fails all that it can do without, and simplifies the rest: it still
// fails in the same way, and no step of it can go.
Life shorten(const Life& life);

}  // namespace test
