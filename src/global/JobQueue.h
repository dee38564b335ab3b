#pragma once

#include <memory>

#include "core/base/QueueNotificationVo.h"

namespace velto::ProductsPanel {

// Work of one kind, done one job at a time: one is active, the others wait in the order in which
// they came. A job starts with its notification, whose receiver may end it at once or add others:
// each call sets the queue in order before it sends, so all calls are right at any time. The queue
// borrows its jobs: one that is deleted leaves it, and the next one starts with another call.
class JobQueue {
 public:
  // Does nothing for a job that is there already.
  void add(QueueNotificationVo& job);
  // Whether it is active, waits or isn't there. The next job may start inside.
  void remove(const QueueNotificationVo& job);
  // It has the next turn, if it waits.
  void putFirst(const QueueNotificationVo& job);
  // Removes the job if it is the active one.
  void complete(const QueueNotificationVo& job);
  // Does nothing while a job is active.
  void startNext();

  // Null when there is none.
  const QueueNotificationVo* activeJob() const { return line->active; }
  // Without the active one.
  int waitingCount() const { return static_cast<int>(line->waiting.size()); }

 private:
  std::shared_ptr<JobLine> line = std::make_shared<JobLine>();
};

}  // namespace velto::ProductsPanel
