/*
 * Exercises a bridge that carries packets between two processes through a pair of FIFOs in /tmp.
 * The first fixture connects two real bridges, the second plays the helper itself with plain
 * descriptors, which allows broken data and silent or vanished peers. Packets arrive on a reader
 * thread, and tests poll for them until the bridge is closed. The replaceable sleep function
 * shortens waits, counts them by their length, or holds a thread at a chosen point. Some tests
 * switch users and need root.
 */
#include "yelmutils/CommBridgeImpl.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <thread>

#include "platform/Clock.h"
#include "platform/Users.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/ThreadShortage.h"

namespace {

using CommunicationBridge::CBPacket;
using CommunicationBridge::PipeContext;
using platform::Descriptor;
using testing::ElementsAre;

// The bridge delivers this as the text of a last packet, after all those that came before.
constexpr char kPeerGone[] = "Pipe is closed on other end or is invalid";
constexpr char kWriteFailed[] = "Error in sending the data to the pipe";
// In milliseconds. The bridge tries once for each 100, so this allows 10000 attempts, which take
// about ten seconds with the shortened pauses.
constexpr unsigned int kPatience = 1000000;

// Sleeps for real, even while a test has replaced platform::sleepMs.
void reallySleep(double milliseconds) {
  std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(milliseconds));
}

// Has no limit: a condition that never comes true hangs the test.
void waitUntil(const std::function<bool()>& condition) {
  while (!condition()) reallySleep(1);
}

// The length is left at 0, because the bridge works out its own.
CBPacket packetOf(const std::string& text) {
  return {10, 65535, 0, text};
}

// Waits for the next packet's text. A closed bridge without one gives "closed".
std::string nextText(CommBridgeImpl& bridge) {
  CBPacket packet;
  int result;
  // A result of 1 means that nothing has arrived yet, 0 that there is a packet. Others end the
  // wait.
  waitUntil([&] { return (result = bridge.CBReadPacket(packet)) != 1; });
  if (result != 0) return "closed";
  // The length counts the terminating zero: "ping" has 5.
  EXPECT_EQ(packet.dataLength, packet.data.size() + 1);
  return packet.data;
}

std::vector<std::string> textsUntilClosed(CommBridgeImpl& bridge) {
  std::vector<std::string> texts;
  // The word "closed" is the end mark, so no test may send it as a text.
  for (std::string text; (text = nextText(bridge)) != "closed";) texts.push_back(text);
  return texts;
}

// Turns the bridge's plain function pointer into a std::function, which must live as long as the
// bridge may call it.
void call(void* function) {
  (*static_cast<std::function<void()>*>(function))();
}

class CommBridgeThreads : public testing::Test {
 protected:
  // The bridges are local to the tests and so are gone before the FIFOs are removed.
  ~CommBridgeThreads() override { removeFifos(); }

  void removeFifos() {
    for (const std::string& path : {in, out}) std::filesystem::remove(path);
  }

  int open(CommBridgeImpl& bridge, std::function<void()>* callback = nullptr) {
    return bridge.initCommBridge(PipeContext::PlugIn, name, true, kPatience,
                                 callback ? call : nullptr, callback);
  }

  // Opens both ends at the same moment.
  void connect(CommBridgeImpl& plugIn, CommBridgeImpl& helper) {
    // Opening waits for the peer, so the two ends can't be opened one after the other on one
    // thread.
    std::thread other([&] {
      EXPECT_EQ(helper.initCommBridge(PipeContext::Helper, name, true, kPatience, nullptr, nullptr),
                0);
    });
    EXPECT_EQ(open(plugIn), 0);
    other.join();
  }

  // The process id keeps test runs at the same time apart. Forked children inherit the finished
  // name and so use the same pipes.
  const std::string name = "panel-bridge-" + std::to_string(::getpid());
  const std::string in = "/tmp/" + name + "_IN";
  const std::string out = "/tmp/" + name + "_OUT";
  // Only the attempts to reach the peer follow each other faster.
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([](double ms) { reallySleep(ms == 100 ? 1 : ms); });
};

