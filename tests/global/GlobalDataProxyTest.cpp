/*
 * Checks the state that the panel shares for its whole life: icon paths, a kept message, check
 * intervals, the signed-in profile and redirection. Most tests set fields or call setters on a
 * fresh proxy and read the result back. The reset tests pin down which parts survive, which
 * matters to whoever adds a field. The icon tests also depend on a static setting outside the
 * proxy, so each sets it first.
 */
#include "global/GlobalDataProxy.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "catalog/IconDimension.h"
#include "global/ProductsAppConfiguration.h"
#include "platform/Clock.h"
#include "tests/support/LocalConfiguration.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Machine.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

class GlobalDataProxyTest : public testing::Test {
 protected:
  // Built before the proxy, so the paths that the proxy works out lie in the folder of this
  // machine.
  const test::Machine machine;
  GlobalDataProxy proxy;
};

TEST_F(GlobalDataProxyTest, KeepsAnIconForEachSizeAndVersion) {
  // With this setting on, a path is filed under size, product and version. With it off there is
  // one path for each product.
  ProductsAppConfiguration::parseNewIconUrl = true;
  proxy.setIconCachedPath(iconDimension::SIZE_64, "DRAW", "16.0", "/old");
  // Same size, product and version as the line before, so it replaces "/old".
  proxy.setIconCachedPath(iconDimension::SIZE_64, "DRAW", "16.0", "/64");
  proxy.setIconCachedPath(iconDimension::SIZE_32, "DRAW", "16.0", "/32");
  proxy.setIconCachedPath(iconDimension::SIZE_64, "DRAW", "17.0", "/new");
  EXPECT_EQ(proxy.getCachedIconPath(iconDimension::SIZE_64, "DRAW", "16.0"), "/64");
  EXPECT_EQ(proxy.getCachedIconPath(iconDimension::SIZE_32, "DRAW", "16.0"), "/32");
  EXPECT_EQ(proxy.getCachedIconPath(iconDimension::SIZE_64, "DRAW", "17.0"), "/new");
  EXPECT_EQ(proxy.getCachedIconPath(iconDimension::SIZE_32, "DRAW", "17.0"), "");
  // No icon of this size was stored. A lookup that inserted an empty entry would raise the number
  // of sizes checked below from two to three.
  EXPECT_EQ(proxy.getCachedIconPath(iconDimension::SIZE_96, "DRAW", "16.0"), "");
  EXPECT_THAT(proxy.iconPathsBySize, SizeIs(2)) << "asking adds no size";
}

TEST_F(GlobalDataProxyTest, HasOneIconForAllVersionsInTheOlderForm) {
  ProductsAppConfiguration::parseNewIconUrl = false;
  proxy.setIconCachedPath(iconDimension::SIZE_64, "DRAW", "16.0", "/icon");
  // Neither the size nor the version matches what was stored, and the path is found all the same.
  EXPECT_EQ(proxy.getCachedIconPath(iconDimension::SIZE_24, "DRAW", "17.0"), "/icon");
  EXPECT_EQ(proxy.getCachedIconPath(iconDimension::SIZE_64, "FILM", "16.0"), "");
}

TEST_F(GlobalDataProxyTest, FallsBackToTheLargestIconThatThereIs) {
  ProductsAppConfiguration::parseNewIconUrl = true;
  const test::LogCapture log;
  EXPECT_EQ(proxy.getCahcedIconPathForAnySize("DRAW", "16.0"), "");
  // The sizes come in rising order of preference, so each new icon must at once become the answer.
  // SIZE_OTHER ranks between 32 and 64.
  for (const iconDimension size :
       {iconDimension::SIZE_24, iconDimension::SIZE_32, iconDimension::SIZE_OTHER,
        iconDimension::SIZE_64, iconDimension::SIZE_96}) {
    const std::string path = "/" + std::to_string(static_cast<int>(size));
    proxy.setIconCachedPath(size, "DRAW", "16.0", path);
    EXPECT_EQ(proxy.getCahcedIconPathForAnySize("DRAW", "16.0"), path);
  }
  // Each call logs, whether it finds a path or not: one before the loop and five within it.
  EXPECT_THAT(log.texts(), SizeIs(6));
  EXPECT_TRUE(log.has(40,
                      "Icon fallback is used to fetch the icon of any size for product:DRAW and "
                      "version:16.0. Configuration error."));
}

TEST_F(GlobalDataProxyTest, KeepsTheIconsInTheHomeOfWhoeverSitsAtTheMachine) {
  const std::string folder = proxy.getPersistentIconsDBPath();
  EXPECT_THAT(folder, testing::StartsWith(machine.path));
  EXPECT_THAT(folder, testing::EndsWith("/Library/Application Support/Velto/YELM/"
                                        "com.velto.vorq.apps/Icons"));
  // Asking for the path must not create it. Only the call below does that.
  EXPECT_FALSE(std::filesystem::exists(folder));
  proxy.createPersistentIconsDir();
  EXPECT_TRUE(std::filesystem::is_directory(folder)) << "with the folders above it";
  EXPECT_EQ(proxy.getIconsEtagFilePath(), folder + "/cookie");
  EXPECT_EQ(proxy.getCachedIconsFilePath(), folder + "/icons");
  EXPECT_EQ(proxy.getCachedIconshHashPath(), folder + "/metadata");
}

