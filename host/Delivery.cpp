/*
 * Works off a queue on one native thread: `add` appends a task and signals, `run` takes the front
 * one, and `stop` sets a flag and waits for the thread.
 */
#include "host/Delivery.h"

#include <utility>

#include "platform/Threads.h"

namespace host {

Delivery::Delivery() {
  thread.createNativeThread([](void* delivery) { static_cast<Delivery*>(delivery)->run(); }, this,
                            nullptr);
}

void Delivery::stop() {
  {
    const std::lock_guard lock(mutex);
    isStopped = true;
  }
  changed.notify_one();
  thread.waitForFinish(nullptr, false);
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
    platform::waitUntil(changed, lock, platform::kForever,
                        [this] { return isStopped || !waiting.empty(); });
    if (isStopped) return;
    const Task task = std::move(waiting.front());
    waiting.pop_front();
    // The task runs without the mutex, so it may itself call `add` without a deadlock.
    lock.unlock();
    task();
    lock.lock();
  }
}

}  // namespace host