// The other end is a helper that the test speaks for byte by byte.
class CommBridgeHelperThreads : public CommBridgeThreads {
 protected:
  void listen() {
    hangUp();
    ::mkfifo(out.c_str(), 0600);
    // Without O_NONBLOCK this would wait for a writer, and the bridge that is to write hasn't been
    // opened yet.
    reading = Descriptor(::open(out.c_str(), O_RDONLY | O_NONBLOCK));
  }

  // A FIFO that nobody has open forgets its data.
  void hangUp() {
    reading.close();
    writing.close();
  }

  void connect(CommBridgeImpl& bridge, std::function<void()>* callback = nullptr) {
    listen();
    ASSERT_EQ(open(bridge, callback), 0);
    // Opened last and blocking: it waits until the bridge has its reading end open.
    writing = Descriptor(::open(in.c_str(), O_WRONLY));
  }

  void write(const std::string& bytes) {
    // A short or failed write isn't reported here. Tests see it by what the bridge delivers.
    [[maybe_unused]] const ssize_t count = ::write(writing, bytes.data(), bytes.size());
  }

  // Builds a packet as it travels: type, tag and length as three 32-bit numbers, 12 bytes in all,
  // then the data. The length is given separately so that it can be wrong.
  static std::string wireBytes(std::uint32_t length, const std::string& bytes) {
    const std::uint32_t header[] = {10, 65535, length};
    return std::string(reinterpret_cast<const char*>(header), sizeof header) + bytes;
  }

  // Whether nobody has the other ends open.
  bool isAbandoned() const {
    char byte;
    // A non-blocking read gives 0 when the FIFO is empty and has no writer, but -1 if there is
    // one. A non-blocking open for writing fails when nobody reads.
    return ::read(reading, &byte, 1) == 0 && ::open(in.c_str(), O_WRONLY | O_NONBLOCK) == -1;
  }

  int unreadBytes() const {
    // FIONREAD tells how much waits in the FIFO without taking it out.
    int count = 0;
    ::ioctl(reading, FIONREAD, &count);
    return count;
  }

  Descriptor reading{-1};
  Descriptor writing{-1};
};

TEST_F(CommBridgeThreads, PacketsCrossUnchanged) {
  CommBridgeImpl plugIn, helper;
  CBPacket packet{1, 2, 3, "unchanged"};
  // Before the opening both directions give -4, and the packet passed in stays as it was.
  EXPECT_EQ(helper.CBReadPacket(packet), -4);
  EXPECT_EQ(packet.data, "unchanged");
  EXPECT_EQ(plugIn.CBWritePacket(packet), -4);
  connect(plugIn, helper);
  // With nothing to read, the packet is reset: type and tag to 65535, length to 0 and an empty
  // text.
  EXPECT_EQ(helper.CBReadPacket(packet), 1);
  EXPECT_EQ(packet.packetType, 65535u);
  EXPECT_EQ(packet.packetTag, 65535u);
  EXPECT_EQ(packet.dataLength, 0u);
  EXPECT_EQ(packet.data, "");

  // The 5 is ignored: the text has 28 characters, which makes 29 with the zero.
  EXPECT_EQ(plugIn.CBWritePacket({77, 88, 5, "its own length doesn't count"}), 0);
  waitUntil([&] { return helper.CBReadPacket(packet) == 0; });
  EXPECT_EQ(packet.packetType, 77u);
  EXPECT_EQ(packet.packetTag, 88u);
  EXPECT_EQ(packet.dataLength, 29u);
  EXPECT_EQ(packet.data, "its own length doesn't count");

  // With its zero this fills the limit of 102400 bytes. One more character is refused with 2, and
  // nothing of it is sent, as the list at the end shows.
  const std::string longest(102399, 'x');
  for (const std::string& text : {std::string(), longest, std::string("last")}) {
    EXPECT_EQ(helper.CBWritePacket(packetOf(text)), 0);
    EXPECT_EQ(helper.CBWritePacket(packetOf(longest + 'x')), 2);
  }
  EXPECT_EQ(helper.closeBridge(), 0);
  // A bridge that isn't open can't be closed again and says so with -3.
  EXPECT_EQ(helper.closeBridge(), -3);
  // What was sent before the close can still be read after it.
  EXPECT_THAT(textsUntilClosed(plugIn), ElementsAre("", longest, "last", kPeerGone));
}

