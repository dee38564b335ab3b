#pragma once

#include <map>
#include <set>
#include <string>

#include "catalog/ConflictingProcessVO.h"
#include "catalog/UpdateDialogData.h"

namespace velto::ProductsPanel {

// What the install or the update of a row is asked for with, and all that the user says about it
// from then on. Its session keeps it, and hands it on when another one has to try again.
struct InstallRequest {
  // The container's lists of what to do before and after the install, one for each application that
  // has asked for it.
  std::set<std::string> actionLists = {};
  // How the user left the check boxes of a dialog: "1" or "0". Nothing before he saw them.
  std::map<DialogOption, std::string> presetOptions = {};
  // Processes in the way that were looked for already.
  ConflictingProcessVO conflictingProcesses = {};
  // An "update all" has asked the user.
  bool isPartOfUpdateAll = false;
  // Another product refers to this one.
  bool isReferencedInstall = false;
  // Tried again, with the older build if there is one.
  bool isFallback = false;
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

// Has the actions done that the lists have for before or after the install.
void performActions(Signal<ProductSessionData> phase, ProductSessionData* row,
                    const std::set<std::string>& actionLists);

// Whether one of the applications wants the product opened as soon as it is there.
bool willLaunch(const std::set<std::string>& actionLists);

}  // namespace velto::ProductsPanel
