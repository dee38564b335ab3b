#pragma once

#include <map>
#include <set>
#include <string>

namespace host {
class Desktop;
}

namespace test {

struct Version;
struct World;

// What other programs do to the machine without telling the panel. False when it didn't work.

bool installByOthers(host::Desktop& desktop, const Version& version);
bool removeByOthers(host::Desktop& desktop, const Version& version);
// Applies a patch to the version. The version stays the same, and can be installed again without
// the patch.
bool patchByOthers(host::Desktop& desktop, const Version& version);

// What the user does by hand, so that no installer hears of it. False when it can't be done.

// Moves the application to the trash.
bool throwAway(const std::string& application);
// Moves the application's folder to the trash.
bool throwAwayFolder(const std::string& application);
// Moves the application's folder to another place.
bool moveFolder(const std::string& application);
// Replaces the application's folder by a copy of it.
bool restoreFolder(const std::string& application);

struct Application {
  std::string path;  // only its folder may be there, when "Setup" has installed it
  // The application is installed in another language than the user wants by now. For the panel it
  // isn't installed.
  bool isForeign = false;
  bool isRemovable = true;  // whether the panel can remove it
  // The language in which "Setup" has installed it. Empty when another installer has.
  std::string setupLanguage = {};
  // Both "Setup" and the other installer have installed it. A removal takes only one of the two.
  bool isThereTwice = false;
};

// Returns the paths of what the panel's installer has left for the removal of packages.
std::set<std::string> packageDescriptions();

// Returns the application of each installed version, by the version's row.
std::map<std::string, Application> installedApplications(const World& world,
                                                         const host::Desktop& desktop);

}  // namespace test
