#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// The queues in which sessions, popups and the header bar's rows wait for their turn. Each type of
// job has a queue, and one job of each type is active. Whoever queues a job owns it.
class SessionJobQueueCmds : public BaseCommand {
 public:
  SessionJobQueueCmds();
  void execute(const INotification& notification) override;

 private:
  static const Handler<SessionJobQueueCmds> kHandlers[3];

  // The body is the job.
  void addJobInSessionQueue(const INotification& notification);
  // Ends the active job, drops a waiting one.
  void removeJobFromSessionQueue(const INotification& notification);
  // Ends whatever job of that type is active: only the type of the body counts.
  void handleJobCompleteNotification(const INotification& notification);
};

}  // namespace velto::ProductsPanel
