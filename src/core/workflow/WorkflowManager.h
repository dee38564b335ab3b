#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Does what the current state of a run asks for. Only the StateManager sends for it.
class WorkflowManager : public BaseCommand {
 public:
  WorkflowManager();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
