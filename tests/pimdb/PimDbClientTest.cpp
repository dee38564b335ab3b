/*
 * Runs a separate program on a machine folder of its own and expects success.
 */
#include <gtest/gtest.h>

#include "platform/Launch.h"
#include "tests/support/Machine.h"

namespace {

TEST(PimDbClient, AProgramInPlainCUsesEveryFunction) {
  const test::Machine machine;
  EXPECT_TRUE(platform::run(CLIENT, {PLUGIN, machine / "Drawer"}, {}).succeeded());
}

}  // namespace
