#pragma once

#include <map>
#include <string>

#include "catalog/ConflictingProcessVO.h"
#include "catalog/UpdateDialogData.h"

namespace velto::ProductsPanel {

// What the install or the update of a row is asked for with, when the user hasn't just clicked it.
// `requestInstall` hands it over, and it counts for that one session.
struct InstallRequest {
  // The container's list of what to do before and after the install.
  std::string actionList = {};
  // Answers to the dialogs: "1" or "0".
  std::map<DialogOption, std::string> presetOptions = {};
  // Processes in the way that were looked for already.
  ConflictingProcessVO conflictingProcesses = {};
  bool isPartOfUpdateAll = false;
  // Another product refers to this one.
  bool isReferencedInstall = false;
  // With the older build, after a failure: nothing is asked twice.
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

// Has the actions done that the list has for before or after the install. Does nothing without one.
void performActions(Signal<ProductSessionData> phase, ProductSessionData* row,
                    const std::string& actionList);

}  // namespace velto::ProductsPanel