TEST_F(GlobalDataProxyTest, HandsOutAKeptMessageOnce) {
  std::string name = "old", data = "old";
  // A message with empty data is not kept, so the pop that follows fails and leaves both of its
  // output arguments as they were.
  proxy.cacheUIData("name", "");
  EXPECT_FALSE(proxy.popCachedData(name, data));
  EXPECT_EQ(name + data, "oldold");
  proxy.cacheUIData("first", "1");
  // There is room for one message. The second replaces the first, and taking it out empties the
  // place.
  proxy.cacheUIData("second", "2");
  EXPECT_TRUE(proxy.popCachedData(name, data));
  EXPECT_EQ(name + data, "second2");
  EXPECT_FALSE(proxy.popCachedData(name, data));
}

TEST_F(GlobalDataProxyTest, ChecksAgainSoonAfterAFailedDownload) {
  // The wait grows from half an hour to an hour and a day, and the fourth failure starts over at
  // half an hour.
  for (const int seconds : {1800, 3600, 86400, 1800}) {
    proxy.reportDownloadError();
    EXPECT_EQ(proxy.nextCheckInterval, seconds);
  }
  // Without this call the next failure would be the second of a new round and give 3600. The reset
  // also puts the interval back to a day at once.
  proxy.resetDownloadError();
  EXPECT_EQ(proxy.nextCheckInterval, 86400);
  proxy.reportDownloadError();
  EXPECT_EQ(proxy.nextCheckInterval, 1800) << "counts from the start again";
}

TEST(GlobalDataProxy, CountsItsRefreshesFromTheStart) {
  // The clock counts milliseconds and the proxy keeps whole seconds, cutting off the 999. The
  // value is too large for a signed 32-bit number, so a narrower field would fail here. The clock
  // is replaced first because the proxy reads it while it is being built.
  const auto clock = platform::now.replaceWith([] { return std::int64_t{4'000'000'000'999}; });
  const GlobalDataProxy proxy;
  EXPECT_EQ(proxy.lastRefreshTime, 4'000'000'000);
  EXPECT_EQ(proxy.lastVersionTriggerTime, 4'000'000'000);
  EXPECT_EQ(proxy.lastUpdateTriggerTime, 4'000'000'000);
}

TEST_F(GlobalDataProxyTest, AResetKeepsWhoIsSignedInAndThatThePanelIsClosing) {
  ProductsAppConfiguration::parseNewIconUrl = true;
  proxy.setIconCachedPath(iconDimension::SIZE_64, "DRAW", "16.0", "/icon");
  proxy.iconPathsBySapCode["DRAW"] = "/icon";
  proxy.isSignedIn = proxy.isAppClosing = true;
  proxy.zvUpdatesSuppressed = true;
  proxy.icons = IconsState::THERE;
  // True has to come back as false with the row still listed. Clearing the maps instead would lose
  // the rows.
  proxy.notifiedUpdates = proxy.notifiedNewVersions = {{"row", true}};
  proxy.localConfig = std::make_unique<PrefsManagerWrapper>(test::localConfiguration(""));
  proxy.resetProxyData();

  EXPECT_TRUE(proxy.isSignedIn);
  EXPECT_TRUE(proxy.isAppClosing);
  // The paths by size outlive the reset, while those by SAP code are dropped.
  EXPECT_THAT(proxy.iconPathsBySize, SizeIs(1));
  EXPECT_EQ(proxy.icons, IconsState::MISSING);
  EXPECT_FALSE(proxy.areZVUpdatesSuppressed());
  EXPECT_THAT(proxy.iconPathsBySapCode, IsEmpty());
  EXPECT_THAT(proxy.notifiedUpdates, ElementsAre(Pair("row", false))) << "it still stands";
  EXPECT_THAT(proxy.notifiedNewVersions, ElementsAre(Pair("row", false)));
  EXPECT_EQ(proxy.localConfig, nullptr);
}

TEST_F(GlobalDataProxyTest, AnotherProfileBeginsEmpty) {
  proxy.currentUser.setProfileData("<profileData><UserID>1@user</UserID></profileData>");
  // Gives the row one context, so that the empty map at the end is the work of the reset.
  proxy.productContexts["row"].emplace_back();
  proxy.resetCurrentUserProfile();
  EXPECT_EQ(proxy.currentUser.getProfile().userId, "");
  EXPECT_EQ(proxy.currentUser.getProfile().userGuid, "");
  EXPECT_THAT(proxy.productContexts, IsEmpty());
}

TEST_F(GlobalDataProxyTest, RedirectsAddressesOnceItHasAConfiguration) {
  // With no configuration loaded, the address comes back unchanged. Later only the matching
  // beginning is exchanged and the rest, "/x", is kept.
  EXPECT_EQ(proxy.getRedirectionUrl("https://a.test/x"), "https://a.test/x");
  proxy.localConfig =
      std::make_unique<PrefsManagerWrapper>(test::redirection("https://a.test", "https://b.test"));
  EXPECT_EQ(proxy.getRedirectionUrl("https://a.test/x"), "https://b.test/x");
}

}  // namespace
}  // namespace velto::ProductsPanel
