#pragma once

#include <string>

#include "tests/lives/Steps.h"

namespace test {

// A life of the panel on a machine of its own, from the client's first start.
struct Life {
  Story story;          // the steps that were played
  std::string failure;  // what is wrong when all has come to rest; empty when all is well
};

// How long a story waits after each step.
inline constexpr int kBetweenStepsMs = 20;

// Plays a random life, which is always the same for a seed.
Life randomLife(unsigned seed);
// Plays the story, and starts the client once more at the end, which must show the same list.
Life live(const Story& story);
// Plays the story without starting the client once more at the end.
Life liveOnce(const Story& story);

}  // namespace test
