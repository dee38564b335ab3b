#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the panel load its data. A run that has stopped at an error, or to wait for a user, goes on
// from there. One that has ended isn't repeated: to load everything again, call `doFullRefresh`.
//
// If a full run is due, or still nobody is signed in, resets all data and starts a new full run.
class ExecuteAppsPanelWorkflowCommand : public BaseCommand {
 public:
  ExecuteAppsPanelWorkflowCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
