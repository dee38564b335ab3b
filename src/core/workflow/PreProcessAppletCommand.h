#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Prepares each run: opens new global sessions, such as the one for the catalogue, and reads what
// the client and the machine's administrator have configured. What it has read is in
// `GlobalDataProxy` and `ProductsAppConfiguration`. `WorkflowManager` calls for this, and the run
// goes on as soon as it is done.
class PreProcessAppletCommand : public BaseCommand {
 public:
  PreProcessAppletCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
