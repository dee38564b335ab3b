/*
 * Checks how launch arguments in markup become values by key, and what a reader on another thread
 * may see while they are parsed. Both tests write with parseCommandLine and read back with
 * getCommandLineValForKey.
 */
#include "global/CommandLineProxy.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace velto::ProductsPanel {
namespace {

TEST(CommandLineProxy, KeepsTheLastArgumentsThatItCouldRead) {
  // The relaunch value follows the flag and not the markup: the last row says false there and
  // still yields "true".
  const struct {
    const char* xml;
    bool isNotRelaunch;
    const char* mode;
    const char* noCFU;
    const char* relaunch;
  } launches[] = {
      {"no markup", true, "", "", ""},
      {"<args><mode>nxgUpdater</mode><noCFU>true</noCFU><mode>2</mode></args>", true, "nxgUpdater",
       "true", "false"},
      {"", true, "nxgUpdater", "true", "false"},
      {"no markup", false, "", "true", "false"},
      {"<args><mode>nxgUpdater</mode><relaunch>false</relaunch></args>", false, "", "", "true"},
  };
  // One proxy takes the rows in turn, so an unreadable row shows what earlier ones left. The third
  // keeps the mode of the second, while the fourth loses it, as a relaunch drops the mode even
  // then.
  CommandLineProxy proxy;
  for (const auto& [xml, isNotRelaunch, mode, noCFU, relaunch] : launches) {
    proxy.parseCommandLine(xml, isNotRelaunch);
    EXPECT_EQ(proxy.getCommandLineValForKey("mode"), mode) << xml;
    EXPECT_EQ(proxy.getCommandLineValForKey("noCFU"), noCFU) << xml;
    EXPECT_EQ(proxy.getCommandLineValForKey("relaunch"), relaunch) << xml;
  }
  proxy.clearCommandLineKey("relaunch");
  proxy.clearCommandLineKey("unknown");
  EXPECT_EQ(proxy.getCommandLineValForKey("relaunch"), "");
}

// The host's thread asks for the mode before it sends anything to the view.
TEST(CommandLineProxyThreads, NeverSeeTheModeOfARelaunch) {
  CommandLineProxy proxy;
  std::atomic<bool> isDone = false;
  // Declared last, so that it is joined before isDone and proxy go, even when ASSERT_EQ leaves the
  // test early.
  std::jthread worker([&] {
    for (int i = 0; i < 2000; ++i) {
      proxy.parseCommandLine("<args><mode>nxgUpdater</mode></args>", false);
    }
    isDone = true;
  });
  while (!isDone) ASSERT_EQ(proxy.getCommandLineValForKey("mode"), "");
}

}  // namespace
}  // namespace velto::ProductsPanel
