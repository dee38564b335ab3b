#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/Account.h"

namespace host {
class Desktop;
}

namespace test {

enum class Installer { DOWNLOAD_MANAGER, SETUP, SYSTEM_PACKAGE, APPLICATION };

// The dialog before an update to a new version, and its box about older ones.
struct UpdateDialog {
  bool operator==(const UpdateDialog&) const = default;

  bool isShown = true;
  bool isBoxShown = true;
  bool isBoxEditable = true;
  bool isBoxChecked = true;
};

// What is installed along with a product.
struct Reference {
  std::string sequence;  // "PRE" or "POST"
  std::string code;
  std::string number;
};

// Stands for all languages among those of a version.
inline constexpr char kAllLanguages[] = "mul";

// The launch mode of a client that starts to install one product.
inline constexpr char kInstaller[] = "wamProductInstall";

// The client has a copy of the catalogue as it is now, or has none any more.
inline constexpr char kCopy[] = "copy";
inline constexpr char kNoCopy[] = "no-copy";

// The world in which the panel's threads get in each other's way.
inline constexpr char kBusyMachine[] = "busy-machine";

// One version of a product, as the maker offers it.
struct Version {
  std::string row() const { return code + "_" + number; }
  // Returns the version's channel, by which the updater knows it.
  std::string channel() const { return code + "-" + number; }
  // Returns the codes by which the interface layer knows the installed version, those of the last
  // release first. "Setup" has a database of its own.
  std::vector<std::string> codes() const;
  // Returns the codes with which the version was released first.
  std::vector<std::string> codesOfFirstRelease() const;
  // Returns the name of the last release.
  std::string release() const { return channel() + (isReleasedAnew ? "-anew" : ""); }
  // Whether an installer of the system installs the version, and not one of the maker's.
  bool isPackage() const {
    return installer == Installer::SYSTEM_PACKAGE || installer == Installer::APPLICATION;
  }

  // Returns the platforms that the version is made for.
  std::vector<std::string> platforms() const;
  // Returns the language in which the panel installs the version, and looks for it later, for a
  // user who wants this language. Empty when the version has none for him.
  std::string languageFor(const std::string& wanted) const;

  int edition = 0;  // the maker's edition that brings it
  std::string code;
  std::string number;
  Installer installer = Installer::DOWNLOAD_MANAGER;
  std::string base = number;               // the version that it patches
  std::string updated = {};                // the versions whose update it is, such as "1.0-"
  std::vector<std::string> replaced = {};  // the versions that are removed for it
  bool asksAboutReplaced = false;          // in `dialog`; otherwise the user can only agree to all
  UpdateDialog dialog = {};
  std::string upgraded = {};                   // the version that its own medium removes
  std::vector<std::string> incompatible = {};  // rows of older versions that are too old for it
  // Rows of other products that its medium excludes. It removes them, or can't be installed beside
  // them.
  std::vector<std::string> excluded = {};
  bool isExtrasNamed = false;  // the medium names their extras, and not the products themselves
  bool removesExcluded = false;
  std::string needed = {};  // a component, in its first version
  std::vector<Reference> references = {};
  std::vector<std::string> languages = {"en_US", "de_DE"};
  bool hasOlderBuild = false;  // for the download manager, which needs no component
  bool hasNotice = false;      // about privacy
  std::string group = "2015";  // versions of an older group are previous versions
  bool isAmongNew = true;      // otherwise it is a previous version, whatever its group
  std::string platform = "OSX10-64";
  std::string formerPlatform = {};  // another one; older programs install the version for it
  bool needsNewSystem = false;      // this machine has an older one
  bool isDiskImage = false;         // its medium
  bool isReleasedAnew = false;      // under other codes. Other programs install the first release
  bool isWithdrawn = false;         // the maker doesn't offer it any more
};

struct Update {
  int edition;
  std::string name;
  std::vector<std::string> channels;  // of the versions that it is for
  bool needsReboot = false;
  std::vector<int> sizes = {1000};  // of its files; the updater may not know them
};

// The message with which the panel asks a program to quit.
inline constexpr char kQuitSignal[] = "QuitSignalToProcessRequest";
// The message with which the panel kills a program.
inline constexpr char kKillSignal[] = "ForceKillSignalToProcessRequest";

// A program that is in the way when a product is installed, updated or removed.
struct Program {
  std::string name;
  std::string code = {};               // of the product; empty for all
  bool isBackground = false;           // the maker's own, which the panel ends without a question
  std::set<std::string> ignored = {};  // signals that don't end it
};

// The key of the user's preferences in the client's preference store.
inline constexpr char kPreferences[] = "com.velto.vorq.apps/Apps_Panel_Pref";

struct User {
  std::map<std::string, host::Feature> features;  // by their names in his account
  int editionsBehind = 0;                         // how much older the maker's offer for him is
  std::string oldPreferences = {};                // that an older panel has stored
  bool isStoreDamaged = false;                    // his stored preferences may be damaged
};

// What a life finds around the panel, as plain data. The stand-in client answers from it, and the
// laws ask it. It begins as the plain one, and changes with the steps of the story.
struct World {
  static constexpr int kEditions = 7;

