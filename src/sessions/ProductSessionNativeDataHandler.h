#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Passes each result of a product session's native session on to the command that handles it.
class ProductSessionNativeDataHandler : public BaseCommand {
 public:
  ProductSessionNativeDataHandler();

 private:
  void run(const NotificationDataVO* record);
};

}  // namespace velto::ProductsPanel
