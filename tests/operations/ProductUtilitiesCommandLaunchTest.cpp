/*
 * Checks how LAUNCH_APP_COMMAND gets from a row to a started application and an analytics event.
 * The fixture replaces both platform calls that could start something, so they only write down
 * what they were given. Each launch clears both records first, and a test therefore sees the
 * outcome of a single command. Where the product is comes from the row's launchPath or from the
 * scripted answer of the interface layer.
 */
#include <gmock/gmock.h>

#include "clients/Analytics.h"
#include "platform/Launch.h"
#include "tests/operations/ProductUtilities.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class LaunchAppTest : public test::ProductUtilitiesTest {
 protected:
  LaunchAppTest() {
    answer({"LAUNCH_APP_COMMAND"});
    registerFor(analytics, {"SEND_ANALYTICS_COMMAND"});
    // An empty file is enough, because the replacement below answers instead of running it.
    panel.machine.write("usr/bin/open", "");
    row->sessionPreferences->installLanguage.set("en_US");
  }

  void launch(ProductSessionData* product) {
    launched.clear();
    events.clear();
    notify(notifications::ProductUtilitiesCommand::LAUNCH_APP_COMMAND, product);
  }
  // The interface layer knows where the product is now.
  void move(const std::string& path) {
    panel.host.answer("getLaunchPathForZORBProductCodes",
                      "<output><launchPath>" + path + "</launchPath></output>");
  }

  std::vector<std::string> launched;
  platform::RunResult result;
  // Calls of the open tool get the prefix "open", which tells them from those of openApplication
  // in the same list.
  const decltype(platform::run)::Replacement tool =
      platform::run.replaceWith([this](const auto&, const auto& arguments, const auto&) {
        launched.push_back("open " + arguments.at(0) + " " + arguments.at(1));
        return platform::RunResult();
      });
  const decltype(platform::openApplication)::Replacement system =
      platform::openApplication.replaceWith([this](const auto& path, const auto&, const auto&) {
        launched.push_back(path);
        return result;
      });
  std::vector<ETSInfoVO> events;
  test::Command analytics{[this](const auto& notification) {
    events.push_back(*test::bodyAs<const ETSInfoVO>(notification));
  }};
};

TEST_F(LaunchAppTest, StartsWhatIsThere) {
  const std::string inBundle = panel.machine.write("Draw.app/Contents/MacOS/Draw", "");
  const std::string program = panel.machine.write("Draw.apple/draw", "");
  // A stored program inside a bundle goes to the open tool with -a. One in Draw.apple is opened
  // directly, since that folder only begins like a bundle. If the stored path is a folder or leads
  // nowhere, the place that the interface layer reports is opened directly, even inside a bundle.
  const struct {
    std::string stored;
    std::string found;
    std::vector<std::string> launched;
  } cases[] = {
      {inBundle, "", {"open -a " + inBundle}},
      {program, "", {program}},
      {panel.machine / "Draw.app", inBundle, {inBundle}},
      {"/moved/away", program, {program}},
      {"", "", {}},
  };
  for (const auto& [stored, found, expected] : cases) {
    SCOPED_TRACE(stored);
    row->launchPath = stored;
    move(found);
    const test::LogCapture log;
    launch(row);
    EXPECT_EQ(launched, expected);
    EXPECT_EQ(log.has(30, "Launched product - DRAW 1"), !expected.empty());
    // The event is sent in the last case too, where nothing could be started.
    ASSERT_EQ(events.size(), 1u);
  }
}

TEST_F(LaunchAppTest, StartsOnlyInstalledProducts) {
  row->launchPath = panel.machine.write("draw", "");
  // The program exists at launchPath, so it's the mode alone that prevents the launch.
  for (const ProductMode mode : {ProductMode::INSTALL, ProductMode::NOT_APPLICABLE}) {
    row->productMode = mode;
    launch(row);
    EXPECT_THAT(launched, IsEmpty()) << static_cast<int>(mode);
  }
  row->productMode = ProductMode::UPDATE;
  launch(row);
  EXPECT_THAT(launched, ElementsAre(row->launchPath));
}

// The new version's row still offers to open the old one.
TEST_F(LaunchAppTest, AnApplicationUpdateStandsForTheInstalledVersion) {
  row->launchPath = panel.machine.write("draw", "");
  ProductSessionData* newer = panel.addRow("DRAW", "2");
  newer->isAppUpdate = true;
  launch(newer);
  EXPECT_THAT(launched, IsEmpty());
  EXPECT_THAT(events, IsEmpty()) << "there is no older version";

  // Names the version that the update replaces. The launch then uses the row of DRAW 1, both for
  // the path and for the version in the event.
  newer->uninstallSet.insert({{"DRAW", "1"}, false});
  launch(newer);
  EXPECT_THAT(launched, ElementsAre(row->launchPath));
  ASSERT_EQ(events.size(), 1u);
  EXPECT_EQ(events[0].productVersion, "1");
}

TEST_F(LaunchAppTest, TellsWhoAskedForTheLaunch) {
  // Two request sources count as an automatic launch; an empty or unknown one is reported as the
  // panel's own.
  const std::pair<const char*, const char*> cases[] = {
      {"", "AppsPanel"}, {"QZPP", "AutoLaunch"}, {"QZ-UI", "AutoLaunch"}, {"other", "AppsPanel"}};
  for (const auto& [source, expected] : cases) {
    row->requestSource = source;
    launch(row);
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].eventName, "VORQ_LAUNCHAPP");
    EXPECT_EQ(events[0].productId, "DRAW");
    EXPECT_EQ(events[0].productLanguage, "en_US");
    EXPECT_EQ(events[0].launchSource, expected);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
