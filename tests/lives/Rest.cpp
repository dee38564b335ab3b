#include "tests/lives/Rest.h"

#include <algorithm>
#include <utility>

#include "host/Documents.h"
#include "host/User.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Troubles.h"

namespace test {
namespace {

using Row = host::ProductList::Row;

const std::string kLeftover = "left over: ";

constexpr int kShortPatience = 5;  // seconds until the user gives up what can't be begun
constexpr int kPatience = 60;      // seconds until he gives up what goes on
constexpr int kEnd = 180;

// How many native sessions the panel always has: for icons, catalogue, preferences and updates.
constexpr std::size_t kGlobalSessions = 4;

struct Leftover {
  const char* name;
  bool (*isThere)(const host::State& state);
};
constexpr Leftover kLeftovers[] = {
    {"a dialog", [](const host::State& state) { return !state.dialog.get().empty(); }},
    {"a global error", [](const host::State& state) { return !state.globalError.get().empty(); }},
    {"the spinner",
     [](const host::State& state) {  // an error replaces it
       return state.products.isSpinnerShown() && state.globalError.get().empty();
     }},
    {"a session",
     [](const host::State& state) { return state.sessions.all().size() > kGlobalSessions; }},
    {"the deployment lock",
     [](const host::State& state) { return !state.deploymentLock.isFree(); }},
    {"a disk image", [](const host::State& state) { return !state.diskImages.all().empty(); }},
    {"that quitting is forbidden", [](const host::State& state) { return !state.isQuitEnabled; }},
    {"that signing out is forbidden",
     [](const host::State& state) { return !state.isSignOutEnabled; }},
};

std::string leftovers(Scene& scene) {
  std::vector<std::string> names;
  for (const auto& [name, isThere] : kLeftovers) {
    if (isThere(scene.desktop.state)) names.push_back(name);
  }
  for (Row& row : scene.desktop.state.products.rows()) {
    const std::string& mode = row["mode"];
    if (mode == "install" || mode == "update" || mode == "uptodate") continue;
    // The product was installed before the client was launched to install it.
    if (mode == "installationComplete" && !scene.world.launchMode.empty()) continue;
    names.push_back(row["context"] + " in mode " + mode);
  }
  if (!names.empty()) return textOf(names);
  if (!scene.client.headerBar.empty()) return "the header bar's text";
  if (host::textAt(scene.desktop.ask("canQuit"), "//canQuit") != "1") return "canQuit 0";
  if (!scene.desktop.state.arePreferencesEnabled && scene.world.launchMode.empty()) {
    return "that the preferences are disabled";
  }
  const std::string menu = scene.desktop.ask("GetMenuList");
  return host::textAt(menu, "//menuitem/enabled") == "true" ? "" : "that refreshing is disabled";
}

void decline(Scene& scene) {
  const std::string dialog = scene.desktop.state.dialog.get();
  const bool isTertiary =
      Dialog(dialog).isAboutRemoval() || host::textAt(dialog, "//secondaryButton").empty();
  const std::string button = isTertiary ? "tertiary" : "secondary";
  scene.laws.hear({.kind = Deed::ANSWER, .button = button});
  host::answerDialog(scene.desktop, button);
}

// Cancels what has failed as soon as nothing else goes on, and later also what doesn't end. Returns
// what was wrong until then, or an empty text.
std::string dismissFailures(Scene& scene, int second) {
  host::Desktop& desktop = scene.desktop;
  const bool isBusy = isAnyBusy(desktop.state);
  if (second == 0 || (isBusy && second < kPatience)) return "";
  // Work that keeps its turn from the others has to show an error, unless "Setup" hangs.
  std::vector<Row> rows = desktop.state.products.rows();
  const bool isErrorShown =
      std::ranges::any_of(rows, [](Row& row) { return row["mode"] == "error"; });
  if (!scene.isSetupSilent && !(scene.keepsTurn && isErrorShown)) {
    if (isBusy && second == kPatience) return kLeftover + leftovers(scene);
    if (!isBusy && !desktop.state.deploymentLock.isFree()) return kLeftover + "the deployment lock";
    if (!isBusy && !desktop.state.diskImages.all().empty()) return kLeftover + "a disk image";
  }
  // Without the last choice in the store nobody can say which language counts for the panel.
  bool isChecked = isBusy || scene.isStoreBehind;
  for (Row& row : rows) {
    if (row["mode"] != "error" && row["mode"] != "progress") continue;
    if (!std::exchange(isChecked, true)) {
      if (const std::string broken = scene.laws.judgePause(); !broken.empty()) return broken;
    }
    play(scene, "cancel " + row["context"]);
  }
  return "";
}

// Whether the task is over for which the client was launched. Until then, nobody has to look at the
// rest of the panel. The product that is to be installed may stay unknown.
bool isTaskOver(const Scene& scene, const std::string& left, int second) {
  if (scene.world.launchMode.empty()) return false;
  return left.empty() || (left == "a global error" && second > kShortPatience);
}

std::string rest(Scene& scene) {
  host::Desktop& desktop = scene.desktop;
  play(scene, kSignIn);
  play(scene, kOpenWindow);
  repairAll(scene);
  desktop.state.latencyMs = 0;
  desktop.state.copies = 1;
  desktop.deliver("unFreezePanel", "");
  std::string left;
  int quietSeconds = 0;  // a refresh that waited begins a moment after the last session has ended
  for (int second = 0; second < kEnd; ++second) {
    if (!desktop.state.globalError.get().empty()) host::retryPanel(desktop);
    if (const std::string wrong = scene.laws.look(); !wrong.empty()) return wrong;
    if (!desktop.state.dialog.get().empty()) decline(scene);
    if (desktop.state.isProxyDialogShown) play(scene, "answer secondary");
    const std::string kept = dismissFailures(scene, second);
    if (!kept.empty()) return kept;
    platform::sleepMs(1000);
    left = leftovers(scene);
    quietSeconds = left.empty() ? quietSeconds + 1 : 0;
    if (isTaskOver(scene, left, second)) {
      play(scene, kOpenClient);
      quietSeconds = 0;
    }
    if (quietSeconds < 2) continue;
    bool& isStoreDamaged = scene.world.users.at(scene.world.user).isStoreDamaged;
    if (std::exchange(isStoreDamaged, false) || std::exchange(scene.isStoreBehind, false)) {
      play(scene, "filter Photo");
      quietSeconds = 0;
      continue;
    }
    if (!scene.isListOld) {
      scene.keepsTurn = scene.isSetupSilent = false;
      return "";
    }
    if (scene.isCopyOld) play(scene, kOffer + (" " + std::string(kCopy)));
    scene.isListOld = false;
    play(scene, "refresh");
    quietSeconds = 0;
  }
  return kLeftover + left;
}

}  // namespace

bool isAnyBusy(const host::State& state) {
  std::vector<Row> rows = state.products.rows();
  return std::ranges::any_of(rows, [](Row& row) { return row["mode"] == "progress"; });
}

std::string comeToRest(Scene& scene) {
  const std::string problem = rest(scene);
  return problem.empty() ? scene.laws.judgeRest() : problem;
}

}  // namespace test
