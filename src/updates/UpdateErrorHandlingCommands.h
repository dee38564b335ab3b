#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Handles errors in update sessions, and the user's answers to them, such as Retry and Cancel.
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
