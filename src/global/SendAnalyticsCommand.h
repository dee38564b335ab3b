#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Sends usage events to the host's analytics extension. Fills in the sender's record what is known
// from the session or the row that an event is about. The success of an update is reported only
// once.
class SendAnalyticsCommand : public BaseCommand {
 public:
  SendAnalyticsCommand();

 private:
  void run(ETSInfoVO* event);
};

}  // namespace velto::ProductsPanel
