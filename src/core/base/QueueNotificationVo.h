#pragma once

#include <deque>
#include <memory>

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

struct QueueNotificationVo;

// Whose turn it is in a queue, and who waits in it. Its jobs leave it themselves.
struct JobLine {
  std::deque<const QueueNotificationVo*> waiting;
  const QueueNotificationVo* active = nullptr;
};

// A job for the session job queues. It belongs to its sender, who makes another one for another
// queue. At the latest it leaves its queue when it is destroyed, and sends nothing then: whoever
// deletes what owns jobs calls `GlobalSessionData::startWaitingJobs`.
struct QueueNotificationVo {
  enum queueTypes {
    UPDATE_DOWNLOADS = 0,
    PRODUCT_SESSIONS = 2,  // and the installs of update sessions
    POPUPS = 3,
    HEADER_BAR = 4,
  };

  QueueNotificationVo(queueTypes queueType, PendingNotification notification = {})
      : queueType(queueType), notification(notification) {}
  ~QueueNotificationVo() { leave(); }
  QueueNotificationVo(const QueueNotificationVo&) = delete;
  QueueNotificationVo& operator=(const QueueNotificationVo&) = delete;

  const queueTypes queueType;
  // Sent when the job becomes active.
  PendingNotification notification;

 private:
  friend class JobQueue;
  void leave() const {
    if (line == nullptr) return;
    std::erase(line->waiting, this);
    if (line->active == this) line->active = nullptr;
  }

  std::shared_ptr<JobLine> line;  // may outlive the queue; null before the job was in one
};

}  // namespace velto::ProductsPanel
