#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the panel load its data. Starts a full run, or continues one that has stopped because of an
// error or until a user signs in. Does nothing when the run has ended: to load everything again,
// call `doFullRefresh`.
//
// If nobody is signed in, or a refresh of everything is waiting, all data is reset first, and a new
// run starts in any case.
class ExecuteAppsPanelWorkflowCommand : public BaseCommand {
 public:
  ExecuteAppsPanelWorkflowCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
