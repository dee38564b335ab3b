#pragma once

#include <cstdint>
#include <deque>
#include <string>

namespace CommunicationBridge {

// What a `CommBridgeImpl` sends and receives. A packet with the values that it has at first is an
// empty one.
struct CBPacket {
  std::uint32_t packetType = 65535;
  std::uint32_t packetTag = 65535;
  std::uint32_t dataLength = 0;  // length of the text with its NUL
  std::string data;
};

}  // namespace CommunicationBridge

// A queue of packets, the oldest first. Any thread may use it.
class MsgQueue {
 public:
  bool push(const CommunicationBridge::CBPacket& packet);
  // Takes out the oldest packet. Returns false when the queue is empty.
  bool pop(CommunicationBridge::CBPacket& packet);
  bool clearQueue();

 private:
  std::deque<CommunicationBridge::CBPacket> packets;
};
