#pragma once

#include "tests/lives/Life.h"

namespace test {

// Shortens and simplifies a life that fails. The result still fails in the same way, and none of
// its steps can be left out.
Life shorten(const Life& life);

}  // namespace test
