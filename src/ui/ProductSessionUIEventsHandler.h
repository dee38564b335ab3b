#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Handles everything that the user does in the panel. Tables say what each action leads to.
class ProductSessionUIEventsHandler : public BaseCommand {
 public:
  ProductSessionUIEventsHandler();

 private:
  void run(const NotificationDataVO* message);
};

}  // namespace velto::ProductsPanel
