#include "global/HeaderBarManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/LogCapture.h"
#include "tests/support/PanelState.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr auto kHeaderBar = QueueNotificationVo::HEADER_BAR;
constexpr auto& kSelected = notifications::HeaderBarManager::SELECTED_FOR_HEADER_BAR;

class HeaderBarManagerTest : public testing::Test {
 protected:
  HeaderBarManagerTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    for (const char* name : {"selectedForHeaderBarSignal", "removeFromHeaderBarQueueSignal"}) {
      facade->registerCommand(name, &manager);
    }
    for (const char* name : {"removeJobFromSessionQueueSignal", "sessionQueueJobCompleteSignal"}) {
      facade->registerCommand(name, &queues);
    }
    shown.viewContext = "shown";
    waiting.viewContext = "waiting";
    shown.isInJobQueue = waiting.isInJobQueue = true;
    notify(notifications::HeaderBarManager::SELECTED_FOR_HEADER_BAR, &shown);
  }

  test::Registered<GlobalSessionProxy> proxy;
  GlobalSessionData& data = proxy.globalSessionData;
  HeaderBarManager manager;
  std::vector<std::string> sent;
  const QueueNotificationVo* lastJob = nullptr;
  QueueNotificationVo::queueTypes lastType{};
  test::Command queues{[this](const auto& notification) {
    sent.push_back(notification.getName());
    lastJob = test::bodyAs<const QueueNotificationVo>(notification);
    lastType = lastJob->queueType;
  }};
  ProductSessionData shown{nullptr};
  ProductSessionData waiting{nullptr};
};

TEST_F(HeaderBarManagerTest, TheRowThatIsShownMakesRoomForTheNext) {
  QueueNotificationVo job{kHeaderBar, {kSelected, &shown}};
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &job);
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &job);
  EXPECT_THAT(sent, ElementsAre("sessionQueueJobCompleteSignal")) << "only once";
  EXPECT_EQ(lastType, 4);
  EXPECT_FALSE(shown.isInJobQueue);
  EXPECT_EQ(data.headerBarSessionKey, "shown");
}

// The updates that follow an install end with a job of their own, which was never queued.
TEST_F(HeaderBarManagerTest, ARowThatWaitsLeavesTheQueueWithAllItsJobs) {
  QueueNotificationVo installJob{kHeaderBar, {kSelected, &waiting}};
  QueueNotificationVo otherJob{kHeaderBar, {kSelected, &shown}};
  QueueNotificationVo session{QueueNotificationVo::PRODUCT_SESSIONS, {kSelected, &waiting}};
  for (QueueNotificationVo* job : {&installJob, &otherJob, &session}) {
    data.pushInSessionJobQueue(job);
  }
  QueueNotificationVo updateJob{kHeaderBar, {kSelected, &waiting}};
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &updateJob);
  EXPECT_THAT(sent, ElementsAre("removeJobFromSessionQueueSignal"));
  EXPECT_EQ(lastJob, &updateJob);
  EXPECT_EQ(data.popNextFromSessionJobQueue(kHeaderBar), &otherJob);
  EXPECT_EQ(data.getSessionJobQueueSize(kHeaderBar), 0);
  EXPECT_EQ(data.getSessionJobQueueSize(QueueNotificationVo::PRODUCT_SESSIONS), 1);
}

TEST_F(HeaderBarManagerTest, SaysWhatIsMissing) {
  const test::LogCapture log;
  QueueNotificationVo noRow{kHeaderBar, {}};
  test::send("selectedForHeaderBarSignal");
  EXPECT_EQ(data.headerBarSessionKey, "shown");
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &noRow);
  EXPECT_TRUE(log.has(40, "Notification Data is NULL!"));
  EXPECT_TRUE(log.has(40, "ProductSessionData is NULL!"));
  test::send("removeFromHeaderBarQueueSignal");
  EXPECT_THAT(sent, IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
