#pragma once

#include <string>
#include <vector>

#include "tests/lives/Steps.h"

namespace test {

// Stands for one of the rows that a story is about.
inline constexpr char kRow[] = "ROW";

// What can happen in a life, as tables.
struct StepKind {
  const char* verb;
  bool (*play)(Scene& scene, const std::string& object);  // false when it can't be done now
  std::vector<std::string> objects;                       // one of them follows the verb
  int weight;                                             // how often it is drawn
  bool needsWindow = false;
};

std::vector<StepKind> userSteps();
std::vector<StepKind> otherSteps();
const std::vector<StepKind>& stepKinds();  // all of them

std::string textOf(const StepKind& kind, const std::string& object);

}  // namespace test