TEST_F(CommBridgeThreads, OpensAgainAsSoonAsThePeerIsGone) {
  CommBridgeImpl plugIn;
  // The same bridge is opened in every round without closeBridge(): once it has reported the
  // peer's end, it must be ready.
  for (int round = 0; round < 30; ++round) {
    CommBridgeImpl helper;
    connect(plugIn, helper);
    EXPECT_EQ(plugIn.CBWritePacket(packetOf("ping")), 0);
    EXPECT_EQ(nextText(helper), "ping");
    EXPECT_EQ(helper.CBWritePacket(packetOf("pong")), 0);
    EXPECT_EQ(helper.closeBridge(), 0);
    EXPECT_THAT(textsUntilClosed(plugIn), ElementsAre("pong", kPeerGone));
  }
}

TEST_F(CommBridgeThreads, RefusesWrongArgumentsAndASecondOpening) {
  CommBridgeImpl plugIn, helper;
  for (const int context : {0, 5}) {
    const auto end = static_cast<PipeContext>(context);
    EXPECT_EQ(plugIn.initCommBridge(end, name, false, 0, nullptr, nullptr), -7);
  }
  EXPECT_EQ(plugIn.initCommBridge(PipeContext::PlugIn, "", false, 0, nullptr, nullptr), -7);
  // Wrong arguments are refused before a FIFO is made.
  EXPECT_FALSE(std::filesystem::exists(in));

  connect(plugIn, helper);
  // Atomic because the callback runs on the reader's thread.
  std::atomic<int> calls{0};
  std::function<void()> callback = [&] { ++calls; };
  // The second opening gives 5 and leaves the connection alone, but its callback is used from then
  // on: the next packet raises the count to 1.
  EXPECT_EQ(open(plugIn, &callback), 5);
  EXPECT_EQ(helper.CBWritePacket(packetOf("still connected")), 0);
  waitUntil([&] { return calls == 1; });
  EXPECT_EQ(nextText(plugIn), "still connected");
}

TEST_F(CommBridgeThreads, TrustsOnlyAFifoOfItsUser) {
  const test::TemporaryFolder folder;
  const std::string fifo = folder / "fifo";
  ASSERT_EQ(::mkfifo(fifo.c_str(), 0600), 0);
  CommBridgeImpl bridge;
  for (const std::string& path : {in, out}) {
    removeFifos();
    // An ordinary file in the place of a FIFO is refused with -6, and removing the pipes must
    // leave it and its content.
    std::ofstream(path) << "mine";
    EXPECT_EQ(open(bridge), -6) << path;
    CommunicationBridge::removePipes(name);
    EXPECT_EQ(test::contentOf(path), "mine");
    std::filesystem::remove(path);

    // The link leads to a proper FIFO of the same user, and is still neither followed nor removed.
    std::filesystem::create_symlink(fifo, path);
    EXPECT_EQ(open(bridge), -6) << path;
    CommunicationBridge::removePipes(name);
    EXPECT_EQ(std::filesystem::read_symlink(path), fifo);
  }
}

// Plain numbers are enough for chown and setresuid: no accounts with these ids need to exist.
constexpr uid_t kUser = 1234, kStranger = 4321;

