#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Prepares a run: opens the global sessions, and reads what the client and the machine's
// administrator have configured.
class PreProcessAppletCommand : public BaseCommand {
 public:
  PreProcessAppletCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
