#include "yelmutils/CommBridgeImpl.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdint>
#include <cstring>
#include <utility>

#include "platform/Clock.h"
#include "platform/Pipes.h"
#include "platform/Threads.h"

using CommunicationBridge::CBPacket;
using CommunicationBridge::PipeContext;
using platform::Descriptor;
using enum CommunicationBridge::Result;

struct CommBridgeImpl::Header {
  std::uint32_t packetType;
  std::uint32_t packetTag;
  std::uint32_t dataLength;
};

namespace {

constexpr std::uint32_t kLongestData = 102400;

constexpr char kPeerGone[] = "Pipe is closed on other end or is invalid";
constexpr char kReadFailed[] = "Error in reading data from the pipe";
constexpr char kWriteFailed[] = "Error in sending the data to the pipe";

std::string inputOf(const std::string& name) {
  return "/tmp/" + name + "_IN";
}
std::string outputOf(const std::string& name) {
  return "/tmp/" + name + "_OUT";
}

// The bridge whose callback this thread is in.
thread_local const CommBridgeImpl* callingBack = nullptr;

// Returns why a read gave less than a header, as the text for an error packet. Null when no packet
// is needed: the data may still come, or this end was closed meanwhile.
const char* readError(ssize_t count) {
  if (count >= 0) return kPeerGone;
  return count == -EAGAIN || count == -EBADF ? nullptr : kReadFailed;
}

}  // namespace

bool CommunicationBridge::makePipes(const std::string& name) {
  return platform::makeFifo(outputOf(name)) && platform::makeFifo(inputOf(name));
}

void CommunicationBridge::removePipes(const std::string& name) {
  platform::removeFifo(outputOf(name));
  platform::removeFifo(inputOf(name));
}

CommBridgeImpl::~CommBridgeImpl() {
  closeBridge();
}

int CommBridgeImpl::initCommBridge(PipeContext context, const std::string& name, bool waitForPeer,
                                   unsigned int waitMs, void (*callback)(void*),
                                   void* callbackContext, const std::function<bool()>& isGivenUp) {
  joinReader();
  const std::lock_guard lock(bridgeLock);
  if (callback != nullptr) {
    const std::lock_guard pipes(pipeLock);
    notifyCallback = callback;
    notifyContext = callbackContext;
  }
  // A reader thread that still exists was at work when this call began.
  if (isOpen || readerThread != 0) return AlreadyOpen;
  const int end = static_cast<int>(context);
  if (name.empty() || end < 1 || end > 4) return InvalidArgument;

  if (!CommunicationBridge::makePipes(name)) return ChannelFailed;
  std::string readPath = inputOf(name);
  std::string writePath = outputOf(name);
  if (end > 2) std::swap(readPath, writePath);
  return openChannel(readPath, writePath, waitForPeer ? waitMs / 100 : 1, isGivenUp);
}

int CommBridgeImpl::openChannel(const std::string& readPath, const std::string& writePath,
                                unsigned int attempts, const std::function<bool()>& isGivenUp) {
  Descriptor input = platform::openFifo(readPath, O_RDONLY);
  if (input < 0) return ChannelFailed;
  for (unsigned int attempt = 0; attempt < attempts; ++attempt) {
    if (attempt > 0) {
      if (isGivenUp && isGivenUp()) break;
      platform::sleepMs(100);
    }
    Descriptor output = platform::openFifo(writePath, O_WRONLY);
    if (output >= 0) return startReader(std::move(input), std::move(output));
    if (errno != ENXIO) return ChannelFailed;
  }
  return PeerAbsent;
}

int CommBridgeImpl::startReader(Descriptor input, Descriptor output) {
  const std::lock_guard lock(readerLock);  // free soon: there is no reader to wait for
  packetQueue.clearQueue();
  ::signal(SIGPIPE, SIG_IGN);  // a write without a reader is to fail, not to end the process
  {
    const std::lock_guard pipes(pipeLock);
    readFd = std::move(input);
    writeFd = std::move(output);
    isOpen = true;
  }
  pthread_t reader;
  if (platform::startThread(&reader, listenerThread, this) != 0) {
    closePipes();
    return ChannelFailed;
  }
  readerThread = reader;
  return Done;
}

int CommBridgeImpl::closeBridge() {
  closePipes();
  return joinReader() ? Done : NoReaderJoined;
}

// Waits for the reader thread of a closed connection. A callback can't wait for it: it runs on that
// thread, or holds the lock that the reader's own callback may be waiting for. The next call does
// it then.
bool CommBridgeImpl::joinReader() {
  if (callingBack == this) return false;
  const std::lock_guard lock(readerLock);
  if (isOpen || readerThread == 0 || platform::joinThread(readerThread) != 0) return false;
  readerThread = 0;
  return true;
}

