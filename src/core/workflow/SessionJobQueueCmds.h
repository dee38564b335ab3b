#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// The queues in which sessions, popups and the header bar's rows wait for their turn. Each type of
// job has a queue, and one job of each type is active. Whoever queues a job owns it.
class SessionJobQueueCmds : public BaseCommand {
 public:
  SessionJobQueueCmds();

 private:
  // The body is the job.
  void addJobInSessionQueue(QueueNotificationVo* job);
  // Ends the active job, drops a waiting one.
  void removeJobFromSessionQueue(const QueueNotificationVo* job);
  // Ends whatever job of that type is active: only the type of the body counts.
  void handleJobCompleteNotification(const QueueNotificationVo* job);
};

}  // namespace velto::ProductsPanel
