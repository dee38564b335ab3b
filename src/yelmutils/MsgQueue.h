#pragma once

#include <cstdint>
#include <deque>
#include <string>

namespace CommunicationBridge {

// A packet that a `CommBridgeImpl` sends or receives. A new one with the values below stands for
// "no packet".
struct CBPacket {
  // What the text is: 10 for a message of the plug-in or of "Setup", and 4 for the reason why the
  // connection has ended, which the bridge itself adds to the received packets.
  std::uint32_t packetType = 65535;
  std::uint32_t packetTag = 65535;  // any number; the plug-in always sends this one
  std::uint32_t dataLength = 0;  // the length of `data` with its NUL; not needed to send a packet
  std::string data;
};

}  // namespace CommunicationBridge

// A queue of received packets, the oldest first. Any thread may use it.
class MsgQueue {
 public:
  // Appends the packet, without notifying anybody. Always returns true.
  bool push(const CommunicationBridge::CBPacket& packet);
  // Takes out the oldest packet. Returns false when the queue is empty.
  bool pop(CommunicationBridge::CBPacket& packet);
  // Removes all packets. Always returns true.
  bool clearQueue();

 private:
  std::deque<CommunicationBridge::CBPacket> packets;
};
