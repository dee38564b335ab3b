#pragma once

#include <atomic>
#include <map>
#include <string>
#include <vector>

#include "host/Account.h"
#include "host/Catalogue.h"
#include "host/DeploymentLock.h"
#include "host/Documents.h"
#include "host/ProductList.h"
#include "host/Sessions.h"
#include "host/TextStore.h"
#include "yelmutils/SharedText.h"

namespace host {

// What the plug-in's companions know. Any thread may use it.
struct State {
  explicit State(const std::string& folder)
      : folder(folder),
        sessions(folder + "/Sessions"),
        installed(folder + "/Installed.xml"),
        languages(folder + "/Languages.xml"),
        patched(folder + "/Patched.xml"),
        updated(folder + "/Updated.xml"),
        currentUser(&accounts.try_emplace("Ann", "Ann", folder).first->second) {}

  // Who is signed in, or was last.
  Account& user() const { return *currentUser; }
  // Made when it is first asked for, which only the client's own thread does.
  Account& accountOf(const std::string& name) {
    return accounts.try_emplace(name, name, folder + "/Users/" + name).first->second;
  }
  void changeUser(const std::string& name) { currentUser = &accountOf(name); }
  // The catalogue that the maker has for the user.
  const Catalogue& offer() const { return user().catalogue ? *user().catalogue : catalogue; }

  // All that only the panel's view knows.
  void forgetView() {
    products.clear();
    globalError.set("");
    dialog.set("");
  }

  const std::string folder;  // of the client, below the platform root
  std::atomic<bool> isUserThere = true;
  std::atomic<bool> isQuitEnabled = true;
  std::atomic<bool> isSignOutEnabled = true;
  Sessions sessions;
  TextStore installed;  // the application of each installed code
  TextStore languages;  // the one of each installed code; a code that isn't here speaks all
  // The patch of each installed code that has one. Another installer brings it; it goes with the
  // product, and when that is installed again.
  TextStore patched;
  TextStore updated;  // the codes that each installed update is for
  DeploymentLock deploymentLock;
  // Applications that are in an installer's way, as it names them: "block:Alpha{|}warn:Beta". It
  // waits until they are gone, or only until it is told to go on.
  YELMUtils::SharedText blockingProcesses;
  std::atomic<bool> isAskingOnce = false;
  YELMUtils::SharedText foundUpdates;  // what the updater found when it last looked
  // How long each message and result takes to reach the plug-in, and how often it comes.
  std::atomic<int> latencyMs = 0;
  std::atomic<int> copies = 1;
  // What each run of the interface layer's installer ends with, when it isn't 0.
  std::atomic<int> installerError = 0;
  // The network answers each download with it, until the user has signed in there.
  std::atomic<bool> isSignInPageShown = false;
  std::atomic<bool> isViewOpen = false;
  std::atomic<bool> isContainerTheView = false;  // as in some launch modes
  ProductList products;
  YELMUtils::SharedText globalError;  // what the panel shows in place of its list, as a document
  YELMUtils::SharedText dialog;       // the last one that the panel showed, as a document
  std::atomic<bool> arePreferencesEnabled = false;
  std::atomic<bool> isProxyDialogShown = false;  // the container's, for the proxy's credentials
  YELMUtils::SharedText alert;                   // the container's, without a network

  // What a real interface layer does: it counts a product as installed only in its own language,
  // and its updater, told to skip the check, answers what it found last. Off where a test doesn't
  // say so.
  std::atomic<bool> isLanguageHeeded = false;
  std::atomic<bool> isOldCheckKept = false;

  // What the maker's services offer. To be set while the panel rests.
  Catalogue catalogue = sampleText("Catalogue.xml");
  std::string icons = sampleText("Icons.xml");
  std::string updates = sampleText("Updates.xml");
  // What the medium of a product for several languages speaks, by its channel, such as "AAAA-1.0".
  // One that isn't here speaks all.
  std::map<std::string, std::vector<std::string>> mediumLanguages;
  // Which processes are in the way of a product.
  std::string conflictingProcesses = sampleText("ConflictingProcesses.xml");

 private:
  std::map<std::string, Account> accounts;  // by the user's name
  std::atomic<Account*> currentUser;
};

}  // namespace host
