/*
 * Lists faults as pairs of patterns, and tells whether a life has failed in one of these ways. The
 * patterns are written with short placeholders, which are expanded into regular expressions when a
 * life is compared.
 */
#include "tests/lives/KnownFailures.h"

#include <algorithm>
#include <regex>
#include <utility>

#include "yelmutils/StringUtils.h"

namespace test {

const std::vector<KnownFailure> kKnownFailures = {
    {"A program is in the way when a medium takes an older version's place: an error about a beta "
     "version, and the removal is held",
     "world media-take-older, publish, appear DRAW_1.0, break installer-blocked, wait 3000, press "
     "DRAW_2.0, choose keep, wait 3000",
     "world media-take-.*break installer-blocked.*", "the client may quit, and removes a product"},
};

namespace {

// "*" stands for steps that lead up to the next one, and a word in capitals for any of its kind.
std::regex patternOf(std::string text) {
  // The order matters: the first three patterns contain ROW themselves, so ROW has to be replaced
  // last. Only then does SESSION fit a step like "press DRAW_2.0".
  constexpr std::pair<const char*, const char*> kPlaceholders[] = {
      {"* ",
       "(?:(?:publish|quit|rest|refresh|kill-setup|change-user|(?:close|open)-window|"
       "answer [a-z]+|(?:wait|latency) [0-9]+|"
       "(?:break|offer) [a-z-]+|update [A-Za-z]+|tell [A-Za-z.]+|move [A-Za-z]+|"
       "prefer [A-Za-z]+ [A-Za-z_]+|"
       "(?:appear|vanish|install|install-last|remove|press|uninstall|request-install|request-"
       "removal) ROW), "
       ")*"},
      {"SESSION", "(?:press|uninstall|request-removal) ROW"},
      {"REFRESH", "(?:refresh|trigger version|request-install ROW)"},  // of the whole list
      {"ROW", "[A-Z]{4}_[0-9.]+"},
  };
  for (const auto& [name, pattern] : kPlaceholders) {
    text = StringUtils::StringFindAndReplace(text, name, pattern);
  }
  return std::regex(text);
}

}  // namespace

bool isKnown(const Life& shortest) {
  return std::ranges::any_of(kKnownFailures, [&](const KnownFailure& known) {
    // Both patterns must come from the same entry. As regex_match wants the whole text, a pattern
    // needs ".*" wherever more may follow.
    return std::regex_match(textOf(shortest.story), patternOf(known.stories)) &&
           std::regex_match(shortest.failure, patternOf(known.failure));
  });
}

}  // namespace test
