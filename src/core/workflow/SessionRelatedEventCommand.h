#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// What concerns the sessions as a whole: it cancels them all, or those in an error, and does what
// had to wait for the last one to end.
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
