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

// What the user may be asked before an install.
enum class InstallQuestion {
  REPLACES_VERSION,  // may it take the place of an installed one?
  UNDOES_PATCH,      // may it?
  UPDATE_OPTIONS,    // what becomes of the older versions, and of their settings?
};

// What the install or the update of a row is asked for with, and all that the user says about it
// from then on. Its session keeps it, and hands it on when another one has to try again.
struct InstallRequest {
  // What other applications have sent to ask for it. That waits anew when the user signs out before
  // it is done.
  std::vector<QZMInputParams> origins = {};
  // The container's lists of what to do before and after the install, one for each application that
  // has asked for it.
  std::set<std::string> actionLists = {};
  // They aren't asked again. The user has answered them for this product, or has begun an "update
  // all", which needs no dialog for that.
  std::set<InstallQuestion> answeredQuestions = {};
  DialogAnswers presetOptions = {};
  // The older versions that it removes, by their base versions, once that is decided. What is
  // installed later stays.
  std::optional<std::set<ProductKey>> olderVersions = {};
  // What is known of the processes in its way. The installer wants to hear of them, too.
  ConflictingProcessVO conflictingProcesses = {};
  // An "update all" has looked whether any of them runs. That counts for the first try alone, and
  // only until the user is asked something, by the panel or for a password.
  bool areProcessesChecked = false;
  int promptsBefore = PasswordPrompt::count();
  // Its row waits in the list already, together with the others of an "update all".
  bool isShownWaiting = false;
  // Another product refers to this one.
  bool isReferencedInstall = false;
  // Tried again, with the older build if there is one.
  bool isFallback = false;
  // Only for a version that the user has chosen from a menu, or another application has named.
  bool mayUndoPatch = false;

  // Whether this try needs no other look at them. The next one does.
  [[nodiscard]] bool takeProcessCheck();
  // Takes over what others want, who ask for the same.
  void join(const InstallRequest& other);
  // The user goes before it is done. Who asked for it may still want it.
  void putBack() const;
};

// "INIT_UNINSTALL_WORKFLOW" with the type "AppUpdate": removes an older version after an install.
struct OlderVersionUninstallRequest {
  std::string parentSessionId;
  ProductSessionData* productSessionData = nullptr;
  bool notifyParentSession = true;
  // As found for the install.
  ConflictingProcessVO conflictingProcesses = {};
};

// Starts the install, unless it is refused.
void requestInstall(ProductSessionData* row, InstallRequest request = {});

// A beta version may be in the way of one product. Then the row shows that as an error, and this
// says true: the install must not begin.
bool refuseBesideBetaVersion(SingleProductSession* session);

// Has the actions done that the lists have for before or after the install.
void performActions(Signal<ProductSessionData> phase, ProductSessionData* row,
                    const std::set<std::string>& actionLists);

// Whether one of the applications wants the product opened as soon as it is there.
bool willLaunch(const std::set<std::string>& actionLists);

}  // namespace velto::ProductsPanel
