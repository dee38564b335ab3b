#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Answers the notifications that concern all sessions. It cancels all of them, or those that have
// stopped with an error. When a session closes, it starts what had to wait for that, such as a
// refresh.
class SessionRelatedEventCommand : public BaseCommand {
 public:
  SessionRelatedEventCommand();

 private:
  void handleSessionStartNotification();
  void handleSessionCloseNotification();
  void handleQuitAllSessionsNotification();
  void handleCancelAllSessionsNotification();
  void cancelAllErrorStateSessions(const RefreshRequest* refresh);
};

}  // namespace velto::ProductsPanel