TEST_F(CommBridgeThreads, RefusesAStrangersPipes) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can make a stranger's";
  // A pipe may belong to root, to the end's own user or, if the end is root, to the user named in
  // SUDO_UID. The last case shows that an end that isn't root gets nothing from that variable.
  const struct {
    uid_t end;
    const char* starter;  // for whom sudo runs the end
    uid_t owner;
    int result;  // 4: there is nobody, but the pipes are good
  } cases[] = {
      {0, "", 0, 4},         {0, "", kStranger, -6},     {0, "1234", 0, 4},
      {0, "1234", kUser, 4}, {0, "1234", kStranger, -6}, {kUser, "", 0, 4},
      {kUser, "", kUser, 4}, {kUser, "", kStranger, -6}, {kUser, "4321", kStranger, -6},
  };
  for (const auto& [end, starter, owner, result] : cases) {
    const auto identity = platform::effectiveUserId.replaceWith([&] { return end; });
    ::setenv("SUDO_UID", starter, 1);
    // One pipe at a time is prepared with the given owner, so each of the two has to be checked.
    for (const std::string& path : {in, out}) {
      removeFifos();
      ASSERT_EQ(::mkfifo(path.c_str(), 0666), 0);
      ASSERT_EQ(::chown(path.c_str(), owner, owner), 0);
      CommBridgeImpl bridge;
      // Doesn't wait for a peer, so pipes that are accepted lead to 4 at once.
      EXPECT_EQ(bridge.initCommBridge(PipeContext::Helper, name, false, 0, nullptr, nullptr),
                result)
          << end << " for " << starter << ", pipe of " << owner;
      CommunicationBridge::removePipes(name);
      EXPECT_EQ(std::filesystem::exists(path), result == -6) << "a stranger's stays";
    }
  }
  ::unsetenv("SUDO_UID");
}

// Runs the work in a process with these ids, and with a user for whom sudo or pkexec did it.
pid_t runAs(uid_t real, uid_t effective, const char* variable, const std::function<bool()>& work) {
  const pid_t process = ::fork();
  // The parent goes on with the test. The child leaves through _exit below, so it never runs the
  // fixture's destructor, which would remove the pipes.
  if (process != 0) return process;
  ::unsetenv("SUDO_UID");  // this test may run with sudo, too
  if (*variable != '\0') ::setenv(variable, std::to_string(kUser).c_str(), 1);
  // A real id of a user with the effective id 0 is what a set-user-ID program of root has.
  const bool isChanged = ::setresuid(real, effective, effective) == 0;
  ::_exit(isChanged && work() ? 0 : 1);
}

TEST_F(CommBridgeThreads, RootsHelperServesTheUserWhoStartedIt) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const auto ask = [&] {
    CommBridgeImpl plugIn;
    return open(plugIn) == 0 && plugIn.CBWritePacket(packetOf("ping")) == 0 &&
           nextText(plugIn) == "pong";
  };
  const auto answer = [&] {
    CommBridgeImpl helper;
    return helper.initCommBridge(PipeContext::Helper, name, true, kPatience, nullptr, nullptr) ==
               0 &&
           nextText(helper) == "ping" && helper.CBWritePacket(packetOf("pong")) == 0 &&
           nextText(helper) == kPeerGone;
  };
  // The three ways in which root's helper can know its user: by its real id, or by what sudo or
  // pkexec leave in the environment.
  const struct {
    uid_t helper;  // its real id
    const char* variable;
  } cases[] = {{kUser, ""}, {0, "SUDO_UID"}, {0, "PKEXEC_UID"}};
  for (const auto& [helper, variable] : cases) {
    // Whoever comes first makes the pipes, so both orders are tried. They must belong to the user
    // with mode 0600 either way, or the plug-in couldn't open them.
    for (const bool isHelperFirst : {false, true}) {
      removeFifos();
      const auto start = [&](bool isHelper) {
        return isHelper ? runAs(helper, 0, variable, answer) : runAs(kUser, kUser, "", ask);
      };
      const pid_t first = start(isHelperFirst);
      waitUntil([&] { return std::filesystem::exists(in) && std::filesystem::exists(out); });
      for (const std::string& path : {in, out}) {
        struct stat attributes;
        ASSERT_EQ(::stat(path.c_str(), &attributes), 0);
        EXPECT_EQ(attributes.st_uid, kUser);
        EXPECT_EQ(attributes.st_mode & 0777, 0600U);
      }
      // The second process starts here, inside the list, after the pipes of the first were
      // examined.
      for (const pid_t process : {first, start(!isHelperFirst)}) {
        int status = -1;
        ::waitpid(process, &status, 0);
        EXPECT_EQ(status, 0) << helper << variable << isHelperFirst;
      }
    }
  }
}

