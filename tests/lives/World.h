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

// In place of a version's languages.
inline constexpr char kAllLanguages[] = "mul";

// The launch mode of a client that starts to install one product.
inline constexpr char kInstaller[] = "wamProductInstall";

inline constexpr char kBusyMachine[] = "busy-machine";

// One version of a product, as the maker offers it.
struct Version {
  std::string row() const { return code + "_" + number; }
  // The updater's name for it.
  std::string channel() const { return code + "-" + number; }
  // By which the interface layer knows it once it is installed, those of the last release first.
  // "Setup" has a database of its own.
  std::vector<std::string> codes() const;
  std::vector<std::string> codesOfFirstRelease() const;
  // The name of what is installed now.
  std::string release() const { return channel() + (isReleasedAnew ? "-anew" : ""); }
  // An installer of the system puts it there, and not one of the maker's.
  bool isPackage() const {
    return installer == Installer::SYSTEM_PACKAGE || installer == Installer::APPLICATION;
  }

  // The one of its languages in which the panel installs it, and knows it when it is there. Empty
  // when it has none for the user.
  std::string languageFor(const std::string& wanted) const;

  int edition = 0;  // of the offer that brings it
  std::string code;
  std::string number;
  Installer installer = Installer::DOWNLOAD_MANAGER;
  std::string base = number;  // the version that it patches
  std::string updated = {};   // the versions in whose place it is offered, such as "1.0-"
  std::vector<std::string> replaced = {};  // those that go for it
  bool asksAboutReplaced = false;  // in the dialog below; else the user only says yes to them all
  UpdateDialog dialog = {};
  std::string upgraded = {};                   // the version that its own medium removes
  std::vector<std::string> incompatible = {};  // rows of older ones, of which no build will do
  // Rows of other products that its medium excludes. It removes them, or can't be installed.
  std::vector<std::string> excluded = {};
  bool removesExcluded = false;
  std::string needed = {};  // a component, in its first version
  std::vector<Reference> references = {};
  std::vector<std::string> languages = {"en_US", "de_DE"};
  bool hasOlderBuild = false;  // for the download manager, which needs nothing
  bool hasNotice = false;      // about privacy
  std::string group = "2015";  // an older one has its versions among the previous ones
  bool isAmongNew = true;      // or else among the previous ones, whatever its group
  std::string platform = "OSX10-64";
  bool needsNewSystem = false;  // this machine has an older one
  bool isReleasedAnew = false;  // under other codes. Others install the first release
  bool isWithdrawn = false;     // the maker offers it no more
};

struct Update {
  int edition;
  std::string name;
  std::vector<std::string> channels;  // of the versions that it is for
  bool needsReboot = false;
};

// The messages by which the panel ends a program.
inline constexpr char kQuitSignal[] = "QuitSignalToProcessRequest";
inline constexpr char kKillSignal[] = "ForceKillSignalToProcessRequest";

// What may run while a product is installed, updated or removed, and is in the way of it.
struct Program {
  std::string name;
  std::string code = {};               // of the product; empty for all
  bool isBackground = false;           // the maker's own, which the panel ends without a question
  std::set<std::string> ignored = {};  // signals that don't end it
};

// Where the client's store has a user's preferences.
inline constexpr char kPreferences[] = "com.velto.vorq.apps/Apps_Panel_Pref";

struct User {
  std::map<std::string, host::Feature> features;  // by their names in his account
  int editionsBehind = 0;                         // the maker's offer for him
  std::string oldPreferences = {};                // that an older panel has stored
  bool isStoreDamaged = false;                    // or may be, until his next choice
};

// What a life finds around the panel, as plain data. The stand-in client answers from it, and the
// laws ask it. It begins as the plain one, and changes with the steps of the story.
struct World {
  static constexpr int kEditions = 7;

  World();

  // Takes a dimension, or something that happens: the names are in WorldChanges.cpp.
  void change(const std::string& name);
  // In which a world may differ from the plain one, all its life.
  static std::vector<std::string> dimensions();

  // From now on the services of this client offer it.
  void showTo(host::Desktop& desktop) const;

  // The last one that the maker offers him.
  int editionFor(const std::string& user) const;
  // What the catalogue has now for this user and machine.
  std::vector<std::string> rows() const;
  bool isOffered(const std::string& row) const;
  // What it will ever have.
  std::vector<std::string> allRows() const;
  const Version* find(const std::string& row) const;
  // What the client installs for whoever is signed in, up to the end of its launch mode. May be
  // empty.
  std::string launchTask() const { return launchMode == kInstaller ? launchRequest : ""; }
  // For the user who is signed in.
  bool isSwitchedOff(const std::string& feature) const;
  // Without a name it is the last user again.
  void signIn(const std::string& name);
  // The maker takes it back.
  void withdraw(const std::string& row);

  std::vector<Version> versions;
  std::vector<Version> components;  // what others need; they have no rows
  std::vector<Version> tools;       // which are there already; only their updates have rows
  std::vector<Update> updates;
  std::vector<Program> programs;
  std::map<std::string, User> users;
  std::string launchMode = {};        // of the first start, until the whole client is opened
  std::string launchRequest = {};     // the version that it is to install, if any
  std::string user = "Ann";           // who is signed in, or was last
  int edition = 0;                    // it grows: with each come new versions, builds and updates
  bool isEmpty = false;               // there are only components
  bool hasNoComponents = false;       // any more
  UpdateDialog updateAllDialog = {};  // before an update of all
  bool hasCopy = false;               // the client has the catalogue already
  bool areUpdatesSuppressed = false;  // on this machine
  bool isChannelOff = false;          // of one version's updates
  bool heedsLanguages = false;        // the interface layer, when it is asked what is installed
  bool keepsOldCheck = false;         // the updater, when it is told not to look anew
  bool isBusy = false;                // the machine: the panel's threads come in each other's way
};

}  // namespace test
