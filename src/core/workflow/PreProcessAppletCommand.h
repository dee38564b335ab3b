#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Prepares a run: opens global sessions, such as the one for the catalogue, and reads what the
// client and the machine's administrator have configured.
class PreProcessAppletCommand : public BaseCommand {
 public:
  PreProcessAppletCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
