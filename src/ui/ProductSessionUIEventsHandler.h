#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Handles what the user does in the panel, such as his clicks in the list and his answers to
// dialogs. Tables say what each action leads to.
class ProductSessionUIEventsHandler : public BaseCommand {
 public:
  ProductSessionUIEventsHandler();

 private:
  void run(const NotificationDataVO* message);
};

}  // namespace velto::ProductsPanel
