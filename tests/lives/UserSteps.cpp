#include <filesystem>
#include <functional>
#include <set>
#include <tuple>

#include "host/Documents.h"
#include "host/User.h"
#include "platform/Folders.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/OtherPrograms.h"
#include "tests/lives/Rest.h"
#include "tests/lives/StepKinds.h"

// What the user does in the panel's window. Nobody can press a button that isn't there.
namespace test {
namespace {

using Row = host::ProductList::Row;

Row find(const Scene& scene, const std::string& name) {
  for (Row& row : scene.desktop.state.products.rows()) {
    if (row["context"] == name) return row;
  }
  return {};
}

// Installs an older version that is in a product's menu.
bool pick(Scene& scene, const std::string& name) {
  for (Row& row : scene.desktop.state.products.rows()) {
    if (("{|}" + row["previousVersionsContext"]).find("{|}" + name + "{|}") == std::string::npos) {
      continue;
    }
    scene.laws.hear({Deed::INSTALL, name});
    host::click(scene.desktop, name, "download");
    return true;
  }
  return false;
}

// Presses the button in the row.
bool press(Scene& scene, const std::string& name) {
  constexpr std::tuple<const char*, const char*, Deed::Kind> kButtons[] = {
      {"install", "download", Deed::INSTALL},
      {"update", "update", Deed::UPDATE},
      {"error", "retry", Deed::RETRY},
  };
  const std::string mode = find(scene, name)["mode"];
  for (const auto& [shownMode, action, deed] : kButtons) {
    if (mode != shownMode) continue;
    scene.laws.hear({deed, name});
    host::click(scene.desktop, name, action);
    return true;
  }
  return false;
}

bool cancel(Scene& scene, const std::string& name) {
  Row row = find(scene, name);
  const bool canBeCancelled = row["mode"] == "progress" && row["isCanceledEnabled"] == "true";
  if (!canBeCancelled && row["mode"] != "error") return false;
  scene.laws.hear({Deed::CANCEL, name});
  host::click(scene.desktop, name, "cancel");
  return true;
}

bool launch(Scene& scene, const std::string& name) {
  if (find(scene, name)["isLaunchable"] != "True") return false;
  host::click(scene.desktop, name, "launchApp");
  return true;
}

bool uninstall(Scene& scene, const std::string& name) {
  Row row = find(scene, name);
  if (!row["manageoptions"].starts_with("Uninstall{|}")) return false;
  if (row["uninstallFeatureDisabled"] == "True") return false;
  scene.laws.hear({Deed::REMOVAL, name});
  host::click(scene.desktop, name, "Uninstall");
  return true;
}

constexpr char kOfCurrentVersions[] = "updateAllCurrentVersionClicked";
constexpr char kOfPreviousVersions[] = "updateAllPreviousVersionClicked";

bool updateAll(Scene& scene, const std::string& versions) {
  auto rows = scene.desktop.state.products.rows();
  if (std::ranges::none_of(rows, [](Row& row) { return row["mode"] == "update"; })) return false;
  scene.laws.hear({.kind = Deed::UPDATE_ALL, .value = versions});
  host::click(scene.desktop, "", versions);
  return true;
}

bool answer(Scene& scene, const std::string& button) {
  if (!scene.desktop.state.alert.get().empty()) {
    host::answerAlert(scene.desktop, button == "primary");
    return true;
  }
  if (scene.desktop.state.isProxyDialogShown) {
    if (button != "primary") scene.laws.hear({Deed::KEEP_CREDENTIALS});
    host::answerProxyDialog(scene.desktop, button == "primary");
    return true;
  }
  const std::string dialog = scene.desktop.state.dialog.get();
  if (host::textAt(dialog, "//" + button + "Button").empty()) return false;
  scene.laws.hear({.kind = Deed::ANSWER, .button = button});
  host::answerDialog(scene.desktop, button);
  return true;
}

// Checks one of the dialog's two boxes: to import the settings of older versions, or to remove
// these versions. A locked box stays as it is.
bool choose(Scene& scene, const std::string& whatOfOldVersions) {
  const std::string document = scene.desktop.state.dialog.get();
  if (host::textAt(document, "//optionsArr/option[@index='1'][@show='true']").empty()) return false;
  const Dialog dialog(document);
  const bool removesThem =
      dialog.isBoxEditable ? whatOfOldVersions == "remove" : dialog.hasCheckedBox;
  const std::vector<bool> boxes{whatOfOldVersions == "keep", removesThem};
  scene.laws.hear({.kind = Deed::ANSWER, .button = "primary", .boxes = boxes});
  host::answerDialog(scene.desktop, "primary", boxes);
  return true;
}

void expectInHeaderBar(Scene& scene, Row& row) {
  if (scene.client.headerBarTexts.find(row["productName"]) != std::string::npos) return;
  scene.failure = "the header bar says nothing of " + row["context"];
}

using Begin = std::function<bool()>;

// Waits until all is at rest, and begins something then. False when all didn't come to rest, or
// when there is nothing to begin.
bool beginAtRest(Scene& scene, const Begin& begin) {
  scene.failure = comeToRest(scene);
  scene.client.headerBarTexts.clear();
  scene.hasOnlyRested = !scene.failure.empty() || !begin();
  return !scene.hasOnlyRested;
}

// Begins something when all is at rest, and waits for its end. The step fails if that doesn't come.
bool finish(Scene& scene, const std::string& name, const Begin& begin,
            const std::function<bool(Row& row)>& isDone, const char* complaint) {
  if (!beginAtRest(scene, begin)) return true;
  for (int seconds = 0; seconds < 60; ++seconds) {
    platform::sleepMs(1000);
    Row row = find(scene, name);
    if (isDone(row)) {
      expectInHeaderBar(scene, row);
      return true;
    }
    answer(scene, "primary");
  }
  scene.failure = name + complaint + find(scene, name)["mode"];
  return true;
}

// Whether the version can be installed, by what the maker offers and by what is installed already.
bool canBeInstalled(const Scene& scene, const std::string& name) {
  const Version& version = *scene.world.find(name);
  if (scene.world.hasNoComponents && !version.needed.empty()) return false;
  const auto applications = installedApplications(scene.world, scene.desktop);
  const auto isThere = [&](const std::string& row) { return applications.contains(row); };
  return std::ranges::none_of(version.incompatible, isThere) &&
         (version.removesExcluded || std::ranges::none_of(version.excluded, isThere));
}

bool installFrom(Scene& scene, const std::string& name, const Begin& begin) {
  // The row of the next version may stand for the installed one.
  const auto isDone = [&](Row& row) {
    return row["mode"] == "uptodate" ||
           (row["mode"].empty() &&
            installedApplications(scene.world, scene.desktop).contains(name));
  };
  return finish(
      scene, name, [&] { return canBeInstalled(scene, name) && begin(); }, isDone,
      " can't be installed: it stays in mode ");
}

bool install(Scene& scene, const std::string& name) {
  return installFrom(scene, name, [&] { return press(scene, name); });
}

// Returns the current versions that the list offers as updates.
std::vector<std::string> offeredUpdates(const Scene& scene) {
  std::vector<std::string> offered;
  for (Row& row : scene.desktop.state.products.rows()) {
    if (row["section"] == "current-version" && row["mode"] == "update") {
      offered.push_back(row["context"]);
    }
  }
  return offered;
}

// Whether "update all" is about this update. Of the new versions it takes only the latest ones. And
// it leaves a version alone that has a patch, even if the user can install that patch only as
// another version.
bool isForUpdateAll(const Scene& scene, const std::string& row) {
  const std::vector<std::string> offered = scene.world.rows();
  const bool isPatched = std::ranges::any_of(offered, [&](const std::string& patch) {
    return isOlder(row, patch) && sharePlace(scene.world, row, patch);
  });
  const auto applications = installedApplications(scene.world, scene.desktop);
  const bool isThere = std::ranges::any_of(applications, [&](const auto& application) {
    return sharePlace(scene.world, row, application.first);
  });
  return !isPatched && (isThere || isLatest(scene.desktop.state.products, row));
}

// Returns those that "update all" has to bring. A new version may be refused, such as when the
// installed one is too old for it. Then that one isn't updated either, since it was to make way.
std::vector<std::string> updatesToCome(const Scene& scene) {
  std::vector<std::string> updates = offeredUpdates(scene);
  std::set<std::string> refused;
  for (const std::string& row : updates) {
    if (!canBeInstalled(scene, row)) refused.insert(productOf(row));
  }
  std::erase_if(updates, [&](const std::string& row) {
    return refused.contains(productOf(row)) || !isForUpdateAll(scene, row);
  });
  return updates;
}

// Takes all updates and new versions that are on offer.
bool updateEverything(Scene& scene, const std::string&) {
  std::vector<std::string> wanted;
  const auto begin = [&] {
    wanted = updatesToCome(scene);
    return updateAll(scene, kOfCurrentVersions);
  };
  if (!beginAtRest(scene, begin)) return true;
  for (int seconds = 0; seconds < 3; ++seconds) {
    platform::sleepMs(1000);
    answer(scene, "primary");
  }
  scene.failure = comeToRest(scene);
  // Where the user keeps older versions, he is asked about a new one that replaces them.
  if (!scene.failure.empty() || !scene.world.updateAllDialog.isBoxChecked) return true;
  for (const std::string& row : offeredUpdates(scene)) {
    if (std::ranges::find(wanted, row) != wanted.end()) {
      scene.failure = "\"update all\" has left out " + row;
    }
  }
  return true;
}

// Installs the version after all other products. The header bar has to name each when it has its
// turn.
bool installLast(Scene& scene, const std::string& name) {
  std::vector<Row> before;
  installFrom(scene, name, [&] {
    before = scene.desktop.state.products.rows();
    Row last = find(scene, name);
    if (last["mode"] != "install" && last["mode"] != "update") return false;
    // Another product may bring the updates of this one along. Then this one needs no turn, and the
    // header bar doesn't name it.
    const bool isThere = installedApplications(scene.world, scene.desktop).contains(name);
    if (isThere) scene.client.headerBarTexts = last["productName"];
    const std::string code = name.substr(0, name.find('_'));
    const std::vector<std::string>& excluded = scene.world.find(name)->excluded;
    for (Row& row : before) {
      const bool isInTheWay = std::ranges::find(excluded, row["context"]) != excluded.end();
      if (!row["context"].starts_with(code) && !isInTheWay) press(scene, row["context"]);
    }
    return press(scene, name);
  });
  if (scene.hasOnlyRested) return true;
  if (scene.failure.empty()) scene.failure = comeToRest(scene);
  for (Row row : before) {
    if (!scene.failure.empty() || row["mode"] != "install") continue;
    if (find(scene, row["context"])["mode"] == "uptodate") expectInHeaderBar(scene, row);
  }
  return true;
}

bool remove(Scene& scene, const std::string& name) {
  const auto begin = [&] {
    // When two installers have installed the version, a removal takes only one of both.
    const bool isThereOnce = !installedApplications(scene.world, scene.desktop)[name].isThereTwice;
    return find(scene, name)["mode"] == "uptodate" && isThereOnce && uninstall(scene, name);
  };
  return finish(
      scene, name, begin,
      [](Row& row) { return row["mode"] != "uptodate" && row["mode"] != "progress"; },
      " can't be removed: it stays in mode ");
}

bool retry(Scene& scene, const std::string&) {
  if (scene.desktop.state.globalError.get().empty()) return false;
  host::retryPanel(scene.desktop);
  return true;
}

void set(Scene& scene, const std::string& preference, const std::string& value) {
  scene.laws.hear({.kind = Deed::PREFER, .preference = preference, .value = value});
  host::setPreference(scene.desktop, preference, value);
}

bool prefer(Scene& scene, const std::string& preference) {
  const std::size_t end = preference.find(' ');
  set(scene, preference.substr(0, end), preference.substr(end + 1));
  return true;
}

// Changes a preference while something is installed, updated or removed.
bool preferMeanwhile(Scene& scene, const std::string& preference) {
  return isAnyBusy(scene.desktop.state) && prefer(scene, preference);
}

bool moveApplications(Scene& scene, const std::string& folder) {
  const std::string path = platform::root() + "/" + folder;
  std::filesystem::create_directories(path);
  set(scene, "currentInstallPath", path);
  return true;
}

bool chooseCategory(Scene& scene, const std::string& category) {
  scene.laws.hear({.kind = Deed::PREFER, .value = category});
  host::chooseCategory(scene.desktop, category);
  return true;
}

// Refreshes the panel by its menu, when the menu offers that.
bool refresh(Scene& scene, const std::string&) {
  if (host::textAt(scene.desktop.ask("GetMenuList"), "//menuitem/enabled") != "true") return false;
  scene.desktop.deliver("ContainerMenuItemClicked", "<data><context>AppsRefresh</context></data>");
  return true;
}

}  // namespace

std::vector<StepKind> userSteps() {
  return {
      {"press", press, {kRow}, 20},
      {"pick", pick, {kRow}, 8},
      {"cancel", cancel, {kRow}, 8},
      {"launch", launch, {kRow}, 1},
      {"install", install, {kRow}, 2},
      {"install-last", installLast, {kRow}, 1},
      {"remove", remove, {kRow}, 2},
      {"uninstall", uninstall, {kRow}, 8},
      {"update", updateAll, {"updateAll", kOfCurrentVersions, kOfPreviousVersions}, 3},
      {"update-everything", updateEverything, {""}, 2},
      {"answer", answer, {"primary", "primary", "secondary", "tertiary"}, 30},
      {"choose", choose, {"keep", "remove"}, 8},
      {"retry", retry, {""}, 10},
      {"prefer",
       prefer,
       {"removeOldVersions true", "removeOldVersions false", "selectedLanguage de_DE",
        "selectedLanguage en_US"},
       1},
      {"prefer-meanwhile",
       preferMeanwhile,
       {"selectedLanguage de_DE", "selectedLanguage en_US", "removeOldVersions true"},
       2},
      {"move", moveApplications, {"Applications", "Games"}, 1},
      {"filter", chooseCategory, {"Photo", "Video"}, 1},
      {"refresh", refresh, {""}, 2},
  };
}

}  // namespace test
