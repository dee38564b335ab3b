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

// What other programs do to the machine while nobody tells the panel. They answer whether it
// worked.
bool installByOthers(host::Desktop& desktop, const Version& version);
bool removeByOthers(host::Desktop& desktop, const Version& version);
// The version stays the same, and can be installed again without the patch.
bool patchByOthers(host::Desktop& desktop, const Version& version);

// What the user does by hand, and no installer hears of: the application goes to the trash, alone
// or with its folder, the folder moves, or a copy takes its place.
bool throwAway(const std::string& application);
bool throwAwayFolder(const std::string& application);
bool moveFolder(const std::string& application);
bool restoreFolder(const std::string& application);

struct Application {
  std::string path;  // where nothing may be but the folder, when "Setup" has installed it
  // It is there in another language than the user wants by now. For the panel it isn't installed.
  bool isForeign = false;
  bool isRemovable = true;  // in the panel
};

// What the panel's installer has left for the removal of packages.
std::set<std::string> packageDescriptions();

// What they see there: the application of each installed version, by its row.
std::map<std::string, Application> installedApplications(const World& world,
                                                         const host::Desktop& desktop);

}  // namespace test
