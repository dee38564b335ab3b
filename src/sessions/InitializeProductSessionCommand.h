#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the install or the removal of one product: opens a session, and hands it to the state
// machine that drives it. If the work can't begin, there is no session, and usually no error is
// shown.
//
// An app update, which replaces an older version, is such an install. All other updates are started
// by `InitUpdateSessionCommand`.
class InitializeProductSessionCommand : public BaseCommand {
 public:
  InitializeProductSessionCommand();

 private:
  // Starts the install that `row->nextRequest` describes, and clears that. If no session can be
  // opened, the row shows no error.
  void initDownloadWorkflow(ProductSessionData* row);
  // Starts the removal of the row's product. `request` comes from the install that has asked for
  // it, and is null for a removal by the user. While somebody works on the row, a removal by the
  // user usually waits for the end of that work. An install waits only for work that is about to
  // end, and otherwise goes on without the removal.
  void initUninstallWorkflow(ProductSessionData* row, const OlderVersionUninstallRequest* request);
};

}  // namespace velto::ProductsPanel