TEST_F(CommBridgeHelperThreads, WaitsForThePeerAsLongAsAllowed) {
  // Each full 100 ms allow one attempt with a pause after it. So 99 allow none, and 399 allow
  // three: a peer that comes in the second pause is found, one that comes in the third is too
  // late. Without waitForPeer there is one attempt, whatever the time.
  const struct {
    bool waitForPeer;
    unsigned int waitMs;
    int peerComesAfter;  // pauses
    int result;
  } cases[] = {
      {false, 1000, 0, 0}, {false, 1000, 1, 4}, {true, 99, 0, 4},
      {true, 100, 0, 0},   {true, 399, 2, 0},   {true, 399, 3, 4},
  };
  for (const auto& [waitForPeer, waitMs, peerComesAfter, result] : cases) {
    int pauses = 0;
    const auto clock = platform::sleepMs.replaceWith([&](double ms) {
      // The pauses between attempts are those of 100 ms. They are counted and take no time, and
      // the peer appears in the chosen one.
      if (ms == 100 && ++pauses == peerComesAfter) listen();
    });
    hangUp();
    if (peerComesAfter == 0) listen();
    CommBridgeImpl bridge;
    EXPECT_EQ(
        bridge.initCommBridge(PipeContext::PlugIn, name, waitForPeer, waitMs, nullptr, nullptr),
        result)
        << waitForPeer << " " << waitMs << " " << peerComesAfter;
  }
}

TEST_F(CommBridgeHelperThreads, GivesUpAPeerThatNeverOpensItsWritingEnd) {
  std::atomic<int> reads{0};
  // The reader's pauses are told from others by their 5 ms.
  const auto clock = platform::sleepMs.replaceWith([&](double ms) { reads += ms == 5; });
  CommBridgeImpl bridge;
  // Opens just the reading end, so the bridge connects but nobody ever writes to it.
  listen();
  ASSERT_EQ(open(bridge), 0);
  EXPECT_THAT(textsUntilClosed(bridge), ElementsAre(kPeerGone));
  // This many pauses of 5 ms make a patience of about five seconds.
  EXPECT_EQ(reads, 1001);
}

TEST_F(CommBridgeHelperThreads, InvalidDataEndsTheChannel) {
  const std::string good = wireBytes(5, std::string("good", 5));
  // The first four end the channel: no length, one byte above the limit, a header with 11 of its
  // 12 bytes, and data that stops early. The last is accepted: "ab" ends at its first zero
  // although 6 bytes came, and "ef" needs no zero at all.
  const struct {
    std::string bytes;
    std::vector<std::string> texts;
  } cases[] = {
      {good + wireBytes(0, "") + good, {"good", kPeerGone}},
      {good + wireBytes(102401, std::string(102401, 'x')) + good, {"good", kPeerGone}},
      {good + wireBytes(1, "").substr(0, 11), {"good", kPeerGone}},
      {good + wireBytes(9, "half"), {"good", kPeerGone}},
      {wireBytes(6, std::string("ab\0cd", 6)) + wireBytes(2, "ef") + good,
       {"ab", "ef", "good", kPeerGone}},
  };
  for (const auto& [bytes, texts] : cases) {
    CommBridgeImpl bridge;
    connect(bridge);
    write(bytes);
    // Ends the input, which a reader waiting for the rest of a packet has to notice.
    writing.close();
    EXPECT_EQ(textsUntilClosed(bridge), texts) << bytes.size();
  }
}

