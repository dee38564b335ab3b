#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// What goes wrong in an update session, and what the user answers to it.
class UpdateErrorHandlingCommands : public BaseCommand {
 public:
  UpdateErrorHandlingCommands();

 private:
  void handleUpdateError(const char* text);
  void handleUpdateErrorCancel(SingleUpdateSession* session);
  void handleUpdateErrorRetry(SingleUpdateSession* session);
  void handleUpdateErrorAutoRetry(SingleUpdateSession* session);
  void handleConfictingProcessRetry(SingleUpdateSession* session);
  void handleConflictingProcessCancel(SingleUpdateSession* session);
};

}  // namespace velto::ProductsPanel
