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
        extras(folder + "/Extras.xml"),
        languages(folder + "/Languages.xml"),
        patched(folder + "/Patched.xml"),
        updated(folder + "/Updated.xml"),
        diskImages(folder + "/DiskImages.xml"),
        currentUser(&accounts.try_emplace("Ann", "Ann", folder).first->second) {}

  // Returns the user who is signed in, or who was signed in last.
  Account& user() const { return *currentUser; }
  // Returns the user with this name, who is made when he is first asked for. Only the client's own
  // thread may do that.
  Account& accountOf(const std::string& name) {
    return accounts.try_emplace(name, name, folder + "/Users/" + name).first->second;
  }
  // Makes this user the one whom `user` returns.
  void changeUser(const std::string& name) { currentUser = &accountOf(name); }
  // Returns the catalogue that the maker has for the user who is signed in.
  const Catalogue& offer() const { return user().catalogue ? *user().catalogue : catalogue; }

  // Forgets all that only the panel's window knows.
  void forgetView() {
    products.clear();
    category.set("");
    globalError.set("");
    dialog.set("");
  }

  const std::string folder;              // the client's own, below the platform root
  std::atomic<bool> isUserThere = true;  // whether somebody is signed in
  std::atomic<bool> isQuitEnabled = true;
  std::atomic<bool> isSignOutEnabled = true;
  Sessions sessions;
  // The path of the application that is installed under each code: an installer code, a package
  // code or a bundle id.
  TextStore installed;
  // The installer code of the product that each further payload is from, by the payload's own code.
  // They may stay when the product is removed.
  TextStore extras;
  // The language in which each code is installed. A code that isn't here is installed for all
  // languages.
  TextStore languages;
  // The patch of each installed code that has one. Another program has applied it. It is lost when
  // the product is removed or installed again.
  TextStore patched;
  // For each installed update, the installer codes of the products that it is for.
  TextStore updated;
  // The disk image that is mounted in each folder. It stays until the plug-in has it unmounted.
  TextStore diskImages;
  DeploymentLock deploymentLock;
  // Whether the interface layer frees the deployment lock by itself when an install ends. The
  // plug-in has it freed anyway.
  std::atomic<bool> isLockFreedAfterInstall = false;
  // The applications that are in the way of the interface layer's installer, as it names them:
  // "block:Alpha{|}warn:Beta". The installer waits until this is empty or, with `isAskingOnce`,
  // until it is told to go on.
  YELMUtils::SharedText blockingProcesses;
  // Whether the installer ignores `blockingProcesses` once it has been told to go on.
  std::atomic<bool> isAskingOnce = false;
  YELMUtils::SharedText foundUpdates;  // what the updater found when it last looked
  // How long each message that `Desktop::deliver` sends takes to reach the plug-in.
  std::atomic<int> latencyMs = 0;
  // How often each message that `Desktop::deliver` sends reaches the plug-in.
  std::atomic<int> copies = 1;
  // The exit code of the interface layer's installer. With `kLacksComponents` it installs all but
  // some components that are only recommended. With any other one but 0 it changes nothing.
  std::atomic<int> installerError = 0;
  static constexpr int kLacksComponents = 6;
  // Whether the interface layer loses its helper at each removal. Then it says in a message of its
  // own that the removal has failed, and the installer's run has no other end.
  std::atomic<bool> isHelperLost = false;
  // Whether the network answers each download with its own page, on which the user has to sign in
  // first.
  std::atomic<bool> isSignInPageShown = false;
  std::atomic<bool> isViewOpen = false;  // whether the panel's window is open
  // Whether the container shows products and dialogs itself, as it does in some launch modes.
  std::atomic<bool> isContainerTheView = false;
  ProductList products;
  // The category of products that the list is restricted to. Empty when it shows all of them.
  YELMUtils::SharedText category;
  // The error that the panel shows instead of its list, as a document. Empty when there is none.
  YELMUtils::SharedText globalError;
  // The dialog that the panel shows, as a document. Empty when there is none.
  YELMUtils::SharedText dialog;
  // Whether the panel's preferences tab can be used.
  std::atomic<bool> arePreferencesEnabled = false;
  // Whether the container's dialog for the credentials of the network proxy is open.
  std::atomic<bool> isProxyDialogShown = false;
  // The container's alert that there is no network, as a document. Empty when there is none.
  YELMUtils::SharedText alert;

  // Whether the interface layer counts a product as installed only in its own language. A real one
  // does; here it is off unless a test needs it.
  std::atomic<bool> isLanguageHeeded = false;
  // Whether the interface layer's installer leaves the extras of a product that it removes, unless
  // it is told to remove them, too.
  std::atomic<bool> areExtrasKept = false;
  // Whether the updater answers with the updates that it found last when it is told to skip the
  // check. A real one does; here it is off unless a test needs it.
  std::atomic<bool> isOldCheckKept = false;

  // What the maker's services offer. Set these members only while the plug-in does nothing.

  Catalogue catalogue = sampleText("Catalogue.xml");
  // The container's copy of the catalogue, which may be older than what the maker offers. Empty
  // when the container has none: then the plug-in downloads the catalogue.
  YELMUtils::SharedText catalogueCopy;
  std::string icons = sampleText("Icons.xml");
  std::string updates = sampleText("Updates.xml");
  // The languages of each medium that is for several, by the product's channel, such as "AAAA-1.0".
  // A medium that isn't here is for all languages.
  std::map<std::string, std::vector<std::string>> mediumLanguages;
  // Which processes are in the way of which product, as the maker's service tells it.
  std::string conflictingProcesses = sampleText("ConflictingProcesses.xml");

 private:
  std::map<std::string, Account> accounts;  // by the user's name
  std::atomic<Account*> currentUser;
};

}  // namespace host