void CommBridgeImpl::closePipes() {
  const std::lock_guard lock(pipeLock);
  writeFd.close();
  readFd.close();
  isOpen = false;
}

void* CommBridgeImpl::listenerThread(void* bridge) {
  static_cast<CommBridgeImpl*>(bridge)->mac_listenerThread();
  return nullptr;
}

void CommBridgeImpl::mac_listenerThread() {
  const char* error = nullptr;
  int patience = 1000;  // reads to wait until the other end has opened its pipe for writing
  while (isOpen && error == nullptr) {
    platform::sleepMs(5);
    Header header;
    const ssize_t count = readPipe(&header, sizeof header);
    if (count == sizeof header) {
      patience = 0;
      error = receiveText(header);
    } else if (count == 0 && patience > 0) {
      --patience;
    } else {
      error = readError(count);
    }
  }
  if (error == nullptr) return;
  insertErrorPacket(error);
  closePipes();
}

const char* CommBridgeImpl::receiveText(const Header& header) {
  if (header.dataLength == 0 || header.dataLength > kLongestData) return kPeerGone;
  std::string text(header.dataLength, '\0');
  for (std::size_t received = 0; received < text.size();) {
    if (!isOpen) return nullptr;
    const ssize_t count = readPipe(text.data() + received, text.size() - received);
    if (count > 0) {
      received += static_cast<std::size_t>(count);
    } else if (const char* error = readError(count)) {
      return error;
    }
    if (received < text.size()) platform::sleepMs(0.5);
  }
  text.resize(std::strlen(text.c_str()));
  const auto length = static_cast<std::uint32_t>(text.size() + 1);
  pushPacket({header.packetType, header.packetTag, length, std::move(text)});
  return nullptr;
}

void CommBridgeImpl::pushPacket(const CBPacket& packet) {
  packetQueue.push(packet);
  std::unique_lock pipes(pipeLock);
  void (*const callback)(void*) = notifyCallback;
  void* const context = notifyContext;
  pipes.unlock();
  if (callback == nullptr) return;
  const CommBridgeImpl* const outer = std::exchange(callingBack, this);
  callback(context);
  callingBack = outer;
}

void CommBridgeImpl::insertErrorPacket(const std::string& text) {
  pushPacket({4, 65535, static_cast<std::uint32_t>(text.size() + 1), text});
}

int CommBridgeImpl::CBReadPacket(CBPacket& packet) {
  const bool wasOpen = isOpen;  // asked first: the last packet is queued before the bridge closes
  if (packetQueue.pop(packet)) return Done;
  if (!wasOpen) return NotOpen;
  packet = {};
  return NothingQueued;
}

int CommBridgeImpl::CBWritePacket(const CBPacket& packet) {
  const std::lock_guard lock(bridgeLock);
  if (!isOpen) return NotOpen;
  if (packet.data.size() >= kLongestData) return TextTooLong;
  const auto length = static_cast<std::uint32_t>(packet.data.size() + 1);
  const Header header{packet.packetType, packet.packetTag, length};
  int result = send(&header, sizeof header);
  if (result == PeerStalled) return PeerStalled;
  if (result == Done) result = send(packet.data.c_str(), length);
  if (result == Done) return Done;

  // The pipe is closed before the callback, which may write again. If another thread has closed it,
  // there is nothing to report.
  std::unique_lock pipes(pipeLock);
  const bool wasOpen = writeFd.close() == 0;
  pipes.unlock();
  if (wasOpen) {
    insertErrorPacket(kWriteFailed);
    closePipes();
  }
  return WriteFailed;
}

int CommBridgeImpl::send(const void* data, std::size_t size) {
  const char* rest = static_cast<const char*>(data);
  for (int writes = 0; writes < 3000; ++writes) {
    const ssize_t count = writePipe(rest, size);
    if (count == 0 || (count < 0 && count != -EAGAIN)) return WriteFailed;
    if (count > 0) {
      rest += count;
      size -= static_cast<std::size_t>(count);
    }
    if (size == 0) return Done;
    platform::sleepMs(0.5);
  }
  return PeerStalled;
}

// Returns the number of bytes that were read, or the negative error number. Never waits. The
// descriptor is looked up under the lock: after closing, its number may stand for another file.
ssize_t CommBridgeImpl::readPipe(void* buffer, std::size_t size) {
  const std::lock_guard lock(pipeLock);
  const ssize_t count = ::read(readFd, buffer, size);
  return count < 0 ? -errno : count;
}

// Returns the number of bytes that were written, or the negative error number. Never waits.
ssize_t CommBridgeImpl::writePipe(const void* data, std::size_t size) {
  const std::lock_guard lock(pipeLock);
  const ssize_t count = ::write(writeFd, data, size);
  return count < 0 ? -errno : count;
}
