#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts a run, or wakes the one that rests. Without a user, and when a refresh was asked for, it
// forgets all data first.
class ExecuteAppsPanelWorkflowCommand : public BaseCommand {
 public:
  ExecuteAppsPanelWorkflowCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
