#include <algorithm>
#include <iterator>
#include <span>
#include <stdexcept>

#include "tests/lives/World.h"

// What can be otherwise in a world, a row for each.
namespace test {
namespace {

struct Change {
  const char* name;
  void (*make)(World& world);
};

// For all its life.
constexpr Change kDimensions[] = {
    {"late-german",
     [](World& world) {
       for (Version& version : world.versions) {
         if (version.edition >= 4) version.languages = {"de_DE"};
       }
     }},
};

// At any time. What isn't there any more has a name with "no-".
constexpr Change kEvents[] = {
    {"copy", [](World& world) { world.hasCopy = true; }},
    {"no-copy", [](World& world) { world.hasCopy = false; }},
    {"updates", [](World& world) { world.areUpdatesSuppressed = false; }},
    {"no-updates", [](World& world) { world.areUpdatesSuppressed = true; }},
    {"channel", [](World& world) { world.isChannelOff = false; }},
    {"no-channel", [](World& world) { world.isChannelOff = true; }},
    {"products", [](World& world) { world.isEmpty = false; }},
    {"no-products", [](World& world) { world.isEmpty = true; }},
};

}  // namespace

void World::change(const std::string& name) {
  for (const std::span<const Change> changes :
       {std::span<const Change>(kDimensions), std::span<const Change>(kEvents)}) {
    const auto change = std::ranges::find(changes, name, &Change::name);
    if (change != changes.end()) return change->make(*this);
  }
  throw std::invalid_argument("no world is " + name);
}

std::vector<std::string> World::dimensions() {
  std::vector<std::string> names;
  std::ranges::transform(kDimensions, std::back_inserter(names), &Change::name);
  return names;
}

}  // namespace test
