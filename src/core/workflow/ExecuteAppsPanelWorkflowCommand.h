#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts a full run. A run that has stopped with an error, or until a user signs in, goes on
// instead. When nobody is signed in, or a refresh of everything was asked for, it resets all data
// first, and always starts a new run.
class ExecuteAppsPanelWorkflowCommand : public BaseCommand {
 public:
  ExecuteAppsPanelWorkflowCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
