/*
 * Checks the queue and the worker thread behind GlobalMessageHandler: in which order messages are
 * served, how tasks are run on the worker, and what happens at its start and end. Messages go from
 * queue() to the handler, from its worker to the dispatcher command, and from there into the
 * steps, which the test thread awaits with firstSteps(). Most tests fill the queue before they
 * start the worker, so that the order can't depend on timing. Actions have to be set before the
 * start as well, since the worker reads them without a lock.
 */
#include "core/base/GlobalMessageHandler.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <condition_variable>
#include <functional>
#include <future>
#include <map>
#include <memory>
#include <mutex>
#include <new>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "core/base/NotificationDataVO.h"
#include "core/base/Notify.h"
#include "platform/Clock.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Participants.h"
#include "tests/support/ThreadShortage.h"

namespace {
// Makes the allocation below fail. It is set just while one handler is constructed, at a time when
// no worker of the test is running.
bool isMemoryShort = false;
}

// An event is made with it.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  // Takes the memory from the ordinary operator new, so the ordinary delete fits it.
  return isMemoryShort ? nullptr : ::operator new(size);
}

namespace velto::ProductsPanel {
namespace {

using std::chrono::milliseconds;
using testing::ElementsAre;
using testing::ElementsAreArray;

// Long enough that running into it means a hang.
constexpr std::chrono::hours kNoLimit{1};

std::unique_ptr<const MessageObject> message(const std::string& name, const std::string& data) {
  auto message = std::make_unique<MessageObject>();
  message->message = name;
  message->xmlData = data;
  return message;
}

// The panel's commands are two of the test, which write down what reaches them.
class GlobalMessageHandlerThreads : public testing::Test {
 protected:
  GlobalMessageHandlerThreads() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerCommand("APPLICATION_STARTUP", &startup);
    facade->registerCommand("BL_DATAHANDLER", &dispatcher);
  }
  // The worker has to end before the members go, because its commands use the steps, the mutex and
  // the actions. Closing also succeeds for a handler that was never started or is closed already.
  ~GlobalMessageHandlerThreads() override { EXPECT_TRUE(handler.closeThread(kNoLimit)); }

  void queue(const std::string& name, const std::string& data = "") {
    EXPECT_TRUE(handler.addMessagetoQueue(message(name, data)));
  }

  void note(const std::string& step) {
    const std::lock_guard lock(mutex);
    steps.push_back(step);
    changed.notify_all();
  }

  // Waits until there are so many.
  std::vector<std::string> firstSteps(std::size_t count) {
    // It waits without a limit, so a count above the steps to come hangs the test. The answer may
    // hold more steps than asked for, and then an exact comparison fails.
    std::unique_lock lock(mutex);
    changed.wait(lock, [&] { return steps.size() >= count; });
    return steps;
  }

  // What a message of that name sets off, besides being written down. To be set before the start.
  std::map<std::string, std::function<void()>> actions;
  GlobalMessageHandler handler;

 private:
  void dispatch(const PanelMVC::Interfaces::INotification& notification) {
    const auto* data = test::bodyAs<const NotificationDataVO>(notification);
    // Name and data are joined without a blank, which is why much of the data in the tests begins
    // with one. The step is noted before the action runs, so it is there even if the action
    // throws.
    note(data->messageName + data->messageData);
    const auto action = actions.find(data->messageName);
    if (action != actions.end()) action->second();
  }

