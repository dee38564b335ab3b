/*
 * Checks what UIChannel holds back while no view is there, and what it tells a view that arrives.
 * The fixture plays the manager: `send` offers a message to `keep` and delivers it itself if the
 * channel declines, and `open` adds a view and drains what has waited. Both ways end in
 * `received`, whose content and order the tests compare.
 */
#include "core/manager/UIChannel.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <mutex>
#include <new>
#include <string>
#include <thread>
#include <vector>

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class UIChannelThreads : public testing::Test {
 protected:
  // What the manager does with a message.
  void send(const std::string& name, const ViewSubject& subject = {}) {
    const Messageinfo message{name, "", subject};
    if (!channel.keep(message)) receive(message);
  }
  // Locked because the thread test gets here from the sending and the draining thread. The tests
  // read `received` without the lock, when no other thread is running.
  void receive(const Messageinfo& message) {
    const std::lock_guard lock(mutex);
    received.push_back(message.name);
  }
  void open(const std::string& view) {
    channel.addView(view);
    channel.drain([this](const Messageinfo& message) { receive(message); });
  }

  UIChannel channel;
  std::vector<std::string> received;

 private:
  std::mutex mutex;
};

TEST_F(UIChannelThreads, KeepMessagesUntilAViewIsThere) {
  send("a");
  send("b");
  EXPECT_THAT(received, IsEmpty());
  open("view");
  send("c");
  EXPECT_THAT(received, ElementsAre("a", "b", "c"));
  channel.removeView("view");
  send("d");
  open("another");
  EXPECT_THAT(received, ElementsAre("a", "b", "c", "d"));
}

TEST_F(UIChannelThreads, StopDrainingWhenTheViewGoes) {
  for (const char* name : {"a", "b", "c"}) send(name);
  channel.addView("view");
  channel.drain([this](const Messageinfo& message) {
    receive(message);
    if (message.name == "b") channel.removeView("view");
    // Sent once each for "a" and "b" and kept both times, since the drain isn't finished. Neither
    // may overtake "c".
    send("new");
  });
  EXPECT_THAT(received, ElementsAre("a", "b"));
  open("view");
  EXPECT_THAT(received, ElementsAre("a", "b", "c", "new", "new"));
}

const ViewSubject kList{"list", true}, kRow{"list/FILM_1.1", true}, kOther{"list/FILM_1.10", true},
    kBar{"bar", true};

TEST_F(UIChannelThreads, TellTheNextViewAllThatWaited) {
  send("old list", kList);
  send("old row", kRow);
  send("list", kList);
  send("row", kRow);
  open("view");
  EXPECT_THAT(received, ElementsAre("old list", "old row", "list", "row"));
  received.clear();
  // A later view gets only what still holds: the second list has replaced the first one and its
  // row.
  open("another");
  EXPECT_THAT(received, ElementsAre("list", "row"));
}

TEST_F(UIChannelThreads, ThinOutOnlyALongBacklog) {
  for (const int waiting : {49, 50}) {
    channel.removeView("view");
    channel.dropAll();
    received.clear();
    send("event");
    send("first list", {.name = "list", .isWhole = true, .isOwed = true});
    send("bar", kBar);
    // Three messages wait already, so `waiting` is the number there when the new list arrives.
    // With 49 all 46 rows survive; with 50 the 47 rows go, because the list covers them.
    for (int i = 3; i < waiting; ++i) send("old row", kRow);
    send("list", kList);
    open("view");
    EXPECT_EQ(std::ranges::count(received, "old row"), waiting < 50 ? 46 : 0);
  }
  // The first list stays although a newer one covers it, because it is marked as owed.
  EXPECT_THAT(received, ElementsAre("event", "first list", "bar", "list"));
}

// Also one that loads anew.
TEST_F(UIChannelThreads, TellEachViewWhatHolds) {
  send("first list", {.name = "list", .isWhole = true, .isOwed = true});
  send("count", {.name = "count", .isWhole = true, .isForOneView = true});
  open("view");
  send("row", kRow);
  send("bar", kBar);
  send("event");
  send("dialog", {.name = "dialog/1"});
  received.clear();
  open("view");
  // "count" was for one view only and "event" has no subject, so neither is repeated.
  EXPECT_THAT(received, ElementsAre("first list", "row", "bar", "dialog"));

  channel.removeView("view");
  // Dropping a subject takes its parts along, here "dialog/1".
  channel.drop("dialog");
  send("list", kList);
  send("other row", kOther);
  received.clear();
  open("another");
  EXPECT_THAT(received, ElementsAre("bar", "list", "other row"));

  channel.dropAll();
  received.clear();
  open("view");
  EXPECT_THAT(received, IsEmpty());
}

TEST_F(UIChannelThreads, LetOneMessagePassTheOthers) {
  send("waits");
  channel.keepFirst({"filter", ""});
  open("view");
  EXPECT_THAT(received, ElementsAre("filter", "waits"));
  send("list", kList);
  received.clear();
  channel.keepFirst({"filter", ""});
  open("view");
  EXPECT_THAT(received, ElementsAre("filter", "list"));
}

TEST_F(UIChannelThreads, GoOnAfterAMessageThatCannotBeSent) {
  for (const char* name : {"a", "b", "c"}) send(name);
  channel.addView("view");
  channel.drain([this](const Messageinfo& message) {
    if (message.name == "b") throw std::bad_alloc();
    receive(message);
  });
  send("d");
  // The message that throws is lost, but neither those behind it nor later ones are.
  EXPECT_THAT(received, ElementsAre("a", "c", "d"));
}

TEST_F(UIChannelThreads, LoseAndSwapNothingWhileViewsComeAndGo) {
  constexpr int kMessages = 10000;
  std::atomic<bool> isDone = false;
  std::thread views([&] {
    while (!isDone) {
      open("view");
      channel.removeView("view");
    }
    // Delivers what was kept after the last removal in the loop.
    open("view");
  });
  std::vector<std::string> sent;
  for (int i = 0; i < kMessages; ++i) {
    sent.push_back(std::to_string(i));
    send(sent.back());
  }
  isDone = true;
  views.join();
  // Comparing the whole sequence reveals a lost, doubled or swapped message.
  EXPECT_EQ(received, sent);
}

}  // namespace
}  // namespace velto::ProductsPanel
