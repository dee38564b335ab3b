#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the panel load its data. If a full run is due, or nobody is signed in, resets all data and
// starts a new full run.
//
// Otherwise the last run goes on from where it has stopped, such as at an error. If it is complete,
// nothing happens: to load everything again, call `doFullRefresh`.
class ExecuteAppsPanelWorkflowCommand : public BaseCommand {
 public:
  ExecuteAppsPanelWorkflowCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
