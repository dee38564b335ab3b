#pragma once

#include <deque>
#include <memory>

#include "core/base/Signal.h"

namespace velto::ProductsPanel {

struct QueueNotificationVo;

// The jobs of one queue: the one whose turn it is, and those that wait. A job that is destroyed
// removes itself here.
struct JobLine {
  std::deque<const QueueNotificationVo*> waiting;
  const QueueNotificationVo* active = nullptr;
};

// A job: a place in one of the queues where sessions, dialogs or rows wait for their turn. It
// belongs to its sender, who needs one for each queue.
//
// A job leaves its queue when it is destroyed, but doesn't start the next one. So whoever deletes
// the owner of jobs calls `GlobalSessionData::startWaitingJobs`.
struct QueueNotificationVo {
  // The queues. Each is for one kind of work, and only one job of a queue is active at a time.
  enum queueTypes {
    UPDATE_DOWNLOADS = 0,  // the queue of update sessions that want to download
    PRODUCT_SESSIONS = 2,  // the queue of installs, updates and removals that want to begin
    POPUPS = 3,            // the queue of dialogs
    HEADER_BAR = 4,        // the queue of rows that want to show their progress in the header bar
  };

  QueueNotificationVo(queueTypes queueType, PendingNotification notification = {})
      : queueType(queueType), notification(notification) {}
  ~QueueNotificationVo() { leave(); }
  QueueNotificationVo(const QueueNotificationVo&) = delete;
  QueueNotificationVo& operator=(const QueueNotificationVo&) = delete;

  const queueTypes queueType;
  // Sent when it is this job's turn.
  PendingNotification notification;

 private:
  friend class JobQueue;
  // Removes the job from its queue, if it is in one. Doesn't start the next job.
  void leave() const {
    if (line == nullptr) return;
    std::erase(line->waiting, this);
    if (line->active == this) line->active = nullptr;
  }

  // All jobs of the queue that this job is in, or was in last. A job that is destroyed removes
  // itself from this list. Shared, since the queue may be destroyed before its jobs. Null until the
  // job is added to a queue.
  std::shared_ptr<JobLine> line;
};

}  // namespace velto::ProductsPanel
