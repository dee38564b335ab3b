#pragma once

#include <functional>

namespace test {

// Runs the work in a process of its own, and kills the process just before the SQL engine changes a
// file. `change` is the number of changes that succeed before. False when the work ended without
// being killed.
//
//   for (int change = 0; killAtChange(change, write); ++change) ... is the file whole?
bool killAtChange(int change, const std::function<void()>& work);

}  // namespace test
