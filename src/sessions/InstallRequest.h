#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "catalog/BaseProduct.h"
#include "catalog/ConflictingProcessVO.h"
#include "catalog/UpdateDialogData.h"
#include "clients/ElevationManagerClient.h"
#include "core/base/QZMInputParams.h"

namespace velto::ProductsPanel {

class SingleProductSession;

// The questions that the user may be asked before an install.
enum class InstallQuestion {
  REPLACES_VERSION,  // may the new version replace an installed one?
  UNDOES_PATCH,      // may the install undo a patch?
  UPDATE_OPTIONS,    // what becomes of the older versions, and of their settings?
};

// Describes the install or the update of a row: who has asked for it and how, and what the user has
// answered since. The session keeps it, and passes it on to a new session that tries again.
struct InstallRequest {
  // The requests of other applications that the install is for. If the user signs out before it is
  // done, they wait until he has signed in again, and then begin anew. They never get an answer.
  std::vector<QZMInputParams> origins = {};
  // The names of lists of actions, such as "QZPP", which the container keeps. The panel does these
  // actions before and after the install; one of them can be to open the product. Each application
  // that has asked for the install may name one list.
  std::set<std::string> actionLists = {};
  // The questions that the user isn't asked any more. He has answered them for this product, or an
  // "update all" has settled them for all its products.
  std::set<InstallQuestion> answeredQuestions = {};
  // The user's answers in the dialog before an update: whether to take over the settings of older
  // versions, and whether to remove those versions. What he wasn't asked is missing here, or has
  // the catalogue's default.
  DialogAnswers presetOptions = {};
  // The older versions that the install removes, each by its product code and version. Set as soon
  // as there is a session, and changed if the user is asked about them. Versions that are installed
  // later aren't removed, but for patches that "Setup" puts in the place of one of these.
  std::optional<std::set<ProductKey>> olderVersions = {};
  // The processes that mustn't run during the install, as the maker's service named them in an
  // earlier search. They needn't be running now. The installer gets the list in a file.
  ConflictingProcessVO conflictingProcesses = {};
  // Whether an "update all" has already looked for processes in the way, so that the session
  // needn't. That counts for the first try only, and only until the user is asked something, by the
  // panel or for a password.
  bool areProcessesChecked = false;
  // How often the user had been asked for a password when this request was made. If he was asked
  // again since, he may have started programs meanwhile. Then the session looks for processes in
  // the way, even if an "update all" has already done so.
  int promptsBefore = PasswordPrompt::count();
  // Whether the list already shows that the row waits. An "update all" shows that for all its rows
  // at once.
  bool isShownWaiting = false;
  // Whether the product is installed only because the catalogue wants it installed together with
  // another one. It may bring further products with it in the same way.
  bool isReferencedInstall = false;
  // Whether this install tries again what has failed in an earlier session, with the same build or
  // an older one. Only usage events need to know.
  bool isFallback = false;
  // Whether the install may begin although it would undo a later patch of this version. The user is
  // still asked before that happens. True if he has chosen the version from the menu of older
  // versions, or if another application wants this very version although a patch of it is
  // installed.
  bool mayUndoPatch = false;

  // Returns true if the session needn't look for processes in the way now, since an "update all"
  // has just done that. That counts only once: later calls return false.
  [[nodiscard]] bool takeProcessCheck();
  // Adds what another request for the same install wants: its `origins` and its `actionLists`.
  void join(const InstallRequest& other);
  // Has the requests of other applications (`origins`) wait in `GlobalSessionData` until the same
  // user has signed in again. Called when he signs out before the install is done.
  void putBack() const;
};

// Asks for the removal of an older version, on behalf of the install that replaces it. It is the
// body of the notification "INIT_UNINSTALL_WORKFLOW" with the type "AppUpdate".
struct OlderVersionUninstallRequest {
  // The key of the native session of the install.
  std::string parentSessionId;
  // The row of the older version.
  ProductSessionData* productSessionData = nullptr;
  // Whether the install is told when the removal has ended. Always true.
  bool notifyParentSession = true;
  // The processes that mustn't run during the removal, as the maker's service named them in the
  // install's search. They needn't be running now.
  ConflictingProcessVO conflictingProcesses = {};
};

// Starts the install of the row's product. Nothing is installed when that can't begin, for instance
// because the product has no fitting build. If it is installed already, only does what the
// request's action lists want done after an install. If it is being installed, the running install
// takes over the action lists.
void requestInstall(ProductSessionData* row, InstallRequest request = {});

// Refuses to install the product "TRVN" while a beta version of it is installed: shows that error
// in the row, and returns true. Returns false if the install can go on, as it always can for other
// products, and when the installer removes the beta version itself.
bool refuseBesideBetaVersion(SingleProductSession* session);

// Has the panel do the actions in the lists with these names, which it gets from the container.
// `phase` is the notification PERFORM_PRE_INSTALL_ACTIONS_COMMAND for the actions before the
// install, and PERFORM_POST_INSTALL_ACTIONS_COMMAND for those after it.
void performActions(Signal<ProductSessionData> phase, ProductSessionData* row,
                    const std::set<std::string>& actionLists);

// Whether "QZPP" or "QZ-UI" is among these names of action lists: both open the product as soon as
// it is installed. Other lists may do so, too, but the function doesn't look into them.
bool willLaunch(const std::set<std::string>& actionLists);

}  // namespace velto::ProductsPanel
