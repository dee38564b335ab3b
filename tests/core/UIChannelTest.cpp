#include "core/manager/UIChannel.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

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
    send("new");
  });
  EXPECT_THAT(received, ElementsAre("a", "b"));
  open("view");
  EXPECT_THAT(received, ElementsAre("a", "b", "c", "new", "new"));
}

TEST_F(UIChannelThreads, KeepNothingThatALaterOneSaysAnew) {
  const ViewSubject row{"list/row"}, list{"list", true}, bar{"bar", true};
  send("dialog");
  send("old list", list);
  send("old row", row);
  send("old bar", bar);
  send("list", list);
  send("row", row);
  send("bar", bar);
  send("same row", row);
  open("view");
  EXPECT_THAT(received, ElementsAre("dialog", "list", "row", "bar", "same row"));
}

TEST_F(UIChannelThreads, LetOneMessagePassTheOthers) {
  send("a");
  channel.keepFirst({"filter", ""});
  open("view");
  EXPECT_THAT(received, ElementsAre("filter", "a"));
}

TEST_F(UIChannelThreads, GoOnAfterAMessageThatCannotBeSent) {
  for (const char* name : {"a", "b", "c"}) send(name);
  channel.addView("view");
  channel.drain([this](const Messageinfo& message) {
    if (message.name == "b") throw std::bad_alloc();
    receive(message);
  });
  send("d");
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
    open("view");
  });
  std::vector<std::string> sent;
  for (int i = 0; i < kMessages; ++i) {
    sent.push_back(std::to_string(i));
    send(sent.back());
  }
  isDone = true;
  views.join();
  EXPECT_EQ(received, sent);
}

}  // namespace
}  // namespace velto::ProductsPanel
