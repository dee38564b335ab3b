#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Does what the current state of a run asks for. Only `StateManager` sends its notification.
class WorkflowManager : public BaseCommand {
 public:
  WorkflowManager();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
