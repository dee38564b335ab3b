#pragma once

#include <cstddef>
#include <random>
#include <string>
#include <vector>

#include "tests/lives/StepKinds.h"

namespace test {

// Chooses what happens in a random life: steps of few kinds, about the versions of few products.
// Most faults lie between those.
class Cast {
 public:
  // `seed` chooses the kinds and the products. Together with `run`, which counts the client's
  // starts, it chooses the steps.
  Cast(unsigned seed, int run);

  // Returns any step. It may turn out to be impossible.
  std::string nextStep();
  // Returns any row of the chosen products.
  std::string anyRow();
  std::size_t below(std::size_t end) { return random() % end; }

 private:
  std::mt19937 random;
  std::vector<std::string> rows;
  std::vector<const StepKind*> urn;  // the kinds of steps, each as often as it is to be drawn
};

}  // namespace test
