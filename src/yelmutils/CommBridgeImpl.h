#pragma once

#include <pthread.h>
#include <sys/types.h>

#include <atomic>
#include <cstddef>
#include <functional>
#include <mutex>
#include <string>

#include "platform/Descriptor.h"
#include "yelmutils/MsgQueue.h"

namespace CommunicationBridge {

// Which end of the connection a bridge is: that of the plug-in, or that of the process which helps
// it, such as "Setup". `initCommBridge` also accepts the numbers 2 for `PlugIn` and 4 for `Helper`.
enum class PipeContext { PlugIn = 1, Helper = 3 };

// What the functions of a `CommBridgeImpl` return. `Done` means success, and so does
// `NoReaderJoined`, which only `closeBridge` returns. The signs of the numbers have no meaning.
enum Result {
  Done = 0,
  NothingQueued = 1,  // no packet waits to be read
  TextTooLong = 2,    // the text to send has more than 102399 bytes; nothing was written
  PeerStalled = 3,    // the other end doesn't read; nothing was written
  PeerAbsent = 4,     // the other end didn't open its pipes in time, or was given up
  AlreadyOpen = 5,
  WriteFailed = -1,  // writing has failed, and so the bridge was closed
  // Not an error: `closeBridge` has closed the connection, but hasn't waited until the bridge's
  // thread has ended. There was no thread, or the bridge's callback has called `closeBridge`.
  NoReaderJoined = -3,
  NotOpen = -4,
  ChannelFailed = -6,  // the pipes can't be made or opened
  InvalidArgument = -7,
};

// Makes the pipes of the connection with this name, which stay until `removePipes`. The name
// becomes a part of their paths: use a new GUID. Returns false when that fails. Each end makes them
// too when it opens. Call this before you tell anybody the connection's name: another user who
// learns the name then can't take it any more.
bool makePipes(const std::string& name);
// Removes the pipes of the connection with this name.
void removePipes(const std::string& name);

}  // namespace CommunicationBridge

// One end of a two-way connection to another process on this machine, which carries packets over
// two named pipes in "/tmp". A packet is sent as three 32-bit words in the machine's byte order
// (type, tag, length) and the text with its NUL.
//
// A thread of the bridge puts the packets that arrive into a queue, and calls the owner's callback
// after each. The owner takes them out with `CBReadPacket`. When the connection fails, the bridge
// closes itself. The last packet in the queue then has the type 4, and its text is the reason. A
// closed bridge can be opened again.
//
// Any thread may call the functions. The callback runs on the bridge's thread or, after a failed
// write, on the thread that has written. It may read, write and close, but must not open or destroy
// the bridge.
class CommBridgeImpl {
 public:
  CommBridgeImpl() = default;
  ~CommBridgeImpl();
  CommBridgeImpl(const CommBridgeImpl&) = delete;
  CommBridgeImpl& operator=(const CommBridgeImpl&) = delete;

  // Opens this end of the connection with this name, which is the same for both ends, and returns
  // `Done`. Any other value of `CommunicationBridge::Result` tells why that has failed. With
  // `waitForPeer`, waits up to `waitMs` for the other end to open, and otherwise tries only once.
  // Stops waiting as soon as `isGivenUp`, if there is one, returns true.
  //
  // `callback` is called with `callbackContext` when packets have arrived. If it isn't null, it
  // replaces the one from an earlier call, even when the bridge can't be opened.
  int initCommBridge(CommunicationBridge::PipeContext context, const std::string& name,
                     bool waitForPeer, unsigned int waitMs, void (*callback)(void*),
                     void* callbackContext, const std::function<bool()>& isGivenUp = {});
  // Sends the packet's type, tag and text, and returns `Done`. Any other value of
  // `CommunicationBridge::Result`, positive or negative, tells why that has failed, such as
  // TextTooLong for a text of more than 102399 bytes.
  int CBWritePacket(const CommunicationBridge::CBPacket& packet);
  // Takes the oldest packet that has arrived, and returns `Done`. When there is none yet, returns
  // NothingQueued, and the packet becomes an empty one. After the bridge was closed, still hands
  // out the packets that it has, and then returns NotOpen.
  int CBReadPacket(CommunicationBridge::CBPacket& packet);
  // Closes the connection, and waits until the bridge's thread has ended, and with it the callback
  // that it may be running. Returns `Done`, or NoReaderJoined when it hasn't waited: there was no
  // thread, or a callback has called this. Both mean success. Packets that have arrived can still
  // be read.
  int closeBridge();

 private:
  struct Header;

  int openChannel(const std::string& readPath, const std::string& writePath, unsigned int attempts,
                  const std::function<bool()>& isGivenUp);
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

  std::recursive_mutex bridgeLock;  // held while the bridge is opened or a packet is written
  std::mutex readerLock;            // held to start the bridge's thread, and to wait for its end
  std::mutex pipeLock;  // held for one system call on a pipe, and to read or set `notifyCallback`

  // The bridge's thread, even when it has ended by itself. 0 before it is started, and after
  // `joinReader` has waited for its end.
  std::atomic<pthread_t> readerThread{0};
  std::atomic<bool> isOpen{false};
  void (*notifyCallback)(void*) = nullptr;
  void* notifyContext = nullptr;
  MsgQueue packetQueue;
  platform::Descriptor readFd{-1};
  platform::Descriptor writeFd{-1};
};
