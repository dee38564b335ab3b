#include "yelmutils/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "tests/support/LogCapture.h"
#include "tests/support/LoggerCapture.h"

namespace YELMUtils {
namespace {

using testing::ElementsAre;

TEST(Log, ALineOfTheLibraryTakesTheFirstRouteThatExists) {
  test::LoggerCapture own, shared;
  {
    const test::LogCapture host;
    yelmUtilsLogger = &shared;
    YELM_LOG(&own, Warning, "FileUtils", "line %d", 1);
    YELM_LOG(nullptr, Warning, "FileUtils", "line %d", 2);
    ASSERT_EQ(host.lines().size(), 1u);
    const test::LogCapture::Line line = host.lines().front();
    EXPECT_EQ(line.level, 40);
    EXPECT_EQ(line.module, "YELMUtils");
    EXPECT_EQ(line.component, "FileUtils");
    EXPECT_EQ(line.text, "line 2");
  }
  EXPECT_TRUE(SetLogger(nullptr, &shared));
  YELM_LOG(nullptr, Warning, "FileUtils", "line %d", 3);
  EXPECT_TRUE(SetLogger(nullptr, nullptr));
  YELM_LOG(nullptr, Warning, "FileUtils", "line %d", 4);
  EXPECT_THAT(own.lines, ElementsAre("log: line 1"));
  EXPECT_THAT(shared.lines, ElementsAre("log: line 3"));
}

// As the reader of a pipe does when its test ends.
TEST(Log, ACaptureMayEndWhileAnotherThreadLogs) {
  std::atomic<bool> isOver = false;
  std::jthread other([&] {
    while (!isOver) YELM_LOG(nullptr, Info, "", "line");
  });
  for (int i = 0; i < 100; ++i) {
    const test::LogCapture log;
    while (log.lines().empty()) std::this_thread::yield();
  }
  isOver = true;
}

}  // namespace
}  // namespace YELMUtils
