#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

namespace bench {

// Some work of the plug-in's code beside the same work done by hand. Each side starts from nothing
// at every call, and returns what it has found as a number. Both must find the same.
struct Sides {
  std::function<std::size_t()> ours;  // the plug-in's code
  std::function<std::size_t()> bare;  // the work done by hand
};

// A measurement of two sides, with the result that is expected.
struct Comparison {
  std::string name;
  // How many times the bare side's time our side may take. This is a quarter more than it does
  // take, so that a loss is noticed, and more where a busy machine changes the result.
  double target;
  std::function<Sides()> prepare;  // makes the sides, and what they work on
  int rounds = 20;                 // how often each side is measured; the median counts
};

// What is measured, from each folder of the sources that has something to measure.

std::vector<Comparison> xmlComparisons();
std::vector<Comparison> databaseComparisons();
std::vector<Comparison> workerComparisons();
std::vector<Comparison> catalogueComparisons();
std::vector<Comparison> listComparisons();
std::vector<Comparison> startComparisons();

}  // namespace bench
