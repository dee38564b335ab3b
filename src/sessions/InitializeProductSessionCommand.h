#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the install or the removal of one product. It checks whether that may begin, opens a
// session, and hands it to the state machine that drives it.
class InitializeProductSessionCommand : public BaseCommand {
 public:
  InitializeProductSessionCommand();

 private:
  // Starts the install that `row->nextRequest` describes, and clears that. If no session can be
  // opened, the row shows no error.
  void initDownloadWorkflow(ProductSessionData* row);
  // Starts the removal of the row's product. If somebody works on the row, the removal may be
  // refused, or may begin by itself when that work has ended. `request` comes from an install that
  // replaces this older version. It is null for any other removal.
  void initUninstallWorkflow(ProductSessionData* row, const OlderVersionUninstallRequest* request);
};

}  // namespace velto::ProductsPanel
