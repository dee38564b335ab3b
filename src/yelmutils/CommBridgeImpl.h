#pragma once

#include <pthread.h>
#include <sys/types.h>

#include <atomic>
#include <cstddef>
#include <mutex>
#include <string>

#include "platform/Descriptor.h"
#include "yelmutils/MsgQueue.h"

namespace CommunicationBridge {

// The end of the channel that a bridge takes. 2 is the same as 1, and 4 as 3.
enum class PipeContext { PlugIn = 1, Helper = 3 };

// What the operations of a bridge answer.
enum Result {
  Done = 0,
  NothingQueued = 1,
  TextTooLong = 2,
  PeerStalled = 3,  // nothing was written, and the bridge is still open
  PeerAbsent = 4,
  AlreadyOpen = 5,
  WriteFailed = -1,  // and the bridge is closed
  NoReaderJoined = -3,
  NotOpen = -4,
  ChannelFailed = -6,
  InvalidArgument = -7,
};

// Makes the pipes of a channel, which an end does too when it opens. Who tells others the name does
// it before: a stranger who gets to know the name can't take it any more. They stay until somebody
// removes them.
bool makePipes(const std::string& name);
void removePipes(const std::string& name);

}  // namespace CommunicationBridge

// One end of a two-way packet channel to a process on this machine, which runs over two FIFOs in
// "/tmp". A packet is three native 32-bit words (type, tag, length) and the text with its NUL.
//
// A thread of the bridge's own queues what arrives and then calls the owner back, who takes packets
// until none is left. A failure closes the bridge, and its last packet, of type 4, tells why. It
// can be opened again.
//
// Any thread may use a bridge. A callback may read, write and close, but not open or destroy. It
// runs on the bridge's thread; when a write fails, on the writer's.
class CommBridgeImpl {
 public:
  CommBridgeImpl() = default;
  ~CommBridgeImpl();
  CommBridgeImpl(const CommBridgeImpl&) = delete;
  CommBridgeImpl& operator=(const CommBridgeImpl&) = delete;

  // Tries to reach the peer every 100 ms within the time, or just once. A callback replaces the
  // former one even when the bridge can't be opened.
  int initCommBridge(CommunicationBridge::PipeContext context, const std::string& name,
                     bool waitForPeer, unsigned int waitMs, void (*callback)(void*),
                     void* callbackContext);
  // Writes the type, the tag and the text, of at most 102399 bytes.
  int CBWritePacket(const CommunicationBridge::CBPacket& packet);
  // Takes the oldest packet; gives the empty one when there is none yet. A closed bridge still
  // hands out what it has.
  int CBReadPacket(CommunicationBridge::CBPacket& packet);
  // Also waits until the last callback has returned, unless it is called by one.
  int closeBridge();

 private:
  struct Header;

  int openChannel(const std::string& readPath, const std::string& writePath, unsigned int attempts);
  int startReader(platform::Descriptor input, platform::Descriptor output);
  bool joinReader();
  void closePipes();

  static void* listenerThread(void* bridge);
  void mac_listenerThread();
  const char* receiveText(const Header& header);
  void pushPacket(const CommunicationBridge::CBPacket& packet);
  void insertErrorPacket(const std::string& text);

  int send(const void* data, std::size_t size);
  ssize_t readPipe(void* buffer, std::size_t size);
  ssize_t writePipe(const void* data, std::size_t size);

  // The locks, in the order in which they are taken. The reader's callbacks take the first and the
  // last, so nobody waits for the reader while holding one of these.
  std::recursive_mutex bridgeLock;  // for a whole opening or write
  std::mutex readerLock;            // for starting the reader, and for waiting until it ends
  std::mutex pipeLock;              // for one system call on a descriptor, and for the callback

  std::atomic<pthread_t> readerThread{0};  // until it was waited for
  std::atomic<bool> isOpen{false};
  void (*notifyCallback)(void*) = nullptr;
  void* notifyContext = nullptr;
  MsgQueue packetQueue;
  platform::Descriptor readFd{-1};
  platform::Descriptor writeFd{-1};
};
