#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// The queues in which sessions, popups and the header bar's rows wait for their turn. Each type of
// job has a queue, and one job of each type is active. Whoever queues a job owns it.
class SessionJobQueueCmds : public BaseCommand {
 public:
  SessionJobQueueCmds();
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