TEST_F(CommBridgeHelperThreads, ClosesAtOnceBesideASilentPeer) {
  using Clock = std::chrono::steady_clock;
  auto quickest = Clock::duration::max();  // a busy machine delays some
  for (int round = 0; round < 10; ++round) {
    CommBridgeImpl bridge;
    connect(bridge);
    // In odd rounds the reader hangs within a packet: 9 bytes are announced and 4 come.
    if (round % 2) write(wireBytes(9, "half"));
    // Gives the reader time to reach its wait before the bridge is closed.
    reallySleep(10);
    const Clock::time_point start = Clock::now();
    EXPECT_EQ(bridge.closeBridge(), 0);
    quickest = std::min(quickest, Clock::now() - start);
    // A close from this side leaves no message, unlike the end of a peer.
    EXPECT_EQ(nextText(bridge), "closed");
  }
  EXPECT_LT(quickest, std::chrono::milliseconds(100));
}

TEST_F(CommBridgeHelperThreads, DestroyingAConnectedBridgeClosesIt) {
  {
    CommBridgeImpl bridge;
    connect(bridge);
  }
  EXPECT_TRUE(isAbandoned());
}

TEST_F(CommBridgeHelperThreads, WithoutAReaderThereIsNoChannel) {
  CommBridgeImpl bridge;
  listen();
  {
    const test::ThreadShortage shortage;
    // The pipes can be opened but no reader thread can be started, so the opening as a whole must
    // fail.
    EXPECT_EQ(open(bridge), -6);
  }
  // Both ends must be closed again, or the peer would take the bridge for connected.
  EXPECT_TRUE(isAbandoned());
  EXPECT_EQ(bridge.closeBridge(), -3);
  EXPECT_EQ(open(bridge), 0);
}

TEST_F(CommBridgeHelperThreads, ClosingEndsALongWrite) {
  const test::TemporaryFolder folder;
  // Empty files that show afterwards whether anything was written to a wrong descriptor.
  const std::string files[] = {folder.write("a", ""), folder.write("b", "")};
  std::atomic<bool> mayGoOn{false};
  const auto clock = platform::sleepMs.replaceWith([&](double ms) {
    reallySleep(ms);
    // A writer pauses for 0.5 ms when the pipe is full. In odd rounds it is held there until the
    // bridge has been closed.
    if (ms == 0.5) waitUntil([&] { return mayGoOn.load(); });
  });
  for (int round = 0; round < 10; ++round) {
    mayGoOn = round % 2 == 0;
    CommBridgeImpl bridge;
    connect(bridge);
    std::thread writer(
        [&] { EXPECT_EQ(bridge.CBWritePacket(packetOf(std::string(102399, 'x'))), -1); });
    // More than the 12 bytes of the header have arrived, so the writer is in the middle of its
    // data.
    waitUntil([&] { return unreadBytes() > 12; });
    EXPECT_EQ(bridge.closeBridge(), 0);
    // These take over the numbers of the pipes' descriptors.
    const Descriptor a(::open(files[0].c_str(), O_RDWR)), b(::open(files[1].c_str(), O_RDWR));
    // Comes after the files are open, so a writer that still used the old numbers would write into
    // them.
    mayGoOn = true;
    writer.join();
    for (const std::string& file : files) EXPECT_EQ(test::contentOf(file), "");
  }
}

TEST_F(CommBridgeHelperThreads, APeerThatDoesNotReadStallsWrites) {
  const auto clock = platform::sleepMs.replaceWith([](double ms) {
    // Leaves out the pauses of a stalled writer, so that it runs out of patience quickly.
    if (ms != 0.5) reallySleep(ms);
  });
  CommBridgeImpl bridge;
  connect(bridge);
  // A second writer that fills the pipe to the last byte. O_NONBLOCK makes it stop there instead
  // of waiting.
  const Descriptor filler(::open(out.c_str(), O_WRONLY | O_NONBLOCK));
  while (::write(filler, "x", 1) == 1) continue;
  // Nothing of the packet was sent, so 3 is the whole damage and the channel can be used again.
  EXPECT_EQ(bridge.CBWritePacket(packetOf("no room")), 3);

  std::string bytes(static_cast<std::size_t>(unreadBytes()), ' ');
  ASSERT_EQ(::read(reading, bytes.data(), bytes.size()), static_cast<ssize_t>(bytes.size()));
  EXPECT_EQ(bridge.CBWritePacket(packetOf("room")), 0);
  // The 12 bytes of the header and "room" with its zero make 17, so the refused packet left
  // nothing behind.
  EXPECT_EQ(unreadBytes(), 17);
  // This one begins and then stalls. Half a packet can't be taken back, so the channel ends.
  EXPECT_EQ(bridge.CBWritePacket(packetOf(std::string(102399, 'x'))), -1);
  EXPECT_THAT(textsUntilClosed(bridge), ElementsAre(kWriteFailed));
}

