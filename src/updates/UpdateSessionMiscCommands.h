#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// The first and the last step of an update session, and the plain "update all": it asks nothing,
// and each product's session looks after itself.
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
