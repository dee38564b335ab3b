#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the launch arguments. The first ones start the panel; all can ask for a product.
class RelaunchWorkflowHandler : public BaseCommand {
 public:
  // The body is a NotificationDataVO, or null.
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
