#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Gets administrator rights when an update session begins, and closes its native session at the
// end.
//
// Also does what the click "updateAll" in the list asks for: gets administrator rights, and starts
// a session for each product with an update, of current and previous versions alike. Each session
// asks its own questions. The clicks for only the current or only the previous versions, such as
// "updateAllCurrentVersionClicked", are up to `UpdateAllCommand`.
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
