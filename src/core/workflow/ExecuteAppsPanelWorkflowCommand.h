#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts a full run, or continues one that waits for the user. When nobody is signed in, or a
// refresh of everything was asked for, it resets all data first.
class ExecuteAppsPanelWorkflowCommand : public BaseCommand {
 public:
  ExecuteAppsPanelWorkflowCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
