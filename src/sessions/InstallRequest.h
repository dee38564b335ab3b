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

// All that was said about the install or the update of a row: who has asked for it and how, and
// what the user has answered since. The session keeps it, and passes it on to a new session that
// tries again.
struct InstallRequest {
  // The requests of other applications that the install serves. They wait again if the user signs
  // out before it is done.
  std::vector<QZMInputParams> origins = {};
  // The names of the container's lists of actions before and after the install. Each application
  // that has asked for the install may name one.
  std::set<std::string> actionLists = {};
  // The questions that the user isn't asked any more. He has answered them for this product, or has
  // begun an "update all", which needs no dialog for them.
  std::set<InstallQuestion> answeredQuestions = {};
  // The check boxes of the dialog about an update, as the user has left them or as the catalogue
  // proposes them.
  DialogAnswers presetOptions = {};
  // The base versions of the older versions that the install removes. Not set until that is
  // decided. Versions that are installed after that aren't removed.
  std::optional<std::set<ProductKey>> olderVersions = {};
  // What is known about processes in the way of the install. The installer is told, too.
  ConflictingProcessVO conflictingProcesses = {};
  // An "update all" has already looked for running processes in the way. That counts for the first
  // try only, and only until the user is asked something, by the panel or for a password.
  bool areProcessesChecked = false;
  // How many password prompts there had been when this request was made.
  int promptsBefore = PasswordPrompt::count();
  // The list shows the row as waiting already, together with the other rows of an "update all".
  bool isShownWaiting = false;
  // The install was started because another product refers to this one.
  bool isReferencedInstall = false;
  // The install tries again what has failed in an earlier session, perhaps with the product's older
  // build. Only usage events need to know.
  bool isFallback = false;
  // Whether the install may undo a later patch. It may if the user has chosen the version among the
  // older ones, or another application has named it.
  bool mayUndoPatch = false;

  // Whether the next check for conflicting processes can be left out, since an "update all" has
  // just made one. True only once.
  [[nodiscard]] bool takeProcessCheck();
  // Adds what another request for the same install wants: its origins and its action lists.
  void join(const InstallRequest& other);
  // Has `origins` wait again, since the user signs out before the install is done.
  void putBack() const;
};

// The body of the notification "INIT_UNINSTALL_WORKFLOW" with the type "AppUpdate". With it an
// install asks for the removal of an older version.
struct OlderVersionUninstallRequest {
  // The key of the install's native session.
  std::string parentSessionId;
  ProductSessionData* productSessionData = nullptr;
  // Whether the install wants to be told when the removal has ended.
  bool notifyParentSession = true;
  // What the install knows about conflicting processes.
  ConflictingProcessVO conflictingProcesses = {};
};

// Starts the install of the row's product, unless something speaks against it.
void requestInstall(ProductSessionData* row, InstallRequest request = {});

// Whether the install must not begin, since a beta version of the product is installed. Then also
// shows that in the row, as an error.
bool refuseBesideBetaVersion(SingleProductSession* session);

// Has the actions in these lists done. `phase` is the notification for those before the install, or
// for those after it.
void performActions(Signal<ProductSessionData> phase, ProductSessionData* row,
                    const std::set<std::string>& actionLists);

// Whether one of these action lists opens the product as soon as it is installed.
bool willLaunch(const std::set<std::string>& actionLists);

}  // namespace velto::ProductsPanel
