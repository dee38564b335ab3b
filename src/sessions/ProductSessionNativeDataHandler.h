#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Hands each result of a product session's native session to whoever deals with it.
class ProductSessionNativeDataHandler : public BaseCommand {
 public:
  ProductSessionNativeDataHandler();

 private:
  void run(const NotificationDataVO* record);
};

}  // namespace velto::ProductsPanel