  World();

  // Makes the change with this name. All changes are in WorldChanges.cpp.
  void change(const std::string& name);
  // Returns the names of the changes that a world can have from its start.
  static std::vector<std::string> dimensions();

  // Has the stand-in client answer from this world from now on.
  void showTo(host::Desktop& desktop) const;

  // Returns the last edition that the maker offers the user.
  int editionFor(const std::string& user) const;
  // Returns the rows that the catalogue has now for this user and machine.
  std::vector<std::string> rows() const;
  bool isOffered(const std::string& row) const;
  // Returns the rows that the catalogue will ever have.
  std::vector<std::string> allRows() const;
  // Returns the version of the row. Null when there is none.
  const Version* find(const std::string& row) const;
  // Returns the row that the client was launched to install, for whoever is signed in. Empty when
  // it wasn't launched for that, or is open as a whole by now.
  std::string launchTask() const { return launchMode == kInstaller ? launchRequest : ""; }
  // Whether the feature is off for the user who is signed in.
  bool isSwitchedOff(const std::string& feature) const;
  // Signs in the user with this name. Without a name, the last user signs in again.
  void signIn(const std::string& name);
  // Has the maker withdraw the version.
  void withdraw(const std::string& row);
  // Returns the catalogue that the maker has now for the user.
  std::string catalogue() const;
  // Whether the client has a copy of the catalogue that isn't the maker's present one.
  bool isCopyOld() const;
  // Has the client replace its copy of the catalogue, if it keeps one.
  void renewCopy();

  std::vector<Version> versions;
  std::vector<Version> components;  // what others need; they have no rows
  std::vector<Version> tools;       // which are installed already; only their updates have rows
  std::vector<Update> updates;
  std::vector<Program> programs;
  std::map<std::string, User> users;
  std::string launchMode = {};        // of the first start, until the whole client is opened
  std::string launchRequest = {};     // the version that the client is launched to install, if any
  std::string user = "Ann";           // who is signed in, or was last
  int edition = 0;                    // it grows: with each come new versions, builds and updates
  bool isEmpty = false;               // the catalogue has only components
  bool hasNoComponents = false;       // the catalogue has lost its components
  UpdateDialog updateAllDialog = {};  // before an "update all"
  std::string copy = {};              // the catalogue as the client has it, if it keeps a copy
  bool areUpdatesSuppressed = false;  // on this machine
  bool areUpdatesForbidden = false;   // by the machine's administrator, also those by "Setup"
  bool isChannelOff = false;          // the user has switched off DRAW 1.0's updates
  bool heedsLanguages = false;        // the interface layer counts products only in their language
  bool keepsExtras = false;           // what the interface layer removes leaves its extras
  bool keepsOldCheck = false;         // told not to look again, the updater repeats its last answer
  bool isSetupHasty = false;          // "Setup" records a product before it has installed it
  bool freesLock = false;             // the interface layer does so when an install ends
  bool hasWatcher = false;            // another program refreshes the panel after each install
  bool isBusy = false;                // the panel's threads get in each other's way
};

}  // namespace test
