/*
 * Pins down a queue that has one active job at a time: an added job is started if none is active,
 * and when the active one is removed or completed, the next in line follows. The fixture's jobs
 * carry a "start" signal with themselves as body; the receiver notes their index in started and
 * then calls whileStarting, through which a test can change the queue from inside a start.
 */
#include "global/JobQueue.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstddef>
#include <functional>
#include <random>
#include <vector>

#include "core/base/Notify.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class JobQueueTest : public testing::Test {
 protected:
  JobQueueTest() {
    FacadeWrapper::getInstance()->registerCommand("start", &receiver);
    for (QueueNotificationVo& job : jobs) {
      // The body is the job itself: the receiver subtracts jobs from its address to get the number
      // it notes.
      job.notification = {Signal<QueueNotificationVo>{"start"}, &job};
    }
  }

  static constexpr auto kType = QueueNotificationVo::PRODUCT_SESSIONS;

  JobQueue queue;
  QueueNotificationVo jobs[4]{{kType}, {kType}, {kType}, {kType}};
  std::vector<std::ptrdiff_t> started;  // which of them
  // Does nothing by default but must be callable, since the receiver calls it at each start and an
  // empty std::function would throw.
  std::function<void()> whileStarting = [] {};
  test::Command receiver{[this](const auto& notification) {
    started.push_back(test::bodyAs<QueueNotificationVo>(notification) - jobs);
    whileStarting();
  }};
};

TEST_F(JobQueueTest, OneJobIsActiveAndTheOthersWaitInTheirOrder) {
  for (QueueNotificationVo& job : jobs) queue.add(job);
  // The second round adds nothing: one job is active and three wait, not seven.
  for (QueueNotificationVo& job : jobs) queue.add(job);
  EXPECT_THAT(started, ElementsAre(0));
  EXPECT_EQ(queue.activeJob(), &jobs[0]);
  EXPECT_EQ(queue.waitingCount(), 3) << "each is there once";
  queue.remove(jobs[2]);
  EXPECT_THAT(started, ElementsAre(0)) << "it only waited";
  queue.remove(jobs[0]);
  // Job 0 has already left, so this call must not push out job 1, which is active by now.
  queue.remove(jobs[0]);
  EXPECT_THAT(started, ElementsAre(0, 1)) << "it has only one place to give up";
  queue.remove(jobs[1]);
  queue.remove(jobs[3]);
  EXPECT_THAT(started, ElementsAre(0, 1, 3));
  EXPECT_EQ(queue.activeJob(), nullptr);
  // Removing from an empty queue does no harm, and a job that has left may be added again.
  queue.remove(jobs[3]);
  queue.add(jobs[0]);
  queue.add(jobs[1]);
  EXPECT_THAT(started, ElementsAre(0, 1, 3, 0)) << "still one at a time";
}

TEST_F(JobQueueTest, OnlyTheActiveJobCanBeCompleted) {
  for (int i = 0; i < 3; ++i) queue.add(jobs[i]);
  // Job 1 is waiting and job 3 was never added. Neither call starts anything or shortens the line,
  // so completing a waiting job doesn't remove it.
  queue.complete(jobs[1]);
  queue.complete(jobs[3]);
  EXPECT_THAT(started, ElementsAre(0));
  EXPECT_EQ(queue.waitingCount(), 2);
  queue.complete(jobs[0]);
  EXPECT_THAT(started, ElementsAre(0, 1));
}

TEST_F(JobQueueTest, AJobMayEndAndAddOthersWhileItStarts) {
  whileStarting = [this] {
    // Job 0's start queues 1 and 2 and gives up its own place, so job 1 starts before the outer
    // add returns. By then two starts are noted and this line ends the chain, with job 2 still
    // waiting.
    if (started.size() > 1) return;
    queue.add(jobs[1]);
    queue.add(jobs[2]);
    queue.remove(jobs[0]);
  };
  queue.add(jobs[0]);
  EXPECT_THAT(started, ElementsAre(0, 1));
  EXPECT_EQ(queue.activeJob(), &jobs[1]);
  EXPECT_EQ(queue.waitingCount(), 1);
}

TEST_F(JobQueueTest, ADeletedJobBlocksNobodyAndNeverStarts) {
  {
    // Has no signal, so started stays empty although this job becomes active.
    QueueNotificationVo active(kType);
    queue.add(active);
    QueueNotificationVo waiting(kType, Signal<void>{"start"});
    queue.add(waiting);
    queue.add(jobs[2]);
    EXPECT_EQ(queue.waitingCount(), 2);
  }
  // The jobs are destroyed in reverse order, the waiting one first. That frees the active place
  // but doesn't start jobs[2]; the next add does, and jobs[0] queues up behind it.
  EXPECT_EQ(queue.activeJob(), nullptr);
  EXPECT_THAT(started, IsEmpty()) << "nothing is sent";
  queue.add(jobs[0]);
  EXPECT_THAT(started, ElementsAre(2)) << "who waited comes first";
}

TEST_F(JobQueueTest, AJobMayOutliveItsQueue) {
  QueueNotificationVo job(kType);
  // The temporary queue is gone at the end of this statement, with the job still in it. The job's
  // own destruction comes later and must not reach for the queue.
  JobQueue().add(job);
}

// Whatever is called, also from inside a start.
TEST_F(JobQueueTest, NobodyWaitsForNothing) {
  // A fixed seed, so that a failing sequence can be repeated.
  std::mt19937 random(1);
  int depth = 0;
  // A plain list as the model: adding a number twice or removing an absent one leaves it
  // unchanged. With 2 and 0 in it, removing 2 leaves 0 in front, and job 0 is the one that must
  // start.
  std::vector<std::ptrdiff_t> expected;  // who is there, the active one first
  const auto change = [&] {
    const std::ptrdiff_t number = random() % 4;
    const bool isAdded = random() % 2 == 0;
    // Before the call, since others may be nested in it.
    if (!isAdded) {
      std::erase(expected, number);
    } else if (std::ranges::find(expected, number) == expected.end()) {
      expected.push_back(number);
    }
    isAdded ? queue.add(jobs[number]) : queue.remove(jobs[number]);
  };
  whileStarting = [&] {
    ASSERT_FALSE(expected.empty());
    EXPECT_EQ(started.back(), expected.front());
    // Starts nested up to four deep make up to two further changes each; the fifth makes none,
    // which keeps the recursion finite.
    if (++depth < 5) {
      for (auto i = random() % 3; i > 0; --i) change();
    }
    --depth;
  };
  for (int i = 0; i < 5000 && !HasFailure(); ++i) {
    change();
    EXPECT_EQ(queue.activeJob() == nullptr, expected.empty());
    EXPECT_EQ(queue.waitingCount(), expected.empty() ? 0 : static_cast<int>(expected.size()) - 1);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
