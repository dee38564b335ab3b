#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the client's launch arguments. They start the panel at first, and come again whenever the
// client is launched while it is running. Each time they may ask to install or remove a product,
// which begins at once if the panel has loaded its list.
class RelaunchWorkflowHandler : public BaseCommand {
 public:
  RelaunchWorkflowHandler();

 private:
  void run(const NotificationDataVO* message);
};

}  // namespace velto::ProductsPanel
