#pragma once

#include <memory>

#include "core/base/QueueNotificationVo.h"

namespace velto::ProductsPanel {

// A queue for work of one kind. One job is active, the others wait in the order in which they came.
//
// The queue starts a job by sending the job's notification. Whoever receives that may call any
// function of the queue at once, such as to remove the job again.
//
// The queue doesn't own its jobs. A job that is deleted leaves the queue by itself. But then the
// next one doesn't start until somebody calls startNext(), or adds or removes a job.
class JobQueue {
 public:
  // Adds the job, unless it is in the queue already. The queue keeps a pointer to it and no copy.
  // Starts the next job if none is active.
  void add(QueueNotificationVo& job);
  // Removes the job, whether it is active or waits. Does nothing for a job that isn't in the queue.
  // Doesn't end the session that the job belongs to. The next job may start before this returns.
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
