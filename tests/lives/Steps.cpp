/*
 * Turns the texts of steps into deeds. A step is a verb, perhaps with an object after the first
 * space; the verb finds its StepKind in the table of stepKinds(), whose function plays the step in
 * a Scene. The order of objects in that table also decides which steps count as simpler. Apart
 * from this, worldAfter() follows what the steps do to the World alone, without a client.
 */
#include "tests/lives/Steps.h"

#include <algorithm>
#include <stdexcept>

#include "tests/lives/StepKinds.h"
#include "yelmutils/StringUtils.h"

namespace test {

const std::vector<StepKind>& stepKinds() {
  static const std::vector<StepKind> kinds = [] {
    std::vector<StepKind> kinds = userSteps();
    // Only the user's steps are in the list so far; those added below can be done without a
    // window.
    for (StepKind& kind : kinds) kind.needsWindow = true;
    std::ranges::copy(otherSteps(), std::back_inserter(kinds));
    // These steps are done in Life.cpp.
    for (const char* end : {kQuit, kKillClient}) {
      kinds.push_back({end, [](Scene&, const std::string&) { return true; }, {""}, 1});
    }
    return kinds;
  }();
  return kinds;
}

std::string textOf(const StepKind& kind, const std::string& object) {
  return object.empty() ? kind.verb : kind.verb + (" " + object);
}

namespace {

constexpr int kLongestEndMs = 5000;

const StepKind& kindOf(const std::string& step) {
  // A step without a space, such as "quit", is its own verb: find() gives npos, and substr() then
  // takes the whole text.
  const auto found =
      std::ranges::find(stepKinds(), step.substr(0, step.find(' ')), &StepKind::verb);
  if (found == stepKinds().end()) throw std::invalid_argument("nobody knows how to " + step);
  return *found;
}

std::string objectOf(const std::string& step) {
  // "wait 500" gives "500". For "quit" the minimum is 3, so the text from 4 on is taken, which is
  // empty.
  return step.substr(std::min(step.find(' '), step.size() - 1) + 1);
}

}  // namespace

bool endsClient(const std::string& step) {
  return step == kQuit || step == kKillClient;
}

std::string textOf(const Story& story) {
  std::string text;
  for (const std::string& step : story) text += (text.empty() ? "" : ", ") + step;
  return text;
}

Story storyOf(const std::string& text) {
  Story story;
  StringUtils::SplitStrings(story, text, ", ");
  return story;
}

bool play(Scene& scene, const std::string& step) {
  const StepKind& kind = kindOf(step);
  return (scene.desktop.state.isViewOpen || !kind.needsWindow) && kind.play(scene, objectOf(step));
}

std::string timed(const Scene& scene, const char* what, const std::function<void()>& work) {
  // With a latency of 100 ms, the limit is 5000 + 20 * 100 = 7000 ms.
  const std::int64_t limit = kLongestEndMs + std::int64_t{20} * scene.desktop.state.latencyMs;
  const std::int64_t start = platform::now();
  work();
  const std::int64_t length = platform::now() - start;
  if (length < limit || scene.quitsSlowly) return "";
  return what + (" takes " + std::to_string(length)) + " ms";
}

std::vector<std::string> simplerSteps(const std::string& step) {
  if (step.starts_with(kWorld)) return {};  // another world is no simpler one
  const StepKind& kind = kindOf(step);
  std::vector<std::string> simpler;
  for (const std::string& object :
       kind.objects.front() == kRow ? World().allRows() : kind.objects) {
    const std::string other = textOf(kind, object);
    // Objects from here on are no simpler, so a step with the first object of its table gets an
    // empty list.
    if (other == step) break;
    simpler.push_back(other);
  }
  return simpler;
}

bool changeWorld(World& world, const std::string& step) {
  if (!step.starts_with(kWorld)) return false;
  world.change(objectOf(step));
  return true;
}

World worldAfter(const Story& steps) {
  World world;
  for (const std::string& step : steps) {
    changeWorld(world, step);
    if (step.starts_with(kOffer)) world.change(objectOf(step));
    // A later "sign-in" changes nothing here, as the step that signed out has already named the
    // user.
    for (const char* change : {kChangeUser, kExpireSession, kSignOut, kLoseSession}) {
      if (step.starts_with(change)) world.signIn(objectOf(step));
    }
    if (step.starts_with(kWithdraw)) world.withdraw(objectOf(step));
    // The last edition is kEditions - 1; publishing beyond it leaves the world as it is.
    if (step == kPublish && world.edition < World::kEditions - 1) ++world.edition;
  }
  return world;
}

}  // namespace test
