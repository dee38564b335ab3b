#include "tests/lives/Life.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <functional>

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

// Writes the steps of one run, one at a time. The empty one ends the story.
using Author = std::function<std::string()>;

// One run of the client, in a process that ends with it.
class Run {
 public:
  // The story has the steps of the runs before.
  Run(const Machine& machine, const Story& before)
      : machine(machine),
        client(*new Client(kBirth + kDay * std::ranges::count_if(before, endsClient))),
        scene{client, worldAfter(before)},
        isFirst(before.empty()),
        record(machine / "Story", std::ios::app) {
    // "Setup" may be, since the run before, and the preferences.
    scene.isPeerBroken = true;
    for (auto& [name, user] : scene.world.users) user.isStoreDamaged = !isFirst;
    repairAll(scene);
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

  // Until the client is to quit, or the story ends. Empty, or what went wrong.
  std::string play(const Author& author) {
    std::string step = makeWorld(author);
    if (const std::string problem = start(); !problem.empty()) return problem;
    for (; !step.empty(); step = author()) {
      if (desktop.trace) desktop.trace(listText(desktop.state.products) + "--- " + step);
      if (endsClient(step)) {
        record << step << std::endl;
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
  // As the story's first steps want it. Returns the next one.
  std::string makeWorld(const Author& author) {
    std::string step = author();
    for (; changeWorld(scene.world, step); step = author()) record << step << std::endl;
    for (const Version& tool : scene.world.tools) {
      if (isFirst) installByOthers(desktop, tool);
    }
    for (const auto& [name, user] : scene.world.users) storePreferences(name, user);
    scene.world.showTo(desktop);
    if (scene.world.isBusy) interruptThreads();
    return step;
  }

  // Others come in between when somebody sends a message, and between two that the worker handles.
  // But a change of the list reaches the window together with those that the laws compare it with.
  void interruptThreads() {
    desktop.trace = [write = desktop.trace](const std::string& line) {
      if (write) write(line);
      const bool isMessage = line.starts_with("to ") && !line.ends_with(": UpdateUI");
      if (isMessage || line.find("HostMessageHandler") != std::string::npos) platform::sleepMs(1);
    };
  }

  // Of an older panel. What this one has stored stays.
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

  // Leaves the list behind in a file.
  std::string rest() {
    const std::string problem = comeToRest(scene);
    if (!problem.empty()) return problem;
    machine.write("List", listText(desktop.state.products));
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

// A new client must tell the same.
std::string compareWithNewStart(const Machine& machine, const Story& before) {
  const std::string was = contentOf(machine / "List");
  const std::string failure =
      inOwnProcess([&] { return Run(machine, before).play([] { return ""; }); });
  if (!failure.empty()) return "after a new start: " + failure;
  return compareLists(was, "after a new start", contentOf(machine / "List"));
}

// The author of each run comes from the function.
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
  constexpr int kDraws = 100;  // a third of them can be done
  Cast cast(seed, run);
  const auto isRare = [&] { return cast.below(10) == 0; };

  Story past;  // before the first start
  if (run == 0) {
    if (isRare()) past.push_back(kWorld + (" " + std::string(kBusyMachine)));
    const std::vector<std::string> dimensions = World::dimensions();
    for (std::size_t count = cast.below(4); count > 0; --count) {
      past.push_back(kWorld + (" " + dimensions[cast.below(dimensions.size())]));
    }
    past.resize(past.size() + cast.below(World::kEditions), kPublish);
    for (unsigned count = cast.below(3); count > 0; --count) {
      past.push_back("appear " + cast.anyRow());
    }
  }
  if (isRare()) past.push_back(kLoseSession);  // which the client had from the time before
  past.push_back("wait 1000");
  if (run == 0 && cast.below(2) == 0) past.push_back(kOpenClient);
  if (cast.below(2) == 0) past.push_back("latency 50");
  // A trouble that comes later seldom meets what it is about.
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
