#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the panel load its data. If nobody is signed in, or a refresh of everything is waiting,
// resets all data and starts a new full run.
//
// Otherwise starts the first run, or continues the current one where it has stopped, because of an
// error or until a user signs in. A run that has ended isn't repeated: to load everything again,
// call `doFullRefresh`.
class ExecuteAppsPanelWorkflowCommand : public BaseCommand {
 public:
  ExecuteAppsPanelWorkflowCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
