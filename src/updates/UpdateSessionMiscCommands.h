#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Gets administrator rights when an update session begins, and closes its native session at the
// end.
//
// Also handles the click "updateAll" in the list, which starts a session for each product with an
// update. `UpdateAllCommand` handles the clicks for only the current or only the previous versions.
class UpdateSessionMiscCommands : public BaseCommand {
 public:
  UpdateSessionMiscCommands();

 private:
  void handleAcquireElevationCommand(SingleUpdateSession* session);
  void closeUpdateSession(SingleUpdateSession* session);
  void handleUpdateAll();
  void handleCancelUpdateAll();
};

}  // namespace velto::ProductsPanel
