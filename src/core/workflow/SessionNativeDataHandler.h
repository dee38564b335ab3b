#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Passes a result of the interface layer on to the update sessions or the product sessions,
// whichever its session key belongs to. `BLDataHandlerCommand` sends each result here that isn't
// for a global session.
class SessionNativeDataHandler : public BaseCommand {
 public:
  SessionNativeDataHandler();

 private:
  void run(const NotificationDataVO* record);
};

}  // namespace velto::ProductsPanel
