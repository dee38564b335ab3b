#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// What concerns the sessions as a whole: it cancels them all, or those in an error, and does what
// had to wait for the last one to end.
class SessionRelatedEventCommand : public BaseCommand {
 public:
  SessionRelatedEventCommand();
  void execute(const INotification& notification) override;

 private:
  static const Handler<SessionRelatedEventCommand> kHandlers[5];

  // No body is read.
  void handleSessionStartNotification(const INotification&);
  void handleSessionCloseNotification(const INotification&);
  void handleQuitAllSessionsNotification(const INotification&);
  void handleCancelAllSessionsNotification(const INotification&);
  void cancelAllErrorStateSessions(const INotification&);
};

}  // namespace velto::ProductsPanel
