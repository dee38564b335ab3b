#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Reports usage events to the host's analytics extension. What an event lacks is taken from the
// session or row that it is about, and stays in the sender's record. Of each update, only the first
// success counts.
class SendAnalyticsCommand : public BaseCommand {
 public:
  SendAnalyticsCommand();

 private:
  void run(ETSInfoVO* event);
};

}  // namespace velto::ProductsPanel
