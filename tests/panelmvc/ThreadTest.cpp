/*
 * Runs commands on threads of their own and checks starting, waiting, timeouts and failures. A
 * Thread is given its command once and a notification at each start, and must be joined before it
 * can start again. Whatever the command throws stays on its thread and is written to stderr, so
 * those tests capture stderr before the start and read it only after the join.
 */
#include "panelmvc/Thread.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <memory>
#include <stdexcept>
#include <string>

#include "panelmvc/Notification.h"
#include "tests/support/Participants.h"
#include "tests/support/ThreadShortage.h"

namespace PanelMVC {
namespace {

using Interfaces::INotification;
using Patterns::Notification;
using test::Command;
using testing::ThrowsMessage;

class CommandThreads : public testing::Test {
 protected:
  const Notification notification{"RUN", nullptr, ""};
};

// Were finished threads not joined, the process would run out of them.
TEST_F(CommandThreads, StartAgainAndAgain) {
  std::atomic<int> runs = 0;
  // `other` is a plain string written by the worker. It is read only after the join, which orders
  // the two accesses.
  std::string own = Thread::getCurrentThreadId(), other;
  Command command([&](const INotification&) {
    other = Thread::getCurrentThreadId();
    ++runs;
  });
  Thread thread(command);
  for (int i = 1; i <= 1000; ++i) {
    // Alternates between the two ways to start, one with a reference and one that takes over the
    // notification.
    if (i % 2 == 0) {
      thread.start(notification);
    } else {
      thread.start(std::make_unique<Notification>(notification));
    }
    // tryJoin() returns false when its time is up, which on a slow machine is no failure, so it is
    // simply asked again.
    while (!thread.tryJoin(1000)) {
    }
    ASSERT_EQ(runs, i);
  }
  // The thread was already joined in the loop; joining once more returns at once.
  thread.join();
  EXPECT_NE(own, other);
  EXPECT_THAT(own, testing::StartsWith("0x"));
}

TEST_F(CommandThreads, RunOneCommandAtATime) {
  // Holds the command back until the test lets it go, so that the checks in between don't depend
  // on timing.
  std::promise<void> release;
  auto command = std::make_unique<Command>(
      [released = release.get_future().share()](const INotification&) { released.wait(); });
  Thread thread(std::move(command));
  EXPECT_FALSE(thread.isRunning());
  // With nothing started there is nothing to wait for, which counts as joined.
  EXPECT_TRUE(thread.tryJoin(0));
  thread.start(notification);
  EXPECT_TRUE(thread.isRunning());
  EXPECT_FALSE(thread.tryJoin(1));
  // The same timeout that tryJoin() reports as false is an exception here.
  EXPECT_THAT([&] { thread.join(1); }, ThrowsMessage<std::runtime_error>("Join thread timeout!"));
  EXPECT_THAT([&] { thread.start(notification); },
              ThrowsMessage<std::runtime_error>("Thread is started!"));
  // Has to precede the join without a time limit, which would otherwise never return.
  release.set_value();
  thread.join();
  EXPECT_FALSE(thread.isRunning());
}

TEST_F(CommandThreads, ReportWhatTheirCommandThrows) {
  // An exception may be thrown by value or as a pointer, and both yield its message. Other types
  // have no text to show and get a general one.
  const struct {
    test::Handler handler;
    const char* report;
  } cases[] = {
      {[](const INotification&) { throw std::runtime_error("disk full"); }, "disk full\n"},
      {[](const INotification&) { throw new std::runtime_error("disk full"); }, "disk full\n"},
      {[](const INotification&) { throw 7; }, "Cannot handle exception from thread.\n"},
  };
  for (const auto& [handler, report] : cases) {
    Command command(handler);
    Thread thread(command);
    testing::internal::CaptureStderr();
    thread.start(notification);
    thread.join();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), report);
  }
}

TEST_F(CommandThreads, CannotWaitForThemselves) {
  // The command needs the thread, and the thread needs the command first, so the pointer is filled
  // in once both exist.
  Thread* self = nullptr;
  Command command([&](const INotification&) { self->join(); });
  Thread thread(command);
  self = &thread;
  testing::internal::CaptureStderr();
  thread.start(notification);
  // Returns normally. The system refused the join inside the command, which threw there and was
  // reported by the worker: the first line is the system's reason, the second the exception's
  // message.
  thread.join();
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            "Resource deadlock avoided\nCannot join thread!\n");
}

TEST_F(CommandThreads, CanBeStartedAgainAfterTheSystemRefused) {
  std::atomic<int> runs = 0;
  Command command([&](const INotification&) { ++runs; });
  Thread thread(command);
  {
    // Lasts to the end of the block, so that the second start finds threads available again.
    const test::ThreadShortage shortage;
    testing::internal::CaptureStderr();
    EXPECT_THAT([&] { thread.start(std::make_unique<Notification>(notification)); },
                ThrowsMessage<std::runtime_error>("Cannot start thread!"));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Resource temporarily unavailable\n");
  }
  // The failed start leaves no trace of a running thread, or the next start would be refused with
  // "Thread is started!".
  EXPECT_FALSE(thread.isRunning());
  thread.start(notification);
  thread.join();
  EXPECT_EQ(runs, 1);
}

TEST_F(CommandThreads, NeedACommandAndANotification) {
  // A missing command is noticed at construction, a missing notification only at the start.
  EXPECT_THAT([] { Thread(std::unique_ptr<Interfaces::ICommand>()); },
              ThrowsMessage<std::runtime_error>("Command parameter is null."));
  Patterns::SimpleCommand command;
  Thread thread(command);
  EXPECT_THAT([&] { thread.start(nullptr); },
              ThrowsMessage<std::runtime_error>("Notification parameter is null."));
}

}  // namespace
}  // namespace PanelMVC
