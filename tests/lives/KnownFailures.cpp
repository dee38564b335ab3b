#include "tests/lives/KnownFailures.h"

#include <algorithm>
#include <regex>
#include <utility>

#include "yelmutils/StringUtils.h"

namespace test {

const std::vector<KnownFailure> kKnownFailures = {
    {"Who allows quitting allows it also for others",
     "install DRAW_1.0, install PLAY_1.0, uninstall DRAW_1.0, uninstall PLAY_1.0, answer primary, "
     "wait 100, answer primary",
     ".*", "the client may quit, and .*"},
    {"A closed window's dialog comes back",
     "wait 3000, break painter-runs, press FILM_1.0, close-window, wait 3000, open-window",
     ".*close-window.*", "the client may quit, and asks .*"},
    {"After an \"update all\", Retry shows the old error until the product's turn comes",
     "publish, appear DRAW_1.0, wait 3000, break disk-full, update "
     "updateAllCurrentVersionClicked, answer primary, wait 3000, repair, break installer-silent, "
     "press GRID_1.0, wait 1000, press DRAW_2.0, wait 3000",
     ".*", "Retry changes nothing for .*"},
    {"Nobody hears of a preference that the store refuses while updates are refreshed",
     "wait 3000, break preferences-refused, latency 200, tell "
     "vorq.localapps.panel.refresh.updates, wait 300, prefer selectedLanguage de_DE, wait 3000",
     ".*", "a preference isn't saved, .*"},
    {"The chosen language is lost when the store is silent while updates are refreshed",
     "wait 3000, prefer selectedLanguage de_DE, install FILM_1.0, break preferences-silent, tell "
     "vorq.localapps.panel.refresh.updates, wait 3000",
     ".*break preferences-silent.*", "the uploaded list lacks .*"},
};

namespace {

// "*" stands for steps that lead up to the next one, and a word in capitals for any of its kind.
std::regex patternOf(std::string text) {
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
    return std::regex_match(textOf(shortest.story), patternOf(known.stories)) &&
           std::regex_match(shortest.failure, patternOf(known.failure));
  });
}

}  // namespace test
