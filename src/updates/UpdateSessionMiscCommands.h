#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// The first and the last step of an update session, and the plain "update all": it asks nothing,
// and each product's session looks after itself.
class UpdateSessionMiscCommands : public BaseCommand {
 public:
  UpdateSessionMiscCommands();
  void execute(const INotification& notification) override;

 private:
  static const Handler<UpdateSessionMiscCommands> kHandlers[];

  void handleAcquireElevationCommand(const INotification& notification);
  void closeUpdateSession(const INotification& notification);
  void handleUpdateAll(const INotification& notification);
  void handleCancelUpdateAll(const INotification& notification);
};

}  // namespace velto::ProductsPanel
