#include "tests/lives/Life.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <functional>

#include "host/setup/Product.h"
#include "tests/lives/Cast.h"
#include "tests/lives/ListText.h"
#include "tests/lives/OtherPrograms.h"
#include "tests/lives/OwnProcess.h"
#include "tests/lives/Rest.h"
#include "tests/lives/Troubles.h"
#include "tests/support/Machine.h"
#include "yelmutils/StringUtils.h"

namespace test {
namespace {

constexpr std::int64_t kDay = 24 * 60 * 60 * 1000;
constexpr std::int64_t kBirth = 17'000 * kDay;

// Returns the steps of one run of the client, one at each call. An empty step ends the story.
using Author = std::function<std::string()>;

// A new day begins with each new start of the client, and may begin while it runs.
bool endsDay(const std::string& step) {
  return endsClient(step) || step == kSleep;
}

// One run of the client, in a process that ends with it.
class Run {
 public:
  // `before` has the steps of all earlier runs.
  Run(const Machine& machine, const Story& before)
      : machine(machine),
        client(*new Client(kBirth + kDay * std::ranges::count_if(before, endsDay))),
        scene{client, worldAfter(before)},
        isFirst(before.empty()),
        record(machine / "Story", std::ios::app) {
    // "Setup" may still have a fault from the last run, and the preferences may be damaged.
    scene.isPeerBroken = true;
    for (auto& [name, user] : scene.world.users) user.isStoreDamaged = !isFirst;
    repairAll(scene);
    ejectDiskImages();
    if (const char* path = std::getenv("LIFE_LOG")) {
      auto* log = new std::ofstream(path, std::ios::app);
      desktop.trace = [log](const std::string& line) {
        *log << platform::now() % kDay << " " << line << std::endl;
      };
    }
  }

  // "Setup" leaves nothing behind when it has time to end.
  ~Run() {
    client.endSetups();
    platform::sleepMs(1);
  }
  Run(const Run&) = delete;
  Run& operator=(const Run&) = delete;

  // Plays the steps until the client is to quit, or the story ends. Returns what went wrong, or an
  // empty text.
  std::string play(const Author& author) {
    std::string step = makeWorld(author);
    if (const std::string problem = start(); !problem.empty()) return problem;
    for (; !step.empty(); step = author()) {
      if (desktop.trace) desktop.trace(listText(desktop.state.products) + "--- " + step);
      if (endsClient(step)) {
        record << step << std::endl;
        keepCopy();
        return step == kQuit ? quit() : "";
      }
      machine.write("Next", step);
      if (!test::play(scene, step)) continue;
      record << (std::exchange(scene.hasOnlyRested, false) ? kRest : step) << std::endl;
      if (!scene.failure.empty()) return scene.failure;
      platform::sleepMs(kBetweenStepsMs);
      if (const std::string wrong = scene.laws.look(); !wrong.empty()) return wrong;
    }
    return rest();
  }

 private:
  // Makes the world as the story's first steps want it. Returns the step after them.
  std::string makeWorld(const Author& author) {
    std::string step = author();
    for (; changeWorld(scene.world, step); step = author()) record << step << std::endl;
    for (const Version& tool : scene.world.tools) {
      if (isFirst) installByOthers(desktop, tool);
    }
    for (const auto& [name, user] : scene.world.users) storePreferences(name, user);
    takeCopy();
    scene.world.showTo(desktop);
    if (scene.world.isBusy) interruptThreads();
    if (scene.world.isSetupHasty) announceInstalls();
    return step;
  }

  // Has the next client find the copy of the catalogue as this one leaves it.
  void keepCopy() {
    scene.world.signIn(scene.nextUser);
    machine.write("Copy", scene.world.copy);
  }

  // The client's copy of the catalogue may be old when it starts.
  void takeCopy() {
    World& world = scene.world;
    if (isFirst) {
      world.renewCopy();
    } else {
      world.copy = contentOf(machine / "Copy");
    }
    scene.isListOld = scene.isCopyOld = world.isCopyOld();
  }

  // A client that was killed has left its disk images mounted.
  void ejectDiskImages() {
    std::vector<std::string> folders;
    for (const auto& [folder, image] : desktop.state.diskImages.all()) folders.push_back(folder);
    if (!desktop.state.diskImages.remove(folders)) scene.failure = "can't eject a disk image";
  }

  // Lets other threads run when the plug-in sends a message, and between two messages that the
  // worker handles. But a change of the list reaches the window at the same time as the other
  // components, since the laws compare the two.
  void interruptThreads() {
    desktop.trace = [write = desktop.trace](const std::string& line) {
      if (write) write(line);
      const bool isMessage = line.starts_with("to ") && !line.ends_with(": UpdateUI");
      if (isMessage || line.find("HostMessageHandler") != std::string::npos) platform::sleepMs(1);
    };
  }

  // Has "Setup" record each product when it is told to install it. The record stays when that fails
  // or is cancelled.
  void announceInstalls() {
    desktop.listener = [hear = desktop.listener](const host::Message& message) {
      if (message.name == "zvpimInstallProduct") host::setup::announce(message.data);
      hear(message);
    };
  }