TEST_F(CommBridgeHelperThreads, ACallbackMayReadWriteAndClose) {
  CommBridgeImpl bridge;
  std::vector<std::string> texts;
  std::vector<int> results;
  std::atomic<bool> isDone{false};
  std::function<void()> callback = [&] {
    texts.push_back(nextText(bridge));
    // The list is evaluated from left to right. Within the callback closeBridge() gives -3 but
    // still ends the connection, as the -4 of the next write shows.
    results = {bridge.CBWritePacket(packetOf("answer")), bridge.closeBridge(),
               bridge.CBWritePacket(packetOf("too late"))};
    // Set last: the test's thread reads the other variables once it sees this.
    isDone = true;
  };
  for (int round = 0; round < 10; ++round) {
    isDone = false;
    connect(bridge, &callback);
    write(wireBytes(4, "text"));
    waitUntil([&] { return isDone.load(); });
    EXPECT_THAT(results, ElementsAre(0, -3, -4));
    // Half of the rounds close from outside, the others open again directly. Either call has to
    // wait for the callback's thread.
    if (round % 2) {
      EXPECT_EQ(bridge.closeBridge(), 0) << "the next call waits";
    }
  }
  EXPECT_EQ(texts, std::vector<std::string>(10, "text"));
}

// The reader's callback waits for the lock that the failing writer holds.
TEST_F(CommBridgeHelperThreads, TheCallbackOfAFailedWriteMayCloseBesideABusyReader) {
  CommBridgeImpl bridge;
  const std::thread::id writer = std::this_thread::get_id();
  std::atomic<bool> isReaderBusy{false}, hasWriteFailed{false};
  int resultOfReader = 0;
  std::vector<int> resultsOfWriter;
  std::function<void()> callback = [&] {
    // The same callback runs on both threads: on the reader's for the packet, and on the writer's
    // when its write fails.
    if (std::this_thread::get_id() == writer) {
      hasWriteFailed = true;
      // Gives the reader's thread time to reach its own write, which then has to wait.
      reallySleep(20);
      resultsOfWriter.push_back(bridge.CBWritePacket(packetOf("again")));
      resultsOfWriter.push_back(bridge.closeBridge());
    } else {
      isReaderBusy = true;
      // Keeps the reader's callback from finishing before the other thread's write has failed.
      waitUntil([&] { return hasWriteFailed.load(); });
      resultOfReader = bridge.CBWritePacket(packetOf("answer"));
    }
  };
  connect(bridge, &callback);
  write(wireBytes(4, "text"));
  waitUntil([&] { return isReaderBusy.load(); });
  // Without a reader on the pipe, the next write must fail.
  reading.close();
  EXPECT_EQ(bridge.CBWritePacket(packetOf("into the void")), -1);
  // Waits for the reader's callback, so its result can be read below.
  EXPECT_EQ(bridge.closeBridge(), 0);
  EXPECT_THAT(resultsOfWriter, ElementsAre(-1, -3));
  EXPECT_EQ(resultOfReader, -4);
  // No callback has read the packet, so it is still there after the close, followed by the reason
  // for the end.
  EXPECT_THAT(textsUntilClosed(bridge), ElementsAre("text", kWriteFailed));
}

}  // namespace
