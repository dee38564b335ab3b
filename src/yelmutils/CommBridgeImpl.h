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

// Which end of the connection a bridge is. The numbers 2 and 4 mean the same as 1 and 3.
enum class PipeContext { PlugIn = 1, Helper = 3 };

// What the functions of a bridge return.
enum Result {
  Done = 0,
  NothingQueued = 1,
  TextTooLong = 2,
  PeerStalled = 3,  // the other end doesn't read; nothing was written
  PeerAbsent = 4,   // the other end didn't open its pipes in time
  AlreadyOpen = 5,
  WriteFailed = -1,     // the bridge is closed now
  NoReaderJoined = -3,  // there was no thread to wait for
  NotOpen = -4,
  ChannelFailed = -6,
  InvalidArgument = -7,
};

// Makes the pipes of a connection, which stay until `removePipes`. Each end makes them too when it
// opens. Call this before you tell anybody the connection's name: another user who learns the name
// then can't take it any more.
bool makePipes(const std::string& name);
// Removes the pipes of a connection.
void removePipes(const std::string& name);

}  // namespace CommunicationBridge

// One end of a two-way connection to another process on this machine, which carries packets over
// two named pipes in "/tmp". A packet is sent as three 32-bit words in the machine's byte order
// (type, tag, length) and the text with its NUL.
//
// A thread of the bridge queues the packets that arrive, and then calls the owner back, who takes
// them until none is left. A failure closes the bridge. Its last packet then has the type 4 and
// tells the reason. A closed bridge can be opened again.
//
// Any thread may use a bridge. A callback may read, write and close, but not open or destroy the
// bridge. It runs on the bridge's thread or, when a write fails, on the writer's.
class CommBridgeImpl {
 public:
  CommBridgeImpl() = default;
  ~CommBridgeImpl();
  CommBridgeImpl(const CommBridgeImpl&) = delete;
  CommBridgeImpl& operator=(const CommBridgeImpl&) = delete;

  // Opens this end. With `waitForPeer`, tries to reach the other end every 100 ms for `waitMs`, and
  // otherwise once. A callback that isn't null replaces the former one, even when the bridge can't
  // be opened.
  int initCommBridge(CommunicationBridge::PipeContext context, const std::string& name,
                     bool waitForPeer, unsigned int waitMs, void (*callback)(void*),
                     void* callbackContext);
  // Sends the packet's type, tag and text, which may have up to 102399 bytes.
  int CBWritePacket(const CommunicationBridge::CBPacket& packet);
  // Takes the oldest packet that has arrived. When there is none yet, returns NothingQueued, and
  // the packet becomes an empty one. A closed bridge still hands out the packets that it has.
  int CBReadPacket(CommunicationBridge::CBPacket& packet);
  // Closes the connection. Waits until the last callback has returned, unless a callback calls
  // this.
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

  // The locks, in the order in which they are taken. The callbacks of the bridge's thread take the
  // first and the last, so nobody may wait for that thread while holding one of these two.

  std::recursive_mutex bridgeLock;  // held for a whole opening or write
  std::mutex readerLock;            // held to start the bridge's thread, and to wait for its end
  std::mutex pipeLock;  // held for one system call on a pipe, and to use `notifyCallback`

  // The bridge's thread. 0 when there is none, or when somebody has waited for its end.
  std::atomic<pthread_t> readerThread{0};
  std::atomic<bool> isOpen{false};
  void (*notifyCallback)(void*) = nullptr;
  void* notifyContext = nullptr;
  MsgQueue packetQueue;
  platform::Descriptor readFd{-1};
  platform::Descriptor writeFd{-1};
};
