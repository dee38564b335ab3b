#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Gets administrator rights when an update session begins, and closes its native session at the
// end.
//
// Also does the "update all" that begins with the click "updateAll" in the list. It updates current
// and previous versions alike: it gets administrator rights and starts a session for each product,
// which asks the user itself. The other clicks to update everything lead to `UpdateAllCommand`.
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
