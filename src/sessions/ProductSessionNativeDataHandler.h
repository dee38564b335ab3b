#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Gets each result of a product session's native session from `SessionNativeDataHandler`, and
// passes it on to the command that handles it. Only that command looks whether the session is still
// open.
class ProductSessionNativeDataHandler : public BaseCommand {
 public:
  ProductSessionNativeDataHandler();

 private:
  void run(const NotificationDataVO* record);
};

}  // namespace velto::ProductsPanel
