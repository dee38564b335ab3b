#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the update of one row's product: in an update session or, for a "zvPackage", in a product
// session, where "Setup" does the work. Updates that follow an install are started here, too.
class InitUpdateSessionCommand : public BaseCommand {
 public:
  InitUpdateSessionCommand();

 private:
  void run(const UpdateStateMachineVo* request);
};

}  // namespace velto::ProductsPanel
