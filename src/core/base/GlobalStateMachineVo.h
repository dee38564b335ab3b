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
  PendingNotification completion;
  // These count in an updates run only.
  bool flag1 = false;  // the updates are known: asks for no new check
  bool flag2 = false;  // the list refresh's `isFullRefresh`
  bool flag3 = false;  // the second flag of resolving all products
  int workflowType = FULL_RUN;
};

}  // namespace velto::ProductsPanel
