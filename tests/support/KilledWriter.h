#pragma once

#include <functional>

namespace test {

// Runs the work in a process of its own, which is killed just before the SQL engine changes a file
// for the given time (counted from 0). False when the work ended before that.
//
//   for (int change = 0; killAtChange(change, write); ++change) ... is the file whole?
bool killAtChange(int change, const std::function<void()>& work);

}  // namespace test
