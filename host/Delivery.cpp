#include "host/Delivery.h"

#include <utility>

namespace host {

void Delivery::stop() {
  {
    const std::lock_guard lock(mutex);
    isStopped = true;
  }
  changed.notify_one();
  if (thread.joinable()) thread.join();
}

void Delivery::add(Task task) {
  {
    const std::lock_guard lock(mutex);
    waiting.push_back(std::move(task));
  }
  changed.notify_one();
}

void Delivery::run() {
  std::unique_lock lock(mutex);
  while (true) {
    changed.wait(lock, [this] { return isStopped || !waiting.empty(); });
    if (isStopped) return;
    const Task task = std::move(waiting.front());
    waiting.pop_front();
    lock.unlock();
    task();
    lock.lock();
  }
}

}  // namespace host
