#include "yelmutils/MsgQueue.h"

#include <mutex>
#include <utility>

using CommunicationBridge::CBPacket;

namespace {

std::mutex messageQueueLock;  // of all queues

}  // namespace

bool MsgQueue::push(const CBPacket& packet) {
  const std::lock_guard lock(messageQueueLock);
  packets.push_back(packet);
  return true;
}

bool MsgQueue::pop(CBPacket& packet) {
  const std::lock_guard lock(messageQueueLock);
  if (packets.empty()) return false;
  packet = std::move(packets.front());
  packets.pop_front();
  return true;
}

bool MsgQueue::clearQueue() {
  const std::lock_guard lock(messageQueueLock);
  packets.clear();
  return true;
}
