#pragma once

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

// The request for one run of the global state machine.
struct GlobalStateMachineVo {
  enum WorkflowType {
    FULL_RUN = 0,
    UPDATES_RUN = 2,  // refreshes the update information only
  };

  // Null changes nothing.
  void copyInstance(const GlobalStateMachineVo* from) {
    if (from) *this = *from;
  }

  // Sent at the end of an updates run. Whoever deletes its body first calls
  // `GlobalSessionProxy::forgetRequester`.
  PendingNotification completion = {};
  // These count in an updates run only.
  bool skipNewCheck = false;   // the updater tells what it found last
  bool isFullRefresh = false;  // of the list
  bool skipStandAlonePatches = false;
  bool isForProducts = false;  // they are refreshed also when it fails
  WorkflowType workflowType = FULL_RUN;
};

}  // namespace velto::ProductsPanel
