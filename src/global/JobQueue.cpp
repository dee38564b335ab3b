/*
 * Runs jobs one after the other: each change to the queue ends in startNext(), which does nothing
 * while a job is active.
 */
#include "global/JobQueue.h"

#include <algorithm>

#include "core/base/Notify.h"

namespace velto::ProductsPanel {

void JobQueue::add(QueueNotificationVo& job) {
  const bool isThere =
      line->active == &job || std::ranges::find(line->waiting, &job) != line->waiting.end();
  if (!isThere) line->waiting.push_back(&job);
  job.line = line;
  startNext();
}

void JobQueue::remove(const QueueNotificationVo& job) {
  job.leave();
  startNext();
}

void JobQueue::putFirst(const QueueNotificationVo& job) {
  if (std::erase(line->waiting, &job) > 0) line->waiting.push_front(&job);
}

void JobQueue::complete(const QueueNotificationVo& job) {
  if (line->active == &job) remove(job);
}

void JobQueue::startNext() {
  if (line->active != nullptr || line->waiting.empty()) return;
  line->active = line->waiting.front();
  line->waiting.pop_front();
  // Comes last, when the job is already active and no longer waits. The receiver may call remove()
  // at once, and that needs the final state.
  notify(line->active->notification);
}

}  // namespace velto::ProductsPanel
