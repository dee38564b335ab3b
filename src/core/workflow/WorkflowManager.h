#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Does the work of a run's current state, when `StateManager` asks for it. What others answer to
// that comes back to `StateManager`, as a notification of its own.
class WorkflowManager : public BaseCommand {
 public:
  WorkflowManager();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