  test::Command startup{[this](const auto&) { note("startup"); }};
  test::Command dispatcher{[this](const auto& notification) { dispatch(notification); }};
  std::mutex mutex;
  std::condition_variable changed;
  std::vector<std::string> steps;
};

TEST_F(GlobalMessageHandlerThreads, ServeTheNewestClickFirstAndTheRestInOrder) {
  // The byte 0xFF is not valid UTF-8 and has to arrive unchanged.
  queue("One", " <a/>\xFF");
  queue("Two");
  queue("UserAction", " 1");
  queue("UserAction", " 2");
  // Names are compared with their case, so this is an ordinary message and keeps its place behind
  // Two.
  queue("useraction");
  EXPECT_TRUE(handler.initMessageHandler());
  // The second start reports success but sends no second startup, as the steps below show.
  EXPECT_TRUE(handler.initMessageHandler()) << "it is running already";
  EXPECT_THAT(firstSteps(6), ElementsAre("startup", "UserAction 2", "UserAction 1", "One <a/>\xFF",
                                         "Two", "useraction"));
  queue("Three");
  EXPECT_THAT(firstSteps(7).back(), "Three");
}

// Else the user's first thought would win, and an install take the language before.
TEST_F(GlobalMessageHandlerThreads, HearChoicesInTheirOrderAndBeforeTheClicksThatFollow) {
  // "open" is queued second and served last: the choice of "fr" came after it, but choices go
  // ahead of other clicks. Among themselves the three choices keep their order.
  for (const char* click :
       {" userActionUpdatePref de", " open", " categoryListClicked", " userActionUpdatePref fr"}) {
    queue("UserAction", click);
  }
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_THAT(firstSteps(5), ElementsAre("startup", "UserAction userActionUpdatePref de",
                                         "UserAction categoryListClicked",
                                         "UserAction userActionUpdatePref fr", "UserAction open"));
}

// So does what he does in the client's own windows.
TEST_F(GlobalMessageHandlerThreads, HearTheClientsWindowsBeforeTheClicksThatFollow) {
  std::vector<std::string> expected{"startup"};
  for (const char* name :
       {"HandlePrefMessagesFromUI", "proxyCredentialsUpdated", "proxyInputCancelled"}) {
    // Were these ordinary messages, the clicks would overtake them. As it is, each click stays
    // behind the message queued before it.
    queue(name);
    queue("UserAction");
    expected.insert(expected.end(), {name, "UserAction"});
  }
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_THAT(firstSteps(expected.size()), ElementsAreArray(expected));
}

// An install that is cancelled at once must not begin after its cancellation.
TEST_F(GlobalMessageHandlerThreads, KeepTheOrderOfClicksInARow) {
  // The newest click has no row and goes first. Next in line would be the cancel of A, but an
  // older click in the same row holds it back. So B's install goes first, being newer than A's,
  // and then A's two follow as they were made.
  for (const char* click : {"<context>A</context> install", "<context>B</context> install",
                            "<context>A</context> cancel", " without a row"}) {
    queue("UserAction", click);
  }
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_THAT(firstSteps(5), ElementsAre("startup", "UserAction without a row",
                                         "UserAction<context>B</context> install",
                                         "UserAction<context>A</context> install",
                                         "UserAction<context>A</context> cancel"));
}

// An install that is refused at first, and then wanted, would be refused last.
TEST_F(GlobalMessageHandlerThreads, HearAnAnswerBeforeTheClicksThatFollowIt) {
  // The answer goes ahead of A too, which was clicked before it. The remaining three are served
  // newest first: C, B, A.
  for (const char* click : {"<context>A</context>", " userActionAppsPopup<context>?</context>",
                            "<context>B</context>", "<context>C</context>"}) {
    queue("UserAction", click);
  }
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_THAT(firstSteps(5),
              ElementsAre("startup", "UserAction userActionAppsPopup<context>?</context>",
                          "UserAction<context>C</context>", "UserAction<context>B</context>",
                          "UserAction<context>A</context>"));
}

// It cancels what was asked for before.
TEST_F(GlobalMessageHandlerThreads, EndAWindowBeforeTheClicksInTheNextOne) {
  // The end of a window divides the queue: clicks before it are served before it, and clicks
  // behind it are sorted among themselves. Between the two ends lie a choice, 1, 2 and the second
  // "in the window", so the choice comes first, then the newest click, then 2 and 1.
  for (const char* end : {"OnUIQuit", "OnRenderProcessTerminated"}) {
    queue("UserAction", " in the window");
    queue(end);
    for (const char* click : {" categoryListClicked", " 1", " 2"}) queue("UserAction", click);
  }
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_THAT(firstSteps(11),
              ElementsAre("startup", "UserAction in the window", "OnUIQuit",
                          "UserAction categoryListClicked", "UserAction in the window",
                          "UserAction 2", "UserAction 1", "OnRenderProcessTerminated",
                          "UserAction categoryListClicked", "UserAction 2", "UserAction 1"));
}

TEST_F(GlobalMessageHandlerThreads, DropOnlyTheMessagesThatAreNamed) {
  for (const char* name : {"Progress", "Error"}) {
    for (const char* data : {" >1<", " >12<", " >1<"}) queue(name, data);
  }
  // Both the name and the part of the data have to match. The brackets keep 12 from being taken
  // for 1, and the Error messages with the same data stay.
  handler.dropMessages("Progress", ">1<");
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_THAT(firstSteps(5),
              ElementsAre("startup", "Progress >12<", "Error >1<", "Error >12<", "Error >1<"));
}

TEST_F(GlobalMessageHandlerThreads, HaveAMessagePendingUntilItIsHandled) {
  // Runs on the worker in the midst of each message. Seen from Zero, One is still in the queue.
  // Seen from One itself, it has left the queue but is in hand, so it is pending without waiting.
  // Seen from Two, it is neither.
  const auto tell = [this] {
    note(handler.isMessageWaiting("One") ? "waits" : "doesn't wait");
    note(handler.isMessagePending("One") ? "is pending" : "isn't pending");
  };
  for (const char* name : {"Zero", "One", "Two"}) {
    actions[name] = tell;
    queue(name);
  }
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_THAT(firstSteps(10),
              ElementsAre("startup", "Zero", "waits", "is pending", "One", "doesn't wait",
                          "is pending", "Two", "doesn't wait", "isn't pending"));
}

TEST_F(GlobalMessageHandlerThreads, KeepEachSendersOrder) {
  constexpr int kMessages = 500;
  EXPECT_TRUE(handler.initMessageHandler());
  std::vector<std::thread> senders;
  for (const char* name : {"a", "b", "c", "d"}) {
    senders.emplace_back([=, this] {
      for (int i = 0; i < kMessages; ++i) queue(name, std::to_string(i));
    });
  }
  for (std::thread& sender : senders) sender.join();
  std::map<char, int> next;
  // The startup and 4 times 500 messages, 2001 steps in all.
  std::vector<std::string> served = firstSteps(1 + 4 * kMessages);
  served.erase(served.begin());  // the startup
  for (const std::string& step : served) {
    // The senders may be mixed in any way, so each letter has a counter of its own. A step such as
    // "a17" has to come when the counter for a stands at 17.
    EXPECT_EQ(step.substr(1), std::to_string(next[step[0]]++));
  }
}

TEST_F(GlobalMessageHandlerThreads, GoOnAfterWhatACommandThrows) {
  const test::LogCapture log;
  actions["Full"] = [] { throw std::runtime_error("disk full"); };
  actions["Odd"] = [] { throw 7; };
  for (const char* name : {"Full", "Odd", "Next"}) queue(name);
  EXPECT_TRUE(handler.initMessageHandler());
  // A task that throws counts as run, so the answer is true and the exception stays on the worker.
  EXPECT_TRUE(handler.runOnWorker([] { throw std::runtime_error("no row"); }, kNoLimit));
  EXPECT_THAT(firstSteps(4), ElementsAre("startup", "Full", "Odd", "Next"));
  EXPECT_TRUE(log.has(50, "Exception while handling Full: disk full"));
  EXPECT_TRUE(log.has(50, "Exception while handling Odd"));
  EXPECT_TRUE(log.has(50, "Exception while handling a task: no row"));
}

TEST_F(GlobalMessageHandlerThreads, RunTasksThemselvesOnlyWhileTheyLive) {
  // Tells which thread ran the task. In either case runOnWorker has to report success, because
  // without a living worker the caller runs the task itself.
  const auto runsOnWorker = [this] {
    bool isOnWorker = false;
    EXPECT_TRUE(handler.runOnWorker(
        [&] {
          // From there it runs at once, too.
          EXPECT_TRUE(
              handler.runOnWorker([&] { isOnWorker = handler.isWorkerThread(); }, kNoLimit));
        },
        kNoLimit));
    return isOnWorker;
  };
  EXPECT_FALSE(runsOnWorker());
  {
    const test::ThreadShortage shortage;
    // A start that fails for want of a thread doesn't use up the handler's one life: the next
    // start succeeds.
    EXPECT_FALSE(handler.initMessageHandler());
    EXPECT_FALSE(runsOnWorker());
  }
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_TRUE(runsOnWorker());
  EXPECT_TRUE(handler.closeThread(kNoLimit));
  EXPECT_FALSE(handler.initMessageHandler()) << "it has one life";
  EXPECT_FALSE(runsOnWorker());
}

TEST_F(GlobalMessageHandlerThreads, RunATaskBeforeTheNextMessageAlsoWhenItsLimitRanOut) {
  std::promise<void> release;
  actions["Busy"] = [&] { release.get_future().wait(); };
  queue("Busy");
  queue("Next");
  EXPECT_TRUE(handler.initMessageHandler());
  // Busy is in hand now and stays there until the promise is kept, so the worker can't take a task
  // within the limits below.
  firstSteps(2);
  // False means that the task wasn't done in time, not that it was taken back. It runs later,
  // after the call has returned, so it must not refer to anything that is gone by then.
  EXPECT_FALSE(handler.runOnWorker([this] { note("task 1"); }, milliseconds(1)));
  EXPECT_FALSE(handler.runOnWorker([this] { note("task 2"); }, milliseconds(0)));
  release.set_value();
  EXPECT_THAT(firstSteps(5), ElementsAre("startup", "Busy", "task 1", "task 2", "Next"));
}

TEST_F(GlobalMessageHandlerThreads, DropWhatWaitsWhenTheyStop) {
  std::promise<void> release;
  actions["Busy"] = [&] { release.get_future().wait(); };
  queue("Busy");
  queue("Next");
  EXPECT_TRUE(handler.initMessageHandler());
  firstSteps(2);
  // The limit runs out, but the request to stop stands. Next and the task after it are therefore
  // dropped once Busy is done.
  EXPECT_FALSE(handler.closeThread(milliseconds(1))) << "the message in hand isn't done";
  EXPECT_FALSE(handler.runOnWorker([this] { note("task"); }, milliseconds(1)));
  bool hasRun = false;
  auto patientCaller = std::async(
      std::launch::async, [&] { return handler.runOnWorker([&] { hasRun = true; }, kNoLimit); });
  // Gives the other thread time to hand in its task while the worker is still busy. If it comes
  // too late, the comparison below holds as well.
  patientCaller.wait_for(milliseconds(20));
  release.set_value();
  // Had the caller come only after the end, its task would have run.
  EXPECT_EQ(patientCaller.get(), hasRun);
  EXPECT_TRUE(handler.closeThread(kNoLimit));
  // The worker has ended, so no further step can follow these two.
  EXPECT_THAT(firstSteps(2), ElementsAre("startup", "Busy"));
}

TEST_F(GlobalMessageHandlerThreads, CanBeStoppedBeforeTheyRun) {
  // Repeated so that some of the closings are likely to come before the new thread has got to its
  // work.
  for (int i = 0; i < 1000; ++i) {
    GlobalMessageHandler other;
    ASSERT_TRUE(other.initMessageHandler());
    ASSERT_TRUE(other.closeThread(kNoLimit));
  }
}

TEST_F(GlobalMessageHandlerThreads, CanBeClosedByTwoAtOnce) {
  for (int i = 0; i < 1000; ++i) {
    GlobalMessageHandler other;
    ASSERT_TRUE(other.initMessageHandler());
    // Both callers have to be told that the worker has ended, whichever of them comes first.
    const auto close = [&] { EXPECT_TRUE(other.closeThread(kNoLimit)); };
    std::thread second(close);
    close();
    second.join();
  }
}

TEST_F(GlobalMessageHandlerThreads, TakeMessagesDuringAndAfterTheirEnd) {
  for (int i = 0; i < 100; ++i) {
    GlobalMessageHandler other;
    std::atomic<bool> isClosed = false;
    ASSERT_TRUE(other.initMessageHandler());
    std::thread sender([&] {
      // The counter stands still until the handler is closed and then goes up by one a round. So
      // messages are sent during the closing and about ten after it, and each has to be accepted.
      for (int afterwards = 0; afterwards < 10; afterwards += isClosed) {
        EXPECT_TRUE(other.addMessagetoQueue(message("Late", "")));
      }
    });
    EXPECT_TRUE(other.closeThread(kNoLimit));
    isClosed = true;
    sender.join();
  }
}

// Then they look for work now and then.
TEST_F(GlobalMessageHandlerThreads, WorkWithoutAnEvent) {
  std::atomic<bool> isIdle = false;
  const auto sleep = platform::sleepMs.replaceWith([&](double duration) {
    // Without an event the worker looks into its queue every 10 ms. The replacement doesn't really
    // sleep, and it tells the test that the queue was found empty.
    EXPECT_EQ(duration, 10);
    isIdle = true;
    std::this_thread::yield();
  });
  // The event is made in the constructor, so memory is short just for that one.
  isMemoryShort = true;
  GlobalMessageHandler other;
  isMemoryShort = false;
  EXPECT_TRUE(other.initMessageHandler());
  while (!isIdle) std::this_thread::yield();
  // Sent after the worker was seen idle, so the message has to be found by a later look at the
  // queue.
  other.addMessagetoQueue(message("One", ""));
  EXPECT_THAT(firstSteps(2), ElementsAre("startup", "One"));
  EXPECT_TRUE(other.closeThread(kNoLimit));
}

// Some messages would change the ground that a long command stands on.
TEST_F(GlobalMessageHandlerThreads, ServeAMessageWithinALongCommandUnlessItHasToWait) {
  // Asks for one more message from within the command. A message served there is noted before
  // "end", one that has to wait after it.
  actions["Long"] = [this] {
    handler.processSingleMessage();
    note("end");
  };
  std::vector<std::string> expected{"startup"};
  for (const char* name : {"PeriodicRefresh", "SignedOut", "SignInComplete", "CloseSessionResult",
                           "ProcessCommandLine"}) {
    // The next Long is already queued behind the message that has to wait, but it isn't served in
    // its place: nothing overtakes that message.
    queue("Long");
    queue(name);
    expected.insert(expected.end(), {"Long", "end", name});
  }
  // The first Long serves Short and no more, so the second Long comes after its end. That one
  // finds the queue empty and goes on at once.
  for (const char* name : {"Long", "Short", "Long"}) queue(name);
  expected.insert(expected.end(), {"Long", "Short", "end", "Long", "end"});
  EXPECT_TRUE(handler.initMessageHandler());
  EXPECT_THAT(firstSteps(expected.size()), ElementsAreArray(expected));
}

}  // namespace
}  // namespace velto::ProductsPanel
