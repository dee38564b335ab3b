// Runs every comparison and prints how often the bare side's time fits into ours, beside the
// target.

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <limits>
#include <stdexcept>
#include <string>
#include <vector>

#include "benchmarks/Comparison.h"

namespace {

// Has each side pay only for its own memory. Any change of these settings sorts what was freed
// before, and these values keep it from going back to the system.
void settleMemory() {
  mallopt(M_TRIM_THRESHOLD, INT_MAX);
  mallopt(M_MMAP_THRESHOLD, INT_MAX);
}

double milliseconds(const std::function<std::size_t()>& side, std::size_t& answer) {
  settleMemory();
  const auto start = std::chrono::steady_clock::now();
  answer = side();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start)
      .count();
}

double median(std::vector<double> values) {
  std::sort(values.begin(), values.end());
  return (values[(values.size() - 1) / 2] + values[values.size() / 2]) / 2;
}

// True when the target is met. The sides take turns, so that a slow moment hits both.
bool run(const bench::Comparison& comparison) {
  std::printf("%-44s ", comparison.name.c_str());
  std::fflush(stdout);  // tells what crashed, if something does
  const bench::Sides sides = comparison.prepare();
  std::vector<double> ours, bare;
  for (int round = 0; round < comparison.rounds; ++round) {
    std::size_t ourAnswer, bareAnswer;
    ours.push_back(milliseconds(sides.ours, ourAnswer));
    bare.push_back(milliseconds(sides.bare, bareAnswer));
    if (ourAnswer != bareAnswer) {
      throw std::runtime_error("The sides disagree: " + std::to_string(ourAnswer) + " and " +
                               std::to_string(bareAnswer) + ".");
    }
  }
  const double ratio = median(ours) / median(bare);
  const bool isMet = ratio <= comparison.target;
  std::printf("%9.2f %9.2f %7.2f %7.2f  %s\n", median(ours), median(bare), ratio, comparison.target,
              isMet ? "met" : "MISSED");
  return isMet;
}

}  // namespace

// The arguments are those of ./bench.
int main(int argc, char** argv) try {
  bool isOnce = false;
  std::string wanted;
  for (const std::string argument : std::vector(argv + 1, argv + argc)) {
    if (argument == "--once") {
      isOnce = true;
    } else {
      wanted = argument;
    }
  }
  bool areAllMet = true;
  int count = 0;
  for (const auto& comparisons :
       {bench::xmlComparisons(), bench::databaseComparisons(), bench::workerComparisons(),
        bench::catalogueComparisons(), bench::listComparisons(), bench::startComparisons()}) {
    for (bench::Comparison comparison : comparisons) {
      if (comparison.name.find(wanted) == std::string::npos) continue;
      if (count++ == 0) {
        std::printf("%-44s %9s %9s %7s %7s\n", "median", "ours ms", "bare ms", "ratio", "target");
      }
      if (isOnce) {
        comparison.rounds = 1;
        comparison.target = std::numeric_limits<double>::infinity();
      }
      areAllMet &= run(comparison);
    }
  }
  if (count == 0) throw std::invalid_argument("Nothing measured is named so: " + wanted + ".");
  return areAllMet ? EXIT_SUCCESS : EXIT_FAILURE;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 2;
}
