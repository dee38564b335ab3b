#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Passes each result that the interface layer sends about an update session to the command that
// handles it. `SessionNativeDataHandler` picks these results out of the host messages.
class HandleUpdateSessionNativeData : public BaseCommand {
 public:
  HandleUpdateSessionNativeData();

 private:
  void run(const NotificationDataVO* result);
};

}  // namespace velto::ProductsPanel
