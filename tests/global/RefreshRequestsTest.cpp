#include "global/RefreshRequests.h"

#include <gtest/gtest.h>

namespace velto::ProductsPanel {
namespace {

TEST(RefreshRequestsTest, ALargerRefreshIncludesTheSmallerOnes) {
  RefreshRequests refreshes;
  EXPECT_FALSE(refreshes.isWaiting(RefreshScope::PRODUCTS));
  refreshes.add({RefreshScope::UPDATES});
  refreshes.add({RefreshScope::PRODUCTS});
  EXPECT_TRUE(refreshes.isWaiting(RefreshScope::PRODUCTS));
  EXPECT_FALSE(refreshes.isWaiting(RefreshScope::ALL));
  EXPECT_EQ(refreshes.take(), RefreshScope::UPDATES);
  EXPECT_EQ(refreshes.take(), RefreshScope::NOTHING);

  refreshes.add({RefreshScope::UPDATES});
  refreshes.add({RefreshScope::ALL});
  refreshes.beginFullRun();
  EXPECT_FALSE(refreshes.isWaiting(RefreshScope::PRODUCTS));
}

// One that fails, or gives way to another, hasn't done what it was for.
TEST(RefreshRequestsTest, OnlyASuccessfulRunIsEnough) {
  RefreshRequests refreshes;
  refreshes.add({RefreshScope::ALL, RefreshSource::BROADCAST, true});
  refreshes.add({RefreshScope::ALL, RefreshSource::PERIODIC});
  EXPECT_EQ(refreshes.beginFullRun(), RefreshSource::PERIODIC);
  EXPECT_TRUE(refreshes.isPeriodic());
  EXPECT_EQ(refreshes.beginFullRun(), RefreshSource::LOGIN) << "nobody asked for this one";
  EXPECT_TRUE(refreshes.needsNewCatalogue());

  refreshes.add({RefreshScope::ALL, RefreshSource::BROADCAST, true});  // too late for this run
  refreshes.completeFullRun();
  EXPECT_FALSE(refreshes.needsNewCatalogue());
  refreshes.beginFullRun();
  EXPECT_TRUE(refreshes.needsNewCatalogue());
}

TEST(RefreshRequestsTest, TheClientAsksByName) {
  for (const char* name : {"Launch", "24 Hour", "Broadcast", "Manual"}) {
    const std::optional<RefreshSource> source = refreshSourceOf(name);
    ASSERT_TRUE(source) << name;
    EXPECT_EQ(nameOf(*source), name);
  }
  EXPECT_FALSE(refreshSourceOf("Login"));
  EXPECT_FALSE(refreshSourceOf("manual"));
}

}  // namespace
}  // namespace velto::ProductsPanel
