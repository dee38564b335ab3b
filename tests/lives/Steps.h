#pragma once

#include <functional>
#include <string>
#include <vector>

#include "tests/lives/Client.h"
#include "tests/lives/Laws.h"
#include "tests/lives/World.h"

namespace test {

// A life of the panel as a text for each step, such as "press DRAW_1.0" or "wait 500".
using Story = std::vector<std::string>;

// Returns the steps in one text, with commas between them.
std::string textOf(const Story& story);
// Returns the steps of such a text as `textOf` returns.
Story storyOf(const std::string& text);

// The client quits. The next step finds it started again.
inline constexpr char kQuit[] = "quit";
// The client's process is killed, and tells nobody. The next step finds it started again.
inline constexpr char kKillClient[] = "kill-client";
// Whether the client ends with this step.
bool endsClient(const std::string& step);
// The story waits until all is at rest.
inline constexpr char kRest[] = "rest";
// The machine sleeps for more than a day.
inline constexpr char kSleep[] = "sleep";
inline constexpr char kOpenWindow[] = "open-window";
// The whole client is opened, after it was launched for one task.
inline constexpr char kOpenClient[] = "open-client";
// A story may begin with steps that say how its world differs from the plain one.
inline constexpr char kWorld[] = "world";
// The user signs out, and the one whom the step names signs in. Without a name, the same user does.
inline constexpr char kChangeUser[] = "change-user";
// The user's sign-in expires, and the one whom the step names signs in. Without a name, the same
// user does.
inline constexpr char kExpireSession[] = "expire-session";
// The user signs out. The one whom the step names signs in only with a later step.
inline constexpr char kSignOut[] = "sign-out";
// The user's sign-in expires. The one whom the step names signs in only with a later step.
inline constexpr char kLoseSession[] = "lose-session";
inline constexpr char kSignIn[] = "sign-in";
// The maker brings out his next edition.
inline constexpr char kPublish[] = "publish";
// The maker changes something else about what is on offer.
inline constexpr char kOffer[] = "offer";
inline constexpr char kWithdraw[] = "withdraw";

// The client and the world in which a story plays, and what its steps have left behind.
struct Scene {
  Client& client;
  World world;
  host::Desktop& desktop = client.desktop;
  Laws laws{client, world};
  bool isListOld = false;  // things have changed of which nobody tells the panel
  bool isCopyOld = false;  // the client's copy of the catalogue is old, and the panel can't know
  bool isPeerBroken = false;
  bool isStoreSilent = false;  // the preference store doesn't tell what the user has chosen
  bool isStoreBehind = false;  // the store may lack the user's choices, until he makes another
  bool quitsSlowly = false;    // the panel may wait long for a companion
  bool keepsTurn = false;      // what has failed may still hold back the others
  bool isSetupSilent = false;  // "Setup" has work, and never tells how far it is
  std::string nextUser = {};   // who signs in next; empty for the one who was last
  std::string failure = {};    // why a step has failed that had to succeed
  bool hasOnlyRested = false;  // the last step has found nothing to do when all was at rest
};

// Does what the step says. False when that can't be done now.
bool play(Scene& scene, const std::string& step);
// Returns steps of the same kind that count as simpler: those whose object comes first in its
// table.
std::vector<std::string> simplerSteps(const std::string& step);

// Does the work, for which the client has to wait. Returns how long that took when it was too long,
// though nothing held it up. Otherwise an empty text.
std::string timed(const Scene& scene, const char* what, const std::function<void()>& work);

// Has the client start for one task, if the world says so.
void launch(Scene& scene);

// Changes the world if the step says how it differs from the plain one. Otherwise false.
bool changeWorld(World& world, const std::string& step);
// Returns the world as the steps have left it.
World worldAfter(const Story& steps);

}  // namespace test
