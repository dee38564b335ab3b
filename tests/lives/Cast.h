#pragma once

#include <cstddef>
#include <random>
#include <string>
#include <vector>

#include "tests/lives/StepKinds.h"

namespace test {

// Who and what takes part in a random life. Most faults lie between the versions of one product,
// and between few kinds of events that come often.
class Cast {
 public:
  // The seed decides on all of them, and with the run on what they do.
  Cast(unsigned seed, int run);

  // May turn out to be impossible.
  std::string nextStep();
  std::string anyRow();
  std::size_t below(std::size_t end) { return random() % end; }

 private:
  std::mt19937 random;
  std::vector<std::string> rows;
  std::vector<const StepKind*> urn;  // each as often as it is to be drawn
};

}  // namespace test
