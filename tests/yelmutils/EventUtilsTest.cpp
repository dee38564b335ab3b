#include "yelmutils/EventUtils.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <climits>
#include <thread>

#include "tests/support/LogCapture.h"

namespace YELMUtils {
namespace {

class EventThreads : public testing::Test {
 protected:
  ~EventThreads() override { EXPECT_EQ(EventUtils::DestroyEvent(event), 0); }

  const YELM_Event_t event = EventUtils::CreateEvnt();
};

TEST_F(EventThreads, AWaitTakesTheEventAway) {
  EXPECT_EQ(EventUtils::WaitforEvent(event, 0), 1) << "not set at first";
  EventUtils::SetEvnt(event);
  EventUtils::SetEvnt(event);
  EXPECT_EQ(EventUtils::WaitforEvent(event, 100), 0);
  EXPECT_EQ(EventUtils::WaitforEvent(event, 100), 1);
  EXPECT_EQ(EventUtils::WaitforEvent(event, -2), 1);
}

// Each thread waits for the other's event, so a lost one would stop both.
TEST_F(EventThreads, NoEventIsLostBetweenThreads) {
  const YELM_Event_t answer = EventUtils::CreateEvnt();
  int turns = 0;
  std::thread other([&] {
    for (int i = 0; i < 2000; ++i) {
      EXPECT_EQ(EventUtils::WaitforEvent(event, i % 2 ? -1 : LLONG_MAX), 0);
      ++turns;
      EventUtils::SetEvnt(answer);
    }
  });
  for (int i = 0; i < 2000; ++i) {
    EXPECT_EQ(turns, i);
    EventUtils::SetEvnt(event);
    EXPECT_EQ(EventUtils::WaitforEvent(answer, -1), 0);
  }
  other.join();
  EXPECT_EQ(EventUtils::DestroyEvent(answer), 0);
}

TEST(EventUtils, NoEventIsLogged) {
  const test::LogCapture log;
  EventUtils::SetEvnt(nullptr);
  EXPECT_EQ(EventUtils::WaitforEvent(nullptr, -1), 2);
  EXPECT_EQ(EventUtils::DestroyEvent(nullptr), -1);
  EXPECT_THAT(log.texts(),
              testing::ElementsAre("NULL YELM_Event_t object passed in SetEvnt ",
                                   "NULL YELM_Event_t object passed in WaitforEvent ",
                                   "NULL YELM_Event_t object passed in DestroyEvent "));
  EXPECT_EQ(log.lines()[0].level, 50);
  EXPECT_EQ(log.lines()[0].component, "YELMEvents");
}

}  // namespace
}  // namespace YELMUtils
