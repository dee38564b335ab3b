#include <algorithm>
#include <iterator>
#include <span>
#include <stdexcept>

#include "tests/lives/World.h"

// The ways in which a world can differ from the plain one, with an entry for each.
namespace test {
namespace {

struct Change {
  const char* name;
  void (*make)(World& world);
};

// Returns the versions that this edition and the later ones bring, of one product or of all.
std::vector<Version*> from(World& world, int edition, const std::string& code = "") {
  std::vector<Version*> found;
  for (Version& version : world.versions) {
    const bool isMeant = code.empty() || version.code == code;
    if (isMeant && version.edition >= edition) found.push_back(&version);
  }
  return found;
}

// Switches the feature off for all users.
void switchOff(World& world, const std::string& feature) {
  for (auto& [name, user] : world.users) user.features[feature].isOn = false;
}

// Switches the feature on for all users.
void switchOn(World& world, const std::string& feature) {
  for (auto& [name, user] : world.users) user.features[feature].isOn = true;
}

Version& find(World& world, const std::string& row) {
  return *std::ranges::find(world.versions, row, &Version::row);
}

// Has the client launched to install the row's version.
template <const char* row>
void launchFor(World& world) {
  world.launchMode = kInstaller;
  world.launchRequest = row;
}

constexpr char kFirstFilm[] = "FILM_1.0";
constexpr char kSecondDraw[] = "DRAW_2.0";
constexpr char kNothing[] = "";  // the request can't be read

// A world may have these from its start. Features can also be switched off later.
constexpr Change kDimensions[] = {
    {"media-take-older",
     [](World& world) {
       find(world, "DRAW_2.0").upgraded = "1.0";
       find(world, "DRAW_10.0").upgraded = "2.0";
     }},
    {"media-take-others",
     [](World& world) {
       for (const char* row : {"PLAY_2.0", "PLAY_3.0"}) {
         find(world, row).excluded = {"DRAW_1.0"};
         find(world, row).removesExcluded = true;
       }
       find(world, "PLAY_3.0").isExtrasNamed = true;
     }},
    {"media-exclude-others", [](World& world) { find(world, "DRAW_2.0").excluded = {"PLAY_1.0"}; }},
    {"disk-images",
     [](World& world) {
       for (Version* version : from(world, 0)) version->isDiskImage = true;
     }},
    {"released-anew",
     [](World& world) {
       for (Version* version : from(world, 0)) version->isReleasedAnew = version->edition < 3;
     }},
    {"no-update-dialogs",
     [](World& world) { switchOff(world, "dxv.v1.apps.QZ2015UpdateWorkflow"); }},
    {"no-setup-for-film", [](World& world) { switchOff(world, "dxv.v1.zvApps.FILM"); }},
    {"no-setup-for-grid", [](World& world) { switchOff(world, "dxv.v1.zvApps.GRID"); }},
    {"no-launching", [](World& world) { switchOff(world, "dxv.v1.launchApp"); }},
    {"no-uninstalling", [](World& world) { switchOff(world, "dxv.v1.uninstall"); }},
    {"no-local-refresh", [](World& world) { switchOff(world, "dxv.v1.appsLocalRefresh"); }},
    {"no-features",
     [](World& world) {
       for (auto& [name, user] : world.users) user.features.clear();
     }},
    {"no-features-for-ben", [](World& world) { world.users["Ben"].features.clear(); }},
    {"older-offer-for-ben", [](World& world) { world.users["Ben"].editionsBehind = 3; }},
    {"late-german",
     [](World& world) {
       for (Version* version : from(world, 4)) version->languages = {"de_DE"};
     }},
    {"languages-in-one",
     [](World& world) {
       for (Version* version : from(world, 0)) version->languages = {kAllLanguages};
     }},
    {"related-languages",
     [](World& world) {
       for (Version* version : from(world, 1)) version->languages = {"en_GB", "de_DE"};
     }},
    {"older-group",
     [](World& world) {
       for (Version* version : from(world, 0, "FILM")) version->group = "2014";
     }},
    // The panel lists all versions of a product among the previous ones, or only the new versions
    // of all products.
    {"among-previous",
     [](World& world) {
       for (Version* version : from(world, 0, "DRAW")) version->isAmongNew = false;
     }},
    {"new-among-previous",
     [](World& world) {
       for (Version* version : from(world, 1)) version->isAmongNew = false;
     }},
    {"no-dialogs",
     [](World& world) {
       for (Version* version : from(world, 0)) version->dialog.isShown = false;
     }},
    {"no-boxes",
     [](World& world) {
       for (Version* version : from(world, 0)) version->dialog.isBoxShown = false;
     }},
    {"locked-boxes",
     [](World& world) {
       for (Version* version : from(world, 0)) version->dialog.isBoxEditable = false;
     }},
    {"locked-empty-boxes",
     [](World& world) {
       for (Version* version : from(world, 0)) {
         version->dialog.isBoxEditable = version->dialog.isBoxChecked = false;
       }
     }},
    {"notices",
     [](World& world) {
       for (Version* version : from(world, 0)) version->hasNotice = true;
     }},
    {"no-dialog-for-all", [](World& world) { world.updateAllDialog.isShown = false; }},
    {"empty-box-for-all", [](World& world) { world.updateAllDialog.isBoxChecked = false; }},
    {"locked-box-for-all", [](World& world) { world.updateAllDialog.isBoxEditable = false; }},
    {"other-platform",
     [](World& world) {
       for (Version* version : from(world, 0, "FILM")) version->platform = "OSX10";
       for (Version* version : from(world, 0, "NOTE")) version->platform = "OSX";
     }},
    {"former-platform",
     [](World& world) {
       for (Version* version : from(world, 0)) {
         if (version->installer == Installer::SETUP) version->formerPlatform = "OSX10";
       }
     }},
    {"old-preferences",
     [](World& world) {
       world.users["Ann"].oldPreferences =
           "<qzmPreferences><prodPref><installLanguage>de_DE</installLanguage></prodPref>"
           "</qzmPreferences>";
       world.users["Ben"].oldPreferences = "<qzmPreferences><globalPref/></qzmPreferences>";
     }},
    {"newer-systems",
     [](World& world) {
       for (Version* version : from(world, 4)) version->needsNewSystem = true;
     }},
    {"tool",
     [](World& world) {
       world.tools.push_back({.code = "FONT", .number = "1.0"});
       world.updates.push_back({1, "1.0.1", {"FONT-1.0"}});
       world.updates.push_back({1, "Kerning", {"FONT-1.0", "DRAW-1.0"}});
     }},
    // Only the older build gets its updates from the interface layer.
    {"updates-for-film",
     [](World& world) {
       world.updates.push_back({1, "1.0.1", {"FILM-1.0"}});
     }},
    {"languages-heeded", [](World& world) { world.heedsLanguages = true; }},
    {"extras-stay", [](World& world) { world.keepsExtras = true; }},
    {"updates-forbidden", [](World& world) { world.areUpdatesForbidden = true; }},
    {"catalogue-copied", [](World& world) { world.copy = world.catalogue(); }},
    {"old-check-kept", [](World& world) { world.keepsOldCheck = true; }},
    {"hasty-setup", [](World& world) { world.isSetupHasty = true; }},
    {"lock-freed", [](World& world) { world.freesLock = true; }},
    {"watcher", [](World& world) { world.hasWatcher = true; }},
    {kBusyMachine, [](World& world) { world.isBusy = true; }},
    {"old-builds",
     [](World& world) {
       for (Version* version : from(world, 1)) {
         if (!version->updated.empty()) version->incompatible = {version->code + "_1.0"};
       }
     }},
    {"stubborn-agent", [](World& world) { world.programs.back().ignored = {kQuitSignal}; }},
    {"undying-agent",
     [](World& world) {
       world.programs.back().ignored = {kQuitSignal, kKillSignal};
     }},
    {"circular-references",
     [](World& world) {
       find(world, "DRAW_2.0").references = {{"PRE", "PLAY", "2.0"}};
       find(world, "FILM_1.0").references = {{"POST", "PLAY", "2.0"}};
     }},
    {"circular-components",
     [](World& world) {
       world.components[0].needed = "PART";
       world.components.push_back({.edition = 2,
                                   .code = "PART",
                                   .number = "1.0",
                                   .installer = Installer::SETUP,
                                   .needed = "CORE"});
     }},
    // The client starts for one task.
    {"launched-to-install", launchFor<kFirstFilm>},
    {"launched-to-install-later-one", launchFor<kSecondDraw>},
    {"launched-to-install-nothing", launchFor<kNothing>},
    {"launched-to-update", [](World& world) { world.launchMode = "nxgUpdater"; }},
};

// These can happen at any time. A name with "no-" takes something away; those of features stand
// above.
constexpr Change kEvents[] = {
    {kCopy, [](World& world) { world.copy = world.catalogue(); }},
    {kNoCopy, [](World& world) { world.copy.clear(); }},
    {"updates", [](World& world) { world.areUpdatesSuppressed = false; }},
    {"no-updates", [](World& world) { world.areUpdatesSuppressed = true; }},
    {"channel", [](World& world) { world.isChannelOff = false; }},
    {"no-channel", [](World& world) { world.isChannelOff = true; }},
    {"products", [](World& world) { world.isEmpty = false; }},
    {"no-products", [](World& world) { world.isEmpty = true; }},
    {"update-dialogs", [](World& world) { switchOn(world, "dxv.v1.apps.QZ2015UpdateWorkflow"); }},
    {"setup-for-film", [](World& world) { switchOn(world, "dxv.v1.zvApps.FILM"); }},
    {"launching", [](World& world) { switchOn(world, "dxv.v1.launchApp"); }},
    {"uninstalling", [](World& world) { switchOn(world, "dxv.v1.uninstall"); }},
    {"components", [](World& world) { world.hasNoComponents = false; }},
    {"no-components", [](World& world) { world.hasNoComponents = true; }},
};

}  // namespace

void World::change(const std::string& name) {
  for (const std::span<const Change> changes :
       {std::span<const Change>(kDimensions), std::span<const Change>(kEvents)}) {
    const auto change = std::ranges::find(changes, name, &Change::name);
    if (change != changes.end()) return change->make(*this);
  }
  throw std::invalid_argument("no world is " + name);
}

std::vector<std::string> World::dimensions() {
  std::vector<std::string> names;
  std::ranges::transform(kDimensions, std::back_inserter(names), &Change::name);
  return names;
}

}  // namespace test
