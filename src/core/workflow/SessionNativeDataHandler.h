#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Hands a result of the interface layer to the update sessions or the product sessions, as its
// session key tells.
class SessionNativeDataHandler : public BaseCommand {
 public:
  SessionNativeDataHandler();

 private:
  void run(const NotificationDataVO* record);
};

}  // namespace velto::ProductsPanel
