#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

namespace bench {

// One way through the plug-in's code beside the same work done by hand. Each side starts from
// nothing at every call and answers what it found, as a number: the two must agree.
struct Sides {
  std::function<std::size_t()> ours;
  std::function<std::size_t()> bare;
};

struct Comparison {
  std::string name;
  // How many times the bare side's time ours may take: a quarter more than it does, so that a loss
  // is noticed, and more where a busy machine changes it.
  double target;
  std::function<Sides()> prepare;  // makes what the sides work on, which goes with them
  int rounds = 20;                 // of which the median counts
};

// Each room that has something to measure lists it here.
std::vector<Comparison> xmlComparisons();
std::vector<Comparison> databaseComparisons();
std::vector<Comparison> workerComparisons();
std::vector<Comparison> catalogueComparisons();
std::vector<Comparison> listComparisons();
std::vector<Comparison> startComparisons();

}  // namespace bench
