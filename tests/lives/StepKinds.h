#pragma once

#include <string>
#include <vector>

#include "tests/lives/Steps.h"

namespace test {

// As the object of a kind of steps, this stands for any row.
inline constexpr char kRow[] = "ROW";

// A kind of step in a life, such as "press" with a row.
struct StepKind {
  const char* verb;
  bool (*play)(Scene& scene, const std::string& object);  // false when it can't be done now
  std::vector<std::string> objects;                       // one of them follows the verb
  int weight;                                             // how often it is drawn
  bool needsWindow = false;
};

// Returns what the user can do in the panel's window.
std::vector<StepKind> userSteps();
// Returns what can happen around the panel.
std::vector<StepKind> otherSteps();
const std::vector<StepKind>& stepKinds();  // all kinds of steps

std::string textOf(const StepKind& kind, const std::string& object);

}  // namespace test
