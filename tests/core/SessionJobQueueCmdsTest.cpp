#include "core/workflow/SessionJobQueueCmds.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "tests/support/LogCapture.h"
#include "tests/support/PanelState.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

constexpr auto kSessions = QueueNotificationVo::PRODUCT_SESSIONS;
constexpr Signal<const char> kStart{"start"};

class SessionJobQueueCmdsTest : public testing::Test {
 protected:
  SessionJobQueueCmdsTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    for (const char* name : {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                             "sessionQueueJobCompleteSignal"}) {
      facade->registerCommand(name, &queues);
    }
    facade->registerCommand("start", &receiver);
  }

  static void add(QueueNotificationVo& job) {
    notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &job);
  }
  static void remove(const QueueNotificationVo& job) {
    notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &job);
  }
  // Senders need not name the job.
  static void complete(QueueNotificationVo::queueTypes type) {
    QueueNotificationVo job{type, {}};
    notify(notifications::SessionJobQueueCmds::SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION, &job);
  }

  test::Registered<GlobalSessionProxy> proxy;
  GlobalSessionData& data = proxy.globalSessionData;
  SessionJobQueueCmds queues;
  std::vector<std::string> started;
  std::function<void()> whileStarting = [] {};
  test::Command receiver{[this](const auto& notification) {
    started.push_back(test::bodyAs<const char>(notification));
    whileStarting();
  }};
  QueueNotificationVo first{kSessions, {kStart, "first"}};
  QueueNotificationVo second{kSessions, {kStart, "second"}};
  QueueNotificationVo third{kSessions, {kStart, "third"}};
  QueueNotificationVo popup{QueueNotificationVo::POPUPS, {kStart, "popup"}};
};

TEST_F(SessionJobQueueCmdsTest, OneJobOfEachTypeIsActive) {
  for (QueueNotificationVo* job : {&first, &second, &third, &popup}) add(*job);
  EXPECT_THAT(started, ElementsAre("first", "popup"));
  complete(kSessions);
  EXPECT_THAT(started, ElementsAre("first", "popup", "second"));
  complete(kSessions);
  complete(kSessions);
  EXPECT_THAT(started, ElementsAre("first", "popup", "second", "third"));
  EXPECT_EQ(data.getCurrentActiveSessionJobQueueElement(kSessions), nullptr);
  add(first);
  EXPECT_EQ(started.back(), "first") << "the queue is free again";
}

TEST_F(SessionJobQueueCmdsTest, AJobMayEndWhileItIsBeingStarted) {
  whileStarting = [this] {
    if (started.size() > 1) return;
    add(second);
    add(third);
    remove(first);
  };
  add(first);
  EXPECT_THAT(started, ElementsAre("first", "second"));
  EXPECT_EQ(data.getCurrentActiveSessionJobQueueElement(kSessions), &second);
  EXPECT_EQ(data.getCurrentActiveSessionsCount(kSessions), 1);
  complete(kSessions);
  EXPECT_EQ(started.back(), "third");
}

TEST_F(SessionJobQueueCmdsTest, ARemovedJobMakesRoomOnlyWhenItIsActive) {
  for (QueueNotificationVo* job : {&first, &second, &third}) add(*job);
  remove(popup);
  remove(second);
  EXPECT_THAT(started, ElementsAre("first"));
  remove(first);
  remove(first);
  EXPECT_THAT(started, ElementsAre("first", "third"));
}

TEST_F(SessionJobQueueCmdsTest, SaysThatTheJobIsMissing) {
  add(first);
  add(second);
  for (const char* name : {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                           "sessionQueueJobCompleteSignal"}) {
    const test::LogCapture log;
    test::send(name);
    EXPECT_TRUE(log.has(40, "Notification Data is NULL!")) << name;
  }
  EXPECT_THAT(started, ElementsAre("first"));
}

}  // namespace
}  // namespace velto::ProductsPanel
