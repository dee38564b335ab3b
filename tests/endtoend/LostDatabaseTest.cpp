#include "tests/endtoend/UsedPanel.h"

namespace {

constexpr char kBeta[] = "BBBB_1.0";
constexpr char kDatabase[] = "Library/Application Support/Velto/caps/zvpim.db";

using LostDatabase = test::UsedPanel;

// The panel offers to install the product, since it can't find it in the damaged database. But
// nobody knows what "Setup" would replace.
TEST_F(LostDatabase, TakesNoApplicationAway) {
  install(kBeta);
  const std::string kept = test::contentOf(machine / kDatabase);
  machine.write(kDatabase, "no database");
  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitForMode(kBeta, "install")) << story();
  ASSERT_TRUE(waitForRuns(2));
  click(kBeta, "download");
  ASSERT_TRUE(waitForMode(kBeta, "error")) << story();
  EXPECT_TRUE(std::filesystem::exists(machine / "Applications/BBBB 1.0/BBBB.app"));

  machine.write(kDatabase, kept);
  click(kBeta, "retry");
  EXPECT_TRUE(waitForMode(kBeta, "uptodate")) << story();
}

}  // namespace
