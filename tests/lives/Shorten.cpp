/*
 * Shrinks a failing story to a smaller one that still fails in the same kind of way. shorten()
 * makes a test that plays a candidate and compares the kind of its failure with the original's,
 * and four passes keep a change only where that test holds. The rounds go on until one leaves the
 * story as it was, since a change by one pass can open the way for another.
 */
#include "tests/lives/Shorten.h"

#include <algorithm>
#include <functional>
#include <map>
#include <regex>
#include <string>
#include <utility>

namespace test {

namespace {

using Test = std::function<bool(const Story& story)>;

Story leaveOut(Story story, const Test& fails) {
  for (std::size_t length = std::max<std::size_t>(story.size() / 2, 1); length > 0;) {
    bool isShorter = false;
    // From the end, where the steps are that came after the fault.
    for (std::size_t end = story.size(); end > 0;) {
      // With 5 steps and length 2, the pieces are 3 to 5, 1 to 3 and 0 to 1; the minimum keeps the
      // last from reaching below zero.
      const std::size_t start = end - std::min(length, end);
      Story rest(story.begin(), story.begin() + start);
      rest.insert(rest.end(), story.begin() + end, story.end());
      if (fails(rest)) {
        story = std::move(rest);
        isShorter = true;
      }
      end = start;
    }
    // Single steps are tried again until none can go, since leaving one out may make another
    // needless. Then 1 / 2 gives 0 and ends the loop.
    if (!isShorter || length > 1) length /= 2;
  }
  return story;
}

Story simplify(Story story, const Test& fails) {
  for (std::size_t i = 0; i < story.size(); ++i) {
    for (const std::string& step : simplerSteps(story[i])) {
      Story simpler = story;
      simpler[i] = step;
      if (!fails(simpler)) continue;
      story = simpler;
      break;
    }
  }
  return story;
}

bool isPause(const std::string& step) {
  return step.starts_with("wait ");
}

// Replaces steps by pauses. Many a step is there only because it takes its time.
Story findPauses(Story story, const Test& fails) {
  for (std::string& step : story) {
    if (isPause(step)) continue;
    const std::string was = std::exchange(step, "wait 0");
    if (!fails(story)) step = was;
  }
  return story;
}

Story joinPauses(Story story, const Test& fails) {
  for (std::size_t i = 1; i < story.size();) {
    Story joined = story;
    joined.erase(joined.begin() + static_cast<std::ptrdiff_t>(i));
    const bool arePauses = isPause(story[i - 1]) && isPause(story[i]);
    if (arePauses) {
      // The gap between the two steps goes away with one of them, so its time is added to the
      // pause.
      const int length = std::stoi(story[i - 1].substr(5)) + std::stoi(story[i].substr(5));
      joined[i - 1] = "wait " + std::to_string(length + kBetweenStepsMs);
    }
    if (arePauses && fails(joined)) {
      story = joined;
    } else {
      ++i;
    }
  }
  return story;
}

// Returns the failure without what differs between failures of one kind: products, texts and times.
std::string kindOf(const std::string& failure) {
  static const std::regex row("\"[^ ]+ ([a-z]+)[^\"]*\"");
  const std::string kind = std::regex_replace(failure, row, "a row in mode $1");
  // A failure "list takes 6200 ms" becomes "list takes ", so that another time counts as the same
  // kind.
  return kind.substr(0, kind.find_first_of("\n\"0123456789"));
}

}  // namespace

Life shorten(const Life& life) {
  const std::string kind = kindOf(life.failure);
  const bool isOfOneStart = kind.starts_with("left over") || kind.starts_with("died");
  std::map<std::string, bool> tried;
  const Test fails = [&](const Story& story) {
    // The text of the story is the key, so a story that comes up again in a later pass or round
    // isn't played again.
    const auto [result, isNew] = tried.try_emplace(textOf(story));
    if (isNew) {
      result->second = kindOf((isOfOneStart ? liveOnce : live)(story).failure) == kind;
    }
    return result->second;
  };
  Story story = life.story;
  for (Story before; story != before;) {
    before = story;
    story = simplify(leaveOut(std::move(story), fails), fails);
    story = joinPauses(findPauses(std::move(story), fails), fails);
  }
  return live(story);
}

}  // namespace test
