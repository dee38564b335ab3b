#include "tests/lives/KnownFailures.h"

#include <algorithm>
#include <regex>
#include <utility>

#include "yelmutils/StringUtils.h"

namespace test {

const std::vector<KnownFailure> kKnownFailures = {
    {"A refresh that a frozen panel puts off is never made.", "tell freezePanel, trigger version",
     "* tell freezePanel, * trigger (version|update)", "left over: that refreshing is disabled"},
    {"A refresh that waits for a session isn't made when that one ends in another way than by "
     "itself.",
     "wait 3000, break close-silent, press DRAW_1.0, trigger version, change-user",
     "(* SESSION, * REFRESH, * ((press|uninstall|cancel) ROW|answer tertiary|close-window|"
     "change-user)|* SESSION, * REFRESH, * REFRESH|* REFRESH, * REFRESH, * SESSION|"
     "* REFRESH, (* REFRESH, )?* SESSION, * (cancel ROW|close-window|change-user))"
     "(, (trigger version|wait [0-9]+))?",
     "left over: that refreshing is disabled"},
    {"One refresh begins in the middle of another.",
     "appear DRAW_1.0, publish, wait 3000, press DRAW_1.0, trigger version, "
     "tell vorq.localapps.panel.refresh.updates, wait 3000, refresh, "
     "update updateAllCurrentVersionClicked",
     "* (tell vorq.localapps.panel.refresh.updates, * (trigger version|request-install ROW)|"
     "trigger version, * tell vorq.localapps.panel.refresh.updates), "
     "* update updateAllCurrentVersionClicked",
     "left over: the spinner"},
    {"An update is offered again that was installed before its session was cancelled.",
     "publish, publish, appear DRAW_1.0, quit, wait 3000, press DRAW_1.0, wait 700, cancel "
     "DRAW_1.0",
     "* (press ROW|update [A-Za-z]+), * (cancel ROW|close-window|change-user)",
     "the list says \"ROW update .*Fixes\", and after a new start \"ROW (update|uptodate) .*\""},
    {"An update that several products share stays on offer for the others.",
     "publish, publish, appear DRAW_1.0, install PLAY_1.0",
     "* ((install|press|request-install) ROW|update [A-Za-z]+)(, .*)?",
     "the list says \"ROW update [^\"]*Fonts[^\"]*\", and after a new start "
     "\"ROW (update|uptodate) (?![^\"]*Fonts)[^\"]*\""},
    {"Without any product to show no list is sent.", "offer no-products",
     "(.+, )?offer no-products(, .+)?", "left over: the spinner(, ROW in mode progress)*"},
    {"Updates that are suppressed while the panel runs stay listed.",
     "publish, appear DRAW_1.0, wait 3000, offer no-updates", "* offer no-updates(, .*)?",
     "the list says \"ROW update .*Fixes\", and after a new start \"ROW uptodate .*\""},
};

namespace {

// "*" stands for steps that lead up to the next one, and a word in capitals for any of its kind.
std::regex patternOf(std::string text) {
  constexpr std::pair<const char*, const char*> kPlaceholders[] = {
      {"* ",
       "(?:(?:publish|quit|refresh|kill-setup|change-user|answer [a-z]+|(?:wait|latency) [0-9]+|"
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
