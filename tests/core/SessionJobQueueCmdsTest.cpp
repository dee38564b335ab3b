/*
 * Checks the queues that let one job of each type be active at a time. A job carries a signal,
 * which is sent when its turn comes; here that is "start" with the job's name as its body, and the
 * receiver collects the names in order. Completing or removing the active job starts the next one
 * of its type.
 */
#include "core/workflow/SessionJobQueueCmds.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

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
    // One command object serves all three names, so it has to tell them apart by the notification.
    for (const char* name : kNames) facade->registerCommand(name, &queues);
    facade->registerCommand("start", &receiver);
  }

  static constexpr const char* kNames[] = {"addJobInSessionQueueSignal",
                                           "removeJobFromSessionQueueSignal",
                                           "sessionQueueJobCompleteSignal"};

  static void add(QueueNotificationVo& job) {
    notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &job);
  }
  static void remove(const QueueNotificationVo& job) {
    notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &job);
  }
  static void complete(const QueueNotificationVo& job) {
    notify(notifications::SessionJobQueueCmds::SESSION_QUEUE_JOB_COMPLETE_NOTIFICATION, &job);
  }

  test::Registered<GlobalSessionProxy> proxy;
  SessionJobQueueCmds queues;
  std::vector<std::string> started;
  test::Command receiver{[this](const auto& notification) {
    started.push_back(test::bodyAs<const char>(notification));
  }};
  QueueNotificationVo first{kSessions, {kStart, "first"}};
  QueueNotificationVo second{kSessions, {kStart, "second"}};
  QueueNotificationVo third{kSessions, {kStart, "third"}};
  QueueNotificationVo popup{QueueNotificationVo::POPUPS, {kStart, "popup"}};
};

TEST_F(SessionJobQueueCmdsTest, OneJobOfEachTypeIsActive) {
  // "first" starts and makes the next two wait, while the popup has a queue of its own and starts
  // at once. Removing the waiting "second" starts nothing, and removing the active "first" then
  // brings up "third".
  for (QueueNotificationVo* job : {&first, &second, &third, &popup}) add(*job);
  EXPECT_THAT(started, ElementsAre("first", "popup"));
  remove(second);
  complete(popup);
  EXPECT_THAT(started, ElementsAre("first", "popup"));
  remove(first);
  EXPECT_THAT(started, ElementsAre("first", "popup", "third"));
}

// It may have failed before it was queued, or have given up its place before.
TEST_F(SessionJobQueueCmdsTest, NobodyEndsTheJobOfAnother) {
  for (QueueNotificationVo* job : {&first, &second}) add(*job);
  // One of them is still waiting and the other was never added, so neither call may end "first" or
  // drop "second" from the queue.
  for (const QueueNotificationVo* job : {&second, &third}) complete(*job);
  EXPECT_THAT(started, ElementsAre("first"));
  complete(first);
  // By now "second" is active. The repeated call must not end it, or "third" would start as soon
  // as it is added.
  complete(first);
  add(third);
  EXPECT_THAT(started, ElementsAre("first", "second"));
}

TEST_F(SessionJobQueueCmdsTest, SaysThatTheJobIsMissing) {
  add(first);
  add(second);
  for (const char* name : kNames) {
    const test::LogCapture log;
    test::send(name);
    EXPECT_TRUE(log.has(40, "Notification Data is NULL!")) << name;
  }
  // The calls without a job changed nothing: "first" is still active and "second" still waits.
  EXPECT_THAT(started, ElementsAre("first"));
}

}  // namespace
}  // namespace velto::ProductsPanel
