#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the client's launch arguments, which come again whenever the client is launched again. The
// first ones start the panel. All of them may ask for a product.
class RelaunchWorkflowHandler : public BaseCommand {
 public:
  RelaunchWorkflowHandler();

 private:
  void run(const NotificationDataVO* message);
};

}  // namespace velto::ProductsPanel
