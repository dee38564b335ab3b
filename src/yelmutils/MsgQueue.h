#pragma once

#include <cstdint>
#include <deque>
#include <string>

namespace CommunicationBridge {

// What travels over the pipe bridge. A new packet is the empty one.
struct CBPacket {
  std::uint32_t packetType = 65535;
  std::uint32_t packetTag = 65535;
  std::uint32_t dataLength = 0;  // of the text with its NUL
  std::string data;
};

}  // namespace CommunicationBridge

// Packets in the order of their arrival. Any thread may use it.
class MsgQueue {
 public:
  bool push(const CommunicationBridge::CBPacket& packet);
  // False when the queue is empty.
  bool pop(CommunicationBridge::CBPacket& packet);
  bool clearQueue();

 private:
  std::deque<CommunicationBridge::CBPacket> packets;
};
