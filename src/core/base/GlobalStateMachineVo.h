#pragma once

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

// What a run of the global state machine is to do.
struct GlobalStateMachineVo {
  enum WorkflowType {
    FULL_RUN = 0,     // loads all that the panel shows
    UPDATES_RUN = 2,  // only looks for updates
  };

  // Takes over all members of the other request. Does nothing for null.
  void copyInstance(const GlobalStateMachineVo* from) {
    if (from) *this = *from;
  }

  // Sent when an updates run ends. Before its body is deleted,
  // `GlobalSessionProxy::forgetRequester` has to be called.
  PendingNotification completion = {};

  // For an updates run: whether the updater reports what it found last, instead of asking its
  // server again.
  bool skipNewCheck = false;
  // For an updates run: whether the window gets the whole list at the end, or only the rows without
  // an open session.
  bool isFullRefresh = false;
  // Has no effect: the rows of stand-alone updates are always resolved.
  bool skipStandAlonePatches = false;
  // For an updates run: whether the products are refreshed even if the run fails.
  bool isForProducts = false;
  WorkflowType workflowType = FULL_RUN;
};

}  // namespace velto::ProductsPanel
