#include "tests/lives/KnownFailures.h"

#include <algorithm>
#include <regex>
#include <utility>

#include "yelmutils/StringUtils.h"

namespace test {

const std::vector<KnownFailure> kKnownFailures = {
    {"A dialog that is answered after its session was cancelled revives the session.",
     "appear DRAW_1.0, wait 3000, uninstall DRAW_1.0, cancel DRAW_1.0, answer primary",
     "* (uninstall|request-removal) ROW, * ((cancel ROW|close-window|change-user), * answer "
     "primary(, .*)?|answer primary, (cancel ROW|close-window|change-user)(, .*)?)",
     "left over: the deployment lock(, that [a-z ]+ is forbidden)*|"
     "(ROW can't be installed: it stays|left over: (the deployment lock, )?"
     "(that [a-z ]+ is forbidden, )*ROW) in mode progress"},
    {"The removal of an older version isn't ended with the update that ordered it, and keeps the "
     "deployment lock.",
     "publish, appear DRAW_1.0, wait 3000, latency 50, press DRAW_2.0, answer primary, wait 3600, "
     "change-user",
     "* (press|request-install) ROW, * answer primary, * (change-user|cancel ROW)",
     "left over: the deployment lock"},
    {"A removal that can't begin takes the installed version out of the list.",
     "publish, publish, appear NOTE_1.0, quit, request-removal NOTE_1.0", "* request-removal ROW",
     "the list says \"ROW install +\", and after a new start \"ROW update .*\""},
    {"Another product's removal takes the buttons from an older version that was just installed.",
     "publish, publish, quit, install GRID_1.0, request-install NOTE_1.0, answer primary, "
     "uninstall GRID_1.0",
     "* request-install ROW, * (uninstall|request-removal) ROW",
     "the list says \"ROW update +\", and after a new start \"ROW update True Uninstall.*\""},
    {"An update that is asked for while the older version goes is still on offer afterwards.",
     "publish, publish, quit, request-install FILM_1.0, wait 3000, uninstall FILM_1.1, answer "
     "primary, press FILM_2.0",
     "* (uninstall|request-removal) ROW, * press ROW(, answer primary)?",
     "the list says \"ROW update +\", and after a new start \"ROW install +\""},
    {"The second of two updates is left out when the end of the first is told twice.",
     "publish, appear DRAW_1.0, publish, quit, wait 3000, copies 2, update updateAll, wait 3000",
     "* copies 2, * (press ROW|update [A-Za-z]+), wait [0-9]+",
     "the list says \"ROW uptodate .*\", and after a new start \"ROW update .*Fixes\""},
    {"What failed in Setup and gets no session when it is tried again can't be dismissed either.",
     "break setup-refuses, wait 3000, press FILM_1.0, break session-refused, wait 3000, press "
     "FILM_1.0",
     "(* cancel ROW, )?* break session-refused(, .*)?", "left over: ROW in mode error"},
    {"An install whose updates can't be downloaded isn't over when a removal was declined "
     "meanwhile.",
     "publish, publish, wait 3000, press DRAW_2.0, appear DRAW_1.0, break update-download-fails, "
     "wait 3000, uninstall DRAW_1.0, answer tertiary, wait 3000",
     "* press ROW, * break update-download-fails, * uninstall ROW, answer tertiary(, wait [0-9]+)?",
     "left over: canQuit 0"},
    {"A removal that is still closing takes what is meant for the update behind it.",
     "publish, publish, appear DRAW_1.0, wait 3000, break rights-refused, uninstall DRAW_1.0, "
     "press FILM_2.0, prefer removeOldVersions true, prefer removeOldVersions true, close-window, "
     "press DRAW_1.0",
     "* uninstall ROW, * (prefer removeOldVersions true, )*(close-window|cancel ROW), press ROW",
     "left over: ROW in mode progress"},
};

namespace {

// "*" stands for steps that lead up to the next one, and "ROW" for any row.
std::regex patternOf(std::string text) {
  constexpr std::pair<const char*, const char*> kPlaceholders[] = {
      {"* ",
       "(?:(?:publish|quit|refresh|kill-setup|change-user|answer [a-z]+|(?:wait|latency) [0-9]+|"
       "break [a-z-]+|update [A-Za-z]+|tell [A-Za-z.]+|move [A-Za-z]+|"
       "prefer [A-Za-z]+ [A-Za-z_]+|"
       "(?:appear|vanish|install|remove|press|uninstall|request-install|request-removal) ROW), "
       ")*"},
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
