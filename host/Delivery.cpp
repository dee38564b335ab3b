#include "host/Delivery.h"

#include <utility>

namespace host {

Delivery::Delivery(Send send) : send(std::move(send)), thread([this] { run(); }) {}

void Delivery::stop() {
  {
    const std::lock_guard lock(mutex);
    isStopped = true;
  }
  changed.notify_one();
  if (thread.joinable()) thread.join();
}

void Delivery::add(Message message) {
  {
    const std::lock_guard lock(mutex);
    waiting.push_back(std::move(message));
  }
  changed.notify_one();
}

void Delivery::run() {
  std::unique_lock lock(mutex);
  while (true) {
    changed.wait(lock, [this] { return isStopped || !waiting.empty(); });
    if (isStopped) return;
    const Message message = std::move(waiting.front());
    waiting.pop_front();
    lock.unlock();
    send(message);
    lock.lock();
  }
}

}  // namespace host
