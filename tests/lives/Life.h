#pragma once

#include <string>

#include "tests/lives/Steps.h"

namespace test {

// A life of the panel on a machine of its own, from the client's first start.
struct Life {
  Story story;          // what was played of it
  std::string failure;  // what is wrong when all has come to rest; empty when all is well
};

// How long the world rests after each step.
inline constexpr int kBetweenStepsMs = 20;

// One for each seed.
Life randomLife(unsigned seed);
Life live(const Story& story);
// The same without the new start afterwards, when all was well until then.
Life liveOnce(const Story& story);

}  // namespace test
