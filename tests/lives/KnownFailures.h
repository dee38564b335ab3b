#pragma once

#include <string>

#include "tests/lives/Life.h"

namespace test {

// A fault that is known and not yet mended, by what lives that meet it come down to. Whoever mends
// it takes it out.
struct KnownFailure {
  const char* fault;
  const char* example;  // a story that shows it
  const char* stories;  // a pattern for all of the shortest ones
  const char* failure;  // a pattern, too
};

extern const std::vector<KnownFailure> kKnownFailures;

// Whether the whole story and the whole failure are one of these. The story must be shortened,
// unless any will do.
bool isKnown(const Life& shortest);

}  // namespace test
