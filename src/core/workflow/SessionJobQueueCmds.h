#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Adds jobs to the queues in which sessions, dialogs and the header bar's rows wait for their turn,
// and removes them.
class SessionJobQueueCmds : public BaseCommand {
 public:
  SessionJobQueueCmds();

 private:
  // Adds the job to its queue, and starts it when no other one is active.
  void addJobInSessionQueue(QueueNotificationVo* job);
  // Removes the job from its queue. When it is the active one, sends the notification that it is
  // complete instead.
  void removeJobFromSessionQueue(const QueueNotificationVo* job);
  // Ends the job if it is the active one, and starts the next.
  void handleJobCompleteNotification(const QueueNotificationVo* job);
};

}  // namespace velto::ProductsPanel
