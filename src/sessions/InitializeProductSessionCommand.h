#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the install or the removal of one product. It checks whether that may begin, opens a
// session, and hands it to the state machine that drives it.
class InitializeProductSessionCommand : public BaseCommand {
 public:
  InitializeProductSessionCommand();

 private:
  void initDownloadWorkflow(ProductSessionData* row);
  // Starts a removal. A request comes from an install, which replaces this older version. Without
  // one the user has asked for the removal.
  void initUninstallWorkflow(ProductSessionData* row, const OlderVersionUninstallRequest* request);
};

}  // namespace velto::ProductsPanel
