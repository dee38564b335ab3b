#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the panel load its data. When nobody is signed in, or when a refresh of everything was asked
// for, resets all data and starts a new full run. Otherwise starts a run only if none has begun
// since the client's start or the last sign-out. One that has stopped, because of an error or until
// a user signs in, goes on from there. One that has ended isn't repeated: to load everything again,
// call `doFullRefresh`.
class ExecuteAppsPanelWorkflowCommand : public BaseCommand {
 public:
  ExecuteAppsPanelWorkflowCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
