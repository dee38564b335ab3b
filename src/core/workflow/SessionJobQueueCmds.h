#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Passes on to the queues in which sessions, popups and the header bar's rows wait for their turn.
class SessionJobQueueCmds : public BaseCommand {
 public:
  SessionJobQueueCmds();

 private:
  // The body is the job. A removal that ends the active one is told as its completion.
  void addJobInSessionQueue(QueueNotificationVo* job);
  void removeJobFromSessionQueue(const QueueNotificationVo* job);
  void handleJobCompleteNotification(const QueueNotificationVo* job);
};

}  // namespace velto::ProductsPanel
