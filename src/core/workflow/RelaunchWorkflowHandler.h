#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the launch arguments. The first ones start the panel; all can ask for a product.
class RelaunchWorkflowHandler : public BaseCommand {
 public:
  RelaunchWorkflowHandler();

 private:
  void run(const NotificationDataVO* message);
};

}  // namespace velto::ProductsPanel
