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

// With commas between the steps.
std::string textOf(const Story& story);
Story storyOf(const std::string& text);

// Ends the client. The next step finds it started anew.
inline constexpr char kQuit[] = "quit";
// The same, but its process is killed and tells nobody.
inline constexpr char kKillClient[] = "kill-client";
bool endsClient(const std::string& step);
// All comes to rest.
inline constexpr char kRest[] = "rest";
inline constexpr char kOpenWindow[] = "open-window";
// It was launched for one task.
inline constexpr char kOpenClient[] = "open-client";
// A story may begin with what is otherwise in its world.
inline constexpr char kWorld[] = "world";
// The user signs out, or his session expires. Then comes the one whom the step names, or he again.
inline constexpr char kChangeUser[] = "change-user";
inline constexpr char kExpireSession[] = "expire-session";
// The same, but whoever comes signs in only with a later step.
inline constexpr char kSignOut[] = "sign-out";
inline constexpr char kLoseSession[] = "lose-session";
inline constexpr char kSignIn[] = "sign-in";
// The maker's next edition, and other changes of what is on offer.
inline constexpr char kPublish[] = "publish";
inline constexpr char kOffer[] = "offer";
inline constexpr char kWithdraw[] = "withdraw";

// Where a story plays.
struct Scene {
  Client& client;
  World world;
  host::Desktop& desktop = client.desktop;
  Laws laws{client, world};
  bool isListOld = false;  // things have changed of which nobody tells the panel
  bool isPeerBroken = false;
  bool isStoreSilent = false;  // it doesn't tell what its user prefers
  bool isStoreBehind = false;  // it may lack what he has chosen, until the next choice
  bool quitsSlowly = false;    // the panel waits for a peer, as long as it may
  bool keepsTurn = false;      // what has failed may still hold back the others
  bool isSetupSilent = false;  // it works, and never tells how far it is
  std::string nextUser = {};   // while nobody is signed in; empty for the one who was last
  std::string failure = {};    // of a step that had to succeed
  bool hasOnlyRested = false;  // the last step found nothing else to do
};

// Somebody or something does what the step says. False when that can't be done now.
bool play(Scene& scene, const std::string& step);
// The same with an object that comes first among those of its kind.
std::vector<std::string> simplerSteps(const std::string& step);

// Does what the client has to wait for. Empty, or how long it waits though nothing holds it up.
std::string timed(const Scene& scene, const char* what, const std::function<void()>& work);

// Has the client start for one task, if the world says so.
void launch(Scene& scene);

// False when the step says nothing of what the world is like from the start.
bool changeWorld(World& world, const std::string& step);
World worldAfter(const Story& steps);

}  // namespace test