  // Stores the preferences that an older panel has left. What this panel has stored stays.
  void storePreferences(const std::string& name, const User& user) {
    host::TextStore& store = desktop.state.accountOf(name).preferences;
    if (user.oldPreferences.empty() || !store.get(kPreferences).empty()) return;
    if (!store.set(kPreferences, user.oldPreferences)) scene.failure = "can't store preferences";
  }

  std::string start() {
    if (!isFirst) scene.world.launchMode.clear();
    launch(scene);
    const std::string problem = desktop.start();
    desktop.openView();
    desktop.signIn(scene.world.user);
    return problem;
  }

  // Waits until all is at rest, and writes the list into a file.
  std::string rest() {
    const std::string problem = comeToRest(scene);
    if (!problem.empty()) return problem;
    machine.write("List", listText(desktop.state.products));
    keepCopy();
    return quit();
  }

  std::string quit() {
    return timed(scene, "quitting", [this] { desktop.quit(); });
  }

  const Machine& machine;
  Client& client;
  host::Desktop& desktop = client.desktop;
  Scene scene;
  const bool isFirst;
  std::ofstream record;
};

// Starts the client again, which must show the same list.
std::string compareWithNewStart(const Machine& machine, const Story& before) {
  const std::string was = contentOf(machine / "List");
  const std::string failure =
      inOwnProcess([&] { return Run(machine, before).play([] { return ""; }); });
  if (!failure.empty()) return "after a new start: " + failure;
  return compareLists(was, "after a new start", contentOf(machine / "List"));
}

// Plays a life. `findAuthor` returns the author of each run.
Life live(const std::function<Author(int run)>& findAuthor, bool isStartedAnew = true) {
  ::setenv("TMPDIR", "/dev/shm", 0);  // in memory, where nothing waits for a disk
  const Machine machine;
  Life life;
  for (int run = 0; run <= std::ranges::count_if(life.story, endsClient); ++run) {
    life.failure = inOwnProcess([&] { return Run(machine, life.story).play(findAuthor(run)); });
    life.story.clear();
    StringUtils::SplitStrings(life.story, contentOf(machine / "Story"), "\n");
    std::erase(life.story, "");
    // The last step isn't recorded when the client dies in it.
    if (life.failure.starts_with("died")) life.story.push_back(contentOf(machine / "Next"));
    if (!life.failure.empty()) return life;
  }
  if (isStartedAnew) life.failure = compareWithNewStart(machine, life.story);
  return life;
}

std::function<Author(int run)> authorOf(const Story& story) {
  return [&story](int run) -> Author {
    auto next = story.begin();
    for (; run > 0; --run) next = std::find_if(next, story.end(), endsClient) + 1;
    return [&story, next]() mutable { return next == story.end() ? "" : *next++; };
  };
}

Author randomAuthor(unsigned seed, int run) {
  constexpr int kDraws = 100;  // a third of the drawn steps can be done
  Cast cast(seed, run);
  const auto isRare = [&] { return cast.below(10) == 0; };

  Story past;  // the steps that come first
  if (run == 0) {
    if (isRare()) past.push_back(kWorld + (" " + std::string(kBusyMachine)));
    const std::vector<std::string> dimensions = World::dimensions();
    for (std::size_t count = cast.below(4); count > 0; --count) {
      past.push_back(kWorld + (" " + dimensions[cast.below(dimensions.size())]));
    }
    // In some lives the catalogue lacks what is installed: the client's copy is old, another user
    // was offered more, or the maker has withdrawn it.
    const bool isCopyOld = seed % 10 == 0, isOfferOlder = seed % 10 == 1,
               isWithdrawn = seed % 10 == 2;
    if (isCopyOld) past.push_back("world catalogue-copied");
    if (isOfferOlder) past.push_back("world older-offer-for-ben");
    past.resize(past.size() + cast.below(World::kEditions), kPublish);
    for (unsigned count = cast.below(3); count > 0; --count) {
      const std::string row = cast.anyRow();
      past.push_back("appear " + row);
      if (isWithdrawn) past.push_back(kWithdraw + (" " + row));
    }
    if (isOfferOlder) past.push_back(kChangeUser + std::string(" Ben"));
  }
  if (isRare()) past.push_back(kLoseSession);  // the client still had it from the time before
  past.push_back("wait 1000");
  if (run == 0 && cast.below(2) == 0) past.push_back(kOpenClient);
  if (cast.below(2) == 0) past.push_back("latency 50");
  // A fault that begins later seldom meets the request that it is about.
  const std::vector<std::string> early = troubles();
  if (cast.below(2) == 0) {
    past.push_back("break " + early[cast.below(early.size())]);
    past.push_back(cast.below(2) == 0 ? "press " + cast.anyRow() : "update updateAll");
  }
  Story end;  // some find the panel ready for more
  if (cast.below(2) == 0) end = {"remove " + cast.anyRow(), "install " + cast.anyRow()};
  return [=, next = std::size_t{0}, draws = kDraws >> run, last = std::size_t{0}]() mutable {
    if (next < past.size()) return past[next++];
    if (draws-- > 0) return cast.nextStep();
    return last < end.size() ? end[last++] : "";
  };
}

}  // namespace

Life randomLife(unsigned seed) {
  return live([&](int run) { return randomAuthor(seed, run); });
}

Life live(const Story& story) {
  return live(authorOf(story));
}

Life liveOnce(const Story& story) {
  return live(authorOf(story), false);
}

}  // namespace test
