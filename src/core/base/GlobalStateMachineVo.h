#pragma once

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

// What a run of the global state machine is to do.
struct GlobalStateMachineVo {
  enum WorkflowType {
    FULL_RUN = 0,     // loads all that the panel shows
    UPDATES_RUN = 2,  // only looks for updates
  };

  // Copies all members of the other request. Does nothing for null.
  void copyInstance(const GlobalStateMachineVo* from) {
    if (from) *this = *from;
  }

  // The notification that is sent when an updates run ends, such as to the install that waits for
  // the run. If the session in its body ends before that, retireSession() drops the notification.
  PendingNotification completion = {};

  // For an updates run: whether the updater only reports what it has found last, and doesn't ask
  // its server again.
  bool skipNewCheck = false;
  // For an updates run: whether the list that it sends to the panel's window at the end has all
  // rows. If not, those that show work in progress are left out.
  bool isFullRefresh = false;
  // Has no effect: the rows of stand-alone updates are always resolved.
  bool skipStandAlonePatches = false;
  // For an updates run: whether the products have to be refreshed even if the run fails, since
  // somebody has asked for that. A run that succeeds always refreshes them.
  bool isForProducts = false;
  WorkflowType workflowType = FULL_RUN;
};

}  // namespace velto::ProductsPanel
