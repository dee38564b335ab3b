#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Where every action of the user arrives. Tables say what each leads to.
class ProductSessionUIEventsHandler : public BaseCommand {
 public:
  ProductSessionUIEventsHandler();

 private:
  void run(const NotificationDataVO* message);
};

}  // namespace velto::ProductsPanel
