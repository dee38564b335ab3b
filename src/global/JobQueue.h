#pragma once

#include <memory>

#include "core/base/QueueNotificationVo.h"

namespace velto::ProductsPanel {

// A queue for work of one kind. One job is active, the others wait in the order in which they came.
//
// A job starts when its notification is sent. The receiver may end the job at once, or add others:
// each function brings the queue in order before it sends, so all of them can be called at any
// time. The queue doesn't own its jobs. One that is deleted leaves the queue, but the next one
// starts only with another call.
class JobQueue {
 public:
  // Adds the job, unless it is in the queue already. Starts the next job if none is active.
  void add(QueueNotificationVo& job);
  // Removes the job, whether it is active or waits. Does nothing for a job that isn't in the queue.
  // The next job may start before this returns.
  //
  // You can still use the session whose job was removed, whatever the next job does: only a reset
  // of all data could delete the session, and none begins while a session is open.
  void remove(const QueueNotificationVo& job);
  // Has the job start next, if it waits in the queue.
  void putFirst(const QueueNotificationVo& job);
  // Removes the job if it is the active one. A job that waits stays. The next job may start before
  // this returns.
  void complete(const QueueNotificationVo& job);
  // Starts the job that has waited longest, unless one is active.
  void startNext();

  // Returns the active job. Null when there is none.
  const QueueNotificationVo* activeJob() const { return line->active; }

  // Returns how many jobs wait. The active one doesn't count.
  int waitingCount() const { return static_cast<int>(line->waiting.size()); }

 private:
  std::shared_ptr<JobLine> line = std::make_shared<JobLine>();
};

}  // namespace velto::ProductsPanel
