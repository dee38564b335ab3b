#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Adds jobs to the queues in which sessions, dialogs and the header bar's rows wait for their turn,
// and removes them. When a job's turn comes, its `notification` is sent, which starts the work.
class SessionJobQueueCmds : public BaseCommand {
 public:
  SessionJobQueueCmds();

 private:
  // Adds the job to its queue, and starts it when no other one is active.
  void addJobInSessionQueue(QueueNotificationVo* job);
  // Removes the job from its queue. If it is the active one, reports it as complete, so that the
  // next one starts.
  void removeJobFromSessionQueue(const QueueNotificationVo* job);
  // Ends the turn of the active job: removes it from its queue, and starts the next one. Does
  // nothing for a job that still waits.
  void handleJobCompleteNotification(const QueueNotificationVo* job);
};

}  // namespace velto::ProductsPanel
