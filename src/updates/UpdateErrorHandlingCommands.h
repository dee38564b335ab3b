#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// What goes wrong in an update session, and what the user answers to it.
class UpdateErrorHandlingCommands : public BaseCommand {
 public:
  UpdateErrorHandlingCommands();
  void execute(const INotification& notification) override;

 private:
  static const Handler<UpdateErrorHandlingCommands> kHandlers[];

  void handleUpdateError(const INotification& notification);
  void handleUpdateErrorCancel(const INotification& notification);
  void handleUpdateErrorRetry(const INotification& notification);
  void handleUpdateErrorAutoRetry(const INotification& notification);
  void handleConfictingProcessRetry(const INotification& notification);
  void handleConflictingProcessCancel(const INotification& notification);
};

}  // namespace velto::ProductsPanel
