#include "tests/lives/Shorten.h"

#include <algorithm>
#include <functional>

namespace test {

namespace {

using Test = std::function<bool(const Story& story)>;

Story leaveOut(Story story, const Test& fails) {
  for (std::size_t length = std::max<std::size_t>(story.size() / 2, 1); length > 0;) {
    bool isShorter = false;
    // From the end, where the steps are that came after the fault.
    for (std::size_t end = story.size(); end > 0;) {
      const std::size_t start = end - std::min(length, end);
      Story rest(story.begin(), story.begin() + start);
      rest.insert(rest.end(), story.begin() + end, story.end());
      if (fails(rest)) {
        story = std::move(rest);
        isShorter = true;
      }
      end = start;
    }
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

// Without what differs between failures of one kind: products, texts and times.
std::string kindOf(const std::string& failure) {
  return failure.substr(0, failure.find_first_of("\n\"0123456789"));
}

}  // namespace

Life shorten(const Life& life) {
  const Test fails = [&](const Story& story) {
    return kindOf(live(story).failure) == kindOf(life.failure);
  };
  Story story = life.story;
  for (Story before; story != before;) {
    before = story;
    story = simplify(leaveOut(std::move(story), fails), fails);
  }
  return live(story);
}

}  // namespace test
