#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Sends usage events to the host's analytics extension. First completes the sender's record from
// the session or the row that the event is about. The success of an update is reported only once.
// To send an event, call `sendAnalyticsEvent`.
class SendAnalyticsCommand : public BaseCommand {
 public:
  SendAnalyticsCommand();

 private:
  void run(ETSInfoVO* event);
};

}  // namespace velto::ProductsPanel
