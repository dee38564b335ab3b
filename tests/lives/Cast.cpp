/*
 * Draws a life's steps from one generator: the constructor narrows the rows to one or two products
 * and fills the urn, then seeds anew, so that later draws depend on the run as well.
 */
#include "tests/lives/Cast.h"

#include "tests/lives/World.h"

namespace test {
namespace {

// The items must not be empty, since a remainder by zero is undefined.
template <typename Items>
const auto& any(const Items& items, std::mt19937& random) {
  return items[random() % items.size()];
}

}  // namespace

Cast::Cast(unsigned seed, int run) : random(seed), rows(World().allRows()) {
  constexpr int kOften = 8;  // kinds of steps with this weight belong to each life
  constexpr std::size_t kRare = 4;
  const std::string codes[] = {any(rows, random).substr(0, 4), any(rows, random).substr(0, 4)};
  std::erase_if(rows, [&](const std::string& row) {
    return !row.starts_with(codes[0]) && !row.starts_with(codes[1]);
  });
  std::vector<const StepKind*> rare;
  for (const StepKind& kind : stepKinds()) {
    if (kind.weight < kOften) {
      rare.insert(rare.end(), kind.weight, &kind);
    } else {
      urn.insert(urn.end(), kind.weight, &kind);
    }
  }
  // The same kind may be drawn again, and then has 16 entries or more.
  for (std::size_t i = 0; i < kRare; ++i) urn.insert(urn.end(), kOften, any(rare, random));
  // With seed 5, run 0 draws from 1000005 and run 1 from 2000005, while both share the urn.
  random.seed(seed + 1'000'000 * static_cast<unsigned>(run + 1));
}

std::string Cast::nextStep() {
  const StepKind& kind = *any(urn, random);
  const std::string& object = any(kind.objects, random);
  return textOf(kind, object == kRow ? any(rows, random) : object);
}

std::string Cast::anyRow() {
  return any(rows, random);
}

}  // namespace test
