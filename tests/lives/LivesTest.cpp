/*
 * Plays lives of the panel and fails a test when one doesn't end well. Random lives come from
 * seeds: a test's parameter selects a block of neighbouring seeds, and a failing life is shortened
 * and printed as a line of text. Written stories go the other way: the text is parsed, played and
 * compared with the steps that were played. Both ways meet in the environment variable LIFE, since
 * the line printed for a failing random life is what the last test reads and plays alone. The
 * tests share no changing state here, so they can run in any order or in separate processes.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/lives/Life.h"
#include "tests/lives/Shorten.h"

namespace {

// This is both how many seeds a test plays and how far apart the first seeds of neighbouring
// parameters lie, so blocks touch without gap or overlap: parameter 0 has seeds 0 to 24, parameter
// 1 has 25 to 49. Another value keeps the blocks joined, but moves a known seed to another test.
// With 50, for instance, seed 60 would go from parameter 2 to parameter 1. The type is unsigned
// like the parameter and the seeds, so the arithmetic on them doesn't mix signs.
constexpr unsigned kLives = 25;  // in each test

// The parameter is the number of a block of seeds, not a seed. The fixture has no set-up and keeps
// no data between lives, so what a test plays follows from its parameter and LIFE_SEED alone. The
// class serves two suites, the short one under its own name and the long one through an alias,
// which is why the loop stands here and not in a test body: a change to it reaches both.
class Lives : public testing::TestWithParam<unsigned> {
 protected:
  // It can be static because GoogleTest's GetParam is static too, and it reads nothing else from
  // the fixture. It must run inside a parameterized test, as GetParam has no value elsewhere.
  // Being protected is enough for the test bodies, since TEST_P makes each of them a class derived
  // from the fixture. Failures are reported through GoogleTest and not returned, so a caller has
  // nothing to check.
  static void playLives();
};

// The variable LIFE_SEED has other lives played, such as those from 10000 on.
unsigned firstSeed() {
  // The variable is read anew in each test that plays random lives, and its value is added to the
  // start of each block instead of replacing it. One setting therefore moves the short and the
  // long suite by the same distance, and the tests still play different seeds from one another. To
  // play one known seed again, set the variable to it and run the short suite's test 0: with 5321
  // that test plays 5321 to 5345, the wanted one first.
  const char* seed = std::getenv("LIFE_SEED");
  // An unset variable means 0, which gives the usual seeds. The null test has to come first,
  // because std::stoul takes a std::string and one can't be built from a null pointer. A text that
  // doesn't begin with a number, the empty one included, makes std::stoul throw, so a mistyped
  // seed ends the test with an exception and doesn't quietly play the usual lives. The number is
  // read as decimal. The cast narrows unsigned long to the seed's type, so the value should fit in
  // an unsigned int.
  return seed == nullptr ? 0 : static_cast<unsigned>(std::stoul(seed));
}

// When all has come to rest the panel tells the truth, what it offers works, and nothing is left
// over.
void Lives::playLives() {
  // The block's start is worked out once, before the loop. Parameter 3 gives 0 + 3 * 25 = 75, so
  // the test plays 75 to 99; with LIFE_SEED=10000 the same test starts at 10075. The sum is
  // unsigned and wraps instead of overflowing, so the variable must leave room below the largest
  // unsigned for the highest parameter's block. For parameter 407 that means 407 * 25 + 25 = 10200
  // seeds above the value given.
  const unsigned first = firstSeed() + GetParam() * kLives;
  // The end is exclusive: from 75 the last seed is 99, and 100 belongs to the next parameter. The
  // loop goes on after a life that failed, so one run of a test can report several bad seeds of
  // its block. That works because the failure below is a non-fatal one; a fatal assertion here
  // would leave the function and hide the seeds after it.
  for (unsigned seed = first; seed < first + kLives; ++seed) {
    // The life has already been played when this returns: it carries the steps that were taken and
    // what was wrong at the end. The seed is all that goes in, and the same seed gives the same
    // life, so a seed from a failure message is enough to get that life back. That holds as long
    // as the way steps are drawn stays the same; a story's text doesn't depend on it, which makes
    // the text the better thing to keep.
    const test::Life life = test::randomLife(seed);
    // An empty text is the sign of a good life, so anything in it counts as a failure. Leaving
    // early here keeps the shortening for lives that need it. Unlike the written stories, a random
    // life isn't compared with a text of its steps, as there is none that it was meant to follow.
    if (life.failure.empty()) continue;
    // The whole life is handed over, not just its story, so the failure goes along with the steps.
    // What comes back is again a life, with a story and a failure of its own. The first one is
    // left as it was, because the message below needs its failure beside that of the shortened
    // story.
    const test::Life shortest = test::shorten(life);
    // For seed 37, which belongs to parameter 1, the message begins with "seed 37: " and the
    // failure of the life as it was drawn. Then comes the shortened story as a setting of LIFE,
    // and last the failure of that story. Both failures are printed because shortening may end at
    // a different one, and the reader should see when it does. The quotes are needed in a shell,
    // since steps contain spaces, as in "wait 500". The text between them has the form that
    // storyOf reads, so it can also be added to the stories below as it stands.
    ADD_FAILURE() << "seed " << seed << ": " << life.failure << "\nLIFE=\""
                  << test::textOf(shortest.story) << "\"\n"
                  << shortest.failure;
  }
}

// This is the short suite, 8 tests of 25 lives each, so 200 lives in a run. Each parameter makes a
// test of its own, which lets a filter pick one block or a runner spread the blocks over several
// processes. A failure in one block doesn't keep the others from being played.
TEST_P(Lives, EndWell) {
  playLives();
}
// The end of Range is exclusive, so the parameters are 0 to 7 and the seeds 0 to 199 when
// LIFE_SEED is unset. The suffix u matters: it makes the generator yield unsigned, the fixture's
// parameter type. The prefix is left empty, so the tests are named by suite and position alone, as
// in Lives.EndWell/7, which plays seeds 175 to 199.
INSTANTIATE_TEST_SUITE_P(, Lives, testing::Range(0u, 8u));

using LivesLong = Lives;
// GoogleTest takes the suite's name from the word written here, so the alias yields a second suite
// on the same fixture, with its own instantiation and its own name to filter by. Leaving LivesLong
// out of a run leaves the short suite whole. A second class isn't needed, since the two suites
// differ in their parameters and not in what they do.
TEST_P(LivesLong, EndWell) {
  playLives();
}
// These parameters begin where those of the short suite end, so together the two suites cover a
// single run of seeds: parameter 8 starts at 200, right after 199, and parameter 407 ends at
// 10199. That makes 400 tests and 10000 lives. If the bound 8 is moved in one suite, it must move
// in the other, or seeds are played twice or left out. The number in a test's name counts from 0
// and isn't the parameter: LivesLong.EndWell/0 has parameter 8.
INSTANTIATE_TEST_SUITE_P(, LivesLong, testing::Range(8u, 408u));

// Lives that must go on ending well: the plain one, and those that once didn't.
const std::string kStories[] = {
    "install DRAW_1.0, install FILM_1.0, install GRID_1.0, install NOTE_1.0, publish, "
    "install DRAW_2.0, quit, install FILM_1.1, uninstall DRAW_2.0, answer primary, wait 3000",
    "appear DRAW_1.0, wait 3000, uninstall DRAW_1.0, cancel DRAW_1.0, answer primary",
    "install FILM_1.0, remove FILM_1.0, press FILM_1.0, wait 500, cancel FILM_1.0",
    "publish, publish, wait 3000, break close-silent, press DRAW_2.0, wait 3000, cancel DRAW_2.0",
    "publish, appear DRAW_1.0, wait 3000, latency 50, press DRAW_2.0, answer primary, wait 3600, "
    "change-user",
    "publish, publish, appear NOTE_1.0, quit, request-removal NOTE_1.0",
    "publish, publish, quit, install GRID_1.0, request-install NOTE_1.0, answer primary, uninstall "
    "GRID_1.0",
    "publish, publish, quit, request-install FILM_1.0, wait 3000, uninstall FILM_1.1, answer "
    "primary, press FILM_2.0",
    "publish, publish, wait 3000, press DRAW_2.0, appear DRAW_1.0, break update-download-fails, "
    "wait 3000, uninstall DRAW_1.0, answer tertiary, wait 3000",
    "publish, publish, appear DRAW_1.0, wait 3000, break rights-refused, uninstall DRAW_1.0, press "
    "FILM_2.0, prefer removeOldVersions true, prefer removeOldVersions true, close-window, "
    "open-window, press DRAW_1.0",
    "break setup-refuses, wait 3000, press FILM_1.0, break session-refused, wait 3000, press "
    "FILM_1.0",
    "wait 3000, install FILM_1.0, break setup-cannot-remove, uninstall FILM_1.0, answer primary, "
    "wait 3000, break session-refused, press FILM_1.0, wait 1000",
    "publish, appear DRAW_1.0, publish, quit, wait 3000, copies 2, update updateAll, wait 3000",
    "tell freezePanel, trigger version",
    "break statistics-refused",
    "wait 3000, break close-silent, press DRAW_1.0, trigger version, change-user",
    "appear DRAW_1.0, publish, wait 3000, press DRAW_1.0, trigger version, "
    "tell vorq.localapps.panel.refresh.updates, wait 3000, refresh, "
    "update updateAllCurrentVersionClicked",
    "publish, publish, appear DRAW_1.0, quit, wait 3000, press DRAW_1.0, wait 700, cancel DRAW_1.0",
    "publish, publish, appear DRAW_1.0, install PLAY_1.0",
    "offer no-products",
    "publish, wait 3000, press DRAW_2.0, copies 2, break medium-corrupt, wait 3000",
    "world disk-images, wait 3000, break medium-corrupt, press DRAW_1.0, wait 3000",
    "publish, appear DRAW_1.0, wait 3000, offer no-updates",
    "wait 3000, prefer selectedLanguage de_DE, press FILM_1.0, wait 3000, "
    "break preferences-refused, prefer selectedLanguage en_US",
    "publish, publish, publish, publish, publish, appear FILM_2.0, wait 3000, prefer "
    "selectedLanguage de_DE, pick FILM_1.0, rest, press FILM_10.0, prefer selectedLanguage en_US, "
    "answer primary",
    "publish, publish, publish, publish, publish, appear GRID_2.0, appear GRID_1.0, rest, update "
    "updateAll, wait 3000, choose remove, wait 3000",
    "publish, publish, appear FILM_1.0, rest, press FILM_2.0, wait 1000, press PLAY_1.0, prefer "
    "selectedLanguage de_DE, wait 3000, choose remove",
    "publish, publish, publish, wait 3000, break setup-refuses, press GRID_2.0, wait 3000, repair, "
    "press GRID_2.0",
    "publish, appear DRAW_1.0, rest, uninstall DRAW_1.0, answer primary, request-removal DRAW_2.0",
    "install FILM_1.0, publish, publish, install FILM_2.0",
    "publish, publish, install FILM_2.0, publish, publish, publish, install FILM_10.0",
    "install DRAW_1.0, publish, update-everything",
    "publish, publish, publish, publish, publish, wait 3000, pick DRAW_2.0, update-everything",
    "publish, publish, wait 3000, pick FILM_1.0, update-everything",
    "publish, wait 3000, pick DRAW_1.0, press DRAW_2.0",
    "publish, publish, wait 3000, pick DRAW_1.0, press GRID_1.0, wait 500, press DRAW_2.0, wait "
    "3000",
    "publish, publish, publish, publish, wait 3000, pick PLAY_1.0, press PLAY_2.0",
    "publish, publish, publish, publish, wait 3000, pick DRAW_1.0, install PLAY_2.0",
    "publish, publish, publish, publish, publish, wait 3000, pick FILM_2.0, wait 3000, break "
    "setup-fails, press FILM_10.0, choose keep, wait 3000, repair, press FILM_10.0",
    "publish, wait 3000, pick DRAW_1.0, wait 3000, break disk-full, press DRAW_2.0, answer "
    "primary, wait 3000",
    "publish, publish, wait 3000, pick FILM_1.0, wait 3000, break setup-fails, press FILM_2.0, "
    "answer primary, wait 3000",
    "publish, appear FILM_1.0",
    "publish, install FILM_1.1, pick FILM_1.0, answer primary",
    "publish, wait 3000, pick FILM_1.0, wait 3000, uninstall FILM_1.1, answer primary",
    "request-removal FILM_1.0",
    "request-removal NOTE_1.0",
    "wait 3000, press DRAW_1.0, wait 1180, cancel DRAW_1.0",
    "publish, publish, wait 3000, pick FILM_1.0, wait 3000, press FILM_1.1, wait 720, press "
    "GRID_1.0, cancel FILM_1.1",
    "publish, publish, publish, publish, wait 3000, pick FILM_1.2, install PLAY_2.0",
    "publish, publish, publish, publish, wait 3000, request-install FILM_1.1, press PLAY_2.0",
    "publish, wait 3000, pick FILM_1.0, wait 500, request-install FILM_1.1",
    "publish, publish, rest, pick FILM_1.1, pick FILM_1.0, request-install FILM_1.1",
    "publish, publish, publish, publish, appear FILM_1.2, rest, pick FILM_1.0, answer primary, "
    "wait 300, request-install FILM_1.1, wait 3000, pick FILM_1.0",
    "publish, install FILM_1.1, uninstall FILM_1.1, answer primary, wait 600, pick FILM_1.0",
    "publish, install FILM_1.1, uninstall FILM_1.1, answer primary, wait 600, pick FILM_1.0, "
    "uninstall FILM_1.1",
    "publish, publish, rest, press GRID_1.0, pick FILM_1.1, pick FILM_1.0, wait 3000, kill-setup",
    "publish, appear FILM_1.0, wait 3000, update updateAll, rest, pick FILM_1.0, answer primary, "
    "kill-setup, pick DRAW_1.0",
    "publish, appear FILM_1.1, rest, update updateAll, kill-setup, pick FILM_1.0",
    "publish, publish, rest, press PLAY_1.0, break session-refused, wait 3000",
    "publish, publish, publish, publish, wait 3000, press GRID_2.1, pick GRID_1.0, prefer "
    "selectedLanguage de_DE, update-everything",
    "publish, wait 3000, pick DRAW_1.0, wait 3000, break update-download-fails, press DRAW_1.0, "
    "wait 3000, press DRAW_2.0, answer primary",
    "publish, wait 3000, install FILM_1.1, break setup-fails, pick FILM_1.0, answer primary, wait "
    "3000, break session-refused, press FILM_1.0",
    "wait 3000, latency 50, press GRID_1.0, wait 500, copies 2, wait 1000",
    "publish, publish, publish, publish, wait 3000, press GRID_2.1, rest, uninstall GRID_2.1, "
    "request-install GRID_2.0, wait 3000",
    "publish, publish, publish, publish, wait 3000, press GRID_2.1, rest, uninstall GRID_2.1, pick "
    "GRID_2.0, answer primary",
    "publish, appear FILM_1.0, prefer selectedLanguage de_DE, quit, wait 3000, prefer "
    "selectedLanguage en_US",
    "publish, publish, quit, wait 3000, latency 50, press DRAW_2.0, wait 3450, close-window",
    "publish, publish, quit, wait 3000, press DRAW_2.0, wait 1180, close-window",
    "appear DRAW_1.0, wait 3000, close-window, request-removal DRAW_1.0, change-user",
    "install DRAW_1.0, install PLAY_1.0, uninstall DRAW_1.0, uninstall PLAY_1.0, answer primary, "
    "wait 100, answer primary",
    "wait 3000, run Painter, press FILM_1.0, close-window, wait 3000, open-window",
    "wait 3000, break setup-blocked, press FILM_1.0, wait 3000, trigger version, wait 1000",
    "wait 3000, break setup-wants-password, press FILM_1.0, wait 3000, trigger version, wait 1000",
    "wait 3000, break setup-stumbles, press FILM_1.0, wait 3000, break setup-cannot-cancel, press "
    "FILM_1.0, wait 3000",
    "publish, appear DRAW_1.0, wait 3000, break disk-full, update updateAllCurrentVersionClicked, "
    "answer primary, wait 3000, repair, break installer-silent, press GRID_1.0, wait 1000, press "
    "DRAW_2.0, wait 3000",
    "wait 3000, break preferences-refused, latency 200, tell "
    "vorq.localapps.panel.refresh.updates, wait 300, prefer selectedLanguage de_DE, wait 3000",
    "wait 3000, prefer selectedLanguage de_DE, install FILM_1.0, break preferences-silent, tell "
    "vorq.localapps.panel.refresh.updates, wait 3000",
    "request-install NOTE_1.0, wait 3000",
    "publish, appear FILM_1.0, wait 3000, break setup-refuses, update updateAll, press GRID_1.0, "
    "latency 50, wait 3000, press FILM_1.1, latency 3000, wait 3000",
    "publish, request-install DRAW_1.0, rest, update updateAllCurrentVersionClicked, update "
    "updateAllCurrentVersionClicked, trigger version, choose keep, wait 3000",
    "publish, publish, publish, publish, publish, request-install GRID_1.0, update-everything, "
    "pick GRID_1.0, wait 1000, prefer selectedLanguage de_DE, request-install GRID_3.0, prefer "
    "selectedLanguage en_US, update-everything",
    "break session-refused, wait 3000, close-window",
    "wait 3000, close-window, latency 1000, tell vorq.localapps.panel.refresh.updates, wait 500, "
    "open-window, press DRAW_1.0",
    "install DRAW_1.0, uninstall DRAW_1.0, wait 500, reload-window",
    "wait 3000, request-install DRAW_1.0, close-window, request-install NOTE_1.0, open-window, "
    "close-window, open-window, wait 3000",
    "break session-refused, wait 3000, repair, latency 1000, retry, reload-window",
    "install DRAW_1.0, kill-window, request-removal DRAW_1.0, wait 500, open-window, answer "
    "primary",
    "publish, appear DRAW_1.0, wait 3000, refresh, change-user",
    "publish, appear DRAW_1.0, rest, press DRAW_2.0, wait 500, choose remove, wait 300, cancel "
    "DRAW_2.0",
    "publish, publish, publish, publish, publish, install GRID_3.0, publish, refresh, install "
    "GRID_4.0",
    "publish, publish, publish, install GRID_2.0, publish, publish, publish, refresh, install "
    "GRID_3.0",
    "publish, publish, publish, publish, publish, install PLAY_2.0, rest, publish, refresh, wait "
    "3000, press PLAY_3.0, wait 1000, choose keep, wait 3000",
    "publish, publish, publish, publish, publish, publish, request-install DRAW_1.0, "
    "request-install GRID_2.0, update-everything",
    "publish, publish, publish, appear GRID_1.0, rest, press GRID_2.0, wait 500, answer primary",
    "publish, install FILM_1.1, request-to-open FILM_1.0",
    "install DRAW_1.0, patch DRAW_1.0, refresh, wait 1000, request-to-open DRAW_1.0, wait 1000",
    "publish, wait 3000, press DRAW_2.0, cancel DRAW_2.0, request-install DRAW_2.0",
    "publish, publish, publish, publish, wait 3000, pick GRID_1.0, rest, request-in-file GRID_2.0, "
    "wait 500, answer primary",
    "world released-anew, appear DRAW_1.0, publish, wait 3000, update-everything",
    "publish, publish, publish, publish, publish, appear DRAW_2.0, wait 3000, press DRAW_10.0, "
    "uninstall DRAW_2.0, answer primary, cancel DRAW_2.0",
    "publish, publish, appear PLAY_1.0, rest, press PLAY_1.0, wait 200, request-removal PLAY_1.0",
    "publish, publish, publish, publish, appear FILM_1.2, rest, press FILM_2.0, press FILM_1.2, "
    "pick FILM_1.0, run Painter, wait 50",
    "wait 3000, trigger version, press DRAW_1.0",
    "publish, request-to-open FILM_1.1, rest, pick FILM_1.0, request-to-open FILM_1.0, answer "
    "tertiary",
    "install DRAW_1.0, uninstall DRAW_1.0, request-install DRAW_1.0, answer primary, "
    "request-removal DRAW_1.0",
    "publish, appear DRAW_1.0, appear FILM_1.0, wait 3000, update updateAllCurrentVersionClicked, "
    "update updateAllCurrentVersionClicked, wait 500, choose keep, wait 3000",
    "publish, appear DRAW_1.0, rest, uninstall DRAW_1.0, update updateAllCurrentVersionClicked, "
    "answer primary, wait 3000",
    "publish, appear DRAW_1.0, wait 3000, press FILM_1.1, wait 100, press DRAW_1.0, uninstall "
    "DRAW_1.0, wait 3000",
    "publish, wait 3000, latency 50, press DRAW_2.0, wait 3720, uninstall DRAW_2.0",
    "wait 3000, press FILM_1.0, wait 10, press NOTE_1.0, wait 740, answer primary, uninstall "
    "FILM_1.0",
    "world no-dialogs, publish, publish, publish, publish, publish, appear GRID_2.0, wait 3000, "
    "update updateAll",
    "latency 50, wait 3000, request-install DRAW_2.0, request-install DRAW_2.0, wait 720, press "
    "DRAW_1.0",
    "world older-offer-for-ben, publish, wait 3000, latency 50, change-user Ben, move "
    "Applications",
    "world circular-references, publish, publish, publish, publish, appear DRAW_1.0, "
    "update-everything",
    "publish, publish, wait 3000, pick NOTE_1.0, answer primary, rest, update updateAll, uninstall "
    "NOTE_2.0, answer primary",
    "wait 3000, run Painter, press FILM_1.0, press DRAW_1.0, wait 1000, close Painter, answer "
    "primary",
    "wait 3000, break installer-blocked, press DRAW_1.0, press NOTE_1.0, wait 3000",
    "publish, publish, publish, publish, appear DRAW_1.0, wait 3000, break setup-blocked, press "
    "GRID_2.1, press DRAW_2.0, wait 1000, choose keep, cancel GRID_2.1, pick GRID_1.0",
    "break setup-wants-password, request-install FILM_1.0, wait 1170, kill-window, wait 3000",
    "world no-setup-for-grid, publish, publish, publish, appear GRID_2.1, rest, request-to-open "
    "GRID_2.0",
    "publish, appear FILM_1.0, wait 3000, break setup-wants-password, update updateAll, wait 600, "
    "close-window, wait 3000",
    "rest, press DRAW_1.0, close-window, open-window, press FILM_1.0",
    "update-client yes",
    "publish, wait 3000, latency 50, press DRAW_2.0, wait 3410, update-client yes",
    "latency 50, wait 1000, change-user, wait 200, change-user Ben",
    "wait 3000, filter Photo, latency 50, change-user Ben, move Games",
    "wait 3000, tell freezePanel, request-install DRAW_1.0, change-user Ben",
    "latency 200, request-install DRAW_1.0, change-user",
    "wait 3000, tell freezePanel, request-in-file DRAW_1.0, expire-session Ben",
    "wait 3000, tell freezePanel, request-install DRAW_1.0, offer copy, break profile-missing, "
    "expire-session Ben, tell unFreezePanel, wait 30000, repair",
    "wait 3000, break profile-missing, change-user Ben, wait 1000, repair",
    "publish, appear DRAW_1.0, rest, break update-install-silent, press DRAW_1.0, wait 3000, "
    "change-user",
    "world launched-to-install, publish, publish, appear PLAY_1.0, wait 3000, open-client",
    "world launched-to-install, break setup-fails, wait 3000, open-client, wait 3000, cancel "
    "FILM_1.0",
    "world launched-to-install, wait 3000, refresh",
    "world launched-to-install, wait 3000, change-user",
    "world launched-to-install-nothing",
    "world launched-to-install-later-one, wait 3000, publish, retry",
    "world launched-to-install, break session-refused, wait 3000, reload-window",
    "world launched-to-update, wait 3000, press FILM_1.0, wait 500, reload-window",
    "world launched-to-update, wait 3000, press FILM_1.0, wait 3000, uninstall FILM_1.0, wait 500, "
    "open-client, press DRAW_1.0, wait 500",
    "publish, publish, wait 3000, pick NOTE_1.0, answer primary, rest, update "
    "updateAllCurrentVersionClicked, uninstall NOTE_2.0, answer primary",
    "publish, publish, appear DRAW_1.0, appear FILM_1.0, rest, uninstall DRAW_1.0, answer primary, "
    "update updateAllCurrentVersionClicked, choose keep",
    "wait 3000, press FILM_1.0, trigger version, wait 840, press DRAW_1.0",
    "publish, appear DRAW_1.0, wait 3000, press DRAW_1.0, wait 50, uninstall DRAW_1.0",
    "publish, appear DRAW_1.0, wait 3000, press DRAW_1.0, wait 50, uninstall DRAW_1.0, "
    "close-window, open-window",
    "publish, publish, publish, publish, appear FILM_1.0, rest, pick FILM_1.1, uninstall FILM_1.2",
    "world late-german, publish, publish, publish, publish, appear PLAY_2.0, install PLAY_1.0, "
    "request-removal PLAY_2.0",
    "break update-check-fails, wait 3000, prefer removeOldVersions true",
    "wait 3000, break session-refused, press DRAW_1.0",
    "publish, publish, publish, request-install GRID_1.0, rest, request-install GRID_2.0, latency "
    "50, answer secondary, press GRID_2.0",
    "wait 3000, press FILM_1.0, close-window, open-window, press FILM_1.0",
    "publish, publish, publish, publish, publish, appear FILM_1.0, update-everything, uninstall "
    "FILM_10.0, pick FILM_1.0, answer primary, run Painter, wait 50, run Agent, wait 1000, run "
    "Agent, wait 3000",
    "publish, request-in-file FILM_1.0, rest, request-removal FILM_1.1, answer primary, wait 50, "
    "run Painter",
    "run Painter, request-install DRAW_1.0, request-install FILM_1.0, wait 3000, run Agent, answer "
    "primary",
    "publish, publish, appear PLAY_1.0, wait 3000, latency 50, break installer-blocked, press "
    "PLAY_1.0, wait 3000, answer primary",
    "publish, publish, publish, publish, wait 3000, pick FILM_1.0, install FILM_2.0, press "
    "PLAY_2.0",
    "publish, publish, publish, publish, appear FILM_1.1, withdraw FILM_1.1, rest, press PLAY_2.0",
    "publish, publish, appear PLAY_1.0, wait 3000, break helper-corrupt, press PLAY_1.0, press "
    "PLAY_1.0, wait 3000",
    "publish, appear DRAW_1.0, offer no-updates, run Painter",
    "world no-setup-for-film, world updates-for-film, install FILM_1.0, publish, update-everything",
    "world no-setup-for-film, publish, publish, appear FILM_1.2, appear FILM_2.0, wait 3000, pick "
    "FILM_1.0, answer primary, wait 3000, uninstall FILM_1.1, answer primary",
    "publish, publish, publish, publish, appear FILM_1.0, update-everything, pick FILM_1.0, "
    "update-everything, withdraw FILM_1.2, rest, press PLAY_2.0",
    "publish, publish, publish, publish, appear DRAW_2.0, wait 3000, break update-download-fails, "
    "update updateAll, run Agent, press PLAY_2.0, press DRAW_2.0",
    "publish, publish, appear DRAW_2.0, change-user, wait 200, uninstall DRAW_2.0, press DRAW_2.0, "
    "request-to-open DRAW_2.0",
    "wait 3000, request-in-file NOTE_1.0, press DRAW_1.0, answer secondary, press NOTE_1.0",
    "publish, publish, prefer selectedLanguage de_DE, rest, pick FILM_1.0, press FILM_2.0, rest, "
    "appear FILM_2.0, update-everything",
    "publish, publish, rest, pick FILM_1.0, wait 3000, press FILM_2.0, answer primary, tell "
    "vorq.localapps.panel.refresh.deployment, kill-setup",
    "world no-setup-for-film, world no-features-for-ben, change-user Ben",
    "world late-german, publish, publish, publish, publish, appear FILM_1.0, rest, request-to-open "
    "FILM_1.2",
    "publish, publish, publish, install-last PLAY_1.0, publish, publish, install-last DRAW_10.0",
    "publish, appear FILM_1.0, wait 3000, break setup-finds-disk-full, press FILM_1.1, wait 300, "
    "uninstall FILM_1.1, wait 3000, answer primary",
    "publish, appear FILM_1.0, wait 3000, break setup-wants-space, press FILM_1.1, wait 300, "
    "uninstall FILM_1.1, wait 3000, answer primary",
    "wait 3000, break sign-in-page, refresh, wait 1000",
    "wait 0, break sign-in-page, wait 200, sleep, wait 200",
    "wait 3000, break catalogue-copy-fails, refresh, wait 1000",
    "wait 3000, break preferences-cut-off",
    "world media-take-older, publish, appear DRAW_1.0, break installer-blocked, wait 3000, press "
    "DRAW_2.0, choose keep, wait 3000, repair, answer primary",
    "world media-take-older, publish, appear DRAW_1.0, break installer-stays-blocked, wait 3000, "
    "press DRAW_2.0, choose keep, wait 3000, answer primary, wait 3000, press DRAW_2.0",
    "install FILM_1.0, break setup-blocked-removing, uninstall FILM_1.0, answer primary, wait "
    "1000, repair, answer primary, wait 50",
    "world notices, appear PLAY_1.0, wait 3000, press DRAW_1.0, uninstall PLAY_1.0, answer "
    "secondary, request-install FILM_1.0, answer primary",
    "world notices, publish, publish, wait 3000, pick FILM_1.0, run Agent, request-in-file "
    "FILM_2.0, answer primary, wait 1000, run Agent, wait 3000",
    "wait 3000, filter Photo, prefer selectedLanguage de_DE, once LaunchLumoraHelper 200000, press "
    "DRAW_1.0, change-user Ben, wait 60000",
    "wait 3000, filter Photo, prefer selectedLanguage de_DE, once LaunchLumoraHelper 200000, "
    "request-install GRID_1.0, expire-session Ben, wait 60000",
    "install DRAW_1.0, once LaunchLumoraHelper 200000, uninstall DRAW_1.0, expire-session Ben, "
    "wait 60000",
    "wait 3000, once LaunchLumoraHelper 200000, press DRAW_1.0, wait 100, filter Photo, "
    "change-user Ben, wait 60000",
    "wait 3000, break proxy-wants-password, press DRAW_1.0, wait 3000, once LaunchLumoraHelper "
    "200000, press PLAY_1.0, wait 100, answer primary, change-user Ben, wait 60000",
    "wait 3000, once ElevatedTaskRequest 200000, request-install FILM_1.0, request-install "
    "DRAW_1.0, expire-session Ben, wait 60000",
    "install FILM_1.0, once ElevatedTaskRequest 200000, uninstall FILM_1.0, answer primary, "
    "change-user Ben, wait 60000",
    "wait 3000, once LaunchLumoraHelper 20000, press DRAW_1.0, close-window, open-window, wait "
    "30000, once LaunchLumoraHelper 200000, press DRAW_1.0, quit",
    "publish, appear DRAW_1.0, wait 3000, press FILM_1.1, update updateAllCurrentVersionClicked, "
    "change-user",
    "break profile-missing, change-user, expire-session",
    "world busy-machine, lose-session, wait 3000, trigger version, wait 3000, sign-in",
    "install FILM_1.0, throw-away FILM_1.0, rest, install FILM_1.0, restore-folder FILM_1.0, "
    "throw-away FILM_1.0, rest, uninstall FILM_1.0, answer primary, rest, install FILM_1.0",
    "install DRAW_1.0, throw-away DRAW_1.0, request-install DRAW_1.0, wait 300, cancel DRAW_1.0, "
    "install FILM_1.0, throw-away-folder FILM_1.0, request-install FILM_1.0, wait 500, cancel "
    "FILM_1.0",
    "world launched-to-install, wait 100, change-user Ben, wait 5000",
    "world launched-to-install, wait 1000, change-user",
    "world launched-to-install-later-one, wait 3000, change-user Ben, wait 3000, publish, retry",
    "wait 3000, request-install DRAW_1.0, wait 900, expire-session, wait 3000",
    "wait 3000, press DRAW_1.0, wait 500, request-install DRAW_1.0, expire-session, wait 4000",
    "latency 50, break catalogue-behind-proxy, wait 3000, answer primary, expire-session, "
    "expire-session Ben",
    "world launched-to-install, publish, publish, break setup-cannot-remove, wait 3000, update "
    "updateAllCurrentVersionClicked, answer primary, wait 3000",
    "publish, wait 3000, break setup-corrupt, pick FILM_1.0, pick FILM_1.0, trigger version",
    "world launched-to-install, publish, publish, wait 3000, break processes-hidden, update "
    "updateAllCurrentVersionClicked, answer primary",
    "publish, publish, publish, publish, publish, rest, pick FILM_2.0, rest, pick FILM_1.0, press "
    "FILM_10.0, uninstall FILM_2.0, wait 3000, answer primary, wait 3000, choose remove",
    "world launched-to-install-later-one, open-client, wait 3000, publish",
    "wait 3000, run Painter, close-window, request-to-open DRAW_1.0, repair",
    "publish, publish, publish, publish, publish, wait 3000, pick NOTE_2.0, appear NOTE_2.0, "
    "appear NOTE_1.0, update-everything",
    "world media-take-others, publish, publish, publish, publish, appear DRAW_1.0, install "
    "PLAY_2.0",
    "world media-take-others, publish, publish, publish, publish, appear DRAW_1.0, rest, press "
    "PLAY_2.0, wait 2600, break installer-fails, wait 3000",
    "world media-take-others, publish, publish, publish, publish, publish, publish, appear "
    "PLAY_2.0, appear DRAW_1.0, rest, press PLAY_3.0, choose keep, wait 1250, break "
    "installer-fails, wait 3000",
    "world media-take-others, publish, publish, publish, publish, appear DRAW_1.0, rest, break "
    "update-download-fails, press DRAW_1.0, wait 3000, repair, press PLAY_2.0, wait 5000",
    "world old-check-kept, publish, publish, install-last GRID_1.0, tell "
    "vorq.localapps.panel.refresh.updates",
    "world languages-in-one, world languages-heeded, wait 3000, prefer selectedLanguage de_DE, "
    "install DRAW_1.0",
    "latency 50, request-in-file DRAW_1.0, expire-session, request-in-file FILM_1.0, wait 500, "
    "expire-session",
    "world media-take-others, publish, publish, publish, publish, appear DRAW_1.0, rest, press "
    "PLAY_2.0, uninstall DRAW_1.0, wait 5000",
    "world media-take-older, publish, appear DRAW_1.0, rest, break installer-fails, uninstall "
    "DRAW_1.0, answer primary, wait 1000, repair, press DRAW_2.0, choose remove",
    "publish, publish, publish, publish, publish, publish, appear PLAY_2.0, withdraw PLAY_2.0, "
    "install PLAY_3.0",
    "world launched-to-install, once createSession 61000, change-user Ben, wait 3000",
    "once getDataforService 130000, wait 1000, change-user Ben, wait 30000",
    "close-window, wait 1000, break preferences-cut-off",
    "wait 3000, request-install DRAW_2.0, wait 1000, publish",
    "world media-take-others, world extras-stay, publish, publish, publish, publish, publish, "
    "publish, appear DRAW_1.0, rest, uninstall DRAW_1.0, answer primary, rest, press PLAY_3.0",
    "world media-take-older, publish, appear DRAW_1.0, rest, break installer-lacks-rights, press "
    "DRAW_2.0, choose remove, wait 4000, uninstall DRAW_1.0, answer primary",
    "wait 3000, break installer-stays-blocked, press DRAW_1.0, press PLAY_1.0, wait 4000, answer "
    "primary, wait 1000, repair, press DRAW_1.0, answer primary",
    "wait 3000, publish, latency 200, request-install DRAW_2.0, wait 1000, tell freezePanel, wait "
    "3000, tell unFreezePanel, wait 500, cancel DRAW_2.0",
    "wait 3000, tell freezePanel, request-install DRAW_1.0, offer copy, break profile-missing, "
    "expire-session, tell unFreezePanel, wait 3000, repair",
    "publish, publish, appear FILM_1.0, rest, update updateAllCurrentVersionClicked, wait 500, "
    "choose keep, wait 300, cancel FILM_1.1, wait 1000, pick FILM_1.1, rest, pick FILM_1.0",
    "publish, publish, publish, publish, appear FILM_1.1, rest, update updateAll, rest, "
    "throw-away-folder FILM_1.2, rest, pick FILM_1.1",
    "world busy-machine, wait 3000, refresh, prefer removeOldVersions true, prefer "
    "selectedLanguage de_DE, change-user Ben",
    "publish, publish, publish, publish, publish, wait 3000, run FILM, press FILM_10.0, wait 3000, "
    "kill-setup, wait 12060, answer primary",
    "world busy-machine, wait 3000, press DRAW_1.0, browse-in-client Applications, "
    "browse-in-client Applications, change-user",
    "world busy-machine, rest, press GRID_1.0, wait 3000, run Painter, uninstall GRID_1.0",
    "publish, publish, publish, publish, publish, publish, appear PLAY_1.0, rest, press PLAY_3.0, "
    "press DRAW_10.0, press PLAY_1.0, choose remove",
    "install FILM_1.0, prefer selectedLanguage de_DE, break preferences-silent, change-user",
    "publish, publish, appear FILM_1.0, wait 3000, offer no-components, choose-in-client "
    "ChangeAppLanguage de_DE, rest, press FILM_2.0, choose-in-client ChangeAppLanguage en_US",
    "rest, choose-in-client ChangeAppLanguage de_DE, request-to-open FILM_1.0, choose-in-client "
    "ChangeAppLanguage en_US",
    "publish, publish, wait 3000, press GRID_1.0, pick FILM_1.1, pick FILM_1.0, wait 500, "
    "request-to-open FILM_1.0, prefer selectedLanguage de_DE",
    "publish, publish, wait 3000, pick FILM_1.0, wait 3000, press FILM_2.0, answer secondary, "
    "choose-in-client ChangeAppLanguage de_DE, press FILM_2.0, choose-in-client ChangeAppLanguage "
    "en_US",
    "publish, wait 3000, press PLAY_1.0, wait 500, browse-in-client Games, browse-in-client "
    "Applications, press DRAW_2.0",
    "publish, appear FILM_1.0, wait 3000, break setup-stumbles, update updateAll, choose-in-client "
    "ChangeAppLanguage de_DE, request-to-open FILM_1.0, wait 3000, answer primary, "
    "choose-in-client ChangeAppLanguage en_US, wait 3000, answer primary",
    "wait 3000, break progress-late, press FILM_1.0, wait 3000, press FILM_1.0, wait 3000, "
    "uninstall FILM_1.0",
    "wait 3000, break progress-late, press DRAW_1.0, wait 1000, press DRAW_1.0, wait 1000, press "
    "DRAW_1.0, wait 1000, press DRAW_1.0, wait 3000, uninstall DRAW_1.0",
    "world busy-machine, publish, publish, publish, publish, request-install PLAY_1.0, "
    "install-last PLAY_1.0",
    "publish, break close-silent, request-to-open FILM_1.1, wait 3000, pick FILM_1.0, wait 3000, "
    "request-to-open FILM_1.1",
    "publish, publish, appear PLAY_1.0, wait 3000, press GRID_1.0, uninstall PLAY_1.0, press "
    "PLAY_1.0, uninstall PLAY_1.0",
    "publish, appear FILM_1.0, wait 3000, appear FILM_1.1, request-to-open FILM_1.0",
    "publish, appear FILM_1.2, rest, pick FILM_1.1, pick FILM_1.0",
    "world former-platform, wait 3000, appear FILM_1.1, wait 1000, press FILM_1.0",
    "publish, publish, publish, publish, appear FILM_1.0, wait 3000, pick FILM_1.2, wait 3000, "
    "request-to-open FILM_1.1",
    "publish, publish, publish, publish, appear FILM_1.0, appear FILM_1.1, rest, uninstall "
    "FILM_1.2, answer primary",
    "publish, publish, publish, publish, appear FILM_1.0, appear FILM_1.1, rest, press FILM_2.0, "
    "choose remove",
    "publish, publish, appear FILM_1.0, appear FILM_1.2, rest, press FILM_2.0",
    "world hasty-setup, wait 3000, press FILM_1.0, wait 700, cancel FILM_1.0",
    "world hasty-setup, publish, appear FILM_1.0, rest, press FILM_1.1, wait 700, cancel FILM_1.1, "
    "rest, uninstall FILM_1.1, answer primary",
    "publish, install FILM_1.1, request-install FILM_1.0, answer primary",
    "world launched-to-install, publish, appear FILM_1.1, wait 3000, answer primary, wait 5000",
    "world launched-to-install, wait 3000, browse-in-client Games",
    "publish, appear DRAW_1.0, wait 3000, break installer-blocked-once, press DRAW_1.0, press "
    "NOTE_1.0, wait 3000, answer primary, wait 1000, answer primary",
    "install DRAW_1.0, break installer-blocked-once, uninstall DRAW_1.0, answer primary, press "
    "NOTE_1.0, wait 3000, answer primary, wait 1000, answer primary, wait 3000, press DRAW_1.0",
    "wait 3000, break setup-blocked, press FILM_1.0, press NOTE_1.0, wait 3000, answer primary, "
    "wait 1000, answer primary, wait 3000, uninstall FILM_1.0",
    "publish, publish, appear FILM_1.0, rest, tell freezePanel, request-install FILM_1.0, press "
    "FILM_2.0, choose remove, wait 3000",
    "publish, publish, publish, publish, publish, publish, appear GRID_3.0, appear GRID_2.1, rest, "
    "press GRID_4.0, wait 1170, request-removal GRID_3.0",
    "world busy-machine, publish, publish, wait 3000, pick NOTE_1.0, answer primary, press "
    "NOTE_2.0, wait 3040, uninstall NOTE_2.0",
    "publish, publish, appear FILM_1.1, rest, press FILM_2.0, press DRAW_2.0, press FILM_1.1, "
    "choose remove",
    "wait 3000, break update-check-fails, refresh, wait 3000, press DRAW_1.0, wait 3000",
    "world old-preferences, lose-session, break preferences-silent, sign-in, press DRAW_1.0",
    "publish, publish, publish, publish, publish, appear NOTE_1.0, wait 3000, press NOTE_3.0, "
    "press PLAY_2.0, browse-in-client Applications, change-user Ben",
    "install DRAW_1.0, install FILM_1.0, break disk-full, press PLAY_1.0, prefer selectedLanguage "
    "de_DE, wait 3000, once createSession 500, press NOTE_1.0",
    "publish, publish, publish, publish, appear DRAW_1.0, wait 3000, update "
    "updateAllCurrentVersionClicked, press PLAY_2.0, answer primary",
    "wait 3000, break preferences-cut-off, change-user Ben, install-last DRAW_1.0, change-user Ann",
    "wait 3000, break preferences-cut-off, quit, change-user Ben, rest, change-user Ann",
    "publish, publish, publish, publish, publish, request-to-open NOTE_3.0, change-user Ben, "
    "request-to-open NOTE_3.0, change-user Ann",
    "publish, publish, publish, publish, appear DRAW_1.0, wait 3000, run Painter, press DRAW_2.0, "
    "answer primary, answer secondary, run Agent, press PLAY_2.0",
    "world busy-machine, publish, publish, publish, publish, publish, publish, appear PLAY_1.0, "
    "request-removal PLAY_1.0, wait 3000, kill-window, open-window, wait 3000, press PLAY_3.0, "
    "kill-window",
    "publish, publish, publish, publish, rest, press GRID_2.1, rest, press DRAW_2.0, pick "
    "GRID_2.0, pick GRID_1.0",
    "publish, appear DRAW_2.0, wait 3000, uninstall DRAW_2.0, request-to-open DRAW_1.0, "
    "uninstall DRAW_2.0, cancel DRAW_2.0, appear DRAW_2.0",
    "publish, publish, publish, publish, publish, publish, wait 3000, pick GRID_2.0, rest, "
    "update updateAllCurrentVersionClicked, wait 3000, request-to-open GRID_3.0",
    "publish, publish, wait 3000, pick FILM_1.0, wait 3000, update "
    "updateAllCurrentVersionClicked, press FILM_2.0, answer primary, choose keep",
    "world busy-machine, latency 50, break catalogue-behind-proxy, wait 3000, answer primary, "
    "filter Photo, wait 0",
    "world locked-box-for-all, publish, appear DRAW_1.0, rest, update "
    "updateAllCurrentVersionClicked, choose keep",
    "publish, publish, publish, publish, publish, wait 3000, press NOTE_3.0, wait 3000, "
    "request-to-open DRAW_1.0, request-to-open NOTE_3.0, uninstall NOTE_3.0, wait 3000",
    "world old-preferences, wait 3000, request-to-open FILM_1.0, prefer selectedLanguage en_US, "
    "wait 3000, prefer selectedLanguage de_DE",
    "request-install NOTE_1.0, wait 3000, press DRAW_1.0, press NOTE_1.0, answer secondary, "
    "reload-window, answer primary",
    "world no-setup-for-film, publish, publish, request-in-file FILM_1.0, wait 1000, appear "
    "FILM_1.0, update-everything",
    "world no-setup-for-film, request-in-file FILM_1.0, wait 1000, appear FILM_1.0, rest, "
    "uninstall FILM_1.0, answer primary, wait 3000",
    "publish, publish, wait 3000, latency 50, pick FILM_1.1, wait 3000, pick FILM_1.0, "
    "request-removal FILM_1.0, answer primary, uninstall FILM_1.1",
    "world media-take-older, install DRAW_1.0, patch DRAW_1.0, publish, rest, press DRAW_2.0, pick "
    "DRAW_1.0, wait 1000, answer primary, wait 3000",
    "world no-dialog-for-all, publish, appear DRAW_1.0, wait 3000, run Painter, press PLAY_1.0, "
    "update updateAllCurrentVersionClicked, close Painter, appear DRAW_2.0, trigger version, "
    "answer secondary",
    "world no-dialog-for-all, publish, publish, appear PLAY_1.0, appear NOTE_1.0, wait 3000, run "
    "Painter, press PLAY_1.0, update updateAllCurrentVersionClicked, close Painter, appear "
    "NOTE_2.0, trigger version, answer secondary",
    "world older-offer-for-ben, publish, install-last NOTE_1.0, expire-session Ben, uninstall "
    "FILM_1.0, answer primary, wait 3000",
    "publish, publish, appear FILM_1.0, wait 3000, update updateAllCurrentVersionClicked, choose "
    "keep, wait 3000, appear FILM_2.0, tell vorq.localapps.panel.refresh.deployment, update "
    "updateAll",
    "publish, publish, appear FILM_1.0, appear DRAW_1.0, rest, uninstall FILM_1.1, update "
    "updateAllCurrentVersionClicked, answer primary, wait 650, answer primary",
    "world media-take-others, world languages-heeded, install DRAW_1.0, publish, publish, publish, "
    "publish, publish, publish, prefer selectedLanguage de_DE, rest, press PLAY_3.0, pick "
    "DRAW_1.0, wait 3000, uninstall DRAW_1.0",
    "wait 3000, latency 50, change-user, choose-in-client appsShowOSNotifications false",
    "world busy-machine, request-to-open DRAW_1.0, sleep, lose-session Ben, sign-in, lose-session",
    "world no-dialogs, world late-german, publish, publish, publish, publish, publish, appear "
    "NOTE_1.0, install NOTE_2.0",
    "world media-take-others, publish, publish, publish, publish, rest, pick DRAW_1.0, wait 100, "
    "press PLAY_2.0, wait 9000",
    "publish, publish, appear DRAW_2.0, rest, install NOTE_2.0, request-removal DRAW_1.0, "
    "request-removal NOTE_1.0, rest",
    "expire-session Ben, wait 3000, tell freezePanel, request-install FILM_1.0, wait 500, once "
    "LaunchLumoraHelper 400000, press DRAW_1.0, wait 100, expire-session Ann, wait 200000, tell "
    "unFreezePanel, wait 3000",
    "world busy-machine, world new-among-previous, publish, publish, publish, publish, publish, "
    "wait 3000, pick GRID_2.0, rest, choose-in-client ChangeAppLanguage de_DE, press GRID_3.0",
    "publish, publish, publish, publish, publish, publish, appear GRID_3.0, wait 3000, update "
    "updateAllCurrentVersionClicked, press GRID_4.0, choose remove",
    "wait 3000, press NOTE_1.0, answer primary, request-to-open GRID_1.0, request-to-open "
    "NOTE_1.0, expire-session, wait 3000, choose-in-client ChangeAppLanguage de_DE, "
    "request-to-open NOTE_1.0",
    "world circular-references, world launched-to-install, publish, publish, publish, publish, "
    "wait 1000, choose-in-client ChangeAppLanguage de_DE, press DRAW_2.0",
    "world busy-machine, world notices, world former-platform, publish, publish, publish, publish, "
    "publish, publish, wait 3000, press DRAW_10.0, pick GRID_2.0, answer secondary, press "
    "DRAW_10.0, close-window, open-window",
    "publish, appear DRAW_1.0, wait 3000, break helper-lost, press DRAW_2.0, choose remove, wait "
    "5000",
    "world disk-images, wait 3000, break installer-fails, press DRAW_1.0, wait 3000",
    "publish, publish, rest, break update-download-fails, press PLAY_1.0, wait 5000",
    "publish, publish, rest, break update-download-silent, press PLAY_1.0, wait 5000",
    "appear FILM_1.1, rest, install PLAY_1.0",
    "appear FILM_1.1, rest, request-to-open FILM_1.0, wait 3000",
    "appear FILM_1.1, rest, throw-away FILM_1.1, uninstall FILM_1.0, answer primary, wait 3000",
    "publish, appear FILM_1.0, rest, throw-away FILM_1.0, uninstall FILM_1.1, answer primary, wait "
    "3000",
    "publish, appear FILM_1.0, rest, appear FILM_1.2, press FILM_1.1, wait 3000",
    "appear FILM_1.1, rest, request-removal FILM_1.1, answer primary, wait 3000",
    "publish, publish, publish, publish, publish, publish, wait 3000, pick GRID_3.0, wait 3000, "
    "update updateAllCurrentVersionClicked, update updateAll, choose remove",
    "publish, publish, publish, publish, appear FILM_1.2, withdraw FILM_1.2, wait 3000, press "
    "PLAY_2.0, wait 3000",
    "world catalogue-copied, publish, appear FILM_1.1, quit, wait 3000, request-to-open FILM_1.0, "
    "wait 3000",
    "world older-offer-for-ben, publish, install FILM_1.1, change-user Ben, wait 3000, "
    "request-to-open FILM_1.0, wait 3000",
    "publish, appear FILM_1.0, rest, throw-away-folder FILM_1.0, uninstall FILM_1.1, answer "
    "primary, wait 2000",
    "publish, appear FILM_1.1, withdraw FILM_1.1, wait 3000, pick FILM_1.0, answer primary, wait "
    "3000",
    "publish, publish, publish, publish, appear FILM_1.1, withdraw FILM_1.1, wait 3000, "
    "choose-in-client ChangeAppLanguage de_DE, wait 500, press FILM_1.2, wait 3000",
    "publish, publish, publish, publish, wait 3000, appear FILM_1.1, withdraw FILM_1.1, refresh, "
    "wait 3000, choose-in-client ChangeAppLanguage de_DE, wait 3000, press FILM_2.0, choose keep, "
    "wait 3000, refresh, wait 3000, press FILM_1.2, wait 3000",
    "install FILM_1.0, publish, withdraw FILM_1.0, refresh, wait 3000, run FILM, uninstall "
    "FILM_1.1, answer primary, wait 500, close FILM, answer primary, wait 3000",
    "install FILM_1.0, publish, withdraw FILM_1.0, refresh, wait 3000, request-removal FILM_1.0, "
    "answer primary, wait 3000",
    "install FILM_1.0, publish, withdraw FILM_1.0, refresh, wait 3000, press FILM_1.1, wait 50, "
    "request-removal FILM_1.0, wait 3000, answer primary, wait 3000",
    "publish, publish, wait 3000, press NOTE_2.0, wait 3000, request-install NOTE_1.0, wait 3000, "
    "answer primary, wait 3000, publish, publish, publish, refresh, wait 3000, break "
    "installer-fails, uninstall NOTE_1.0, wait 3000, repair, uninstall NOTE_3.0, wait 3000, press "
    "NOTE_3.0, choose remove, wait 3000, wait 3000",
    "publish, appear DRAW_1.0, wait 3000, break installer-fails, uninstall DRAW_1.0, answer "
    "primary, wait 3000, repair, update updateAllCurrentVersionClicked, answer primary, wait 3000",
    "install DRAW_1.0, publish, quit, wait 4000, press DRAW_2.0, choose remove, wait 1280, break "
    "installer-fails, wait 4000",
    "world catalogue-copied, publish, break catalogue-copy-fails, trigger version, wait 3000, "
    "press DRAW_2.0, break sign-in-page",
    "wait 3000, press DRAW_1.0, wait 1100, break close-silent, press GRID_1.0, expire-session",
};

// Both the kept stories and the one from the environment are checked here, so a story that fails
// in the list fails in the same way when it is played alone. It asks for more than a good end: the
// story must also have been played as written. The function returns void because ASSERT_EQ, which
// it uses, leaves with a plain return. That return ends this function and not the test that called
// it, so a caller with further steps would have to look for the failure itself.
void expectToEndWell(const std::string& story) {
  // The text becomes steps first, and the steps are then played with live and not with liveOnce.
  // The difference is the extra start of the client at the end, after which the list must be the
  // same, so a story also fails when its list was right at rest but doesn't survive a new start.
  // The result brings back its own story, which the second check below sets against the text.
  const test::Life life = test::live(test::storyOf(story));
  // Comparing with an empty string, rather than asking whether the text is empty, makes GoogleTest
  // print the failure itself. This check is fatal on purpose of order: what went wrong in the life
  // is the thing to read first, and the comparison of steps is made for a life that ended well.
  ASSERT_EQ(life.failure, "");
  // Life::story holds the steps that were played, so a step that had nothing to act on shows up as
  // a gap. Were "press DRAW_1.0, wait 500" to come back as "wait 500", the life could end well
  // without having tried the press, and the story would no longer guard what it was kept for. The
  // comparison is of exact text, so a story must be spelled the way textOf writes it, with a comma
  // and one space between steps. After a change to the steps or products, a failure here means
  // that the story needs another look even though nothing broke.
  EXPECT_EQ(test::textOf(life.story), story) << "A step found nothing to do.";
}

using Stories = testing::TestWithParam<std::string>;
// The parameter is the story's text itself, so no fixture class is needed and the alias merely
// gives the suite its name. Each story is a test of its own, and one that fails doesn't keep the
// rest from being played. The text is parsed when its test runs, so a misspelled step touches that
// one test and not the listing of the suite.
TEST_P(Stories, EndWell) {
  expectToEndWell(GetParam());
}
// Each string of the array becomes one test, numbered by its place from 0: Stories.EndWell/0 is
// the plain life and /1 the one that begins with "appear DRAW_1.0". A story put in the middle
// renumbers those after it, while one added at the end leaves the names alone. Long stories are
// split into neighbouring literals, which the compiler joins without adding anything, so the space
// at a break has to stand inside one of them. A comma missing between two stories would join them
// into one test.
INSTANTIATE_TEST_SUITE_P(, Stories, testing::ValuesIn(kStories));

// Plays the story that the variable tells. LIFE_LOG names a file for what is said meanwhile.
TEST(Life, Plays) {
  // The variable holds the story in the same form as the array above and the LIFE line of a
  // failing random life. This makes it possible to play a shortened life, or a variation of one,
  // without building anew. It is independent of LIFE_SEED, which this test doesn't read.
  const char* story = std::getenv("LIFE");
  // Without the variable there is nothing to play, and the test counts as skipped, not as passed
  // or failed, so an ordinary run stays good. The message is an example of what to set. GTEST_SKIP
  // returns from the test, and the line below relies on that, because it makes a std::string from
  // the pointer. A variable that is set but empty isn't null, so it isn't skipped and goes on as
  // an empty text.
  if (story == nullptr) GTEST_SKIP() << "LIFE=\"press DRAW_1.0, wait 500\"";
  // A story given by hand is held to the same rules as a kept one, the comparison of its steps
  // included. When trying out variations, a step that finds nothing to do therefore fails the test
  // even if the life ended well. The two cases can be told apart by the message, as that one ends
  // with the words about a step and the other shows the failure's text.
  expectToEndWell(story);
}

}  // namespace
