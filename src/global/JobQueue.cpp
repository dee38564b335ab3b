#include "global/JobQueue.h"

#include <algorithm>

#include "core/base/Notify.h"

namespace velto::ProductsPanel {

void JobQueue::add(QueueNotificationVo& job) {
  const bool isThere = active == &job || std::ranges::find(waiting, &job) != waiting.end();
  if (!isThere) waiting.push_back(&job);
  startNext();
}

void JobQueue::remove(const QueueNotificationVo& job) {
  forget(job);
  startNext();
}

void JobQueue::complete(const QueueNotificationVo& job) {
  if (active == &job) remove(job);
}

void JobQueue::forget(const QueueNotificationVo& job) {
  std::erase(waiting, &job);
  if (active == &job) active = nullptr;
}

void JobQueue::startNext() {
  if (active != nullptr || waiting.empty()) return;
  active = waiting.front();
  waiting.pop_front();
  notify(active->notification);
}

}  // namespace velto::ProductsPanel
