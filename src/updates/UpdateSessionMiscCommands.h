#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Gets administrator rights when an update session begins, and closes its native session at the
// end. Also does the simple kind of "update all", which only gets administrator rights and then
// starts a session for each product.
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
